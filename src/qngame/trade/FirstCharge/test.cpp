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
  login(1, 100);
  the<ViewManager>().open("firstChargeBase");
  EXPECT_EQ(text("firstChargeBase", "btnGet"), "前往充值");
  EXPECT_TRUE(the<HudController>().getSysIsOpen(BUTTON_SC));
  recharge(session(), 102);
  step(0.2);
  EXPECT_NE(text("GainTips", "line_1.lab").find("×300"), std::string::npos) << "one tip tells all of them";
  ASSERT_EQ(text("firstChargeBase", "btnGet"), "领  取");
  EXPECT_TRUE(the<chongzhiController>().checkSCRed(1));
  const i64 before = the<BagController>().getItemCount(60012005);
  for (int n = 0; n < 2; ++n) {
    send<c2s::take_first_charge_prize>(1);
    step(0.2);
  }
  EXPECT_EQ(the<BagController>().getItemCount(60012005), before + 1);
  EXPECT_TRUE(ask(Ask::IsgetSCAwardByType{1}));
  EXPECT_FALSE(the<chongzhiController>().checkSCRed(1));
  send<c2s::take_first_charge_prize>(3);  // the player hasn't paid enough for this prize
  step(0.2);
  EXPECT_FALSE(ask(Ask::IsgetSCAwardByType{3}));

  EXPECT_TRUE(the<HudController>().getSysIsOpen(BUTTON_SC));  // two more wait
  recharge(session(), 107);
  for (i64 type : {2, 3}) {
    send<c2s::take_first_charge_prize>(type);
    step(0.2);
  }
  EXPECT_FALSE(the<HudController>().getSysIsOpen(BUTTON_SC));
}

TEST_F(FirstPayment, showsNoFigureWhereAPrizeHasNone) {
  login(Taoist, 100);
  the<ViewManager>().open("firstChargeBase");
  EXPECT_FALSE(widget("firstChargeBase", "weapon").getMarks().empty());
  click("firstChargeBase", "tiers.2");  // a ring
  EXPECT_TRUE(widget("firstChargeBase", "weapon").getMarks().empty());
}
