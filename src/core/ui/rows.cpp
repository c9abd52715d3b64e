#include "core/ui/widget.h"

RowsBase::RowsBase() = default;
RowsBase::RowsBase(RowsBase&&) = default;
RowsBase::~RowsBase() {
  if (!list) return;
  list->fillLater({});  // from now on the list must not call this object
  if (list->scrolling) list->scrolling->scrolled = nullptr;
}
void RowsBase::attach(Widget& w) {
  if (w.children.size() != 1) throw Error(text("%s: the list %s must hold exactly one row, the pattern for all others", w.layout, w.name));
  list = &w;
  sample = w.children[0]->removeFromParent();
}

// ---- where the rows stand ----

/// How many lines, or pages, that many cells fill.
static size_t linesFor(size_t cells, size_t perLine) { return (cells + perLine - 1) / perLine; }
void RowsBase::measure() {
  const float gap = float(list->gap);
  wide = sample->width + gap;
  high = sample->height + gap;
  if (wide <= 0 || high <= 0) throw Error(text("%s: the row in the list %s needs a width and a height", list->layout, list->name));
  perLine = size_t(std::max(1, list->columns));
  perPage = 0;
  tops.clear();
  auto& s = *list->scrolling;
  if (s.paged) {
    perPage = perLine * size_t(std::max(1.f, (list->height + gap) / high));
    s.content = float(linesFor(count, perPage)) * list->getRoom();
    return;
  }
  float length = float(linesFor(count, perLine)) * (s.across ? wide : high);
  if (heightOf) {  // rows of different heights, one below the other
    perLine = 1;
    tops.push_back(0);
    for (size_t i = 0; i < count; ++i) {
      float height = sample->height;
      protect(list->layout, [&] { height = heightOf(i); });
      tops.push_back(tops.back() + height + gap);
    }
    length = tops.back();
  }
  s.content = std::max(0.f, length - gap);  // there is no gap behind the last row
}
Rect RowsBase::placeOf(size_t i) const {
  const bool across = list->scrolling->across;
  const float width = sample->width;
  const float height = sample->height;
  const float gap = float(list->gap);
  // from one cell to the next: its size and the gap
  const float stepRight = wide;
  const float stepDown = high;
  const bool haveRowsOwnHeights = !tops.empty();  // then they stand one below the other
  if (haveRowsOwnHeights) return {0, tops[i], width, tops[i + 1] - tops[i] - gap};
  if (perPage) {
    const size_t page = i / perPage;
    const size_t cell = i % perPage;
    const float pageBegin = float(page) * list->getRoom();
    // the place within the page
    const float x = float(cell % perLine) * stepRight;
    const float y = float(cell / perLine) * stepDown;
    return across ? Rect{x + pageBegin, y, width, height} : Rect{x, y + pageBegin, width, height};
  }
  const size_t line = i / perLine;  // if the list scrolls sideways, its lines are columns
  const size_t placeInLine = i % perLine;
  float x = float(across ? line : placeInLine) * stepRight;
  float y = float(across ? placeInLine : line) * stepDown;
  if (list->style->align == Align::Center) {
    const size_t sideBySide = across ? linesFor(count, perLine) : std::min(perLine, count - line * perLine);
    x += std::max(0.f, (list->width + gap - float(sideBySide) * stepRight) / 2);
  }
  if (list->style->middle) y += std::max(0.f, (list->height - list->scrolling->content) / 2);
  return {x, y, width, height};
}
/// The first row in sight, and the one after the last in sight.
std::pair<size_t, size_t> RowsBase::inSight() const {
  if (!list->scrolling) return {0, count};
  const auto& s = *list->scrolling;
  const float from = std::max(0.f, s.offset);
  const float to = s.offset + list->getRoom();
  if (!tops.empty()) {
    const auto begin = std::ranges::upper_bound(tops, from);
    const auto end = std::ranges::lower_bound(tops, to);
    return {size_t(begin - tops.begin()) - 1, std::min(count, size_t(end - tops.begin()))};
  }
  // The list scrolls by pages or by lines, all of which have the same length and number of rows.
  const float lineLength = s.across ? wide : high;
  const float step = perPage ? list->getRoom() : lineLength;
  const size_t perStep = perPage ? perPage : perLine;
  return {size_t(from / step) * perStep, std::min(count, (size_t(to / step) + 1) * perStep)};
}

// ---- the rows' widgets ----

