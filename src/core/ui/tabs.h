#pragma once
#include "core/ui/view.h"

/// A tab of a window and the page behind it. Jump commands call it by its place in the window's row: "@use,3,2,2" is the pets' second. If
/// another window has that number as its sys_id, that one opens instead; an empty tab {} leaves the number out.
struct Tab {
  std::string_view title, view;            // several tabs may share a page; one without a view only uses up a number of jump commands
  i64 red_dot = 0;                         // a row of RedDotConfig, without a parent where the window isn't in the menu
  SysId sys_id{};                          // only there while this system is open
  std::string_view caption{};              // what the window is called while this tab shows
  std::string (*secondCheck)() = nullptr;  // why the player can't have it yet, or nothing; with a sys_id, links to it wait, too
};
enum class Frame { Window, Menu, Tabs };  // a window of its own; a page with a menu at its left; a page with a row of tabs

/// A window that only holds pages is a row of data:
///   const TabWindow window{{.name = "MailWindow", .sys_id = {30}}, Frame::Window, "邮件", {
///       {"邮件", "MailView", 100301000},
///       {"好友", "FriendView", 100302000},
///   }};
/// It opens on the first tab with a red dot, else on the first one. Pages are made when first chosen and keep their state until the
/// window closes.
struct TabWindow : ViewRow {
  using Make = std::unique_ptr<BaseView>();
  TabWindow(ViewRow row, Frame frame, std::string_view title, std::vector<Tab> pages, Make* make = nullptr);
  TabWindow(const TabWindow&) = delete;
  std::string_view title;
  std::vector<Tab> pages;
};

/// If a window does more than show pages, its class derives from this and is named at the end of its row: madeOf<RuneWindow>.
class TabView : public BaseView {
 public:
  explicit TabView(std::string_view list = "fengye");  // the list of the layout that holds the tabs
  void updateView();
  void selectPage(i64 index);                     // from 1, also counting closed tabs; if the page can't be opened, the player reads why
  void jump(std::span<const i64> path) override;  // path: the tab, the tab of its page; the page takes the rest
  void onShow() override;
  i64 getPageIndex() const { return current; }  // 0 before the first

 protected:
  virtual void onChangePage(i64 /*index*/, BaseView& /*page*/) {}
  void showTabs();  // shows the tabs as they are now; the chosen one stays if it is still there, and pages without a tab are closed
  const std::vector<Tab>& getShownTabs() const { return pages; }
  // for tabs that depend on the player
  virtual std::vector<Tab> getTabs() const { return getRow().tabs->pages; }
  virtual i64 tabOf(i64 number) const { return number; }  // the tab that a jump command means by a number
  virtual std::string titleOf(i64 index) const { return std::string(pageOf(index).title); }
  virtual i64 redDotOf(i64 index) const { return pageOf(index).red_dot; }
  virtual i64 getFirstPage() const { return 0; }  // 0: the first one with a red dot, else the first
  const Tab& pageOf(i64 index) const { return nth(pages, index); }

 private:
  struct TabButton {
    W self, lab, select;
  };
  void nameWindow();  // after the chosen tab
  void placePage(bool alone);
  RowList<TabButton, i64> tabs;
  std::optional<float> besideTabs;  // x of the page as the layout has it
  std::vector<Tab> pages;
  i64 current = 0;
};
/// Opens a window right on the page that a path names: the tab, the tab of its page. The page takes the rest of the path.
BaseView* openAt(std::string_view window, std::span<const i64> path);
