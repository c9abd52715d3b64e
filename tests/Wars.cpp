#include "later.h"
#include "localserver/belongings.h"
#include "localserver/world.h"
#include "playing.h"
#include "qngame/contests/LCZB/messages.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/NpcView/messages.h"

namespace {
constexpr i64 oneDay = 1'000000;  // to add to a moment such as 20261223'200000
struct WarEvent {
  std::string name;
  i64 begins, ends;
  void (*join)();
  std::string result;  // the window with the result of the war
};
const WarEvent wars[] = {
    {"thePassionPoints", 20261223'200000, 20261223'201500, send<c2s::join_passion_points>, "PassionPointResultView"},
    {"theNightBattle", 20261224'200000, 20261224'203000, send<c2s::join_night_battle>, "NightFightEnd"},
    {"theDragonCity", 20261227'203000, 20261227'210000, send<c2s::join_cross_dragon_city>, "LCZBView"},
};
enum Player { Stays, LosesTheLine, ClosesTheGame };
struct Wars : Playing, testing::WithParamInterface<std::tuple<WarEvent, Player>> {
  Wars() {  // on a server that is old enough for each of these wars
    getServer().calendar.mergeCount = 1;
    getServer().calendar.mergeDay = 10;
    getServer().calendar.openDay = 30;
  }
  void waitUntil(i64 moment) {
    getServer().calendar.set(moment);
    getServer().sendCalendar();
    step(1.1);
  }
};
std::string nameOf(const testing::TestParamInfo<std::tuple<WarEvent, Player>>& info) {
  constexpr std::string_view ways[] = {"whoStays", "whoLosesTheLine", "whoClosesTheGame"};
  return text("%s_%s", std::get<0>(info.param).name, ways[std::get<1>(info.param)]);
}
}  // namespace
INSTANTIATE_TEST_SUITE_P(For, Wars, testing::Combine(testing::ValuesIn(wars), testing::Values(Stays, LosesTheLine, ClosesTheGame)), nameOf);

/// All players who fought must read the result of the war. They must return to their last field, and not to the town, where they joined.
TEST_P(Wars, endWithAResultAndTheWayBack) {
  const auto& [war, player] = GetParam();
  waitUntil(war.begins);
  login(Warrior, 300);
  const i64 home = the<MainPlayData>().mapId;
  goToTown();
  war.join();
  step(0.5);
  ASSERT_TRUE(isActivityMap(the<MainPlayData>().mapId));
  World(session()).beatPeople();
  step(1.1);
  if (player == LosesTheLine) line().cut();
  if (player == ClosesTheGame)
    playOn(*this, war.ends + oneDay);
  else
    waitUntil(war.ends);
  step(6);  // the way back takes some seconds
  EXPECT_TRUE(isOpen(war.result));
  EXPECT_EQ(the<MainPlayData>().mapId, home);
}
