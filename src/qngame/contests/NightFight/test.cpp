#include "base/chance.h"
#include "core/data/time.h"
#include "core/ui/view.h"
#include "later.h"
#include "localserver/activities.h"
#include "localserver/additions.h"
#include "localserver/casting.h"
#include "localserver/combat.h"
#include "localserver/growth.h"
#include "localserver/world.h"
#include "localserver/worldstate.h"
#include "playing.h"
#include "qngame/contests/NightFight/NightFightController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/world/NpcView/messages.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/TargetController.h"
#include "qngame/world/Skill/SkillConsts.h"
#include "seen.h"

namespace {
/// 2026-12-24 is a Thursday, when the battle is held at 20:00.
struct NightFight : Playing {
  NightFight() {
    at(195900);
    login(Warrior, 300);
  }
  void at(i64 hhmmss) {
    getServer().calendar.set(20261224'000000 + hhmmss);
    getServer().sendCalendar();
    step(1.1);
  }
};
}  // namespace

TEST_F(NightFight, fromTheEntranceToThePrizes) {
  const i64 home = the<MainPlayData>().mapId;
  std::set<Written> fighters;
  at(200000);
  open(Open::activityPopupView{});
  send<c2s::join_night_battle>();
  step(0.5);
  ASSERT_EQ(the<MainPlayData>().mapId, NightFightConst::nightMap);
  size_t foes = 0;
  for (auto* fighter : the<SceneController>().getActors(ACTOR_MIRROR)) {
    fighters.insert(fighter->getName());
    foes += the<TargetController>().checkIsTargetCanAttack(*fighter);
  }
  EXPECT_GT(fighters.size(), 5u);
  EXPECT_TRUE(foes && foes < fighters.size());  // guardians don't attack guardians
  send<c2s::query_passionate_night_battle_rank>(i64(1), i64(20));
  step(0.2);
  for (auto& [rank, entry] : the<NightFightController>().getRankData()) fighters.erase(entry.name);
  EXPECT_EQ(fighters, std::set<Written>());  // the board lists all fighters on the map
  auto before = wealthOf(session());
  World(session()).beatPeople();
  at(200200);
  EXPECT_FALSE(the<ViewManager>().isOpened("NightFightEnd"));
  at(203000);
  step(0.5);
  ASSERT_TRUE(the<ViewManager>().isOpened("NightFightEnd"));
  constexpr i64 spiritStone = 60280001;
  for (i64 promised : {spiritStone, i64(Badge), i64(YuanBao)})
    EXPECT_GT(wealthOf(session())[promised], before[promised]) << "its herald promises " << promised;
  EXPECT_EQ(text("NightFightEnd", "myRank"), "排 名：<font color=#4fb417>1名</font>");
  EXPECT_TRUE(widget("NightFightEnd", "award2").visible);
  the<ViewManager>().close("NightFightEndBase");
  step(0.5);
  EXPECT_EQ(the<MainPlayData>().mapId, home);
}
TEST_F(NightFight, changesSidesEachEvening) {
  constexpr i64 evenings[] = {20261222, 20261224, 20261226, 20261227, 20261229, 20261231, 20270102, 20270103, 20270105};
  auto& calendar = getServer().calendar;
  for (const i64 merges : {0, 1}) {
    calendar.mergeCount = merges;
    std::string before;
    for (const i64 day : evenings) {
      calendar.set(day * 1000000 + 200000);
      if (merges && Time::getweekday(calendar.now()) == 7) continue;  // merged servers hold no battle on Sundays
      const std::string side = War::on(NightFightConst::nightMap)->sideOf(session(), session().character.id);
      EXPECT_NE(side, std::exchange(before, side)) << day << (merges ? ", merged" : "");
    }
  }
}
/// Enemies appear where the player doesn't see them, and walk straight to the player. No straight way leads into the nook, so players who
/// stood there once met nobody all evening.
TEST_F(NightFight, reachesPlayersInANook) {
  constexpr MapCell nook{16, 16}, farOff{80, 80};
  at(200000);
  send<c2s::join_night_battle>();
  step(0.5);
  auto& state = session().character.temporary<WorldState>();
  state.me.info.pos_x = nook.x;
  state.me.info.pos_y = nook.y;
  for (auto& b : state.beings) {
    b.info.pos_x = farOff.x;
    b.info.pos_y = farOff.y;
    b.seen = false;
  }
  const auto finds = [&](auto& b) { return b.fighter && cellsBetween(b.cell(), nook) <= 2; };
  const i64 life = state.me.info.hp;  // mages hurt the player from afar, without coming close
  const auto isFound = [&] { return state.me.info.hp < life || std::ranges::any_of(state.beings, finds); };
  constexpr int soon = 600;  // tenths of a second
  for (int n = 0; n < soon && !isFound(); ++n) {
    World(session()).sendEnemies();
    getServer().tick(0.1);
  }
  EXPECT_TRUE(isFound());
}
TEST_F(NightFight, endsWhenAllGuardiansAreBeaten) {
  at(200000);
  send<c2s::join_night_battle>();
  step(0.5);
  const auto beatEach = [&](int times) {
    for (int n = 0; n < times; ++n) {
      World(session()).beatPeople();
      for (const double seconds : {2., 21.}) getServer().tick(seconds);  // first the bodies disappear, then the fallen are back
    }
    step(2.1);
  };
  constexpr int lives = 15, firstFalls = 3;  // after as many falls as lives, a guardian doesn't come back
  beatEach(firstFalls);
  EXPECT_TRUE(isHeld(session(), NightFightConst::nightBattle));
  beatEach(lives - firstFalls);
  EXPECT_EQ(tipsSeen(*this).back(), "守护者已全部倒下，战斗提前结束");
  EXPECT_TRUE(the<ViewManager>().isOpened("NightFightEnd"));
  step(2);
  EXPECT_FALSE(isHeld(session(), NightFightConst::nightBattle));
}
TEST_F(NightFight, returningPlayersAreNotShownTheBoardOfTheNextBattle) {
  at(200000);
  send<c2s::join_night_battle>();
  step(2);
  playOn(*this, 20261226'200500);
  step(3);
  ASSERT_TRUE(isHeld(session(), NightFightConst::nightBattle));
  EXPECT_FALSE(isOpen("NightFightEnd"));
  EXPECT_NE(the<MainPlayData>().mapId, NightFightConst::nightMap);
}
TEST_F(NightFight, playersWhoLeaveEarlyAreNotFirst) {
  at(200000);
  send<c2s::join_night_battle>();
  step(1.1);
  World(session()).beatPeople();
  playOn(*this, 20261224'210000);
  step(3);
  ASSERT_TRUE(isOpen("NightFightEnd"));
  EXPECT_GT(the<NightFightController>().getMyRankData().rank, 3);
}
TEST_F(NightFight, playersWhoJoinLateDoNotWin) {
  playOn(*this, 20261224'202900);
  step(2);
  send<c2s::join_night_battle>();
  step(1.1);
  World(session()).beatPeople();
  send<c2s::query_passionate_night_battle_rank>(i64(1), i64(1));
  step(0.2);
  EXPECT_GT(the<NightFightController>().getMyRankData().rank, 3);
}
/// If a battle began again on the same evening, it would pay its prizes twice.
TEST_F(NightFight, aFinishedBattleStaysFinishedAfterARestart) {
  at(200000);
  endEarly(session(), NightFightConst::nightBattle);
  step(2);
  ASSERT_FALSE(isHeld(session(), NightFightConst::nightBattle));
  playOn(*this, 20261224'201000);
  step(2);
  EXPECT_FALSE(isHeld(session(), NightFightConst::nightBattle));
}
TEST_F(NightFight, isHeldAfterTheClockHasBeenCorrected) {
  getServer().calendar.set(20270401'200000);
  endEarly(session(), NightFightConst::nightBattle);
  at(200000);
  step(2);
  EXPECT_TRUE(isHeld(session(), NightFightConst::nightBattle));
}
TEST_F(NightFight, firstPlaceHasToBeEarned) {
  at(200000);
  send<c2s::join_night_battle>();
  step(300);
  send<c2s::query_passionate_night_battle_rank>(i64(1), i64(1));
  step(0.2);
  EXPECT_GT(the<NightFightController>().getMyRankData().rank, 1);
}
/// Late in the game, a player's attack is as high as a player's life. The battle must soften blows: otherwise everybody would fall at once.
TEST_F(NightFight, nobodyFallsAtTheFirstBlow) {
  using enum Attr;
  auto& has = session().character.part<Characters>().of(OfPlayer).attributes;
  for (Attr a : {atk_min, atk_max, matk_min, matk_max, datk_min, datk_max}) has[a] = 2 * has[max_hp];
  at(200000);
  send<c2s::join_night_battle>();
  step(0.5);
  auto& state = session().character.temporary<WorldState>();
  const auto rival = std::ranges::find_if(state.beings, &Being::isMirror);
  ASSERT_NE(rival, state.beings.end());
  World(session()).healAll();
  Combat(session()).strike(*rival, state.me);
  EXPECT_GT(World(session()).lifeOfPlayer(), 0.5);
}
/// The page of the class change promises more damage to other players. Chance plays no part here: the dice fall alike for each blow.
TEST_F(NightFight, aClassChangeRaisesDamageToOthers) {
  at(200000);
  send<c2s::join_night_battle>();
  step(0.5);
  auto& state = session().character.temporary<WorldState>();
  const auto harmAt = [&](i64 stage) {
    const auto rival = std::ranges::find_if(state.beings, [&](auto& b) { return b.isMirror() && !b.isAllied(state.me); });
    setAttributes(session(), OfPlayer, {ROLEATTRIB_TURNPOST_LEVEL}, {stage});
    rival->info.hp = rival->info.max_hp;
    const auto beside = cellBeside(state.me.cell(), DIRECTION_RIGHT);
    rival->info.pos_x = beside.x;
    rival->info.pos_y = beside.y;
    dice().seed(1);
    Casting(session()).attack({rival->info.role_id, MAGIC_NORMALATTACK, 0, 0});
    return rival->info.max_hp - rival->info.hp;
  };
  const i64 unchanged = harmAt(0), first = harmAt(1);
  EXPECT_GT(unchanged, 0);
  EXPECT_GT(first, unchanged);
  EXPECT_GT(harmAt(5), first);
}
TEST_F(NightFight, aShorterBoardKeepsTheOtherRanks) {
  the<ViewManager>().open("NightFightEndBase");
  server(s2c::passinoate_night_battle_rank_info{.ids = {1, 2, 3},
                                                .names = {"甲", "乙", "丙"},
                                                .scores = {30, 20, 10},
                                                .orders = {1, 2, 3},
                                                .kill_nums = {3, 2},
                                                .user_score = 10,
                                                .user_order = 15,
                                                .user_num = 3});
  EXPECT_EQ(text("NightFightEnd", "listView.2.killNum"), "0人");
  EXPECT_TRUE(widget("NightFightEnd", "award1").visible);  // all ranks from 11 on get the same prize
  EXPECT_FALSE(widget("NightFightEnd", "award2").visible);
  server(
      s2c::passinoate_night_battle_rank_info{.ids = {2}, .names = {"乙"}, .scores = {40}, .orders = {1}, .kill_nums = {5}, .user_num = 1});
  EXPECT_EQ(text("NightFightEnd", "listView.0.name"), "<font color=#df0e0a>乙</font>");
  EXPECT_EQ(the<NightFightController>().getRankData().size(), 3u);
  EXPECT_TRUE(widget("NightFightEnd", "award1").visible);  // without a rank, the page still shows the prizes
}
