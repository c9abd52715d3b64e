/*
 * Plays through the settings window as a player would and checks what setController, the views and
 * the sound hold afterwards. Each test logs in first, since the window belongs to the running
 * game. step lets time pass, so that late effects such as the server's answer can show.
 */
#include "core/data/gamedata.h"
#include "core/ui/gamescene.h"
#include "platform/os/audio.h"
#include "playing.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/setController.h"

namespace {
struct PlayersSettings : Playing {};
constexpr std::string_view autoRelease = "switches.0";  // whether legend skills are used by themselves; on at first
}  // namespace
TEST_F(PlayersSettings, turnOffOnlyWhatTheyName) {
  login();
  the<ViewManager>().open("SetView");
  click("SetView", "music");
  click("SetView", autoRelease);
  EXPECT_FALSE(the<setController>().isPlayMusic());
  EXPECT_FALSE(the<setController>().isAutoReleaseLJ());
  EXPECT_TRUE(the<setController>().isPlayEffect());
  step(0.5);
  EXPECT_FALSE(the<setController>().isPlayMusic());  // the server's answer doesn't turn it on again
}
TEST_F(PlayersSettings, areKeptEvenIfTheConnectionIsLostUnnoticed) {
  login();
  the<ViewManager>().open("SetView");
  // The cut comes before the click, so the switch is changed while the connection is already gone.
  line().cut();
  click("SetView", autoRelease);
  step(6);  // until the client has the connection again
  EXPECT_FALSE(the<setController>().isAutoReleaseLJ());
}
TEST_F(PlayersSettings, leadBackToTheLoginAndKeepTheVolume) {
  login();
  // The setting runs from 0 to 100, so 20 has to come back below as a volume of 0.2.
  the<setController>().setSetValue(SET_TYPE_MUSIC_VALUE, 20);
  step(0.2);
  the<ViewManager>().open("SetView");
  click("SetView", "btnLeave");
  click("QuestionView", "btnFirst");
  EXPECT_TRUE(the<ViewManager>().isOpened("LoginView"));
  // One view in all: the settings window and the question must be gone, too.
  EXPECT_EQ(the<ViewManager>().getTopViews().size(), 1u);
  EXPECT_FALSE(the<GameData>().isInScene);
  step(0.5);
  EXPECT_FALSE(the<GameScene>().getRoot().visible) << "behind the login";
  auto& sound = the<AudioPlayerManager>();
  EXPECT_EQ(sound.music(), "audio/login.ogg");
  // The data is forgotten and the volume set to full, so that the next check can't pass on what
  // the session left behind.
  the<MainPlayData>().forget();
  sound.setBackgroundMusicVolume(1);  // the volume as after a new start
  the<Audio>().playLoginMusic();
  EXPECT_EQ(sound.getBackgroundMusicVolume(), 0.2) << "before the server has sent anything";
  // Full once more, to show that the login itself brings back 0.2.
  sound.setBackgroundMusicVolume(1);
  login(Mage, 90);
  EXPECT_TRUE(the<ViewManager>().isOpened("HudRoleView"));
  EXPECT_TRUE(the<GameScene>().getRoot().visible);
  EXPECT_FALSE(the<ViewManager>().isOpened("SetView"));
  EXPECT_EQ(sound.getBackgroundMusicVolume(), 0.2);
}
