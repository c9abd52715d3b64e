/*
 * Plays a warrior of level 300 who presses for god power, and checks that samsara and pills both
 * limit the rise.
 */
#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "playing.h"
#include "qngame/Lunhui/messages.h"
#include "qngame/PanGu/GodPower.h"
#include "qngame/PanGu/PanGuController.h"

namespace {
struct GodPowers : Playing {
  GodPowers() { login(Warrior, 300); }
};
}  // namespace

TEST_F(GodPowers, riseWithPillsBehindSamsara) {
  const auto& power = the<PanGuController>();
  // Returns the level the client sees after the server has had time to answer, so a refused press
  // returns the old one.
  const auto press = [&] {
    send<c2s::up_god_power_lv>();
    step(2);
    return power.getSlLevel();
  };
  Belongings(session(), Belongings::Silent).give(60036801, 10);
  Belongings(session()).tellAll();
  step(1);
  EXPECT_EQ(press(), 0);  // samsara comes first
  EXPECT_FALSE(power.getPanGuShenLiRedState());
  // Written straight into the module to lift the samsara condition without playing it.
  setModule(session(), MODULE_TYPE_SAMSARA, SAMSARA_LEVEL, 1);
  step(2);
  EXPECT_TRUE(power.getPanGuShenLiRedState());
  EXPECT_EQ(press(), 1);
  EXPECT_EQ(press(), 2);
  EXPECT_EQ(press(), 2);  // 3 and 4 pills are gone, 5 are needed
  EXPECT_EQ(power.getThePanGuJieAndStar(), (TierStar{1, 2}));
}
