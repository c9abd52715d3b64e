#include "core/ui/reddot.h"
#include "localserver/belongings.h"
#include "localserver/world.h"
#include "platform/widget/layout.h"
#include "platform/widget/screen.h"
#include "playing.h"
#include "presses.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/growth/StripDots.h"
#include "qngame/shared/world/MainTown.h"
#include "seen.h"
#include "veteran.h"

namespace {
struct Growth : Playing, testing::WithParamInterface<void (*)(TestClient&)> {
  /// What one page leaves behind is none of the next one's business.
  void begin() {
    restart();
    getServer().character = Character();
    GetParam()(*this);
    World(session()).enterMap(mainTown);  // where nobody attacks
    emptyBag(session());
    step(0.5);
  }
  void endow(const std::vector<Step>& steps) {
    for (auto& s : steps)
      for (auto& demand : s.demands)
        if (demand.itemtype) Belongings(session()).give(demand.itemtype, 10 * demand.need);
    step(2);
  }
  void impoverish(const std::vector<Step>& steps) {
    Belongings own(session());
    for (auto& s : steps)
      for (auto& demand : s.demands)
        if (const i64 type = demand.itemtype) EXPECT_TRUE(own.pay({{type, isMoney(type) ? own.money(Money(type)) : own.count(type)}}));
    step(2);
  }
  static i64 power() { return the<MainPlayData>().fight + the<MainHeroData>().fight; }
  /// Gains in power and the notices of a success or a reached goal are no refusals.
  std::vector<std::string> refusals() {
    auto tips = tipsSeen(*this);
    std::erase_if(tips, [](auto& tip) {
      return std::ranges::any_of(std::array{" +", "成功", "提升", "已完成"}, [&](auto word) { return tip.find(word) != tip.npos; });
    });
    return tips;
  }
  /// One thing has risen by one, and was paid for as its page said.
  void expectOneRaised(const std::vector<Step>& before, const std::vector<Step>& after) {
    ASSERT_EQ(after.size(), before.size());
    int raised = 0;
    for (size_t i = 0; i < after.size(); ++i) {
      if (after[i].level == before[i].level) continue;
      raised += int(after[i].level - before[i].level);
      for (auto& paid : before[i].demands)
        EXPECT_TRUE(!paid.itemtype || myself().owned(paid.itemtype) == paid.have - paid.need) << paid.itemtype;
    }
    EXPECT_EQ(raised, 1);
  }
};
/// Ten icons, of which five are in sight.
struct Strip : testing::Test, TestClient {
  struct Icon {
    W self;
  };
  struct Ui {
    RowList<Icon, Step> strip;
  } ui;
  Strip() {
    Widget& view =
        the<Screen>().getRoot().add(parseLayout("test.ui", "view 400x60\n  list strip 30,0 300x60 across arrows\n    icon 60x60\n"));
    arrange(view);
    bindWidgets(&ui, reflect::fields<Ui>, view);
    ui.strip.onScroll([this] { showArrowDots(ui.strip); });
  }
  void showWithReady(i64 ready) {
    std::vector<Step> steps;
    for (i64 place = 1; place <= 10; ++place) {
      steps.push_back({.place = place});
      if (place != ready) steps.back().refuses("道具不足");
    }
    ui.strip.show(steps);
    showArrowDots(ui.strip);
  }
  std::pair<bool, bool> dots() { return {ui.strip->findMark("readyBefore")->redDot, ui.strip->findMark("readyAfter")->redDot}; }
};
}  // namespace

TEST_F(Strip, itsArrowsCallToWhatIsReadyBeyondThem) {
  using Dots = std::pair<bool, bool>;
  showWithReady(9);
  EXPECT_EQ(dots(), Dots(false, true));
  ui.strip.scrollToEnd();
  EXPECT_EQ(dots(), Dots(false, false));
  showWithReady(2);
  EXPECT_EQ(dots(), Dots(true, false));
}

