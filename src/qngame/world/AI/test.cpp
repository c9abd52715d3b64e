#include <random>
#include <set>

#include "core/ask/corequestions.h"
#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "core/ui/gamescene.h"
#include "give.h"
#include "heldline.h"
#include "later.h"
#include "localserver/belongings.h"
#include "localserver/bosses.h"
#include "localserver/world.h"
#include "platform/widget/screen.h"
#include "playing.h"
#include "qngame/dungeons/BossSystem/messages.h"
#include "qngame/dungeons/HeroTower/HeroTowerController.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/world/Fields.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/AI/AIController.h"
#include "qngame/world/AI/AIModel.h"
#include "qngame/world/AI/SkillChoice.h"
#include "qngame/world/Kuafu/messages.h"
#include "qngame/world/NpcView/messages.h"
#include "qngame/world/Scene/DropController.h"
#include "qngame/world/Scene/MapUtil.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/TargetController.h"
#include "qngame/world/Scene/view/SeenMap.h"
#include "qngame/world/Skill/SkillController.h"

constexpr i64 thisMap = 0;  // for walks on the map where the player is
/// Auto-battle hunts on these maps at once; in kingsCave also after the player has stood still for a while.
constexpr i64 trialGround = 419, kingsCave = 410;

/// The character alone on a map, with only the things that a test puts around it.
struct AutoBattle : Playing {
  static constexpr i64 me = 7;
  static constexpr i64 snake = 1010001, wolf = 1010002, lampKing = 1030009;  // kinds of monsters; the last one is a boss
  static constexpr bool hunts = true, byHand = false;                        // for choice(): how the player fights
  AIController& ai = the<AIController>();
  SceneController& scene = the<SceneController>();
  AutoBattle() {
    the<MainPlayData>().playerId = me;
    the<MainPlayData>().update(ROLEATTRIB_LEVEL, 100);
    ai.gameStartCallback();
    constexpr i64 village = 101;
    enter(village);
  }
  void enter(i64 map) {
    server(s2c::enter_map{map, map, 0});
    appear(me, ACTOR_PLAYER, 0, {30, 30});
  }
  void appear(i64 id, ActorKind kind, i64 config, MapCell at, List statuses = {}) {
    server(s2c::actor_info{.role_id = id,
                           .kind = kind,
                           .config_id = config,
                           .pos_x = at.x,
                           .pos_y = at.y,
                           .hp = 100,
                           .max_hp = 100,
                           .level = 1,
                           .look = 11,
                           .statuses = std::move(statuses)});
  }
  void layDrop(i64 id, MapCell at) { server(s2c::drop_info{id, GoldCoin, 1, at.x, at.y, 0, 0}); }
  void learn(i64 job, List skills, List switchedOff = {}) {
    the<MainPlayData>().job = job;
    server(s2c::skill_info{
        .hero = false, .magic_types = skills, .levels = List(skills.size(), 1), .exps = List(skills.size(), 0), .off = switchedOff});
  }
  i64 choice(i64 target, bool how = hunts) { return the<SkillChoice>().getSkillID(target, how); }
};

/// A step of the hunt may carry out the player's order first. The rest of that step must not stop the player in order to fight back.
TEST_F(AutoBattle, aHunterFollowsThePlayersOrder) {
  learn(Warrior, {MAGICWARRIOR_FAN, MAGICWARRIOR_LINE});
  for (int moment = 0; moment < 4; ++moment) {
    server(s2c::enter_map{mainTown, mainTown, 0});
    appear(me, ACTOR_PLAYER, 0, {57, 72});
    ai.setAIState(AI_STATA_ALL_MAP_HUNTER);
    step(1 + 0.05 * moment);
    appear(20, ACTOR_MONSTER, lampKing, {58, 72});
    server(s2c::actor_hurt{me, 20, 1, DAMAGE_NORMAL, 99});
    bool arrives = false;
    scene.addMainCommandFunc([&] { scene.orderTo(mainTown, {57, 78}, [&](bool) { arrives = true; }); });
    step(4);
    EXPECT_TRUE(arrives) << moment;
  }
}
TEST_F(AutoBattle, aBadlyHurtPlayerFightsBack) {
  constexpr i64 attacker = 8;
  appear(attacker, ACTOR_MONSTER, snake, {31, 30});
  constexpr i64 badly = 40, lightly = 60;  // the life that is left, of 100
  const auto strike = [&](i64 left) { server(s2c::actor_hurt{.role_id = me, .killer_id = attacker, .damage = 1, .hp = left}); };
  strike(badly);
  EXPECT_TRUE(ai.isNoAI()) << "the player may be about to act";
  step(4);
  strike(lightly);
  EXPECT_TRUE(ai.isNoAI()) << "there is no danger yet";
  strike(badly);
  EXPECT_EQ(ai.getAIStata(), AI_STATA_KILLLMONSTER);
}
/// The picture of the last map stays until the next one is drawn. Players would never see a boss that falls meanwhile.
TEST_F(AutoBattle, noBlowFallsBeforeTheMapIsSeen) {
  learn(Warrior, {MAGICWARRIOR_FAN});
  appear(20, ACTOR_MONSTER, snake, {31, 30});
  for (const auto& [state, data] : {std::pair{AI_STATA_KILLLMONSTER, AIData{}}, {AI_STATA_KILLLTARGET, AIData{.targetId = 20}}}) {
    ai.setAIState(AI_STATA_NONE);
    the<GameScene>().hold();
    ai.setAIState(state, data);
    std::ignore = sent<c2s::attack>();  // forgets the earlier ones
    step(1);
    EXPECT_TRUE(sent<c2s::attack>().empty()) << state;
    the<GameScene>().letGo();
    step(1);
    EXPECT_FALSE(sent<c2s::attack>().empty()) << state;
  }
}
/// In this cave, a hunt begins once the player has stood still for five seconds.
TEST_F(AutoBattle, theHuntWaitsUntilThePlayerHasGathered) {
  enter(kingsCave);
  ai.setAIState(AI_STATA_NONE);
  step(4);
  server(s2c::gathering{.interactive_id = 9, .ms = 3000});
  step(3);
  EXPECT_TRUE(ai.isNoAI());
  server(s2c::gathering{});  // the gathering is over
  step(6);
  EXPECT_EQ(ai.getAIStata(), AI_STATA_ALL_MAP_HUNTER);
}
TEST_F(AutoBattle, eachMapHasItsWayOfFighting) {
  struct Case {
    i64 map;
    AIStata atEntry, withoutTarget;  // withoutTarget: what follows once the single enemy is gone
  };
  // one map for each ai_type in MapData, from 0 to 4
  for (auto [map, atEntry, withoutTarget] : {Case{103, AI_STATA_NONE, AI_STATA_NONE},
                                             {trialGround, AI_STATA_ALL_MAP_HUNTER, AI_STATA_ALL_MAP_HUNTER},
                                             {521, AI_STATA_KILLLMONSTER, AI_STATA_KILLLMONSTER},
                                             {105, AI_STATA_NONE, AI_STATA_ALL_MAP_HUNTER},
                                             {kingsCave, AI_STATA_ALL_MAP_HUNTER, AI_STATA_ALL_MAP_HUNTER}}) {
    ai.setAIState(AI_STATA_NONE);
    enter(map);
    EXPECT_EQ(ai.getAIStata(), atEntry) << map;
    EXPECT_EQ(the<HudController>().battle().guaJi, atEntry != AI_STATA_NONE) << map;
    ai.setAIState(AI_STATA_KILLLTARGET, {.targetId = 99});
    step(0.1);
    EXPECT_EQ(ai.getAIStata(), withoutTarget) << map;
  }
}
/// On some maps, the hunt begins when the player has stood still for five seconds in all, before and after walks.
TEST_F(AutoBattle, standingStillStartsTheHuntOnSomeMaps) {
  constexpr double beforeTheWalk = 3, walk = 2, afterTheWalk = 2.5;  // seconds
  enter(kingsCave);
  ai.setAIState(AI_STATA_NONE);
  step(beforeTheWalk);
  scene.mainPlayerMoveToByGrid(thisMap, {30, 34});
  step(walk);
  EXPECT_EQ(ai.getAIStata(), AI_STATA_NONE) << "the walk doesn't count as standing still";
  step(afterTheWalk);
  EXPECT_EQ(ai.getAIStata(), AI_STATA_ALL_MAP_HUNTER);
}
TEST_F(AutoBattle, anErrorInAStepDoesNotEndAutoBattle) {
  // a broken table, which auto-battle reads to see whether a pet picks drops up
  the<ConfigManager>().replace("PetSkinLevelData", "type:i+\n1\n");
  enter(trialGround);
  layDrop(50, {32, 30});
  ai.setAIState(AI_STATA_KILLLMONSTER);
  step(1);
  EXPECT_FALSE(errors().empty());
  errors().clear();

  server(s2c::drop_disappear{50, 99});  // another player takes the drop
  appear(20, ACTOR_MONSTER, snake, {34, 30});
  step(1);
  const bool goesOn = !sent<c2s::attack>().empty() || !sent<c2s::move>().empty();
  EXPECT_TRUE(goesOn);
  errors().clear();
}

