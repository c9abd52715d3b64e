#include "closeall.h"
#include "core/data/time.h"
#include "core/ui/reddot.h"
#include "core/ui/sample.h"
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
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/orders.h"
#include "qngame/world/Skill/SkillConsts.h"
#include "qngame/world/Skill/trained.h"
#include "seen.h"
#include "veteran.h"

namespace {
constexpr i64 points = 19;                                    // the money that the arena's prizes bring
constexpr i64 secondKing = 3002, statueOfSecondKing = 71102;  // the king in the second place, and the NPC who stands for that place

struct Arenas : Playing {
  Arenas() {
    getServer().calendar.set(20261223120000);  // Wednesday noon: the arena across servers is open, and in mid-season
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
  void setArenaNumbers(std::initializer_list<std::pair<i64, i64>> values) {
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
  void loseMatchAndLeave() {
    send<c2s::arena_match>(ANY_OPPONENT);
    step(3);
    loseFight();
    World(session()).leave();
    step(0.5);
  }
  static void openAndClose(std::string_view popup) {
    the<ViewManager>().open(popup);
    the<ViewManager>().close(popup);
  }
  /// Challenges a king, with the lowest score that opens the hall of kings.
  void challengeAKing(i64 king = secondKing) {
    info().score = SuperKingRaceConst::ZZDT_SCROLE;
    sendInfo();
    sendToArena<c2s::arena_match>(AtHome, king);
    step(3);
  }
  std::vector<std::string> tips() { return tipsSeen(*this); }
};
using Tips = std::vector<std::string>;
}  // namespace

TEST_F(Arenas, aScoreBelongsToASegment) {
  const auto expectSegment = [&](i64 score, const Segment& expected) {
    const auto numbersOf = [](const Segment& s) {
      return std::tuple(s.level, s.stage, s.star, s.next_score, s.pre_score, s.big_stage, s.duan);
    };
    EXPECT_EQ(numbersOf(contest().getDuanWeiData(score)), numbersOf(expected)) << score;
  };
  expectSegment(34, {.next_score = 35, .pre_score = 0});
  expectSegment(35, {.level = 1, .stage = 1, .star = 1, .next_score = 70, .pre_score = 35, .big_stage = 1, .duan = 1});
  expectSegment(350, {.level = 9, .stage = 3, .star = 3, .next_score = 365, .pre_score = 315, .big_stage = 1, .duan = 3});
  expectSegment(365, {.level = 10, .stage = 4, .star = 1, .next_score = 415, .pre_score = 365, .big_stage = 2, .duan = 1});
  // The highest level begins at 5205. It has no next score, so its bar gets limits that fill it.
  expectSegment(6000, {.level = 60, .stage = 20, .star = 3, .next_score = 5205, .pre_score = 5204, .big_stage = 5, .duan = 5});
  EXPECT_EQ(across().getDuanWeiData(650).level, WZZFConst::firstOfPlatinum);
  EXPECT_EQ(across().getDuanWeiData(650).desc, "铂金I");
}

TEST_F(Arenas, aMatchGivesAPrizeAndLeadsBack) {
  info().score = 25;  // the first segment begins at 35
  sendInfo();
  the<ViewManager>().open("ChallengelBaseView");
  click("ChallengelBaseView", "fengye.3");  // the tab of the king contest
  EXPECT_EQ(text("SuperKingRaceView", "imgRank"), "青铜0星");
  click("SuperKingRaceView", "tiaozhanBtn");
  step(0.2);
  ASSERT_TRUE(isOpen("SuperKingPPView"));  // introduces the opponent
  step(2);
  EXPECT_FALSE(isOpen("SuperKingPPView"));

  ASSERT_TRUE(SuperKingRaceController::isSuperKingMap());
  EXPECT_TRUE(isOpen("SuperKingRaceScene"));
  EXPECT_FALSE(isOpen("HudSkillView"));
  winFight();
  EXPECT_GT(contest().getMyScroe(), 35);
  EXPECT_EQ(contest().getReleaseTiaoZhanTimes(), 9);

  // The result offers the prize. Taking it leads back to the town, where the page opens again.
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

  ASSERT_TRUE(isOpen("SuperKingRaceJJView"));  // celebrates the first segment, and gives its prize
  click("SuperKingRaceJJView", "btnSure");
  step(0.3);
  EXPECT_TRUE(contest().isgetDWAward(1));
}
/// Players fight ten matches in a row, and are promoted after many of them. The button for the next match lies below that of the popup.
TEST_F(Arenas, theNextMatchFollowsAPromotionWithoutMovingTheFinger) {
  for (const auto& [page, popup] : {std::pair("SuperKingRaceView", "SuperKingRaceJJView"), {"WZZFView", "WZZFJJView"}}) {
    the<ViewManager>().open(page);
    openSample(popup);
    step(1);
    const Rect sure = widget(popup, "btnSure").getWorldRect();
    const Rect match = widget(page, "tiaozhanBtn").getWorldRect();
    const float x = (sure.x + match.right()) / 2;  // in the middle of what both buttons cover
    const float y = (match.y + sure.bottom()) / 2;
    for (int touches = 0; touches < 2; ++touches) {
      the<Screen>().touchBegan(x, y);
      step(0.05);
      the<Screen>().touchEnded(x, y);
      step(0.7);
    }
    EXPECT_EQ(sent<c2s::arena_match>().size(), 1u) << page;
    World(session()).leave();
    step(3);
    closeAll();
  }
}
/// Trained skills must not be worth too much: also against trained players, a rival who is a little stronger must win.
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
/// Most of the first blows hit the player, but in the end the player beats a rival of the same strength. A fight that is skipped early must
/// end like that, too. Players who are about to lose can't win by skipping the rest.
TEST_F(Arenas, aSkippedFightEndsAsItWouldHave) {
  struct Case {
    double strength, lifeLost;
    std::string_view result;
  };
  for (const auto& [strength, lifeLost, result] : {Case{1, 0.1, "胜"}, Case{1.4, 0.1, "败"}, Case{1, 0.6, "败"}}) {
    the<ViewManager>().open("SuperKingRaceView");
    send<c2s::arena_match>(ANY_OPPONENT);
    step(0.1);
    arena::matchOf(session()).opponent->strength = strength;
    step(3);  // until the fight has begun
    World(session()).hurtPlayer(i64(mightOf(session(), OfPlayer).life() * lifeLost));
    send<c2s::arena_skip_battle>();
    step(untilResult);
    EXPECT_EQ(text("SuperKingRaceSuc", "head1.tag"), result) << strength << ", " << lifeLost;
    the<ViewManager>().close("SuperKingRaceSuc");
    step(0.5);
  }
}
TEST_F(Arenas, aRivalStillStrikesBetweenStuns) {
  sendToArena<c2s::arena_match>(AtHome, ANY_OPPONENT);
  step(0.1);
  arena::matchOf(session()).opponent->strength = 2;  // twice as strong as the player
  step(2.4);                                         // until the fight has begun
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
    const double ease = shareOfHarmInDuel(player, 1);
    double left = player.life();
    int blows = 0;
    for (; left > 0; ++blows) left -= ease * double(player.strike(player, 1).damage);
    EXPECT_GT(blows, 5) << attack;
  }
}
/// The player stands between the hero and the rival, and there is a wall on one side.
TEST_F(Arenas, theHeroWalksAroundThePlayerToTheRival) {
  restart();
  getServer().character = {};  // the veteran takes the place of the warrior whom Arenas() has made
  loginVeteran(*this, Mage);
  goToTown();
  sendToArena<c2s::arena_match>(AtHome, ANY_OPPONENT);
  step(0.1);
  arena::matchOf(session()).opponent->look = lookOf({Mage, Male});  // a mage strikes from afar, and doesn't come closer
  step(2.5);                                                        // until the fight has begun

  auto& world = session().character.temporary<WorldState>();
  Being& hero = *std::ranges::find_if(world.beings, [](auto& b) { return b.info.kind == ACTOR_HERO; });
  Being& rival = *std::ranges::find_if(world.beings, &Being::isMirror);
  const auto placeInRow = [](Being& b, i64 column) {
    b.info.pos_x = column;
    b.info.pos_y = 90;
  };
  placeInRow(hero, 8);
  placeInRow(world.me, 9);
  placeInRow(rival, 14);

  for (double seconds = 0; seconds < 5; seconds += 0.25) {
    World(session()).healAll();  // nobody may fall before the hero has arrived
    step(0.25);
  }
  EXPECT_LE(cellsBetween(hero.cell(), rival.cell()), 2);
}
TEST_F(Arenas, aMatchBeginsWithFullLife) {
  while (World(session()).lifeOfPlayer() > 0.5) World(session()).hurtPlayer(1000);
  auto& innerForce = session().character.temporary<WorldState>().force;
  for (Pool& force : innerForce) force.left = 0;
  sendToArena<c2s::arena_match>(AtHome, ANY_OPPONENT);
  step(2.5);  // until the fight has begun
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
    const double own = world.lifeOfPlayer();
    const double others = world.shareOfLifeLeft();
    step(10);
    EXPECT_GE(world.lifeOfPlayer(), own) << "nobody strikes behind the result";
    EXPECT_GE(world.shareOfLifeLeft(), others);
    the<ViewManager>().close(result);
    step(0.5);
  }
}
TEST_F(Arenas, aDoubleTapLetsThePlayerFightByHand) {
  sendToArena<c2s::arena_match>(AtHome, ANY_OPPONENT);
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
  constexpr i64 lastField = 164;  // where the player has hunted before; for this level, the game itself would choose another field
  World(session()).enterMap(lastField);
  step(0.5);
  World(session()).enterMap(mainTown);
  step(0.5);
  sendToArena<c2s::arena_match>(AtHome, ANY_OPPONENT);
  step(3);
  winFight();
  ASSERT_TRUE(isOpen("SuperKingRaceSuc"));
  step(130);  // until both the result and the new segment have closed by themselves
  EXPECT_EQ(the<MainPlayData>().mapId, lastField);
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
TEST_F(Arenas, challengesComeBackOnceAClockThatWasAheadIsRight) {
  setTime(20270401'120000);
  arena::spendChallenge(session());
  playOn(*this, 20261224'120000);
  step(1);
  EXPECT_EQ(info().remain_challenge_times, SuperKingRaceConst::CAN_HAVE_TIMES_LIMIT);
}

TEST_F(Arenas, aRefusedMatchInTheKingContestSaysWhy) {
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
    calendar.openDay = sinceMerge + 2;  // so that weeks since the opening end on other days
    getServer().sendCalendar();
    step(0.3);
  };
  const auto noteSeason = SuperKingRaceController::checkNeedShowJJAward;  // runs after each fight; besides its answer, it notes the season
  const auto isNoticeShown = [] { return std::ranges::count(the<HudController>().tipIcons(), ChatViewTips::SuperKingRateTip) > 0; };
  onDay(7);
  noteSeason();
  info().drop_super_rank = 3;
  sendInfo();
  EXPECT_TRUE(isNoticeShown());
  onDay(8);
  EXPECT_FALSE(isNoticeShown());
}
/// Servers may send the list of kings before the player's own score.
TEST_F(Arenas, theWayToTheKingsOpensWithAScoreThatComesLate) {
  info().score = 0;
  sendInfo();
  the<ViewManager>().open("SuperKingRaceRank");
  step(0.3);
  const auto isGrey = [this] { return widget("SuperKingRaceRank", "itemList.0.gobtnlab").grey; };
  EXPECT_TRUE(isGrey());
  info().score = SuperKingRaceConst::ZZDT_SCROLE;
  sendInfo();
  EXPECT_FALSE(isGrey());
}
TEST_F(Arenas, beatingAKingWinsTheirPlace) {
  info().score = SuperKingRaceConst::ZZDT_SCROLE;
  sendInfo();
  the<ViewManager>().open("SuperKingRaceView");
  click("SuperKingRaceView", "btnSupreme");
  step(0.5);
  askArena(Across);  // as if the player had looked at the arena across servers: the fight must still be one of the king contest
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
TEST_F(Arenas, aRobotWearsWhatItsTableSays) {
  constexpr i64 robot = 4;
  challengeAKing(robot);
  const auto rivals = the<SceneController>().getAllMirrorVo();
  ASSERT_EQ(rivals.size(), 1u);
  EXPECT_EQ((List{rivals[0]->getLook(LOOK_WEAPON), rivals[0]->getLook(LOOK_BODY)}), (List{1011210, 1021210}));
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
  const auto kingsByRank = [this] {
    send<c2s::query_arena_info>(i64(ARENA_SUPREME));
    step(0.1);
    return the<SuperKingRaceController>().get_arena_rank_info();
  };
  sendToArena<c2s::arena_match>(AtHome, secondKing);
  step(3);
  winFight();
  const i64 player = the<MainPlayData>().playerId;
  const i64 third = kingsByRank().at(3).id;  // the player is second now

  getServer().calendar.set(20261223'150000);  // by now a challenger has beaten the player
  step(0.5);
  const auto fights = the<SuperKingRaceController>().get_arena_challenge_record();
  EXPECT_EQ(fights.size(), 2u) << "a revenge names its row in this list, so the client must know the new fight";
  const auto kings = kingsByRank();
  const i64 challenger = kings.at(2).id;
  EXPECT_EQ(kings.at(3).id, player);
  EXPECT_EQ(kings.at(4).id, third);

  send<c2s::leave_map>();
  send<c2s::arena_revenge>(1);
  step(3);
  winFight();
  EXPECT_EQ(kingsByRank().at(2).id, player) << "the player has the place back";
  EXPECT_EQ(kingsByRank().at(3).id, challenger);
}
TEST_F(Arenas, noMatchBeginsOrCostsDuringAnotherFight) {
  constexpr i64 map = 414, boss = 3810200;
  ASSERT_TRUE(fightBoss(session(), map, boss));
  const i64 challenges = info().remain_challenge_times;
  for (const bool arena : {AtHome, Across}) {
    sendToArena<c2s::arena_match>(arena, ANY_OPPONENT);
    send<c2s::arene_start_battle>();
    step(0.2);
    EXPECT_FALSE(isOpen("SuperKingPPView") || isOpen("WZZFPPView")) << "an opponent appears, but the fight can't begin";
    EXPECT_EQ(tips(), Tips{"当前场景无法直接跳转场景，请先退出"});
  }
  EXPECT_EQ(World(session()).getMap(), map);
  EXPECT_EQ(info().remain_challenge_times, challenges);
}
/// Players who use all free challenges of each day can become king within a season.
TEST_F(Arenas, dailyFightsMakeAKingWithinASeason) {
  const auto isKing = [] { return the<SuperKingRaceController>().getMyRank() > 0; };
  const auto spendChallengesOn = [&](i64 opponent) {
    while (contest().getReleaseTiaoZhanTimes() > 0 && !isKing()) {
      send<c2s::arena_match>(opponent);
      send<c2s::arene_start_battle>();
      send<c2s::arena_skip_battle>();
      send<c2s::leave_map>();
      step(0.1);
    }
  };
  askArena(AtHome);
  for (i64 day = 1; day <= 7 && contest().getMyScroe() < SuperKingRaceConst::ZZDT_SCROLE; ++day) {
    getServer().calendar.openDay = day;
    getServer().calendar.ahead += Time::day;
    getServer().sendCalendar();
    step(0.2);
    spendChallengesOn(ANY_OPPONENT);
  }
  EXPECT_GE(contest().getMyScroe(), SuperKingRaceConst::ZZDT_SCROLE);
  getServer().calendar.ahead += 9 * Time::hour;  // a used challenge comes back each hour
  step(0.2);
  spendChallengesOn(secondKing);  // a victory gives the player that king's place
  const i64 rank = the<SuperKingRaceController>().getMyRank();
  ASSERT_GT(rank, 0);
  the<ViewManager>().open("SuperKingRaceRank");
  step(0.2);
  EXPECT_EQ(text("SuperKingRaceRank", ::text("itemList.%s.name", rank - 1)), the<MainPlayData>().playerName.raw());
}
/// Until the list of kings has come, a press on a statue must not start a fight against somebody else.
TEST_F(Arenas, aStatueAlwaysLeadsToItsKing) {
  info().score = SuperKingRaceConst::ZZDT_SCROLE;
  sendInfo();
  send<c2s::enter_supreme_map>();
  step(0.5);
  const auto expectMatchWithSecondKing = [this] {
    ASSERT_EQ(the<MainPlayData>().mapId, SuperKingRaceConst::SUPREME_MAP);
    sent<c2s::arena_match>();  // forgets the earlier ones
    dispatch(Event::NPCClicked{statueOfSecondKing});
    const auto asked = sent<c2s::arena_match>();
    ASSERT_EQ(asked.size(), 1u);
    EXPECT_EQ(asked[0].role_id, secondKing);
    step(0.3);
    the<ViewManager>().close("SuperKingPPView");
  };
  line().cut();
  step(10);  // until the client is connected again
  expectMatchWithSecondKing();
  restart();
  login(Warrior, 300);
  expectMatchWithSecondKing();

  the<SuperKingRaceController>().userInfoReset();
  dispatch(Event::NPCClicked{statueOfSecondKing});  // before the list of kings has come
  EXPECT_TRUE(sent<c2s::arena_match>().empty());
}
TEST_F(Arenas, aFightGoesOnWithoutAConnection) {
  sendToArena<c2s::arena_match>(AtHome, ANY_OPPONENT);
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
TEST_F(Arenas, closingALateResultKeepsThePlayerOnTheMap) {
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
  sendToArena<c2s::arena_match>(AtHome, ANY_OPPONENT);
  step(3);
  constexpr i64 unknownStatus = 99999;  // only newer clients can show it
  server(s2c::actor_status{the<MainPlayData>().playerId, unknownStatus, true});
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
  getServer().calendar.set(20261223'150000);  // by now a stronger player has challenged and beaten the player
  step(0.5);
  ASSERT_EQ(contest().getMyScroe(), 90);
  EXPECT_GT(session().character.part<s2c::king_challenge_record>().combats[0], myself().character(OfPlayer).fight);
  const auto openRecord = [this] {
    the<ViewManager>().open("SuperKingRaceRecord");
    step(0.2);
  };
  openRecord();
  ASSERT_TRUE(widget("SuperKingRaceRecord", "itemList.0.btn_fc").visible);

  const auto takeRevengeWith = [this](i64 challengesLeft) {
    info().remain_challenge_times = challengesLeft;
    sendInfo();
    click("SuperKingRaceRecord", "itemList.0.btn_fc");
  };
  takeRevengeWith(0);
  EXPECT_EQ(tips(), Tips{"挑战次数不足"});
  EXPECT_TRUE(isOpen("SuperKingRaceRecord"));
  takeRevengeWith(1);
  EXPECT_TRUE(isAnswerAwaited());
  step(3);
  winFight();
  ASSERT_TRUE(isOpen("SuperKingRaceSuc"));
  EXPECT_FALSE(widget("SuperKingRaceSuc", "awardBG").visible);
  click("SuperKingRaceSuc", "btnSure");
  step(0.3);

  openRecord();  // the victory now comes first, and the defeat second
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
  constexpr i64 firstOfSilver = 4;  // the segment 白银1阶, which a score of 400 has reached
  EXPECT_TRUE(contest().isgetDWAward(firstOfSilver)) << "a prize that wasn't taken should come by itself";
}
TEST_F(Arenas, kingsArePaidForTheirPlaceAtTheEndOfTheSeason) {
  getServer().calendar.openDay = 7;
  getServer().sendCalendar();
  challengeAKing();
  winFight();
  ASSERT_EQ(the<SuperKingRaceController>().getMyRank(), 2);
  const i64 before = myself().owned(points);
  getServer().calendar.openDay = 8;
  getServer().sendCalendar();
  step(0.3);
  EXPECT_EQ(myself().owned(points), before + 10'000);
}
TEST_F(Arenas, theFirstVictoryAndTheFifthFightOfADayArePaidOnce) {
  const auto pointsAfterEach = [this](std::initializer_list<bool> fights) {
    List owned;
    for (bool won : fights) {
      arena::endAtHome(session(), {.opponent = arena::opponentAt(30)}, won);
      step(0.1);
      owned.push_back(myself().owned(points));
    }
    return owned;
  };
  EXPECT_EQ(pointsAfterEach({false, true, true, false, true, true}), (List{0, 5000, 5000, 5000, 10'000, 10'000}));
  arena::endAtHome(session(), {.opponent = arena::opponentAt(30), .battle = SuperKingRaceConst::REVENGE}, true);
  getServer().calendar.openDay += 1;
  setTime(20261224'000001);
  EXPECT_EQ(pointsAfterEach({true, true}), (List{15'000, 15'000}));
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
TEST_F(Arenas, aMergeEndsTheSeasonEvenIfTheNextOneHasTheSameNumber) {
  constexpr i64 day = 8;  // on this day, season 2 begins, whether days count from the opening or from a merge
  auto& calendar = getServer().calendar;
  calendar.openDay = day;
  getServer().sendCalendar();
  info().score = 400;
  calendar.mergeCount = 1;
  calendar.mergeDay = day;
  getServer().sendCalendar();
  step(0.3);
  EXPECT_EQ(contest().getMyScroe(), 0);
}

TEST_F(Arenas, challengesCostMoreWithEachPurchaseOfADay) {
  info().has_buy_times = 2;
  sendInfo();
  EXPECT_EQ(contest().getAllPrice(3), 30 + 30 + 40);
  getServer().calendar.ahead += Time::day;
  getServer().sendCalendar();
  step(0.2);
  EXPECT_EQ(contest().getHasBuyTimes(), 0);
}
TEST_F(Arenas, thePurchaseOfChallengesWaitsForTheServer) {
  info().remain_challenge_times = 4;
  info().has_buy_times = 2;
  sendInfo();
  askArena(AtHome);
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
  EXPECT_EQ(before - myself().owned(Diamond), 30 + 30 + 40);
  EXPECT_EQ(contest().getReleaseTiaoZhanTimes(), 7);
}

TEST_F(Arenas, aMatchAcrossServersBringsThePrizeOfItsSegment) {
  the<ViewManager>().open("kuaFuJJBaseView");
  step(0.2);
  click("WZZFView", "tiaozhanBtn");
  step(3);  // until the fight has begun
  ASSERT_TRUE(WZZFController::isWZZFMap());
  winFight();
  ASSERT_TRUE(isOpen("WZZFSucView"));
  click("WZZFSucView", "btnSure");
  step(0.5);
  EXPECT_EQ(the<MainPlayData>().mapId, mainTown);
  EXPECT_EQ(across().getTiaoZhanTimes(), 1);
  EXPECT_EQ(across()[ARENA_WINS], 1);
  EXPECT_TRUE(isOpen("WZZFJJView")) << "the victory has brought the player to the bronze segment";
  the<ViewManager>().close("WZZFJJView");

  click("WZZFView", "dailyAward");
  EXPECT_TRUE(isAnswerAwaited()) << "the press should request the day's prize";

  click("WZZFView", "btnRankAward");  // opens the list of prizes for segments
  click("WZZFDWAwardView", "getBtn");
  step(0.3);
  EXPECT_EQ(across().getHasGetAwardMaxStage(), 1);
  EXPECT_TRUE(across().isgetDWAward(1));
  EXPECT_FALSE(contest().isgetDWAward(1));  // the king contest has prizes of its own for segments
}
TEST_F(Arenas, yesterdaysSegmentIsNotCelebratedAgain) {
  constexpr i64 score = 772;
  setArenaNumbers({{ARENA_SCORE, score}, {ARENA_FOUGHT, 3}});
  playOn(*this, 20261224120000);  // logs in again on the next day
  step(0.5);
  EXPECT_EQ(across().getMyScroe(), score);
  EXPECT_FALSE(the<WZZFController>().checkNeedShowJJ());

  // The computer sleeps, and the game goes on in the morning.
  getServer().calendar.ahead += Time::day;
  line().cut();
  step(6);  // until the client is connected again
  EXPECT_EQ(across().getMyScroe(), score);
  EXPECT_FALSE(the<WZZFController>().checkNeedShowJJ());
}
/// The points come while the connection is cut, since the server fights on.
TEST_F(Arenas, aRiseDuringALostConnectionIsCelebrated) {
  constexpr i64 bronze = 20;  // points for the first segment
  line().cut();
  getServer().character.part<Modules>().player[MODULE_TYPE_ARENA].set(ARENA_SCORE, bronze);
  step(6);  // until the client is connected again
  EXPECT_EQ(across().getMyScroe(), bronze);
  EXPECT_TRUE(the<WZZFController>().checkNeedShowJJ());
}
TEST_F(Arenas, noWindowCoversAFight) {
  openAt("ChallengelBaseView", List{4});  // the page of the king contest
  openAndClose("SuperKingRaceRank");      // after a popup, the next window doesn't close the page, but covers it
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
/// Both arenas share their requests, which go to the arena at which the player has looked last. Players who come back from a look at the
/// other arena must still buy and fight in the one that they see.
TEST_F(Arenas, buttonsActInTheArenaThatIsShown) {
  struct Place {
    const char *window, *page, *ranks, *purchase;
    i64 tab;
    bool isAcross;
  };
  const Place arenas[] = {{"ChallengelBaseView", "SuperKingRaceView", "SuperKingRaceRank", "SuperKingRaceBuyView", 3, false},
                          {"kuaFuJJBaseView", "WZZFView", "WZZFRank", "WZZFBuyView", 0, true}};
  Belongings(session()).give(Diamond, 1000);
  info().remain_challenge_times = 5;
  sendInfo();
  for (auto& own : arenas) {
    SCOPED_TRACE(own.page);
    const auto& other = arenas[own.isAcross ? 0 : 1];
    openAt(own.window, List{own.tab + 1});
    openAndClose(own.ranks);  // after a popup, the next window doesn't close this one, but covers it
    openAt(other.window, List{other.tab + 1});
    step(0.2);
    the<ViewManager>().close(other.window);
    ASSERT_TRUE(isOpen(own.page));

    const i64 boughtAtHome = contest().getHasBuyTimes();
    const i64 boughtAcross = across().getHasBuyTimes();
    click(own.page, "addBtn");
    click(own.purchase, "s_btn_buy");
    step(0.3);
    EXPECT_EQ(contest().getHasBuyTimes() - boughtAtHome, own.isAcross ? 0 : 1);
    EXPECT_EQ(across().getHasBuyTimes() - boughtAcross, own.isAcross ? 1 : 0);

    click(own.page, "tiaozhanBtn");  // begins a fight
    step(0.2);
    askArena(!own.isAcross);  // the client may request data of the other arena between the match and its fight
    step(3);
    EXPECT_EQ(WZZFController::isWZZFMap(), own.isAcross);
    EXPECT_EQ(SuperKingRaceController::isSuperKingMap(), !own.isAcross);

    World(session()).leave();
    step(3);
    for (auto* view : {"SuperKingRaceSuc", "WZZFSucView", own.window, other.window}) the<ViewManager>().close(view);
    step(0.5);
  }
}
TEST_F(Arenas, paidChallengesOutliveTheDay) {
  struct Case {
    i64 fought, bought, left;
  };
  // the ten free challenges of a day are used first: only those beyond them use up paid ones
  for (auto& c : {Case{7, 5, 5}, Case{12, 5, 3}, Case{15, 5, 0}}) {
    setArenaNumbers({{ARENA_FOUGHT, c.fought}, {ARENA_BOUGHT, c.bought}});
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
  setArenaNumbers({{ARENA_SCORE, 100}});
  sendToArena<c2s::arena_match>(Across, ANY_OPPONENT);
  step(3);
  loseFight();
  EXPECT_LT(across().getMyScroe(), 100);
  EXPECT_FALSE(isOpen("DeadView"));
  ASSERT_TRUE(isOpen("WZZFSucView"));
  click("WZZFSucView", "btn2");
  step(0.5);
  EXPECT_FALSE(World(session()).isBeaten());
}
TEST_F(Arenas, losersCanGoStraightToWaysToGrow) {
  for (const bool where : {AtHome, Across}) {
    World(session()).enterMap(mainTown);
    step(0.5);
    sendToArena<c2s::arena_match>(where, ANY_OPPONENT);
    step(3);
    loseFight();
    click(where == Across ? "WZZFSucView" : "SuperKingRaceSuc", "btn1");
    step(1);
    EXPECT_EQ(the<MainPlayData>().mapId, mainTown);
    EXPECT_TRUE(isOpen("GetStrongerView"));
    for (auto arena : {"SuperKingRaceView", "WZZFView"}) EXPECT_FALSE(isOpen(arena));
    the<ViewManager>().closeOtherView();
  }
}
/// A defeat may lead back to a lower segment before the player has claimed the prize of the lost one. The server then gives that prize by
/// itself.
TEST_F(Arenas, aDefeatTakesNoEarnedPrize) {
  constexpr i64 bronze = 1, silver = 2, gold = 3;
  const auto hasPrizeOf = [](i64 segment) { return across().isgetDWAward(segment); };
  setArenaNumbers({{ARENA_SCORE, 171}});  // silver begins at 170
  askArena(Across);
  ASSERT_TRUE(across().checkCanGet(silver));
  loseMatchAndLeave();
  EXPECT_LT(across().getMyDWData().big_stage, silver);
  EXPECT_TRUE(hasPrizeOf(silver));
  EXPECT_TRUE(across().checkCanGet(bronze));  // the player is still in that segment, and can claim its prize
  EXPECT_FALSE(hasPrizeOf(gold));
}
TEST_F(Arenas, aDefeatInTheKingContestTakesNoEarnedPrize) {
  constexpr i64 secondSegment = 2;
  info().score = 140;  // the second segment begins here
  sendInfo();
  askArena(AtHome);
  ASSERT_TRUE(contest().checkCanGet(secondSegment));
  loseMatchAndLeave();
  EXPECT_TRUE(contest().isgetDWAward(secondSegment)) << "the server should give the prize by itself before the segment is lost";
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
  setArenaNumbers({{ARENA_FOUGHT, 10}});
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
    constexpr i64 topPage = 0;
    arena.askForPage(topPage);
    step(0.2);
    const auto& all = arena.get_WZZF_rank_info();
    return all.empty() ? 0 : all.at(1).score;
  };
  const i64 midweek = scoreOfLeaderAt(20261223'120000);
  const i64 atTheEnd = scoreOfLeaderAt(20261227'215900);
  EXPECT_LT(midweek, atTheEnd);
  const i64 scoreOfSecond = atTheEnd - 10;
  setArenaNumbers({{ARENA_SCORE, scoreOfSecond}});
  tips();  // forgets the earlier ones
  EXPECT_EQ(scoreOfLeaderAt(20261228'100100), 0);
  EXPECT_TRUE(std::ranges::count(tips(), "跨服竞技赛季已结束，您位列第2名，奖励已发放"));
}
TEST_F(Arenas, ranksAreLoadedPageByPage) {
  setTime(20261227'215900);  // at the season's end all scores are highest
  setArenaNumbers({{ARENA_SCORE, 1490}});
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
}
TEST_F(Arenas, aLowScoreHasNoRank) {
  const auto rankWith = [this](i64 score) {
    setArenaNumbers({{ARENA_SCORE, score}});
    send<c2s::query_arena_rank_info>(1);
    step(0.2);
    return the<WZZFController>().getMyRank();
  };
  EXPECT_GT(rankWith(1490), 0);
  EXPECT_EQ(rankWith(50), 0);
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
  click("WZZFProveView", "itemlist.4.btn");  // the seventh prize: the list has scrolled until it is the last of the five in sight
  step(0.2);
  EXPECT_FALSE(across().checkWzzzRed());
}

namespace {
/// The pass of the arena across servers. Each of the first four merges may change its price, and what it gives.
struct KingPasses : Arenas {
  static constexpr i64 merges = 4;
  static constexpr std::string_view window = "WZZFProveLockView";
  KingPasses() { setModule(session(), MODULE_TYPE_WZZZ, KING_PASS_FIGHTS, 3); }
  i64 countMerges() { return getServer().calendar.mergeCount; }
  void merge() {
    getServer().calendar.mergeDay = 1;
    ++getServer().calendar.mergeCount;
    getServer().sendCalendar();
    step(0.2);
  }
  std::string price() {
    the<ViewManager>().open(window);
    const std::string shown = text(window, "btnBuy");
    the<ViewManager>().close(window);
    return shown;
  }
  static i64 diamondsInPass() {
    i64 diamonds = 0;
    for (auto& row : across().getWZZZAwardData())
      if (row.lock_award_types.front() == Diamond) diamonds += row.lock_award_nums.front();
    return diamonds;
  }
};
}  // namespace
TEST_F(KingPasses, aDearerPassGivesMore) {
  while (countMerges() < merges) {
    const std::string priceBefore = price();
    const i64 diamondsBefore = diamondsInPass();
    merge();
    const bool isDearer = price() != priceBefore;
    const bool givesMore = diamondsInPass() > diamondsBefore;
    EXPECT_EQ(isDearer, givesMore) << "after " << countMerges() << " merges";
  }
  the<ViewManager>().open(window);
  click(window, "btnBuy");
  step(0.5);
  EXPECT_TRUE(across().isactiveWZZM());
}
TEST_F(KingPasses, anOpenWindowShowsThePriceAfterAMerge) {
  while (countMerges() < merges) {
    the<ViewManager>().open(window);
    merge();
    const std::string shown = text(window, "btnBuy");
    the<ViewManager>().close(window);
    EXPECT_EQ(shown, price()) << "the player would pay another price than the one shown";
  }
}
/// What the pass gives depends on how often the server had been merged when the player bought it. Until then, it follows each merge. An old
/// account may still have an earlier number of merges for a pass that was never bought.
TEST_F(Arenas, anOldAccountIsOfferedThePassOfToday) {
  const auto mergesOfPass = [this] { return moduleValue(session(), MODULE_TYPE_WZZZ, KING_PASS_MERGES); };
  setModule(session(), MODULE_TYPE_WZZZ, KING_PASS_MERGES, 1);
  setModule(session(), MODULE_TYPE_WZZZ, KING_PASS_UNLOCKED, true);
  playOn(*this, 20261223130000);  // logs in again
  EXPECT_EQ(mergesOfPass(), 1) << "a pass that was bought keeps its list of prizes";

  setModule(session(), MODULE_TYPE_WZZZ, KING_PASS_UNLOCKED, false);
  playOn(*this, 20261223130000);
  EXPECT_EQ(mergesOfPass(), getServer().calendar.mergeCount);
}
