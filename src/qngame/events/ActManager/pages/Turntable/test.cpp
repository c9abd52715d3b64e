#include "heldline.h"
#include "qngame/events/ActManager/pages/Turntable/Turntable.h"
#include "qngame/events/ActManager/testHall.h"
#include "qngame/shared/character/globalMessages.h"

constexpr i64 keyOfScore = 7;
/// The client may believe that there are enough points for a spin. If the server knows better, the hand must stay where it is, also when
/// new points come later.
TEST_F(Hall, refusedPressDoesNotTurnTheWheel) {
  constexpr i64 enough = 1000, tooFew = 3, slotOfLastSpin = 4;
  beDay(3, oneMerge);
  go(24);
  // The server still knows the slot of an earlier spin. If the refused press turned the hand, it would stop there.
  setModule(session(), MODULE_TYPE_MERGE_SRV_PER_DAY, Turntable::slotToday, slotOfLastSpin);
  const auto hand = [this] { return float(widget("ActSubType_24", "actArraw").rotation); };
  const auto isButtonEnabled = [this] { return widget("ActSubType_24", "btn_arrow").enabled; };
  const auto pressWhileClientShowsEnough = [this] {
    server(s2c::module_info{MODULE_TYPE_MERGE_SRV_ALL, false, {keyOfScore}, {enough}});
    step(0.1);
    click("ActSubType_24", "btn_arrow");
    step(1);
  };
  pressWhileClientShowsEnough();
  EXPECT_TRUE(isButtonEnabled()) << "the server should have refused the spin";
  step(2);
  setModule(session(), MODULE_TYPE_MERGE_SRV_ALL, keyOfScore, tooFew);  // as after a payment
  step(3);
  EXPECT_EQ(hand(), 0) << "the hand has turned";

  setModule(session(), MODULE_TYPE_MERGE_SRV_ALL, keyOfScore, enough);
  pressWhileClientShowsEnough();
  EXPECT_FALSE(isButtonEnabled()) << "the hand should be turning";
  step(2);
  EXPECT_TRUE(isButtonEnabled());
  constexpr float threeTurns = 3 * 360;
  EXPECT_GT(hand(), threeTurns - 1);
}
/// A server that sends only what has changed sends no slot if the hand stops at the same one as before.
TEST_F(Hall, wheelAlsoTurnsToTheSlotOfTheLastSpin) {
  constexpr i64 enough = 1000, slot = 4;
  beDay(3, oneMerge);
  setModule(session(), MODULE_TYPE_MERGE_SRV_PER_DAY, Turntable::slotToday, slot);
  setModule(session(), MODULE_TYPE_MERGE_SRV_ALL, keyOfScore, enough);
  step(0.1);
  go(24);
  const HeldLine line;  // the test answers in place of the server
  click("ActSubType_24", "btn_arrow");
  server(s2c::module_info{MODULE_TYPE_MERGE_SRV_ALL, false, {keyOfScore}, {enough - 10}});
  // The client asks for this module after each request. Once the module arrives, the client knows that the request was answered.
  constexpr ModuleType asked = MODULE_TYPE_YSBK_POS;
  server(s2c::module_info{asked, false, {}, {}});
  step(4);
  constexpr float threeTurns = 3 * 360, eachSlot = 36;
  EXPECT_FLOAT_EQ(float(widget("ActSubType_24", "actArraw").rotation), threeTurns + eachSlot * (slot - 1));
}
/// If the player chooses another wheel before the answer to a spin comes, the page must return to the paid wheel.
TEST_F(Hall, paidWheelIsTheOneThatTurns) {
  beDay(1, oneMerge);
  setModule(session(), MODULE_TYPE_MERGE_SRV_ALL, keyOfScore, 1000);
  step(0.1);
  go(24);
  const auto isPaidBy = [this](std::string_view means) { return text("ActSubType_24", "lab_myscore").find(means) != std::string::npos; };
  click("ActSubType_24", "btn_arrow");
  click("ActSubType_24", "wheels.1");  // before the answer arrives
  EXPECT_TRUE(isPaidBy("抽奖券")) << "the second wheel should be in sight, which takes tickets";
  step(0.3);
  EXPECT_TRUE(isPaidBy("我的积分")) << "the first wheel, which takes points, should be back";
}