/// A sweep hits the three cells in front of the player. A thrust hits the target and the cell behind it. If both hit as many enemies, the
/// thrust is better.
TEST_F(AutoBattle, aWarriorChoosesTheBlowThatHitsMore) {
  constexpr i64 sweep = MAGICWARRIOR_FAN, thrust = MAGICWARRIOR_LINE;
  constexpr i64 target = 20, besideTarget = 21, behindTarget = 22, farAway = 23;
  learn(Warrior, {sweep, thrust});
  appear(target, ACTOR_MONSTER, snake, {31, 30});
  EXPECT_EQ(choice(target), thrust);
  appear(besideTarget, ACTOR_MONSTER, snake, {31, 31});
  EXPECT_EQ(choice(target), sweep);
  appear(behindTarget, ACTOR_MONSTER, snake, {32, 30});
  EXPECT_EQ(choice(target), thrust);

  server(s2c::role_disappear{behindTarget});
  appear(farAway, ACTOR_MONSTER, snake, {35, 30});
  EXPECT_EQ(choice(farAway), thrust);  // a sweep wouldn't reach this enemy

  learn(Warrior, {sweep, thrust}, {sweep, thrust});
  EXPECT_EQ(choice(target), thrust);  // the player has switched off both blows, but the character has to strike
}
TEST_F(AutoBattle, aWarriorPrefersStrongSkills) {
  learn(Warrior, {MAGICWARRIOR_FAN, MAGICWARRIOR_LINE, MAGICWARRIOR_ZHURI, MAGICWARRIOR_QLS});
  appear(20, ACTOR_MONSTER, snake, {31, 30});
  EXPECT_EQ(choice(20), MAGICWARRIOR_QLS);
  the<SkillController>().setCd(MAGICWARRIOR_QLS, 5);
  EXPECT_EQ(choice(20), MAGICWARRIOR_ZHURI);
  server(s2c::actor_status{me, STATUS_FIRESWORD, true});
  EXPECT_EQ(choice(20), MAGIC_NORMALATTACK);  // the fire makes a plain blow strong
}
TEST_F(AutoBattle, aMageShieldsBurnsAndStrikes) {
  constexpr i64 shield = MAGICMAGA_SKYDUN, fireWall = MAGICMAGA_FIRE_WALL, thunder = MAGICMAGA_THUNDER, iceStorm = MAGICMAGA_DYLG;
  constexpr i64 target = 20;
  learn(Mage, {thunder, fireWall, shield, iceStorm});
  appear(target, ACTOR_MONSTER, snake, {32, 30});
  EXPECT_EQ(choice(target), shield);

  server(s2c::actor_status{me, STATUS_DAMAGE_DEC, true});  // the shield protects the player now
  EXPECT_EQ(choice(target), fireWall);
  EXPECT_EQ(choice(target, byHand), thunder);  // the fire wall is only for hunts

  server(s2c::trap_info{1, 32, 30, true});  // the target stands in a fire wall now
  EXPECT_EQ(choice(target), thunder);
  for (i64 n = 0; n < 3; ++n) appear(30 + n, ACTOR_MONSTER, snake, {31, 29 + n});
  EXPECT_EQ(choice(target), iceStorm);  // worth casting among three monsters
}
TEST_F(AutoBattle, aTaoistPoisonsAndCallsMissingSummons) {
  constexpr i64 talisman = MAGICPRIST_HF, poison = MAGICPRIST_QDS, summonBeast = MAGICPRIST_ZHSS, summonPet = MAGA_YUELING;
  learn(Taoist, {talisman, poison, summonBeast, summonPet});
  appear(20, ACTOR_MONSTER, snake, {33, 30});
  EXPECT_EQ(choice(20), poison);
  server(s2c::actor_status{20, STATUS_POISON, true});
  EXPECT_EQ(choice(20), summonBeast);
  EXPECT_EQ(choice(20, byHand), talisman);
  constexpr i64 dog = 5;  // one of the beasts that summonBeast calls
  dispatch(Event::SummonChange{me, dog, true});
  dispatch(Event::SummonChange{99, SUMMON_TYPE2, true});  // the summon of another player
  EXPECT_EQ(choice(20), summonPet);
  the<HudController>().setSummonState(SUMMON_STATE_SLEEP);  // the player wants no summons
  EXPECT_EQ(choice(20), talisman);
}
TEST_F(AutoBattle, skillsWithASwitchAreCastByThemselves) {
  for (i64 n = 0; n < 3; ++n) appear(20 + n, ACTOR_MONSTER, snake, {31, 29 + n});
  server(s2c::actor_hurt{.role_id = me, .killer_id = 20, .damage = 1, .hp = 40});
  for (auto& row : table<SkillAutoReleaseData>().all()) {
    if (row.always) continue;  // cast whenever it is ready, without being chosen
    const i64 job = row.id;
    learn(job, {row.magic_type});
    EXPECT_EQ(choice(21), row.magic_type) << "should be chosen for a wounded player among three enemies, of job " << job;
  }
}
TEST_F(AutoBattle, theCombinedBlowNeedsThePlayersPermission) {
  the<MainPlayData>().job = Warrior;
  const i64 combined = getTheLegendSkillId();
  learn(Warrior, {MAGICWARRIOR_FAN, combined});
  appear(20, ACTOR_MONSTER, snake, {31, 30});
  the<MainHeroData>().is_fight = 1;
  the<MainPlayData>().anger = 99;
  EXPECT_NE(choice(20), combined);
  the<MainPlayData>().anger = 100;
  EXPECT_EQ(choice(20), combined);
  the<setController>().setSetValue(SET_TYPE_AUTO_LJ, 0);
  EXPECT_NE(choice(20), combined);
  std::ignore = sent<c2s::attack>();  // forgets the earlier ones
  the<ViewManager>().open("HudSkillView");
  widget("HudSkillView", "btnAttack").clicked();  // a touch strikes the combined blow, even if auto-battle may not
  widget("HudSkillView", "btnAttack").clicked();  // another touch, before the server has taken the anger
  step(0.8);
  const auto blows = sent<c2s::attack>();
  ASSERT_EQ(blows.size(), 2u);
  EXPECT_EQ(blows.front().magic_type, combined);
  EXPECT_EQ(blows.back().magic_type, MAGICWARRIOR_FAN);
}
TEST_F(AutoBattle, aPressedSkillComesNext) {
  learn(Warrior, {MAGICWARRIOR_FAN, MAGICWARRIOR_LINE, MAGICWARRIOR_CHARGE});
  appear(20, ACTOR_MONSTER, snake, {31, 30});
  the<SkillChoice>().setNextSkillId(MAGICWARRIOR_CHARGE);
  EXPECT_EQ(choice(20), MAGICWARRIOR_CHARGE);
  EXPECT_EQ(choice(20), MAGICWARRIOR_CHARGE);  // it stays the next one until it has been cast
  the<SkillController>().setCd(MAGICWARRIOR_CHARGE, 1);
  the<SkillChoice>().setNextSkillId(MAGICWARRIOR_CHARGE);
  EXPECT_EQ(choice(20), MAGICWARRIOR_LINE);
  step(1.2);
  EXPECT_EQ(choice(20), MAGICWARRIOR_CHARGE);
  the<SkillChoice>().setNextSkillId(MAGICWARRIOR_CHARGE);
  step(2.1);
  EXPECT_EQ(choice(20), MAGICWARRIOR_LINE);  // the press was too long ago
}
TEST_F(AutoBattle, aPressedSkillWaitsForAnEnemy) {
  learn(Warrior, {MAGICWARRIOR_FAN, MAGICWARRIOR_LINE, MAGICWARRIOR_CHARGE});
  server(s2c::short_cuts{{1}, {SKILL_BOX}, {MAGICWARRIOR_CHARGE}});
  the<ViewManager>().open("HudSkillView");
  ai.setAIState(AI_STATA_KILLLMONSTER);
  click("HudSkillView", "skills.0");
  step(4);
  appear(20, ACTOR_MONSTER, snake, {37, 30});  // a few steps away
  for (int i = 0; i < 100 && !scene.getMainPlayerSo()->isAttState(); ++i) step(0.05);
  const auto blows = sent<c2s::attack>();
  ASSERT_EQ(blows.size(), 1u);
  EXPECT_EQ(blows.front().magic_type, MAGICWARRIOR_CHARGE);
}

