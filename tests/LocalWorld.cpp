#include "base/chance.h"
#include "core/account/connection.h"
#include "core/data/gamedata.h"
#include "core/path/resmanager.h"
#include "inworld.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/car.h"
#include "localserver/casting.h"
#include "localserver/growth.h"
#include "localserver/recharge.h"
#include "localserver/rivals.h"
#include "localserver/tasks.h"
#include "localserver/world.h"
#include "localserver/worldstate.h"
#include "platform/os/clock.h"
#include "platform/os/files.h"
#include "platform/widget/screen.h"
#include "qngame/screen/Login/messages.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/AI/AIController.h"
#include "qngame/world/NpcView/messages.h"
#include "qngame/world/Scene/DropController.h"
#include "qngame/world/Scene/MapUtil.h"
#include "qngame/world/Skill/SkillConsts.h"
#include "qngame/world/Skill/SkillController.h"
#include "qngame/world/Skill/trained.h"
#include "qngame/world/Task/taskController.h"
#include "seen.h"
#include "veteran.h"

namespace {
constexpr MapCell bossPlace{76, 69};  // where the boss of InWorld::field stands
bool isHurt() {
  const auto me = the<SceneController>().getMainPlayerVo();
  return me->getHp() < me->getMaxHp();
}
/// Puts an item on the player's map, so far away that the player doesn't pick it up by walking. It lies there for some seconds, or until
/// the player leaves the map. Then the server keeps the best of such things for the player.
void leaveOnTheGround(Session& s, i64 item, double seconds) {
  auto& state = s.character.temporary<WorldState>();
  ++state.lastId;
  state.drops.push_back({{.drop_id = state.lastId, .item_type = item, .count = 1, .pos_x = 1, .pos_y = 1}, state.now + seconds});
}
}  // namespace

