#include "core/data/time.h"
#include "core/ui/reddot.h"
#include "core/ui/tabs.h"
#include "heldline.h"
#include "later.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/combat.h"
#include "localserver/goals.h"
#include "localserver/modules.h"
#include "localserver/world.h"
#include "localserver/worldstate.h"
#include "playing.h"
#include "qngame/contests/Arena/SuperKingRaceController.h"
#include "qngame/contests/Arena/WZZFController.h"
#include "qngame/contests/Arena/server.h"
#include "qngame/events/ActManager/server.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/Scene/Actor.h"
#include "qngame/world/Scene/orders.h"
#include "qngame/world/Skill/SkillConsts.h"
#include "qngame/world/Skill/trained.h"
#include "seen.h"
#include "veteran.h"

namespace {
constexpr i64 secondKing = 3002, statueOfSecondKing = 71102;  // the king in the second place, and the NPC who stands for that place

struct Arenas : Playing {
  Arenas() {
    getServer().calendar.set(20261223120000);  // a Wednesday
    login(Warrior, 300);
    World(session()).enterMap(mainTown);
    step(0.5);
  }
  static KingContest contest() { return KingContest(myself()); }
  static CrossArena across() { return CrossArena(myself()); }
  s2c::user_arena_info& info() { return session().character.part<s2c::user_arena_info>(); }
  void sendInfo() {
    session().send(info());
    step(0.1);
  }
  void setTime(i64 time) {
    getServer().calendar.set(time);
    getServer().sendCalendar();
    step(0.2);
  }
  void setAcross(std::initializer_list<std::pair<i64, i64>> values) {
    for (auto [key, value] : values) setModule(session(), MODULE_TYPE_ARENA, key, value);
    step(0.1);
  }
  static constexpr double untilResult = 2.3;  // after a fight, both fighters first say something
  void winFight() {
    World world(session());
    for (int blows = 0; blows < 400 && world.countFoes(); ++blows) {
      world.beatFoes(5000);
      world.healAll();
      step(0.05);
    }
    step(untilResult);
  }
  void loseFight() {
    World(session()).hurtPlayer(1'000'000'000);
    step(untilResult);
  }
  /// Challenges a king, with the lowest score that opens the hall of kings.
  void challengeAKing() {
    info().score = SuperKingRaceConst::ZZDT_SCROLE;
    sendInfo();
    turnToArena(AtHome);
    send<c2s::arena_match>(secondKing);
    step(3);
  }
  std::vector<std::string> tips() { return tipsSeen(*this); }
};
using Tips = std::vector<std::string>;
}  // namespace

TEST_F(Arenas, aScoreBelongsToASegment) {
  struct Case {
    i64 score, level, stage, star, big, duan, next, before;
  };
  for (auto c : {Case{34, 0, 0, 0, 0, 0, 35, 0},
                 {35, 1, 1, 1, 1, 1, 70, 35},
                 {350, 9, 3, 3, 1, 3, 365, 315},
                 {365, 10, 4, 1, 2, 1, 415, 365},
                 {6000, 60, 20, 3, 5, 5, 5205, 5204}}) {
    const auto s = contest().getDuanWeiData(c.score);
    EXPECT_EQ(std::tuple(s.level, s.stage, s.star, s.big_stage, s.duan, s.next_score, s.pre_score),
              std::tuple(c.level, c.stage, c.star, c.big, c.duan, c.next, c.before))
        << c.score;
  }
  EXPECT_EQ(across().getDuanWeiData(650).level, WZZFConst::firstOfPlatinum);
  EXPECT_EQ(across().getDuanWeiData(650).desc, "铂金I");
}

TEST_F(Arenas, aMatchGivesAPrizeAndLeadsBack) {
  info().score = 25;
  sendInfo();
  the<ViewManager>().open("ChallengelBaseView");
  click("ChallengelBaseView", "fengye.3");  // the tab of the king contest
  EXPECT_EQ(text("SuperKingRaceView", "imgRank"), "青铜0星");
  click("SuperKingRaceView", "tiaozhanBtn");
  step(0.2);
  ASSERT_TRUE(isOpen("SuperKingPPView"));
  step(2);
  EXPECT_FALSE(isOpen("SuperKingPPView"));
  ASSERT_TRUE(SuperKingRaceController::isSuperKingMap());
  EXPECT_TRUE(isOpen("SuperKingRaceScene"));
  EXPECT_FALSE(isOpen("HudSkillView"));
  winFight();
  EXPECT_GT(contest().getMyScroe(), 35);
  EXPECT_EQ(contest().getReleaseTiaoZhanTimes(), 9);
  ASSERT_TRUE(isOpen("SuperKingRaceSuc"));
  const i64 yuanbao = myself().owned(YuanBao);
  click("SuperKingRaceSuc", "btnSure");
  step(0.5);
  EXPECT_GT(myself().owned(YuanBao), yuanbao);
  EXPECT_EQ(the<MainPlayData>().mapId, mainTown);
  EXPECT_TRUE(isOpen("SuperKingRaceView"));
  step(0.5);
  EXPECT_EQ(text("SuperKingRaceView", "imgRank"), "青铜1阶3星");
  EXPECT_TRUE(isOpen("HudSkillView"));
  ASSERT_TRUE(isOpen("SuperKingRaceJJView"));  // the first segment
  click("SuperKingRaceJJView", "btnSure");
  step(0.3);
  EXPECT_TRUE(contest().isgetDWAward(1));
}
/// Players with trained skills once beat much stronger rivals, too. Now a rival who is a little stronger must win.
TEST_F(Arenas, theStrongerFighterWins) {
  for (const bool isTrained : {false, true}) {
    if (isTrained) {
      restart();
      getServer().character = {};
      loginVeteran(*this, Taoist);
      teach(session(), MAGICPRIST_HF, 9);
      session().character.part<Advances>().levels[MAGICPRIST_HF] = 3;
      goToTown();
    }
    const double stronger = isTrained ? 1.25 : 1.4;  // trained players must lose even to somebody a quarter stronger
    for (const double strength : {0.6, stronger}) {
      the<ViewManager>().open("SuperKingRaceView");
      send<c2s::arena_match>(ANY_OPPONENT);
      step(0.1);
      arena::matchOf(session()).opponent->strength = strength;
      for (int seconds = 0; seconds < 70 && !isOpen("SuperKingRaceSuc"); ++seconds) step(1);
      EXPECT_EQ(text("SuperKingRaceSuc", "head1.tag"), strength < 1 ? "胜" : "败") << isTrained;
      the<ViewManager>().close("SuperKingRaceSuc");
      step(0.5);
    }
  }
}
TEST_F(Arenas, aRivalStillStrikesBetweenStuns) {
  turnToArena(AtHome);
  send<c2s::arena_match>(ANY_OPPONENT);
  step(0.1);
  arena::matchOf(session()).opponent->strength = 2;
  step(2.4);  // until the fight has begun
  auto& world = session().character.temporary<WorldState>();
  double life = 1;
  for (int stuns = 0; stuns < 8 && life == 1; ++stuns) {
    const auto rival = std::ranges::find_if(world.beings, &Being::isMirror);
    ASSERT_NE(rival, world.beings.end());
    Combat(session()).stun(rival->info.role_id);
    step(1.4);  // twice as long as a stun lasts in an arena
    life = World(session()).lifeOfPlayer();
  }
  EXPECT_LT(life, 1);
}
/// Late in the game, a player's attack is as high as a player's life. Duels must soften blows: otherwise the first one would decide.
TEST(Duels, nobodyFallsAtTheFirstBlow) {
  for (const double attack : {1e2, 1e4, 1e6}) {
    Might player{.job = Mage};
    player.has[Attr::max_hp] = 1e4;
    player.has[Attr::matk_min] = player.has[Attr::matk_max] = attack;
    const double ease = easeOfDuel(player, 1);
    double left = player.life();
    int blows = 0;
    for (; left > 0; ++blows) left -= ease * double(player.strike(player, 1).damage);
    EXPECT_GT(blows, 5) << attack;
  }
}
/// The player stands between the hero and the rival, and there is a wall on one side.
TEST_F(Arenas, theHeroWalksAroundThePlayerToTheRival) {
  restart();
  getServer().character = {};
  loginVeteran(*this, Mage);
  goToTown();
  turnToArena(AtHome);
  send<c2s::arena_match>(ANY_OPPONENT);
  step(0.1);
  arena::matchOf(session()).opponent->look = 10 * Mage + Male;
  step(2.5);
  auto& world = session().character.temporary<WorldState>();
  const auto place = [](Being& b, MapCell at) {
    b.info.pos_x = at.x;
    b.info.pos_y = at.y;
  };
  Being& hero = *std::ranges::find_if(world.beings, [](auto& b) { return b.info.kind == ACTOR_HERO; });
  Being& rival = *std::ranges::find_if(world.beings, &Being::isMirror);
  place(hero, {8, 90});
  place(world.me, {9, 90});
  place(rival, {14, 90});
  for (int looks = 0; looks < 20; ++looks) {
    World(session()).healAll();
    step(0.25);
  }
  EXPECT_LE(cellsBetween(hero.cell(), rival.cell()), 2);
}
TEST_F(Arenas, aMatchBeginsWithFullLife) {
  while (World(session()).lifeOfPlayer() > 0.5) World(session()).hurtPlayer(1000);
  auto& innerForce = session().character.temporary<WorldState>().force;
  for (Pool& force : innerForce) force.left = 0;
  turnToArena(AtHome);
  send<c2s::arena_match>(ANY_OPPONENT);
  step(2.5);
  ASSERT_TRUE(SuperKingRaceController::isSuperKingMap());
  EXPECT_EQ(World(session()).lifeOfPlayer(), 1);
  for (const Pool& force : innerForce) EXPECT_GT(force.left, 0);
}
TEST_F(Arenas, aSkippedFightEndsAtOnce) {
  for (auto [page, result] : {std::pair("SuperKingRaceView", "SuperKingRaceSuc"), {"WZZFView", "WZZFSucView"}}) {
    the<ViewManager>().open(page);  // the server counts a match for the arena whose page was opened last
    step(0.2);
    send<c2s::arena_match>(ANY_OPPONENT);
    step(3);
    EXPECT_FALSE(isOpen("guide_main_notice"));  // no popup covers the fight
    click("SuperKingRaceScene", "btnJump");
    step(0.3);
    EXPECT_TRUE(isOpen(result));
    const World world(session());
    const double own = world.lifeOfPlayer(), others = world.lifeOfFoes();
    step(10);
    EXPECT_GE(world.lifeOfPlayer(), own) << "nobody strikes behind the result";
    EXPECT_GE(world.lifeOfFoes(), others);
    the<ViewManager>().close(result);
    step(0.5);
  }
}
TEST_F(Arenas, aDoubleTapLetsThePlayerFightByHand) {
  turnToArena(AtHome);
  send<c2s::arena_match>(ANY_OPPONENT);
  step(3);
  EXPECT_FALSE(isOpen("HudSkillView"));
  for (int tap = 0; tap < 2; ++tap) {
    click("SuperKingRaceScene", "");
    step(0.1);
  }
  EXPECT_TRUE(isOpen("HudSkillView"));
  EXPECT_FALSE(isOpen("HudChatTipView")) << "its shortcuts don't work there, and their windows would hide the fight";
  EXPECT_FALSE(widget("SuperKingRaceScene", "btnJump").visible);
  step(1);
  EXPECT_FALSE(isOpen("guide_shouchong_view")) << "the button that it points at is hidden, and the rival's states are there";
  EXPECT_FALSE(isOpen("guide_main_notice"));
  World(session()).leave();
  step(3);
  EXPECT_TRUE(isOpen("guide_shouchong_view"));
  EXPECT_TRUE(isOpen("guide_main_notice"));
}
TEST_F(Arenas, anAbsentPlayerHuntsOnAfterTheFight) {
  constexpr i64 field = 164;  // a field of bosses, richer than the field of the player's level
  for (const i64 map : {field, mainTown}) {
    World(session()).enterMap(map);
    step(0.5);
  }
  turnToArena(AtHome);
  send<c2s::arena_match>(ANY_OPPONENT);
  step(3);
  winFight();
  ASSERT_TRUE(isOpen("SuperKingRaceSuc"));
  step(130);  // until both the result and the new segment have closed by themselves
  EXPECT_EQ(the<MainPlayData>().mapId, field);
  EXPECT_FALSE(the<ViewManager>().isWindowOpen());
  EXPECT_NE(ask(Ask::getAIState{}), AI_STATA_NONE);
}
/// An account from before the limit was raised holds only as many challenges as were allowed then.
TEST_F(Arenas, aHigherLimitAddsChallengesToOldAccounts) {
  info().remain_challenge_times = SuperKingRaceConst::CAN_HAVE_TIMES_LIMIT - 2;
  info().next_recover_time = 0;
  for (auto* enter : OnEnter::inOrder()) enter->tell(session());  // as at a login
  EXPECT_EQ(info().remain_challenge_times, SuperKingRaceConst::CAN_HAVE_TIMES_LIMIT);
}

TEST_F(Arenas, aRefusedMatchAtHomeSaysWhy) {
  const auto press = [this] {
    the<ViewManager>().open("SuperKingRaceView");
    click("SuperKingRaceView", "tiaozhanBtn");
    return tips();
  };
  constexpr i64 field = 105;
  World(session()).enterMap(field);
  step(0.3);
  EXPECT_EQ(press(), Tips{std::string(SuperKingRaceConst::TIAOZHAN_MAP_TIP)});
  click("QuestionView", "btnSecond");  // the player stays
  info().remain_challenge_times = 0;
  sendInfo();
  EXPECT_EQ(press(), Tips{"挑战次数不足"});
  EXPECT_TRUE(sent<c2s::arena_match>().empty());
}

/// The page itself brings hunters to the town. So its badge must also be lit while the player hunts.
TEST_F(Arenas, theBadgeIsLitWhereverThePlayerMayLeave) {
  constexpr i64 field = 105, bossLand = 154, practiceRoom = 521;
  for (auto [map, isLit] : {std::pair(mainTown, true), {field, true}, {bossLand, true}, {practiceRoom, false}}) {
    World(session()).enterMap(map);
    step(0.3);
    EXPECT_EQ(the<SuperKingRaceController>().getTZRed(), isLit) << map;
  }
}
/// The contest invites players who are hunting. Matches are made in the town, so the page must offer to bring them there.
TEST_F(Arenas, thePageLeadsHuntersToTheTown) {
  constexpr i64 field = 105, bossLand = 154;
  for (const i64 map : {field, bossLand}) {
    World(session()).enterMap(map);
    step(0.3);
    the<ViewManager>().open("SuperKingRaceView");
    click("SuperKingRaceView", "tiaozhanBtn");
    ASSERT_TRUE(isOpen("QuestionView")) << map;
    click("QuestionView", "btnFirst");
    step(3);
    ASSERT_EQ(the<MainPlayData>().mapId, mainTown);
    ASSERT_TRUE(isOpen("SuperKingRaceView"));
  }
  click("SuperKingRaceView", "tiaozhanBtn");
  EXPECT_EQ(sent<c2s::arena_match>().size(), 1U);
}

TEST_F(Arenas, aLostPlaceIsShownUntilThePlayerReacts) {
  const auto lose = [this](i64 place) {
    info().drop_super_rank = place;
    sendInfo();
  };
  const auto waits = [] { return the<setController>().getValueByKey(SET_TYPE_WZZB_DROP_RANK_SET) != 0; };
  EXPECT_FALSE(waits());
  lose(3);
  EXPECT_TRUE(waits());
  the<ViewManager>().open("SuperKingRaceFailTip");
  click("SuperKingRaceFailTip", "btn1");  // postpones the notice
  EXPECT_TRUE(waits());
  the<ViewManager>().open("SuperKingRaceFailTip");
  the<ViewManager>().close("SuperKingRaceFailTip");
  EXPECT_FALSE(waits());
}
/// After a merge, a season of the arena ends in the middle of a week. The notice of a place lost in that season must end with it.
TEST_F(Arenas, aPlaceLostInAnEarlierSeasonIsNotShown) {
  auto& calendar = getServer().calendar;
  const auto onDay = [&](i64 sinceMerge) {
    calendar.mergeCount = 1;
    calendar.mergeDay = sinceMerge;
    calendar.openDay = sinceMerge + 2;
    getServer().sendCalendar();
    step(0.3);
  };
  const auto isNoticeShown = [] { return std::ranges::count(the<HudController>().tipIcons(), ChatViewTips::SuperKingRateTip) > 0; };
  onDay(7);
  SuperKingRaceController::checkNeedShowJJAward();  // notes the season, as after a fight in this week
  info().drop_super_rank = 3;
  sendInfo();
  EXPECT_TRUE(isNoticeShown());
  onDay(8);
  EXPECT_FALSE(isNoticeShown());
}
TEST_F(Arenas, beatingAKingWinsTheirPlace) {
  info().score = SuperKingRaceConst::ZZDT_SCROLE;
  sendInfo();
  the<ViewManager>().open("SuperKingRaceView");
  click("SuperKingRaceView", "btnSupreme");
  step(0.5);
  turnToArena(Across);  // a look at the other arena changes nothing
  dispatch(Event::NPCClicked{statueOfSecondKing});
  step(3);
  winFight();
  EXPECT_EQ(the<SuperKingRaceController>().getMyRank(), 2);
  click("SuperKingRaceSuc", "btnSure");
  step(0.5);
  EXPECT_EQ(the<MainPlayData>().mapId, SuperKingRaceConst::SUPREME_MAP);
  step(15 * 60);  // nobody is left to fight: the hunt goes on elsewhere
  EXPECT_NE(the<MainPlayData>().mapId, SuperKingRaceConst::SUPREME_MAP);
}
/// Players who may no longer challenge kings can't stay in the hall of kings.
TEST_F(Arenas, aDefeatByAKingMayLeadOutOfTheirHall) {
  challengeAKing();
  ASSERT_TRUE(SuperKingRaceController::isSuperKingMap());
  loseFight();
  click("SuperKingRaceSuc", "btn2");
  step(0.5);
  EXPECT_FALSE(SuperKingRaceController::isSuperKingMap());
  EXPECT_FALSE(World(session()).isBeaten());
}
TEST_F(Arenas, aMatchWonAfterTheSeasonMakesNoKing) {
  getServer().calendar.openDay = 7;
  getServer().sendCalendar();
  challengeAKing();
  ASSERT_TRUE(SuperKingRaceController::isSuperKingMap());
  getServer().calendar.openDay = 8;
  getServer().sendCalendar();
  step(0.3);
  winFight();
  ASSERT_TRUE(isOpen("SuperKingRaceSuc"));
  EXPECT_EQ(the<SuperKingRaceController>().getMyRank(), 0);
}
TEST_F(Arenas, aNewKingMovesTheOthersDown) {
  info().score = SuperKingRaceConst::ZZDT_SCROLE;
  sendInfo();
  const auto kings = [this] {
    send<c2s::query_arena_info>(i64(ARENA_SUPREME));
    step(0.1);
    return the<SuperKingRaceController>().get_arena_rank_info();
  };
  turnToArena(AtHome);
  send<c2s::arena_match>(secondKing);
  step(3);
  winFight();
  const auto before = kings();
  getServer().calendar.set(20261223'150000);  // by now somebody has challenged the player, who was second
  step(0.5);
  const auto fights = the<SuperKingRaceController>().get_arena_challenge_record();
  EXPECT_EQ(fights.size(), 2u) << "a revenge names its row in this list, so the client must know the new fight";
  const auto after = kings();
  EXPECT_EQ(after.at(3).id, the<MainPlayData>().playerId);
  EXPECT_EQ(after.at(4).id, before.at(3).id);
  send<c2s::leave_map>();
  send<c2s::arena_revenge>(1);
  step(3);
  winFight();
  EXPECT_EQ(kings().at(2).id, the<MainPlayData>().playerId) << "the player has the place back";
  EXPECT_EQ(kings().at(3).id, after.at(2).id);
}
TEST_F(Arenas, noMatchBeginsOrCostsDuringAnotherFight) {
  constexpr i64 map = 414, boss = 3810200;
  ASSERT_TRUE(fightBoss(session(), map, boss));
  const i64 challenges = info().remain_challenge_times;
  turnToArena(AtHome);
  send<c2s::arena_match>(ANY_OPPONENT);
  send<c2s::arene_start_battle>();
  step(0.2);
  EXPECT_EQ(World(session()).getMap(), map);
  EXPECT_EQ(info().remain_challenge_times, challenges);
  EXPECT_EQ(tips(), Tips{"请先完成当前的挑战"});
}
/// Players who use all free challenges of each day can become king within a season.
TEST_F(Arenas, dailyFightsMakeAKingWithinASeason) {
  const auto fightAll = [this](i64 opponent) {
    while (contest().getReleaseTiaoZhanTimes() > 0 && !the<SuperKingRaceController>().getMyRank()) {
      send<c2s::arena_match>(opponent);
      send<c2s::arene_start_battle>();
      send<c2s::arena_skip_battle>();
      send<c2s::leave_map>();
      step(0.1);
    }
  };
  turnToArena(AtHome);
  for (i64 day = 1; day <= 7 && contest().getMyScroe() < SuperKingRaceConst::ZZDT_SCROLE; ++day) {
    getServer().calendar.openDay = day;
    getServer().calendar.ahead += Time::day;
    getServer().sendCalendar();
    step(0.2);
    fightAll(ANY_OPPONENT);
  }
  EXPECT_GE(contest().getMyScroe(), SuperKingRaceConst::ZZDT_SCROLE);
  getServer().calendar.ahead += 9 * Time::hour;  // a used challenge comes back each hour
  step(0.2);
  fightAll(secondKing);
  const i64 rank = the<SuperKingRaceController>().getMyRank();
  ASSERT_GT(rank, 0);
  the<ViewManager>().open("SuperKingRaceRank");
  step(0.2);
  EXPECT_EQ(text("SuperKingRaceRank", ::text("itemList.%s.name", rank - 1)), the<MainPlayData>().playerName.raw());
}
/// While the client doesn't know the kings yet, it must not ask for a random opponent instead.
TEST_F(Arenas, aStatueAlwaysLeadsToItsKing) {
  info().score = SuperKingRaceConst::ZZDT_SCROLE;
  sendInfo();
  send<c2s::enter_supreme_map>();
  step(0.5);
  for (bool anew : {false, true}) {
    if (anew) {
      restart();
      login(Warrior, 300);
    } else {
      line().cut();
      step(10);
    }
    ASSERT_EQ(the<MainPlayData>().mapId, SuperKingRaceConst::SUPREME_MAP);
    sent<c2s::arena_match>();  // forgets the earlier ones
    dispatch(Event::NPCClicked{statueOfSecondKing});
    const auto asked = sent<c2s::arena_match>();
    ASSERT_EQ(asked.size(), 1u);
    EXPECT_EQ(asked[0].role_id, secondKing);
    step(0.3);
    the<ViewManager>().close("SuperKingPPView");
  }
  the<SuperKingRaceController>().userInfoReset();
  dispatch(Event::NPCClicked{statueOfSecondKing});  // before the list of kings has come
  EXPECT_TRUE(sent<c2s::arena_match>().empty());
}
TEST_F(Arenas, aFightGoesOnWithoutAConnection) {
  turnToArena(AtHome);
  send<c2s::arena_match>(ANY_OPPONENT);
  step(3);
  ASSERT_TRUE(SuperKingRaceController::isSuperKingMap());
  line().cut();
  step(12);  // long enough for the fight to end
  EXPECT_EQ(the<MainPlayData>().mapId, mainTown);
  EXPECT_TRUE(isOpen("SuperKingRaceSuc"));
  send<c2s::query_arena_info>(i64(ARENA_FIGHTS));
  step(0.2);
  EXPECT_EQ(the<SuperKingRaceController>().get_arena_challenge_record().size(), 1u);
}
TEST_F(Arenas, aLateResultEndsNoHunt) {
  constexpr i64 bossLand = 1051;
  for (auto [page, result] : {std::pair("SuperKingRaceView", "SuperKingRaceSuc"), {"WZZFView", "WZZFSucView"}}) {
    World(session()).enterMap(bossLand);
    the<ViewManager>().open(page);
    step(0.2);
    send<c2s::arena_match>(ANY_OPPONENT);
    step(3);
    line().cut();
    step(12);  // long enough for the fight to end
    ASSERT_TRUE(isOpen(result));
    the<ViewManager>().close(result);
    step(0.5);
    EXPECT_EQ(the<MainPlayData>().mapId, bossLand) << page;
  }
}
TEST_F(Arenas, closingTheGameGivesAnUndecidedChallengeBack) {
  auto& character = getServer().character;
  const auto left = [&] { return character.part<s2c::user_arena_info>().remain_challenge_times; };
  const i64 before = left();
  for (const bool decided : {false, true}) {
    send<c2s::arena_match>(ANY_OPPONENT);
    step(3);
    ASSERT_EQ(left(), before - 1);
    if (decided) {
      click("SuperKingRaceScene", "btnJump");
      step(0.3);
    }
    restart();
    character = Character::read(character.write());  // the server was closed, too
    login(Warrior, 300);
    step(0.5);
    EXPECT_EQ(left(), decided ? before - 1 : before);
  }
}
TEST_F(Arenas, anUntakenPrizeIsPaidAtTheNextLogin) {
  the<ViewManager>().open("SuperKingRaceView");
  send<c2s::arena_match>(ANY_OPPONENT);
  step(3);
  click("SuperKingRaceScene", "btnJump");
  step(0.3);
  ASSERT_TRUE(isOpen("SuperKingRaceSuc"));
  const i64 before = Belongings(session()).money(YuanBao);
  restart();
  login(Warrior, 300);
  EXPECT_GT(Belongings(session()).money(YuanBao), before);
}
TEST_F(Arenas, aTouchExplainsAFightersStates) {
  turnToArena(AtHome);
  send<c2s::arena_match>(ANY_OPPONENT);
  step(3);
  server(s2c::actor_status{the<MainPlayData>().playerId, 99999, true});  // a status of a newer server
  Combat(session()).setStatus(the<MainPlayData>().playerId, STATUS_SLOW, 10);
  step(0.3);
  click("SuperKingRaceScene", "bufflist1.0");
  EXPECT_EQ(text("StatusBar", "statuses.0.name"), "减速");
  winFight();
  step(65);  // the result closes by itself
  EXPECT_FALSE(isOpen("SuperKingRaceScene"));
  EXPECT_FALSE(isOpen("StatusBar"));  // the status bar has closed with the fight
}
TEST_F(Arenas, kingsAreRequestedAgainAfterALostConnection) {
  the<ViewManager>().open("WZZFTzKing");
  step(0.5);
  the<WZZFController>().userInfoReset();  // as after a lost connection
  click("WZZFTzKing", "kings.0.tzBtn");   // only requests the kings again
  EXPECT_TRUE(the<ViewManager>().isOpened("WZZFTzKing"));
  step(0.5);
  click("WZZFTzKing", "kings.0.tzBtn");  // challenges the king
  EXPECT_FALSE(the<ViewManager>().isOpened("WZZFTzKing"));
}
TEST_F(Arenas, aDefeatCanBeAvengedOnce) {
  info().score = 100;
  sendInfo();
  getServer().calendar.set(20261223150000);
  step(0.5);
  ASSERT_EQ(contest().getMyScroe(), 90);  // a stronger player has challenged and beaten the player
  EXPECT_GT(session().character.part<s2c::king_challenge_record>().combats[0], myself().character(OfPlayer).fight);
  the<ViewManager>().open("SuperKingRaceRecord");
  step(0.2);
  ASSERT_TRUE(widget("SuperKingRaceRecord", "itemList.0.btn_fc").visible);
  info().remain_challenge_times = 0;
  sendInfo();
  click("SuperKingRaceRecord", "itemList.0.btn_fc");
  EXPECT_EQ(tips(), Tips{"挑战次数不足"});
  EXPECT_TRUE(isOpen("SuperKingRaceRecord"));
  info().remain_challenge_times = 1;
  sendInfo();
  click("SuperKingRaceRecord", "itemList.0.btn_fc");
  EXPECT_TRUE(isAnswerAwaited());
  step(3);
  winFight();
  ASSERT_TRUE(isOpen("SuperKingRaceSuc"));
  EXPECT_FALSE(widget("SuperKingRaceSuc", "awardBG").visible);
  click("SuperKingRaceSuc", "btnSure");
  step(0.3);
  the<ViewManager>().open("SuperKingRaceRecord");
  step(0.2);
  EXPECT_TRUE(widget("SuperKingRaceRecord", "itemList.1.lab_fcsuc").visible);
  EXPECT_FALSE(widget("SuperKingRaceRecord", "itemList.1.btn_fc").visible);
}
TEST_F(Arenas, aSeasonLastsSevenDays) {
  auto& calendar = getServer().calendar;
  for (auto [openDay, number] : {std::pair<i64, i64>{7, 1}, {8, 2}}) {
    calendar.openDay = openDay;
    getServer().sendCalendar();
    step(0.1);
    EXPECT_EQ(contest().getSJAndLastTimeStamp().number, number);
  }
  calendar.openDay = 7;  // on the last evening, the season is settled for ten minutes
  for (auto [time, settles] : {std::pair<i64, bool>{20261223'215950, false}, {20261223'220001, true}, {20261223'221002, false}}) {
    setTime(time);
    EXPECT_EQ(contest().isjinSai(), settles) << time;
  }
}
TEST_F(Arenas, aNewSeasonPaysTheLastAndStartsAtZero) {
  getServer().calendar.openDay = 7;
  getServer().sendCalendar();
  info().score = 400;
  const i64 before = Belongings(session()).money(YuanBao);
  getServer().calendar.openDay = 8;
  getServer().sendCalendar();
  step(0.3);
  EXPECT_GT(Belongings(session()).money(YuanBao), before);
  EXPECT_TRUE(std::ranges::count(tips(), "王者争霸赛季已结束，您位列白银1阶，奖励已发放"));
  EXPECT_EQ(contest().getMyScroe(), 0);
  EXPECT_TRUE(contest().isgetDWAward(4));  // a prize that wasn't taken comes by itself
}
TEST_F(Arenas, eachNightPaysAbsentPlayersToo) {
  const auto gain = [&](i64 from, i64 to) {
    getServer().calendar.openDay = from;
    getServer().sendCalendar();
    info().score = 400;
    const i64 before = Belongings(session()).money(Badge);
    getServer().calendar.openDay = to;
    getServer().calendar.ahead += double((to - from) * Time::day);
    getServer().sendCalendar();
    return Belongings(session()).money(Badge) - before;
  };
  const i64 night = gain(8, 9);
  EXPECT_GT(night, 0);
  EXPECT_EQ(gain(9, 12), 3 * night);
  EXPECT_EQ(gain(12, 13), night);
}
TEST_F(Arenas, aMergeEndsTheSeasonEvenIfItsNumberStaysTheSame) {
  auto& calendar = getServer().calendar;
  calendar.openDay = 8;
  getServer().sendCalendar();
  info().score = 400;
  calendar.mergeCount = 1;
  calendar.mergeDay = 8;
  getServer().sendCalendar();
  step(0.3);
  EXPECT_EQ(contest().getMyScroe(), 0);
}

TEST_F(Arenas, challengesCostMoreWithEachPurchase) {
  info().remain_challenge_times = 4;
  info().has_buy_times = 2;
  sendInfo();
  turnToArena(AtHome);
  EXPECT_EQ(contest().getAllPrice(3), 30 + 30 + 40);
  Belongings(session()).give(Diamond, 1000);
  step(0.1);
  const i64 before = myself().owned(Diamond);
  the<ViewManager>().open("SuperKingRaceView");
  click("SuperKingRaceView", "addBtn");
  for (int more = 0; more < 2; ++more) click("SuperKingRaceBuyView", "amount.btnMore");
  {
    const HeldLine line;
    click("SuperKingRaceBuyView", "s_btn_buy");
    step(1);
    ASSERT_TRUE(isOpen("SuperKingRaceBuyView")) << "the player sees that it isn't done yet";
    EXPECT_FALSE(widget("SuperKingRaceBuyView", "s_btn_buy").isUsable());
  }
  step(0.2);
  EXPECT_FALSE(isOpen("SuperKingRaceBuyView"));
  EXPECT_EQ(before - myself().owned(Diamond), 100);
  EXPECT_EQ(contest().getReleaseTiaoZhanTimes(), 7);
  getServer().calendar.ahead += Time::day;
  getServer().sendCalendar();
  step(0.2);
  EXPECT_EQ(contest().getHasBuyTimes(), 0);
}

TEST_F(Arenas, aMatchAcrossServersCountsForDayAndPass) {
  the<ViewManager>().open("kuaFuJJBaseView");
  step(0.2);
  click("WZZFView", "tiaozhanBtn");
  step(3);
  ASSERT_TRUE(WZZFController::isWZZFMap());
  winFight();
  ASSERT_TRUE(isOpen("WZZFSucView"));
  click("WZZFSucView", "btnSure");
  step(0.5);
  EXPECT_EQ(the<MainPlayData>().mapId, mainTown);
  EXPECT_TRUE(isOpen("WZZFJJView"));  // the bronze segment
  EXPECT_EQ(across().getTiaoZhanTimes(), 1);
  EXPECT_EQ(across()[ARENA_WINS], 1);
  the<ViewManager>().close("WZZFJJView");
  click("WZZFView", "dailyAward");
  EXPECT_TRUE(isAnswerAwaited());
  click("WZZFView", "btnRankAward");
  click("WZZFDWAwardView", "getBtn");
  step(0.3);
  EXPECT_EQ(across().getHasGetAwardMaxStage(), 1);
  EXPECT_TRUE(across().isgetDWAward(1));
  EXPECT_FALSE(contest().isgetDWAward(1));
}
TEST_F(Arenas, yesterdaysSegmentIsNotCelebratedAgain) {
  setAcross({{ARENA_SCORE, 772}, {ARENA_FOUGHT, 3}});
  playOn(*this, 20261224120000);
  for (const double wait : {0.5, 6.}) {
    step(wait);
    EXPECT_EQ(across().getMyScroe(), 772);
    EXPECT_FALSE(the<WZZFController>().checkNeedShowJJ()) << wait;
    getServer().calendar.ahead += Time::day;  // the computer sleeps, and the game goes on in the morning
    line().cut();
  }
}
/// The points come while the connection is cut, since the server fights on.
TEST_F(Arenas, aRiseDuringALostConnectionIsCelebrated) {
  line().cut();
  getServer().character.part<Modules>().player[MODULE_TYPE_ARENA].set(ARENA_SCORE, 20);
  step(6);
  EXPECT_EQ(across().getMyScroe(), 20);
  EXPECT_TRUE(the<WZZFController>().checkNeedShowJJ());
}
TEST_F(Arenas, noWindowCoversAFight) {
  openAt("ChallengelBaseView", List{4});  // the page of the king contest
  the<ViewManager>().open("SuperKingRaceRank");
  the<ViewManager>().close("SuperKingRaceRank");  // from now on the next window opens in front of the first
  the<ViewManager>().open("kuaFuJJBaseView");
  ASSERT_TRUE(isOpen("ChallengelBaseView"));
  click("WZZFView", "tiaozhanBtn");
  step(0.3);
  {
    const HeldLine line;  // the journey takes longer than closeOnArrival() usually waits
    step(6);
    EXPECT_TRUE(isOpen("WaitView"));
  }
  step(3);
  ASSERT_TRUE(isOpen("SuperKingRaceScene"));
  EXPECT_FALSE(isOpen("ChallengelBaseView"));
}
/// Each of the two arenas has a list of ranks. While one arena's list is open behind the other arena's window, a press must count for the
/// arena in front.
TEST_F(Arenas, buttonsActInTheArenaThatIsShown) {
  struct Way {
    const char *window, *page, *list, *buy;
    i64 tab;
    bool across;
  };
  const Way ways[] = {{"ChallengelBaseView", "SuperKingRaceView", "SuperKingRaceRank", "SuperKingRaceBuyView", 3, false},
                      {"kuaFuJJBaseView", "WZZFView", "WZZFRank", "WZZFBuyView", 0, true}};
  Belongings(session()).give(Diamond, 1000);
  info().remain_challenge_times = 5;
  sendInfo();
  for (auto& way : ways) {
    SCOPED_TRACE(way.page);
    const auto& other = ways[way.across ? 0 : 1];
    openAt(way.window, List{way.tab + 1});
    the<ViewManager>().open(way.list);
    the<ViewManager>().close(way.list);
    openAt(other.window, List{other.tab + 1});
    step(0.2);
    the<ViewManager>().close(other.window);
    ASSERT_TRUE(isOpen(way.page));
    const i64 atHome = contest().getHasBuyTimes(), abroad = across().getHasBuyTimes();
    click(way.page, "addBtn");
    click(way.buy, "s_btn_buy");
    step(0.3);
    EXPECT_EQ(contest().getHasBuyTimes() - atHome, way.across ? 0 : 1);
    EXPECT_EQ(across().getHasBuyTimes() - abroad, way.across ? 1 : 0);
    click(way.page, "tiaozhanBtn");
    step(3);
    EXPECT_EQ(WZZFController::isWZZFMap(), way.across);
    EXPECT_EQ(SuperKingRaceController::isSuperKingMap(), !way.across);
    World(session()).leave();
    step(3);
    for (auto* view : {"SuperKingRaceSuc", "WZZFSucView", way.window, other.window}) the<ViewManager>().close(view);
    step(0.5);
  }
}
TEST_F(Arenas, paidChallengesOutliveTheDay) {
  struct Case {
    i64 fought, bought, left;
  };
  for (auto& c : {Case{7, 5, 5}, Case{12, 5, 3}, Case{15, 5, 0}}) {
    setAcross({{ARENA_FOUGHT, c.fought}, {ARENA_BOUGHT, c.bought}});
    getServer().calendar.ahead += Time::day;
    getServer().sendCalendar();
    step(0.2);
    EXPECT_EQ(across().getReleaseTiaoZhanTimes(), WZZFConst::FREE_TZ_TIMES + c.left) << c.fought;
  }
}
TEST_F(Arenas, anEventThatBeginsDuringAMatchInvitesAfterwards) {
  struct Way {
    const char *base, *view, *result;
  };
  for (auto way : {Way{"SuperKingRaceView", "SuperKingRaceView", "SuperKingRaceSuc"}, {"kuaFuJJBaseView", "WZZFView", "WZZFSucView"}}) {
    SCOPED_TRACE(way.view);
    setTime(20261223'195950);  // an event begins at 20:00, during the match
    the<ViewManager>().open(way.base);
    step(0.2);
    click(way.view, "tiaozhanBtn");
    step(3);
    setTime(20261223'200001);
    step(1);
    winFight();
    click(way.result, "btnSure");
    step(0.5);
    for (auto* page : {"SuperKingRaceJJView", "ChallengelBaseView", "WZZFJJView", "kuaFuJJBaseView"}) the<ViewManager>().close(page);
    ask(Ask::setAIState{AI_STATA_NONE});  // otherwise the character would fight a beast in the town, which delays the invitation
    EXPECT_TRUE(comes("guide_force_active"));
    the<ViewManager>().close("guide_force_active");
  }
}
TEST_F(Arenas, aDefeatCostsScoreAndThePlayerLeavesAlive) {
  setAcross({{ARENA_SCORE, 100}});
  turnToArena(Across);
  send<c2s::arena_match>(ANY_OPPONENT);
  step(3);
  loseFight();
  EXPECT_LT(across().getMyScroe(), 100);
  EXPECT_FALSE(isOpen("DeadView"));
  ASSERT_TRUE(isOpen("WZZFSucView"));
  click("WZZFSucView", "btn2");
  step(0.5);
  EXPECT_FALSE(World(session()).isBeaten());
}
TEST_F(Arenas, aDefeatTakesNoEarnedPrize) {
  constexpr i64 bronze = 1, silver = 2, gold = 3, secondSegment = 2;
  const auto lose = [&] {
    send<c2s::arena_match>(ANY_OPPONENT);
    step(3);
    loseFight();
    World(session()).leave();
    step(0.5);
  };
  setAcross({{ARENA_SCORE, 171}});  // silver begins at 170
  turnToArena(Across);
  ASSERT_TRUE(across().checkCanGet(silver));
  lose();
  EXPECT_LT(across().getMyDWData().big_stage, silver);
  EXPECT_TRUE(across().isgetDWAward(silver));
  EXPECT_TRUE(across().checkCanGet(bronze));  // the player is still in that segment, and can take its prize
  EXPECT_FALSE(across().isgetDWAward(gold));

  info().score = 140;
  sendInfo();
  turnToArena(AtHome);
  ASSERT_TRUE(contest().checkCanGet(secondSegment));
  lose();
  EXPECT_TRUE(contest().isgetDWAward(secondSegment));
}
TEST_F(Arenas, theLongestWinningStreakIsKept) {
  const auto longest = [this] { return moduleValue(session(), MODULE_TYPE_ACHIEVEMENT, ArenaWinsInARow); };
  struct Fight {
    bool won;
    i64 longest;
  };
  for (auto [won, expected] : {Fight{true, 1}, {true, 2}, {false, 2}, {true, 2}}) {
    send<c2s::arena_match>(ANY_OPPONENT);
    step(3);
    if (won)
      winFight();
    else
      loseFight();
    World(session()).leave();
    step(0.5);
    EXPECT_EQ(longest(), expected);
  }
}
TEST_F(Arenas, aRefusedMatchAcrossServersSaysWhy) {
  the<ViewManager>().open("kuaFuJJBaseView");
  const auto pressAt = [this](i64 time) {
    setTime(time);
    click("WZZFView", "tiaozhanBtn");
    return tips();
  };
  setAcross({{ARENA_FOUGHT, 10}});
  EXPECT_EQ(pressAt(20261223'120100), Tips{"挑战次数不足"});
  EXPECT_EQ(pressAt(20261223'230000), Tips{"每日10:00-22:00开放匹配"});
}
TEST_F(Arenas, theSeasonAcrossServersIsSettledOnSundayNight) {
  for (auto [time, settles] : {std::pair<i64, bool>{20261227'215950, false}, {20261227'220001, true}, {20261228'000001, false}}) {
    setTime(time);
    EXPECT_EQ(across().isSJJS(), settles) << time;
  }
}
TEST_F(Arenas, aSeasonPaysForTheFinalPlaceAndTheNextStartsAtZero) {
  auto& arena = the<WZZFController>();
  const auto scoreOfLeaderAt = [&](i64 time) {
    setTime(time);
    arena.clearRankData();
    arena.askForPage(0);  // the same as page 1
    step(0.2);
    const auto& all = arena.get_WZZF_rank_info();
    return all.empty() ? 0 : all.at(1).score;
  };
  const i64 midweek = scoreOfLeaderAt(20261223'120000), atTheEnd = scoreOfLeaderAt(20261227'215900);
  EXPECT_LT(midweek, atTheEnd);
  setAcross({{ARENA_SCORE, atTheEnd - 10}});
  tips();
  EXPECT_EQ(scoreOfLeaderAt(20261228'100100), 0);
  EXPECT_TRUE(std::ranges::count(tips(), "跨服竞技赛季已结束，您位列第2名，奖励已发放"));
}
TEST_F(Arenas, ranksAreLoadedPageByPage) {
  setTime(20261227'215900);  // at the season's end all scores are highest
  setAcross({{ARENA_SCORE, 1490}});
  the<ViewManager>().open("WZZFRank");
  step(0.2);
  EXPECT_EQ(text("WZZFRank", "s_myRank"), "2");
  click("WZZFRank", "btnSelect2");
  step(0.2);
  EXPECT_EQ(the<WZZFController>().get_WZZF_rank_info().size(), size_t(WZZFConst::RANK_PAGE_NUM));
  sent<c2s::query_arena_rank_info>();  // forgets the earlier ones
  widget("WZZFRank", "players").scrollTo(1000);
  step(0.3);
  EXPECT_EQ(sent<c2s::query_arena_rank_info>().size(), 1u);  // one request, though several rows of the next page came into sight
  EXPECT_GT(the<WZZFController>().get_WZZF_rank_info().size(), size_t(WZZFConst::RANK_PAGE_NUM));
  setAcross({{ARENA_SCORE, 50}});
  turnToArena(Across);
  step(0.2);
  EXPECT_EQ(the<WZZFController>().getMyRank(), 0);
}
TEST_F(Arenas, theBoughtPassGivesMore) {
  setModule(session(), MODULE_TYPE_WZZZ, KING_PASS_FIGHTS, 3);
  step(0.1);
  the<ViewManager>().open("WZZFProveView");
  click("WZZFProveView", "itemlist.0.btn");
  EXPECT_TRUE(isAnswerAwaited());
  step(0.2);
  EXPECT_TRUE(across().isgetFreeTimesAward(1));
  EXPECT_FALSE(across().checkWzzzRed());
  click("WZZFProveView", "itemlist.0.btn");
  ASSERT_TRUE(isOpen("WZZFProveLockView"));
  step(0.2);
  EXPECT_EQ(tipsSeen(*this).back(), "解锁战令后可继续领取");
  click("WZZFProveLockView", "btnBuy");
  step(0.5);
  EXPECT_TRUE(across().checkWzzzRed());
  click("WZZFProveView", "itemlist.0.btn");
  step(0.2);
  EXPECT_TRUE(across().isgetlockTimesAward(1));
  EXPECT_EQ(text("WZZFProveView", "itemlist.0.btn"), "领取");  // finished rows stand last
}
TEST_F(Arenas, thePassOpensAtAPrizeThatCanBeTaken) {
  const auto prizes = across().getWZZZAwardData();
  setModule(session(), MODULE_TYPE_WZZZ, KING_PASS_FIGHTS, prizes[6].req_count);
  for (auto& taken : prizes.first(6)) send<c2s::take_wzzz_prize>(taken.id);
  step(0.2);
  the<ViewManager>().open("WZZFProveView");
  step(0.1);
  click("WZZFProveView", "itemlist.4.btn");  // the last of the five in sight
  step(0.2);
  EXPECT_FALSE(across().checkWzzzRed());
}
TEST_F(Arenas, aDearerPassGivesMore) {
  setModule(session(), MODULE_TYPE_WZZZ, KING_PASS_FIGHTS, 3);
  const auto merge = [this] {
    getServer().calendar.mergeDay = 1;
    ++getServer().calendar.mergeCount;
    getServer().sendCalendar();
    step(0.2);
  };
  struct Offer {
    std::string price;
    i64 diamonds = 0;  // how many the pass gives
  };
  const auto offer = [this] {
    the<ViewManager>().open("WZZFProveLockView");
    Offer now{text("WZZFProveLockView", "btnBuy")};
    the<ViewManager>().close("WZZFProveLockView");
    for (auto& row : across().getWZZZAwardData())
      if (row.lock_award_types.front() == Diamond) now.diamonds += row.lock_award_nums.front();
    return now;
  };
  while (getServer().calendar.mergeCount < 4) {
    const Offer before = offer();
    the<ViewManager>().open("WZZFProveLockView");
    merge();
    const std::string shownPrice = text("WZZFProveLockView", "btnBuy");
    the<ViewManager>().close("WZZFProveLockView");
    const Offer now = offer();
    EXPECT_EQ(shownPrice, now.price) << "the player would pay another price than the one shown";
    EXPECT_EQ(now.price != before.price, now.diamonds > before.diamonds) << getServer().calendar.mergeCount;
  }
  the<ViewManager>().open("WZZFProveLockView");
  click("WZZFProveLockView", "btnBuy");
  step(0.5);
  EXPECT_TRUE(across().isactiveWZZM());
}
TEST_F(Arenas, anOldAccountIsOfferedThePassOfToday) {
  setModule(session(), MODULE_TYPE_WZZZ, KING_PASS_MERGES, 1);
  for (const bool bought : {true, false}) {  // a pass that was bought keeps its list of prizes
    setModule(session(), MODULE_TYPE_WZZZ, KING_PASS_UNLOCKED, bought);
    playOn(*this, 20261223130000);
    EXPECT_EQ(moduleValue(session(), MODULE_TYPE_WZZZ, KING_PASS_MERGES), bought ? 1 : getServer().calendar.mergeCount);
  }
}
