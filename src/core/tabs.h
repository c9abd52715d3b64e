#pragma once
#include "core/view.h"

struct Tab {
  std::string_view title{}, view{};
  int red_dot = 0;
  SysId sys_id{};
  int group = 0;
  std::string_view titlePath{};
};
enum class Frame { Window, Menu, Tabs };  // a window of its own, a page with a menu, a page with a row of tabs
enum TabMarks : unsigned { RedSelect = 1, RoleAndHero = 2, NoParentView = 4, FixRedPos = 8 };

/// A window that only holds pages is a row of data.
struct TabWindow : ViewRow {
  TabWindow(std::string_view name, Frame frame, std::string_view title, unsigned marks, std::vector<Tab> tabs);
  TabWindow(const TabWindow&) = delete;
  std::string_view title;
  unsigned marks;
  std::vector<Tab> pages;
};

/// Stand-in for the red-dot tree.
struct Gates {
  std::vector<int> lit;
};

class TabView : public BaseView {
 public:
  void updateView();
  void select(size_t index);                      // of the tabs shown, from 0
  void jump(std::span<const i64> path) override;  // tab, tab of the page, what the page makes of the rest

 private:
  struct TabButton {
    W self, lab, select;
  };
  struct {
    RowList<TabButton, const Tab*> fengye;
  } ui = bound();
  const Tab* current = nullptr;
};
