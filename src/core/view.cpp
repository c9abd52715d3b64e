/*
 * Opens, fills, shows and closes views by name. open() finds the registered row, makes the object,
 * whose constructor puts a clone of its layout on the screen, then fills and shows it. close()
 * goes through the children first, takes the view out of the map and lets it live until the next
 * frame.
 */
#include "core/view.h"
#include <charconv>
#include <sstream>
#include "core/game.h"
#include "platform/files.h"
#include "platform/screen.h"

static const Service<ViewManager> service{Life::Run, 70};

// The row arrives through building, which open() sets just before make(), so a view can't be
// constructed on its own. Taking it also clears it. A layout 400 wide is centred at x = (1280 -
// 400) / 2 = 440.
BaseView::BaseView()
    : row(*std::exchange(the<ViewManager>().building, nullptr)), widgets(the<Screen>().getRoot().add(the<ViewManager>().load(row))) {
  widgets.setPosition((1280 - widgets.width) / 2, (720 - widgets.height) / 2);
  if (auto* c = widgets.find("closeBtn")) c->clicked = [this] { close(); };
}
void BaseView::close() { the<ViewManager>().close(row.name); }

ViewManager::ViewManager()
    : runEnds(the<EventBus>().listen(eventIndex<Event::RunEnds>, this,
                                     [](void* me, const void*) { static_cast<ViewManager*>(me)->views.clear(); })) {
  for (auto* r = ViewRegistry::first; r; r = r->next)
    if (!rows.emplace(r->name, r).second) throw Error(text("two views named %s", r->name));
}
std::unique_ptr<Widget> ViewManager::load(const ViewRow& row) {
  const std::string file = row.layout.empty() ? text("ui/%s.ui", row.name) : std::string(row.layout);
  auto& l = layouts[file];
  // A file is parsed once, and each view gets a clone. After a failed read the entry stays null,
  // so the next call reads again.
  if (!l) {
    const auto content = the<Files>().read(file);
    if (!content) throw Error("no layout " + file);
    l = parseLayout(file, *content);
  }
  return l->clone();
}
BaseView* ViewManager::open(std::string_view name, BaseView* parent, const void* how) {
  const ViewRow* row = rowOf(name);
  if (!row) {
    report("view", Error(text("ui is not exists : %s", name)));
    return nullptr;
  }
  // A view that is already open is refilled only if how is given; parent is then ignored.
  if (auto* v = getOpenedUI(name)) {
    if (how) protect(name, [&] { row->fill(*v, how); });
    if (!v->isShow()) show(name);
    return v;
  }
  building = row;
  auto made = row->make();
  BaseView& v = *(views[row->name] = std::move(made));
  v.parent = parent;
  v.widgets.framed = !parent && v.widgets.find("closeBtn");
  if (parent) parent->children.push_back(&v);
  if (row->fill) protect(name, [&] { row->fill(v, how); });
  show(name);
  return &v;
}
void ViewManager::close(std::string_view name) {
  BaseView* v = getOpenedUI(name);
  if (!v) return;
  // Goes through a copy, because each child's close() erases it from v->children.
  for (auto* c : std::vector(v->children)) close(c->getName());
  hide(name);
  protect(name, [&] { v->onClose(); });
  v->release();
  if (v->parent) std::erase(v->parent->children, v);
  auto node = views.extract(v->getName());
  // The view may be closing from its own button's callback, so it is kept until the next frame.
  // Its name can already be opened again.
  the<TimerManager>().delayToNextFrame([dead = std::shared_ptr(std::move(node.mapped()))] {});
}
void ViewManager::show(std::string_view name) {
  if (auto* v = getOpenedUI(name)) {
    v->shown = v->widgets.visible = true;
    protect(name, [&] { v->onShow(); });
  }
}
void ViewManager::hide(std::string_view name) {
  if (auto* v = getOpenedUI(name)) {
    v->shown = v->widgets.visible = false;
    protect(name, [&] { v->onHide(); });
  }
}

ViewManager::~ViewManager() = default;
BaseView::~BaseView() { widgets.removeSelf(); }
BaseView* ViewManager::getOpenedUI(std::string_view name) const {
  auto v = views.find(name);
  return v == views.end() ? nullptr : v->second.get();
}
const ViewRow* ViewManager::rowOf(std::string_view name) const {
  auto r = rows.find(name);
  return r == rows.end() ? nullptr : r->second;
}
bool ViewManager::isOpened(std::string_view name) const {
  auto* v = getOpenedUI(name);
  return v && v->isShow();
}
