#include "core/ui/audio.h"

#include <gtest/gtest.h>

#include <thread>

#include "core/ui/sample.h"
#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/temporaryfolder.h"
#include "localserver/testclient.h"
#include "localserver/world.h"
#include "platform/os/audio.h"
#include "platform/os/files.h"
#include "platform/os/ogg.h"
#include "platform/os/worker.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/common/setController.h"
#include "qngame/trade/Tlby/TlbyController.h"
#include "qngame/world/Scene/messages.h"

namespace {
struct Sounds : testing::Test, TestClient {
  Audio& audio = the<Audio>();
  std::filesystem::path folder = the<Files>().getWritablePath() / "package/audio";
  Sounds() {
    ::setenv("SDL_AUDIODRIVER", "dummy", 1);
    the<AudioPlayerManager>().silent = false;
    Files::write(folder / "silence.pcm", std::string(8000 * 2 * 10, '\0'));
    pcm2ogg(folder / "silence.pcm", folder / "silence.ogg", 8000, 0.1);
    for (auto name : {"ui_open", "step_1", "step_2", "hero_step_1", "skill_10001", "skill_20001", "village", "login"})
      std::filesystem::copy_file(folder / "silence.ogg", folder / (std::string(name) + ".ogg"));
  }
  /// The sounds that have begun since the last call, with a "-" before those that are muted.
  std::string heard() {
    std::string names;
    for (auto& s : the<AudioPlayerManager>().sounds()) {
      const auto name = std::filesystem::path(s.path).stem().string();
      names += (names.empty() ? "" : " ") + std::string(s.paused ? "-" : "") + name;
    }
    the<AudioPlayerManager>().stopAllEffects();
    return names;
  }
  bool music() { return the<AudioPlayerManager>().isBackgroundMusicPlaying(); }
};
}  // namespace

