#include "playing.h"
#include "qngame/shared/common/setController.h"

namespace {
struct PlayersSettings : Playing {};
}  // namespace
TEST_F(PlayersSettings, turnTheSoundOffAndAreKept) {
  login();
  the<ViewManager>().open("SetView");
  click("SetView", "music");
  click("SetView", "switches.0");
  EXPECT_FALSE(the<setController>().isPlayMusic());
  EXPECT_FALSE(the<setController>().isAutoReleaseLJ());
  EXPECT_TRUE(the<setController>().isPlayEffect());
  step(0.5);
  EXPECT_FALSE(the<setController>().isPlayMusic());  // as the server has it
}