TEST_F(InWorld, theReadyCharacterStartsInAFieldOfItsLevel) {
  constexpr i64 fieldOfLevel40 = 110;
  const auto me = scene.getMainPlayerVo();
  ASSERT_TRUE(me);
  EXPECT_EQ(scene.getCurMapId(), fieldOfLevel40);
  EXPECT_EQ(the<MainPlayData>().mapId, fieldOfLevel40);
  EXPECT_NEAR(double(me->getHp()) / double(me->getMaxHp()), 1, 0.001);  // a monster may have scratched the player
}
TEST_F(InWorld, monstersDieReturnAndDropItems) {
  goTo(field, {52, 50});
  const auto isThere = [](i64 id) { return the<TargetController>().checkIsMonsterCanAttack(id); };
  const i64 first = kill();
  ASSERT_TRUE(first);
  EXPECT_TRUE(within(3, [&] { return !scene.getActorVo(first); }));
  EXPECT_TRUE(within(30, [&] { return isThere(first); }));
  const auto& drops = the<DropController>().getDrops();
  for (int fights = 0; drops.empty() && fights < 20; ++fights) ASSERT_TRUE(kill());
  const auto drop = drops.begin()->second;
  const auto owned = [&] {
    return drop.item_type == GoldCoin ? the<MainPlayData>().getPlayerMoneyByType(GoldCoin)
                                      : the<BagController>().getItemCount(drop.item_type);
  };
  const i64 had = owned();
  scene.mainPlayerMoveTo(thisMap, drop.at);
  EXPECT_TRUE(within(10, [&] { return !the<DropController>().getDropVoById(drop.id); }));
  EXPECT_GE(owned(), had + drop.count);  // the player may have picked up others on the way
}
/// Monsters of an event without bosses must come back. Otherwise the event would be over once the first packs have fallen.
TEST_F(InWorld, monstersOfAnEventWithoutBossesReturn) {
  constexpr i64 drillGround = 521;
  const EventMap event{drillGround, fairOdds};
  goTo(drillGround, {40, 40});
  const i64 first = kill();
  ASSERT_TRUE(first);
  EXPECT_TRUE(within(40, [&] { return the<TargetController>().checkIsMonsterCanAttack(first); }));
}
TEST_F(InWorld, newcomersAreNotAttacked) {
  constexpr i64 firstVillage = 101, harsherField = 106, festivalBeast = 1030007;
  goTo(firstVillage, {9, 99});
  World(session()).healAll();  // the player may have been hurt before
  step(0.1);
  EXPECT_FALSE(within(60, isHurt));
  goTo(mainTown, {44, 95});
  EXPECT_TRUE(std::ranges::count(scene.getAllMonstersVo(), festivalBeast, &ActorVo::getConfigID));
  EXPECT_FALSE(within(60, isHurt));
  goTo(harsherField, {9, 99});
  EXPECT_TRUE(within(60, isHurt));
}
struct Beginner : InWorld {
  Beginner() : InWorld(1) {}
};
/// If beginners stop fighting a monster, it must give up, too.
TEST_F(Beginner, isNotFollowedByAMonster) {
  constexpr i64 villageWithWolves = 101;
  goTo(villageWithWolves, {9, 99});
  for (int blows = 0; blows < 20 && !isHurt(); ++blows) {  // some monsters die at the first blow, and don't strike back
    scene.playerSkillAttack(MAGICWARRIOR_FAN, the<TargetController>().getNearestMonster());
    std::ignore = within(10, isHurt);
  }
  ASSERT_TRUE(isHurt());
  // Gives the monster time to forget the last blow. Without healing, a player with little life would fight back by themselves.
  for (int second = 0; second < 8; ++second, step(1)) World(session()).healAll();
  EXPECT_FALSE(within(10, isHurt));
}
TEST_F(InWorld, aJourneyContinuesWithAWalk) {
  std::string arrived;
  scene.mainPlayerMoveToByGrid(mainTown, {60, 74}, [&](bool) { arrived = "in the city"; });
  EXPECT_TRUE(within(10, [&] { return !arrived.empty(); }));
  EXPECT_EQ(scene.getCurMapId(), mainTown);
  EXPECT_TRUE(scene.isInSafeArea());
  EXPECT_EQ(scene.getMainPlayerVo()->getGridPos(), (MapCell{60, 74}));
}
TEST_F(InWorld, deadPlayersRise) {
  for (auto [button, map] : {std::pair<const char*, i64>{"btnHere", field}, {"btnTown", mainTown}}) {
    goTo(field, {52, 50});
    World(session()).hurtPlayer(deadly);
    step(0.5);
    EXPECT_TRUE(scene.canNotMove());
    EXPECT_FALSE(the<ViewManager>().isOpened("DeadView"));  // this window opens only after the fall has been seen
    step(1);
    click("DeadView", button);
    step(0.3);
    EXPECT_FALSE(scene.canNotMove());
    EXPECT_EQ(scene.getCurMapId(), map);
    EXPECT_GT(the<MainPlayData>().getAttr(ROLEATTRIB_HP), 0);
    EXPECT_FALSE(the<ViewManager>().isOpened("DeadView"));
  }
}
TEST_F(InWorld, skillsOnTheBarStrikeTheNearestEnemy) {
  goTo(field, {52, 50});
  click("HudSkillView", "skills.0");
  const i64 target = scene.getMainPlayerTargetId();
  ASSERT_TRUE(target);
  const bool isStruck = within(10, [&] {
    if (scene.getMainPlayerSo()->getStatesConsts() == States::Idle) click("HudSkillView", "skills.0");  // the monster may have walked on
    return scene.getActorVo(target)->getHp() < scene.getActorVo(target)->getMaxHp();
  });
  ASSERT_TRUE(isStruck);
  step(0.2);
  EXPECT_EQ(text("HudSkillView", "skills.0.cd"), "2");
}
TEST_F(InWorld, noTouchOnASkillIsLost) {
  teach(session(), MAGICPRIST_HEAL, 1);
  goTo(mainTown, {60, 74});
  const auto heals = [&] {
    the<SkillController>().setCd(MAGICPRIST_HEAL, 0);
    std::ignore = sent<c2s::attack>();
    click("HudSkillView", "moreSkills.0");  // the skill that was taught above
    step(1);
    return std::ranges::count(sent<c2s::attack>(), i64(MAGICPRIST_HEAL), &c2s::attack::magic_type);
  };
  scene.playerSkillAttack(MAGICPRIST_HIDE, 0);
  step(0.1);
  EXPECT_EQ(heals(), 1) << "a touch on a skill is lost while another one is cast";
  scene.mainPlayerMoveToByGrid(thisMap, {60, 84});
  step(0.3);
  EXPECT_EQ(heals(), 1) << "a touch on a skill is lost while the player walks";
  EXPECT_TRUE(within(5, [&] { return scene.getMainPlayerVo()->getGridPos() == MapCell(60, 84); }))
      << "the skill has ended the player's walk";
  the<AIController>().setAIState(AI_STATA_KILLLMONSTER);
  EXPECT_EQ(heals(), 1) << "a touch on a skill is lost while auto-battle waits for enemies";
}
TEST_F(InWorld, thePlayerFollowsTheFinger) {
  enterAlone(field);
  step(0.3);
  const auto from = scene.getMainPlayerPosition();
  the<Screen>().touchBegan(840, 360);  // to the right of the player, who is in the middle of the screen
  step(3);
  EXPECT_GT(scene.getMainPlayerPosition().x, from.x + 400);  // the player walks on as long as the finger stays down
  the<Screen>().touchEnded(840, 360);
  EXPECT_TRUE(within(3, [&] { return !scene.getMainPlayerIsMoving(); }));
}
TEST_F(InWorld, everyDropIsAnItem) {
  goTo(field, bossPlace);  // bosses drop the most
  for (int fights = 0; fights < 8; ++fights) kill();
  const auto& drops = the<DropController>().getDrops();
  EXPECT_GT(drops.size(), 4u);
  for (auto& [id, drop] : drops) EXPECT_TRUE(getItemData(drop.item_type)) << drop.item_type;
  const auto promised = getDropShowData(weakBoss)->drop_show_item;  // the items that the boss's window shows
  EXPECT_TRUE(std::ranges::any_of(drops, [&](auto& drop) { return std::ranges::count(promised, drop.second.item_type); }));
}
TEST_F(InWorld, aDugItemIsInTheBagAtOnce) {
  World(session()).fight(field, std::array{Foes{weakBoss}});
  World(session()).beatFoes(deadly);
  step(0.2);
  const auto lying = the<DropController>().getDrops().size();
  const auto firstFree = Belongings(session()).freeCell();
  const i64 fallenBoss = session().character.temporary<WorldState>().beings.back().info.role_id;
  send<c2s::dig_corpse>(fallenBoss);
  step(0.2);
  EXPECT_EQ(the<DropController>().getDrops().size(), lying);
  EXPECT_NE(Belongings(session()).freeCell(), firstFree);
}
/// Bosses in the fields die every few minutes. If auto-battle dug each of them, nothing of the day's digs would be left after a night.
TEST_F(InWorld, bossesInTheFieldsUseUpNoDigs) {
  constexpr i64 forest = 156, bossOfTheForest = 1560200;
  World(session()).fight(forest, std::array{Foes{bossOfTheForest}});
  World(session()).beatFoes(deadly);
  const i64 digs = the<MainPlayData>().setAndGetMainPlayerDigTimes();
  the<AIController>().setAIState(AI_STATA_KILLLMONSTER);
  step(10);  // time enough to dig the boss
  EXPECT_GT(digs, 0);
  EXPECT_EQ(the<MainPlayData>().setAndGetMainPlayerDigTimes(), digs);
}
/// Players with a full bag who walk over many drops must read once that it is full, not for each drop.
TEST_F(InWorld, aFullBagIsReportedOnce) {
  constexpr i64 sword = 1011070;
  goTo(field, bossPlace);
  World world(session());
  world.beatFoes(deadly);
  Belongings own(session());
  while (own.freeCell()) own.give(sword);
  step(0.1);
  dropTips(*this);
  for (auto& [id, drop] : the<DropController>().getDrops()) {
    const auto cell = MapUtil::getGridByPixel(field, drop.at);
    if (cellsBetween(cell, bossPlace) > 8) continue;
    for (int steps = 0; world.getCell() != cell && steps < 20; ++steps)
      world.walk(cellBeside(world.getCell(), directionTo(world.getCell(), cell)));
  }
  step(0.1);
  EXPECT_EQ(std::ranges::count(tipsSeen(*this), "你背包已满，请整理"), 1);
}
static bool isInPrizeStorage(Session& s, i64 item) {
  const auto& waiting = Belongings(s).packages().at(PACKAGE_TYPE_BOSS_PRIZE_STORAGE);
  return std::ranges::any_of(waiting, [=](auto& w) { return w.second.item_type == item; });
}
TEST_F(InWorld, aFullBagStillTakesRareAndStackableItems) {
  constexpr i64 sword = 1011070, inscription = 3052001, stones = 60020001;
  constexpr i64 gem = 50010100;       // gems lie in a storage of their own, not in the bag
  constexpr i64 newStack = 60031001;  // something that can be stacked, but of which the player has none yet
  goToTown();
  Belongings own(session());
  own.give(inscription);
  own.give(stones);
  ASSERT_FALSE(own.count(newStack));
  while (own.freeCell()) own.give(sword);
  const i64 swords = own.count(sword);
  step(0.1);

  const auto dropBelowPlayer = [&](i64 item) {  // for ten seconds; returns the drop's id
    auto& state = session().character.temporary<WorldState>();
    const auto cell = state.me.cell();
    ++state.lastId;
    const s2c::drop_info lying{.drop_id = state.lastId, .item_type = item, .count = 1, .pos_x = cell.x, .pos_y = cell.y};
    state.drops.push_back({lying, state.now + 10});
    server(lying);
    return lying.drop_id;
  };
  const auto tryToTake = [&](i64 item) {
    const i64 had = wealthOf(session())[item];
    const i64 drop = dropBelowPlayer(item);
    const bool isExpected = the<DropController>().canTake(*the<DropController>().getDropVoById(drop));
    send<c2s::pick_drop>(drop);
    step(0.1);
    const i64 gained = wealthOf(session())[item] - had;
    EXPECT_EQ(gained, isExpected ? 1 : 0) << item;
    return gained > 0;
  };
  // Hunts bring many inscriptions. So these don't count as rare, and each takes a cell of its own.
  for (i64 item : {sword, inscription}) EXPECT_FALSE(tryToTake(item)) << item;
  for (i64 item : {newStack, stones, gem, i64(GoldCoin)}) EXPECT_TRUE(tryToTake(item)) << item;

  step(10);  // until the drops have vanished from the ground; the best of them go to the prize storage
  EXPECT_TRUE(isInPrizeStorage(session(), inscription));
  EXPECT_FALSE(isInPrizeStorage(session(), newStack));
  EXPECT_EQ(own.count(newStack), 1);
  EXPECT_EQ(own.count(sword), swords - 1) << "only newStack needs a cell of its own: one ordinary sword should make room for it";
}
TEST_F(InWorld, leavingAMapTakesRareDropsAlong) {
  constexpr i64 ring = 4010070;
  leaveOnTheGround(session(), ring, 10);  // for ten seconds, but the player leaves at once
  const i64 had = Belongings(session()).count(ring);
  World(session()).enterMap(mainTown);
  EXPECT_EQ(Belongings(session()).count(ring), had + 1);
}
TEST_F(InWorld, leavingWithAFullBagLosesNoRareItem) {
  constexpr i64 sword = 1011070, ring = 4010070;
  Belongings own(session());
  while (own.freeCell()) own.give(sword);
  const i64 rings = own.count(ring);
  const i64 swords = own.count(sword);
  for (i64 item : {sword, ring}) leaveOnTheGround(session(), item, 10);  // for ten seconds, but the player leaves at once
  World(session()).enterMap(mainTown);
  EXPECT_EQ(own.count(ring), rings + 1);
  EXPECT_EQ(own.count(sword), swords - 1) << "in a full bag, one ordinary sword should make room for the ring";
}
/// In a full bag, better gear from the ground must replace weaker gear. Weaker gear must stay on the ground.
TEST_F(InWorld, aFullBagMakesRoomForBetterGear) {
  constexpr i64 sword = 1011070, better = 1011110, worse = 1011050;
  Belongings own(session());
  while (own.freeCell()) own.give(sword);
  for (i64 item : {better, worse}) leaveOnTheGround(session(), item, 1);
  const i64 had = own.count(sword);
  step(2);
  EXPECT_EQ(own.count(better), 1);
  EXPECT_EQ(own.count(worse), 0);
  EXPECT_EQ(own.count(sword), had - 1);
}
/// In a full bag, better finds must not replace the copies that the player needs to fuse the worn piece.
TEST_F(InWorld, aFullBagKeepsCopiesForAFusion) {
  constexpr i64 sword = 1011070, better = 1011090, staff = 1012070;
  Belongings own(session());
  own.put({.item_type = sword, .item_num = 1, .grid = 1, .package_type = PACKAGE_TYPE_EQUIP_NORMAL});
  while (own.freeCell()) own.give(staff);
  const i64 copies = own.count(sword);  // in the beginning, one more than a fusion needs
  const i64 had = own.count(better);
  for (int n = 0; n < 2; ++n) leaveOnTheGround(session(), better, 1);
  step(2);
  EXPECT_EQ(own.count(sword), copies - 1);
  EXPECT_EQ(own.count(better), had + 1);
}
/// In the morning, a player must still have gear that can be worn now, and not only better gear for the next turn of reincarnation.
TEST_F(InWorld, aFullBagKeepsGearForTheCurrentTurn) {
  constexpr i64 worn = 1011050, forNow = 1011070, forNextTurn = 1011090, staff = 1012070;
  setTurns(session(), OfPlayer, 2);
  Belongings own(session());
  own.put({.item_type = worn, .item_num = 1, .grid = 1, .package_type = PACKAGE_TYPE_EQUIP_NORMAL});
  emptyBag(session());
  own.give(forNow, 2);
  while (own.freeCell()) own.give(staff);

  // In the full bag, a sword from the ground can only take the place of a weaker sword, not of a staff. The first of these two does so. The
  // second must not, as it would replace the last sword that can be worn now.
  for (int n = 0; n < 2; ++n) leaveOnTheGround(session(), forNextTurn, 1);
  step(2);
  EXPECT_EQ(own.count(forNow), 1);
  EXPECT_EQ(own.count(forNextTurn), 1);
}
TEST_F(InWorld, droppedGearSuitsThePlayer) {
  constexpr i64 bossOfLevel26 = weakBoss;
  constexpr i64 bossOfLevel2000 = 3390200;
  const auto turnsToWear = [&](i64 boss) {
    World(session()).fight(field, std::array{Foes{.monster = boss, .num = 5}});
    World(session()).beatFoes(deadly);
    step(0.2);
    i64 most = 0;
    for (auto& [id, drop] : the<DropController>().getDrops())
      if (getNewItemType(drop.item_type) == ITEM_SORT_NORMAL_EQUIPMENT)
        most = std::max(most, ReqLevel::of(getItemData(drop.item_type)->level_require).turns);
    return most;
  };
  setTurns(session(), OfPlayer, 30);
  EXPECT_LE(turnsToWear(bossOfLevel26), 1);
  const i64 most = turnsToWear(bossOfLevel2000);
  // There is gear for 28, 30 and 32 turns. The best that has fallen may be for a little less than the player's 30, but never for more.
  EXPECT_GE(most, 28);
  EXPECT_LE(most, 31);
}
TEST_F(InWorld, aCartMovesInTheGivenDirection) {
  constexpr i64 cart = 5001;
  const i64 id = Car(session()).add(cart, World(session()).getCell());
  step(0.5);
  ASSERT_TRUE(scene.getCarSo(the<MainPlayData>().playerId));
  const auto cell = [&] { return scene.getActorVo(id)->getGridPos(); };
  const auto from = cell();
  for (int n = 0; n < 3; ++n) {
    scene.trySendMapCarmove(id, DIRECTION_UP);
    step(0.6);
  }
  EXPECT_LE(cell().y, from.y - 2);
}
TEST_F(InWorld, aLostConnectionLeavesThePlayerInPlace) {
  goTo(field, {52, 50});
  scene.mainPlayerMoveToByGrid(thisMap, {45, 50});
  step(5);
  line().cut();
  const auto isStuck = [&] { return scene.getCurMapId() && scene.canNotMove(); };
  ASSERT_TRUE(within(30, [&] { return !isStuck(); }));
  step(5);  // until the client has the connection again
  EXPECT_EQ(scene.getCurMapId(), field);
  EXPECT_LE(cellsBetween(scene.getMainPlayerVo()->getGridPos(), {45, 50}), 1);
}
TEST_F(InWorld, closingTheGameLeavesADungeon) {
  const i64 home = scene.getCurMapId();
  constexpr i64 cave = 708, guard = 7080001;
  World(session()).fight(cave, std::array{Foes{.monster = guard, .num = 3}});
  step(0.5);
  const std::string account = getServer().character.write();
  restart();
  getServer().character = Character::read(account);
  login();
  EXPECT_EQ(the<MainPlayData>().mapId, home);
}
TEST_F(InWorld, theLastEnemyIsFoundFromADistance) {
  World world(session());
  world.fight(field, std::array{Foes{weakBoss}});
  step(0.5);
  constexpr i64 outOfSight = 24;  // cells
  const MapCell from = world.getCell();
  scene.mainPlayerMoveToByGrid(thisMap, from.x > 50 ? MapCell{45, 50} : MapCell{76, 69});  // whichever is far away
  ASSERT_TRUE(within(20, [&] { return cellsBetween(from, world.getCell()) > outOfSight; }));
  EXPECT_TRUE(the<TargetController>().getNearestMonster());
}
struct NewcomerInWorld : InWorld {
  NewcomerInWorld() : InWorld(1) {}
  static constexpr i64 herb = 1010101, offered = 1010199;  // offered: a thing that only features of these tests offer
  i64 beginToGather(i64 thing = herb) {
    constexpr i64 village = 101;
    goTo(village, {30, 60});
    const auto plant = scene.getInteractiveByConfigId(thing);
    if (!plant) throw Error("nothing grows here");
    const i64 id = plant->getId();
    scene.mainPlayerMoveTo(thisMap, plant->getPosition(), [id](bool) { send<c2s::active_mapinteractive>(id, i64(0)); }, plant->getRange());
    EXPECT_TRUE(within(15, [] { return ask(Ask::isInCaiji{}); }));
    return id;
  }
};
TEST_F(NewcomerInWorld, plantsCanBeGathered) {
  const i64 plant = beginToGather();
  EXPECT_TRUE(within(4, [] { return !ask(Ask::isInCaiji{}); }));
  EXPECT_TRUE(within(1, [&] { return !scene.getActorVo(plant); }));
}
/// A feature must be notified only of the things that it offers itself, since it doesn't check which thing was gathered.
TEST_F(NewcomerInWorld, otherFeaturesAreNotNotified) {
  static i64 gathered;
  gathered = 0;
  const Gathering feature{[](Session&, i64) { return std::vector<Gathering::Thing>{{offered, "矿石"}}; },
                          [](Session&, i64) { ++gathered; }};
  const i64 plant = beginToGather();
  EXPECT_TRUE(within(5, [&] { return !scene.getActorVo(plant); }));
  EXPECT_EQ(gathered, 0);
  beginToGather(offered);
  EXPECT_TRUE(within(5, [] { return gathered == 1; }));
}
/// When the last thing that counts today has been gathered, the others must disappear: gathering them would give nothing.
TEST_F(NewcomerInWorld, thingsThatNoLongerCountDisappear) {
  static bool wanted;  // static, since features give the server plain functions
  wanted = true;
  const auto things = [](Session&, i64) {
    return wanted ? std::vector<Gathering::Thing>{{offered, "贝壳"}} : std::vector<Gathering::Thing>{};
  };
  const auto onGathered = [](Session&, i64) { wanted = false; };
  const Gathering feature{things, onGathered};
  beginToGather(offered);
  EXPECT_TRUE(within(5, [] { return !wanted; }));
  EXPECT_TRUE(within(1, [&] { return !scene.getInteractiveByConfigId(offered); }));
}
TEST_F(NewcomerInWorld, aDeadPlayerGathersNothing) {
  const i64 plant = beginToGather();
  World(session()).hurtPlayer(deadly);
  step(4);  // by then, a living player would have gathered it
  EXPECT_TRUE(scene.getActorVo(plant));
  EXPECT_FALSE(ask(Ask::isInCaiji{}));
}

