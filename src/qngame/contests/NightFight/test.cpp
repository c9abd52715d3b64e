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
    setClock(19'59'00);
    login(Warrior, 300);
  }
  void setClock(i64 hhmmss) {
    getServer().calendar.set(20261224'000000 + hhmmss);
    getServer().sendCalendar();
    step(1.1);
  }
  /// Enters the battle when it begins, from the window that leads there.
  void join() {
    setClock(20'00'00);
    open(Open::activityPopupView{});
    send<c2s::join_night_battle>();
    step(0.5);
    ASSERT_EQ(the<MainPlayData>().mapId, NightFightConst::nightMap);
  }
  i64 askForOwnRank() {
    constexpr i64 first = 1, last = 1;  // the answer has these ranks, and always the player's own
    send<c2s::query_passionate_night_battle_rank>(first, last);
    step(0.2);
    return the<NightFightController>().getMyRankData().rank;
  }
};
}  // namespace

TEST_F(NightFight, guardiansFightTheOthersAndAllAreOnTheBoard) {
  join();
  std::set<Written> fighters;
  size_t foes = 0;
  for (auto* fighter : the<SceneController>().getActors(ACTOR_MIRROR)) {
    fighters.insert(fighter->getName());
    foes += the<TargetController>().checkIsTargetCanAttack(*fighter);
  }
  EXPECT_GT(fighters.size(), 5u);
  EXPECT_GT(foes, 0u);
  EXPECT_LT(foes, fighters.size()) << "the player, who is a guardian, can attack other guardians";

  send<c2s::query_passionate_night_battle_rank>(i64(1), i64(20));
  step(0.2);
  auto notOnBoard = fighters;
  for (auto& [rank, entry] : the<NightFightController>().getRankData()) notOnBoard.erase(entry.name);
  EXPECT_EQ(notOnBoard, std::set<Written>());
}
TEST_F(NightFight, theWinnerGetsThePromisedPrizesAtHalfPastEight) {
  const i64 home = the<MainPlayData>().mapId;
  join();
  auto before = wealthOf(session());
  World(session()).beatPeople();
  setClock(20'02'00);
  EXPECT_FALSE(the<ViewManager>().isOpened("NightFightEnd")) << "the battle goes on, although all others have fallen";

  setClock(20'30'00);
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
/// Enemies appear where the player doesn't see them, and walk straight to the player. No straight way leads into the nook, but players who
/// stand there must meet them, too.
TEST_F(NightFight, reachesPlayersInANook) {
  constexpr MapCell nook{16, 16};
  constexpr MapCell farOff{80, 80};
  setClock(20'00'00);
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
  setClock(20'00'00);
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
/// The window of results shows the board of the latest battle. Players who left during one battle and come back during the next must not
/// see it: they would take the new board for their result.
TEST_F(NightFight, returningPlayersAreNotShownTheBoardOfTheNextBattle) {
  setClock(20'00'00);
  send<c2s::join_night_battle>();
  step(2);
  playOn(*this, 20261226'200500);  // the next battle, two days later
  step(3);
  ASSERT_TRUE(isHeld(session(), NightFightConst::nightBattle));
  EXPECT_FALSE(isOpen("NightFightEnd"));
  EXPECT_NE(the<MainPlayData>().mapId, NightFightConst::nightMap);
}
TEST_F(NightFight, playersWhoLeaveEarlyAreNotFirst) {
  setClock(20'00'00);
  send<c2s::join_night_battle>();
  step(1.1);
  World(session()).beatPeople();
  playOn(*this, 20261224'210000);  // leaves the game, and comes back after the battle
  step(3);
  ASSERT_TRUE(isOpen("NightFightEnd"));
  EXPECT_GT(the<NightFightController>().getMyRankData().rank, 3);
}
TEST_F(NightFight, playersWhoJoinLateDoNotWin) {
  playOn(*this, 20261224'202900);  // a minute before the end
  step(2);
  send<c2s::join_night_battle>();
  step(1.1);
  World(session()).beatPeople();  // brings points, but fewer than others have won all evening
  EXPECT_GT(askForOwnRank(), 3);
}
/// If a battle began again on the same evening, it would pay its prizes twice.
TEST_F(NightFight, aFinishedBattleStaysFinishedAfterARestart) {
  setClock(20'00'00);
  endEarly(session(), NightFightConst::nightBattle);
  step(2);
  ASSERT_FALSE(isHeld(session(), NightFightConst::nightBattle));
  playOn(*this, 20261224'201000);
  step(2);
  EXPECT_FALSE(isHeld(session(), NightFightConst::nightBattle));
}
TEST_F(NightFight, isHeldAfterTheClockHasBeenCorrected) {
  getServer().calendar.set(20270401'200000);  // the clock is wrong: it is months ahead
  endEarly(session(), NightFightConst::nightBattle);
  setClock(20'00'00);  // on the right day
  step(2);
  EXPECT_TRUE(isHeld(session(), NightFightConst::nightBattle));
}
TEST_F(NightFight, firstPlaceHasToBeEarned) {
  setClock(20'00'00);
  send<c2s::join_night_battle>();
  step(300);
  EXPECT_GT(askForOwnRank(), 1);
}
/// Late in the game, a player's attack is as high as a player's life. The battle must soften blows: otherwise everybody would fall at once.
TEST_F(NightFight, nobodyFallsAtTheFirstBlow) {
  using enum Attr;
  auto& has = session().character.part<Characters>().of(OfPlayer).attributes;
  for (Attr a : {atk_min, atk_max, matk_min, matk_max, datk_min, datk_max}) has[a] = 2 * has[max_hp];
  setClock(20'00'00);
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
  setClock(20'00'00);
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
  const i64 unchanged = harmAt(0);
  const i64 first = harmAt(1);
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
                                                .kill_nums = {3, 2},  // the third player's number is missing, and counts as 0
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
