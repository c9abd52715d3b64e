#include "inworld.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/combat.h"
#include "localserver/growth.h"
#include "localserver/population.h"
#include "localserver/sight.h"
#include "localserver/world.h"
#include "localserver/worldstate.h"
#include "platform/widget/screen.h"
#include "qngame/contests/Arena/constData/WZZFConst.h"
#include "qngame/growth/Pet/messages.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/world/AI/AIModel.h"
#include "qngame/world/Skill/SkillConsts.h"

// On the screen, companions, townsmen and monsters must not hide each other or the player.

namespace {
constexpr i64 ordinaryType = 0, bossType = 2;  // types of monsters; elites have type 1
constexpr double mild = 5;                     // the strength of a boss that hardly hurts the player
constexpr double lasting = 300;                // the strength of a monster that survives the test
void put(Being& b, MapCell at) {
  b.info.pos_x = at.x;
  b.info.pos_y = at.y;
}
Being& heroIn(WorldState& state) {
  return *std::ranges::find(state.beings, ACTOR_HERO, [](auto& b) { return b.info.kind; });
}
}  // namespace

/// When the player walks up the screen, a companion must not stay directly behind: it would hide the player.
TEST_F(InWorld, companionsWalkBesideThePlayerOnTheWayUp) {
  setHeroLook(session(), lookOf({Mage, Male}));
  enterAlone(mainTown);
  summonBeast();
  step(0.3);
  const auto me = scene.getMainPlayerVo();
  const i64 end = me->getGridPos().y - 16;
  scene.mainPlayerMoveToByGrid(mainTown, {me->getGridPos().x, end});
  step(2);
  for (; me->getGridPos().y > end; step(0.05)) {
    std::set<i64> columns;
    for (auto& a : scene.getActors())
      if (a->isMainSummon() || a->isMainHero()) columns.insert(a->getGridPos().x - me->getGridPos().x);
    ASSERT_EQ(columns, (std::set<i64>{-1, 1})) << me->getGridPos().y - end << " cells before the end";
  }
}
TEST_F(InWorld, aSummonedBeastFollowsThePlayer) {
  summonBeast();
  step(0.3);
  constexpr i64 otherField = 106;
  for (i64 map : {otherField, mainTown}) {
    goTo(map, {52, 50});
    EXPECT_EQ(countBeasts(), 1) << map;
  }
  fightToughBoss();  // on a third map
  step(0.3);
  EXPECT_EQ(countBeasts(), 1);
}
/// In the arena, all players begin alone, but auto-battle may summon the beast there. However they leave, they must find one beast outside.
TEST_F(InWorld, aSummonedBeastWaitsOutsideTheArena) {
  summonBeast();
  step(0.3);
  const auto enterArena = [this] {
    World(session()).enterMap(WZZFConst::WZZF_MAP);
    step(0.3);
    EXPECT_EQ(countBeasts(), 0);
  };
  const auto leaveArena = [this] {
    step(0.3);
    goTo(mainTown, {52, 50});
    EXPECT_EQ(countBeasts(), 1);
  };
  enterArena();
  leaveArena();

  enterArena();
  summonBeast();
  leaveArena();

  enterArena();  // also without the beast that was summoned here
  leaveArena();
}
TEST_F(InWorld, aDeadBeastReturnsWhenItIsSummonedAgain) {
  const auto summon = [&] {
    summonBeast();
    step(0.3);
    return std::ranges::find_if(scene.getActors(), &ActorSo::isMainSummon)->get();
  };
  const ActorVo beast = *summon();
  auto& beings = session().character.temporary<WorldState>().beings;
  Combat(session()).hurt(*std::ranges::find_if(beings, &Being::isSummoned), 0, 1'000'000'000, DAMAGE_NORMAL);
  step(0.3);
  EXPECT_FALSE(the<AIModel>().havaDSSummon());
  EXPECT_EQ(summon()->getHp(), beast.getHp());
  EXPECT_TRUE(the<AIModel>().havaDSSummon());  // otherwise auto-battle would summon the beast again and again
}
/// If a companion's feature does nothing about its death, the companion must disappear when it dies, and be back in the town.
TEST_F(InWorld, aCompanionMayDieWithoutAHandler) {
  const Follower wolf{[](Session&) { return std::optional(s2c::actor_info{.name = "狼", .look = 3002}); },
                      [](Session& s) { return mightOf(s, OfPlayer); }};
  World(session()).showFollowers();
  const auto& beings = session().character.temporary<WorldState>().beings;
  const auto stands = [&] { return std::ranges::any_of(beings, [&](auto& b) { return b.follower == &wolf && !b.gone; }); };
  ASSERT_TRUE(stands());
  World(session()).hurtCompanions(deadly);
  EXPECT_TRUE(within(5, [&] { return !stands(); }));
  goToTown();
  EXPECT_TRUE(stands());
}
TEST_F(InWorld, aBeastDoesNotCoverThePlayersLegs) {
  summonBeast();
  enterAlone(field);
  step(1);
  scene.mainPlayerMoveToByGrid(thisMap, {7, 92});  // an open place without walls or trees
  step(4);                                         // until the player is there
  const auto beast = [&] { return (*std::ranges::find_if(scene.getActors(), &ActorSo::isMainSummon))->getGridPos(); };
  for (const auto [aside, above] : {std::pair(-1, 1), {1, 1}, {0, 3}}) {
    const MapCell to{beast().x + aside, beast().y - above};
    scene.mainPlayerMoveToByGrid(thisMap, to);
    step(3);
    ASSERT_EQ(scene.getMainPlayerVo()->getGridPos(), to);
    const bool isRightBelow = beast().y > to.y && beast().y <= to.y + 3 && std::abs(beast().x - to.x) <= 1;
    EXPECT_FALSE(isRightBelow);
  }
}
struct WithHero : InWorld {
  static constexpr i64 peacefulField = 110;  // on this map, no fight begins by itself
  WithHero() : InWorld(300) {}
  ActorSo* hero() { return scene.getActorSo(session().character.heroId()); }
};
/// The hero must stay beside or behind the player all the way, without leaps or halts.
TEST_F(WithHero, keepsUpWithThePlayer) {
  const auto apart = [](MapPoint a, MapPoint b) { return std::hypot(a.x - b.x, a.y - b.y); };
  goTo(mainTown, {60, 74});
  for (const MapCell to : {MapCell{60, 40}, MapCell{40, 60}, MapCell{60, 74}}) {
    ASSERT_TRUE(within(3, [&] { return hero(); }));
    step(1);
    scene.mainPlayerMoveToByGrid(thisMap, to);
    step(1);
    int frames = 0, halts = 0;
    for (MapPoint before = hero()->getPosition(); scene.getMainPlayerIsMoving(); ++frames) {
      step(0.05);
      const MapPoint at = hero()->getPosition();
      halts += at == before;
      EXPECT_LT(apart(at, before), 40) << "the hero leaps instead of walking, at frame " << frames;
      EXPECT_LE(cellsBetween(hero()->getGridPos(), scene.getMainPlayerVo()->getGridPos()), 5) << frames;
      before = at;
    }
    EXPECT_GT(frames, 50);
    EXPECT_LT(halts, frames / 20);
    step(2);
    const auto beside = hero()->getGridPos();
    const auto me = scene.getMainPlayerVo()->getGridPos();
    EXPECT_TRUE(beside.x != me.x || cellsBetween(beside, me) > 1) << "at rest, the player and the hero hide each other";
  }
}
TEST_F(WithHero, standsStillWhenThePlayerDoes) {
  goTo(mainTown, {60, 74});
  for (const MapCell to : {MapCell{60, 40}, {55, 45}, {52, 40}, {45, 55}, {45, 50}, {47, 48}, {40, 60}, {50, 60}, {60, 74}}) {
    scene.mainPlayerMoveToByGrid(thisMap, to);
    step(0.5);
    ASSERT_TRUE(within(30, [&] { return !scene.getMainPlayerIsMoving(); }));
    step(4);
    const MapCell before = hero()->getGridPos();
    EXPECT_FALSE(within(4, [&] { return hero()->getGridPos() != before; })) << to.x << ' ' << to.y;
  }
}
TEST_F(WithHero, walksAroundPeopleOnTheWay) {
  goTo(mainTown, {60, 74});
  enterAlone(mainTown);  // enters the town once more, now without its people
  /// Lets the player walk to a cell. Returns the largest distance between the hero and the player on the way, in cells.
  const auto walkTo = [&](MapCell to) {
    i64 farthest = 0;
    scene.mainPlayerMoveToByGrid(thisMap, to);
    do {
      step(0.05);
      farthest = std::max(farthest, cellsBetween(hero()->getGridPos(), scene.getMainPlayerVo()->getGridPos()));
    } while (scene.getMainPlayerIsMoving());
    return farthest;
  };
  step(1);
  walkTo({40, 60});
  for (const i64 y : {70, 71}) Population(session()).add({.kind = ACTOR_NPC, .pos_x = 54, .pos_y = y});
  EXPECT_LE(walkTo({60, 74}), 5);
}
TEST_F(WithHero, doesNotStandInFire) {
  enterAlone(mainTown);
  step(3);
  auto& state = session().character.temporary<WorldState>();
  const auto& hero = heroIn(state);
  const MapCell fire = hero.cell();
  state.traps.push_back({.id = 1, .cell = fire, .until = state.now + 10});
  step(1);
  EXPECT_NE(hero.cell(), fire);
}
TEST_F(WithHero, isVisibleBesideABoss) {
  fightToughBoss(mainTown);
  step(0.5);
  const i64 boss = the<TargetController>().getNearestMonster();
  scene.playerSkillAttack(MAGICWARRIOR_FAN, boss);
  int hidden = 0;
  for (double seconds = 0; seconds < 8; seconds += 0.1) {
    step(0.1);
    const auto heroAt = hero()->getGridPos();
    const auto bossAt = scene.getActorSo(boss)->getGridPos();
    const bool isRightBehind = heroAt.x == bossAt.x && heroAt.y < bossAt.y && heroAt.y >= bossAt.y - 2;
    hidden += isRightBehind;
  }
  EXPECT_LT(hidden, 25) << "the boss hides the hero in too many of 80 moments";
}
TEST_F(WithHero, defendsAPlayerWhoDoesNotStrikeBack) {
  fightToughBoss(peacefulField);
  step(0.5);
  sent<c2s::attack>();  // forgets earlier blows
  scene.mainPlayerMoveTo(thisMap, scene.getActorVo(the<TargetController>().getNearestMonster())->getPosition());
  const auto isBossHurt = [this] { return World(session()).shareOfLifeLeft() < 1; };
  EXPECT_TRUE(within(15, isBossHurt));
  // Only the hero may have hurt the boss. The player still uses skills that strike nobody, such as a shield.
  constexpr i64 nobody = 0;
  for (auto& skill : sent<c2s::attack>()) EXPECT_EQ(skill.target_id, nobody) << "the player strikes without an order";
}
/// On a new map, the hero must wait for the player's first blow. Otherwise the hero would kill the next boss while the player still sees
/// the previous map.
TEST_F(WithHero, waitsForThePlayersFirstBlowOnANewMap) {
  makeBossesTough();
  const auto arrive = [this] {
    World(session()).fight(peacefulField, std::array{Foes{strongBoss}});
    step(0.3);
    return the<TargetController>().getNearestMonster();
  };
  const auto strike = [this](i64 boss) {  // the player may have to walk to the boss first
    scene.playerSkillAttack(MAGICWARRIOR_FAN, boss);
    return within(6, [&] { return scene.getActorVo(boss)->getHp() < scene.getActorVo(boss)->getMaxHp(); });
  };
  ASSERT_TRUE(strike(arrive()));
  for (int maps = 0; maps < 5; ++maps) {
    const auto boss = scene.getActorVo(arrive());
    step(0.4);
    EXPECT_EQ(boss->getHp(), boss->getMaxHp());
  }
  EXPECT_TRUE(strike(the<TargetController>().getNearestMonster()));
}
TEST_F(WithHero, leavesAFightTogetherWithThePlayer) {
  fightToughBoss(mainTown);
  step(0.5);
  scene.playerSkillAttack(MAGICWARRIOR_FAN, the<TargetController>().getNearestMonster());
  step(2);  // the hero also strikes
  const auto place = [this] { return hero()->getPosition(); };
  const auto me = scene.getMainPlayerVo()->getGridPos();
  constexpr MapCell top{60, 40};
  constexpr MapCell bottom{60, 74};
  scene.mainPlayerMoveToByGrid(thisMap, cellsBetween(me, top) > 20 ? top : bottom);
  step(0.3);
  for (MapPoint before = place(); scene.getMainPlayerIsMoving(); before = place()) {
    step(0.05);
    EXPECT_LT(std::hypot(place().x - before.x, place().y - before.y), 100) << "the hero leaps instead of walking";
  }
  EXPECT_LE(cellsBetween(hero()->getGridPos(), scene.getMainPlayerVo()->getGridPos()), 5);
}
/// The player, the hero, a pet and a beast must all be visible while they walk, even at a bend. Only for moments may one hide another.
TEST_F(WithHero, allCompanionsAreVisible) {
  constexpr i64 comesOut = 1;
  session().character.part<s2c::user_pet_data>().level = 100;
  send<c2s::pet_do>(comesOut);
  summonBeast();
  goTo(mainTown, {60, 74});
  enterAlone(mainTown);  // enters the town once more, now without its people
  step(1);
  const auto isOneHidden = [&] {
    constexpr double wide = 24, high = 50;
    for (auto& a : scene.getActors())
      for (auto& b : scene.getActors()) {
        const auto at = a->getPosition();
        const auto other = b->getPosition();
        if (a != b && std::abs(at.x - other.x) < wide && std::abs(at.y - other.y) < high) return true;
      }
    return false;
  };
  ASSERT_EQ(scene.getActors().size(), 4u);
  int frames = 0, hidden = 0;
  for (const MapCell to : {MapCell{60, 62}, {72, 62}, {60, 50}, {60, 62}, {48, 74}, {60, 74}}) {
    scene.mainPlayerMoveToByGrid(thisMap, to);
    do {
      step(0.05);
      ++frames;
      hidden += isOneHidden();
    } while (scene.getMainPlayerIsMoving());
  }
  EXPECT_GT(frames, 200);
  EXPECT_LT(hidden, frames / 4);
}
TEST_F(InWorld, passersByDoNotStopBehindThePlayer) {
  goTo(mainTown, {60, 74});
  const auto isOther = [](auto& a) { return a->isPlayerType() && !a->isMainPlayerType(); };
  const auto& all = scene.getActors();
  const auto other = std::ranges::find_if(all, isOther);
  ASSERT_NE(other, all.end());
  scene.mainPlayerMoveToByGrid(thisMap, cellBeside((*other)->getGridPos(), DIRECTION_DOWN));
  do step(0.05);
  while (scene.getMainPlayerIsMoving());
  step(1);
  const auto me = scene.getMainPlayerVo()->getGridPos();
  for (auto& a : all)
    if (isOther(a)) EXPECT_TRUE(a->getGridPos().x != me.x || cellsBetween(a->getGridPos(), me) > 2);
}
TEST_F(InWorld, inTheTownNobodyHidesAnother) {
  goTo(mainTown, {60, 74});
  step(3);
  const auto isPasserby = [](auto& a) { return a->isPlayerType() && !a->isMainPlayerType(); };
  const auto& all = scene.getActors();
  for (int seconds = 0; seconds < 20; ++seconds, step(1))
    for (auto& a : all)
      for (auto& b : all)
        if (a != b && isPasserby(a) && (isPasserby(b) || b->getKind() == ACTOR_NPC))
          ASSERT_TRUE(a->getGridPos().x != b->getGridPos().x || cellsBetween(a->getGridPos(), b->getGridPos()) > 2);
}
TEST_F(InWorld, aTouchBelowAnNpcLeadsToTheirSide) {
  goTo(mainTown, {60, 74});
  enterAlone(mainTown);  // enters the town once more, now without its people
  step(0.3);
  const auto me = [&] { return scene.getMainPlayerVo()->getGridPos(); };
  const auto from = me();
  const MapCell npc{from.x + 3, from.y};
  Population(session()).add({.kind = ACTOR_NPC, .pos_x = npc.x, .pos_y = npc.y});
  step(0.3);

  constexpr float playerX = 640, playerY = 360, cellWidth = 48, cellHeight = 32;  // on the screen
  // the cell right below the NPC
  constexpr float x = playerX + 3 * cellWidth;
  constexpr float y = playerY + cellHeight;
  the<Screen>().touchBegan(x, y);
  the<Screen>().touchEnded(x, y);
  step(4);
  EXPECT_NE(me(), from);
  EXPECT_NE(me().x, npc.x) << "in one column, the figure in front hides the other";
  EXPECT_LE(cellsBetween(me(), npc), 2) << "the player should stand beside the NPC";
}
TEST_F(InWorld, aBeastDoesNotHideTheBossThatItFights) {
  constexpr i64 village = 101;
  summonBeast();
  makeBossesTough();
  enterAlone(village);
  const MapCell me = World(session()).getCell();  // an open place, where both the player and the beast have room beside the boss
  const auto& kind = *getMonster(strongBoss);
  Population population(session());
  population.addOne(kind, {me.x - 3, me.y}, population.toughnessOf(kind));
  step(0.5);
  const i64 boss = the<TargetController>().getNearestMonster();
  scene.playerSkillAttack(MAGICWARRIOR_FAN, boss);
  step(6);  // the beast may have to walk around the boss
  int hidden = 0, away = 0;
  for (int frames = 0; frames < 50 && scene.getActorSo(boss); ++frames, step(0.1)) {
    const auto at = scene.getActorSo(boss)->getGridPos();
    for (auto& a : scene.getActors()) {
      if (!a->isMainSummon()) continue;
      const i64 distance = cellsBetween(a->getGridPos(), at);
      hidden += a->getGridPos().y >= at.y && distance <= 1;
      away += distance > blowsReach(bossType);
    }
  }
  EXPECT_LT(hidden, 10);
  EXPECT_LT(away, 10) << "the beast bites from too far away";
}
TEST_F(InWorld, aBeastAndItsEnemyDoNotCoverEachOther) {
  summonBeast();
  enterAlone(field);
  step(1);
  scene.mainPlayerMoveToByGrid(thisMap, {7, 92});  // an open place without walls or trees
  step(4);                                         // until the player is there
  const auto& kinds = table<MonsterTypeData>().all();
  const auto& ordinary = *std::ranges::find(kinds, ordinaryType, &MonsterTypeData::type);
  const MapCell me = World(session()).getCell();
  for (const i64 aside : {-2, 2}) Population(session()).addOne(ordinary, {me.x + aside, me.y}, lasting);
  step(0.5);
  const i64 enemy = the<TargetController>().getNearestMonster();
  scene.playerSkillAttack(MAGICWARRIOR_FAN, enemy);
  step(3);
  const auto& beings = session().character.temporary<WorldState>().beings;
  const auto& beast = *std::ranges::find_if(beings, &Being::isSummoned);
  int covered = 0;  // how often the beast and a monster cover each other
  for (int frames = 0; frames < 50; ++frames, step(0.1))
    for (auto& b : beings) covered += b.isMonster() && Sight(session()).wouldOverlap(beast, beast.cell(), b);
  constexpr int whileTheyTakeTheirPlaces = 25;
  EXPECT_LT(covered, whileTheyTakeTheirPlaces);
  EXPECT_FALSE(session().character.temporary<WorldState>().me.isDead()) << "the fight was over too soon to see where they stand";
}
TEST_F(InWorld, aSmallMonsterComesOutFromBehindThePlayer) {
  enterAlone(field);
  step(1);
  scene.mainPlayerMoveToByGrid(thisMap, {7, 92});  // an open place without walls or trees
  step(4);                                         // until the player is there
  const auto& kinds = table<MonsterTypeData>().all();
  const MapCell me = World(session()).getCell();
  Population(session()).addOne(*std::ranges::find(kinds, ordinaryType, &MonsterTypeData::type), {me.x, me.y - 3}, lasting);
  step(0.5);
  scene.playerSkillAttack(MAGICWARRIOR_FAN, the<TargetController>().getNearestMonster());
  const auto& state = session().character.temporary<WorldState>();
  int hidden = 0, beside = 0;  // in how many frames the monster stands behind the player, and beside them
  for (int frames = 0; frames < 100; ++frames, step(0.1))
    for (auto& b : state.beings) {
      hidden += b.isMonster() && b.cell() == cellBeside(state.me.cell(), DIRECTION_UP);
      beside += b.isMonster() && b.angry && cellsBetween(b.cell(), state.me.cell()) == 1;
    }
  EXPECT_GT(beside, 15);
  EXPECT_LT(hidden, 10);
  EXPECT_FALSE(state.me.isDead()) << "the fight was over too soon to see where they stand";
}
/// A boss that walks about stands still now and then. If it is struck at such a moment, it must react at once.
TEST_F(InWorld, aBossReactsAtOnceToABlow) {
  for (int turn = 0; turn < 5; ++turn) {
    World world(session());
    enterAlone(mainTown);
    world.healAll();
    const MapCell me = world.getCell();
    Population(session()).addOne(*getMonster(strongBoss), {me.x - 2, me.y}, mild);
    step(0.3);          // until the boss is in view
    world.beatFoes(1);  // a light blow
    const i64 boss = session().character.temporary<WorldState>().beings.back().info.role_id;
    const auto strikes = [&] { return scene.getActorSo(boss) && scene.getActorSo(boss)->isAttState(); };  // a blow counts even if it misses
    EXPECT_TRUE(within(1.5, strikes)) << turn;
  }
}
/// Bosses are large. The player strikes them from two cells to the left or right, so that neither hides the other.
TEST_F(InWorld, thePlayerStandsBesideTheBoss) {
  fightToughBoss();
  step(0.5);
  const i64 boss = the<TargetController>().getNearestMonster();
  scene.playerSkillAttack(MAGICWARRIOR_FAN, boss);
  step(4);
  ASSERT_TRUE(scene.getActorSo(boss));
  const auto at = scene.getActorSo(boss)->getGridPos();
  const auto me = scene.getMainPlayerVo()->getGridPos();
  EXPECT_EQ(std::abs(at.x - me.x), 2);
  EXPECT_LE(std::abs(at.y - me.y), 2);
  EXPECT_FALSE(sent<c2s::attack>().empty());
}
TEST_F(InWorld, nobodyStandsOnThePlayersCell) {
  const auto enemy = the<TargetController>().getNearestMonster();
  scene.mainPlayerMoveTo(thisMap, scene.getActorVo(enemy)->getPosition());
  ASSERT_TRUE(within(20, [&] { return !scene.getMainPlayerIsMoving(); }));
  const auto me = scene.getMainPlayerVo()->getGridPos();
  const auto isThere = [me](auto& a) { return !a->isMainPlayerType() && !a->isDie() && a->getGridPos() == me; };
  EXPECT_TRUE(within(4, [&] { return std::ranges::none_of(scene.getActors(), isThere); }))
      << "a monster stays in the player's own place, instead of making way between two blows";
}
TEST_F(InWorld, mostMonstersStandInSight) {
  constexpr i64 marsh = 110;
  goTo(marsh, {52, 50});
  step(20);  // monsters walk about meanwhile
  const Sight sight(session());
  int all = 0, hidden = 0;
  for (auto& b : session().character.temporary<WorldState>().beings)
    if (b.isMonster() && !b.rank && !b.gone) {
      ++all;
      hidden += !sight.isOpen(b.cell());
    }
  ASSERT_GT(all, 10);
  EXPECT_LT(hidden * 4, all);
}
TEST_F(InWorld, bossesStandInOpenPlaces) {
  constexpr i64 fieldWithBosses = 166;
  goTo(fieldWithBosses, {52, 50});
  const Sight sight(session());
  int all = 0, hidden = 0;
  for (auto& b : session().character.temporary<WorldState>().beings)
    if (b.rank) {
      ++all;
      hidden += !sight.isOpen(b.home);
    }
  ASSERT_GT(all, 10);
  EXPECT_LT(hidden * 4, all);
}
/// Trees would hide a boss. If a way over open ground is equally short, the boss must take it.
TEST_F(InWorld, aBossComesOverOpenGround) {
  constexpr i64 fieldWithTrees = 166;
  enterAlone(fieldWithTrees);
  auto& state = session().character.temporary<WorldState>();
  const Sight sight(session());
  int fights = 0, hidden = 0;
  for (i64 y = 10; y < 100; y += 3)
    for (i64 x = 10; x < 80; x += 3) {
      const MapCell me{x, y};
      const MapCell from{x + 6, y + 3};
      if (!sight.isOpen(me) || !sight.isOpen(from)) continue;
      state.beings.clear();
      state.me.info.pos_x = x;
      state.me.info.pos_y = y;
      World(session()).healAll();
      Population(session()).addOne(*getMonster(strongBoss), from, mild);
      World(session()).beatFoes(1);  // a light blow, so that the boss attacks
      step(4);
      ++fights;
      hidden += !sight.isOpen(state.beings.back().cell());
    }
  ASSERT_GT(fights, 100);
  EXPECT_LT(hidden * 20, fights) << "one boss in twenty may stand behind trees, since some places have no open way";
}
/// While the player sits on a mount, the hero must not stand so close to a townsman that one hides the other.
TEST_F(InWorld, theHeroKeepsAwayFromATownsman) {
  login(Warrior, 300);
  enterAlone(mainTown);
  auto& state = session().character.temporary<WorldState>();
  Population(session()).addHero();
  step(0.3);
  state.rides = true;
  for (const MapCell at : {MapCell{46, 51}, {46, 54}, {50, 51}, {50, 54}})
    Population(session()).add({.kind = ACTOR_NPC, .pos_x = at.x, .pos_y = at.y});
  put(state.me, {48, 52});
  put(heroIn(state), {47, 52});
  step(2.5);
  ASSERT_TRUE(state.rides);
  const auto& hero = heroIn(state);
  EXPECT_FALSE(Sight(session()).isCrowded(hero, hero.cell()));
}
/// Wherever a rider stops beside a townsman, and from whatever side the hero comes, the hero must find a place that hides nobody, and stay
/// there.
TEST_F(WithHero, findsAPlaceBesideATownsman) {
  constexpr i64 around = 3;
  constexpr MapCell npc{48, 50};
  enterAlone(mainTown);
  auto& state = session().character.temporary<WorldState>();
  Population(session()).add({.kind = ACTOR_NPC, .pos_x = npc.x, .pos_y = npc.y});
  auto& hero = heroIn(state);
  for (i64 x = -around; x <= around; ++x)
    for (i64 y = -around; y <= around; ++y)
      for (const Direction side : {DIRECTION_UP, DIRECTION_LEFT, DIRECTION_RIGHT, DIRECTION_DOWN}) {
        const MapCell me{npc.x + x, npc.y + y};
        if (me == npc) continue;
        sitBeforeTheScreen();  // otherwise the client would send the player hunting after ten minutes
        state.rides = true;
        put(state.me, me);
        put(hero, cellBeside(me, side, 2));
        step(2.5);
        const MapCell rests = hero.cell();
        EXPECT_FALSE(Sight(session()).isCrowded(hero, rests)) << x << ' ' << y << ' ' << side;
        EXPECT_FALSE(within(0.6, [&] { return hero.cell() != rests; })) << x << ' ' << y << ' ' << side;
      }
}