/// Finds where an entry stands now. Mostly it hasn't moved, so that place is tried first.
static size_t placeNow(size_t before, size_t count, const std::function<bool(size_t)>& isIt) {
  if (before < count && isIt(before)) return before;
  for (size_t i = 0; i < count; ++i)
    if (isIt(i)) return i;
  return RowsBase::none;
}
/// Keeps the widgets of entries that are still there, and finds out where these stand now. `same` compares an old entry with a new one.
void RowsBase::keep(size_t newCount, const Same& same) {
  if (chosen != none) chosen = placeNow(chosen, newCount, [&](size_t i) { return same(chosen, i); });
  // Rows that haven't moved come first. Otherwise another row with an equal entry could take their place.
  std::vector<Live> kept, moved;
  for (auto& l : live) {
    const bool hasStayed = l.index < newCount && same(l.index, l.index);  // the new entry at its place equals the old one
    (hasStayed ? kept : moved).push_back({l.index, l.widget});
  }
  const auto isFree = [&](size_t i) { return std::ranges::find(kept, i, &Live::index) == kept.end(); };
  for (auto& l : moved) {
    const size_t at = placeNow(l.index, newCount, [&](size_t i) { return isFree(i) && same(l.index, i); });
    if (at == none)
      l.widget->removeSelf();
    else
      kept.push_back({at, l.widget});
  }
  live = std::move(kept);
  count = newCount;
}
/// Whether the widget is in a panel with a heading. If such a list is empty, it must say so: the heading would have nothing below it.
static bool isBelowHeading(const Widget& w) {
  return w.parent && w.parent->kind == Widget::Kind::Panel && w.parent->framed && w.parent->hasWords();
}
/// A `row` or `column` of the layout has room for some entries. If more come, it becomes a list that can be dragged. Otherwise they would
/// cover other widgets, or reach beyond the window.
void RowsBase::becomeListIfNeeded() {
  const bool across = list->kind == Widget::Kind::Row;
  const bool hasRoom = across ? !list->autoWidth : !list->autoHeight;
  if ((!across && list->kind != Widget::Kind::Column) || !hasRoom || list->columns > 1) return;
  const float size = across ? sample->width : sample->height;
  const float needed = float(count) * (size + float(list->gap)) - float(list->gap);
  const bool fits = size <= 0 || needed <= (across ? list->width : list->height);
  if (fits) return;
  constexpr i64 roomForBadges = 8;  // pixels
  list->kind = Widget::Kind::List;
  list->clips = true;
  list->scrolling.emplace().across = across;
  list->setIntParam("around", roomForBadges);
}
/// Makes the rows once the list is seen, and from then on follows its scrolling.
void RowsBase::build() {
  becomeListIfNeeded();
  if (!list->hasWords() && isBelowHeading(*list)) list->setText("暂无");     // seen while it is empty
  list->fillLater([this] { protect(list->layout, [this] { follow(); }); });  // an error names the layout, and the client goes on
  if (!list->scrolling) return;
  measure();
  list->scrolling->scrolled = [this] {
    if (list->isFilled()) follow();
    if (scrolled) scrolled();
  };
  const float offset = list->scrolling->offset;  // may be behind the end, if the list has become shorter
  list->scrollTo(offset);
}
/// Makes the rows that have come into sight, and lets go of those that have left it. A widget never passes from one entry to another.
void RowsBase::follow() {
  const auto [first, last] = inSight();
  std::erase_if(live, [first = first, last = last](const Live& l) {
    const bool gone = l.index < first || l.index >= last;
    if (gone) l.widget->removeSelf();
    return gone;
  });
  for (size_t i = first; i < last; ++i)
    if (!liveRow(i)) live.push_back({i, &list->add(sample->clone())});
  std::ranges::sort(live, {}, &Live::index);
  std::vector<std::unique_ptr<Widget>> ordered;
  for (auto& l : live) ordered.push_back(std::move(*std::ranges::find(list->children, l.widget, &std::unique_ptr<Widget>::get)));
  list->children = std::move(ordered);
  for (size_t i = 0; i < live.size(); ++i) {
    const bool isDrawn = std::exchange(live[i].isDrawn, true);
    if (!isDrawn) put(*live[i].widget, live[i].index);
  }
}
void RowsBase::put(Widget& w, size_t i) {
  if (list->scrolling) {  // a `row` or `column` doesn't scroll, and places its widgets itself
    const Rect at = placeOf(i);
    w.setPosition(at.x, at.y);
    w.setSize(at.width, at.height);
  }
  draw(w, i);
}
void RowsBase::draw(Widget& w, size_t i) {
  if (clickRow)
    w.clicked = [this, row = &w] {
      const auto fn = clickRow;  // a copy, as the click may set another function
      const auto now = std::ranges::find(live, row, &Live::widget);
      if (now != live.end()) fn(now->index);  // new data may have moved the row since it was drawn
    };
  if (drawRow) protect(list->layout, [&] { drawRow(w, i); });  // what is wrong with one row mustn't take away the others
  if (!marksChoice) return;
  if (auto* mark = w.find("select")) mark->visible = i == chosen;
}
void RowsBase::redraw() {
  for (auto& l : live) draw(*l.widget, l.index);
}
void RowsBase::choose(size_t index) {
  chosen = index;
  marksChoice = true;
  redraw();
}
const std::vector<std::unique_ptr<Widget>>& RowsBase::cells() {
  list->fill();
  return list->children;
}
Widget* RowsBase::rowAt(size_t index) {
  list->fill();
  return liveRow(index);
}
Widget* RowsBase::liveRow(size_t index) {
  const auto at = std::ranges::find(live, index, &Live::index);
  return at == live.end() ? nullptr : at->widget;
}
void RowsBase::scrollTo(size_t row) {
  if (!list->scrolling || row >= count) return;
  const Rect at = placeOf(row);
  if (perPage)
    list->showPage(i64(row / perPage));
  else
    list->scrollTo(list->scrolling->across ? at.x : at.y);
}
void RowsBase::scrollInto(size_t row) {
  if (!list->scrolling || row >= count) return;
  if (perPage) return scrollTo(row);
  const Rect at = placeOf(row);
  const bool across = list->scrolling->across;
  // The list shows the whole row if its offset is between these two. A row longer than the list is shown from its beginning.
  const float rowAtBeginning = across ? at.x : at.y;
  const float rowAtEnd = rowAtBeginning + (across ? at.width : at.height) - list->getRoom();
  list->scrollTo(std::clamp(list->scrolling->offset, std::min(rowAtEnd, rowAtBeginning), rowAtBeginning));
}
void RowsBase::scrollToEnd() {
  if (list->scrolling) list->scrollTo(list->scrolling->content);
}
