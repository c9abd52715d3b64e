#include "inworld.h"
#include "localserver/additions.h"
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

/// On the screen, companions, townsmen and monsters must not hide each other or the player.

/// When the player walks up the screen, a companion must not stay directly behind: it would hide the player.
TEST_F(InWorld, companionsWalkBesideThePlayerOnTheWayUp) {
  setHeroLook(session(), 21);
  World(session()).fight(mainTown, {});  // removes everybody from the way
  send<c2s::attack>(i64(0), MAGICPRIST_ZHSS, i64(0), i64(0));
  step(0.3);
  const auto me = scene.getMainPlayerVo();
  const i64 end = me->getGridPos().y - 16;
  scene.mainPlayerMoveToByGrid(mainTown, {me->getGridPos().x, end}, {});
  step(2);
  for (; me->getGridPos().y > end; step(0.05)) {
    std::set<i64> columns;
    for (auto& a : scene.getActors())
      if (a->isMainSummon() || a->isMainHero()) columns.insert(a->getGridPos().x - me->getGridPos().x);
    ASSERT_EQ(columns, (std::set<i64>{-1, 1})) << me->getGridPos().y - end;
  }
}
TEST_F(InWorld, aSummonedBeastFollowsThePlayer) {
  const auto beasts = [&] { return std::ranges::count_if(scene.getActors(), [](auto& a) { return a->isMainSummon(); }); };
  send<c2s::attack>(i64(0), MAGICPRIST_ZHSS, i64(0), i64(0));
  step(0.3);
  for (i64 map : {i64(106), mainTown}) {
    goTo(map, {52, 50});
    EXPECT_EQ(beasts(), 1) << map;
  }
  meetAnEqual();
  step(0.3);
  EXPECT_EQ(beasts(), 1);
  for (const bool isCalledThere : {false, true, false}) {  // whether the beast is called on that map, as auto-battle does
    World(session()).enterMap(WZZFConst::WZZF_MAP);
    step(0.3);
    EXPECT_EQ(beasts(), 0);  // on that map, all players begin alone
    if (isCalledThere) send<c2s::attack>(i64(0), MAGICPRIST_ZHSS, i64(0), i64(0));
    step(0.3);
    goTo(mainTown, {52, 50});
    EXPECT_EQ(beasts(), 1);  // the beast has waited in the town
  }
}
TEST_F(InWorld, aDeadBeastReturnsWhenItIsCalledAgain) {
  const auto call = [&] {
    send<c2s::attack>(i64(0), MAGICPRIST_ZHSS, i64(0), i64(0));
    step(0.3);
    return std::ranges::find_if(scene.getActors(), &ActorSo::isMainSummon)->get();
  };
  const ActorVo beast = *call();
  auto& beings = session().character.temporary<WorldState>().beings;
  Combat(session()).hurt(*std::ranges::find_if(beings, &Being::isSummoned), 0, 1'000'000'000, DAMAGE_NORMAL);
  step(0.3);
  EXPECT_FALSE(the<AIModel>().havaDSSummon());
  EXPECT_EQ(call()->getHp(), beast.getHp());
  EXPECT_TRUE(the<AIModel>().havaDSSummon());  // otherwise auto-battle would call the beast again and again
}
/// If a companion's feature does nothing about its death, the companion must disappear when it dies, and be back in the town.
TEST_F(InWorld, aCompanionMayDieWithoutAHandler) {
  const Follower wolf{[](Session&) { return std::optional(s2c::actor_info{.name = "狼", .look = 3002}); },
                      [](Session& s) { return mightOf(s, OfPlayer); }};
  World(session()).showFollowers();
  const auto& beings = session().character.temporary<WorldState>().beings;
  const auto stands = [&] { return std::ranges::any_of(beings, [&](auto& b) { return b.follower == &wolf && !b.gone; }); };
  ASSERT_TRUE(stands());
  World(session()).hurtCompanions(i64(1e15));
  EXPECT_TRUE(within(5, [&] { return !stands(); }));
  goToTown();
  EXPECT_TRUE(stands());
}
TEST_F(InWorld, aBeastDoesNotCoverThePlayersLegs) {
  send<c2s::attack>(i64(0), MAGICPRIST_ZHSS, i64(0), i64(0));
  World(session()).fight(105, {});  // removes everybody from the way
  step(1);
  scene.mainPlayerMoveToByGrid(0, {7, 92});  // an open place without walls or trees
  step(4);
  const auto beast = [&] { return (*std::ranges::find_if(scene.getActors(), &ActorSo::isMainSummon))->getGridPos(); };
  for (const auto [aside, above] : {std::pair(-1, 1), {1, 1}, {0, 3}}) {
    const MapCell to{beast().x + aside, beast().y - above};
    scene.mainPlayerMoveToByGrid(0, to);
    step(3);
    ASSERT_EQ(scene.getMainPlayerVo()->getGridPos(), to);
    EXPECT_FALSE(beast().y > to.y && beast().y <= to.y + 3 && std::abs(beast().x - to.x) <= 1);
  }
}
struct WithHero : InWorld {
  WithHero() : InWorld(300) {}
};
/// The hero must stay beside or behind the player all the way, without leaps or halts.
TEST_F(WithHero, keepsUpWithThePlayer) {
  const auto hero = [&] { return scene.getActorSo(session().character.heroId()); };
  const auto apart = [](MapPoint a, MapPoint b) { return std::hypot(a.x - b.x, a.y - b.y); };
  goTo(mainTown, {60, 74});
  for (const MapCell to : {MapCell{60, 40}, MapCell{40, 60}, MapCell{60, 74}}) {
    ASSERT_TRUE(within(3, [&] { return hero(); }));
    step(1);
    scene.mainPlayerMoveToByGrid(0, to);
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
    const auto side = hero()->getGridPos(), me = scene.getMainPlayerVo()->getGridPos();
    EXPECT_TRUE(side.x != me.x || cellsBetween(side, me) > 1) << "at rest, the player and the hero hide each other";
  }
}
TEST_F(WithHero, standsStillWhenThePlayerDoes) {
  goTo(mainTown, {60, 74});
  for (const MapCell to : {MapCell{60, 40}, {55, 45}, {52, 40}, {45, 55}, {45, 50}, {47, 48}, {40, 60}, {50, 60}, {60, 74}}) {
    scene.mainPlayerMoveToByGrid(0, to);
    step(0.5);
    ASSERT_TRUE(within(30, [&] { return !scene.getMainPlayerIsMoving(); }));
    step(4);
    const auto at = [&] { return scene.getActorSo(session().character.heroId())->getGridPos(); };
    const MapCell before = at();
    EXPECT_FALSE(within(4, [&] { return at() != before; })) << to.x << ' ' << to.y;
  }
}
TEST_F(WithHero, walksAroundPeopleOnTheWay) {
  goTo(mainTown, {60, 74});
  World(session()).fight(mainTown, {});  // removes everybody else
  const auto walkTo = [&](MapCell to) {
    i64 farthest = 0;
    scene.mainPlayerMoveToByGrid(0, to);
    do {
      step(0.05);
      const auto* hero = scene.getActorSo(session().character.heroId());
      farthest = std::max(farthest, cellsBetween(hero->getGridPos(), scene.getMainPlayerVo()->getGridPos()));
    } while (scene.getMainPlayerIsMoving());
    return farthest;
  };
  step(1);
  walkTo({40, 60});
  for (const i64 y : {70, 71}) Population(session()).add({.kind = ACTOR_NPC, .pos_x = 54, .pos_y = y});
  EXPECT_LE(walkTo({60, 74}), 5);
}
TEST_F(WithHero, doesNotStandInFire) {
  World(session()).fight(mainTown, {});
  step(3);
  auto& state = session().character.temporary<WorldState>();
  const auto& hero = *std::ranges::find(state.beings, ACTOR_HERO, [](auto& b) { return b.info.kind; });
  const MapCell fire = hero.cell();
  state.traps.push_back({1, fire, state.now + 10});
  step(1);
  EXPECT_NE(hero.cell(), fire);
}
TEST_F(WithHero, isVisibleBesideABoss) {
  setTurns(session(), OfPlayer, 8);
  World(session()).fight(mainTown, std::array{Foes{7120200}});
  step(0.5);
  const i64 boss = the<TargetController>().getNearestMonster();
  scene.playerSkillAttack(10001, boss);
  int hidden = 0;
  for (double seconds = 0; seconds < 8; seconds += 0.1) {
    step(0.1);
    const auto hero = scene.getActorSo(session().character.heroId())->getGridPos(), at = scene.getActorSo(boss)->getGridPos();
    hidden += hero.x == at.x && hero.y < at.y && hero.y >= at.y - 2;
  }
  EXPECT_LT(hidden, 25);
}
TEST_F(WithHero, defendsAPlayerWhoDoesNotStrikeBack) {
  setTurns(session(), OfPlayer, 8);
  World(session()).fight(110, std::array{Foes{7120200}});  // on this map, no fight begins by itself
  step(0.5);
  sent<c2s::attack>();
  scene.mainPlayerMoveTo(0, scene.getActorVo(the<TargetController>().getNearestMonster())->getPosition());
  EXPECT_TRUE(within(15, [&] { return World(session()).lifeOfFoes() < 1; }));
  for (auto& cast : sent<c2s::attack>())
    EXPECT_EQ(cast.target_id, 0) << "the player strikes without having been told to: only the hero should";
}
/// On a new map, the hero must wait for the player's first blow. Otherwise the hero would kill the next boss while the player still sees
/// the last map.
TEST_F(WithHero, waitsForThePlayersFirstBlowOnANewMap) {
  setTurns(session(), OfPlayer, 8);
  const auto arrive = [this] {
    World(session()).fight(110, std::array{Foes{7120200}});  // on this map, no fight begins by itself
    step(0.3);
    return the<TargetController>().getNearestMonster();
  };
  const auto strike = [this](i64 boss) {  // the player may have to walk to the boss first
    scene.playerSkillAttack(10001, boss);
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
  setTurns(session(), OfPlayer, 8);
  World(session()).fight(mainTown, std::array{Foes{7120200}});
  step(0.5);
  scene.playerSkillAttack(10001, the<TargetController>().getNearestMonster());
  step(2);  // the hero also strikes
  const auto hero = [&] { return scene.getActorSo(session().character.heroId())->getPosition(); };
  const auto me = scene.getMainPlayerVo()->getGridPos();
  scene.mainPlayerMoveToByGrid(0, cellsBetween(me, {60, 40}) > 20 ? MapCell{60, 40} : MapCell{60, 74});
  step(0.3);
  for (MapPoint before = hero(); scene.getMainPlayerIsMoving(); before = hero()) {
    step(0.05);
    EXPECT_LT(std::hypot(hero().x - before.x, hero().y - before.y), 100) << "the hero leaps instead of walking";
  }
  EXPECT_LE(cellsBetween(scene.getActorSo(session().character.heroId())->getGridPos(), scene.getMainPlayerVo()->getGridPos()), 5);
}
/// The player, the hero, a pet and a beast must all be visible while they walk, even at a bend.
TEST_F(WithHero, allCompanionsAreVisible) {
  session().character.part<s2c::user_pet_data>().level = 100;
  send<c2s::pet_do>(i64(1));
  send<c2s::attack>(i64(0), MAGICPRIST_ZHSS, i64(0), i64(0));
  goTo(mainTown, {60, 74});
  World(session()).fight(mainTown, {});  // removes everybody from the way
  step(1);
  const auto isOneHidden = [&] {
    constexpr double wide = 24, high = 50;
    const auto& all = scene.getActors();
    return std::ranges::any_of(all, [&](auto& a) {
      return std::ranges::any_of(all, [&](auto& b) {
        const auto at = a->getPosition(), other = b->getPosition();
        return a != b && std::abs(at.x - other.x) < wide && std::abs(at.y - other.y) < high;
      });
    });
  };
  ASSERT_EQ(scene.getActors().size(), 4u);
  int frames = 0, hidden = 0;
  for (const MapCell to : {MapCell{60, 62}, {72, 62}, {60, 50}, {60, 62}, {48, 74}, {60, 74}}) {
    scene.mainPlayerMoveToByGrid(0, to);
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
  scene.mainPlayerMoveToByGrid(0, cellBeside((*other)->getGridPos(), DIRECTION_DOWN));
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
  const auto stands = [](auto& a) { return a->getKind() == ACTOR_NPC || (a->isPlayerType() && !a->isMainPlayerType()); };
  const auto& all = scene.getActors();
  for (int seconds = 0; seconds < 20; ++seconds, step(1))
    for (auto& a : all)
      for (auto& b : all)
        if (a != b && stands(a) && stands(b) && a->isPlayerType())
          ASSERT_TRUE(a->getGridPos().x != b->getGridPos().x || cellsBetween(a->getGridPos(), b->getGridPos()) > 2);
}
TEST_F(InWorld, aTouchBesideAnNpcDoesNotLeadOntoThem) {
  goTo(mainTown, {60, 74});
  World(session()).fight(mainTown, {});  // removes everybody else
  step(0.3);
  const auto me = [&] { return scene.getMainPlayerVo()->getGridPos(); };
  const auto from = me();
  const MapCell npc{from.x + 3, from.y};
  Population(session()).add({.kind = ACTOR_NPC, .pos_x = npc.x, .pos_y = npc.y});
  step(0.3);
  the<Screen>().touchBegan(640 + 3 * 48, 360 + 32);  // right below the NPC
  the<Screen>().touchEnded(640 + 3 * 48, 360 + 32);
  step(4);
  EXPECT_NE(me(), from);
  EXPECT_TRUE(me().x != npc.x && cellsBetween(me(), npc) <= 2)
      << me().x - npc.x << " cells to the right of the NPC beside whom the player should stand, and below by " << me().y - npc.y;
}
TEST_F(InWorld, aBeastDoesNotHideTheBossThatItFights) {
  send<c2s::attack>(i64(0), MAGICPRIST_ZHSS, i64(0), i64(0));
  setTurns(session(), OfPlayer, 8);
  World(session()).fight(101, {});
  const MapCell me = World(session()).getCell();  // an open place: at a wall, there may be no room for both beside the boss
  const auto& equal = *getMonster(7120200);
  Population population(session());
  population.addOne(equal, {me.x - 3, me.y}, population.toughnessOf(equal));
  step(0.5);
  const i64 boss = the<TargetController>().getNearestMonster();
  scene.playerSkillAttack(10001, boss);
  step(6);  // the beast may have to walk around the boss
  int hidden = 0, away = 0;
  for (int frames = 0; frames < 50 && scene.getActorSo(boss); ++frames, step(0.1)) {
    const auto at = scene.getActorSo(boss)->getGridPos();
    for (auto& a : scene.getActors()) {
      if (!a->isMainSummon()) continue;
      const i64 far = cellsBetween(a->getGridPos(), at);
      hidden += a->getGridPos().y >= at.y && far <= 1;
      away += far > blowsReach(2);
    }
  }
  EXPECT_LT(hidden, 10);
  EXPECT_LT(away, 10) << "the beast bites from too far away";
}
constexpr double lasting = 300;  // the strength of a monster that survives the test
TEST_F(InWorld, aBeastStandsBesideItsEnemy) {
  send<c2s::attack>(i64(0), MAGICPRIST_ZHSS, i64(0), i64(0));
  World(session()).fight(105, {});  // removes everybody else
  step(1);
  scene.mainPlayerMoveToByGrid(0, {7, 92});  // an open place without walls or trees
  step(4);
  const auto& kinds = table<MonsterTypeData>().all();
  const auto& ordinary = *std::ranges::find(kinds, 0, &MonsterTypeData::type);
  const MapCell me = World(session()).getCell();
  for (const i64 aside : {-2, 2}) Population(session()).addOne(ordinary, {me.x + aside, me.y}, lasting);
  step(0.5);
  const i64 enemy = the<TargetController>().getNearestMonster();
  scene.playerSkillAttack(10001, enemy);
  step(3);
  const auto& beings = session().character.temporary<WorldState>().beings;
  const auto& beast = *std::ranges::find_if(beings, &Being::isSummoned);
  int hidden = 0;
  for (int frames = 0; frames < 50; ++frames, step(0.1))
    for (auto& b : beings) hidden += b.isMonster() && Sight(session()).clash(beast, beast.cell(), b);
  EXPECT_LT(hidden, 25);
  EXPECT_FALSE(session().character.temporary<WorldState>().me.isDead());
}
TEST_F(InWorld, aSmallMonsterComesOutFromBehindThePlayer) {
  World(session()).fight(105, {});  // removes everybody else
  step(1);
  scene.mainPlayerMoveToByGrid(0, {7, 92});
  step(4);
  const auto& kinds = table<MonsterTypeData>().all();
  const MapCell me = World(session()).getCell();
  Population(session()).addOne(*std::ranges::find(kinds, 0, &MonsterTypeData::type), {me.x, me.y - 3}, lasting);
  step(0.5);
  scene.playerSkillAttack(10001, the<TargetController>().getNearestMonster());
  const auto& state = session().character.temporary<WorldState>();
  int hidden = 0, bites = 0;
  for (int frames = 0; frames < 100; ++frames, step(0.1))
    for (auto& b : state.beings) {
      hidden += b.isMonster() && b.cell() == cellBeside(state.me.cell(), DIRECTION_UP);
      bites += b.isMonster() && b.angry && cellsBetween(b.cell(), state.me.cell()) == 1;
    }
  EXPECT_GT(bites, 15);
  EXPECT_LT(hidden, 10);
  EXPECT_FALSE(state.me.isDead());
}
/// A boss that walks about stands still now and then. If it is struck at such a moment, it must react at once.
TEST_F(InWorld, aBossReactsAtOnceToABlow) {
  for (int turn = 0; turn < 5; ++turn) {
    World world(session());
    world.fight(mainTown, {});  // removes everybody else
    world.healAll();
    const MapCell me = world.getCell();
    Population(session()).addOne(*getMonster(7120200), {me.x - 2, me.y}, 5);
    step(0.3);  // until the boss is in view
    world.beatFoes(1);
    const i64 boss = session().character.temporary<WorldState>().beings.back().info.role_id;
    const auto strikes = [&] { return scene.getActorSo(boss) && scene.getActorSo(boss)->isAttState(); };  // a blow counts even if it misses
    EXPECT_TRUE(within(1.5, strikes)) << turn;
  }
}
TEST_F(InWorld, thePlayerStandsBesideTheBoss) {
  meetAnEqual();
  step(0.5);
  const i64 boss = the<TargetController>().getNearestMonster();
  scene.playerSkillAttack(10001, boss);
  step(4);
  ASSERT_TRUE(scene.getActorSo(boss));
  const auto at = scene.getActorSo(boss)->getGridPos(), me = scene.getMainPlayerVo()->getGridPos();
  EXPECT_EQ(std::abs(at.x - me.x), 2);
  EXPECT_LE(std::abs(at.y - me.y), 2);
  EXPECT_FALSE(sent<c2s::attack>().empty());
}
TEST_F(InWorld, nobodyStandsOnThePlayersCell) {
  const auto enemy = the<TargetController>().getNearestMonster();
  scene.mainPlayerMoveTo(0, scene.getActorVo(enemy)->getPosition());
  ASSERT_TRUE(within(20, [&] { return !scene.getMainPlayerIsMoving(); }));
  const auto me = scene.getMainPlayerVo()->getGridPos();
  const auto isThere = [me](auto& a) { return !a->isMainPlayerType() && !a->isDie() && a->getGridPos() == me; };
  EXPECT_TRUE(within(4, [&] { return std::ranges::none_of(scene.getActors(), isThere); }))
      << "a monster stays in the player's own place, instead of making way between two blows";
}
TEST_F(InWorld, packsStandWhereTheyAreVisible) {
  goTo(110, {52, 50});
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
  goTo(166, {52, 50});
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
  World(session()).fight(166, {});
  auto& state = session().character.temporary<WorldState>();
  const Sight sight(session());
  int fights = 0, hidden = 0;
  for (i64 y = 10; y < 100; y += 3)
    for (i64 x = 10; x < 80; x += 3) {
      const MapCell me{x, y}, from{x + 6, y + 3};
      if (!sight.isOpen(me) || !sight.isOpen(from)) continue;
      state.beings.clear();
      state.me.info.pos_x = x;
      state.me.info.pos_y = y;
      World(session()).healAll();
      Population(session()).addOne(*getMonster(7120200), from, 5);
      World(session()).beatFoes(1);
      step(4);
      ++fights;
      hidden += !sight.isOpen(state.beings.back().cell());
    }
  ASSERT_GT(fights, 100);
  EXPECT_LT(hidden * 20, fights);
}
/// While the player sits on a mount, the hero must not stand so close to a townsman that one hides the other.
TEST_F(InWorld, theHeroKeepsAwayFromATownsman) {
  login(Warrior, 300);
  World(session()).fight(mainTown, {});
  auto& state = session().character.temporary<WorldState>();
  Population(session()).addHero();
  step(0.3);
  state.rides = true;
  const auto put = [](Being& b, MapCell at) {
    b.info.pos_x = at.x;
    b.info.pos_y = at.y;
  };
  for (const MapCell at : {MapCell{46, 51}, {46, 54}, {50, 51}, {50, 54}})
    Population(session()).add({.kind = ACTOR_NPC, .pos_x = at.x, .pos_y = at.y});
  const auto hero = [&]() -> Being& { return *std::ranges::find(state.beings, ACTOR_HERO, [](auto& b) { return b.info.kind; }); };
  put(state.me, {48, 52});
  put(hero(), {47, 52});
  step(2.5);
  ASSERT_TRUE(state.rides);
  EXPECT_FALSE(Sight(session()).isCrowded(hero(), hero().cell()));
}
/// Wherever a rider stops beside a townsman, and from whatever side the hero comes, the hero must find a place that hides nobody, and stay
/// there.
TEST_F(WithHero, findsAPlaceBesideATownsman) {
  constexpr i64 around = 3;
  constexpr MapCell npc{48, 50};
  World(session()).fight(mainTown, {});  // removes everybody else
  auto& state = session().character.temporary<WorldState>();
  Population(session()).add({.kind = ACTOR_NPC, .pos_x = npc.x, .pos_y = npc.y});
  auto& hero = *std::ranges::find(state.beings, ACTOR_HERO, [](auto& b) { return b.info.kind; });
  const auto put = [](Being& b, MapCell at) {
    b.info.pos_x = at.x;
    b.info.pos_y = at.y;
  };
  for (i64 x = -around; x <= around; ++x)
    for (i64 y = -around; y <= around; ++y)
      for (const Direction side : {DIRECTION_UP, DIRECTION_LEFT, DIRECTION_RIGHT, DIRECTION_DOWN}) {
        const MapCell me{npc.x + x, npc.y + y};
        if (me == npc) continue;
        sitBeforeTheScreen();
        state.rides = true;
        put(state.me, me);
        put(hero, cellBeside(me, side, 2));
        step(2.5);
        const MapCell rests = hero.cell();
        EXPECT_FALSE(Sight(session()).isCrowded(hero, rests)) << x << ' ' << y << ' ' << side;
        EXPECT_FALSE(within(0.6, [&] { return hero.cell() != rests; })) << x << ' ' << y << ' ' << side;
      }
}
