/*
 * Connects the game with the screen and its widgets. The screen's events are dispatched or passed
 * to the game, and two frame steps take input and draw. bindWidgets() fills structs of widgets by
 * the names of their fields and hands lists to RowsBase::attach(). From then on build() lays a
 * list out, and follow() runs at each scroll to give the rows in sight their widgets.
 */
#include "core/widget.h"

#include "core/game.h"
#include "core/process.h"
#include "platform/screen.h"

static const Service<Screen> screen{Life::Process, 20, [](Run& process) {
                                      process.add<Fonts>(std::string());
                                      auto& s = process.add<Screen>(the<Setup>().screen ? Screen::Output::Window : Screen::Output::None);
                                      s.clickedWidget = [](Widget&) { dispatch(Event::ClickWidget{}); };
                                      s.keyChanged = [](int key, bool down) {
                                        if (!down) dispatch(Event::KeyReleased{key});
                                      };
                                      s.hiddenChanged = [](bool hidden) {
                                        if (hidden)
                                          the<Game>().applicationDidEnterBackground();
                                        else
                                          the<Game>().applicationWillEnterForeground();
                                      };
                                    }};
static const FrameStep input{FrameStep::Input, "input", [](double) {
                               if (!the<Screen>().takeEvents()) the<Game>().quit();
                             }};
static const FrameStep draw{FrameStep::Draw, "draw", [](double delta) { the<Screen>().frame(delta); }};

void bindWidgets(void* ui, reflect::Fields fields, Widget& root) {
  for (auto& f : fields) {
    if (f.kind == reflect::Kind::Numbered) {
      // The names count from 1: the first element of awardItem_ takes the child awardItem_1.
      for (size_t i = 0; i < f.size / sizeof(W); ++i) (&reflect::at<W>(ui, f))[i].widget = &root.child(text("%s%s", f.name, i + 1));
      continue;
    }
    Widget& w = f.name == "self" ? root : root.child(f.name);
    if (f.kind == reflect::Kind::Widget)
      reflect::at<W>(ui, f).widget = &w;
    else if (f.kind == reflect::Kind::Rows)
      reflect::at<RowsBase>(ui, f).attach(w);
    else
      bindWidgets(static_cast<char*>(ui) + f.offset, f.inner, w);
  }
}

RowsBase::RowsBase() = default;
RowsBase::RowsBase(RowsBase&&) = default;
RowsBase::~RowsBase() {
  // The handler set in build() holds this object, so a later scroll would otherwise call into a
  // destroyed one.
  if (list && list->scrolling) list->scrolling->scrolled = nullptr;
}
void RowsBase::attach(Widget& w) {
  if (w.children.size() != 1 || !w.scrolling) throw Error(text("%s: %s must be a list with one row to copy", w.layout, w.name));
  list = &w;
  // The row leaves the list but is kept: follow() clones it, and step() and place() measure by it.
  sample = w.children[0]->removeFromParent();
}
float RowsBase::step() const { return (list->scrolling->across ? sample->width : sample->height) + float(list->gap); }
// Rounds up, so that a line that is only partly filled counts: 7 rows in 3 columns take 3 lines.
size_t RowsBase::lines() const { return (count + size_t(list->columns) - 1) / size_t(list->columns); }

void RowsBase::build() {
  // Comes before the children are destroyed, since live points to them.
  live.clear();
  list->destroyChildren();
  // The last line has no gap behind it: 3 lines with a step of 45 and a gap of 5 need 130. Without
  // rows the result would be negative, hence the max.
  list->scrolling->content = std::max(0.f, float(lines()) * step() - float(list->gap));
  list->scrolling->scrolled = [this] { follow(); };
  list->scrollTo(list->scrolling->offset);  // still inside what there is now
  follow();
}
/// Gives the rows that came into sight the widgets of those that left it.
void RowsBase::follow() {
  auto& s = *list->scrolling;
  const float room = s.across ? list->width : list->height;
  // Whole lines are kept, even if partly in sight. With a step of 45, 3 columns, an offset of 100
  // and a room of 200, first is 2 * 3 = 6 and last is (6 + 1) * 3 = 21, or count if that is less.
  const size_t columns = size_t(list->columns), first = size_t(std::max(0.f, s.offset) / step()) * columns;
  const size_t last = std::min(count, (size_t((s.offset + room) / step()) + 1) * columns);
  std::vector<Widget*> spare;
  std::erase_if(live, [&](Live& l) { return (l.index < first || l.index >= last) && (spare.push_back(l.widget), true); });
  for (size_t i = first; i < last; ++i) {
    if (liveRow(i)) continue;
    Widget* w = spare.empty() ? &list->add(sample->clone()) : spare.back();
    if (!spare.empty()) spare.pop_back();
    live.push_back({i, w});
    place(*w, i);
    // The widget may still show another row, so drawRow has to set everything that differs between
    // rows.
    drawRow(*w, i);
  }
  for (Widget* w : spare) w->removeSelf();
}
void RowsBase::place(Widget& w, size_t i) {
  const size_t columns = size_t(list->columns);
  const float along = float(i / columns) * step();
  const float beside = float(i % columns) * ((list->scrolling->across ? sample->height : sample->width) + float(list->gap));
  if (list->scrolling->across)
    w.setPosition(along, beside);
  else
    w.setPosition(beside, along);
  if (clickRow)
    w.clicked = [this, i] {
      const auto fn = clickRow;  // a copy: the click may bind anew
      fn(i);
    };
}
// Only draws the rows in sight again; a changed count needs build().
void RowsBase::redraw() {
  for (auto& l : live) drawRow(*l.widget, l.index);
}
void RowsBase::scrollTo(size_t row) { list->scrollTo(float(row / size_t(list->columns)) * step()); }
// Null if the row is out of sight. The widget belongs to this row only until the next scroll or
// build().
Widget* RowsBase::liveRow(size_t index) {
  const auto at = std::ranges::find(live, index, &Live::index);
  return at == live.end() ? nullptr : at->widget;
}
