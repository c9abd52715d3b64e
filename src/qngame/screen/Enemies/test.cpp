/*
 * Plays short scenes and checks whom each PK mode lets the player attack, when the warning and the
 * list of enemies come and go, and how the list orders and holds its rows. The fixture logs in and
 * leaves one robber in sight, so a test knows exactly who is there. Most tests hand the client
 * messages through server(), let game time pass with step(), then read widgets, tips and
 * controllers. Where earlier tips would spoil a comparison, dropTips() has to come first. The last
 * two tests feed in no messages of their own and leave the blows to the local server.
 */
#include "core/ui/gamescene.h"
#include "core/ui/view.h"
#include "localserver/combat.h"
#include "localserver/modules.h"
#include "localserver/world.h"
#include "localserver/worldstate.h"
#include "playing.h"
#include "qngame/screen/Enemies/PkController.h"
#include "qngame/screen/Enemies/PkList.h"
#include "qngame/screen/NoviceGuide/messages.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/Guides.h"
#include "qngame/world/AI/AIController.h"
#include "qngame/world/Kuafu/messages.h"
#include "qngame/world/NpcView/constData/NpcViewConst.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/TargetController.h"
#include "qngame/world/Scene/view/SeenMap.h"
#include "seen.h"

namespace {
constexpr i64 triplePay = STATUS_BUBBLE_BUFF + 3;  // a status
// A warrior of level 300 with nobody around but the robber. Other mirrors and players are sent
// away first, since they would show up in the lists and shift the rows that tests address by
// number.
struct Pk : Playing {
  static constexpr i64 robber = 901, stranger = 902, field = 105;
  Pk() {
    login(Warrior, 300);
    for (auto* actor : the<SceneController>().getAllMirrorVo()) server(s2c::role_disappear{actor->getId()});
    // The player's own character is among these actors and has to stay.
    for (auto* actor : the<SceneController>().getAllPlayersVoList())
      if (!actor->isMainPlayerType()) server(s2c::role_disappear{actor->getId()});
    // The robber is a mirror of a player: he belongs on the page of players, but is listed after
    // real ones.
    add(robber, ACTOR_MIRROR, ACTOR_PLAYER);
  }
  /// mirroredKind: for a mirror, whether it looks like a player or a hero.
  void add(i64 id, ActorKind kind, i64 mirroredKind = 0) {
    // With 50 of 100 points of life, a blow of 50 is enough to kill.
    server(s2c::actor_info{.role_id = id, .kind = kind, .name = "甲", .hp = 50, .max_hp = 100, .look = 11, .extra = mirroredKind});
  }
  // Takes one point of life whatever the type, so a test can vary the type alone. The values stand
  // for victim, attacker, damage, type and the life that is left.
  void beHitBy(i64 attacker, i64 type = DAMAGE_NORMAL) {
    const auto me = the<SceneController>().getMainPlayerVo();
    server(s2c::actor_hurt{me->getId(), attacker, 1, type, me->getHp() - 1});
  }
  // Changes the mode in the client's data directly, without asking the server for it.
  void setMode(PkMode mode) { the<MainPlayData>().update(ROLEATTRIB_PK_MODE, mode); }
  bool isListOpen() const { return the<PkController>().isShowPk(); }
};
}  // namespace

