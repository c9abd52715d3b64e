/*
 * Tests the platform layer with real files in a temporary folder, a real database and the mixer.
 * Each test gets a new folder, which its fixture removes again. For sounds, this program puts its
 * own Mix_PlayChannel() before the mixer's, and what it notes tells the tests how many sounds have
 * begun and how loud the last one was. Sound files are loaded on another thread, and a test must
 * run the queue to receive the answers, as waitForSound() does.
 */
#include <SDL_mixer.h>
#include <dlfcn.h>
#include <gtest/gtest.h>

#include <cmath>

#include "base/run.h"
#include "platform/os/audio.h"
#include "platform/os/files.h"
#include "platform/os/mappedfile.h"
#include "platform/os/md5.h"
#include "platform/os/ogg.h"
#include "platform/os/sqlite.h"
#include "platform/os/userdefaults.h"
#include "platform/os/worker.h"

namespace fs = std::filesystem;

namespace {
struct Platform : testing::Test {
  fs::path folder = fs::temp_directory_path() / ("client-test-" + std::to_string(::getpid()));
  Platform() { fs::create_directories(folder); }
  ~Platform() override { fs::remove_all(folder); }
};
int loudnessAtItsBegin = 0;  // how loud the last sound began, up to MIX_MAX_VOLUME
int soundsBegun = 0;
}  // namespace

/// Replaces the mixer's function, to note how loud a sound begins: its first moment may be played directly after this call.
extern "C" int Mix_PlayChannel(int channel, Mix_Chunk* chunk, int loops) {
  // RTLD_NEXT skips this program's own definition. A plain lookup by name could find this function
  // again, which would then call itself without end.
  static const auto original = reinterpret_cast<decltype(&Mix_PlayChannel)>(::dlsym(RTLD_NEXT, "Mix_PlayChannel"));
  const int at = original(channel, chunk, loops);
  // A volume of -1 only asks for the current one. The question must go to at, since channel may be
  // -1 for any free one.
  loudnessAtItsBegin = Mix_Volume(at, -1);
  ++soundsBegun;
  return at;
}