TEST_F(AutoBattle, dropsComeBeforeTheNextEnemy) {
  learn(Warrior, {MAGICWARRIOR_FAN, MAGICWARRIOR_LINE});
  appear(20, ACTOR_MONSTER, snake, {31, 30});
  layDrop(50, {30, 33});
  ai.setAIState(AI_STATA_KILLLMONSTER);
  step(0.5);
  EXPECT_TRUE(ai.isPicking());
  EXPECT_TRUE(sent<c2s::attack>().empty());
  step(1);
  EXPECT_FALSE(ai.isPicking());  // the character stands on the drop, and waits for the server
  server(s2c::drop_disappear{50, me});
  step(0.5);
  EXPECT_FALSE(sent<c2s::attack>().empty());

  layDrop(51, {30, 40});
  ai.setNeedPickState();  // drops come first, even though there is a target
  step(1);
  EXPECT_TRUE(ai.isPicking());
  server(s2c::drop_disappear{51, 99});  // another player was quicker
  step(0.05);
  EXPECT_FALSE(ai.isPicking());
}
TEST_F(AutoBattle, anAttackerIsStruckBeforeTheNextDropIsPickedUp) {
  constexpr i64 attacker = 20, firstDrop = 50, nextDrop = 51, damage = 5;
  learn(Warrior, {MAGICWARRIOR_FAN, MAGICWARRIOR_LINE});
  appear(attacker, ACTOR_MONSTER, snake, {31, 30});
  layDrop(firstDrop, {30, 35});
  layDrop(nextDrop, {30, 36});
  ai.setAIState(AI_STATA_KILLLMONSTER);
  step(0.1);
  EXPECT_TRUE(ai.isPicking());
  dispatch(Event::Hurt{me, attacker, damage});
  server(s2c::drop_disappear{firstDrop, me});
  step(3);
  EXPECT_FALSE(sent<c2s::attack>().empty());
}
TEST_F(AutoBattle, theCharacterWalksFromDropToDropWithoutAHalt) {
  const std::map<i64, MapCell> drops{{50, {30, 33}}, {51, {32, 35}}, {52, {35, 35}}};
  for (auto& [id, at] : drops) layDrop(id, at);
  ai.setAIState(AI_STATA_KILLLMONSTER);
  step(0.1);
  size_t taken = 0;
  for (int frame = 0; frame < 200 && taken < drops.size(); ++frame) {
    EXPECT_TRUE(scene.getMainPlayerIsMoving()) << frame;
    for (auto& [id, at] : drops)
      if (the<DropController>().getDropVoById(id) && scene.getMainPlayerVo()->getGridPos() == at) {
        server(s2c::drop_disappear{id, me});
        ++taken;
      }
    step(0.05);
  }
  EXPECT_EQ(taken, drops.size());
}
/// Loot comes by itself to players who stand beside it, and from a distance to players with a sponsorship. Nobody should walk on to the
/// place where it lay.
TEST_F(AutoBattle, nobodyWalksToADropThatIsGone) {
  layDrop(50, {30, 40});
  ai.setAIState(AI_STATA_GET_DROP);
  step(0.1);
  EXPECT_TRUE(scene.getMainPlayerIsMoving());
  server(s2c::drop_disappear{50, me});
  step(0.5);
  EXPECT_FALSE(scene.getMainPlayerIsMoving());
  EXPECT_LT(scene.getMainPlayerVo()->getGridPos().y, 34);
}
TEST_F(AutoBattle, aGathererAlsoPicksUpDrops) {
  constexpr i64 herbs = 100003, herb = 1010101;
  appear(40, ACTOR_INTERACTIVE, herb, {31, 30});
  layDrop(50, {30, 33});
  server(s2c::task_info{{herbs}, {TASKSTATE_ING}, {0}});
  ai.setAIState(AI_STATA_NONE);
  ai.setAIState(AI_STATA_TASK, {.task_id = herbs});
  step(0.5);
  EXPECT_TRUE(ai.isPicking());  // the character walks to the drop, although the herb is nearer
  server(s2c::task_info{{herbs}, {TASKSTATE_WANCHENG}, {3}});
  step(3);
  EXPECT_TRUE(ai.isNoAI());  // the character is on the way to hand the task in
}
TEST_F(AutoBattle, anyBossOfTheTaskWillDo) {
  constexpr i64 task = 100027, monk = 20, boss = 21;
  learn(Warrior, {MAGICWARRIOR_FAN});
  enter(104);
  appear(monk, ACTOR_MONSTER, 1040001, {31, 30});
  const i64 namesake = getTaskReqData(task).id + 3;  // has the same name and level as the boss that the task asks for
  appear(boss, ACTOR_MONSTER, namesake, {33, 30});
  server(s2c::task_info{{task}, {TASKSTATE_ING}, {0}});
  ai.setAIState(AI_STATA_NONE);
  ai.setAIState(AI_STATA_TASK, {.task_id = task});
  step(1);
  EXPECT_EQ(scene.getMainPlayerTargetId(), boss);
}
TEST_F(AutoBattle, dropsWithoutRoomInTheBagAreLeft) {
  learn(Warrior, {MAGICWARRIOR_FAN, MAGICWARRIOR_LINE});
  appear(20, ACTOR_MONSTER, snake, {31, 30});
  constexpr i64 drop = 50, item = 60012001;
  constexpr MapCell at{30, 33};
  server(s2c::drop_info{drop, item, 1, at.x, at.y, 0, 0});
  for (i64 cell = 1; cell < 1000 && !the<BagController>().pakageIsFull(); ++cell)
    give(*this, {.item_type = 60011101, .item_num = 1, .grid = cell, .package_type = PACKAGE_TYPE_NORMAL});
  ai.setAIState(AI_STATA_KILLLMONSTER);
  step(1);
  EXPECT_FALSE(sent<c2s::attack>().empty()) << "the player has gone to the drop instead of fighting";
}
TEST_F(AutoBattle, theNearestMonsterOfAnyKindComesNext) {
  learn(Warrior, {MAGICWARRIOR_FAN, MAGICWARRIOR_LINE});
  enter(trialGround);
  appear(20, ACTOR_MONSTER, snake, {31, 30});
  step(0.5);
  ASSERT_EQ(scene.getMainPlayerTargetId(), 20);
  appear(21, ACTOR_MONSTER, snake, {38, 30});
  appear(22, ACTOR_MONSTER, wolf, {32, 30});
  server(s2c::role_disappear{20});
  step(0.7);
  EXPECT_EQ(scene.getMainPlayerTargetId(), 22);
}
TEST_F(AutoBattle, unreachableMonstersAreLeftAlone) {
  constexpr i64 rocks = 394;
  learn(Warrior, {MAGICWARRIOR_FAN, MAGICWARRIOR_LINE});
  enter(rocks);
  appear(20, ACTOR_MONSTER, snake, {60, 30});  // this monster stands in the middle of a rock
  server(s2c::actor_move{me, 50, 30, 0});
  ai.setAIState(AI_STATA_KILLLMONSTER);
  step(5);
  appear(21, ACTOR_MONSTER, snake, {40, 30});
  step(10);
  const auto blows = sent<c2s::attack>();
  ASSERT_FALSE(blows.empty());
  EXPECT_EQ(blows.back().target_id, 21);
}
TEST_F(AutoBattle, onTheWayToABossOtherMonstersAreIgnored) {
  learn(Warrior, {MAGICWARRIOR_FAN, MAGICWARRIOR_LINE});
  ai.setAIState(AI_STATA_ALL_MAP_HUNTER);
  constexpr i64 toPlace = 1000, noNpc = 0, besideTheWay = 20;
  constexpr MapCell placeOfBoss{57, 82};
  scene.addLinkInfo({toPlace, 0, noNpc, mainTown, placeOfBoss.x, placeOfBoss.y});
  server(s2c::enter_map{mainTown, mainTown, 0});
  appear(me, ACTOR_PLAYER, 0, {57, 72});
  appear(besideTheWay, ACTOR_MONSTER, lampKing, {58, 74});
  step(1.5);
  EXPECT_TRUE(sent<c2s::attack>().empty());
  step(2);  // until the player has arrived
  EXPECT_EQ(ai.getAIStata(), AI_STATA_KILLLMONSTER);
}
TEST_F(AutoBattle, anotherMapClearsWhatAutoBattleKnows) {
  appear(20, ACTOR_MONSTER, lampKing, {31, 30});
  server(s2c::corpse_info{20, i64(the<GameData>().getCurServerTime()) + 30, false});
  server(s2c::trap_info{1, 32, 30, true});
  layDrop(50, {30, 40});
  ai.setAIState(AI_STATA_GET_DROP);
  step(0.5);
  EXPECT_TRUE(ai.isPicking());
  EXPECT_EQ(the<AIModel>().getBoss(), 20);
  EXPECT_NEAR(the<AIModel>().getDispearTime(20), 30, 2);
  constexpr i64 anotherMap = 102;
  enter(anotherMap);
  EXPECT_FALSE(ai.isPicking());
  EXPECT_EQ(the<AIModel>().getBoss(), 0);
  EXPECT_EQ(the<AIModel>().getDispearTime(20), 0);
  EXPECT_FALSE(the<AIModel>().havaTrap({32, 30}));
}

