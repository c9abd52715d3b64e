#include "localserver/population.h"

#include "base/chance.h"
#include "core/data/config.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/bosses.h"
#include "localserver/combat.h"
#include "localserver/growth.h"
#include "localserver/rivals.h"
#include "localserver/sight.h"
#include "localserver/tasks.h"
#include "localserver/turns.h"
#include "localserver/worldstate.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/Skill/trained.h"

namespace {
constexpr i64 packs = 6;             // how many packs of each monster a map without posts has
constexpr i64 piecesOfEach = 5;      // how many pieces of something to gather lie around
constexpr i64 endOfOpenWorld = 200;  // maps with lower numbers are out in the open
constexpr i64 lordsLevel = 9999;     // the level that tables give to the lord of a place, wherever that is

struct NpcFigure {
  i64 id;
  std::string_view name;
  i64 map_id, posx, posy, look;
};
struct FieldStone {
  i64 npc_id;
};
bool isOrdinary(const MonsterTypeData& monster) { return monster.type == Population::ordinary; }
/// The name over an NPC. In the table, stones that lead to the fields have the names of their lands, which alone would look odd over a
/// stone.
std::string nameOver(const NpcFigure& npc) {
  const bool isStone = npc.map_id == mainTown && table<FieldStone>("FieldNpcData").find(npc.id);
  return std::string(npc.name) + (isStone ? "界碑" : "");
}
struct Nickname {
  i64 id;
  std::string_view adjectivenamelist_man;
};
/// By map, the highest level of the monsters around its lord.
struct Retinues {
  std::map<i64, i64> levels;
  Retinues() {
    constexpr i64 hall = 2086, tomb = 2087;
    for (auto& monster : table<MonsterTypeData>().all()) {
      auto& level = levels[getMapIdByBossId(monster.id)];  // also made for a lord who stands alone
      if (monster.level < lordsLevel) level = std::max(level, monster.level);
    }
    levels[tomb] = std::max(levels[tomb], levels[hall]);  // the keepers of the emperor's tomb stand in the hall that leads there
  }
};
/// By monster, the main task that asks for it.
struct TaskPrey {
  std::map<i64, i64> tasks;
  TaskPrey() {
    for (auto& task : table<TaskData>().all()) {
      const bool isMain = task.type == 1;
      if (const auto req = getTaskReqData(task.id); isMain && req.type == TASK_KILL) tasks[req.id] = task.id;
    }
  }
};
/// Whether the main task that asks for this monster is still to be done.
bool isStillToMeet(Session& session, i64 monster) {
  const auto& tasks = derived<TaskPrey>().tasks;
  const auto task = tasks.find(monster);
  const i64 now = mainTaskOf(session);
  return task != tasks.end() && now && now <= task->second;
}
/// The strength of a boss that is a match for player and hero, however much they have raised. Beginners, who have no hero yet, get an
/// easier boss.
Toughness fairToughness(Session& session) {
  constexpr double beginnersOdds = 0.8;
  return matchFor(session, hasHero(session) ? fairOdds : beginnersOdds);
}
/// The turns of reincarnation for which the level of a boss or an elite stands. Levels count differently in the fields and in other lands.
i64 turnsByLevel(i64 level, bool isLord) {
  constexpr i64 fields = 300, otherLands = 3000, levelsPerTurn = 50, first = 2, ofLords = 64;
  if (level >= otherLands) return (level - otherLands) / levelsPerTurn + first;
  if (isLord) return ofLords;
  return level >= fields ? std::max<i64>(1, (level - fields) / levelsPerTurn) : 0;
}
/// How many turns of reincarnation a player has made who is as strong as the monster. This follows from what the monster's land asks for,
/// or else from its level.
i64 turnsOfEquals(const MonsterTypeData& monster) {
  constexpr i64 lead = 6;  // by how many turns a lord is ahead of the monsters around him
  const auto required = ReqLevel::of(reqLevelOfLand(monster.id));
  const bool isLord = monster.level == lordsLevel;
  const i64 turnsOfStage = required.stage ? 4 + 2 * required.stage : 0;  // the turns of players who reach that stage of the class change
  i64 turns = std::max(required.turns, turnsOfStage);
  if (!turns && !required.level && !isOrdinary(monster))
    turns = turnsByLevel(isLord ? derived<Retinues>().levels.at(getMapIdByBossId(monster.id)) : monster.level, isLord);
  return turns && isLord ? turns + lead : turns;
}
/// Whether the monster's land opens for the player only at a later level or turn. A bounty may lead there all the same.
bool isEarly(Session& session, const MonsterTypeData& monster) {
  const auto required = ReqLevel::of(reqLevelOfLand(monster.id));
  return required.turns > turnsOf(session, OfPlayer) || required.level > session.character.level;
}
}  // namespace