TEST_F(Platform, digestsOfTextsAndFilesAgree) {
  const std::string large(200'000, 'x');
  Files::write(folder / "f", large);
  // A known digest ties md5() to the standard; the comparison after it would also hold if both
  // functions erred alike.
  EXPECT_EQ(md5("abc"), "900150983cd24fb0d6963f7d28e17f72");
  EXPECT_EQ(md5OfFile(folder / "f"), md5(large));
  EXPECT_EQ(md5OfFile(folder / "none"), "");
}

TEST_F(Platform, namesFromOutsideStayInTheirFolder) {
  for (auto* good : {"a", "res_common/ui/a b.png", "..a/b..", "a.../b"}) EXPECT_TRUE(isSafeName(good)) << good;
  for (auto* bad : {"", "/etc/passwd", "../a", "a/../b", "a/..", "a//b", "./a", "a\\..\\b", "a/"}) EXPECT_FALSE(isSafeName(bad)) << bad;
}

TEST_F(Platform, aMappedFileStaysTheSameWhenItIsReplaced) {
  Files::write(folder / "typeface", "old");
  const MappedFile mapped(folder / "typeface");
  // Both texts have three bytes, so if the file were overwritten in place, the mapping could show
  // the new text with no change in size.
  Files::write(folder / "typeface", "new");
  EXPECT_EQ(mapped.getBytes(), "old");
  Files::write(folder / "empty", "");
  for (auto& nothing : {folder / "none", folder / "empty", folder}) EXPECT_EQ(MappedFile(nothing).getBytes(), "") << nothing;
}

TEST_F(Platform, userDefaultsSurviveARestartAndADamagedFile) {
  MainQueue queue;
  const auto file = folder / "defaults.json";
  {
    // This test never runs the queue, so the values must be in the file once d is gone.
    UserDefaults d(file, queue);
    d.setInteger("lastServerId", 1001);
    d.setString("name", "\"中\"\n");
  }
  EXPECT_EQ(UserDefaults(file, queue).getInteger("lastServerId"), 1001);
  EXPECT_EQ(UserDefaults(file, queue).getString("name"), "\"中\"\n");
  // A stored value of another type counts as missing, so the default is returned.
  EXPECT_EQ(UserDefaults(file, queue).getInteger("name", 7), 7);
  Files::write(file, "{\"lastServerId\": \"10");
  EXPECT_EQ(UserDefaults(file, queue).getInteger("lastServerId", -1), -1);
}

TEST_F(Platform, databaseTakesValuesSeparatelyFromTheStatement) {
  Sqlite db;
  ASSERT_TRUE(db.open(folder / "a.db"));
  EXPECT_EQ(db.excuteNonQuery("create table t(name text, n integer)"), 0);
  const std::string nasty = "'); drop table t; --";
  // 2^52 doesn't fit into 32 bits, so a number cut on its way in or out would show in the text
  // below.
  EXPECT_EQ(db.excuteNonQuery("insert into t values(?, ?)", {nasty, i64(1) << 52}), 0);
  const auto rows = db.excute("select * from t where name = ?", {nasty});
  ASSERT_EQ(rows.size(), 1u);
  EXPECT_EQ(rows[0].text("name"), nasty);
  EXPECT_EQ(rows[0].text(1), "4503599627370496");
  EXPECT_TRUE(db.excute("select * from t where n = 0").empty());
  EXPECT_THROW(db.excute("select * from nothing"), Error);
  EXPECT_NE(db.excuteNonQuery("insert into nothing values(1)"), 0);
  EXPECT_FALSE(Sqlite().open(folder / "no" / "folder.db"));
}

namespace {
constexpr bool loop = true;
struct SoundPlayer : Platform {
  SoundPlayer() {
    std::string pcm;
    for (int i = 0; i < 8000; ++i) {
      const auto sample = std::int16_t(8000 * std::sin(i * 0.3));
      pcm.append(reinterpret_cast<const char*>(&sample), 2);
    }
    Files::write(folder / "a.pcm", pcm);
    EXPECT_TRUE(pcm2ogg(folder / "a.pcm", sound, 8000, 1));
    ::setenv("SDL_AUDIODRIVER", "dummy", 1);
    soundsBegun = 0;  // sounds of other tests don't count
  }
  /// Waits until another thread has loaded the file. Until then, the player plays silence instead of the sound.
  bool waitForSound() {
    constexpr int silenceAndSound = 2;
    for (int wait = 0; wait < 5000 && soundsBegun < silenceAndSound; ++wait) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      queue.run([](auto& answer) { answer(); });
    }
    return std::exchange(soundsBegun, 0) == silenceAndSound;
  }
  const fs::path sound = folder / "a.ogg", missing = folder / "none.ogg";
  // The worker needs the queue and the player needs the worker, so their order counts. They are
  // destroyed in reverse, and all of them before ~Platform() removes the folder.
  MainQueue queue;
  Worker worker{queue};
  AudioPlayerManager player{worker};
};
}  // namespace
TEST_F(Platform, aMissingRecordingBecomesNoSound) { EXPECT_FALSE(pcm2ogg(folder / "none.pcm", folder / "b.ogg", 8000, 1)); }
TEST_F(SoundPlayer, aSoundCanBePausedBeforeItsFileHasBeenRead) {
  player.playEffect(1, sound, loop);
  // Nothing has run the queue yet, so the pause must carry over to the sound that replaces the
  // silence.
  player.pauseAllEffectsInChannel(1);
  EXPECT_TRUE(waitForSound());
  EXPECT_TRUE(player.sounds().at(0).paused);
}
TEST_F(SoundPlayer, soundsArePausedByGroupAndStoppedByHandle) {
  const int handle = player.playEffect(1, sound, loop);
  EXPECT_GT(handle, 0);
  EXPECT_TRUE(waitForSound());
  EXPECT_EQ(player.playEffect(2, missing, !loop), 0);
  player.pauseAllEffectsInChannel(2);
  EXPECT_FALSE(player.sounds().at(0).paused);
  player.pauseAllEffectsInChannel(1);
  EXPECT_TRUE(player.sounds().at(0).paused);
  player.stopEffect(handle);
  EXPECT_TRUE(player.sounds().empty());
}
TEST_F(SoundPlayer, musicCanBePaused) {
  player.playBackgroundMusic(sound, loop);
  EXPECT_TRUE(player.isBackgroundMusicPlaying());
  player.pauseBackgroundMusic();
  EXPECT_FALSE(player.isBackgroundMusicPlaying());
}
TEST_F(SoundPlayer, aSoundDoesNotBeginAsLoudAsTheOneBefore) {
  // The mixer stores volumes by channel, so a channel stays at full volume after this sound has
  // stopped. If the next sound there got its share only after Mix_PlayChannel(), it would begin
  // too loud.
  player.playEffect(1, sound, !loop);
  EXPECT_TRUE(waitForSound());
  player.stopAllEffects();
  player.playEffect(1, sound, !loop, {.share = 0.25});
  EXPECT_TRUE(waitForSound());
  EXPECT_EQ(loudnessAtItsBegin, MIX_MAX_VOLUME / 4);
}
