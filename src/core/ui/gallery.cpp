#include "core/ui/gallery.h"

#include <filesystem>

#include "core/ask/gates.h"
#include "core/run/game.h"
#include "core/ui/sample.h"
#include "platform/os/files.h"
#include "platform/widget/screen.h"

namespace {
using K = Widget::Kind;

std::string nameOf(const Widget& w) {
  std::string path = w.name.empty() ? std::string(kindName(w.kind)) : w.name;
  for (auto* up = w.parent; up && up->kind != K::View; up = up->parent)
    if (!up->name.empty()) path = up->name + "." + path;
  return path;
}
bool hasText(const Widget& w) { return !w.text->empty() && w.kind != K::View; }
bool needsRoom(const Widget& w) {
  return hasText(w) || w.kind == K::Button || w.kind == K::Check || w.kind == K::Edit || (w.kind == K::List && !w.children.empty());
}

/// A label that is too small for its text shows it over its neighbours; a button writes smaller, down to a size that can be read.
void checkText(Widget& w, std::vector<std::string>& faults) {
  constexpr float slack = 2, smallest = 0.7f;  // smallest: the share of its size to which a button's text may shrink
  const auto& block = w.getTextBlock();
  const bool tooLow = w.kind == K::Label && w.height > 0 && block.height > w.height + w.style->size / 2.f;
  const bool tooWide = w.width > 0 && block.width > w.width + slack && (w.kind == K::Label || block.width * smallest > w.width);
  if (tooLow || tooWide)
    faults.push_back(text("%s: its text needs %sx%s pixels, but has only %sx%s", nameOf(w), int(block.width), int(block.height),
                          int(w.width), int(w.height)));
}
/// The place where a widget shows something: a label may be larger than its letters, and a panel's text is its heading.
Rect placeOf(Widget& w) {
  constexpr float heading = 38;
  if (w.kind == K::Panel && w.framed) return {w.x, w.y, w.width, heading};
  if (w.kind != K::Label) return {w.x, w.y, w.width, w.height};
  const auto& block = w.getTextBlock();
  float left = block.width;
  float right = 0;
  for (auto& run : block.runs) {
    left = std::min(left, run.x);
    right = std::max(right, run.x + run.width);
  }
  const float top = w.style->middle ? (w.height - block.height) / 2 : 0;
  return {w.x + left, w.y + top, std::max(0.f, right - left), block.height};
}
void checkPlaces(Widget& parent, std::vector<std::string>& faults) {
  constexpr float rounding = 0.1f, slack = 2, mostOverlap = 3;  // pixels
  const auto& all = parent.children;
  const Rect outer{-slack, -slack, parent.width + 2 * slack, parent.height + 2 * slack};
  for (size_t i = 0; i < all.size(); ++i) {
    Widget& a = *all[i];
    if (!a.visible || !needsRoom(a)) continue;
    const Rect mine = placeOf(a);
    const bool bounded = parent.width > 0 && !parent.scrolling;
    if (bounded && ((mine & outer).width < mine.width - rounding || (mine & outer).height < mine.height - rounding))
      faults.push_back(text("%s reaches beyond the widget that holds it", nameOf(a)));
    for (size_t j = i + 1; j < all.size(); ++j) {
      Widget& b = *all[j];
      if (!b.visible || !needsRoom(b)) continue;
      const Rect common = mine & placeOf(b);
      if (common.width > mostOverlap && common.height > mostOverlap) faults.push_back(text("%s and %s overlap", nameOf(a), nameOf(b)));
    }
  }
}
void check(Widget& w, std::vector<std::string>& faults) {
  if (!w.visible) return;
  if (hasText(w)) checkText(w, faults);
  checkPlaces(w, faults);
  for (auto& c : w.children)
    if (c->kind != K::View) check(*c, faults);  // pages are checked by themselves
}

struct Contents {
  std::vector<std::string> shown{};  // by each visible widget
  bool hasVacancy = false;           // whether a label, list or panel is empty
};
void collect(const Widget& w, Contents& contents) {
  if (!w.visible) return;
  const bool isEmpty = w.text->empty() && w.picture->empty() && w.getEffects().empty() && w.children.empty();
  const bool isMeantToShow = w.kind == K::Label || w.kind == K::List || w.kind == K::Panel;
  if (isEmpty && isMeantToShow) contents.hasVacancy = true;
  contents.shown.push_back(text("%s %s %s", w.name, *w.text, *w.picture));
  for (auto& c : w.children) collect(*c, contents);
}
/// Whether a view has only what its layout has by itself, and something in it is empty. A view without vacancies needs nothing more.
bool showsNothing(BaseView& view) {
  Contents ofView, ofLayout;
  collect(view.root(), ofView);
  const auto& row = view.getRow();
  const auto layout = loadLayout(row.layout.empty() ? row.name : row.layout);
  layout->visible = true;
  collect(*layout, ofLayout);
  const auto isInLayout = [&](auto& s) { return std::ranges::find(ofLayout.shown, s) != ofLayout.shown.end(); };
  return ofView.hasVacancy && std::ranges::all_of(ofView.shown, isInLayout);
}

std::vector<std::string_view> namesOfOpenViews() {
  std::vector<std::string_view> names;
  for (auto* view : the<ViewManager>().getTopViews()) names.push_back(view->getName());
  return names;
}
/// Closes all views that weren't open before, and opens those that were.
void restore(const std::vector<std::string_view>& before) {
  auto& views = the<ViewManager>();
  for (auto name : namesOfOpenViews())
    if (std::ranges::find(before, name) == before.end()) views.close(name);
  for (auto name : before)
    if (!views.getOpenedUI(name)) views.open(name);
}

/// Writes small pictures of all views, twenty on a sheet.
void writeSheets(const std::string& folder, std::span<const Exhibit> exhibits) {
  constexpr int across = 5, down = 4;
  const auto where = std::filesystem::weakly_canonical(folder);
  the<Files>().addSearchPath(where.parent_path());  // so that widgets can show the views' pictures
  Widget& root = the<Screen>().getRoot();
  const float width = root.width / across;
  const float height = root.height / down;
  for (size_t first = 0; first < exhibits.size(); first += across * down) {
    Widget& sheet = root.add(std::make_unique<Widget>());
    sheet.setSize(root.width, root.height);
    sheet.background = rgb(0x202020);
    for (size_t i = first; i < std::min(exhibits.size(), first + across * down); ++i) {
      Widget& cell = sheet.add(std::make_unique<Widget>(K::Picture));
      cell.setPosition(float((i - first) % across) * width + 2, float((i - first) / across) * height);
      cell.setSize(width - 4, height - 24);
      cell.setPictureName(text("%s/%s.png", where.filename().string(), exhibits[i].view));
      Widget& name = sheet.add(std::make_unique<Widget>(K::Label));
      name.setPosition(cell.x, cell.y + cell.height + 2);
      name.setSize(cell.width, 20);
      name.style = TextStyle{.size = 14};
      name.setText(exhibits[i].view);
    }
    the<Screen>().savePicture(text("%s/sheet%s.png", folder, first / (across * down) + 1));
    sheet.removeSelf();
    the<Screen>().frame(0);  // frees the sheet's widgets
  }
}
}  // namespace

