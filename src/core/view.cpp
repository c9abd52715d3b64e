#include "core/view.h"
#include <charconv>
#include <sstream>
#include "core/game.h"
#include "platform/files.h"

static const Service<ViewManager> service{Life::Game, 10};

Widget* Widget::find(std::string_view wanted) {
  for (auto& c : children)
    if (c->name == wanted) return c.get();
  for (auto& c : children)
    if (auto* w = c->find(wanted)) return w;
  return nullptr;
}
Widget& Widget::child(std::string_view wanted) {
  if (auto* w = find(wanted)) return *w;
  throw Error(::text("%s: no widget %s below %s", layout, wanted, name));
}
std::unique_ptr<Widget> Widget::clone() const {
  auto w = std::make_unique<Widget>();
  w->kind = kind;
  w->name = name;
  w->text = text;
  w->picture = picture;
  w->layout = layout;
  w->x = x;
  w->y = y;
  w->width = width;
  w->height = height;
  w->visible = visible;
  w->enabled = enabled;
  w->params = params;
  w->placed = placed;
  for (auto& c : children) w->children.push_back(c->clone()), w->children.back()->parent = w.get();
  return w;
}

void bindWidgets(void* ui, reflect::Fields fields, Widget& root) {
  for (auto& f : fields) {
    if (f.kind == reflect::Kind::Numbered) {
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
void RowsBase::attach(Widget& w) {
  list = &w;
  if (w.children.size() != 1) throw Error(text("%s: list %s needs one row template", w.layout, w.name));
  sample = std::move(w.children[0]);
  w.children.clear();
}
void RowsBase::build() {
  live.clear();
  list->children.clear();
  const size_t fits = size_t(list->height / std::max(1, sample->height) + 1);
  for (size_t i = first; i < std::min(count, first + fits); ++i) {
    Widget& w = *list->children.emplace_back(sample->clone());
    w.parent = list;
    live.push_back({i, &w});
    if (clickRow)
      w.clicked = [this, i] {
        const auto fn = clickRow;
        fn(i);
      };  // a copy: the click may bind anew
    drawRow(w, i);
  }
}

/// One widget a line, indented below its parent: kind, name, then what it has, each known by its shape:
/// 40,60 place; 360x400 size; "text"; picture.png; key=number; like=name copies another widget's children.
std::unique_ptr<Widget> parseLayout(const std::string& layout, std::string_view content) {
  std::unique_ptr<Widget> root;
  std::vector<Widget*> path;
  std::istringstream lines{std::string(content)};
  std::string line;
  for (int number = 1; std::getline(lines, line); ++number) {
    const size_t indent = line.find_first_not_of(' ');
    if (indent == line.npos || line[indent] == '#') continue;
    const auto fail = [&](const char* why) { throw Error(text("%s:%s: %s: %s", layout, number, why, line)); };
    auto w = std::make_unique<Widget>();
    w->layout = layout;
    if (indent % 2 || indent / 2 > path.size()) fail("indented wrongly");
    path.resize(indent / 2);
    for (size_t at = indent; at < line.size();) {
      if (line[at] == ' ') {
        ++at;
        continue;
      }
      if (line[at] == '"') {
        const size_t end = line.find('"', at + 1);
        if (end == line.npos) fail("text without end");
        w->text = line.substr(at + 1, end - at - 1);
        at = end + 1;
        continue;
      }
      const std::string word = line.substr(at, std::min(line.find(' ', at), line.size()) - at);
      at += word.size();
      int a = 0, b = 0, used = 0;
      const size_t equal = word.find('=');
      if (w->kind.empty())
        w->kind = word;
      else if (std::sscanf(word.c_str(), "%d,%d%n", &a, &b, &used) == 2 && used == int(word.size()))
        w->x = a, w->y = b, w->placed = true;
      else if (std::sscanf(word.c_str(), "%dx%d%n", &a, &b, &used) == 2 && used == int(word.size()))
        w->width = a, w->height = b;
      else if (word.ends_with(".png"))
        w->picture = word;
      else if (word.starts_with("like=")) {
        Widget* other = root ? root->find(word.substr(5)) : nullptr;
        if (!other) fail("no such widget above");
        auto copy = other->clone();
        for (auto& c : copy->children) c->parent = w.get(), w->children.push_back(std::move(c));
        if (!w->width) w->width = other->width, w->height = other->height;
      } else if (equal != word.npos)
        w->params[word.substr(0, equal)] = std::atoll(word.c_str() + equal + 1);
      else if (w->name.empty())
        w->name = word;
      else
        fail("unknown word");
    }
    Widget* me = w.get();
    if (path.empty()) {
      if (root) fail("second root");
      root = std::move(w);
    } else {
      me->parent = path.back();
      path.back()->children.push_back(std::move(w));
    }
    path.push_back(me);
  }
  if (!root) throw Error(layout + " is empty");
  return root;
}

BaseView::BaseView() : row(*std::exchange(the<ViewManager>().building, nullptr)), widgets(the<ViewManager>().load(row)) {
  if (auto* c = widgets->find("closeBtn")) c->clicked = [this] { close(); };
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
  if (auto* v = getOpenedUI(name)) {
    if (how) protect(name, [&] { row->fill(*v, how); });
    if (!v->isShow()) show(name);
    return v;
  }
  building = row;
  auto made = row->make();
  BaseView& v = *(views[row->name] = std::move(made));
  v.parent = parent;
  if (parent) parent->children.push_back(&v);
  if (row->fill) protect(name, [&] { row->fill(v, how); });
  show(name);
  return &v;
}
void ViewManager::close(std::string_view name) {
  BaseView* v = getOpenedUI(name);
  if (!v) return;
  for (auto* c : std::vector(v->children)) close(c->getName());
  hide(name);
  protect(name, [&] { v->onClose(); });
  v->release();
  if (v->parent) std::erase(v->parent->children, v);
  auto node = views.extract(v->getName());
  the<TimerManager>().delayToNextFrame([dead = std::shared_ptr(std::move(node.mapped()))] {});
}
void ViewManager::show(std::string_view name) {
  if (auto* v = getOpenedUI(name)) {
    v->shown = v->widgets->visible = true;
    protect(name, [&] { v->onShow(); });
  }
}
void ViewManager::hide(std::string_view name) {
  if (auto* v = getOpenedUI(name)) {
    v->shown = v->widgets->visible = false;
    protect(name, [&] { v->onHide(); });
  }
}

ViewManager::~ViewManager() = default;
BaseView::~BaseView() = default;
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
Widget::Widget() = default;
Widget::~Widget() = default;
RowsBase::RowsBase() = default;
RowsBase::~RowsBase() = default;
void RowsBase::redraw() {
  for (auto& l : live) drawRow(*l.widget, l.index);
}
Widget* RowsBase::liveRow(size_t index) {
  for (auto& l : live)
    if (l.index == index) return l.widget;
  return nullptr;
}
void Widget::effect(int id) {
  if (id) effects.push_back(id);
}
void Widget::loop(int id) {
  effects.clear();
  effect(id);
}
