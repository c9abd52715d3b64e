/*
 * Checks that lines of text and then environment variables fill a Config, that a bad line is named
 * in the error, and that a start without assets fails early. Most tests use a Config of their own,
 * but the environment belongs to the whole process, so a variable set here is removed again at
 * once.
 */
#include <gtest/gtest.h>

#include "core/data/settings.h"
#include "core/run/process.h"
#include "localserver/temporaryfolder.h"

TEST(Settings, linesAndTheEnvironmentReplaceDefaults) {
  Config c;
  // One text covers a comment, a blank line, a Windows line end, spaces around names and values, a
  // list, and a last line with an empty value.
  readSettings(c,
               "# of this build\n\nchannel = 0\r\n height=1080\ndesignSize = 1280,720\nDebug = true\nclientVersion = 3\nRecharge = "
               "11=gold.a,12=gold.b\nWebUrl =");
  EXPECT_EQ(c.channel, "0");
  EXPECT_EQ(c.height, 1080);
  EXPECT_TRUE(c.Debug);
  EXPECT_EQ(c.clientVersion, 3);
  EXPECT_EQ(c.Recharge, std::vector<std::string>({"11=gold.a", "12=gold.b"}));
  EXPECT_EQ(c.WebUrl, "");
  ::setenv("CLIENT_channel", "8", 1);
  // Read after the lines, so channel 8 replaces the 0 from above.
  readEnvironment(c);
  ::unsetenv("CLIENT_channel");
  EXPECT_EQ(c.channel, "8");
}
TEST(Settings, mistakesAreReportedByLineWithoutTheValue) {
  const auto error = [](std::string_view lines) -> std::string {
    try {
      Config c;
      readSettings(c, lines);
      return "none";
    } catch (const Error& e) { return e.what(); }
  };
  // The whole value must be a number, so 12secret isn't taken as 12, and the message leaves the
  // value out.
  EXPECT_EQ(error("FPS = 60\nwidth = 12secret"), "settings, line 2, width: not a number");
  EXPECT_EQ(error("WEB_KEYS = secret"), "settings, line 1, WEB_KEYS: no such setting");
  EXPECT_EQ(error("WEB_KEY"), "settings, line 1, WEB_KEY: a setting is written NAME = VALUE");
}
TEST(Settings, aPackageCanForceItsServer) {
  constexpr i64 package = 1700, itsServer = 800002;  // in the row of HIDE_SERVER_TAB for this package on channel 8
  Config c;
  EXPECT_FALSE(forcedServer(c));
  c.channel = "8";
  EXPECT_FALSE(forcedServer(c));
  c.clientVersion = package;
  // Channel and package number must both match; either default gives no server.
  EXPECT_EQ(forcedServer(c)->server, itsServer);
}
/// A client that is started by an icon of the desktop begins in the player's home folder, which has no assets.
TEST(Settings, aClientWithoutAssetsSaysWhereItLooked) {
  const TemporaryFolder home;
  ::Run process;
  try {
    openProcess(process, {.assets = home.path / "assets", .writable = home.path / "user", .screen = false});
    FAIL() << "without its assets the client starts all the same, and shows nothing";
  } catch (const Error& e) { EXPECT_TRUE(std::string_view(e.what()).starts_with((home.path / "assets").string())) << e.what(); }
  // The failure comes before the writable folder is created, so nothing is left behind.
  EXPECT_FALSE(std::filesystem::exists(home.path / "user"));
}
