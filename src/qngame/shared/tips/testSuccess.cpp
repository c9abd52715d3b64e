#include "localserver/belongings.h"
#include "platform/widget/screen.h"
#include "playing.h"
#include "qngame/growth/CombineEquip/Combine.h"
#include "qngame/growth/ForgingSystem/messages.h"
#include "qngame/shared/character/Attempts.h"
#include "qngame/shared/tips/Success.h"

namespace {
struct Celebrations : Playing {
  Celebrations() {
    login(Warrior, 300);
    goToTown();
    getServer().calendar.openDay = 20;
    getServer().sendCalendar();
  }
  /// All widgets of all views on which that effect plays.
  static std::vector<const Widget*> whereverPlays(i64 effect) {
    std::vector<const Widget*> all;
    const auto look = [&](auto& look, const Widget& w) -> void {
      if (std::ranges::count(w.getEffects(), effect)) all.push_back(&w);
      for (auto& part : w.children) look(look, *part);
    };
    look(look, the<Screen>().getRoot());
    return all;
  }
};
}  // namespace

/// A window behind the page must not celebrate the page's success, too.
TEST_F(Celebrations, playOnceAndOnTheThingThatHasRisen) {
  constexpr i64 realmPill = 60035001, dragonStone = 60032101, inscription = 3011001;
  for (const i64 item : {realmPill, dragonStone}) Belongings(session()).give(item, 1000);
  for (int each = 0; each < 3; ++each) Belongings(session()).give(inscription);
  struct Case {
    std::string_view page, button, piece;
    std::vector<std::string_view> firstTouched{};
    bool hasBlow = true;
  };
  const Case cases[] = {
      {"LegendSBView", "btn_forging", "img_eff"},  // stands in front of the figure
      {"LegendRxView", "btnHC", "effectNode"},
      {"shenzhuanDH", "hechengBtn", "s_itembg"},  // the new piece goes into the bag
      {"LegendTLHCView", "btnFusion", "imgeff"},  // this one, too
      {"PanGuShenHunChildView_2", "btnFusion", "equipBox.icon"},
      {"MingWenHeChengView", "btn_hc", "targetItem", {"selectlist.0", "selectlist.1", "selectlist.2"}},
      {"CombineDuiHuan", "gemList.0.btn", "gemList.0.itemBg"},
      {"CombineUpLevel", "btnUp", "item3", {}, false},
      {"JingJieView", "act_btn", "roleNode", {}, false},
  };
  for (auto& c : cases) {
    the<ViewManager>().open("LegendEquipBaseView");  // stands behind the page
    the<ViewManager>().open(c.page);
    step(2);
    for (auto touched : c.firstTouched) click(c.page, touched);
    click(c.page, c.button);
    step(0.1);
    const std::vector<const Widget*> onPiece{&widget(c.page, c.piece)};
    EXPECT_EQ(whereverPlays(successBurst), onPiece) << c.page;
    EXPECT_EQ(whereverPlays(hammerBlow), c.hasBlow ? onPiece : std::vector<const Widget*>()) << c.page;
    the<ViewManager>().closeOtherView();
    step(1);
  }
}
/// The light must fall neither on the list of attributes beside the figure, though that list is larger, nor on the button.
TEST_F(Celebrations, aLightFallsOnTheFigure) {
  constexpr i64 dragonStone = 60032101, light = 79488;
  Belongings(session()).give(dragonStone, 100);
  auto& enhanced = session().character.part<s2c::addition_info>();
  enhanced.level = List(10, 10);  // enough for the first level of the suit
  session().send(enhanced);
  constexpr struct {
    std::string_view page, button, figure;
  } cases[] = {{"LegendTuLongView", "btnHC", "effectNode"}, {"EnhancedSuitView", "btnUpLevel", "armour"}};
  for (auto& c : cases) {
    the<ViewManager>().open(c.page);
    step(2);
    click(c.page, c.button);
    step(0.1);
    EXPECT_EQ(whereverPlays(light), std::vector<const Widget*>{&widget(c.page, c.figure)}) << c.page;
    the<ViewManager>().closeOtherView();
    step(1);
  }
}
/// If the burst waited for the player to come back to the page, it would play on the button.
TEST_F(Celebrations, dontWaitOnATabThatThePlayerHasLeft) {
  auto& views = the<ViewManager>();
  for (auto [page, button] : {std::pair("LegendSBView", "btn_forging"), {"CombineDuiHuan", "gemList.0.btn"}}) {
    views.open(page);
    step(1);
    const i64 before = countSuccesses();
    widget(page, button).clicked();
    views.hide(page);  // as another tab does
    step(0.2);
    ASSERT_GT(countSuccesses(), before) << page;
    EXPECT_TRUE(whereverPlays(successBurst).empty()) << page;
  }
}
TEST_F(Celebrations, aRefusalIsNotCelebrated) {
  the<ViewManager>().open("CombineDuiHuan");
  auto& button = widget("CombineDuiHuan", "gemList.0.btn");
  Belongings own(session(), Belongings::Silent);
  const i64 essence = ComboExchange(myself()).offers.front().material.itemtype;
  ASSERT_TRUE(own.pay({{essence, own.count(essence)}}));  // the client doesn't know yet
  button.clicked();
  step(0.1);
  EXPECT_EQ(whereverPlays(successBurst).size(), 0u);
}
