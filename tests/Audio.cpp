#include "core/ui/audio.h"

#include <gtest/gtest.h>

#include <thread>

#include "core/ui/sample.h"
#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/temporaryfolder.h"
#include "localserver/testclient.h"
#include "localserver/world.h"
#include "othertables.h"
#include "platform/os/audio.h"
#include "platform/os/files.h"
#include "platform/os/ogg.h"
#include "platform/os/worker.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/trade/Tlby/TlbyController.h"
#include "qngame/world/Scene/messages.h"

namespace {
constexpr float lowQuality = 0.1f;  // of an encoded sound; enough for silence and plain tones
struct Sounds : testing::Test, TestClient {
  Audio& audio = the<Audio>();
  std::filesystem::path folder = the<Files>().getWritablePath() / "package/audio";
  Sounds() {
    ::setenv("SDL_AUDIODRIVER", "dummy", 1);
    the<AudioPlayerManager>().silent = false;
    constexpr int rate = 8000, seconds = 10, bytes = 2;  // bytes: of a sample
    Files::write(folder / "silence.pcm", std::string(rate * seconds * bytes, '\0'));
    pcm2ogg(folder / "silence.pcm", folder / "silence.ogg", rate, lowQuality);
    for (auto name : {"ui_open", "step_1", "step_2", "hero_step_1", "skill_10001", "skill_20001", "village", "login"})
      std::filesystem::copy_file(folder / "silence.ogg", folder / (std::string(name) + ".ogg"));
  }
  /// The sounds that have begun since the last call, with a "-" before those that are muted. This also ends them.
  std::string takeHeard() {
    std::string names;
    for (auto& s : the<AudioPlayerManager>().sounds()) {
      const auto name = std::filesystem::path(s.path).stem().string();
      names += (names.empty() ? "" : " ") + std::string(s.paused ? "-" : "") + name;
    }
    the<AudioPlayerManager>().stopAllEffects();
    return names;
  }
  bool hasMusic() { return the<AudioPlayerManager>().isBackgroundMusicPlaying(); }
};
}  // namespace

