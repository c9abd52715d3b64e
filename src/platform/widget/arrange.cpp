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
  Line line{.to = from, .count = 0, .length = -float(w.gap), .depth = 0};
  for (; line.to < w.children.size() && (w.columns <= 1 || line.count < w.columns); ++line.to) {
    const Widget& c = *w.children[line.to];
    if (!c.visible) continue;
    ++line.count;
    line.length += (across ? c.width : c.height) + float(w.gap);
    line.depth = std::max<float>(line.depth, across ? c.height : c.width);
  }
  return line;
}
/// All lines of a row or column as one: its length is that of the longest, its depth that of all together.
static Line allLines(const Widget& w) {
  const float gap = float(w.gap);
  Line all{.to = 0, .count = 0, .length = 0, .depth = -gap};
  while (all.to < w.children.size()) {
    const Line line = lineFrom(w, all.to);
    all.to = line.to;
    if (!line.count) continue;
    all.count += line.count;
    all.length = std::max(all.length, line.length);
    all.depth += line.depth + gap;
  }
  all.depth = std::max(all.depth, 0.f);
  return all;
}
/// Places a row's children side by side and a column's below each other, in several lines if it has `columns`. Where there is more room
/// than they need, they are aligned.
static void placeChildren(Widget& w) {
  const bool across = w.kind == Kind::Row;
  const float gap = float(w.gap);
  const Line all = allLines(w);
  setAutoSize(w, across ? all.length : all.depth, across ? all.depth : all.length);
  const auto& style = *w.style;
  // How far children are moved to the right and down, as there is more room than they need.
  const auto toTheRight = [&](float room) {
    if (style.align == Align::Right) return room;
    return style.align == Align::Center ? room / 2 : 0;
  };
  const auto down = [&](float room) { return style.middle ? room / 2 : 0; };
  float beside = across ? down(w.height - all.depth) : toTheRight(w.width - all.depth);  // the place of the line, across it
  for (size_t from = 0; from < w.children.size();) {
    const Line line = lineFrom(w, from);
    float at = across ? toTheRight(w.width - line.length) : down(w.height - line.length);  // the place of the next child, along the line
    for (; from < line.to; ++from) {
      Widget& c = *w.children[from];
      if (!c.visible) continue;
      if (across)
        c.setPosition(at, beside + (line.depth - c.height) / 2);
      else
        c.setPosition(beside + toTheRight(line.depth - c.width), at);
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
  if (w.kind == Kind::Row || w.kind == Kind::Column) placeChildren(w);
  if (w.kind == Kind::Scroll) measureContent(w);
  for (auto& m : w.getMarks()) {
    if (m->autoWidth && m->kind == Kind::Effect) m->setSize(w.width, w.height);
    arrange(*m);
  }
}
