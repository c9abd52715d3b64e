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
constexpr i64 packs = 6, things = 5;
constexpr i64 openWorld = 200;    // maps with lower numbers are out in the open
constexpr i64 lordsLevel = 9999;  // the level that tables give to the lord of a place, wherever that is

struct NpcFigure {
  i64 id;
  std::string_view name;
  i64 map_id, posx, posy, look;
};
struct FieldStone {
  i64 npc_id;
};
/// The name over an NPC. In the table, stones that lead to the fields have the names of their lands, which alone would look odd over a
/// stone.
std::string calledOf(const NpcFigure& npc) {
  const bool isStone = npc.map_id == mainTown && table<FieldStone>("FieldNpcData").find(npc.id);
  return std::string(npc.name) + (isStone ? "界碑" : "");
}
struct Nickname {
  i64 id;
  std::string_view adjectivenamelist_man;
};
/// By map, the highest level of the monsters around its lord. The emperor's keepers stand in the hall before his tomb, but count for the
/// tomb.
struct Retinues {
  std::map<i64, i64> levels;
  Retinues() {
    constexpr i64 hall = 2086, tomb = 2087;
    for (auto& monster : table<MonsterTypeData>().all())
      if (auto& level = levels[monster.id / 10000]; monster.level < lordsLevel) level = std::max(level, monster.level);
    levels[tomb] = std::max(levels[tomb], levels[hall]);
  }
};
/// By monster, the main task that asks for it.
struct TaskPrey {
  std::map<i64, i64> tasks;
  TaskPrey() {
    for (auto& task : table<TaskData>().all())
      if (const auto req = getTaskReqData(task.id); task.type == 1 && req.type == TASK_KILL) tasks[req.id] = task.id;
  }
};
bool isStillToMeet(Session& session, i64 monster) {
  const auto& tasks = derived<TaskPrey>().tasks;
  const auto task = tasks.find(monster);
  const i64 now = mainTaskOf(session);
  return task != tasks.end() && now && now <= task->second;
}
/// The strength of a boss that is a match for player and hero, however much they have raised; for beginners, who have no hero yet, of an
/// easier one.
Toughness fairToughness(Session& session) {
  constexpr double beginnersOdds = 0.8;
  return matchFor(session, hasHero(session) ? fairOdds : beginnersOdds);
}
/// How many turns of reincarnation players have made who are the monster's equals; 0: none yet. This follows from what its land asks for,
/// or else from its level, which counts differently for bosses of the fields and of other lands.
i64 turnsAgainst(const MonsterTypeData& monster) {
  constexpr i64 fields = 300, ladder = 3000, step = 50, begin = 2, last = 64, lead = 6;
  const auto door = ReqLevel::of(reqLevelOfLand(monster.id));
  const bool isLord = monster.level == lordsLevel;
  i64 turns = std::max(door.turns, door.stage ? 4 + 2 * door.stage : 0);
  if (!turns && !door.level && monster.type) {
    const i64 level = isLord ? derived<Retinues>().levels.at(monster.id / 10000) : monster.level;
    turns = level >= ladder   ? (level - ladder) / step + begin
            : isLord          ? last
            : level >= fields ? std::max<i64>(1, (level - fields) / step)
                              : 0;
  }
  return turns && isLord ? turns + lead : turns;
}
/// Whether the monster's land opens for the player only at a later level or turn. A bounty may lead there all the same.
bool isEarly(Session& session, const MonsterTypeData& monster) {
  const auto door = ReqLevel::of(reqLevelOfLand(monster.id));
  return door.turns > turnsOf(session, OfPlayer) || door.level > session.character.level;
}
}  // namespace

