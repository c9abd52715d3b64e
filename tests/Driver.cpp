/*
 * Tests a text console that plays the game client: one line goes into Driver::run(), and the
 * answer comes back as text, while a line that can't be carried out throws Error. Many checks
 * bypass that text and look at the client's own objects through the<...>(), which shows that a
 * command took effect and not merely that it was answered. Tests of saved accounts first let a
 * TestClient write its character to a temporary file in an inner block, so that this client is
 * gone before the Driver starts its own. The last test does without the Driver and reads what
 * failing code prints to stderr.
 */
#include "localserver/driver.h"

#include <gtest/gtest.h>

#include "base/texts.h"
#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "core/ui/reddot.h"
#include "core/ui/view.h"
#include "localserver/belongings.h"
#include "platform/os/files.h"
#include "qngame/dungeons/WZZL/LordRoad.h"
#include "qngame/growth/JingJie/Breakthrough.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/trade/Record/RecordController.h"

TEST(Driver, sendsMessagesOfTheServerAndListsThoseOfTheClient) {
  Driver d;
  d.run("login");
  EXPECT_NE(d.run("sent").find("auth [\"251\","), std::string::npos);  // 251 is the platform of a client without web back-end
  // The arguments may be one JSON array or stand separately after the message's name. Each form
  // adds one record, hence the two records below.
  for (auto line : {R"(send record_info [2, "云 天", [7, 1]])", R"(send record_info 2 "云 天" [7, 1])"}) d.run(line);
  ASSERT_EQ(the<RecordController>().getRecordInfo(RECORD_TYPE_LUCKY_SPIN).size(), 2u);
  EXPECT_EQ(the<RecordController>().getRecordInfo(RECORD_TYPE_LUCKY_SPIN)[1].user_name, "云 天");
  the<RecordController>().queryRecordInfo(RECORD_TYPE_LUCKY_SPIN);
  // Reading "sent" also empties it: the messages of the login went with the first call, so only
  // the query is left here, and nothing the next time.
  EXPECT_EQ(d.run("sent"), "query_record [2]\n");
  EXPECT_EQ(d.run("sent"), "");
  // An unknown message, one with too few arguments, and an array that is never closed.
  for (auto line : {"send nonsense []", "send record_info [2]", "send record_info [2, 3"}) EXPECT_THROW(d.run(line), Error) << line;
}
TEST(Driver, playsByCommands) {
  Driver d;
  const std::string size = d.run("table JingjieData");
  const size_t levels = table<JingjieData>().size();
  EXPECT_EQ(size, ::text("keys %s rows %s\n", levels, levels));
  EXPECT_EQ(d.run("row JingjieData 3 level"), "3\n");
  EXPECT_EQ(d.run("row JingjieData 3 nonsense"), "absent\n");
  EXPECT_TRUE(d.run("row JingjieData 3").starts_with("at=JingjieData.tsv:"));
  d.run("login 2 80");
  d.run("open JingJieView");
  EXPECT_TRUE(d.run("views").starts_with("guide_arrow_view\nJingJieView\n"));
  EXPECT_THROW(d.run("click JingJieView btnUp"), Error);  // disabled while the guide is shown
  the<ViewManager>().getOpenedUI("JingJieView")->root().child("btnUp").redDot = true;
  EXPECT_EQ(d.run("read JingJieView btnUp.red_dot"), "text=\tpicture=\tvisible=true\tenabled=true\n");
  d.run("close JingJieView");
  EXPECT_THROW(d.run("read JingJieView btnUp"), Error);
  EXPECT_THROW(d.run("click"), Error);
  // Among these are an unknown command, level 0, 30 February, a date without its time, and numbers
  // that are negative or none at all.
  for (auto line : {"dance", "login 3", "login 1 0", "time 20270230120000", "time 2027", "openday 0", "merge -1 3", "step -1", "step nan"})
    EXPECT_THROW(d.run(line), Error) << line;
}
TEST(Driver, usesMouseFingersAndKeys) {
  Driver d;
  d.run("login");
  d.run("open WidgetKinds");
  // Everything after the widget's name is the text, including the space.
  d.run("type WidgetKinds name 云 天");
  EXPECT_TRUE(d.run("read WidgetKinds name").starts_with("text=云 天\t"));
  // Typing replaces the old text instead of adding to it.
  d.run("type WidgetKinds name 明月");
  EXPECT_TRUE(d.run("read WidgetKinds name").starts_with("text=明月\t"));
  const auto stateOfTick = [&] {
    const auto look = d.run("read WidgetKinds agree");
    // Keeps only the part from "checked=" on, so that the comparisons depend on the tick. If the
    // answer lacked that part, substr() would throw and the test would fail.
    return look.substr(look.find("checked="));
  };
  const auto before = stateOfTick();
  d.run("mouse right 500 336");  // the right mouse button doesn't press anything
  EXPECT_EQ(stateOfTick(), before);
  d.run("mouse left 500 336");
  EXPECT_NE(stateOfTick(), before);

  // Scrolling by 0 moves nothing but still answers with the position, as in "60 of ...", and
  // stoi() stops reading at the space.
  const auto scrolledBy = [&] { return std::stoi(d.run("scroll WidgetKinds lines 0")); };
  EXPECT_EQ(d.run("scroll WidgetKinds lines 60").substr(0, 6), "60 of ");
  // One notch takes the list from 60 back to its top.
  d.run("wheel 600 500 1");
  EXPECT_EQ(scrolledBy(), 0);
  // The pointer goes from y = 600 up to 500, and the list follows by exactly these 100.
  d.run("drag 600 600 600 500");
  EXPECT_EQ(scrolledBy(), 100);
  // Back to 0, so that the slide along the same path can be compared with the drag.
  d.run("scroll WidgetKinds lines -100");
  d.run("slide 600 600 600 500");
  EXPECT_GT(scrolledBy(), 110);  // the list rolls on after the finger has left
  d.run("key escape");
  EXPECT_EQ(d.run("views").find("WidgetKinds"), std::string::npos);
  d.run("open WidgetKinds");
  for (auto line : {"type WidgetKinds agree x", "scroll WidgetKinds agree 5", "mouse left 1", "mouse fifth 1 1", "key shift",
                    "read WidgetKinds lines.999"})
    EXPECT_THROW(d.run(line), Error) << line;
}
/// Only rows in sight have widgets, and the error must say that. Otherwise, developers who have added a row to a table search for a
/// mistake.
TEST(Driver, saysThatARowIsOutOfSight) {
  Driver d;
  d.run("login");
  d.run("open WidgetKinds");
  // EXPECT_THROW would not show the message, and the message is what matters here: it must mention
  // scrolling.
  try {
    d.run("read WidgetKinds lines.20");
    FAIL() << "row 20 is in sight, so this test tries nothing";
  } catch (const Error& e) { EXPECT_NE(std::string(e.what()).find("scroll"), std::string::npos) << e.what(); }
}
TEST(Driver, playsACopyOfAnAccount) {
  constexpr i64 stone = 60020001, stonesOfPlayer = 12345;
  const TemporaryFolder folder;
  const auto file = folder.path / "somebody";
  {
    TestClient player;
    player.login(Mage, 60);
    Belongings(player.session()).give(stone, stonesOfPlayer);
    Files::write(file, player.getServer().character.write());
  }
  // Taken before the driver opens the file, to compare with at the end.
  const auto account = Files::readAt(file);
  Driver d;
  d.run(::text("account %s", file.string()));
  EXPECT_EQ(the<MainPlayData>().job, Mage);
  EXPECT_GE(the<BagController>().getItemCount(stone), stonesOfPlayer);
  for (auto* line : {"openday 40", "merge 1 10", "step 1"}) d.run(line);
  EXPECT_EQ(the<GameData>().getServerStartDay(), 40);
  EXPECT_EQ(the<GameData>().getServerMergetCnt(), 1);

  // Replaces the copied character by a new one, which has fewer stones. Neither this nor the
  // commands above may have written to the player's file.
  d.run("login");
  EXPECT_LT(the<BagController>().getItemCount(stone), stonesOfPlayer);
  EXPECT_EQ(Files::readAt(file), account) << "the driver has changed the player's own file";
}
TEST(Driver, goesOnAfterABrokenAccount) {
  const TemporaryFolder folder;
  const auto file = folder.path / "broken";
  Files::write(file, "nothing");
  Driver d;
  d.run("login");
  EXPECT_THROW(d.run(::text("account %s", file.string())), Error);
  // Drops whatever has been reported so far, before the same driver logs in again.
  the<ErrorLog>().reports.clear();
  d.run("login 1 60");
  EXPECT_EQ(the<MainPlayData>().level, 60);
}
/// Each line names a lit badge, and then the badges above it, up to that of the menu or of the offers.
TEST(Driver, listsLitBadgesWithThoseAboveThem) {
  constexpr i64 badgeOfMenu = 2;
  Driver d;
  d.run("login 1 300");
  const auto badges = d.run("dots");
  // A line that leads up to the menu ends with " < 2", and one must exist exactly when the menu's
  // own badge is lit.
  const bool namesMenu = badges.find(::text(" < %s\n", badgeOfMenu)) != badges.npos;
  EXPECT_EQ(namesMenu, the<RedDotManager>().isRedById(badgeOfMenu));
  EXPECT_FALSE(badges.empty());
  // stoll() reads the number at the start of the line and ignores the rest. The empty piece after
  // the last line break must be let through first, because stoll() would throw on it.
  for (auto line : split(badges, "\n")) EXPECT_TRUE(line.empty() || the<RedDotManager>().isRedById(std::stoll(std::string(line)))) << line;
}
TEST(Driver, startsAtTheHourWhenThePlayerLeft) {
  const TemporaryFolder folder;
  const auto file = folder.path / "somebody";
  double left = 0;
  {
    TestClient player;
    player.login();
    left = player.getServer().calendar.now();
    Files::write(file, player.getServer().character.write());
  }
  // a copy of the file may be dated days later, which must not count
  std::filesystem::last_write_time(file, std::filesystem::last_write_time(file) + std::chrono::days(5));
  Driver d;
  d.run(::text("account %s", file.string()));
  // A minute allows for the time that passes between saving and loading. Had the file's date
  // counted, the difference would be about five days.
  EXPECT_NEAR(Time::now(), left, Time::minute);
}
/// An account's server grows older as days pass, and the client must know that at once.
TEST(Driver, movesAPlayerByDays) {
  const TemporaryFolder folder;
  const auto file = folder.path / "somebody";
  {
    TestClient player;
    player.login();
    Files::write(file, player.getServer().character.write());
  }
  Driver d;
  d.run(::text("account %s", file.string()));
  const i64 before = the<GameData>().getServerStartDay();
  // Only the date is kept, and the command adds noon. From 20:00 on the 3rd, this leads to 12:00
  // on the 8th: less than five times 24 hours, but still five days more for the server.
  const i64 later = Time::yyyymmdd(Time::now() + 5 * Time::day);
  d.run(::text("time %s120000", later));
  EXPECT_EQ(the<GameData>().getServerStartDay(), before + 5);
}
TEST(Driver, commandsForDevelopersReachTheServer) {
  Driver d;
  d.run("login 1 300");
  d.run("open GmView");
  const auto stones = [] { return the<BagController>().getItemCount(60020001); };
  const i64 before = stones();
  auto& view = the<ViewManager>().getOpenedUI("GmView")->root();
  // Only the first command is complete. The one without an amount and the unknown one must give
  // nothing, so the count rises by 10 in all.
  for (auto* line : {"@awarditem 60020001 10 0", "@awarditem 60020001", "@dance"}) {
    view.child("command").setText(line);
    d.run("click GmView btnSend");
  }
  EXPECT_EQ(stones(), before + 10);
  d.run("click GmView list.2");  // counts 200 kills for each task of the lord trial
  EXPECT_EQ(the<MainPlayData>().getModuleData(MODULE_TYPE_LORD_TRIAL, LORD_TRIAL_COUNT + 1), 200);
}
/// A developer must read not only what went wrong in a new feature, but also where.
TEST(TestClients, sayWhereAnErrorCameFrom) {
  // Must come before the client exists, and the block below ends the client before the output is
  // fetched.
  testing::internal::CaptureStderr();
  {
    TestClient client;
    client.login();
    // protect() catches the exception and reports it under this name, so the test goes on to the
    // second error.
    protect("a tick", [] { throw Error("nothing there"); });
    Belongings(client.session()).give(99999999);  // reports an error without throwing it
  }
  const std::string printed = testing::internal::GetCapturedStderr();
  const auto thrown = printed.find("unexpected: a tick: nothing there\n");
  const auto reported = printed.find("unexpected: giving an item: ");
  // find() returns npos, the largest value, for a missing text. A missing first message therefore
  // fails the comparison by itself, and only the second needs its own check.
  ASSERT_TRUE(thrown < reported && reported != printed.npos) << printed;
  // The place must stand between the two messages, so that it belongs to the first one.
  EXPECT_LT(printed.find("Driver.cpp:", thrown), reported) << printed;
  EXPECT_NE(printed.find("belongings.cpp:", reported), printed.npos) << printed;
  EXPECT_EQ(printed.find("protect<", reported), printed.npos) << "this error is printed with the place of an earlier one:\n" << printed;
}
