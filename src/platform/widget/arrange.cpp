#include "platform/draw/pictures.h"
#include "platform/widget/widget.h"

using Kind = Widget::Kind;

static void hug(Widget& w, float width, float height) {
  if (w.hugsWidth) w.width = width;
  if (w.hugsHeight) w.height = height;
}

/// Side by side or below each other, in lines of `columns` where there are several; a place larger than what it holds aligns it.
static void flow(Widget& w) {
  const bool across = w.kind == Kind::Row;
  const float gap = float(w.gap);
  std::vector<Widget*> shown;
  for (auto& c : w.children)
    if (c->visible) shown.push_back(c.get());
  const size_t perLine = w.columns > 1 ? size_t(w.columns) : shown.size();
  float length = 0, depth = 0;
  struct Line {
    size_t from, to;
    float length, depth;
  };
  std::vector<Line> lines;
  for (size_t from = 0; from < shown.size(); from += perLine) {
    Line line{from, std::min(from + perLine, shown.size()), -gap, 0};
    for (size_t i = from; i < line.to; ++i) {
      line.length += (across ? shown[i]->width : shown[i]->height) + gap;
      line.depth = std::max<float>(line.depth, across ? shown[i]->height : shown[i]->width);
    }
    length = std::max(length, line.length);
    depth += line.depth + (from ? gap : 0);
    lines.push_back(line);
  }
  hug(w, across ? length : depth, across ? depth : length);
  const auto& style = *w.style;
  const auto aligned = [&](float room) { return style.align == Align::Right ? room : style.align == Align::Center ? room / 2 : 0; };
  const auto sunk = [&](float room) { return style.middle ? room / 2 : 0; };
  float beside = across ? sunk(w.height - depth) : aligned(w.width - depth);
  for (auto& line : lines) {
    float at = across ? aligned(w.width - line.length) : sunk(w.height - line.length);
    for (size_t i = line.from; i < line.to; ++i) {
      Widget& c = *shown[i];
      if (across)
        c.setPosition(at, beside + (line.depth - c.height) / 2);
      else
        c.setPosition(beside + aligned(line.depth - c.width), at);
      at += (across ? c.width : c.height) + gap;
    }
    beside += line.depth + gap;
  }
}
static void measureContent(Widget& w) {
  float end = 0;
  for (auto& c : w.children)
    if (c->visible) end = std::max<float>(end, w.scrolling->across ? c->x + c->width : c->y + c->height);
  w.scrolling->content = end;
  w.scrollTo(w.scrolling->offset);  // still inside what there is now
}

void arrange(Widget& w) {
  if (!w.visible) return;
  w.fill();
  const bool hugs = w.hugsWidth || w.hugsHeight;
  if (hugs && w.kind == Kind::Label) {
    const auto& block = w.getTextBlock();
    hug(w, block.width, block.height);
  } else if (hugs && w.kind == Kind::Picture) {
    const auto size = pictureSize(w.picture);
    hug(w, size.width, size.height);
  }
  for (auto& c : w.children) arrange(*c);
  if (w.kind == Kind::Row || w.kind == Kind::Column) flow(w);
  if (w.kind == Kind::Scroll) measureContent(w);
  for (auto& m : w.getMarks()) {
    if (m->hugsWidth && m->kind == Kind::Effect) m->setSize(w.width, w.height);
    arrange(*m);
  }
}