INSTANTIATE_TEST_SUITE_P(Of, Growth, testing::Values([](TestClient& c) { c.login(Warrior, 300); }, [](TestClient& c) { loginVeteran(c); }));

/// Holds for every growth page that there will be: a new one needs no test of its own for this.
TEST_P(Growth, aPressRaisesOneThingOrSaysWhyNot) {
  for (auto* rules : GrowthRules::inOrder())
    for (auto* kind : rules->kinds) {
      SCOPED_TRACE(kind->view);
      begin();
      const auto steps = [&] { return rules->getSteps(myself(), *kind); };
      const auto isRed = [&] { return the<RedDotManager>().isRedById(kind->badge); };
      endow(steps());
      const auto before = steps();
      if (std::ranges::none_of(before, &Step::invites)) continue;                              // nothing of it is worn
      if (std::ranges::any_of(before, [](auto& s) { return s.cost().itself > 0; })) continue;  // what is eaten was a step reached, too
      EXPECT_TRUE(!kind->badge || isRed());
      ASSERT_TRUE(the<ViewManager>().open(kind->view));
      const auto litButton = [&] { return findLit(the<ViewManager>().getOpenedUI(kind->view)->root()); };
      const Widget* button = litButton();
      ASSERT_TRUE(button) << "no button calls to what can be done";
      const i64 strength = power();
      click(kind->view, button->name);
      if (the<ViewManager>().isOpened("QuestionView")) click("QuestionView", "btnFirst");
      step(0.3);
      const auto told = refusals();
      const bool isBlessed = kind->view.ends_with("LuckyView") && before.front().level;
      if (isBlessed || told == std::vector<std::string>{"<font color = '#ff0505'>升级失败</font>"})
        continue;                              // higher levels take luck, too
      if (isOpen("LegendTuLongCL")) continue;  // it asks what to take
      expectOneRaised(before, steps());
      if (!std::ranges::equal(before, steps(), {}, &Step::now, &Step::now)) EXPECT_GT(power(), strength);
      the<ViewManager>().closeOtherView(std::span(&kind->view, 1));  // what celebrates it
      EXPECT_EQ(told, std::vector<std::string>());
      for (auto notice : {"GetTitleView", "MapOpenView"}) the<ViewManager>().close(notice);  // they stand in front
      if (!button->isShown() && !(button = litButton())) {  // the first level has a button of its own, and the next one asks for more
        the<ViewManager>().close(kind->view);
        continue;
      }

      impoverish(steps());
      const auto poor = steps();
      EXPECT_FALSE(isRed());
      click(kind->view, button->name);
      step(0.3);
      EXPECT_EQ(refusals().size(), 1u);
      EXPECT_EQ(steps(), poor);
      the<ViewManager>().close(kind->view);
    }
}
/// A newer server may tell of levels beyond the tables.
struct GrowthPagesOfTomorrow : Playing {};
TEST_F(GrowthPagesOfTomorrow, stayReadable) {
  login(Warrior, 300);
  constexpr i64 beyond = 999, ofHeroesClass = 12;
  for (auto type : {MODULE_TYPE_SAMSARA, MODULE_TYPE_HERO_SAMSARA, MODULE_TYPE_GOD_POWER, MODULE_TYPE_TURNPOST, ModuleType(ofHeroesClass),
                    MODULE_TYPE_ACHIEVEMENT_LEVEL})
    server(s2c::module_info{type, false, {1}, {beyond}});
  for (bool hero : {false, true}) server(s2c::role_attrib{hero, {ROLEATTRIB_JINGJIE_LEVEL, ROLEATTRIB_NP_LEVEL}, {beyond, beyond}});
  for (auto* rules : GrowthRules::inOrder())
    for (auto* kind : rules->kinds) {
      EXPECT_TRUE(the<ViewManager>().open(kind->view)) << kind->view;
      the<ViewManager>().close(kind->view);
    }
}