// Four people each differ from the player in one respect, so every mode shows by whom it spares
// which trait it looks at.
TEST_F(Pk, eachModeSparesThePlayersSide) {
  constexpr i64 outlaw = 11, guildMate = 12, foreigner = 13;
  auto person = [&](i64 id, s2c::actor_info info) {
    info.role_id = id;
    info.kind = ACTOR_PLAYER;
    info.hp = info.max_hp = 9;
    info.look = 11;
    server(info);
  };
  // The two lists go together by position: server 1 is in camp 101, server 2 in camp 102. The
  // player and the foreigner are therefore in different camps.
  server(s2c::kuafu_camps{.servers = {1, 2}, .camps = {101, 102}});
  the<MainPlayData>().server_id = 1;
  const i64 me = the<MainPlayData>().playerId;
  // Sent for the player's own id, to put the player into the same guild as the guild mate.
  person(me, {.guild_name = "同盟"});
  person(outlaw, {.statuses = {STATUS_REDNAME}});
  person(guildMate, {.guild_name = "同盟"});
  person(foreigner, {.server_id = 2});
  // Nobody here shares a team with the player, so the team mode spares no one.
  const std::pair<PkMode, List> attackable[] = {{PK_MODE_PEACE, {}},
                                                {PK_MODE_ALL, {robber, outlaw, guildMate, foreigner}},
                                                {PK_MODE_JUSTICE, {outlaw}},
                                                {PK_MODE_TEAM, {robber, outlaw, guildMate, foreigner}},
                                                {PK_MODE_GUILD, {robber, outlaw, foreigner}},
                                                {PK_MODE_CAMP, {foreigner}},
                                                {PK_MODE_SERVER, {foreigner}}};
  for (auto& [mode, expected] : attackable) {
    setMode(mode);
    // Starts with all four and strikes out those who are spared. What remains keeps this order, so
    // it can be compared with the expected list directly.
    List found{robber, outlaw, guildMate, foreigner};
    std::erase_if(found, [](i64 id) { return !the<TargetController>().checkIsTargetIdCanAttack(id); });
    EXPECT_EQ(found, expected) << mode;
  }
}
TEST_F(Pk, playersWithTriplePayAreMarked) {
  server(s2c::actor_info{.role_id = stranger, .kind = ACTOR_PLAYER, .hp = 9, .max_hp = 9, .look = 11, .statuses = {triplePay}});
  setMode(PK_MODE_ALL);
  open(Open::pkListView{PK_PAGE_PLAYER});
  const auto tagOf = [](i64 player) {
    // Nobody is chosen yet, so the rows follow getPlayerData() and a position in it is also the
    // row's number, counted from 0.
    const List list = the<PkController>().getPlayerData();
    // The global function formats a string; without the colons, the name would mean the fixture's
    // own, which reads a widget.
    return ::text("playerList.%s.lab_tag", std::ranges::find(list, player) - list.begin());
  };
  EXPECT_NE(text("pkListView", tagOf(stranger)).find("3倍"), std::string::npos);
  EXPECT_FALSE(widget("pkListView", tagOf(robber)).visible);
}
TEST_F(Pk, aHitWarnsOnceAndBringsTheListForward) {
  // A heal comes from the same actor by the same message, but isn't harm, so it must neither warn
  // nor open the list.
  beHitBy(robber, DAMAGE_HEAL);
  EXPECT_FALSE(isListOpen());
  // In the mode after login the player can't strike back, hence the tip about changing the mode
  // and the flashing button.
  beHitBy(robber);
  EXPECT_TRUE(isListOpen());
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"您正遭受攻击，切换PK模式可进行反击！"});
  EXPECT_TRUE(the<HudController>().pkBtnFlashes());
  EXPECT_FALSE(widget("pkListView", "tabs").visible);  // the list is empty, so it has no tabs
  setMode(PK_MODE_ALL);
  EXPECT_FALSE(the<HudController>().pkBtnFlashes());
}
TEST_F(Pk, aSecondWarningComesOnlyAfterAWhile) {
  beHitBy(robber);
  setMode(PK_MODE_ALL);  // the next warning needn't ask the player to change the mode
  dropTips(*this);
  // Comes before nextAttackTime, which the first blow has set 30 seconds ahead, so beAttackedBy()
  // returns before it warns.
  beHitBy(robber);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>());
  // The wait is 30 seconds because nobody has marked the warning as noticed. setAttackTimeSpace()
  // would make it 30 + 30 = 60.
  step(PkConst::TIP_SPACE);
  beHitBy(robber);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"您正受到其他玩家攻击"});
}
/// Each blow opens the page of players, unless the player has chosen the page of heroes.
TEST_F(Pk, aBlowDoesNotCloseThePageOfHeroes) {
  beHitBy(robber);
  setMode(PK_MODE_ALL);  // fills the list, which has no tabs while it is empty
  // The 3 is the value of PK_PAGE_HERO.
  click("pkListView", "selectBtn_3");
  // Too early for a second warning, but the list is still asked to open at PK_PAGE_PLAYER, which
  // is the request that must not change the page.
  beHitBy(robber);
  EXPECT_TRUE(widget("pkListView", "selectBtn_3.select").visible);
}
TEST_F(Pk, aClosedListStaysClosedForAWhile) {
  setMode(PK_MODE_ALL);
  beHitBy(robber);
  EXPECT_TRUE(isListOpen());
  the<ViewManager>().close("pkListView");
  // At 59 seconds the list must still stay closed. The attack itself is over after 30, but
  // calmDown() finds no open list then and leaves nextOpenTime alone.
  step(PkConst::TIP_OPEN_SPACE - 1);
  beHitBy(robber);
  EXPECT_FALSE(isListOpen());
  // Makes it 60.1 seconds: the time has to be past nextOpenTime, not just equal to it.
  step(1.1);
  beHitBy(robber);
  EXPECT_TRUE(isListOpen());
}
TEST_F(Pk, anEmptyPageNamesThePageOfTheAttacker) {
  setMode(PK_MODE_ALL);
  server(s2c::role_disappear{robber});
  // A mirror of a hero counts as a hero, so the page of players that the blow opens has nobody to
  // show.
  add(stranger, ACTOR_MIRROR, ACTOR_HERO);
  beHitBy(stranger);
  EXPECT_EQ(text("pkListView", "noTarget"), "对手在“英雄”页");
  server(s2c::role_disappear{stranger});
  EXPECT_EQ(text("pkListView", "noTarget"), "附近没有可攻击的对手");
}
TEST_F(Pk, theButtonStopsFlashingAfterTheAttack) {
  beHitBy(robber);
  step(25);
  beHitBy(robber);
  // 50 seconds after the first blow but 25 after the second. The warning still lasts because each
  // blow starts the 30 seconds anew.
  step(25);
  EXPECT_TRUE(isListOpen() && the<HudController>().pkBtnFlashes());
  step(6);  // the last blow is now half a minute ago
  EXPECT_FALSE(isListOpen() || the<HudController>().pkBtnFlashes());
  // The list opens at once, without the minute's wait that follows when the player closes it:
  // calmDown() sets nextOpenTime back to 0 after closing.
  beHitBy(robber);
  EXPECT_TRUE(isListOpen() && the<HudController>().pkBtnFlashes());
  goToTown();
  EXPECT_FALSE(isListOpen() || the<HudController>().pkBtnFlashes());  // the attacker is no longer in sight
}
TEST_F(Pk, theGuideChoosesAModeByItself) {
  // Clears the mark that the guide has been shown, since warn() opens it only if hasGuide() is
  // false.
  setModule(session(), MODULE_TYPE_GUIDE_TAG, NoviceConst::guide_pk, 0);
  step(0.1);
  beHitBy(robber);
  ASSERT_TRUE(the<ViewManager>().isOpened("pkGuide"));
  constexpr double untilItGoesOn = 5.1;  // if the player touches nothing
  step(untilItGoesOn);
  EXPECT_TRUE(the<ViewManager>().isOpened("HudPkModel"));
  step(untilItGoesOn);
  EXPECT_FALSE(the<ViewManager>().isOpened("pkGuide"));
  EXPECT_EQ(the<MainPlayData>().pkMode, PK_MODE_TEAM);
  the<ViewManager>().close("pkListView");
  // Waits 30 + 60 seconds, so that neither the pause between warnings nor the closed list can be
  // what keeps the guide away.
  step(PkConst::TIP_SPACE + PkConst::TIP_OPEN_SPACE);
  // Back to a mode without a chance to strike back. In the team mode the guide would stay away for
  // that reason alone, and the test would prove nothing.
  setMode(PK_MODE_PEACE);
  beHitBy(robber);
  EXPECT_FALSE(the<ViewManager>().isOpened("pkGuide"));  // the guide comes only once
}
TEST_F(Pk, chosenPlayersKeepTheirPlaces) {
  const std::map<i64, i64> fourthKeepsPlace2{{4, 2}};
  const std::map<i64, i64> firstKeepsPlace3{{1, 3}};
  // Actors 1, 2 and 3 fill the first three places. Then 4 goes in at its remembered place 2 and
  // pushes 2 and 3 down.
  EXPECT_EQ(orderPkActors({1, 2, 3, 4}, fourthKeepsPlace2), (List{1, 4, 2, 3}));
  EXPECT_EQ(orderPkActors({1, 2, 3}, firstKeepsPlace3), (List{1, 2, 3})) << "actor 1 is placed first, when there is no third place yet";
}
TEST_F(Pk, aPressOnARowAimsAtItsPlayer) {
  constexpr auto rowOfRobber = "playerList.1";  // the robber is a mirror, and those come after real players
  setMode(PK_MODE_ALL);
  add(stranger, ACTOR_PLAYER);
  open(Open::pkListView{PK_PAGE_PLAYER});
  click("pkListView", rowOfRobber);
  EXPECT_EQ(the<SceneController>().getMainPlayerTargetId(), robber);
  EXPECT_TRUE(widget("pkListView", rowOfRobber).child("sel").visible);
  server(s2c::role_disappear{robber});
  // Only the stranger's row is left.
  EXPECT_EQ(widget("pkListView", "playerList").children.size(), 1u) << "the row disappears with its player";
}
/// On the map of the passion points, the character must not stand idle after a fight against somebody from the list.
TEST_F(Pk, theHuntGoesOnOnceAChosenOpponentHasFallen) {
  World(session()).enterMap(NpcViewConst::passionMap);
  // gives the character the triple pay of this map: otherwise it would go for that first
  Combat(session()).setStatus(session().character.id, triplePay, 60);
  step(0.5);
  setMode(PK_MODE_ALL);
  auto& ai = the<AIController>();
  // The opponent is chosen by the row alone in the first round, and by the row and a touch on the
  // figure in the second. Both ways must lead back to the hunt.
  for (const bool alsoTouched : {false, true}) {
    add(stranger, ACTOR_MIRROR, ACTOR_PLAYER);
    ai.setAIState(AI_STATA_KILLLMONSTER);
    open(Open::pkListView{PK_PAGE_PLAYER});
    // Other people may be on this map, so the stranger's row has to be looked up.
    const List people = the<PkController>().getPlayerData();
    click("pkListView", ::text("playerList.%s", std::ranges::find(people, stranger) - people.begin()));
    const auto at = footOf(*the<SceneController>().getActorSo(stranger));
    if (alsoTouched)
      for (const auto phase : {Touch::Began, Touch::Ended}) dispatch(Event::TouchEvent{phase, at.x, at.y - 20});
    ASSERT_TRUE(ai.isKillTarget(stranger));
    // The player's own blow takes all 50 points that add() gives, so the chosen target dies by the
    // player's hand.
    server(s2c::actor_hurt{
        .role_id = stranger, .killer_id = the<MainPlayData>().playerId, .damage = 50, .damage_type = DAMAGE_NORMAL, .hp = 0});
    step(3);
    EXPECT_EQ(ai.getAIStata(), AI_STATA_KILLLMONSTER) << alsoTouched;
    // Clears the scene for the next round, which adds an actor with the same id.
    server(s2c::role_disappear{stranger});
  }
}
// While a finger is down, a newcomer must not move the rows, or the finger would end up on someone
// else. The new row appears after the release.
TEST_F(Pk, aRowStaysBelowTheFinger) {
  setMode(PK_MODE_ALL);
  open(Open::pkListView{PK_PAGE_PLAYER});
  add(stranger, ACTOR_MIRROR, ACTOR_PLAYER);
  step(1.5);
  Widget& list = widget("pkListView", "playerList");
  i64 next = stranger;
  // Runs with nobody chosen, then with the first row chosen, since a chosen player keeps a
  // remembered place and the order is worked out differently.
  for (const bool isAnyChosen : {false, true}) {
    if (isAnyChosen) click("pkListView", "playerList.0");
    step(1.5);
    const auto before = list.children.size();
    dropTips(*this);
    list.children.at(1)->touched({Touch::Began, 5, 5});
    step(3);
    // Would be inserted above the mirrors and so shift the row under the finger. The ids count up
    // from the stranger's, 903 and then 904.
    add(++next, ACTOR_PLAYER);  // real players come before mirrors
    step(0.5);
    EXPECT_EQ(list.children.size(), before) << isAnyChosen;
    EXPECT_TRUE(tipsSeen(*this).empty()) << "no target has gone away";
    list.children.at(1)->touched({Touch::Ended, 5, 5});
    // Gives the list time to catch up. It grows from 2 rows to 3 in the first round and from 3 to
    // 4 in the second.
    step(1.5);
    EXPECT_EQ(list.children.size(), before + 1) << isAnyChosen;
  }
}
TEST_F(Pk, aShrinkingListIsNotTakenForDragged) {
  constexpr i64 crowd = 12;
  setMode(PK_MODE_ALL);
  for (i64 i = 0; i < crowd; ++i) add(stranger + i, ACTOR_PLAYER);
  open(Open::pkListView{PK_PAGE_PLAYER});
  // Scrolls far down, so that the list has to move back by itself as its rows vanish.
  widget("pkListView", "playerList").scrollTo(1000);
  step(2);
  dropTips(*this);
  for (i64 i = 0; i < crowd; ++i) {
    server(s2c::role_disappear{stranger + i});
    // A pause after each departure lets the list shrink step by step instead of all at once.
    step(0.3);
  }
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>()) << "the tip that the opponent has left is only for players who drag the list";
}
/// While the character hunts, it turns to one monster after the other, and other players may strike it.
TEST_F(Pk, theListStaysWhereThePlayerHasScrolledIt) {
  // The crowd takes the ids 902 to 913, well clear of the monster's.
  constexpr i64 crowd = 12, monster = 990;
  setMode(PK_MODE_ALL);
  for (i64 i = 0; i < crowd; ++i) add(stranger + i, ACTOR_PLAYER);
  add(monster, ACTOR_MONSTER);
  open(Open::pkListView{PK_PAGE_PLAYER});
  const Widget& list = widget("pkListView", "playerList");
  widget("pkListView", "playerList").scrollTo(100);
  step(0.3);
  dropTips(*this);
  the<SceneController>().setMainPlayerTargetId(monster);
  step(0.3);
  // Asks the open list to open again at the page of players, which must not throw it back to the
  // top.
  beHitBy(robber);
  step(0.3);
  EXPECT_EQ(list.scrolling->offset, 100);
  // The blow brings a warning of its own, so this rules out a single tip rather than all of them.
  for (auto& tip : tipsSeen(*this)) EXPECT_NE(tip, "当前目标远离") << "the player has chosen nobody";
}
TEST_F(Pk, bossesOfTheSameKindAndLevelAreOneGroup) {
  auto& config = the<ConfigManager>();
  // Two rows with the same suoyin_id: the first names bosses of different levels, the second one
  // more boss that matches the last of the first row.
  config.replace("BossGroupData", "suoyin_id:i+\tmonster_level:i\tmonster_id:l\n101\t0\t1050200,1030007\n101\t0\t1030008\n");
  constexpr i64 mapOfTheseBosses = 104;
  constexpr i64 ofLevel26 = 1050200, ofLevel200 = 1030007, alsoOfLevel200 = 1030008;  // by MonsterTypeData
  // 1030008 joins the group of 1030007 although it comes from another row, and the groups stay in
  // the order in which their first boss appears.
  EXPECT_EQ(getPkBossGroups(mapOfTheseBosses), (std::vector<List>{{ofLevel26}, {ofLevel200, alsoOfLevel200}}));
}
TEST_F(Pk, theMostImportantBossesComeFirst) {
  constexpr i64 lower = 1050200, higher = 1060200;  // by their levels
  std::vector<PkBoss> rows{{.bossList = {higher}, .desc = "dead", .isKill = true},
                           {.bossList = {higher}, .desc = "alive, of a higher level"},
                           {.bossList = {lower}, .desc = "alive"},
                           {.bossList = {lower}, .desc = "dead, for the lord road", .isKill = true, .isWZZL = true},
                           {.bossList = {lower}, .desc = "dead, wanted", .isKill = true, .isTj = true}};
  // The ranks of the rows as listed are -1, 0, 0, 6 and 1. A wanted boss outranks living ones even
  // when dead, and between the two rows of rank 0 the lower level comes first.
  sortPkBosses(rows);
  std::vector<std::string> order;
  for (auto& row : rows) order.push_back(row.desc);
  EXPECT_EQ(order, (std::vector<std::string>{"dead, for the lord road", "dead, wanted", "alive", "alive, of a higher level", "dead"}));
}
TEST_F(Pk, robbersComeByThemselves) {
  World(session()).enterMap(field);
  // Waits up to an hour of game time, but stops at the first attack that opens the list.
  for (int seconds = 0; seconds < 3600 && !isListOpen(); ++seconds) step(1);
  EXPECT_TRUE(isListOpen());
  // Only update_fighting sets this, so the server must have sent that message as well as the blow.
  EXPECT_TRUE(the<PkController>().isPkIng());
}
/// Players in the mode that spares everybody but outlaws can only strike back if the attacker becomes an outlaw.
TEST_F(Pk, attackersBecomeOutlaws) {
  World(session()).enterMap(field);
  step(1);
  auto& state = session().character.temporary<WorldState>();
  // Looks at the server's side, where a first offence shows as the yellow name.
  const auto isOutlaw = [&](i64 id) { return Combat(session()).hasStatus(id, STATUS_YELLOWNAME); };
  const auto find = [&](ActorKind kind) { return std::ranges::find(state.beings, kind, [](auto& b) { return b.info.kind; }); };
  const auto attacker = find(ACTOR_MIRROR);
  const auto peaceful = find(ACTOR_PLAYER);
  // Both are dereferenced below, so the test has to stop here if either is absent.
  ASSERT_TRUE(attacker != state.beings.end() && peaceful != state.beings.end());
  const i64 me = state.me.info.role_id;
  const i64 attackerId = attacker->info.role_id;
  const auto strike = [&](Being& victim, i64 by) { Combat(session()).hurt(victim, by, 1, DAMAGE_NORMAL); };
  setMode(PK_MODE_JUSTICE);
  strike(state.me, attackerId);
  // Lets the messages reach the client. The attacker must already count as an outlaw there when
  // the blow is handled, because warn() picks its tip at that moment.
  step(0.1);
  // in this mode the player can strike back, so the tip advises no other
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"您正受到其他玩家攻击"});
  strike(*attacker, me);
  EXPECT_TRUE(isOutlaw(attackerId) && !isOutlaw(me)) << "players who only strike back don't become outlaws";
  // The same blow against someone who has done nothing: this time the player becomes the outlaw.
  strike(*peaceful, me);
  EXPECT_TRUE(isOutlaw(me));
}