void Population::populate() {
  for (auto& npc : table<NpcFigure>("NpcData").all())
    if (npc.map_id == state.map) {
      const MapCell home{npc.posx, npc.posy}, at = isTaken(home) ? freeNear(home, 4) : home;  // the player may stand on its cell
      add({.kind = ACTOR_NPC, .config_id = npc.id, .name = nameOver(npc), .pos_x = at.x, .pos_y = at.y, .look = npc.look});
    }
  addMonstersOfMap();
  addThingsToGather();
  if (hasHero(session)) addHero();
  addFollowers();
  addOtherPlayers();
}
/// Monsters stand at their posts, or near the player on maps where the player fights on the spot. On maps without posts, packs of the map's
/// ordinary monsters stand around the player.
void Population::addMonstersOfMap() {
  const auto posts = table<BossPosition>().group(state.map);
  const bool isWar = War::on(state.map);
  const bool comeToThePlayer = getScene(state.map)->ai_type == fightsOnTheSpot && !isWar;
  constexpr i64 close = 5, inSight = 8, around = 12, anywhere = 40, few = 4;
  for (auto& post : posts) addMonster(post.monsterId, comeToThePlayer ? freeNear(state.me.cell(), inSight) : MapCell{post.x, post.y});
  if (posts.empty()) {
    for (auto& monster : table<MonsterTypeData>().all()) {
      if (getMapIdByBossId(monster.id) != state.map || !isOrdinary(monster)) continue;
      for (i64 n = 0; n < packs; ++n) {
        const auto at = comeToThePlayer ? openPlace(n ? around : close) : freeNear(state.me.cell(), anywhere);
        addMonster(monster.id, at, comeToThePlayer ? few : packSize);
      }
    }
    return;
  }
  if (comeToThePlayer || isWar) return;
  const bool hasPacks = std::ranges::any_of(state.beings, [](auto& b) { return b.isMonster() && !b.rank; });
  if (!hasPacks)
    addGuards(posts);
  else if (state.map < endOfOpenWorld)
    fillTheWay(posts);
}
/// Tries some places near the player, and returns the one that is farthest from the monsters on the map.
MapCell Population::openPlace(i64 within) const {
  constexpr int tries = 12;
  const auto room = [&](MapCell at) {
    i64 nearest = std::numeric_limits<i64>::max();
    for (auto& b : state.beings)
      if (b.isMonster()) nearest = std::min(nearest, cellsBetween(b.cell(), at));
    return nearest;
  };
  MapCell best = freeNear(state.me.cell(), within);
  for (int n = 1; n < tries; ++n)
    if (const auto at = freeNear(state.me.cell(), within); room(at) > room(best)) best = at;
  return best;
}
void Population::add(s2c::actor_info info, i64 rank, double strength) {
  info.role_id = ++state.lastId;
  info.direction = below(DIRECTION_NIL);
  Being b{.info = std::move(info), .rank = rank, .strength = strength};
  const bool hasLife = b.fights() || b.goesAlong();
  if (hasLife && !b.info.max_hp) b.info.hp = b.info.max_hp = i64(Combat(session).mightOfBeing(b).life());
  b.actsAt = b.info.owner_id ? state.now : soon(0, 6);  // all others begin at different moments
  state.beings.push_back(std::move(b));
}
void Population::addOne(const MonsterTypeData& monster, MapCell at, const Toughness& toughness) {
  const i64 life = i64(mightOfMonster(toughness, monster.type).life());
  add({.kind = ACTOR_MONSTER,
       .config_id = monster.id,
       .name = std::string(monster.name),
       .pos_x = at.x,
       .pos_y = at.y,
       .hp = life,
       .max_hp = life,
       .level = monster.level,
       .look = monster.look},
      monster.type, toughness.stature);
  constexpr i64 isAFlag = 2;  // a bit of the column `flag`, which says what is special about a monster
  auto& being = state.beings.back();
  being.isFlag = monster.flag & isAFlag;
  if (const auto* war = War::on(state.map); war && being.isFlag) being.info.guild_name = war->holderOf(session, monster.id);
}
void Population::addMonster(i64 config, MapCell home, i64 pack) {
  const auto monster = getMonster(config);
  if (!monster) return;
  if (isOrdinary(*monster))
    addPack(*monster, home, pack);
  else
    addOne(*monster, War::on(state.map) ? freeNear(home, 0) : openNear(home, 0), toughnessOf(*monster));  // a war's flags keep their places
  if (auto& boss = state.beings.back(); boss.isBoss() && !bossStands(session, config)) {
    boss.gone = true;
    boss.info.hp = 0;
  }
}
void Population::addPack(const MonsterTypeData& monster, MapCell home, i64 many) {
  const auto middle = openNear(home, 0);
  for (i64 n = 0; n < many; ++n) addOne(monster, n ? openNear(middle, 3) : middle, toughnessOf(monster));
}
Toughness matchFor(Session& session, double wanted) {
  Might player = mightOf(session, OfPlayer);
  player.practice = playerHarm(session);  // skills and suits make the player's blows stronger than plain ones
  return toughnessFor(player, wanted);
}
Toughness Population::toughnessOf(const MonsterTypeData& monster) const { return toughnessOn(state.map, monster); }
/// Events have odds of their own (EventMap). In wars and in the player's own fights, monsters are at most as strong as the player's level
/// and turns say, and on maps to which the player has come too early, at most a fair match.
Toughness Population::toughnessOn(i64 map, const MonsterTypeData& monster) const {
  for (auto* event : EventMap::inOrder())
    if (event->map == map) return matchFor(session, event->odds);
  const i64 turns = turnsOfEquals(monster), requiredLevel = ReqLevel::of(reqLevelOfLand(monster.id)).level;
  const bool isBoss = monster.type == 2;
  Toughness equal = stature(requiredLevel ? requiredLevel : monster.level, turns);
  if (isBoss && isStillToMeet(session, monster.id)) equal = std::max(equal, fairToughness(session));
  constexpr double evenOdds = 1;
  if (isBoss && isOwnLand(map)) {  // the land opens early, but its boss must still be a match for players who come later
    const Toughness even = matchFor(session, evenOdds);
    // the land of a membership opens at any level, so its boss is only as strong as the player
    return reqLevelOfLand(monster.id) ? std::max(equal, even) : even;
  }
  const bool ownFight = whereabouts.fights && map == state.map;
  if (!ownFight && map < endOfOpenWorld && isEarly(session, monster)) return std::min(equal, fairToughness(session));
  if (!ownFight && !War::on(map)) return equal;
  return std::min<Toughness>(equal, stature(session.character.level, turnsOf(session, OfPlayer)));
}
/// A place where neither leaves nor another monster hide the new one, if there is such a place nearby.
MapCell Population::openNear(MapCell at, i64 within) const {
  constexpr int tries = 40, triesPerCell = 6;  // triesPerCell: after how many tries the search goes a cell farther
  const Sight sight(session);
  MapCell best = freeNear(at, within);
  const auto isGood = [&](MapCell c) { return sight.isOpen(c) && !sight.isInColumn(c); };
  for (int n = 1; n < tries && !isGood(best); ++n)
    if (const auto other = freeNear(at, within + n / triesPerCell); sight.isOpen(other)) best = other;
  return best;
}
/// A place for something to gather: apart from the others, with no wall, house or tree in front of it, and so near to the player that all
/// such things are seen at once. Where there is little room, as between a brook and houses, it may be a little farther off.
MapCell Population::placeInView() const {
  constexpr i64 within = 7, apart = 3;
  constexpr int tries = 120, triesPerCell = 30;
  const Sight sight(session);
  const auto isFit = [&](MapCell at) {
    for (auto& b : state.beings)
      if ((b.info.kind == ACTOR_INTERACTIVE || b.info.kind == ACTOR_NPC) && cellsBetween(b.cell(), at) < apart) return false;
    return sight.isOpen(at);
  };
  MapCell at = freeNear(state.me.cell(), within);
  for (int n = 1; n < tries && !isFit(at); ++n) at = freeNear(state.me.cell(), within + n / triesPerCell);
  return at;
}
void Population::addThingsToGather() {
  for (auto* source : Gathering::inOrder())
    for (auto& thing : source->things(session, state.map)) {
      const bool isThere = std::ranges::any_of(
          state.beings, [&](auto& b) { return b.info.kind == ACTOR_INTERACTIVE && b.info.config_id == thing.config && !b.gone; });
      if (isThere) continue;
      const i64 many = thing.at ? 1 : piecesOfEach;
      for (i64 n = 0; n < many; ++n) {
        const auto wanted = thing.at ? *thing.at : placeInView();
        const auto at = isFree(wanted) && !isTaken(wanted) ? wanted : freeNear(wanted, 1);
        add({.kind = ACTOR_INTERACTIVE, .config_id = thing.config, .name = thing.name, .pos_x = at.x, .pos_y = at.y});
      }
    }
}
void Population::addHero() {
  const auto& c = session.character;
  const auto at = freeNear({state.me.info.pos_x - 2, state.me.info.pos_y}, 0);
  const auto hero = heroOf(session);
  add({.kind = ACTOR_HERO, .name = "英雄", .pos_x = at.x, .pos_y = at.y, .level = c.level, .look = lookOf(hero), .owner_id = c.id});
  state.beings.back().info.role_id = c.heroId();
  setAttributes(session, OfHero, {ROLEATTRIB_IS_FIGHT}, {1});
}
void Population::addFollowers() {
  for (auto* follower : Follower::inOrder())
    if (auto info = follower->who(session)) {
      const bool isForbidden = follower->might && state.rules & RULE_NO_PET;  // contests only let in followers that don't fight
      if (isForbidden) continue;
      const auto at = freeNear(state.me.cell(), 1);
      info->kind = ACTOR_PET;
      info->owner_id = session.character.id;
      info->pos_x = at.x;
      info->pos_y = at.y;
      if (follower->might) info->hp = info->max_hp = i64(follower->might(session).life());
      add(*std::move(info));
      state.beings.back().follower = follower;
    }
}
/// Whether the player has to reach the bosses of this map before an event ends. Their guards fall only once.
bool Population::isRaceToBosses() const {
  return isActivityMap(state.map) && std::ranges::count(EventMap::inOrder(), state.map, &EventMap::map) &&
         std::ranges::any_of(table<BossPosition>().group(state.map), isBoss, &BossPosition::monsterId);
}
/// Places for packs between the posts of the bosses, so close to each other that the player never walks for more than a few seconds.
/// There are none for players below the level quickHunter, nor where guards fall only once (isRaceToBosses).
std::vector<MapCell> Population::placesBetween(std::span<const BossPosition> posts) const {
  constexpr i64 farthest = 12;
  if (session.character.level < quickHunter || isRaceToBosses()) return {};
  std::vector<MapCell> places;
  MapCell from{posts.back().x, posts.back().y};  // the tour leads from the last post to the first one
  for (auto& post : posts) {
    const i64 dx = post.x - from.x, dy = post.y - from.y, steps = std::max(std::abs(dx), std::abs(dy)) / farthest + 1;
    for (i64 n = 1; n < steps; ++n)
      if (const MapCell at{from.x + dx * n / steps, from.y + dy * n / steps}; canWalk({post.x, post.y}, at)) places.push_back(at);
    from = {post.x, post.y};
  }
  return places;
}
/// Puts small packs of the map's own monsters between the posts.
void Population::fillTheWay(std::span<const BossPosition> posts) {
  constexpr i64 pack = 3;
  std::vector<i64> kinds;
  for (auto& post : posts)
    if (const auto monster = getMonster(post.monsterId); monster && isOrdinary(*monster)) kinds.push_back(monster->id);
  size_t packsPlaced = 0;
  for (const MapCell place : placesBetween(posts)) {
    addMonster(kinds[packsPlaced % kinds.size()], place, pack);
    ++packsPlaced;
  }
}
/// Whether auto-battle walks over the whole map, so that players come to the monsters' posts.
static bool isHuntedAllOver(i64 map) {
  constexpr i64 byTour[] = {1, 3, 4};  // ai_type
  return std::ranges::count(byTour, getScene(map)->ai_type) > 0;
}
/// Puts guards at the posts of bosses and on the way between them: with bosses alone, a map would be empty for most of the time, and the
/// way from one to the next long. Guards are of three kinds, and stand in small groups where there are many places. Monsters of the
/// player's later tasks aren't among them: such a task would keep the player on this map, where the monster stands as a guard.
void Population::addGuards(std::span<const BossPosition> posts) {
  constexpr size_t kinds = 3, together = 60;
  const i64 level = session.character.level, turns = turnsOf(session, OfPlayer);
  const auto misfit = [&](const MonsterTypeData& monster) {  // the best guards are ordinary monsters of about the player's level and turns
    constexpr i64 never = 1000000;
    const bool isUnfit = !isOrdinary(monster) || getMapIdByBossId(monster.id) >= endOfOpenWorld || turnsOfEquals(monster) > turns;
    return isUnfit || isStillToMeet(session, monster.id) ? never : std::abs(monster.level - level);
  };
  std::vector<MonsterTypeData> guards(kinds);
  std::ranges::partial_sort_copy(table<MonsterTypeData>().all(), guards, {}, misfit, misfit);
  for (auto& guard : guards) guard.level = std::max(guard.level, level);
  std::vector<MapCell> places = placesBetween(posts);
  for (auto& boss : posts) places.push_back({boss.x, boss.y});
  const i64 each = i64(std::clamp<size_t>(together / places.size(), 2, packSize));
  size_t packsPlaced = 0;
  const auto addNextKind = [&](MapCell at) {
    addPack(guards[packsPlaced % kinds], at, each);
    ++packsPlaced;
  };
  constexpr i64 inSight = 10;
  const bool isEmptyHere = std::ranges::none_of(places, [&](MapCell at) { return cellsBetween(at, state.me.cell()) <= inSight; });
  // Some guards stand near the player where auto-battle doesn't walk to the posts, and on a land of bosses without a post in sight.
  const bool alsoHere = !isHuntedAllOver(state.map) || (isBossLand(state.map) && isEmptyHere);
  for (i64 n = 0; n < 2 && alsoHere; ++n) addNextKind(freeNear(state.me.cell(), 9));
  for (const MapCell place : places) addNextKind(place);
}
/// Adds another player, or the mirror of one, who may fight the player.
void Population::addPerson(s2c::actor_info info, double strength) {
  constexpr i64 within = 14;
  constexpr int tries = 20;
  const auto at = freeNear(state.me.cell(), within);
  info.pos_x = at.x;
  info.pos_y = at.y;
  info.sp = info.max_sp = 10 * info.level;
  add(std::move(info), ordinary, strength);
  auto& person = state.beings.back();
  const Sight sight(session);
  const auto standsWell = [&] { return !sight.isCrowded(person, person.cell()) && sight.isOpen(person.cell()); };
  for (int n = 0; n < tries && !standsWell(); ++n) {
    const auto other = freeNear(state.me.cell(), within);
    person.info.pos_x = other.x;
    person.info.pos_y = other.y;
    person.home = other;
  }
}
void Population::addOtherPlayers() {
  if (const auto* war = War::on(state.map)) return addFighters(*war);
  const bool isAlone = isOwnLand(state.map) || std::ranges::count(OwnMap::inOrder(), state.map, &OwnMap::map);
  if (!isAlone) addPassersBy();
}
static constexpr double weak = 0.4;  // a share of the player's strength, so that fights with other players are short
void Population::addFighters(const War& war) {
  constexpr double forASide = 0.7;
  const bool hasSides = !war.sideOf(session, session.character.id).empty();
  for (i64 fighter : war.getFighters(session)) {
    const auto rival = findRival(fighter);
    if (!rival) continue;
    addPerson({.kind = ACTOR_MIRROR,
               .name = rival->name,
               .level = rival->level(session.server.calendar.openDay),
               .look = lookOf({rival->job, rival->sex}),
               .extra = ACTOR_PLAYER},
              hasSides ? forASide : weak);
    state.beings.back().fighter = fighter;
    state.beings.back().info.guild_name = war.sideOf(session, fighter);
  }
}
/// Most other players are in towns. In the fields, players from level 100 on also meet robbers.
void Population::addPassersBy() {
  const bool town = std::ranges::none_of(state.beings, &Being::isMonster);
  const bool lawless = !town && !isActivityMap(state.map) && session.character.level >= 100;
  const i64 outside = lawless ? 4 : 2, many = town ? 12 : outside;
  std::vector<Nickname> names;  // no name comes twice
  std::ranges::sample(table<Nickname>("AdjectivenamelistManData").all(), std::back_inserter(names), many, dice());
  for (i64 n = 0; n < many; ++n) {
    constexpr i64 peaceful = 2;  // how many come before the robbers
    const bool isRobber = lawless && n >= peaceful;
    const i64 mirrored = n == peaceful + 1 ? ACTOR_HERO : ACTOR_PLAYER;  // the second robber looks like somebody's hero
    const i64 job = jobOfIndex(upTo(3)), level = std::max<i64>(1, session.character.level - 10 + below(20));
    const i64 life = isRobber ? 0 : level * lifePerLevel;  // 0: add() works out a robber's life
    addPerson({.kind = isRobber ? ACTOR_MIRROR : ACTOR_PLAYER,
               .name = std::string(nth(names, n + 1).adjectivenamelist_man),
               .hp = life,
               .max_hp = life,
               .level = level,
               .look = lookOf({job, upTo(2)}),
               .extra = isRobber ? mirrored : 0},
              weak);
    constexpr i64 neighbours[] = {2, 3};  // servers with camps of their own
    if (isRobber && isAcrossServers(state.map)) state.beings.back().info.server_id = oneOf(neighbours);
  }
}
bool Population::staysAway(const Being& b) const {
  if (b.info.kind == ACTOR_INTERACTIVE) return Gathering::of(session, state.map, b.info.config_id).empty();
  if (const auto* war = War::on(state.map); war && war->isOut(b)) return true;
  if (b.isMonster() && !b.rank && isRaceToBosses()) return true;
  if (b.isBoss() && isOwnLand(state.map)) return !b.isBroughtBack;  // it stays away until the player enters again, and pays at the entrance
  return (whereabouts.fights && b.isFoe()) || b.follower;
}
void Population::removeThingsToGather() {
  for (auto& b : state.beings)
    if (b.info.kind == ACTOR_INTERACTIVE && staysAway(b)) b.gone = true;
}
