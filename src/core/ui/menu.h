#pragma once
#include "core/ui/widget.h"

/// A menu in two levels: groups below each other and, under the open one, its entries. In the layout it is a list whose row holds a panel
/// for each level. `arrow` of a group turns while it is open, `select` of an entry marks the chosen one:
///   list menu 10,50 240x520 gap=4
///     line 240x54
///       panel firstBase 240x54
///         picture back 240x54 btn_menu.png
///         label name 50,12 180x30
///         picture arrow 14,15 24x24 arrow.png
///       panel secondBase 12,0 228x60
///         label name 10,16 200x28
///         picture select 228x60 select.png
/// In the view:
///   widgetMenu<GroupRow, std::string, BossRow, i64> menu;     a field of ui: panel and data of a group, then those of an entry
///   ui.menu.onDrawFirst([](GroupRow& row, const std::string& title) { ... });
///   ui.menu.onDrawSecond([](BossRow& row, i64 boss) { ... });
///   ui.menu.onSelect([this](i64 boss) { ... });
///   ui.menu.show({{"一转", {11, 12}}, {"二转", {21}}});
///   ui.menu.selectFirst([](i64 boss) { return canFight(boss); });
template <class FirstUi, class SecondUi> struct MenuLine {
  W self;
  FirstUi firstBase;
  SecondUi secondBase;
};
struct MenuPlace {
  size_t group = 0;
  std::optional<size_t> entry{};  // none for the group itself
  bool operator==(const MenuPlace&) const = default;
};

template <class FirstUi, class First, class SecondUi, class Second>
class widgetMenu : private RowList<MenuLine<FirstUi, SecondUi>, MenuPlace> {
  using Line = MenuLine<FirstUi, SecondUi>;
  using Rows = RowList<Line, MenuPlace>;

 public:
  struct Group {
    First first{};
    std::vector<Second> entries{};
  };
  using Rows::operator->, Rows::cells, Rows::redraw;

  void onDrawFirst(std::function<void(FirstUi&, const First&)> draw) { drawFirst = std::move(draw); }
  void onDrawSecond(std::function<void(SecondUi&, const Second&)> draw) { drawSecond = std::move(draw); }
  void onOpen(std::function<void(const First&)> fn) { opened = std::move(fn); }
  void onSelect(std::function<void(const Second&)> fn) { selected = std::move(fn); }

  void show(std::vector<Group> data) {  // closes all groups, and selects nothing
    groups = std::move(data);
    open.reset();
    choice.reset();
    Rows::onDraw([this](Line& line, const MenuPlace& at) { draw(line, at); });
    Rows::onClick([this](const MenuPlace& at) { click(at); });
    build();
  }
  /// Opens a group and closes the one that was open. Scrolls just far enough to show the group's entries, or as many as fit below it.
  void openGroup(size_t group) {
    if (group >= groups.size() || open == group) return;
    open = group;
    build();
    const size_t row = Rows::indexOf({group});
    Rows::scrollInto(row + groups[group].entries.size());  // its last entry
    Rows::scrollInto(row);
    const First first = groups[group].first;  // a copy, as the call may show other groups
    if (opened) opened(first);
  }
  void closeGroup() {
    open.reset();
    build();
  }
  void select(const Second& value) {
    selectAt(placeOf([&](const Second& each) { return each == value; }));
  }
  /// Selects the first entry for which `has` is true, or the very first if there is none.
  template <class F> void selectFirst(F has) {
    const auto found = placeOf(has);
    selectAt(found ? found : placeOf([](const Second&) { return true; }));
  }
  const Second* getSelected() const { return choice ? &groups[choice->group].entries[*choice->entry] : nullptr; }
  std::optional<size_t> getOpenGroup() const { return open; }
  const std::vector<Group>& data() const { return groups; }

 private:
  template <class F> std::optional<MenuPlace> placeOf(F has) const {
    for (size_t g = 0; g < groups.size(); ++g) {
      const auto& all = groups[g].entries;
      if (const auto at = std::ranges::find_if(all, has); at != all.end()) return MenuPlace{g, size_t(at - all.begin())};
    }
    return {};
  }
  void selectAt(const std::optional<MenuPlace>& at) {
    if (!at) return;
    choice = at;  // first, so that the group opens with the entry marked
    openGroup(at->group);
    choose(*at);
    Rows::scrollInto(Rows::indexOf(*at));
  }
  void choose(const MenuPlace& at) {
    choice = at;
    redraw();
    const Second value = *getSelected();
    if (selected) selected(value);
  }
  void click(const MenuPlace& at) {
    if (at.entry)
      choose(at);
    else if (open == at.group)
      closeGroup();
    else
      openGroup(at.group);
  }
  void build() {
    std::vector<MenuPlace> lines;
    for (size_t g = 0; g < groups.size(); ++g) {
      lines.push_back({g});
      if (open != g) continue;
      for (size_t e = 0; e < groups[g].entries.size(); ++e) lines.push_back({g, e});
    }
    Rows::onHeight([this](const MenuPlace& at) { return Rows::getSample().child(at.entry ? "secondBase" : "firstBase").height; });
    Rows::show(std::move(lines));
  }
  void draw(Line& line, const MenuPlace& at) {
    Widget& first = line.self->child("firstBase");
    Widget& second = line.self->child("secondBase");
    first.visible = !at.entry;
    second.visible = bool(at.entry);
    if (auto* arrow = first.find("arrow")) arrow->rotation = open == at.group ? 270.f : 90.f;  // upwards, or down
    if (auto* mark = second.find("select")) mark->visible = choice == at;
    if (at.entry && drawSecond) drawSecond(line.secondBase, groups[at.group].entries[*at.entry]);
    if (!at.entry && drawFirst) drawFirst(line.firstBase, groups[at.group].first);
  }

  std::vector<Group> groups;
  std::optional<size_t> open;
  std::optional<MenuPlace> choice;
  std::function<void(FirstUi&, const First&)> drawFirst;
  std::function<void(SecondUi&, const Second&)> drawSecond;
  std::function<void(const First&)> opened;
  std::function<void(const Second&)> selected;
};
template <class F, class G, class S, class T> inline constexpr reflect::Kind reflect::kindOf<widgetMenu<F, G, S, T>> = reflect::Kind::Rows;