TEST(LocalServer, noTwoPlayersHaveTheSameName) {
  std::set<std::string> names;
  for (i64 order = 1; order <= rivals; ++order) names.insert(rivalAt(order).name);
  EXPECT_EQ(std::ssize(names), rivals);
}
/// Does with each item of the bag everything that a player can do with items. say: sends a message to the server.
static void useBag(Session& s, const auto& say) {
  const auto bag = Belongings(s).packages().at(PACKAGE_TYPE_NORMAL);  // a copy, since the bag changes
  for (auto& [cell, item] : bag) {
    say(c2s::use_item{.item_id = item.item_id, .num = 1});
    say(c2s::put_on_equip{item.item_id, PACKAGE_TYPE_EQUIP_NORMAL, getEquipPosByItemType(item.item_type)});
    say(c2s::sell_item{item.item_id, 1});
    const i64 nextLevel = item.item_type + 10;
    say(c2s::item_formula{.item_type = nextLevel, .item_ids = {item.item_id}, .num = 1});
    say(c2s::equipment_recycling{PACKAGE_TYPE_NORMAL, {item.item_id}});
  }
}
/// The local server must run without any part of the client, as it does in its own program.
TEST(LocalServer, needsNoClient) {
  const TemporaryFolder folder;
  ::Run run;
  const auto& errors = run.add<ErrorLog>().reports;
  run.add<Clock>();
  run.add<Files>("assets", folder.path);
  run.add<ConfigManager>();
  run.add<GameData>();
  run.add<ResManager>();
  GameServer server;
  std::map<MsgId, int> received;  // how many messages of each kind the client gets
  auto& session = server.connect([&](MsgId id, Bytes) { ++received[id]; });
  const auto say = [&](const auto& m) { server.received(session, messageId<std::remove_cvref_t<decltype(m)>>(), codec::encode(m)); };
  say(c2s::auth{});
  say(c2s::enter_game{server.character.id});
  EXPECT_EQ(received[messageId<s2c::enter_map>()], 1);

  World world(session);
  constexpr i64 field = InWorld::field;
  constexpr i64 village = 101;
  for (i64 map : {field, village, mainTown}) {
    world.enterMap(map, {52, 50});
    for (int ticks = 0; ticks < 2000; ++ticks) {
      if (ticks % 50 == 0)  // strikes whoever may be on the map
        for (i64 id = 100001; id < 100100; ++id) say(c2s::attack{.target_id = id, .magic_type = MAGICWARRIOR_FAN});
      server.tick(0.05);
    }
  }
  EXPECT_GT(received[messageId<s2c::drop_info>()], 0);
  constexpr i64 boss = 7120200, otherBoss = 7210200;
  world.fight(field, std::array{Foes{boss}, Foes{otherBoss}});  // the death of bosses has the most consequences
  world.beatFoes(deadly);

  constexpr i64 sponsorship = 2003;  // the number of its payment
  recharge(session, sponsorship);
  constexpr i64 boxOfGear = 60016403, boxOfStones = 60017001, experience = 60011905, stone = 60020001;
  for (i64 type : {boxOfGear, boxOfStones, experience, stone}) Belongings(session).give(type, 5);
  useBag(session, say);
  say(c2s::quick_buy{stone, 3});

  const i64 task = mainTaskOf(session);
  const auto req = getTaskReqData(task);
  countForTask(session, req.type, req.id, req.num);
  say(c2s::task_event{task});
  EXPECT_GT(received[messageId<s2c::task_info>()], 1);
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(InWorld, skillsDoWhatTheirTextsSay) {
  const auto castAndWait = [&](i64 skill, i64 target) {
    cast(skill, target);
    step(0.3);
  };
  const auto has = [&](i64 id, StatusType status) { return scene.getActorVo(id)->HavaStatuBit(status); };
  constexpr i64 hills = 106;  // a field where monsters attack
  constexpr i64 shield = MAGICMAGA_SKYDUN, burningSword = MAGICWARRIOR_FIRE, poisonousFog = MAGICPRIST_QDS,
                wallOfFire = MAGICMAGA_FIRE_WALL;
  constexpr i64 noTarget = 0;
  const i64 me = the<MainPlayData>().playerId;
  goTo(hills, {52, 50});

  castAndWait(shield, noTarget);
  EXPECT_TRUE(has(me, STATUS_DAMAGE_DEC));
  EXPECT_TRUE(within(31, [&] { return !has(me, STATUS_DAMAGE_DEC); }));

  castAndWait(burningSword, noTarget);
  EXPECT_TRUE(has(me, STATUS_FIRESWORD));

  for (int times = 0; times < 2; ++times)  // each of these two skills summons only one beast, however often it is cast
    for (i64 summons : {MAGICPRIST_ZHSS, MAGA_YUELING}) castAndWait(summons, noTarget);
  EXPECT_EQ(countBeasts(), 2);

  i64 enemy = 0;
  ASSERT_TRUE(within(10, [&] {  // the summoned beasts may kill the first enemy
    enemy = the<TargetController>().getNearestMonster();
    const auto who = scene.getActorVo(enemy);
    return who && cellsBetween(who->getGridPos(), scene.getMainPlayerVo()->getGridPos()) <= 1;
  }));
  castAndWait(poisonousFog, enemy);
  EXPECT_FALSE(has(me, STATUS_FIRESWORD)) << "any blow uses up the burning sword";
  const bool isDead = !scene.getActorVo(enemy) || scene.getActorVo(enemy)->isDie();
  EXPECT_TRUE(isDead || has(enemy, STATUS_POISON));

  castAndWait(wallOfFire, the<TargetController>().getNearestMonster());
  EXPECT_EQ(scene.getTraps().size(), 1u);
  EXPECT_TRUE(within(14, [&] { return scene.getTraps().empty(); }));
}
TEST_F(InWorld, someSkillsNeedNoEnemy) {
  goTo(mainTown, {60, 74});
  const auto me = [&] { return scene.getMainPlayerVo(); };
  const auto castAndWait = [&](i64 skill) {
    scene.playerSkillAttack(skill, 0);
    step(1);
  };
  castAndWait(MAGIC_SHENLI);
  EXPECT_TRUE(me()->HavaStatuBit(STATUS_DAMAGE_DEC));
  castAndWait(MAGICPRIST_HIDE);
  EXPECT_TRUE(me()->HavaStatuBit(STATUS_INVISIBLE));
  const auto before = me()->getGridPos();
  castAndWait(MAGICMAGA_BLINK);
  const auto there = me()->getGridPos();
  EXPECT_GT(cellsBetween(before, there), 2);
  const MapCell looksAt = cellBeside(there, directionTo(there, before));
  send<c2s::attack>(i64(0), i64(MAGICMAGA_BLINK), looksAt.x, looksAt.y);
  step(0.2);
  EXPECT_EQ(me()->getGridPos(), before) << "a blink should lead in the direction in which the player looks: here, all the way back";
  server(s2c::actor_hurt{.role_id = me()->getId(), .damage = 1, .damage_type = DAMAGE_NORMAL, .hp = 1});
  castAndWait(MAGICPRIST_HEAL);
  EXPECT_EQ(me()->getHp(), me()->getMaxHp());
}
TEST_F(InWorld, aWalkContinuesAfterABlink) {
  goTo(mainTown, {60, 74});
  bool isThere = false;
  scene.mainPlayerMoveToByGrid(thisMap, {60, 54}, [&](bool) { isThere = true; });
  step(1);
  const auto before = scene.getMainPlayerVo()->getGridPos();
  scene.playerSkillAttack(MAGICMAGA_BLINK, 0);
  step(0.2);
  EXPECT_GT(cellsBetween(before, scene.getMainPlayerVo()->getGridPos()), 3);
  EXPECT_TRUE(within(10, [&] { return isThere; }));
}
/// While the player is invisible, companions must not fight. Otherwise, players who hide before each blow could beat anybody.
TEST_F(InWorld, companionsOfAnInvisiblePlayerDoNotFight) {
  fightToughBoss();
  step(0.3);
  World world(session());
  const i64 enemy = the<TargetController>().getNearestMonster();
  world.walk(scene.getActorVo(enemy)->getGridPos());
  summonBeast();
  cast(MAGICWARRIOR_FAN, enemy);  // companions join the player's fight
  const double afterTheBlow = world.shareOfLifeLeft();
  ASSERT_TRUE(within(10, [&] { return world.shareOfLifeLeft() < afterTheBlow; })) << "the summoned beast doesn't strike the enemy";
  cast(MAGICPRIST_HIDE);
  step(0.5);
  const double whileHidden = world.shareOfLifeLeft();
  step(8);  // the player is invisible for ten seconds
  EXPECT_EQ(world.shareOfLifeLeft(), whileHidden);
  EXPECT_TRUE(within(20, [&] { return world.shareOfLifeLeft() < whileHidden; }))
      << "the beast doesn't fight on when the player is seen again";
}
/// A skill with a short shield must not end a longer shield early.
TEST_F(InWorld, aShortShieldDoesNotEndALongOne) {
  fightToughBoss();
  step(0.3);
  const i64 enemy = the<TargetController>().getNearestMonster();
  World(session()).walk(scene.getActorVo(enemy)->getGridPos());
  for (i64 skill : {MAGIC_SHENLI, MAGICPRIST_WJZQ}) cast(skill, enemy);
  step(10);  // the second skill's own shield only lasts eight seconds
  EXPECT_TRUE(scene.getMainPlayerVo()->HavaStatuBit(STATUS_DAMAGE_DEC));
}
TEST_F(InWorld, repeatedTapsStrikeAgainAndAgain) {
  fightToughBoss();
  step(0.3);
  const auto tap = [&] { widget("HudSkillView", "btnAttack").clicked(); };
  tap();
  ASSERT_TRUE(within(10, [&] { return scene.getMainPlayerSo()->isAttState(); }));
  std::ignore = sent<c2s::attack>();
  for (int taps = 0; taps < 12; ++taps) {
    tap();
    step(0.25);
  }
  EXPECT_GE(sent<c2s::attack>().size(), 5u);
}
TEST_F(InWorld, someSkillsHinderTheirTarget) {
  for (auto [skill, status] : {std::pair(MAGICWARRIOR_SBYS, STATUS_STUN), {MAGICMAGA_HBZ, STATUS_SLOW}}) {
    fightToughBoss();
    step(0.3);
    const i64 enemy = the<TargetController>().getNearestMonster();
    World(session()).walk(scene.getActorVo(enemy)->getGridPos());
    cast(skill, enemy);
    step(0.2);
    ASSERT_TRUE(scene.getActorVo(enemy));
    EXPECT_TRUE(scene.getActorVo(enemy)->HavaStatuBit(status)) << skill;
  }
}
TEST_F(InWorld, aTrainedAndAdvancedSkillHitsHarder) {
  constexpr i64 fireball = MAGICMAGA_SLP;
  setHeroLook(session(), 0);  // without a hero, only the player strikes
  const auto harm = [&] {
    World world(session());
    double all = 0;
    for (int blows = 0; blows < 60; ++blows) {  // many blows, since each depends on chance
      fightToughBoss();
      step(0.1);
      cast(fireball, the<TargetController>().getNearestMonster());
      step(0.1);
      const double lifeOfEnemy = world.shareOfLifeLeft();  // 1: unharmed
      all += 1 - lifeOfEnemy;
    }
    return all;
  };
  const double before = harm();
  teach(session(), fireball, 9);
  session().character.part<Advances>().levels[fireball] = 3;
  EXPECT_GT(before, 0);
  EXPECT_GT(harm(), 1.4 * before);
}
/// A burning sword must do twice the damage to the chosen enemy, even if the player strikes a normal blow with it, as auto-battle does, or
/// a sweep, which also hits a guard.
TEST_F(InWorld, theBlowAfterAFlamingSwordDoesDoubleDamage) {
  constexpr bool cold = false, flaming = true;
  constexpr i64 sweep = MAGICWARRIOR_ZHURI;
  makeBossesTough();
  const auto harm = [&](bool isFlaming, i64 skill) {
    World(session()).fight(field, std::array{Foes{weakBoss}, Foes{strongBoss}});  // the guard, and the enemy
    auto& state = session().character.temporary<WorldState>();
    for (auto& being : state.beings) {  // so that a sweep hits both
      being.info.pos_x = state.me.cell().x + 1;
      being.info.pos_y = state.me.cell().y;
    }
    Casting strikes(session());
    if (isFlaming) strikes.attack({.magic_type = MAGICWARRIOR_FIRE});  // sets the sword on fire, for the next blow
    dice().seed(1);
    strikes.attack({.target_id = state.beings.back().info.role_id, .magic_type = skill});
    const double lifeOfEnemy = World(session()).shareOfLifeLeft(strongBoss);  // 1: unharmed
    return 1 - lifeOfEnemy;
  };
  const double usual = harm(cold, sweep);
  EXPECT_GT(usual, 0);
  for (i64 skill : {i64(MAGIC_NORMALATTACK), sweep}) EXPECT_NEAR(harm(flaming, skill) / usual, 2, 0.1) << skill;
}
TEST_F(InWorld, ringsStunEnemiesAndWardOffBlows) {
  setHeroLook(session(), 0);  // without a hero, only the player strikes
  struct Blows : Owner {
    Blows() { listen<&Blows::onHurt>(); }
    void onHurt(const Event::Hurt& e) { missed += e.type == DAMAGE_MISS; }
    int missed = 0;
  } blows;
  int stunned = 0;
  const auto fight = [&](int mostRounds) {
    i64 enemy = 0;
    for (int round = 0; round < mostRounds; ++round) {
      const bool hasSeenBoth = stunned && blows.missed;
      if (hasSeenBoth) return;
      const auto foe = scene.getActorVo(enemy);
      if (!foe || foe->isDie()) {
        fightToughBoss();
        step(0.3);
        enemy = the<TargetController>().getNearestMonster();
      }
      World(session()).healAll();
      cast(MAGICMAGA_SLP, enemy);
      step(1.6);
      if (const auto hit = scene.getActorVo(enemy)) stunned += hit->HavaStatuBit(STATUS_STUN);
    }
  };

  const Package rings(Belongings(session()).packages().at(PACKAGE_TYPE_RING));
  for (auto& [place, ring] : rings) Belongings(session()).remove(ring, 1);
  fight(60);
  EXPECT_EQ(stunned, 0);
  EXPECT_EQ(blows.missed, 0);

  constexpr i64 level = 15;
  constexpr Wearer anybody;
  for (i64 place : {1, 2})
    Belongings(session()).put({.item_type = getTheLegendEquipIdByRules(ITEM_SORT_SPECIAL_RING, place, level, anybody),
                               .grid = place,
                               .package_type = PACKAGE_TYPE_RING});
  fight(600);  // many more rounds, since a ring seldom has an effect
  EXPECT_GT(stunned, 0);
  EXPECT_GT(blows.missed, 0);
}
TEST_F(InWorld, theTeleporterSendsPlayersAway) {
  goTo(mainTown, {60, 74});
  const auto teleporter = getNpc(10214);
  scene.playerGotoNpc(0, teleporter->id, MapUtil::getPixelByGrid(mainTown, {teleporter->posx, teleporter->posy}));
  ASSERT_TRUE(within(10, [] { return the<ViewManager>().isOpened("NpcTeleportView"); }));
  click("NpcTeleportView", "places.3.btnGo");  // to InWorld::field
  EXPECT_TRUE(within(2, [&] { return scene.getCurMapId() == field; }));
}
namespace c2s {
struct latecomer {
  static constexpr MsgId id = join_night_battle::id;
};
}  // namespace c2s
/// If two messages share a number, the error must name both, and a free number.
TEST(Messages, withTheSameNumberAreReported) {
  const Answer<c2s::latecomer> second{[](Session&, const c2s::latecomer&) {}};
  try {
    GameServer server;
    FAIL();
  } catch (const std::exception& e) {
    const std::string error = e.what();
    for (const auto word : {"latecomer", "join_night_battle", "10420", "such as 10421"}) EXPECT_NE(error.find(word), error.npos) << error;
  }
}