/// The loot of the last task's monsters must be picked up before the next task leads the player away.
TEST_F(AutoBattle, lootIsPickedUpWhenTheTaskIsHandedIn) {
  constexpr i64 snakes = 100002, herbs = 100003;
  server(s2c::task_info{{snakes}, {TASKSTATE_ING}, {0}});
  ai.setAIState(AI_STATA_TASK, {.task_id = snakes});
  layDrop(50, {32, 30});
  server(s2c::task_info{{herbs}, {TASKSTATE_ING}, {0}});
  step(0.1);
  EXPECT_TRUE(ai.isPicking());
  server(s2c::drop_disappear{50, me});
  step(2);
  EXPECT_TRUE(ai.isNoAI()) << "auto-battle was only on for the first task";
}

/// The character hunts alone in the local server's world.
struct HuntAlone : Playing {
  static constexpr i64 farAboveMonsters = 4000;  // a level at which the player fells them quickly
  static constexpr i64 nearTown = 105;
  static constexpr i64 ownBoss = 3810200;                             // a boss with a map of its own for each player
  static SceneController& scene() { return the<SceneController>(); }  // not kept, since a restart creates another one
  void goTo(i64 map) {
    World(session()).enterMap(map);
    step(0.2);
  }
  /// After a touch, it takes ten minutes until the player counts as absent again (`unattended`).
  static void touch() {
    the<Screen>().touchBegan(640, 20);
    the<Screen>().touchEnded(640, 20);
  }
  /// Counts the enemies that are killed while it exists.
  struct KillCounter : Owner {
    int kills = 0;
    KillCounter() { listen<&KillCounter::onKilled>(); }
    void onKilled(const Event::Killed& e) { kills += e.role_id != the<MainPlayData>().playerId; }
  };
  struct Hunt {
    int kills;
    double secondsIdle;  // the longest time that the character did nothing while there was an enemy
  };
  Hunt watch(double seconds) {
    KillCounter counter;  // counts by itself during the steps
    double idle = 0, longestIdle = 0;
    for (; seconds > 0; seconds -= 0.05) {
      step(0.05);
      const auto* me = scene().getMainPlayerSo();
      const bool rests = me && me->getStatesConsts() == States::Idle && the<TargetController>().getNearestMonster();
      idle = rests ? idle + 0.05 : 0;
      longestIdle = std::max(longestIdle, idle);
    }
    return {counter.kills, longestIdle};
  }
  /// `leave` brings the player from the field to a fight. Checks that auto-battle returns to the field by itself once all enemies are
  /// beaten.
  void expectReturn(i64 field, const std::function<void()>& leave) {
    leave();
    step(1);
    ASSERT_NE(the<MainPlayData>().mapId, field);
    the<AIController>().setAIState(AI_STATA_KILLLMONSTER);
    World(session()).beatFoes(deadly);
    step(90);
    EXPECT_EQ(the<MainPlayData>().mapId, field);
    EXPECT_GE(watch(60).kills, 4) << field;
  }
  /// Usually a minute; longer if a beast of a festival comes meanwhile.
  void waitUntilPlayerLeavesTown() {
    for (int seconds = 0; seconds < 300 && the<MainPlayData>().mapId == mainTown; ++seconds) step(1);
  }
};
TEST_F(HuntAlone, anAutomaticShieldHasItsWaitingTime) {
  login(Mage, 60);
  step(1.5);
  EXPECT_TRUE(the<SkillController>().getSkillInfo(MAGICMAGA_SKYDUN)->getIsCd());
}
TEST_F(HuntAlone, clearsMapsOfEveryKind) {
  for (const i64 job : {Warrior, Mage, Taoist}) {
    restart();
    login(job, farAboveMonsters);
    Belongings own(session());
    for (auto& [cell, item] : Package(own.packages().at(PACKAGE_TYPE_NORMAL))) own.remove(item, item.item_num);  // makes room for the loot
    constexpr i64 mountsCave = 401, wilds = 102;
    for (auto [map, enough] :
         {std::pair(nearTown, 8), {trialGround, 2}, {mountsCave, 4}, {kingsCave, 4}, {wilds, 8}}) {  // trialGround only has bosses
      goTo(map);
      if (the<AIController>().isNoAI()) the<AIController>().setAIState(AI_STATA_KILLLMONSTER);
      const auto [kills, secondsIdle] = watch(60);
      EXPECT_GE(kills, enough) << "job " << job << " on " << map;
      EXPECT_LE(secondsIdle, 5) << "job " << job << " on " << map;
    }
  }
}
/// On some maps, the way from one pack of monsters to the next is long. A hunter must still meet enemies most of the time.
TEST_F(HuntAlone, seldomWalksForLong) {
  struct Blows : Owner {
    double secondsWithoutBlow = 0;
    Blows() { listen<&Blows::onHurt>(); }
    void onHurt(const Event::Hurt& e) {
      if (e.attacker == the<MainPlayData>().playerId) secondsWithoutBlow = 0;
    }
  };
  constexpr i64 woods = 156;
  login(Warrior, 300);
  goTo(woods);
  the<AIController>().setAIState(AI_STATA_ALL_MAP_HUNTER);
  constexpr double patience = 6;
  double waits = 0;
  Blows blows;
  for (double seconds = 0; seconds < 180; seconds += 0.1) {
    step(0.1);
    blows.secondsWithoutBlow += 0.1;
    if (blows.secondsWithoutBlow > patience) waits += 0.1;
  }
  EXPECT_LT(waits, 32);
}
/// Whether somebody has been here before, and far away since then. `way` has their cell at each of the last seconds, the present one last.
static bool hasComeBack(const std::vector<MapCell>& way) {
  constexpr size_t lately = 40;       // seconds
  constexpr i64 far = 10, close = 4;  // cells
  bool wasFarAway = false;
  for (size_t ago = 1; ago < std::min(lately, way.size()); ++ago) {
    const i64 distance = cellsBetween(way.back(), way[way.size() - 1 - ago]);
    if (wasFarAway && distance <= close) return true;
    if (distance >= far) wasFarAway = true;
  }
  return false;
}
/// The hunter must go on from where a fight has ended. Packs that return behind it must not call it back.
TEST_F(HuntAlone, seldomTurnsBack) {
  constexpr i64 woods = 156;
  constexpr int seconds = 180, mostSecondsBack = 70;
  login(Warrior, 300);
  goTo(woods);
  the<AIController>().setAIState(AI_STATA_ALL_MAP_HUNTER);
  std::vector<MapCell> way;
  int secondsBack = 0;
  for (int n = 0; n < seconds; ++n) {
    step(1);
    way.push_back(scene().getMainPlayerVo()->getGridPos());
    if (hasComeBack(way)) ++secondsBack;
  }
  EXPECT_LT(secondsBack, mostSecondsBack);
}
/// If companions struck only the player's own target, they would mostly come too late.
TEST_F(HuntAlone, companionsStrikeAsLongAsAPackStands) {
  struct Blows : Owner {
    std::map<i64, int> of;
    Blows() { listen<&Blows::onHurt>(); }
    void onHurt(const Event::Hurt& e) { ++of[e.attacker]; }
  };
  constexpr i64 woods = 156;
  login(Taoist, 300);
  goTo(woods);
  the<AIController>().setAIState(AI_STATA_ALL_MAP_HUNTER);
  Blows blows;
  int beast = 0, hero = 0;
  for (int n = 0; n < 180; ++n) {
    step(1);
    for (auto& a : scene().getActors()) {
      int& newBlows = blows.of[a->getId()];
      if (a->isMainHero()) hero += newBlows;
      if (a->isMainSummon()) beast += newBlows;
      newBlows = 0;
    }
  }
  EXPECT_GE(beast, 15);  // if it struck only the player's own target, the beast would strike less than a dozen times
  EXPECT_GE(hero, 20);
}
TEST_F(HuntAlone, picksUpBossLootInShortWalks) {
  constexpr i64 boss = 7120200, bosses = 3;
  login(Warrior, 300);
  double seconds = 0;
  for (i64 n = 0; n < bosses; ++n) {
    World(session()).fight(mainTown, std::array{Foes{boss}});
    step(0.5);
    World(session()).beatFoes(deadly);
    step(0.1);
    const auto& drops = the<DropController>().getDrops();
    ASSERT_GE(drops.size(), 8u);
    the<AIController>().setAIState(AI_STATA_GET_DROP);
    for (double left = 20; left > 0 && !drops.empty(); left -= 0.1) {
      step(0.1);
      seconds += 0.1;
    }
    step(1);
  }
  EXPECT_LT(seconds, 15);
}
/// Even a hunter who kills quickly must come to all bosses and their guards.
TEST_F(HuntAlone, meetsAllBossesOfAMap) {
  constexpr i64 realm = 753;
  constexpr i64 enough = 10 * Time::minute;
  login(Mage, 200);
  goTo(realm);
  the<AIController>().setAIState(AI_STATA_ALL_MAP_HUNTER);
  std::set<i64> standing;
  for (auto& place : table<BossPosition>().group(realm)) standing.insert(place.monsterId);
  for (i64 seconds = 0; seconds < enough && !standing.empty(); ++seconds) {
    step(1);
    std::erase_if(standing, [this](i64 boss) { return !bossStands(session(), boss); });
  }
  EXPECT_EQ(standing, std::set<i64>());
}
/// The character must talk, kill and gather from the first task on, hand each task in, and begin the next in the same way as the guide
/// does.
TEST_F(HuntAlone, worksThroughTheTasks) {
  constexpr i64 trial = 100006;  // the sixth task
  login(Warrior, 2);
  const auto& tasks = the<taskController>();
  auto& ai = the<AIController>();
  for (double seconds = 0; seconds < 400 && tasks.getMainTaskId() < trial; seconds += 0.5) {
    if (ai.isNoAI() && !scene().getMainPlayerIsMoving()) ai.setAIState(AI_STATA_TASK, {.task_id = tasks.getMainTaskId()});
    step(0.5);
  }
  EXPECT_EQ(tasks.getMainTaskId(), trial);
}
TEST_F(HuntAlone, goesOnAfterADeath) {
  login(Warrior, farAboveMonsters);
  goTo(nearTown);
  the<AIController>().setAIState(AI_STATA_KILLLMONSTER);
  EXPECT_GE(watch(60).kills, 8);
  World(session()).hurtPlayer(1000000000);
  step(1);
  send<c2s::reborn>(i64(REVIVE_HERE));
  const auto [kills, secondsIdle] = watch(60);
  EXPECT_GE(kills, 8);
  EXPECT_LE(secondsIdle, 5);
}
/// What was to follow a walk must not happen if the player comes to another map instead.
TEST_F(HuntAlone, doesNotBeginAfterAnInterruptedWalk) {
  login(Warrior, farAboveMonsters);
  auto& ai = the<AIController>();
  goTo(nearTown);  // the entrance of this map is far from the goal of the walk
  ai.setAIState(AI_STATA_NONE);
  scene().mainPlayerMoveToByGrid(thisMap, {50, 50}, [&](bool) { ai.setAIState(AI_STATA_KILLLMONSTER); });
  step(1);
  goTo(mainTown);
  EXPECT_EQ(watch(30).kills, 0);
  EXPECT_TRUE(ai.isNoAI());
}
TEST_F(HuntAlone, beginsAtOnceInALandOfBosses) {
  login(Warrior, farAboveMonsters);
  goTo(mainTown);
  the<AIController>().setAIState(AI_STATA_NONE);
  constexpr i64 bossLand = 104;
  goTo(bossLand);
  step(0.5);
  EXPECT_FALSE(the<AIController>().isNoAI());
  EXPECT_GE(watch(30).kills, 4);
}
/// The hunt must end at whatever moment of a step the player chooses the way to an NPC.
TEST_F(HuntAlone, endsWhenThePlayerGoesToAnNpc) {
  constexpr i64 toTheClassMaster = 73;
  login(Warrior, 300);
  auto& ai = the<AIController>();
  for (int moment = 0; moment < 10; ++moment) {
    goTo(nearTown);
    ai.setAIState(AI_STATA_KILLLMONSTER);
    for (int frames = 0; frames < 200 && !scene().getMainPlayerIsMoving(); ++frames) step(0.05);
    step(0.05 * moment);
    scene().onActivityTeleport(toTheClassMaster);
    step(3);
    EXPECT_TRUE(ai.isNoAI()) << moment;
    EXPECT_TRUE(isOpen("NpcBossBaseView")) << moment;
    the<ViewManager>().close("NpcBossBaseView");
  }
}
/// After interruptions of every kind, at any moment and in every state, the character must fight as before.
TEST_F(HuntAlone, noInterruptionHasLastingEffects) {
  login(Taoist, farAboveMonsters);
  auto& ai = the<AIController>();
  std::mt19937 random(3);
  const auto pick = [&](auto& from) { return from[random() % std::size(from)]; };
  constexpr AIStata states[] = {AI_STATA_KILLLMONSTER, AI_STATA_KILLLTARGET,    AI_STATA_TASK,
                                AI_STATA_CAIJI,        AI_STATA_ALL_MAP_HUNTER, AI_STATA_GET_DROP};
  constexpr i64 maps[] = {101, nearTown, 401, kingsCave, trialGround};
  const std::function<void()> interruptions[] = {
      [&] {
        line().cut();
        const auto isBack = [&] { return !getServer().getSessions().empty() && getServer().getSessions()[0]->inGame; };
        for (double seconds = 0; seconds < 30 && !isBack(); seconds += 0.1) step(0.1);
      },
      [&] { goTo(pick(maps)); },
      [&] {
        World(session()).hurtPlayer(1000000000);
        step(0.5);
        send<c2s::reborn>(i64(REVIVE_HERE));
      },
      [&] { scene().mainPlayerMoveToByGrid(thisMap, {50, 50}); },
      [&] { ai.setAIState(AI_STATA_NONE); },
      [&] {
        ask(Ask::onBackLogin{});
        step(1);
        EXPECT_TRUE(ai.isNoAI());
        login(Taoist, farAboveMonsters);
      },
  };
  const int rounds = std::getenv("HUNT_ROUNDS") ? std::atoi(std::getenv("HUNT_ROUNDS")) : 120;
  for (int round = 0; round < rounds; ++round) {
    ai.setAIState(pick(states), {.targetId = the<TargetController>().getNearestMonster(), .task_id = 100002});
    step(double(random() % 60) / 10);
    pick(interruptions)();
    step(1);
  }
  step(10);
  goTo(nearTown);
  ai.setAIState(AI_STATA_NONE);
  ai.setAIState(AI_STATA_KILLLMONSTER);
  const auto [kills, secondsIdle] = watch(60);
  EXPECT_GE(kills, 8);
  EXPECT_LE(secondsIdle, 5);
}
/// In the town, the button for auto-battle offers to lead the player to a field.
TEST_F(HuntAlone, startingToFightInTheTownLeadsToAField) {
  constexpr i64 boss = 7120200;
  login(Warrior, 85);
  struct Case {
    AIStata before;
    int bosses;
  };
  const Case standsIdle{AI_STATA_NONE, 0};
  const Case waitsForEnemies{AI_STATA_KILLLMONSTER, 0};
  const Case standsBesideABoss{AI_STATA_NONE, 1};
  for (const auto& [before, bosses] : {standsIdle, waitsForEnemies, standsBesideABoss}) {
    World(session()).fight(mainTown, std::array{Foes{boss, bosses}});  // with 0 bosses, the town has no enemies
    step(0.1);
    the<AIController>().setAIState(before);
    step(6);
    EXPECT_EQ(the<TargetController>().getNearestMonster() != 0, bosses > 0);
    EXPECT_EQ(text("HudSkillView", "btnAuto"), "挂机") << before;
    click("HudSkillView", "btnAuto");
    ASSERT_TRUE(isOpen("QuestionView")) << before;
    click("QuestionView", "btnFirst");
    EXPECT_GE(watch(60).kills, 4) << before;
  }
}
/// A hunter comes to the town for a beast of a festival, or after a defeat, and would stay there all night.
TEST_F(HuntAlone, leavesAnEmptyTownUnlessThePlayerWantsToWait) {
  login(Warrior, 85);
  auto& ai = the<AIController>();
  for (const bool stays : {true, false}) {
    goTo(mainTown);
    ai.setAIState(AI_STATA_KILLLMONSTER);
    if (stays) ai.stayHere();
    if (stays)
      step(70);  // longer than a hunter usually waits there
    else
      waitUntilPlayerLeavesTown();
    EXPECT_EQ(the<MainPlayData>().mapId == mainTown, stays);
  }
  EXPECT_GE(watch(60).kills, 4);
}
TEST_F(HuntAlone, staysInTheTownWhileThePlayerUsesWindows) {
  login(Warrior, 85);
  goTo(mainTown);
  the<AIController>().setAIState(AI_STATA_KILLLMONSTER);  // the state after a fight with a boss
  the<HudController>().OpenMenu();
  for (int times = 0; times < 4; ++times) {
    step(40);                          // less than the minute without a touch after which a hunter leaves the town
    the<Screen>().wheel(930, 500, 1);  // the player turns the mouse wheel, which counts as a touch
  }
  EXPECT_EQ(the<MainPlayData>().mapId, mainTown);
  EXPECT_FALSE(the<AIController>().isNoAI()) << "the character should still want to hunt";

  waitUntilPlayerLeavesTown();  // nobody touches the screen any more
  EXPECT_NE(the<MainPlayData>().mapId, mainTown);
}
/// Players may stand idle because a gate was still closed, or because a task has led them to a window.
TEST_F(HuntAlone, continuesForAnIdleAbsentPlayer) {
  constexpr i64 trialField = 426;
  login(Warrior, 85);
  for (const i64 map : {mainTown, nearTown, trialField}) {
    goTo(map);
    the<AIController>().setAIState(AI_STATA_NONE);
    step(400);
    touch();
    step(400);
    EXPECT_TRUE(the<AIController>().isNoAI()) << map;
    step(210);  // by now, the touch was over ten minutes ago
    EXPECT_GE(watch(60).kills, 4) << map;
  }
}
/// Between two packs, or in the camp on the cross server, no monster is in sight. Absent players must be led on from there.
TEST_F(HuntAlone, leavesPlacesWithoutMonsters) {
  login(Warrior, 40);
  constexpr i64 village = 101, camp = 2001;
  const std::pair<i64, MapCell> places[] = {{village, {67, 64}}, {camp, {50, 50}}};
  for (auto& [map, at] : places) {
    touch();
    World(session()).enterMap(map, at);
    step(1);
    the<AIController>().setAIState(AI_STATA_NONE);
    ASSERT_EQ(the<TargetController>().getNearestMonster(), 0) << map;
    step(unattended + 20);
    EXPECT_GE(watch(90).kills, 4) << map;
  }
}
/// In a field far below their level, players would gain hardly anything in a night.
TEST_F(HuntAlone, movesToABetterFieldUnlessThePlayerChoseThisOne) {
  constexpr i64 lowField = 106, teleporter = 10214;  // lowField: for lower levels than the player's
  login(Warrior, 60);
  for (const bool chooses : {false, true}) {
    goTo(chooses ? mainTown : lowField);
    if (chooses) {
      open(Open::NpcTeleportView{teleporter});
      step(0.5);
      click("NpcTeleportView", "places.4.btnGo");
    }
    step(1);
    the<AIController>().setAIState(AI_STATA_KILLLMONSTER);
    step(400);
    touch();
    step(400);
    EXPECT_EQ(the<MainPlayData>().mapId, lowField) << chooses;
    step(210);  // by now, the touch was over ten minutes ago
    EXPECT_EQ(the<MainPlayData>().mapId, chooses ? lowField : myField()->mapid);
  }
  EXPECT_GE(watch(60).kills, 4);
}
/// The choice of a field must last for players who leave the game there, and must not count for other players on the same device.
TEST_F(HuntAlone, staysInTheChosenFieldAfterANewLogin) {
  constexpr i64 chosenField = 106, teleporter = 10214, somebodyElse = 2001;
  login(Warrior, 60);
  goTo(mainTown);
  open(Open::NpcTeleportView{teleporter});
  step(0.5);
  click("NpcTeleportView", "places.4.btnGo");
  step(1);
  for (const bool isSamePlayer : {true, false}) {
    restart();
    if (!isSamePlayer) getServer().character.id = somebodyElse;
    login(Warrior, 60);
    ASSERT_EQ(the<MainPlayData>().mapId, chosenField);
    the<AIController>().setAIState(AI_STATA_KILLLMONSTER);
    step(unattended + 100);
    EXPECT_EQ(the<MainPlayData>().mapId, isSamePlayer ? chosenField : myField()->mapid);
  }
}
/// A hunt must continue after the next login, also on another device. A player who only stood in the field stays there.
TEST_F(HuntAlone, continuesAfterTheNextLogin) {
  constexpr i64 field = 115, fieldOfBosses = 164;
  struct Case {
    i64 job, level, map;
    AIStata did;
  };
  for (auto& [job, level, map, did] : {Case{Warrior, 40, nearTown, AI_STATA_KILLLMONSTER},
                                       {Mage, 85, field, AI_STATA_ALL_MAP_HUNTER},
                                       {Taoist, 300, fieldOfBosses, AI_STATA_KILLLMONSTER},
                                       {Warrior, 85, mainTown, AI_STATA_NONE},
                                       {Warrior, 40, nearTown, AI_STATA_NONE}}) {
    restart();
    getServer().character = Character();
    login(job, level);
    goTo(map);
    the<AIController>().setAIState(did);
    step(2);
    playOn(*this, 20261224'100000);
    step(1.5);
    playOn(*this, 20261224'100200);  // the player has left again before the hunt went on
    EXPECT_EQ(the<MainPlayData>().mapId, map) << level;
    const int kills = watch(60).kills;
    const bool hunted = did != AI_STATA_NONE;
    EXPECT_EQ(ask(Ask::getHunt{}) != AI_STATA_NONE, hunted) << map << " " << did;
    if (hunted) EXPECT_GE(kills, 4) << map;
  }
}
TEST_F(HuntAlone, picksUpTheLootOfATouchedEnemy) {
  login(Warrior, 85);
  constexpr i64 boss = 7120200;
  World(session()).fight(mainTown, std::array{Foes{boss}});
  step(0.5);
  the<AIController>().setAIState(AI_STATA_KILLLTARGET, {.targetId = the<TargetController>().getNearestMonster()});
  World(session()).beatFoes(deadly);
  step(0.5);
  EXPECT_FALSE(the<DropController>().getDrops().empty());
  step(20);
  EXPECT_TRUE(the<DropController>().getDrops().empty());
  EXPECT_TRUE(the<AIController>().isNoAI());
}
/// Players who fight by hand touch the boss, or strike only with skills and then touch the corpse. Both times, the corpse must be dug.
TEST_F(HuntAlone, digsTheCorpseOfABossAfterTheFight) {
  login(Warrior, 300);
  constexpr i64 boss = 1030007;
  for (const bool touchesCorpse : {false, true}) {
    const i64 before = the<MainPlayData>().setAndGetMainPlayerDigTimes();
    World(session()).fight(mainTown, std::array{Foes{boss}});
    step(0.5);
    dispatch(Event::PlayerLeads{});
    const i64 there = the<TargetController>().getNearestMonster();
    const auto at = footOf(*scene().getActorSo(there));
    const auto touch = [&] {
      constexpr float aboveTheFeet = 20;  // pixels, so that the touch meets the figure
      dispatch(Event::TouchEvent{Touch::Began, at.x, at.y - aboveTheFeet});
      dispatch(Event::TouchEvent{Touch::Ended, at.x, at.y - aboveTheFeet});
    };
    if (!touchesCorpse) touch();
    World(session()).beatFoes(deadly);
    step(2);
    if (touchesCorpse) touch();
    step(15);
    EXPECT_EQ(the<MainPlayData>().setAndGetMainPlayerDigTimes(), before - 1) << touchesCorpse;
    EXPECT_TRUE(the<AIController>().isNoAI());
  }
}
/// Others keep coming to the hall, and auto-battle walks to them. If each walk began the wait anew, the player would never leave.
TEST_F(HuntAlone, otherPlayersDoNotKeepItWithADeadBoss) {
  constexpr i64 lordsHall = 712;
  login(Warrior, 100);
  World(session()).enterField();
  step(0.5);
  const i64 field = the<MainPlayData>().mapId;
  goTo(lordsHall);
  the<AIController>().setAIState(AI_STATA_KILLLMONSTER);
  World(session()).beatFoes(deadly);
  for (int n = 0; n < 12 && the<MainPlayData>().mapId == lordsHall; ++n) {
    const auto at = scene().getMainPlayerPosition();
    scene().mainPlayerMoveTo(lordsHall, {at.x + (n % 2 ? -100 : 100), at.y});  // as if towards another player
    step(8);
  }
  EXPECT_EQ(the<MainPlayData>().mapId, field);
}
/// Players leave auto-battle on for the night. It must not stay on a map where nobody is left.
TEST_F(HuntAlone, returnsToTheFieldOnceTheOnlyEnemyIsDead) {
  login(Warrior, 100);
  World(session()).enterField();
  step(0.5);
  const i64 field = the<MainPlayData>().mapId;
  constexpr i64 lordsHall = 712;  // a hall for all players, where its lord is the only enemy
  const std::function<void()> entries[] = {[] { send<c2s::enter_personal_boss_map>(ownBoss); }, [] { send<c2s::enter_monster_tower>(); },
                                           [this] { World(session()).enterMap(lordsHall); }};
  for (auto& enter : entries) expectReturn(field, enter);
}
/// Some fields of bosses give far more than the field of the player's level, so a hunter who has left one for a fight must return to it.
/// Some halls count as such fields, too. Hunters return to a land with an entry price only from a dungeon, whose exit leads back for free.
TEST_F(HuntAlone, returnsToTheFieldOfBosses) {
  constexpr i64 fieldOfBosses = 164, classHall = 205, landWithPrice = 753, lordsHall = 712, dungeon = 382;
  login(Warrior, 300);
  const std::function<void()> toOwnBoss = [] { send<c2s::enter_personal_boss_map>(ownBoss); };
  const std::function<void()> toDungeon = [this] { World(session()).enterMap(dungeon); };
  const std::function<void()> toTheLord = [this] { World(session()).enterMap(lordsHall); };
  for (auto& [field, leave] :
       {std::pair(fieldOfBosses, toOwnBoss), {fieldOfBosses, toTheLord}, {classHall, toTheLord}, {landWithPrice, toDungeon}}) {
    goTo(field);
    expectReturn(field, leave);
  }
}
/// The camp has no monsters, so players who have put the game aside there must be led back.
TEST_F(HuntAlone, returnsFromTheCampToTheFieldOfBosses) {
  constexpr i64 field = 164;
  login(Warrior, 300);
  goTo(field);
  send<c2s::enter_kuafu_camp_map>();
  step(5);
  ASSERT_TRUE(the<GameData>().isKuaFu());
  step(unattended + 30);
  EXPECT_EQ(the<MainPlayData>().mapId, field);
  EXPECT_GE(watch(60).kills, 4);
}
/// Players who leave for the town must be led back to the field of bosses where they hunted last, unless they were beaten there.
TEST_F(HuntAlone, returnsFromTheTownToTheFieldOfBosses) {
  constexpr i64 field = 164, lordsHall = 712, classHall = 205;
  login(Warrior, 300);
  struct Case {
    i64 last;
    bool isBeaten;
    i64 goesTo;
  };
  const Case cases[] = {
      // The hall of a single lord isn't a field, so the field before it counts.
      {.last = lordsHall, .isBeaten = false, .goesTo = field},
      // This hall counts as a field of bosses. Players who were beaten there return to the field before it.
      {.last = classHall, .isBeaten = true, .goesTo = field},
      // There was no other field before the one where the player was beaten, so the one for their level has to do.
      {.last = field, .isBeaten = true, .goesTo = myField()->mapid},
  };
  for (auto& [last, isBeaten, goesTo] : cases) {
    goTo(field);
    if (last != field) goTo(last);
    the<AIController>().setAIState(AI_STATA_KILLLMONSTER);
    if (isBeaten)
      World(session()).hurtPlayer(deadly);
    else
      World(session()).beatFoes(deadly);
    step(3);
    if (isBeaten)
      click("DeadView", "btnTown");
    else
      click("HudLeaveView", "btnLeave");
    step(1);
    ASSERT_EQ(the<MainPlayData>().mapId, mainTown) << last;
    waitUntilPlayerLeavesTown();
    EXPECT_EQ(the<MainPlayData>().mapId, goesTo) << last;
    EXPECT_GE(watch(60).kills, 4) << last;
  }
}
/// Players who hunted in a field below their level may have had a reason for it. But when auto-battle leads them out of the town or a hall,
/// it must choose the field for their level.
TEST_F(HuntAlone, doesNotReturnToAPoorerField) {
  constexpr i64 poorer = 106, lordsHall = 712;
  login(Warrior, 300);
  for (const i64 last : {mainTown, lordsHall}) {
    goTo(poorer);
    goTo(last);
    the<AIController>().setAIState(AI_STATA_KILLLMONSTER);
    World(session()).beatFoes(deadly);
    step(90);
    EXPECT_EQ(the<MainPlayData>().mapId, myField()->mapid) << last;
  }
}
TEST_F(HuntAlone, leavesADeadBossWhileThePlayerUsesWindows) {
  login(Warrior, 100);
  World(session()).enterField();
  step(0.5);
  const i64 field = the<MainPlayData>().mapId;
  send<c2s::enter_personal_boss_map>(ownBoss);
  step(1);
  ASSERT_NE(the<MainPlayData>().mapId, field);
  the<AIController>().setAIState(AI_STATA_KILLLMONSTER);
  World(session()).beatFoes(deadly);
  for (int looks = 0; looks < 12 && the<MainPlayData>().mapId != field; ++looks) {
    the<ViewManager>().open("BagBaseView");
    step(20);
    EXPECT_TRUE(isOpen("BagBaseView")) << "a window stays open while the player travels";
    click("BagBaseView", "closeBtn");
  }
  EXPECT_EQ(the<MainPlayData>().mapId, field);
}
/// Players who are beaten on the way to a boss aren't hunting at that moment. If nobody answers, they are brought to the town. From there,
/// they must still be led to a hunt.
TEST_F(HuntAlone, goesOnAfterADefeatOnTheWay) {
  login(Warrior, 85);
  the<AIController>().setAIState(AI_STATA_NONE);  // as on the way to a boss
  World(session()).hurtPlayer(deadly);
  step(32);  // until the window after the defeat has closed by itself
  ASSERT_EQ(the<MainPlayData>().mapId, mainTown);
  waitUntilPlayerLeavesTown();
  EXPECT_GE(watch(60).kills, 4);
}
TEST_F(HuntAlone, avoidsAnEnemyWhoWinsEachTime) {
  login(Warrior, 85);
  the<AIController>().setAIState(AI_STATA_KILLLMONSTER);
  int falls = 0;
  for (; falls < 20 && the<MainPlayData>().mapId != mainTown; ++falls) {
    World(session()).hurtPlayer(deadly);
    for (double seconds = 0; seconds < 40 && World(session()).isBeaten(); seconds += 0.1) step(0.1);
    step(0.1);
  }
  EXPECT_EQ(falls, 6);  // the first fall, and five more, each right after the player rose
  waitUntilPlayerLeavesTown();
  EXPECT_GE(watch(60).kills, 4);
}
/// Players who choose to rise in the town want to change gear or make room in the bag first. Auto-battle must not lead them straight back
/// to the same enemy.
TEST_F(HuntAlone, waitsInTheTownIfThePlayerChoseToRiseThere) {
  login(Warrior, 30);
  goTo(nearTown);
  constexpr i64 hunt = 100004;
  session().send(s2c::task_info{{hunt}, {TASKSTATE_ING}, {0}});
  step(0.2);
  the<AIController>().setAIState(AI_STATA_TASK, {.task_id = hunt});
  World(session()).hurtPlayer(deadly);
  step(1.5);
  click("DeadView", "btnTown");
  step(20);
  EXPECT_EQ(the<MainPlayData>().mapId, mainTown);
}
/// A press on a task teleports the player to its monsters. But players who are already near that place must stay where they are: the next
/// monsters come there soon.
TEST_F(HuntAlone, waitsForTheNextMonstersOfATask) {
  login(Warrior, 300);
  constexpr i64 hunt = 100004;
  send<c2s::task_teleport>(hunt);
  step(1);
  const MapCell placeOfTask = World(session()).getCell();
  const auto cellsTeleportedFrom = [&](i64 cellsAway) {
    World(session()).enterMap(getMapIdByBossId(getTaskReqData(hunt).id), {placeOfTask.x + cellsAway, placeOfTask.y});
    const MapCell before = World(session()).getCell();
    send<c2s::task_teleport>(hunt);
    step(0.1);
    return cellsBetween(World(session()).getCell(), before);
  };
  EXPECT_EQ(cellsTeleportedFrom(4), 0);
  EXPECT_GT(cellsTeleportedFrom(30), 9);
}
/// The server lets nobody leave a fight that has a price. If a task ended the fighting, the player would stand there until beaten.
TEST_F(HuntAlone, aTaskElsewhereDoesNotEndAPaidFight) {
  login(Warrior, 300);
  the<ViewManager>().openNow("HeroTowerView");
  click("HeroTowerView", "btnChallenge");
  step(5);
  const i64 tower = the<MainPlayData>().mapId;
  ASSERT_TRUE(isActivityMap(tower));
  constexpr i64 hunt = 100004;
  session().send(s2c::task_info{{hunt}, {TASKSTATE_ING}, {0}});
  step(0.2);
  the<AIController>().setAIState(AI_STATA_TASK, {.task_id = hunt});
  step(5);
  EXPECT_EQ(the<MainPlayData>().mapId, tower);
  EXPECT_EQ(the<AIController>().getAIStata(), AI_STATA_KILLLMONSTER);
}
TEST_F(HuntAlone, noTaskInterruptsASlowEntry) {
  login(Warrior, 300);
  goToTown();
  constexpr i64 hunt = 100004;
  session().send(s2c::task_info{{hunt}, {TASKSTATE_ING}, {0}});
  step(0.2);
  the<AIController>().setAIState(AI_STATA_TASK, {.task_id = hunt});
  the<ViewManager>().openNow("HeroTowerView");
  {
    const HeldLine line;
    click("HeroTowerView", "btnChallenge");
    step(6);
  }
  step(2);
  EXPECT_EQ(the<MainPlayData>().mapId, HeroTowerConst::towerMap);
}
/// Players can travel to the town by a stone from the bag, or by the offer on the arena's page. Auto-battle must not lead them back to its
/// task.
TEST_F(HuntAlone, noTaskInterruptsTheWayToTheTown) {
  login(Warrior, 30);
  constexpr i64 hunt = 100009, stone = 60021043;
  session().send(s2c::task_info{{hunt}, {TASKSTATE_ING}, {0}});
  for (const bool hasStone : {true, false}) {
    goTo(getMapIdByBossId(getTaskReqData(hunt).id));
    the<AIController>().setAIState(AI_STATA_TASK, {.task_id = hunt});
    if (hasStone) Belongings(session()).give(stone, 1);
    step(1);
    auto& bag = the<BagController>();
    if (hasStone)
      bag.useItem(bag.getItemDataByTypeId(stone).at(0), 1);
    else
      TransportUtil::goToPlace(32);  // the way that the arena's page offers
    step(5);
    EXPECT_EQ(the<MainPlayData>().mapId, mainTown) << hasStone;
  }
}
/// The villa is on another server, and the task's place is at home. A player who has gone to the villa must not be led back for the task.
TEST_F(HuntAlone, noTaskLeadsBackFromTheCrossServer) {
  auto& calendar = getServer().calendar;
  calendar.openDay = 35;
  calendar.mergeCount = 1;  // the villa is only for merged servers
  calendar.mergeDay = 7;
  login(Warrior, 150);
  const i64 hunt = the<taskController>().getMainTaskId();
  ASSERT_EQ(getTaskReqData(hunt).type, TASK_KILL);
  send<c2s::task_teleport>(hunt);
  step(1);
  the<AIController>().setAIState(AI_STATA_TASK, {.task_id = hunt});
  the<ViewManager>().openNow("kuafuBaseView");
  for (int press = 0; press < 2; ++press) {  // the first press only brings a warning that all monsters there are far too strong
    EXPECT_FALSE(the<GameData>().isKuaFu());
    click("kuafuBaseView", "page.0.btnChallenge");
    step(4);
  }
  EXPECT_TRUE(the<GameData>().isKuaFu());
}
TEST_F(HuntAlone, aFullBagDoesNotEndTheHunt) {
  login(Taoist, farAboveMonsters);
  Belongings own(session());
  while (const auto cell = own.freeCell()) own.put({.item_type = 60011101, .grid = *cell});
  goTo(kingsCave);  // auto-battle starts there by itself
  EXPECT_GE(watch(60).kills, 4);
}
/// A step from before the journey may reach the server only after it. The character must fight on all the same.
TEST_F(HuntAlone, aLateStepDoesNotEndTheFight) {
  login(Taoist, farAboveMonsters);
  goTo(kingsCave);  // auto-battle starts there by itself
  const auto at = scene().getMainPlayerVo()->getGridPos();
  World(session()).walk({at.x, at.y - 9});  // the late step
  EXPECT_GE(watch(60).kills, 4);
}
TEST_F(HuntAlone, aTaskHandedInFromADistanceEndsTheWalk) {
  login(Warrior, 2);
  auto& tasks = the<taskController>();
  auto& ai = the<AIController>();
  constexpr i64 wolves = 100004;  // the first task whose monsters are far from the NPC who takes it
  const auto walksToHandIn = [&] {
    const i64 task = tasks.getMainTaskId();
    const bool isWalking = ai.isNoAI() && scene().getMainPlayerIsMoving();
    return task >= wolves && isWalking && tasks.getTaskIsFinish(task);
  };
  for (double seconds = 0; seconds < 200 && !walksToHandIn(); seconds += 0.5) {
    if (ai.isNoAI() && !scene().getMainPlayerIsMoving()) ai.setAIState(AI_STATA_TASK, {.task_id = tasks.getMainTaskId()});
    step(0.5);
  }
  ASSERT_TRUE(walksToHandIn());
  tasks.OnClickTask(tasks.getMainTaskId());  // hands it in at once, wherever the player is
  step(1);
  EXPECT_FALSE(scene().getMainPlayerIsMoving());
}

struct WeakPhone : Playing {
  WeakPhone() {
    login(Warrior, 300);
    goToTown();
  }
  static void passFrames(int frames, double secondsEach) {
    while (frames--) dispatch(Event::SceneFrame{secondsEach});
  }
  static i64 countHidden() {
    return std::ranges::count_if(the<SceneController>().getActors(), [](auto& a) { return a->isHidden(); });
  }
};
TEST_F(WeakPhone, showsEverybodyAgainOnceFramesAreFast) {
  passFrames(40, 0.1);
  EXPECT_GT(countHidden(), 10);
  passFrames(100, 0.016);
  EXPECT_EQ(countHidden(), 0);
}
constexpr double steady = 1. / 30;  // seconds for each of thirty frames a second
TEST_F(WeakPhone, showsEverybodyAgainAtThirtyFrames) {
  constexpr double slow = 0.07;
  passFrames(30, slow);
  ASSERT_GT(countHidden(), 3);
  passFrames(60 * 30, steady);  // a minute
  EXPECT_EQ(countHidden(), 0);
}
TEST_F(WeakPhone, hidesNobodyAfterAPause) {
  for (const double pause : {0.3, 0.8, 3.0}) {
    passFrames(60, steady);
    passFrames(1, pause);
    passFrames(60, steady);
    EXPECT_EQ(countHidden(), 0) << pause;
  }
}
