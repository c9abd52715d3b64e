#include "qngame/events/ActManager/pages/Turntable/Turntable.h"
#include "qngame/events/ActManager/testHall.h"
#include "qngame/shared/character/globalMessages.h"

constexpr i64 score = 7;
TEST_F(Hall, refusedPressDoesNotTurnTheWheel) {
  constexpr i64 slot = 4;
  beDay(3, 1);
  go(24);
  const auto hand = [this] { return float(widget("ActSubType_24", "actArraw").rotation); };
  const auto press = [this] {
    // the client now sees enough points, even if the server knows of none
    server(s2c::module_info{MODULE_TYPE_MERGE_SRV_ALL, false, {score}, {1000}});
    step(0.1);
    click("ActSubType_24", "btn_arrow");
    step(1);
    const bool rests = !widget("ActSubType_24", "btn_arrow").enabled;
    step(2);
    return rests;
  };
  setModule(session(), MODULE_TYPE_MERGE_SRV_PER_DAY, Turntable::slotToday, slot);
  EXPECT_FALSE(press());
  setModule(session(), MODULE_TYPE_MERGE_SRV_ALL, score, 3);  // new points, as after a payment, mustn't turn it either
  step(3);
  EXPECT_EQ(hand(), 0);
  setModule(session(), MODULE_TYPE_MERGE_SRV_ALL, score, 1000);
  EXPECT_TRUE(press()) << "the button rests while the hand turns";
  EXPECT_TRUE(widget("ActSubType_24", "btn_arrow").enabled);
  EXPECT_GT(hand(), 3 * 360 - 1);
}
/// When a player chose another wheel before the answer came, that wheel once turned, and stopped at a prize of the first one.
TEST_F(Hall, paidWheelIsTheOneThatTurns) {
  beDay(1, 1);
  setModule(session(), MODULE_TYPE_MERGE_SRV_ALL, score, 1000);
  step(0.1);
  go(24);
  click("ActSubType_24", "btn_arrow");
  click("ActSubType_24", "wheels.1");  // before the answer arrives
  EXPECT_NE(text("ActSubType_24", "lab_myscore").find("抽奖券"), std::string::npos);
  step(0.3);
  EXPECT_NE(text("ActSubType_24", "lab_myscore").find("我的积分"), std::string::npos);
}
