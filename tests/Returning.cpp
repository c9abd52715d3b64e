#include "core/ask/corequestions.h"
#include "later.h"
#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/tasks.h"
#include "localserver/turns.h"
#include "localserver/worldstate.h"
#include "platform/draw/richtext.h"
#include "playing.h"
#include "qngame/dungeons/BossSystem/messages.h"
#include "qngame/dungeons/HeroTower/HeroTowerController.h"
#include "qngame/dungeons/PracticeRoom/PracticeRoomController.h"
#include "qngame/dungeons/RiChangFuBen/messages.h"
#include "qngame/dungeons/Treasure/server.h"
#include "qngame/dungeons/YCTG/messages.h"
#include "qngame/growth/ChangeJob/ClassChange.h"
#include "qngame/growth/ChangeJob/messages.h"
#include "qngame/growth/Lunhui/messages.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/trade/Tlby/messages.h"
#include "qngame/world/Kuafu/messages.h"
#include "qngame/world/NpcView/messages.h"
#include "seen.h"

namespace {
constexpr i64 quietHour = 20261223'090000;          // when no event is held
constexpr i64 twoMinutes = 200, oneDay = 1'000000;  // to add to such a moment
constexpr i64 villa = 2002;                         // a map of the cross server
/// A place that the player enters for a fight or an event.
struct Land {
  std::string name;
  void (*enter)(Session&);
  i64 moment = quietHour;  // when it is open
};
void enterVault(Session& s) {
  constexpr i64 map = TreasureConst::maps.back();
  s.character.part<Digging>().vault = map;
  send<c2s::enter_treasure_map>(map);
}
void emptyVault(Session& s) {
  enterVault(s);
  Belongings(s).give(Diamond, 100000);
  for (size_t n = 0; n < treasureMapOf(s, TreasureConst::maps.back())->vault_types.size(); ++n) send<c2s::open_treasure_box>();
}
const Land lands[] = {
    {"thePersonalBoss", [](Session&) { send<c2s::enter_personal_boss_map>(i64(3810200)); }},
    {"theMembersBoss", [](Session&) { send<c2s::enter_privilege_boss>(i64(1)); }},
    {"theTower", [](Session&) { send<c2s::enter_monster_tower>(); }},
    {"theSecretArea", [](Session&) { send<c2s::enter_mt_secret_area>(i64(1)); }},
    {"theHeavenPass", [](Session&) { sendPassRequest(HEAVEN_PASS_FIGHT, 1); }},
    {"theMaterials", [](Session&) { send<c2s::enter_material_fb>(i64(401), i64(1)); }},
    {"theClassTrial", [](Session&) { send<c2s::enter_zz_chall_fb>(i64(1)); }},
    {"theDreamsGuard", [](Session&) { send<c2s::challenge_lunhui_fb>(); }},
    {"thePracticeRoom", [](Session&) { send<c2s::enter_drill_fround>(i64(521)); }},
    {"theVault", enterVault},
    {"theEmptyVault", emptyVault},
    {"theFeast", [](Session&) { send<c2s::join_diamond_feast>(); }, 20261223'120100},
    {"theTemple", [](Session&) { send<c2s::join_maya_temple>(); }, 20261223'140100},
};
enum Way { ClosesTheGame, ClosesItAfterTheVictory, ClosesItAbroad, GoesAbroad };

struct Returning : Playing, testing::WithParamInterface<std::tuple<Land, Way>> {
  const Land& land = std::get<Land>(GetParam());
  /// Begins at a moment when the land is open, with a server and a player who are far enough for all lands.
  Returning() {
    auto& calendar = getServer().calendar;
    calendar.mergeCount = 1;
    calendar.mergeDay = 10;
    calendar.openDay = 40;
    calendar.set(land.moment);
    login(Warrior, 300);
    auto& s = session();
    constexpr i64 turns = 15, stage = 20, floors = 60, vip = 10, samsara = 60;
    setTurns(s, OfPlayer, turns);
    setAttributes(s, OfPlayer, {ROLEATTRIB_TURNPOST_LEVEL, ROLEATTRIB_VIP_LEVEL}, {stage, vip});
    setModule(s, MODULE_TYPE_TURNPOST, TURNPOST_STAGE, stage);
    setModule(s, MODULE_TYPE_MONSTER_TOWER, TOWER_HIGHEST, floors);
    setModule(s, MODULE_TYPE_SAMSARA, SAMSARA_LEVEL, samsara);
    step(0.2);
  }
  static i64 map() { return the<MainPlayData>().mapId; }
  void enter() {
    const i64 before = map();
    land.enter(session());
    step(1);
    ASSERT_NE(map(), before);
  }
  void goToCrossServer() {
    World(session()).goToCrossServer(villa);
    step(travelling);
    EXPECT_EQ(map(), villa);
  }
  bool hasSomethingToDo() {
    const auto isThing = [](const Being& b) { return b.info.kind == ACTOR_INTERACTIVE && !b.gone; };
    return World(session()).countFoes() || std::ranges::any_of(session().character.temporary<WorldState>().beings, isThing);
  }
  static constexpr double travelling = 6;  // seconds that a way to another map takes at most
};
std::string nameOf(const testing::TestParamInfo<std::tuple<Land, Way>>& info) {
  constexpr std::string_view ways[] = {"whoClosesTheGame", "whoClosesItAfterTheVictory", "whoClosesItAbroad", "whoGoesAbroad"};
  return text("%s_%s", std::get<Land>(info.param).name, ways[std::get<Way>(info.param)]);
}
}  // namespace
INSTANTIATE_TEST_SUITE_P(From, Returning,
                         testing::Combine(testing::ValuesIn(lands),
                                          testing::Values(ClosesTheGame, ClosesItAfterTheVictory, ClosesItAbroad, GoesAbroad)),
                         nameOf);

/// Returning players must find something to do where they were, or be back where they had come from. They must never be on an empty map, or
/// on none.
TEST_P(Returning, leadsToAPlaceWithSomethingToDo) {
  const i64 home = map();
  const Way way = std::get<Way>(GetParam());
  if (way == ClosesItAbroad) goToCrossServer();
  enter();
  // Players who have paid for a fight can only go to the cross server after the victory.
  const bool wins = way == ClosesItAfterTheVictory || way == GoesAbroad;
  if (wins) {
    World(session()).beatFoes(deadly);
    step(0.3);
  }
  if (way == GoesAbroad) {
    goToCrossServer();
    ask(Ask::queryLeaveServer{});
  } else {
    playOn(*this, land.moment + twoMinutes);
  }
  step(travelling);
  EXPECT_TRUE(map() == home || (map() && hasSomethingToDo())) << "the player is on map " << map() << ", where nothing is left to do";
}

struct PlayerWhoReturns : Playing {};

/// Players who close the game after a victory must get the prizes on the ground. The victory must also count as progress, though it usually
/// counts only after the prizes have been picked up.
TEST_F(PlayerWhoReturns, hasThePrizesOfTheLastVictory) {
  constexpr i64 floors = 60, boss = 3810200;
  getServer().calendar.set(quietHour);
  login(Warrior, 300);
  setModule(session(), MODULE_TYPE_MONSTER_TOWER, TOWER_HIGHEST, floors);
  const auto winAndExpectPrizesAfterABreak = [this] {
    step(1);
    World(session()).beatFoes(deadly);
    step(0.1);
    const auto lying = session().character.temporary<WorldState>().drops;
    Wealth before = wealthOf(session());
    playOn(*this, quietHour + twoMinutes);  // the player closes the game, and comes back after two minutes
    Wealth now = wealthOf(session());
    EXPECT_FALSE(lying.empty());
    for (auto& drop : lying) EXPECT_GT(now[drop.info.item_type], before[drop.info.item_type]) << getItemName(drop.info.item_type);
  };
  send<c2s::enter_mt_secret_area>(i64(1));
  winAndExpectPrizesAfterABreak();
  EXPECT_EQ(TowerProgress(myself()).beatenLayer, 1);
  send<c2s::enter_personal_boss_map>(boss);
  winAndExpectPrizesAfterABreak();
}

/// The text must say how much the player has gained, not how much they have now.
TEST_F(PlayerWhoReturns, readsHowMuchTheNewDayHasBrought) {
  constexpr i64 pill = 60036801;  // a gift for draws in the treasure hunt
  constexpr i64 lastDay = 7;      // after this day of the server, players get the gifts that they haven't claimed
  auto& calendar = getServer().calendar;
  calendar.set(quietHour);
  calendar.openDay = lastDay;
  login(Warrior, 300);
  setModule(session(), MODULE_TYPE_XBXT_DATA, HUNT_DRAWS, 2);
  Belongings(session()).give(pill, 1000);
  const i64 before = Belongings(session()).count(pill);
  ++calendar.openDay;
  playOn(*this, quietHour + oneDay);
  std::set<std::string> read;
  for (int moment = 0; moment < 20; ++moment, step(0.5))
    for (auto& line : linesOf("GainTips")) {
      constexpr std::string_view colon = ": ";  // stands between the widget's name and its text
      read.insert(plainText(line.substr(line.find(colon) + colon.size())));
    }
  EXPECT_TRUE(read.contains(::text("获得 %s ×%s", getItemName(pill), Belongings(session()).count(pill) - before)));
}
