#include "platform/draw/pictures.h"
#include "platform/widget/widget.h"

using Kind = Widget::Kind;

static void setAutoSize(Widget& w, float width, float height) {
  if (w.autoWidth) w.width = width;
  if (w.autoHeight) w.height = height;
}

/// A line of children in a row or column. `to` is the place behind its last child, `count` says how many of them are visible; length and
/// depth are the pixels that they take, along the line and across it.
struct Line {
  size_t to;
  i64 count;
  float length, depth;
};
static Line lineFrom(const Widget& w, size_t from) {
  const bool across = w.kind == Kind::Row;
  Line line{from, 0, -float(w.gap), 0};
  for (; line.to < w.children.size() && (w.columns <= 1 || line.count < w.columns); ++line.to) {
    const Widget& c = *w.children[line.to];
    if (!c.visible) continue;
    ++line.count;
    line.length += (across ? c.width : c.height) + float(w.gap);
    line.depth = std::max<float>(line.depth, across ? c.height : c.width);
  }
  return line;
}
/// Places a row's children side by side and a column's below each other, in several lines if it has `columns`. Where there is more room
/// than they need, they are aligned.
static void flow(Widget& w) {
  const bool across = w.kind == Kind::Row;
  const float gap = float(w.gap);
  float length = 0, depth = -gap;
  for (size_t from = 0; from < w.children.size();) {
    const Line line = lineFrom(w, from);
    from = line.to;
    if (!line.count) continue;
    length = std::max(length, line.length);
    depth += line.depth + gap;
  }
  depth = std::max(depth, 0.f);
  setAutoSize(w, across ? length : depth, across ? depth : length);
  const auto& style = *w.style;
  const auto aligned = [&](float room) { return style.align == Align::Right ? room : style.align == Align::Center ? room / 2 : 0; };
  const auto sunk = [&](float room) { return style.middle ? room / 2 : 0; };
  float beside = across ? sunk(w.height - depth) : aligned(w.width - depth);
  for (size_t from = 0; from < w.children.size();) {
    const Line line = lineFrom(w, from);
    float at = across ? aligned(w.width - line.length) : sunk(w.height - line.length);
    for (; from < line.to; ++from) {
      Widget& c = *w.children[from];
      if (!c.visible) continue;
      if (across)
        c.setPosition(at, beside + (line.depth - c.height) / 2);
      else
        c.setPosition(beside + aligned(line.depth - c.width), at);
      at += (across ? c.width : c.height) + gap;
    }
    if (line.count) beside += line.depth + gap;
  }
}
static void measureContent(Widget& w) {
  float end = 0;
  for (auto& c : w.children)
    if (c->visible) end = std::max<float>(end, w.scrolling->across ? c->x + c->width : c->y + c->height);
  w.scrolling->content = end;
  w.scrollTo(w.scrolling->offset);  // keeps the list from lying beyond its new end
}

void arrange(Widget& w) {
  if (!w.visible) return;
  w.fill();
  const bool isAuto = w.autoWidth || w.autoHeight;
  if (isAuto && w.kind == Kind::Label) {
    const auto& block = w.getTextBlock();
    setAutoSize(w, block.width, block.height);
  } else if (isAuto && w.kind == Kind::Picture) {
    const auto size = pictureSize(w.picture);
    setAutoSize(w, size.width, size.height);
  }
  for (auto& c : w.children) arrange(*c);
  if (w.kind == Kind::Row || w.kind == Kind::Column) flow(w);
  if (w.kind == Kind::Scroll) measureContent(w);
  for (auto& m : w.getMarks()) {
    if (m->autoWidth && m->kind == Kind::Effect) m->setSize(w.width, w.height);
    arrange(*m);
  }
}
