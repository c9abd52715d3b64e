#include "core/data/gamedata.h"
#include "core/ui/gamescene.h"
#include "platform/os/audio.h"
#include "playing.h"
#include "qngame/shared/character/CharacterData.h"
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
  EXPECT_FALSE(the<setController>().isPlayMusic());  // the server has kept the setting
}
TEST_F(PlayersSettings, areKeptEvenIfTheConnectionIsLostUnnoticed) {
  login();
  the<ViewManager>().open("SetView");
  line().cut();
  click("SetView", "switches.0");
  step(6);
  EXPECT_FALSE(the<setController>().isAutoReleaseLJ());
}
TEST_F(PlayersSettings, leadBackToTheLoginAndIntoTheGameAgain) {
  login();
  the<setController>().setSetValue(SET_TYPE_MUSIC_VALUE, 20);
  step(0.2);
  the<ViewManager>().open("SetView");
  click("SetView", "btnLeave");
  click("QuestionView", "btnFirst");
  EXPECT_TRUE(the<ViewManager>().isOpened("LoginView"));
  EXPECT_EQ(the<ViewManager>().getTopViews().size(), 1u);
  EXPECT_FALSE(the<GameData>().isInScene);
  step(0.5);
  EXPECT_FALSE(the<GameScene>().getRoot().visible) << "behind the login";
  auto& sound = the<AudioPlayerManager>();
  EXPECT_EQ(sound.music(), "audio/login.ogg");
  the<MainPlayData>().forget();
  sound.setBackgroundMusicVolume(1);  // the volume as after a new start
  the<Audio>().playLoginMusic();
  EXPECT_EQ(sound.getBackgroundMusicVolume(), 0.2) << "before the server has told anything";
  sound.setBackgroundMusicVolume(1);
  login(Mage, 90);
  EXPECT_TRUE(the<ViewManager>().isOpened("HudRoleView"));
  EXPECT_TRUE(the<GameScene>().getRoot().visible);
  EXPECT_FALSE(the<ViewManager>().isOpened("SetView"));
  EXPECT_EQ(sound.getBackgroundMusicVolume(), 0.2);
}
