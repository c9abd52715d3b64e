#pragma once
#include "core/ui/view.h"

/// A tab of a window and the page behind it. Jump commands name it by its place in the window's row: "@use,3,2,2" opens the second tab of
/// the window of system 2, the pets. If another window has {2, 2} as its sys_id, that window opens instead.
///
/// The picture ui/page_title/NAME_n.png replaces a tab's title once the owner has brought it; NAME is that of the page's view. Tabs that
/// share a page keep their titles.
struct Tab {
  std::string_view title, view;  // several tabs may share a page
  i64 red_dot = 0;               // the tab's badge: a row of RedDotConfig, with an empty parent_id if the window isn't in the menu
  SysId sys_id{};                // the tab is shown only while this system is open; see systemOf()
  std::string_view caption{};    // the title of the window while this tab is chosen
  /// Why the player can't open the tab yet; empty if they can. If the tab has a sys_id, jump commands to it are refused, too.
  std::string (*secondCheck)() = nullptr;
  std::string_view titlePath{};  // a picture that replaces the title of the window while this tab is chosen: "ui/title/RuneBaseView.png"
  std::string_view tag{};        // words in the tab's upper left corner, or the name of a picture there
  List numbers{};                // by which jump commands know the tab, if not by its place
};
i64 placeOfTab(std::span<const Tab> tabs, i64 number);  // the place, from 1, of the tab that jump commands mean; 0: none
enum class Frame { Window, Menu, Tabs };                // a window of its own; a page with a menu at its left; a page with a row of tabs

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

/// The system with which a tab opens: its sys_id or, without one, the part of the window's system that has the tab's number.
SysId systemOf(const TabWindow& window, const Tab& tab, i64 place);

/// If a window does more than show pages, its class derives from this and is named at the end of its row: madeOf<RuneWindow>.
class TabView : public BaseView {
 public:
  explicit TabView(std::string_view list = "fengye");  // the list of the layout that holds the tabs
  void updateView();
  void selectPage(i64 index);  // index counts from 1, closed tabs included; if the page can't be opened, the player is shown why
  void jump(std::span<const i64> path) override;  // path: a tab, then a tab of its page, and so on
  void onShow() override;
  i64 getPageIndex() const { return current; }  // 0 before a page was chosen

 protected:
  virtual void onChangePage(i64 /*index*/, BaseView& /*page*/) {}
  void showTabs();  // shows the tabs as they are now; the chosen one stays if it is still there, and pages without a tab are closed
  const std::vector<Tab>& getShownTabs() const { return pages; }
  // These two can be overridden if the tabs depend on the player.
  virtual std::vector<Tab> getTabs() const { return getRow().tabs->pages; }
  virtual i64 tabOf(i64 number) const { return placeOfTab(pages, number); }  // the tab that a jump command means by a number
  virtual std::string titleOf(i64 index) const { return std::string(pageOf(index).title); }
  virtual i64 redDotOf(i64 index) const { return pageOf(index).red_dot; }
  virtual bool hidesOnlyTab() const { return getRow().fullscreen; }  // a full-size window with a single page shows no tab
  virtual i64 getFirstPage() const { return 0; }                     // 0: the first one with a red dot, else the first
  const Tab& pageOf(i64 index) const { return nth(pages, index); }
  Widget& getTabPattern() { return tabs.getPattern(); }  // all tabs are copies of this widget: it can be changed in the constructor

 private:
  struct TabButton {
    W self, lab, select, tag;
  };
  struct TabList : RowList<TabButton, i64> {
    Widget& getPattern() { return getSample(); }
  };
  void nameWindow();  // names the window after the chosen tab
  std::string getTitlePath() const;
  void placePage(bool alone);
  TabList tabs;
  std::optional<float> besideTabs;  // x of the page in the layout, for when there are tabs beside it
  std::vector<Tab> pages;
  i64 current = 0;
  const std::string titleOfLayout;  // the picture that the layout names for the window's title
};
/// Opens a window right on the page that a path names: a tab, then a tab of its page. That page takes the rest of the path.
BaseView* openAt(std::string_view window, std::span<const i64> path);
