#include "closeall.h"
#include "localserver/growth.h"
#include "localserver/world.h"
#include "presses.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/testHall.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/world/leaving.h"
#include "veteran.h"

namespace {
struct EventButtons : OwnersHall, testing::WithParamInterface<i64> {
  std::map<std::string, int> presses;  // by page, button and the row in which it stands

  BaseView* openAlone(const Act& act) {
    if (isActivityMap(the<MainPlayData>().mapId)) World(session()).leave();
    closeAllBut(act.view);
    BaseView* page = isOpen(act.view) ? the<ViewManager>().getOpenedUI(act.view) : the<ViewManager>().open(act.view);
    if (auto* shows = dynamic_cast<ActPageBase*>(page)) shows->showAct(act.badge);
    step(0.1);
    return page;
  }
  /// The next button that looks as if it could act. Each is pressed several times, since most pages have only a few things to give.
  Widget* next(Widget& w, const std::string& within) {
    constexpr int times = 12;
    if (!w.visible || !w.enabled) return nullptr;
    const std::string place = within + w.name;
    if (w.kind == Widget::Kind::Button && w.clicked && !w.grey && presses[place]++ < times) return &w;
    for (size_t i = 0; i < w.children.size(); ++i)
      if (auto* button = next(*w.children[i], ::text("%s.%s ", place, i))) return button;
    return nullptr;
  }
  std::vector<std::string_view> openViews() {
    std::vector<std::string_view> open;
    for (auto& [name, row] : the<ViewManager>().all())
      if (name != "FloatingTips" && isOpen(name)) open.push_back(name);
    return open;
  }
  /// Presses the button, and returns what the player reads if that is all that happens.
  std::string refusalOf(const Widget& button) {
    dropTips(*this);
    takeSent();
    const auto open = openViews();
    const auto press = button.clicked;  // a copy, since the press may close the page
    press();
    const bool hasEffect = !takeSent().empty() || openViews() != open;
    const auto tips = tipsSeen(*this);
    step(1.1);  // some buttons rest for a second
    return hasEffect || tips.empty() ? "" : tips.front();
  }
  /// Presses all buttons of a page, and returns those that only refuse, each with what it says.
  std::set<std::string> findRefusing(const Act& act) {
    std::set<std::string> refusing;
    emptyBag(session());  // a full bag has no room for prizes
    while (auto* page = openAlone(act)) {
      setAttributes(session(), OfPlayer, {ROLEATTRIB_LEVEL}, {GetParam()});  // again, since prizes may have raised the level
      step(0.1);
      unrollLists(page->root());
      const auto* button = next(page->root(), std::string(act.view));
      if (!button) break;
      const std::string what = ::text("%s, %s %s", act.title, button->name, *button->text);
      const std::string refusal = refusalOf(*button);
      const bool hasToWriteFirst = refusal.starts_with("请先输入");
      if (!refusal.empty() && !hasToWriteFirst) refusing.insert(::text("%s: %s", what, refusal));
    }
    return refusing;
  }
};
}  // namespace

constexpr i64 slowPlayer = 45, regular = 300;  // levels; slow players still find much closed after weeks
INSTANTIATE_TEST_SUITE_P(AtLevel, EventButtons, testing::Values(slowPlayer, regular), testing::PrintToStringParamName());

/// A button that can do nothing now is grey. If money or an item is lacking, it needn't be: a press then shows where to get some.
TEST_P(EventButtons, thoseThatOnlyRefuseAreGrey) {
  login(Warrior, GetParam());
  goToTown();
  Belongings(session()).give(Diamond, 1'000'000);
  std::set<std::string_view> met;
  for (const i64 merges : {0, 1, 2})
    for (const i64 day : {3, 10, 17, 24, 30}) {
      beDay(day, merges);
      for (const Act& act : std::vector(hall.getActs()))
        if (act.open && met.insert(act.view).second) EXPECT_EQ(findRefusing(act), std::set<std::string>());
    }
  EXPECT_GT(met.size(), 50u);
}
