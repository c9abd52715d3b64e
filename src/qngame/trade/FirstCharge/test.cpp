/*
 * Plays through the first payments against the local server: a prize must be refused before enough
 * is paid, come only once, and the button must stay on the screen until the last prize is taken. A
 * second case checks that the window drops the figure when the selected prize has none.
 */
#include "localserver/recharge.h"
#include "playing.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/trade/FirstCharge/chongzhiController.h"
#include "qngame/trade/Privileges/tequanController.h"

namespace {
struct FirstPayment : Playing {};
}  // namespace

TEST_F(FirstPayment, bringsItsPrizeOnce) {
  constexpr i64 thirtyYuan = 102, muchMoney = 107, prize = 60012005;
  login(Warrior, 100);
  the<ViewManager>().open("firstChargeBase");
  EXPECT_EQ(text("firstChargeBase", "btnGet"), "前往充值");
  EXPECT_TRUE(the<HudController>().getSysIsOpen(BUTTON_SC));
  recharge(session(), thirtyYuan);
  step(0.2);
  EXPECT_NE(text("GainTips", "line_1.lab").find("×300"), std::string::npos) << "one tip shows all diamonds together";
  ASSERT_EQ(text("firstChargeBase", "btnGet"), "领  取");
  EXPECT_TRUE(the<chongzhiController>().checkSCRed(1));
  // Counted after the payment, so that only the claims below can change it.
  const i64 before = the<BagController>().getItemCount(prize);
  // The second request finds the prize taken and must not add another.
  for (int n = 0; n < 2; ++n) {
    send<c2s::take_first_charge_prize>(1);
    step(0.2);
  }
  EXPECT_EQ(the<BagController>().getItemCount(prize), before + 1);
  EXPECT_TRUE(ask(Ask::IsgetSCAwardByType{1}));
  EXPECT_FALSE(the<chongzhiController>().checkSCRed(1));
  send<c2s::take_first_charge_prize>(3);  // the player hasn't paid enough for this prize
  step(0.2);
  EXPECT_FALSE(ask(Ask::IsgetSCAwardByType{3}));

  EXPECT_TRUE(the<HudController>().getSysIsOpen(BUTTON_SC));  // two more prizes wait
  recharge(session(), muchMoney);
  // Type 3, refused above, can be taken now that more has been paid.
  for (i64 type : {2, 3}) {
    send<c2s::take_first_charge_prize>(type);
    step(0.2);
  }
  EXPECT_FALSE(the<HudController>().getSysIsOpen(BUTTON_SC));
}

TEST_F(FirstPayment, showsNoFigureWhereAPrizeHasNone) {
  login(Taoist, 100);
  the<ViewManager>().open("firstChargeBase");
  // A figure is recognised by the marks on the widget that the window draws it on.
  const auto showsFigure = [this] { return !widget("firstChargeBase", "weapon").getMarks().empty(); };
  EXPECT_TRUE(showsFigure());
  // Rows count from 0, so this is the third tier.
  click("firstChargeBase", "tiers.2");  // a ring
  EXPECT_FALSE(showsFigure());
}