void Population::populate() {
  for (auto& npc : table<NpcFigure>("NpcData").all())
    if (npc.map_id == state.map) {
      const MapCell home{npc.posx, npc.posy}, at = isTaken(home) ? freeNear(home, 4) : home;  // the player may stand on its cell
      add({.kind = ACTOR_NPC, .config_id = npc.id, .name = calledOf(npc), .pos_x = at.x, .pos_y = at.y, .look = npc.look});
    }
  const auto points = table<BossPosition>().group(state.map);
  const bool comeToThePlayer = getScene(state.map)->ai_type == fightsOnTheSpot && !War::on(state.map);
  constexpr i64 close = 5, inSight = 8, around = 12, anywhere = 40, few = 4;
  for (auto& p : points) addMonster(p.monsterId, comeToThePlayer ? freeNear(state.me.cell(), inSight) : MapCell{p.x, p.y});
  if (points.empty()) {
    for (auto& monster : table<MonsterTypeData>().all())
      if (monster.id / 10000 == state.map && !monster.type)
        for (i64 n = 0; n < packs; ++n) {
          const auto at = comeToThePlayer ? openPlace(n ? around : close) : freeNear(state.me.cell(), anywhere);
          addMonster(monster.id, at, comeToThePlayer ? few : packSize);
        }
  } else if (!comeToThePlayer && !War::on(state.map)) {
    const bool hasPacks = std::ranges::any_of(state.beings, [](auto& b) { return b.isMonster() && !b.rank; });
    if (!hasPacks)
      addGuards(points);
    else if (state.map < openWorld)
      fillTheWay(points);
  }
  addThingsToGather();
  if (hasHero(session)) addHero();
  addFollowers();
  addFellows();
}
/// A place near the player that is as far as possible from the monsters on the map.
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
  if (const bool fights = b.fights() || b.goesAlong(); fights && !b.info.max_hp)
    b.info.hp = b.info.max_hp = i64(Combat(session).mightOfBeing(b).life());
  b.actsAt = b.info.owner_id ? state.now : soon(0, 6);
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
  constexpr i64 flag = 1 << 1;
  auto& being = state.beings.back();
  being.isFlag = monster.flag & flag;
  if (const auto* war = War::on(state.map); war && being.isFlag) being.info.guild_name = war->holderOf(session, monster.id);
}
void Population::addMonster(i64 config, MapCell home, i64 pack) {
  const auto monster = getMonster(config);
  if (!monster) return;
  if (monster->type)
    addOne(*monster, War::on(state.map) ? freeNear(home, 0) : openNear(home, 0), toughnessOf(*monster));  // a war's flags keep their places
  else
    addPack(*monster, home, pack);
  if (auto& boss = state.beings.back(); boss.rank == 2 && !bossStands(session, config)) {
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
  player.practice = playerHarm(session);
  return toughnessFor(player, wanted);
}
Toughness Population::toughnessOf(const MonsterTypeData& monster) const { return toughnessOn(state.map, monster); }
/// In the player's own fights, in wars, and on maps to which the player has come too early, no monster is stronger than the player's
/// equals.
Toughness Population::toughnessOn(i64 map, const MonsterTypeData& monster) const {
  for (auto* event : EventMap::inOrder())
    if (event->map == map) return matchFor(session, event->odds);
  const i64 turns = turnsAgainst(monster), door = ReqLevel::of(reqLevelOfLand(monster.id)).level;
  Toughness equal = stature(door ? door : monster.level, turns);
  if (monster.type == 2 && isStillToMeet(session, monster.id)) equal = std::max(equal, fairToughness(session));
  constexpr double evenOdds = 1;
  if (monster.type == 2 && isOwnLand(map)) {  // the land opens early, but its boss must still be a match for players who come later
    const Toughness even = matchFor(session, evenOdds);
    // the land of a membership opens at any level, so its boss is only as strong as the player
    return reqLevelOfLand(monster.id) ? std::max(equal, even) : even;
  }
  const bool ownFight = stay.fights && map == state.map;
  if (!ownFight && map < openWorld && isEarly(session, monster)) return std::min(equal, fairToughness(session));
  if (!ownFight && !War::on(map)) return equal;
  return std::min<Toughness>(equal, stature(session.character.level, turnsOf(session, OfPlayer)));
}
/// A place where neither leaves nor another monster hide the new one, if there is such a place nearby.
MapCell Population::openNear(MapCell at, i64 within) const {
  constexpr int tries = 40, nearer = 6;
  const Sight sight(session);
  MapCell best = freeNear(at, within);
  for (int n = 1; n < tries && !(sight.isOpen(best) && !sight.isInColumn(best)); ++n)
    if (const auto other = freeNear(at, within + n / nearer); sight.isOpen(other)) best = other;
  return best;
}
/// A place for something to gather: apart from the others, with no wall, house or tree before it, and so near to the player that all such
/// things are seen at once. Where there is little room, as between a brook and houses, it may be a little farther off.
MapCell Population::placeInView() const {
  constexpr i64 within = 7, apart = 3;
  constexpr int tries = 120, nearer = 30;
  const Sight sight(session);
  const auto isFit = [&](MapCell at) {
    for (auto& b : state.beings)
      if ((b.info.kind == ACTOR_INTERACTIVE || b.info.kind == ACTOR_NPC) && cellsBetween(b.cell(), at) < apart) return false;
    return sight.isOpen(at);
  };
  MapCell at = freeNear(state.me.cell(), within);
  for (int n = 1; n < tries && !isFit(at); ++n) at = freeNear(state.me.cell(), within + n / nearer);
  return at;
}
void Population::addThingsToGather() {
  for (auto* source : Gathering::inOrder())
    for (auto& thing : source->things(session, state.map)) {
      const bool isThere = std::ranges::any_of(
          state.beings, [&](auto& b) { return b.info.kind == ACTOR_INTERACTIVE && b.info.config_id == thing.config && !b.gone; });
      if (isThere) continue;
      const i64 many = thing.at ? 1 : things;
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
  add({.kind = ACTOR_HERO,
       .name = "英雄",
       .pos_x = at.x,
       .pos_y = at.y,
       .level = c.level,
       .look = hero.job * 10 + hero.sex,
       .owner_id = c.id});
  state.beings.back().info.role_id = c.heroId();
  setAttributes(session, OfHero, {ROLEATTRIB_IS_FIGHT}, {1});
}
void Population::addFollowers() {
  for (auto* follower : Follower::inOrder())
    if (auto info = follower->who(session); info && !(follower->might && state.rules & RULE_NO_PET)) {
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
bool Population::isRace() const {
  return isActivityMap(state.map) && std::ranges::count(EventMap::inOrder(), state.map, &EventMap::map) &&
         std::ranges::any_of(table<BossPosition>().group(state.map), isBoss, &BossPosition::monsterId);
}
/// Places for packs between the posts of the bosses, so close to each other that the player never walks for more than a few seconds. There
/// are none below the level of quickHunter.
std::vector<MapCell> Population::placesBetween(std::span<const BossPosition> posts) const {
  constexpr i64 farthest = 12;
  if (session.character.level < quickHunter || isRace()) return {};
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
    if (const auto monster = getMonster(post.monsterId); monster && !monster->type) kinds.push_back(monster->id);
  for (size_t turn = 0; const MapCell place : placesBetween(posts)) addMonster(kinds[turn++ % kinds.size()], place, pack);
}
/// Puts guards at the posts of bosses and on the way between them: with bosses alone, a map would be empty for most of the time, and the
/// way from one to the next long. Guards are of three kinds, and stand in small groups where there are many places. Monsters of the
/// player's later tasks aren't among them: such a task would keep the player on this map, where the monster stands as a guard.
void Population::addGuards(std::span<const BossPosition> posts) {
  constexpr size_t kinds = 3, together = 60;
  const i64 level = session.character.level, turns = turnsOf(session, OfPlayer);
  const auto unlike = [&](const MonsterTypeData& monster) {  // the best guards are ordinary monsters of about the player's level and turns
    constexpr i64 never = 1000000;
    const bool isUnfit = monster.type || monster.id / 10000 >= openWorld || turnsAgainst(monster) > turns;
    return isUnfit || isStillToMeet(session, monster.id) ? never : std::abs(monster.level - level);
  };
  std::vector<MonsterTypeData> guards(kinds);
  std::ranges::partial_sort_copy(table<MonsterTypeData>().all(), guards, {}, unlike, unlike);
  for (auto& guard : guards) guard.level = std::max(guard.level, level);
  std::vector<MapCell> places = placesBetween(posts);
  for (auto& boss : posts) places.push_back({boss.x, boss.y});
  const i64 each = i64(std::clamp<size_t>(together / places.size(), 2, packSize));
  size_t kind = 0;
  const auto post = [&](MapCell at) {
    const auto& guard = guards[kind++ % kinds];
    addPack(guard, at, each);
  };
  constexpr i64 inSight = 10;
  const i64 ai = getScene(state.map)->ai_type;
  const bool hunted = ai == 1 || ai == 3 || ai == 4;  // players who hunt over the whole map find guards at their posts
  const bool isEmptyHere = std::ranges::none_of(places, [&](MapCell at) { return cellsBetween(at, state.me.cell()) <= inSight; });
  const bool comeHere = !hunted || (isBossLand(state.map) && isEmptyHere);
  for (i64 n = 0; n < 2 && comeHere; ++n) post(freeNear(state.me.cell(), 9));
  for (const MapCell place : places) post(place);
}
/// Adds other players, most of them in towns. Out in the open, some of them are robbers.
void Population::addFellows() {
  // Shares of the player's strength. weaker: for robbers, so that a fight is short; forASide: for those who fight for a side in a war.
  constexpr double weaker = 0.4, forASide = 0.7;
  const auto* war = War::on(state.map);
  const double strength = war && !war->sideOf(session, session.character.id).empty() ? forASide : weaker;
  const Sight sight(session);
  const auto come = [&](ActorKind kind, std::string name, i64 look, i64 level, i64 extra) {
    const auto at = freeNear(state.me.cell(), 14);
    const i64 life = kind == ACTOR_PLAYER ? level * lifePerLevel : 0;
    add({.kind = kind,
         .name = std::move(name),
         .pos_x = at.x,
         .pos_y = at.y,
         .hp = life,
         .max_hp = life,
         .level = level,
         .look = look,
         .extra = extra,
         .sp = 10 * level,
         .max_sp = 10 * level},
        0, strength);
    constexpr int tries = 20;
    auto& comer = state.beings.back();
    const auto standsWell = [&] { return !sight.isCrowded(comer, comer.cell()) && sight.isOpen(comer.cell()); };
    for (int n = 0; n < tries && !standsWell(); ++n) {
      const auto beside = freeNear(state.me.cell(), 14);
      comer.info.pos_x = beside.x;
      comer.info.pos_y = beside.y;
      comer.home = beside;
    }
  };
  if (war) {
    for (i64 fighter : war->getFighters(session))
      if (const auto rival = findRival(fighter)) {
        come(ACTOR_MIRROR, rival->name, rival->job * 10 + rival->sex, rival->level(session.server.calendar.openDay), ACTOR_PLAYER);
        state.beings.back().fighter = fighter;
        state.beings.back().info.guild_name = war->sideOf(session, fighter);
      }
    return;
  }
  if (isOwnLand(state.map) || std::ranges::count(OwnMap::inOrder(), state.map, &OwnMap::map)) return;
  const bool town = std::ranges::none_of(state.beings, &Being::isMonster);
  const bool lawless = !town && !isActivityMap(state.map) && session.character.level >= 100;
  const i64 many = town ? 12 : lawless ? 4 : 2;
  std::vector<Nickname> names;  // no name comes twice
  std::ranges::sample(table<Nickname>("AdjectivenamelistManData").all(), std::back_inserter(names), many, dice());
  for (i64 n = 0; n < many; ++n) {
    const bool isRobber = lawless && n >= 2;
    const i64 mirrored = n == 3 ? ACTOR_HERO : ACTOR_PLAYER;  // whom a robber looks like
    const i64 job = jobOfIndex(upTo(3)), level = std::max<i64>(1, session.character.level - 10 + below(20));
    come(isRobber ? ACTOR_MIRROR : ACTOR_PLAYER, std::string(nth(names, n + 1).adjectivenamelist_man), job * 10 + upTo(2), level,
         isRobber ? mirrored : 0);
    constexpr i64 neighbours[] = {2, 3};  // servers with camps of their own
    if (isRobber && isAcrossServers(state.map)) state.beings.back().info.server_id = oneOf(neighbours);
  }
}
bool Population::staysAway(const Being& b) const {
  if (b.info.kind == ACTOR_INTERACTIVE) return Gathering::of(session, state.map, b.info.config_id).empty();
  if (const auto* war = War::on(state.map); war && war->isOut(b)) return true;
  if (b.isMonster() && !b.rank && isRace()) return true;
  if (b.rank == 2 && isOwnLand(state.map)) return !b.isCalled;  // it stays away until the player enters again, and pays at the entrance
  return (stay.fights && b.isFoe()) || b.follower;
}
void Population::removeThingsToGather() {
  for (auto& b : state.beings)
    if (b.info.kind == ACTOR_INTERACTIVE && staysAway(b)) b.gone = true;
}
