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
/// How many of the spare pixels stay empty on the left of the children, by the widget's alignment.
static float emptyOnLeft(const Widget& w, float spare) {
  switch (w.style->align) {
    case Align::Right: return spare;
    case Align::Center: return spare / 2;
    default: return 0;
  }
}
static float emptyAbove(const Widget& w, float spare) { return w.style->middle ? spare / 2 : 0; }

/// Places a row's children side by side, in several lines if it has `columns`.
static void placeRow(Widget& row) {
  const Line all = allLines(row);
  setAutoSize(row, all.length, all.depth);
  float top = emptyAbove(row, row.height - all.depth);
  for (size_t from = 0; from < row.children.size();) {
    const Line line = lineFrom(row, from);
    float left = emptyOnLeft(row, row.width - line.length);
    for (; from < line.to; ++from) {
      Widget& c = *row.children[from];
      if (!c.visible) continue;
      c.setPosition(left, top + (line.depth - c.height) / 2);
      left += c.width + float(row.gap);
    }
    if (line.count) top += line.depth + float(row.gap);
  }
}
/// Places a column's children below each other. If it has `columns`, they are broken into several such lines, which stand side by side.
static void placeColumn(Widget& column) {
  const Line all = allLines(column);
  setAutoSize(column, all.depth, all.length);
  float left = emptyOnLeft(column, column.width - all.depth);
  for (size_t from = 0; from < column.children.size();) {
    const Line line = lineFrom(column, from);
    float top = emptyAbove(column, column.height - line.length);
    for (; from < line.to; ++from) {
      Widget& c = *column.children[from];
      if (!c.visible) continue;
      c.setPosition(left + emptyOnLeft(column, line.depth - c.width), top);
      top += c.height + float(column.gap);
    }
    if (line.count) left += line.depth + float(column.gap);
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
    const bool standsIn = w.elsePicture->has_value() && !w.picture->empty() && !the<Pictures>().fileSizeOf(w.picture);
    const auto size = pictureSize(standsIn ? **w.elsePicture : *w.picture);
    setAutoSize(w, size.width, size.height);
  }
  for (auto& c : w.children) arrange(*c);
  if (w.kind == Kind::Row) placeRow(w);
  if (w.kind == Kind::Column) placeColumn(w);
  if (w.kind == Kind::Scroll) measureContent(w);
  for (auto& m : w.getMarks()) {
    if (m->autoWidth && m->kind == Kind::Effect) m->setSize(w.width, w.height);
    arrange(*m);
  }
}
