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
  if (heightOf) {
    perLine = 1;
    tops.reserve(count + 1);
    for (size_t i = 0; i <= count; ++i) tops.push_back(i ? tops.back() + heightOf(i - 1) + gap : 0);
  }
  const float lineLength = s.across ? wide : high;
  const float length = tops.empty() ? float(linesFor(count, perLine)) * lineLength : tops.back();
  s.content = std::max(0.f, length - gap);  // there is no gap behind the last row
}
Rect RowsBase::placeOf(size_t i) const {
  const auto& s = *list->scrolling;
  if (!tops.empty()) return {0, tops[i], sample->width, tops[i + 1] - tops[i] - float(list->gap)};
  Rect r{0, 0, sample->width, sample->height};
  if (perPage) {  // pages side by side or below each other, each filled line by line
    const size_t page = i / perPage, cell = i % perPage;
    r.x = float(cell % perLine) * wide;
    r.y = float(cell / perLine) * high;
    float& along = s.across ? r.x : r.y;
    along += float(page) * list->getRoom();
  } else {
    const float along = float(i / perLine), beside = float(i % perLine);
    r.x = (s.across ? along : beside) * wide;
    r.y = (s.across ? beside : along) * high;
    const size_t firstOfLine = i / perLine * perLine;
    const size_t sideBySide = s.across ? linesFor(count, perLine) : std::min(perLine, count - firstOfLine);
    const float spare = list->width + float(list->gap) - float(sideBySide) * wide;
    if (list->style->align == Align::Center) r.x += std::max(0.f, spare / 2);
    if (list->style->middle) r.y += std::max(0.f, (list->height - s.content) / 2);
  }
  return r;
}
/// The first row in sight, and the one after the last in sight.
std::pair<size_t, size_t> RowsBase::inSight() const {
  if (!list->scrolling) return {0, count};
  const auto& s = *list->scrolling;
  const float from = std::max(0.f, s.offset), to = s.offset + list->getRoom();
  if (!tops.empty()) {
    const auto begin = std::ranges::upper_bound(tops, from), end = std::ranges::lower_bound(tops, to);
    return {size_t(begin - tops.begin()) - 1, std::min(count, size_t(end - tops.begin()))};
  }
  // The list scrolls by pages or by lines, all of which have the same length and number of rows.
  const float lineLength = s.across ? wide : high, step = perPage ? list->getRoom() : lineLength;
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
void RowsBase::keep(size_t now, const Same& same) {
  if (chosen != none) chosen = placeNow(chosen, now, [&](size_t i) { return same(chosen, i); });
  std::vector<Live> kept;
  const auto isFree = [&](size_t i) { return std::ranges::find(kept, i, &Live::index) == kept.end(); };
  // Rows that haven't moved come first. Otherwise another row with an equal entry could take their place.
  std::erase_if(live, [&](const Live& l) {
    const bool stays = l.index < now && same(l.index, l.index);
    if (stays) kept.push_back({l.index, l.widget});
    return stays;
  });
  for (auto& l : live) {
    const size_t at = placeNow(l.index, now, [&](size_t i) { return isFree(i) && same(l.index, i); });
    if (at == none)
      l.widget->removeSelf();
    else
      kept.push_back({at, l.widget});
  }
  live = std::move(kept);
  count = now;
}
void RowsBase::build() {
  list->fillLater([this] { protect(list->layout, [this] { follow(); }); });
  if (!list->scrolling) return;
  measure();
  list->scrolling->scrolled = [this] {
    if (list->isFilled()) follow();
    if (scrolled) scrolled();
  };
  list->scrollTo(list->scrolling->offset);  // the list may have become shorter than it is scrolled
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
  if (list->scrolling) {
    const Rect at = placeOf(i);
    w.setPosition(at.x, at.y);
    w.setSize(at.width, at.height);
  }
  draw(w, i);
}
void RowsBase::draw(Widget& w, size_t i) {
  if (clickRow)
    w.clicked = [this, i] {
      const auto fn = clickRow;  // a copy, as the click may set another function
      fn(i);
    };
  if (drawRow) drawRow(w, i);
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
  const float first = across ? at.x : at.y, last = first + (across ? at.width : at.height) - list->getRoom();
  list->scrollTo(std::clamp(list->scrolling->offset, std::min(last, first), first));
}
void RowsBase::scrollToEnd() {
  if (list->scrolling) list->scrollTo(list->scrolling->content);
}
