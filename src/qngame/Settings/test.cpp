/*
 * Plays the settings window by clicks: one test switches options off, the other leaves for the
 * login and enters again.
 */
#include "core/data/gamedata.h"
#include "playing.h"
#include "qngame/shared/common/setController.h"

namespace {
// An empty type of its own gives these tests their own suite name.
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
  // The flag is read right after the click and again after this step, so a setting that is undone
  // in between fails the test.
  step(0.5);
  EXPECT_FALSE(the<setController>().isPlayMusic());  // as the server has it
}
TEST_F(PlayersSettings, leadBackToTheLoginAndIntoTheGameAgain) {
  login();
  the<ViewManager>().open("SetView");
  click("SetView", "btnLeave");
  click("QuestionView", "btnFirst");
  EXPECT_TRUE(the<ViewManager>().isOpened("LoginView"));
  EXPECT_EQ(the<ViewManager>().getTopViews().size(), 1u);
  EXPECT_FALSE(the<GameData>().isInScene);
  login(Mage, 90);
  EXPECT_TRUE(the<ViewManager>().isOpened("HudRoleView"));
  EXPECT_FALSE(the<ViewManager>().isOpened("SetView"));
}