TEST_F(Sounds, aUISoundIsNotRepeatedWithinTwoSeconds) {
  the<Clock>().setWallTime(100);
  audio.playUIEffect(1);
  the<Clock>().setWallTime(101.9);
  audio.playUIEffect(1);
  audio.playUIEffect(999);  // there is no such sound
  EXPECT_EQ(takeHeard(), "ui_open");
  the<Clock>().setWallTime(102);
  audio.playUIEffect(1);
  EXPECT_EQ(takeHeard(), "ui_open");
}
TEST_F(Sounds, stepsAlternateAndThePlayersSkillsDrownTheHeros) {
  audio.playWalkEffect();
  audio.playWalkEffect(OfHero);
  EXPECT_EQ(takeHeard(), "step_2 hero_step_1");  // steps alternate, also between the player and the hero
  audio.playSkillEffect(10001);
  the<TimerManager>().update(4.9);  // for five seconds, the hero's skills aren't heard
  audio.playSkillEffect(20001, OfHero);
  EXPECT_EQ(takeHeard(), "skill_10001");
  the<TimerManager>().update(0.2);
  audio.playSkillEffect(20001, OfHero);
  EXPECT_EQ(takeHeard(), "skill_20001");
}
TEST(Samples, filesOfAllKindsAreEquallyLoudAndEndWithoutAClick) {
  const auto peakOf = [](double loud) {  // the highest sample of a sound of this loudness after normalise()
    Samples sound;
    for (int i = 0; i < samplesPerSecond / 2; ++i) sound.insert(sound.end(), 2, std::int16_t(loud * std::cos(i * 0.1)));
    normalise(sound);
    EXPECT_EQ(sound.front(), 0);
    EXPECT_EQ(sound.back(), 0);
    return *std::ranges::max_element(sound);
  };
  EXPECT_NEAR(peakOf(200), peakOf(30000), 100);
  Samples tooShort(2, 100);
  Samples nothing;
  normalise(tooShort);
  normalise(nothing);
  const Samples brief(samplesPerSecond, 100);
  EXPECT_EQ(shortened(1, brief), brief);
  EXPECT_EQ(shortened(0.1, brief).back(), 0);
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
  constexpr int soft = 5000, loud = 20000, loudest = 5560;  // loudest: the peak of the loudest tone that the limiter lets pass
  EXPECT_EQ(peakAfter(soft), soft);
  EXPECT_NEAR(peakAfter(loud), loudest, 100);
  EXPECT_EQ(peakAfter(soft), soft);
}
/// A piece of 23 seconds that is silent before and after its music.
struct Pieces : Sounds {
  static constexpr size_t rate = 8000, length = 23, musicBegins = 2, musicEnds = 14;  // rate: samples per second; all others: seconds
  std::vector<std::int16_t> piece;
  Pieces() : piece(rate * length) {
    for (size_t i = rate * musicBegins; i < rate * musicEnds; ++i) piece[i] = std::int16_t(9000 * std::sin(double(i) * 0.3));
  }
  void silence(size_t from, size_t to) { std::fill(piece.begin() + i64(rate * from), piece.begin() + i64(rate * to), std::int16_t()); }
  void save() {
    Files::write(folder / "piece.pcm", std::string(reinterpret_cast<const char*>(piece.data()), piece.size() * 2));
    ASSERT_TRUE(pcm2ogg(folder / "piece.pcm", folder / "piece.ogg", rate, lowQuality));
  }
};
TEST_F(Pieces, silenceAtBothEndsIsFound) {
  save();
  const auto heard = findAudible(folder / "piece.ogg");
  EXPECT_NEAR(heard.from, musicBegins, 1);
  EXPECT_NEAR(heard.to, musicEnds, 1);
  EXPECT_EQ(findAudible(folder / "piece.pcm").to, 0) << "only Ogg files are read";
}
/// Some pieces begin with a few strokes, and then pause for a long time.
TEST_F(Pieces, beginBehindTheLongSilenceAfterTheirFirstStrokes) {
  silence(3, 9);
  save();
  EXPECT_NEAR(findAudible(folder / "piece.ogg").from, 9, 1.6);
}
TEST_F(Sounds, aCrowdPlaysOnlyAFewSounds) {
  std::filesystem::copy_file(folder / "silence.ogg", folder / "hit.ogg");
  for (int i = 0; i < 100; ++i) {
    audio.playEffect("hit");
    the<TimerManager>().update(0.01);
  }
  EXPECT_EQ(takeHeard(), "hit hit hit hit");  // in one second, since SoundMix.table lets 0.3 seconds pass between two hits
}
TEST_F(Sounds, theWorldIsSofterBehindAWindowButNotDuringADuel) {
  std::filesystem::copy_file(folder / "silence.ogg", folder / "pick.ogg");
  login();
  const auto loudness = [&](std::string_view view) {
    if (!view.empty()) the<ViewManager>().open(view);
    the<TimerManager>().update(60);  // otherwise sounds that were played before would count
    takeHeard();
    audio.playEffect("pick");
    const double share = the<AudioPlayerManager>().sounds().at(0).share;
    if (!view.empty()) the<ViewManager>().close(view);
    return share;
  };
  const double outside = loudness("");
  EXPECT_NEAR(loudness("SuperKingRaceScene"), outside, 0.01);
  EXPECT_NEAR(loudness("BagBaseView"), outside / 2, 0.01);
}
/// The owner's table says which sounds are played, and nothing about how loud.
TEST_F(Sounds, ofAnOwnersTableCanBeHeard) {
  bringTable("audio.table", "{map = {}, ui = {[1] = 'ui_open'}, new = {}, skill = {}, monster = {}}");
  audio.playUIEffect(1);
  ASSERT_EQ(the<AudioPlayerManager>().sounds().size(), 1u);
  EXPECT_GT(the<AudioPlayerManager>().sounds()[0].share, 0.1);
}
/// A press that makes no sound of its own gets a soft tap. The sound of a blow at the same moment isn't the sound of the press.
TEST_F(Sounds, aPressIsAudibleDuringAFight) {
  for (auto name : {"hit", "ui_tap"}) std::filesystem::copy_file(folder / "silence.ogg", folder / (std::string(name) + ".ogg"));
  login();
  takeHeard();
  click("HudMenuView", "btnFold");
  audio.playEffect("hit");
  step(0.1);
  EXPECT_NE(takeHeard().find("ui_tap"), std::string::npos);
}
/// Monsters that fall together must be heard as one cry. If no cry was downloaded for their kind, a plain one is played.
TEST_F(Sounds, aPackFallsWithOneCry) {
  for (auto cry : {"die_unheard_1", "die_mute_2", "die_unheard_2"}) audio.playEffect(cry);
  EXPECT_EQ(takeHeard(), "die");
}
/// Each blow has a name of its own, such as hit_2, but an artist may make a single sound for all of them.
TEST_F(Sounds, anOwnSoundForAllOfAKindComesBeforeDownloads) {
  for (const auto& place : {folder / "hit.ogg", the<Files>().getWritablePath() / "art/audio/hit_fetched.ogg"})
    Files::write(place, *Files::readAt(folder / "silence.ogg"));
  audio.playEffect("hit_fetched");
  EXPECT_EQ(takeHeard(), "hit");
}
/// After a cry, others are silent for a moment, but the player's must always be heard. Both play die.ogg here, as no other cry is there.
TEST_F(Sounds, thePlayersFallIsHeardRightAfterAnEnemys) {
  std::filesystem::copy_file(folder / "silence.ogg", folder / "die.ogg");
  login();
  takeHeard();
  audio.playEffect("die_wolf_1");
  EXPECT_NE(takeHeard().find("die"), std::string::npos);
  dispatch(Event::Killed{the<MainPlayData>().playerId, 0});
  step(0.05);
  EXPECT_NE(takeHeard().find("die"), std::string::npos);
}
TEST_F(Sounds, aGatheredItemIsHeardOnlyWhenItIsPickedUp) {
  login();
  World(session()).enterMap(mainTown);  // where nobody fights
  step(1);
  constexpr double whole = 3, over = 0;
  for (auto [seconds, isHeard] : {std::pair(1, false), {3, true}}) {
    dispatch(Event::GatheringChange{.seconds = whole});
    step(seconds);
    takeHeard();
    dispatch(Event::GatheringChange{.seconds = over});
    EXPECT_EQ(takeHeard() == "pick", isHeard) << seconds;
  }
}
TEST_F(Sounds, aDrawOfTwentyPlaysSuccessAmongFewSounds) {
  login(Warrior, 300);
  World(session()).enterMap(mainTown);
  Belongings(session()).give(TlbyConst::TLBY_TLL, 40);
  step(5);
  for (double opening : {0.6, 0.1}) {  // seconds until the prizes are shown: the first time, a chest opens before that
    takeHeard();
    send<c2s::xlmb_draw>(i64(20));
    step(opening);
    const std::string sounds = takeHeard();
    EXPECT_NE(sounds.find("success"), std::string::npos) << sounds;
    const auto others = std::ranges::count(sounds, ' ');  // there is a blank between two names
    EXPECT_LE(others, 2) << sounds;
    step(10);
  }
}
TEST_F(Sounds, aRiseInLevelSilencesFurtherSuccessesForASecond) {
  audio.playEffect("level_up");
  the<TimerManager>().update(0.5);
  audio.playEffect("forge_success");  // the hero has become stronger at the same time
  audio.playNewEffect(20);            // one more sound of a success
  EXPECT_EQ(takeHeard(), "level_up");
  the<TimerManager>().update(0.5);
  audio.playEffect("forge_success");
  EXPECT_EQ(takeHeard(), "forge_success");
}
TEST_F(Sounds, eachOfSeveralForgeSuccessesIsHeard) {
  for (int press = 0; press < 2; ++press) {
    audio.playEffect("forge_success");  // silences others for only 0.35 seconds
    EXPECT_EQ(takeHeard(), "forge_success");
    the<TimerManager>().update(0.5);
  }
}
TEST_F(Sounds, aStrongerHeroPlaysOneSound) {
  login();
  using Heard = std::array<std::string, 5>;  // the sound of success in each fifth of a second; empty if there was none
  /// Raises the hero's power, perhaps with a sound of its own, and returns the sounds of success in the next second.
  const auto soundsOfGrowth = [this](i64 power, std::string_view ownSound = "") {
    takeHeard();
    if (!ownSound.empty()) audio.playEffect(ownSound);
    the<MainHeroData>().fight = power;
    dispatch(Event::HeroDataUpdate{ROLEATTRIB_COMBAT_POWER, power});
    Heard successes;
    for (std::string& inThisFifth : successes) {
      step(0.2);
      const std::string heard = takeHeard();
      if (const auto at = heard.find("success"); at != heard.npos) inThisFifth = heard.substr(at, heard.find(' ', at) - at);
    }
    return successes;
  };
  EXPECT_EQ(soundsOfGrowth(100), Heard{});  // the first value that the client receives doesn't count as growth
  EXPECT_EQ(soundsOfGrowth(200), Heard{"success"});
  EXPECT_EQ(soundsOfGrowth(300, "success_18"), Heard{"success_18"});
}
TEST_F(Sounds, fadingMusicReturnsWhenItIsPlayedAgain) {
  const auto pass = [](int frames) {
    for (int i = 0; i < frames; ++i) the<AudioPlayerManager>().updateMusic(0.05);
  };
  constexpr i64 map = 1, other = 101;  // two maps with different music
  audio.playMapMusic(map);
  pass(20);
  audio.playMapMusic(other);
  pass(2);
  audio.playMapMusic(map);  // the first music is still fading
  pass(20);
  EXPECT_TRUE(hasMusic());
  audio.pauseMusic();  // music that was paused returns, too
  EXPECT_FALSE(hasMusic());
  pass(20);
  audio.resumeMusic();
  EXPECT_TRUE(hasMusic());
}
/// A download and one of the client's own tones have the same name. Which of them is played shows at its end: the download is damaged and
/// ends at once, while the tone would go on for ten seconds.
TEST_F(Sounds, downloadedSoundsComeBeforeTheClientsOwnTones) {
  Files::write(the<Files>().getWritablePath() / "art/audio/fetched.ogg", "damaged");
  Files::write(folder / "tones/fetched.ogg", *Files::readAt(folder / "silence.ogg"));
  audio.playEffect("ui_open");  // also goes on for ten seconds
  audio.playEffect("fetched");
  const auto hasOneEnded = [] { return the<AudioPlayerManager>().sounds().size() <= 1; };
  for (int wait = 0; wait < 5000 && !hasOneEnded(); ++wait) {
    std::this_thread::sleep_for(std::chrono::milliseconds(1));  // the file is read beside the main thread
    step(0.05);
  }
  EXPECT_EQ(takeHeard(), "ui_open");
}
TEST(Music, ownFilesReplaceDownloadsAndTheClientsTones) {
  ::setenv("SDL_AUDIODRIVER", "dummy", 1);
  const TemporaryFolder home;
  ::Run run;
  run.add<Files>(home.path / "assets", home.path / "user");
  AudioPlayerManager audio(run.add<Worker>(run.add<MainQueue>()));
  constexpr bool good = true, damaged = false;
  /// Puts a file into the folder, and returns whether the music is played then.
  const auto isHeardAfterPutting = [&](bool isGood, std::string_view folder) {
    const auto file = home.path / folder / "city.ogg";
    Files::write(file, std::string(8000 * 2, isGood ? '\0' : 'x'));
    if (isGood) pcm2ogg(file, file, 8000, lowQuality);
    audio.playBackgroundMusic("audio/city.ogg", true);
    return audio.isBackgroundMusicPlaying();
  };
  // Each of these files is played instead of the one before, even if it is damaged.
  EXPECT_TRUE(isHeardAfterPutting(good, "assets/audio/tones"));  // the client's own
  EXPECT_FALSE(isHeardAfterPutting(damaged, "user/art/audio"));  // a download
  EXPECT_TRUE(isHeardAfterPutting(good, "assets/audio"));        // a file that whoever runs the game has added
}
/// Runs a copy of tools/art, which downloads pictures and sounds. Shell scripts stand in for the programs that it calls.
struct FetchedArt : testing::Test {
  const TemporaryFolder home;
  const std::filesystem::path sheet = home.path / "assets/config/StandIn.tsv", tool = home.path / "tools/art",
                              output = home.path / "output";
  FetchedArt() {
    Files::write(tool, Files::readAt("tools/art").value());
    Files::write(sheet, "sound\tknock\tsounds/a\n");
  }
  void standIn(std::string_view program, const std::string& script) const {
    Files::write(home.path / program, text("#!/bin/sh\n%s\n", script));
    std::filesystem::permissions(home.path / program, std::filesystem::perms::owner_all);
  }
  bool fetch() const { return std::system(text("PATH=%s:$PATH bash %s", home.path.string(), tool.string()).c_str()) == 0; }
};
TEST_F(FetchedArt, onlyFilesOfNewRowsAreMissing) {
  const auto missing = [&] {
    EXPECT_EQ(std::system(text("bash %s missing >%s", tool.string(), output.string()).c_str()), 0);
    return Files::readAt(output).value();
  };
  const std::string all = missing();
  for (auto file : split(all, "\n")) Files::write(home.path / "user/art" / file, "");
  EXPECT_EQ(missing(), "");
  Files::write(sheet, "sound\tknock\tsounds/a\nsound\tbell\tsounds/b\n");
  EXPECT_EQ(missing(), "audio/bell.ogg");
}
TEST_F(FetchedArt, isDownloadedOnceEvenIfTheGameIsStartedAgain) {
  // Once its download has begun, the script is started a second time.
  standIn("apt-get", text("echo fetches >>%s; [ $(wc -l <%s) -gt 1 ] || bash %s; exit 1", output.string(), output.string(), tool.string()));
  EXPECT_FALSE(fetch()) << "the download has failed, but tools/art reports success";
  EXPECT_EQ(Files::readAt(output), "fetches\n");
}
TEST_F(FetchedArt, isNotDownloadedIfOnePackageIsGone) {
  // apt-get knows the size of each package, but can't download one of them
  standIn("apt-get", text("case \"$*\" in *print-uris*) echo a b 9;; *flare-game*) exit 1;; *) echo \"$@\" >>%s; esac", output.string()));
  EXPECT_FALSE(fetch());
  EXPECT_EQ(Files::readAt(output).value_or(""), "");
}
TEST_F(FetchedArt, staysIfTheDiskIsTooFull) {
  const auto oldFile = home.path / "user/art/title.ttf";
  Files::write(oldFile, "");
  // apt-get says that a package has 9 bytes when it is asked for the size, and otherwise downloads it.
  standIn("apt-get", "case $3 in --print-uris) echo a b 9;; *) touch a.deb; esac");
  for (auto unpacks : {"dpkg-deb", "tar", "cp"}) standIn(unpacks, "exit 0");
  // mv fails when it moves something to user/art: it leaves a part of it there, as on a full disk, and notes that in `output`.
  standIn("mv", text("case $2 in */user/art*) echo full >>%s; touch $2; exit 1; esac", output.string()));
  EXPECT_FALSE(fetch());
  EXPECT_TRUE(Files::readAt(output).value_or("").starts_with("full")) << "the script failed before it moved anything to user/art";
  EXPECT_TRUE(std::filesystem::exists(oldFile));
  EXPECT_FALSE(std::filesystem::exists(home.path / "user/art.new"))
      << "what was half copied fills the disk, and leaves no room for the player's account";
}
/// A companion must be heard when it is summoned, but not when the server sends it again after a lost connection.
TEST_F(Sounds, companionsAreHeardWhenTheyAreSummoned) {
  login(Warrior, 300);
  takeHeard();
  const auto hasRoared = [this] { return takeHeard().find("skill_30011") != std::string::npos; };
  for (auto companion : {ROLEATTRIB_PET_IS_FIGHT, ROLEATTRIB_CUR_PET_TYPE}) {
    setAttributes(session(), OfPlayer, {companion}, {1});
    step(0.5);
    EXPECT_TRUE(hasRoared()) << i64(companion);
  }
  line().cut();
  step(6);  // until the client has the connection again, and all data
  EXPECT_FALSE(hasRoared());
}
TEST_F(Sounds, resultsOfFightsAndHuntsHaveASoundOfTheirOwn) {
  std::filesystem::copy_file(folder / "silence.ogg", folder / "view_result.ogg");
  login();
  for (auto view : {"YCTGSuccess", "YCTGFail", "DungeonResultView", "TreasureResultView", "NightFightEnd", "SuperKingRaceSuc"}) {
    takeHeard();
    openSample(view);
    EXPECT_NE(takeHeard().find("view_result"), std::string::npos) << view;
    the<ViewManager>().closeAllTopUI();
  }
}
TEST_F(Sounds, aVoiceSilencesAllElseUntilItHasEnded) {
  audio.playMapMusic(101);
  EXPECT_TRUE(hasMusic());
  const auto first = audio.playVoice(folder / "ui_open.ogg");
  const auto second = audio.playVoice(folder / "step_1.ogg");
  EXPECT_EQ(audio.playVoice(folder / "none.ogg"), 0);
  audio.playWalkEffect();
  EXPECT_FALSE(hasMusic());
  audio.stopVoice(first);
  EXPECT_FALSE(hasMusic());
  audio.stopVoice(second);
  EXPECT_TRUE(hasMusic());
  EXPECT_EQ(takeHeard(), "") << "the player's step was heard during a voice";
  audio.playMapMusic(5);  // this map has no music
  EXPECT_FALSE(hasMusic());
}
TEST_F(Sounds, settingsSwitchSoundsOff) {
  constexpr auto mutedVillage = "-village";
  the<setController>().setSetValue(SET_TYPE_EFFECT, 0);
  the<setController>().setSetValue(SET_TYPE_MUSIC, 0);
  the<setController>().setSetValue(SET_TYPE_MUSIC_VALUE, 50);
  audio.playLoginMusic();
  audio.playWalkEffect();
  audio.playEffect("village", {.loops = true});
  audio.updateSet();
  EXPECT_FALSE(hasMusic());
  EXPECT_EQ(the<AudioPlayerManager>().getBackgroundMusicVolume(), 0.5);
  EXPECT_EQ(takeHeard(), mutedVillage);  // a loop continues in silence, while a single step is left out
  the<setController>().setSetValue(SET_TYPE_MUSIC, 1);
  audio.updateSet();
  EXPECT_TRUE(hasMusic());
  audio.playEffect("village", {.loops = true});
  the<Game>().applicationDidEnterBackground();
  EXPECT_FALSE(hasMusic());
  the<Game>().applicationWillEnterForeground();
  EXPECT_TRUE(hasMusic());
  EXPECT_EQ(takeHeard(), mutedVillage);
}