TEST_F(Sounds, aUISoundIsNotRepeatedWithinTwoSeconds) {
  the<Clock>().setWallTime(100);
  audio.playUIEffect(1);
  the<Clock>().setWallTime(101.9);
  audio.playUIEffect(1);
  audio.playUIEffect(999);
  EXPECT_EQ(heard(), "ui_open");
  the<Clock>().setWallTime(102);
  audio.playUIEffect(1);
  EXPECT_EQ(heard(), "ui_open");
}
TEST_F(Sounds, stepsAlternateAndThePlayersSkillsDrownTheHeros) {
  audio.playWalkEffect();
  audio.playWalkEffect(OfHero);
  EXPECT_EQ(heard(), "step_2 hero_step_1");
  audio.playSkillEffect(10001);
  the<TimerManager>().update(4.9);
  audio.playSkillEffect(20001, OfHero);
  EXPECT_EQ(heard(), "skill_10001");
  the<TimerManager>().update(0.2);
  audio.playSkillEffect(20001, OfHero);
  EXPECT_EQ(heard(), "skill_20001");
}
TEST(Samples, filesOfAllKindsAreEquallyLoudAndEndWithoutAClick) {
  const auto peakAfter = [](double loud) {
    Samples sound;
    for (int i = 0; i < samplesPerSecond / 2; ++i) sound.insert(sound.end(), 2, std::int16_t(loud * std::cos(i * 0.1)));
    level(sound);
    EXPECT_EQ(sound.front(), 0);
    EXPECT_EQ(sound.back(), 0);
    return *std::ranges::max_element(sound);
  };
  EXPECT_NEAR(peakAfter(200), peakAfter(30000), 100);
  Samples tooShort(2, 100), nothing;
  level(tooShort);
  level(nothing);
  const Samples brief(samplesPerSecond, 100);
  EXPECT_EQ(within(1, brief), brief);
  EXPECT_EQ(within(0.1, brief).back(), 0);
}
TEST(Samples, onlyTooLoudSamplesAreMadeSofter) {
  Limiter limiter;
  const auto peakAfter = [&](int loud) {  // the highest sample after a second at that loudness
    Samples piece;
    for (int passes = 0; passes < 43; ++passes) {
      piece.clear();
      for (int i = 0; i < 1024; ++i) piece.insert(piece.end(), 2, std::int16_t(loud * std::cos(i * 0.1)));
      limiter.pass(piece);
    }
    return *std::ranges::max_element(piece);
  };
  EXPECT_EQ(peakAfter(5000), 5000);
  EXPECT_NEAR(peakAfter(20000), 5560, 100);
  EXPECT_EQ(peakAfter(5000), 5000);
}
TEST_F(Sounds, silenceAtBothEndsOfAPieceIsFound) {
  constexpr size_t rate = 8000, from = 2, to = 14, length = 23;
  std::vector<std::int16_t> piece(rate * length);
  for (size_t i = rate * from; i < rate * to; ++i) piece[i] = std::int16_t(9000 * std::sin(double(i) * 0.3));
  Files::write(folder / "piece.pcm", std::string(reinterpret_cast<const char*>(piece.data()), piece.size() * 2));
  ASSERT_TRUE(pcm2ogg(folder / "piece.pcm", folder / "piece.ogg", rate, 0.1));
  const auto heard = findAudible(folder / "piece.ogg");
  EXPECT_NEAR(heard.from, from, 1);
  EXPECT_NEAR(heard.to, to, 1);
  EXPECT_EQ(findAudible(folder / "piece.pcm").to, 0);

  constexpr size_t strokes = 3, again = 9;
  std::fill(piece.begin() + rate * strokes, piece.begin() + rate * again, std::int16_t());
  Files::write(folder / "strokes.pcm", std::string(reinterpret_cast<const char*>(piece.data()), piece.size() * 2));
  ASSERT_TRUE(pcm2ogg(folder / "strokes.pcm", folder / "strokes.ogg", rate, 0.1));
  EXPECT_NEAR(findAudible(folder / "strokes.ogg").from, again, 1.6)
      << "the music should begin behind the long silence that follows its first strokes";
}
TEST_F(Sounds, aCrowdPlaysOnlyAFewSounds) {
  std::filesystem::copy_file(folder / "silence.ogg", folder / "hit.ogg");
  for (int i = 0; i < 100; ++i) {
    audio.playEffect("hit");
    the<TimerManager>().update(0.01);
  }
  EXPECT_EQ(heard(), "hit hit hit hit");
}
TEST_F(Sounds, theWorldIsSofterBehindAWindowButNotDuringADuel) {
  std::filesystem::copy_file(folder / "silence.ogg", folder / "pick.ogg");
  login();
  const auto loudness = [&](std::string_view view) {
    if (!view.empty()) the<ViewManager>().open(view);
    the<TimerManager>().update(60);  // otherwise sounds that were played before would count
    heard();
    audio.playEffect("pick");
    const double share = the<AudioPlayerManager>().sounds().at(0).share;
    if (!view.empty()) the<ViewManager>().close(view);
    return share;
  };
  const double open = loudness("");
  EXPECT_NEAR(loudness("SuperKingRaceScene"), open, 0.01);
  EXPECT_NEAR(loudness("BagBaseView"), open / 2, 0.01);
}
TEST_F(Sounds, aPressIsAudibleDuringAFight) {
  for (auto name : {"hit", "ui_tap"}) std::filesystem::copy_file(folder / "silence.ogg", folder / (std::string(name) + ".ogg"));
  login();
  heard();
  click("HudMenuView", "btnFold");
  audio.playEffect("hit");
  step(0.1);
  EXPECT_NE(heard().find("ui_tap"), std::string::npos);
}
/// Monsters that fall together must be heard as one cry. If no cry was downloaded for their kind, a plain one is played.
TEST_F(Sounds, aPackFallsWithOneCry) {
  for (auto cry : {"die_unheard_1", "die_mute_2", "die_unheard_2"}) audio.playEffect(cry);
  EXPECT_EQ(heard(), "die");
}
TEST_F(Sounds, thePlayersFallIsHeardRightAfterAnEnemys) {
  std::filesystem::remove(the<Files>().getWritablePath() / "art");
  std::filesystem::copy_file(folder / "silence.ogg", folder / "die.ogg");
  login();
  heard();
  audio.playEffect("die_wolf_1");
  EXPECT_NE(heard().find("die"), std::string::npos);
  dispatch(Event::Killed{the<MainPlayData>().playerId, 0});
  step(0.05);
  EXPECT_NE(heard().find("die"), std::string::npos);
}
TEST_F(Sounds, aGatheredItemIsHeardOnlyWhenItIsPickedUp) {
  login();
  World(session()).enterMap(103);  // on this map, nobody fights
  step(1);
  for (auto [seconds, isHeard] : {std::pair(1, false), {3, true}}) {
    dispatch(Event::GatheringChange{3});
    step(seconds);
    heard();
    dispatch(Event::GatheringChange{});
    EXPECT_EQ(heard() == "pick", isHeard) << seconds;
  }
}
TEST_F(Sounds, aDrawOfTwentyPlaysOneSuccess) {
  login(Warrior, 300);
  World(session()).enterMap(103);
  Belongings(session()).give(TlbyConst::TLBY_TLL, 40);
  step(5);
  for (double opens : {0.6, 0.1}) {  // seconds until the prizes are shown: the first time, a chest opens before that
    heard();
    send<c2s::xlmb_draw>(i64(20));
    step(opens);
    const std::string sounds = heard();
    EXPECT_NE(sounds.find("success"), std::string::npos) << sounds;
    EXPECT_LE(std::ranges::count(sounds, ' '), 2) << sounds;
    step(10);
  }
}
TEST_F(Sounds, onlyTheFirstOfSeveralSuccessesIsHeard) {
  audio.playEffect("level_up");
  the<TimerManager>().update(0.5);
  audio.playEffect("forge_success");  // the hero has become stronger at the same time
  audio.playNewEffect(20);
  EXPECT_EQ(heard(), "level_up");
  for (int press = 0; press < 2; ++press) {
    the<TimerManager>().update(0.5);
    audio.playEffect("forge_success");
    EXPECT_EQ(heard(), "forge_success");
  }
}
TEST_F(Sounds, aStrongerHeroPlaysOneSound) {
  login();
  const auto grow = [this](i64 power, std::string_view ownSound) {
    heard();
    if (!ownSound.empty()) audio.playEffect(ownSound);
    the<MainHeroData>().fight = power;
    dispatch(Event::HeroDataUpdate{ROLEATTRIB_COMBAT_POWER, power});
    std::string successes;
    for (int i = 0; i < 5; ++i) {
      step(0.2);
      const std::string now = heard();
      if (const auto at = now.find("success"); at != now.npos) successes += ::text("%s:%s ", i, now.substr(at, now.find(' ', at) - at));
    }
    return successes;
  };
  EXPECT_EQ(grow(100, ""), "");  // the first value that the client receives doesn't count as growth
  EXPECT_EQ(grow(200, ""), "0:success ");
  EXPECT_EQ(grow(300, "success_18"), "0:success_18 ");
}
TEST_F(Sounds, fadingMusicReturnsWhenItIsPlayedAgain) {
  const auto pass = [](int frames) {
    for (int i = 0; i < frames; ++i) the<AudioPlayerManager>().passMusic(0.05);
  };
  audio.playMapMusic(1);
  pass(20);
  audio.playMapMusic(101);
  pass(2);
  audio.playMapMusic(1);  // the first music is still fading
  pass(20);
  EXPECT_TRUE(music());
  audio.pauseMusic();
  EXPECT_FALSE(music());
  pass(20);
  audio.resumeMusic();
  EXPECT_TRUE(music());
}
TEST_F(Sounds, downloadedSoundsComeBeforeTheClientsOwnTones) {
  const auto art = the<Files>().getWritablePath() / "art";
  std::filesystem::remove(art);
  Files::write(art / "audio/fetched.ogg", "damaged");
  Files::write(folder / "tones/fetched.ogg", *Files::readAt(folder / "silence.ogg"));
  audio.playEffect("ui_open");
  audio.playEffect("fetched");
  for (int wait = 0; wait < 5000 && the<AudioPlayerManager>().sounds().size() > 1; ++wait) {  // until the file has turned out to be damaged
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    step(0.05);
  }
  EXPECT_EQ(heard(), "ui_open");
}
TEST(Music, comesFromTheOwnerTheDownloadsOrTheClient) {
  ::setenv("SDL_AUDIODRIVER", "dummy", 1);
  const TemporaryFolder home;
  ::Run run;
  run.add<Files>(home.path / "assets", home.path / "user");
  AudioPlayerManager audio(run.add<Worker>(run.add<MainQueue>()));
  // whether the music is played after a good or a damaged file was put into that folder
  const auto isHeard = [&](std::string_view folder, bool good) {
    const auto file = home.path / folder / "city.ogg";
    Files::write(file, std::string(8000 * 2, good ? '\0' : 'x'));
    if (good) pcm2ogg(file, file, 8000, 0.1);
    audio.playBackgroundMusic("audio/city.ogg", true);
    return audio.isBackgroundMusicPlaying();
  };
  EXPECT_TRUE(isHeard("assets/audio/tones", true));
  EXPECT_FALSE(isHeard("user/art/audio", false));
  EXPECT_TRUE(isHeard("assets/audio", true));
}
struct FetchedArt : testing::Test {
  const TemporaryFolder home;
  const std::filesystem::path sheet = home.path / "assets/config/StandIn.tsv", tool = home.path / "tools/art", told = home.path / "told";
  FetchedArt() {
    Files::write(tool, Files::readAt("tools/art").value());
    Files::write(sheet, "sound\tknock\tsounds/a\n");
  }
  void standIn(std::string_view program, const std::string& does) const {
    Files::write(home.path / program, text("#!/bin/sh\n%s\n", does));
    std::filesystem::permissions(home.path / program, std::filesystem::perms::owner_all);
  }
  bool fetch() const { return std::system(text("PATH=%s:$PATH bash %s", home.path.string(), tool.string()).c_str()) == 0; }
};
TEST_F(FetchedArt, onlyFilesOfNewRowsAreMissing) {
  const auto missing = [&] {
    EXPECT_EQ(std::system(text("bash %s missing >%s", tool.string(), told.string()).c_str()), 0);
    return Files::readAt(told).value();
  };
  const std::string all = missing();
  for (auto file : split(all, "\n")) Files::write(home.path / "user/art" / file, "");
  EXPECT_EQ(missing(), "");
  Files::write(sheet, "sound\tknock\tsounds/a\nsound\tbell\tsounds/b\n");
  EXPECT_EQ(missing(), "audio/bell.ogg");
}
TEST_F(FetchedArt, isDownloadedOnceEvenIfTheGameIsStartedAgain) {
  standIn("apt-get", text("echo fetches >>%s; [ $(wc -l <%s) -gt 1 ] || bash %s; exit 1", told.string(), told.string(), tool.string()));
  EXPECT_FALSE(fetch()) << "the download has failed, but tools/art reports success";
  EXPECT_EQ(Files::readAt(told), "fetches\n");
}
TEST_F(FetchedArt, isNotDownloadedIfOnePackageIsGone) {
  standIn("apt-get", text("case \"$*\" in *print-uris*) echo a b 9;; *flare-game*) exit 1;; *) echo \"$@\" >>%s; esac", told.string()));
  EXPECT_FALSE(fetch());
  EXPECT_EQ(Files::readAt(told).value_or(""), "");
}
TEST_F(FetchedArt, staysIfTheDiskIsTooFull) {
  const auto before = home.path / "user/art/title.ttf";
  Files::write(before, "");
  standIn("apt-get", "case $3 in --print-uris) echo a b 9;; *) touch a.deb; esac");
  for (auto name : {"dpkg-deb", "tar", "cp"}) standIn(name, "exit 0");
  standIn("mv", text("case $2 in */user/art*) echo full >>%s; touch $2; exit 1; esac", told.string()));
  EXPECT_FALSE(fetch());
  EXPECT_TRUE(Files::readAt(told).value_or("").starts_with("full"));
  EXPECT_TRUE(std::filesystem::exists(before));
  EXPECT_FALSE(std::filesystem::exists(home.path / "user/art.new"))
      << "what was half copied fills the disk, and leaves no room for the player's account";
}
/// A companion must be heard when it is called, but not when the server sends it again after a lost connection.
TEST_F(Sounds, companionsAreHeardWhenTheyAreCalled) {
  login(Warrior, 300);
  heard();
  const auto hasRoared = [this] { return heard().find("skill_30011") != std::string::npos; };
  for (auto companion : {ROLEATTRIB_PET_IS_FIGHT, ROLEATTRIB_CUR_PET_TYPE}) {
    setAttributes(session(), OfPlayer, {companion}, {1});
    step(0.5);
    EXPECT_TRUE(hasRoared()) << i64(companion);
  }
  line().cut();
  step(6);
  EXPECT_FALSE(hasRoared());
}
TEST_F(Sounds, resultsOfFightsAndHuntsHaveDifferentSounds) {
  std::filesystem::copy_file(folder / "silence.ogg", folder / "view_result.ogg");
  login();
  for (auto view : {"YCTGSuccess", "YCTGFail", "DungeonResultView", "TreasureResultView", "NightFightEnd", "SuperKingRaceSuc"}) {
    heard();
    openSample(view);
    EXPECT_NE(heard().find("view_result"), std::string::npos) << view;
    the<ViewManager>().closeAllTopUI();
  }
}
TEST_F(Sounds, aVoiceSilencesAllElseUntilItHasEnded) {
  audio.playMapMusic(101);
  EXPECT_TRUE(music());
  const auto first = audio.playVoice(folder / "ui_open.ogg"), second = audio.playVoice(folder / "step_1.ogg");
  EXPECT_EQ(audio.playVoice(folder / "none.ogg"), 0);
  audio.playWalkEffect();
  EXPECT_FALSE(music());
  audio.stopVoice(first);
  EXPECT_FALSE(music());
  audio.stopVoice(second);
  EXPECT_TRUE(music());
  EXPECT_EQ(heard(), "");
  audio.playMapMusic(5);  // this map has no music
  EXPECT_FALSE(music());
}
TEST_F(Sounds, settingsSwitchSoundsOff) {
  the<setController>().setSetValue(SET_TYPE_EFFECT, 0);
  the<setController>().setSetValue(SET_TYPE_MUSIC, 0);
  the<setController>().setSetValue(SET_TYPE_MUSIC_VALUE, 50);
  audio.playLoginMusic();
  audio.playWalkEffect();
  audio.playEffect("village", {.loops = true});
  audio.updateSet();
  EXPECT_FALSE(music());
  EXPECT_EQ(the<AudioPlayerManager>().getBackgroundMusicVolume(), 0.5);
  EXPECT_EQ(heard(), "-village");  // a loop continues in silence, while a single step is left out
  the<setController>().setSetValue(SET_TYPE_MUSIC, 1);
  audio.updateSet();
  EXPECT_TRUE(music());
  audio.playEffect("village", {.loops = true});
  the<Game>().applicationDidEnterBackground();
  EXPECT_FALSE(music());
  the<Game>().applicationWillEnterForeground();
  EXPECT_TRUE(music());
  EXPECT_EQ(heard(), "-village");
}