std::vector<std::string> findFaults(Widget& root) {
  std::vector<std::string> faults, once;  // once: each fault only once, as all rows of a list have the same
  check(root, faults);
  for (auto& fault : faults)
    if (std::ranges::find(once, fault) == once.end()) once.push_back(fault);
  return once;
}

std::vector<Exhibit> gallery(const std::string& folder, std::string_view only) {
  std::filesystem::create_directories(folder);
  auto& views = the<ViewManager>();
  auto& log = the<ErrorLog>().reports;
  std::vector<Exhibit> exhibits;
  const auto before = namesOfOpenViews();
  for (auto& [name, row] : views.all()) {
    if (name.find(only) == name.npos) continue;
    const size_t reports = log.size();
    Exhibit e{.view = std::string(name)};
    if (auto* view = openSample(name)) {
      constexpr double opening = 1;  // seconds in which the view fades in
      the<Screen>().frame(opening);
      the<Screen>().savePicture(text("%s/%s.png", folder, name));
      e.faults = findFaults(view->root());
      if (showsNothing(*view)) e.faults.push_back("shows nothing: give it something to show, by a Sample beside its View<>");
    } else if (!row->sys_id.empty() && ask(Ask::isSystemClosed{row->sys_id})) {
      e.faults.push_back("its system is closed for this player");
    } else {
      e.errors.push_back("does not open");
    }
    restore(before);
    e.errors.insert(e.errors.end(), log.begin() + i64(reports), log.end());
    exhibits.push_back(std::move(e));
  }
  writeSheets(folder, exhibits);
  return exhibits;
}
std::string describe(std::span<const Exhibit> exhibits) {
  std::string out;
  for (auto& e : exhibits) {
    out += text("%s%s\n", e.view, e.errors.empty() && e.faults.empty() ? ": fine" : "");
    for (auto& line : e.errors) out += text("  error: %s\n", line);
    for (auto& line : e.faults) out += text("  %s\n", line);
  }
  return out;
}
