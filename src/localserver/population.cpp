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
#include "qngame/shared/world/Fields.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/Skill/trained.h"

namespace {
constexpr i64 packs = 6;             // how many packs of each monster a map without posts has
constexpr i64 piecesOfEach = 5;      // how many pieces of something to gather lie around
constexpr i64 endOfOpenWorld = 200;  // maps with lower numbers are out in the open
constexpr i64 lordsLevel = 9999;     // the level that tables give to the lord of a place, wherever that is

bool isOrdinary(const MonsterTypeData& monster) { return Population::rankOf(monster) == Population::ordinary; }
/// The name over an NPC. In the table, stones that lead to the fields have the names of their lands, which alone would look odd over a
/// stone.
std::string nameOver(const NpcData& npc) { return std::string(npc.name) + (npc.map_id == mainTown && leadsToField(npc.id) ? "界碑" : ""); }
struct Nickname {
  i64 id;
  std::string_view adjectivenamelist_man;
};
/// By map, the highest level of the monsters around its lord.
struct Retinues {
  std::map<i64, i64> highestLevels;
  Retinues() {
    constexpr i64 hall = 2086, tomb = 2087;
    for (auto& monster : table<MonsterTypeData>().all()) {
      const i64 map = getMapIdByBossId(monster.id);  // works for all monsters
      i64& highest = highestLevels[map];             // stays 0 if the lord stands alone
      const bool isLord = monster.level >= lordsLevel;
      if (!isLord) highest = std::max(highest, monster.level);
    }
    // The keepers of the emperor's tomb stand in the hall that leads there.
    highestLevels[tomb] = std::max(highestLevels[tomb], highestLevels[hall]);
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
/// Whether a main task asks for this monster that the player hasn't done yet.
bool isWantedByTask(Session& session, i64 monster) {
  const auto& tasks = derived<TaskPrey>().tasks;
  const auto task = tasks.find(monster);
  const i64 now = mainTaskOf(session);
  return task != tasks.end() && now && now <= task->second;
}
/// The strength of a boss that is a match for player and hero, however much they have raised. Beginners, who have no hero yet, get an
/// easier boss.
Toughness fairToughness(Session& session) {
  constexpr double beginnersOdds = 0.8;
  return toughnessByOdds(session, hasHero(session) ? fairOdds : beginnersOdds);
}
constexpr i64 otherLands = 3000;  // in lands beyond the fields, the levels of bosses and elites begin at this number
/// The turns of reincarnation for which the level of a boss or an elite stands.
i64 turnsForBossLevel(i64 level) {
  constexpr i64 fields = 300, levelsPerTurn = 50, fewestInOtherLands = 2;
  if (level >= otherLands) return (level - otherLands) / levelsPerTurn + fewestInOtherLands;
  return level >= fields ? std::max<i64>(1, (level - fields) / levelsPerTurn) : 0;
}
/// The turns of reincarnation for which the monsters around a lord stand. The lord's own level says nothing: the table gives all lords the
/// same one.
i64 turnsAroundLord(const MonsterTypeData& lord) {
  constexpr i64 inFields = 64;  // however weak the monsters are
  const i64 level = derived<Retinues>().highestLevels.at(getMapIdByBossId(lord.id));
  return level >= otherLands ? turnsForBossLevel(level) : inFields;
}
/// How many turns of reincarnation players have made when they fulfil the requirement.
i64 turnsFor(const ReqLevel& required) {
  // Players reach the first stage of the class change after 6 turns, and each further stage after 2 more.
  const i64 turnsOfStage = required.stage ? 4 + 2 * required.stage : 0;
  return std::max(required.turns, turnsOfStage);
}
/// The turns of reincarnation of a player who is as strong as the monster. They follow from what the monster's land requires. If it
/// requires nothing, ordinary monsters are for players without turns, and the levels of bosses and elites stand for turns.
i64 turnsOfEqualPlayer(const MonsterTypeData& monster) {
  constexpr i64 lead = 6;  // by how many turns a lord is ahead of the monsters around him
  const auto required = ReqLevel::of(reqLevelOfLand(monster.id));
  const bool isLord = monster.level == lordsLevel;
  i64 turns = turnsFor(required);
  const bool isLandOpenToAll = !turns && !required.level;
  if (isLandOpenToAll) {
    if (isOrdinary(monster)) return 0;
    turns = isLord ? turnsAroundLord(monster) : turnsForBossLevel(monster.level);
  }
  return turns && isLord ? turns + lead : turns;
}
/// Whether the monster's land opens for the player only at a later level or turn. A bounty may lead the player there all the same.
bool isLandClosed(Session& session, const MonsterTypeData& monster) {
  const auto required = ReqLevel::of(reqLevelOfLand(monster.id));
  return required.turns > turnsOf(session, OfPlayer) || required.level > session.character.level;
}
/// As strong as the players for whom the monster's land is meant. The boss of a main task is at least a fair match, however strong the
/// player is by then.
Toughness usualToughness(Session& session, const MonsterTypeData& monster) {
  const i64 requiredLevel = ReqLevel::of(reqLevelOfLand(monster.id)).level;
  const Toughness equal = stature(requiredLevel ? requiredLevel : monster.level, turnsOfEqualPlayer(monster));
  const bool isBossOfTask = isBoss(monster.id) && isWantedByTask(session, monster.id);
  return isBossOfTask ? std::max(equal, fairToughness(session)) : equal;
}
/// For a boss whom each player meets alone. The land opens early, but the boss must still be a match for players who come later.
Toughness toughnessOfOwnBoss(Session& session, const MonsterTypeData& boss) {
  constexpr double evenOdds = 1;
  const Toughness even = toughnessByOdds(session, evenOdds);
  const bool isForAnyLevel = !reqLevelOfLand(boss.id);  // the land of a membership
  return isForAnyLevel ? even : std::max(usualToughness(session, boss), even);
}
}  // namespace

void Population::populate() {
  // a fault in the table of one kind must not leave the map without the others
  protect("NPCs", [this] { addNpcs(); });
  protect("monsters", [this] { addMonstersOfMap(); });
  addThingsToGather();
  if (hasHero(session)) protect("the hero", [this] { addHero(); });
  addFollowers();
  protect("other players", [this] { addOtherPlayers(); });
}
void Population::addNpcs() {
  for (auto& npc : table<NpcData>().all())
    if (npc.map_id == state.map) {
      const MapCell home{npc.posx, npc.posy};
      const MapCell at = isTaken(home) ? freeNear(home, 4) : home;  // the player may stand on its cell
      add({.kind = ACTOR_NPC, .config_id = npc.id, .name = nameOver(npc), .pos_x = at.x, .pos_y = at.y, .look = lookOfNpc(npc.id)});
    }
}
void Population::addMonstersOfMap() {
  const auto posts = table<BossPosition>().group(state.map);
  const bool isWar = War::on(state.map);
  const bool comeToThePlayer = getScene(state.map)->isFoughtOnTheSpot() && !isWar;
  if (posts.empty()) return addPacksOfMap(comeToThePlayer);
  if (comeToThePlayer) {
    constexpr i64 inSight = 8;  // cells
    for (auto& post : posts) addMonster(post.monsterId, freeNear(state.me.cell(), inSight));
    return;
  }
  for (auto& post : posts) addMonster(post.monsterId, {post.x, post.y});
  if (isWar) return;
  // Posts alone would leave the map nearly empty. If all of them are for elites and bosses, guards stand there and between them. Otherwise
  // more of the map's ordinary monsters stand between them, out in the open.
  const bool hasOrdinary = std::ranges::any_of(state.beings, [](auto& b) { return b.isMonster() && !b.rank; });
  if (!hasOrdinary)
    addGuards(posts);
  else if (state.map < endOfOpenWorld)
    fillTheWay(posts);
}
/// For a map without posts: packs of each of its ordinary monsters stand anywhere or, for a player who fights on the spot, close by.
void Population::addPacksOfMap(bool comeToThePlayer) {
  for (auto& monster : table<MonsterTypeData>().all()) {
    if (getMapIdByBossId(monster.id) != state.map || !isOrdinary(monster)) continue;
    for (i64 pack = 0; pack < packs; ++pack) {
      if (comeToThePlayer) {
        const i64 farthest = pack == 0 ? 5 : 12;  // cells
        constexpr i64 smallPack = 4;
        addMonster(monster.id, placeAwayFromMonsters(farthest), smallPack);
      } else {
        constexpr i64 anywhere = 40;  // cells
        addMonster(monster.id, freeNear(state.me.cell(), anywhere));
      }
    }
  }
}
/// Tries some places near the player, and returns the one that is farthest from the monsters on the map.
MapCell Population::placeAwayFromMonsters(i64 within) const {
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
i64 Population::rankOf(const MonsterTypeData& monster) {
  constexpr i64 boss = 2;
  return within(monster.type, ordinary, boss);
}
void Population::addOne(const MonsterTypeData& monster, MapCell at, const Toughness& toughness) {
  const i64 rank = rankOf(monster), life = i64(mightOfMonster(toughness, rank).life());
  add({.kind = ACTOR_MONSTER,
       .config_id = monster.id,
       .name = std::string(monster.name),
       .pos_x = at.x,
       .pos_y = at.y,
       .hp = life,
       .max_hp = life,
       .level = monster.level,
       .look = monster.look},
      rank, toughness.stature);
  constexpr i64 warFlag = 2;  // the bit in the column `flag` that marks the banners for which guilds fight
  auto& being = state.beings.back();
  being.isFlag = monster.flag & warFlag;
  if (const auto* war = War::on(state.map); war && being.isFlag) being.info.guild_name = war->holderOf(session, monster.id);
}
void Population::addMonster(i64 config, MapCell home, i64 pack) {
  const auto monster = getMonster(config);
  if (!monster) return;
  if (isOrdinary(*monster))
    addPack(*monster, home, pack);
  else  // a war's flags stand exactly in their places, other monsters where nothing hides them
    addOne(*monster, War::on(state.map) ? freeNear(home, 0) : openNear(home, 0), toughnessOf(*monster));
  if (auto& boss = state.beings.back(); boss.isBoss() && !bossStands(session, config)) {
    boss.gone = true;
    boss.info.hp = 0;
  }
}
void Population::addPack(const MonsterTypeData& monster, MapCell home, i64 many) {
  const auto middle = openNear(home, 0);
  for (i64 n = 0; n < many; ++n) addOne(monster, n ? openNear(middle, 3) : middle, toughnessOf(monster));
}
/// wantedOdds: 1 for a boss as strong as the player, less for a stronger one.
Toughness toughnessByOdds(Session& session, double wantedOdds) {
  Might player = mightOf(session, OfPlayer);
  player.usualHarm = blowFactorOfPlayer(session);  // skills and suits make the player's blows stronger than plain ones
  return toughnessFor(player, wantedOdds);
}
Toughness Population::toughnessOf(const MonsterTypeData& monster) const { return toughnessOn(state.map, monster); }
/// A monster is usually as strong as the players for whom its land is meant. Other cases, in this order:
///   an event                             gives the player its own odds (EventMap)
///   a boss whom each player meets alone  is at least as strong as the player
///   a land that the player enters early  has monsters that are at most a fair match
///   a fight of the player's own, a war   has monsters that are at most as strong as the player's level and turns say
Toughness Population::toughnessOn(i64 map, const MonsterTypeData& monster) const {
  for (auto* event : EventMap::inOrder())
    if (event->map == map) return toughnessByOdds(session, event->odds);
  if (isBoss(monster.id) && isOwnLand(map)) return toughnessOfOwnBoss(session, monster);
  const Toughness usual = usualToughness(session, monster);
  const bool isOwnFight = whereabouts.fights && map == state.map;
  const bool hasComeEarly = !isOwnFight && map < endOfOpenWorld && isLandClosed(session, monster);
  if (hasComeEarly) return std::min(usual, fairToughness(session));
  if (isOwnFight || War::on(map)) return std::min<Toughness>(usual, stature(session.character.level, turnsOf(session, OfPlayer)));
  return usual;
}
/// A place where neither leaves nor another monster hide the new one, if there is such a place nearby; otherwise at least one without
/// leaves, if possible.
MapCell Population::openNear(MapCell at, i64 within) const {
  constexpr int tries = 40, triesPerCell = 6;  // triesPerCell: after how many tries the search goes a cell farther
  const Sight sight(session);
  MapCell place = freeNear(at, within);
  for (int n = 1; n < tries; ++n) {
    const bool isGood = sight.isOpen(place) && !sight.isInColumnWithFoe(place);
    if (isGood) return place;
    const auto other = freeNear(at, within + n / triesPerCell);
    if (sight.isOpen(other)) place = other;
  }
  return place;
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
  Gathering::callEach("things to gather", [&](auto& source) {
    for (auto& thing : source.things(session, state.map)) addToGather(thing);
  });
}
void Population::addToGather(const Gathering::Thing& thing) {
  const bool isThere = std::ranges::any_of(
      state.beings, [&](auto& b) { return b.info.kind == ACTOR_INTERACTIVE && b.info.config_id == thing.config && !b.gone; });
  if (isThere) return;
  const i64 many = thing.at ? 1 : piecesOfEach;
  for (i64 n = 0; n < many; ++n) {
    const auto wanted = thing.at ? *thing.at : placeInView();
    const auto at = isFree(wanted) && !isTaken(wanted) ? wanted : freeNear(wanted, 1);
    add({.kind = ACTOR_INTERACTIVE, .config_id = thing.config, .name = thing.name, .pos_x = at.x, .pos_y = at.y});
  }
}
void Population::addHero() {
  const auto& c = session.character;
  constexpr i64 rightThere = 0;  // in cells; if somebody stands there, the hero comes as close as possible
  const auto at = freeNear({state.me.info.pos_x - 2, state.me.info.pos_y}, rightThere);
  const auto hero = heroOf(session);
  add({.kind = ACTOR_HERO, .name = "英雄", .pos_x = at.x, .pos_y = at.y, .level = c.level, .look = lookOf(hero), .owner_id = c.id});
  state.beings.back().info.role_id = c.heroId();
  setAttributes(session, OfHero, {ROLEATTRIB_IS_FIGHT}, {1});
}
void Population::addFollowers() {
  Follower::callEach("followers", [&](auto& follower) { addFollower(follower); });
}
void Population::addFollower(const Follower& follower) {
  auto info = follower.who(session);
  if (!info) return;
  const bool isForbidden = follower.might && state.rules & RULE_NO_PET;  // contests only let in followers that don't fight
  if (isForbidden) return;
  const auto at = freeNear(state.me.cell(), 1);
  info->kind = ACTOR_PET;
  info->owner_id = session.character.id;
  info->pos_x = at.x;
  info->pos_y = at.y;
  if (follower.might) info->hp = info->max_hp = i64(follower.might(session).life());
  add(*std::move(info));
  state.beings.back().follower = &follower;
}
/// Whether the player has to reach the bosses of this map before an event ends.
bool Population::isRaceToBosses() const {
  return isActivityMap(state.map) && std::ranges::count(EventMap::inOrder(), state.map, &EventMap::map) &&
         std::ranges::any_of(table<BossPosition>().group(state.map), isBoss, &BossPosition::monsterId);
}
/// Places for packs on the player's tour from post to post, so close to each other that the player never walks for more than a few seconds.
std::vector<MapCell> Population::placesBetween(std::span<const BossPosition> posts) const {
  if (session.character.level < quickHunter) return {};  // each pack keeps these players busy for long enough
  if (isRaceToBosses()) return {};                       // time is short there, and guards fall only once
  constexpr i64 farthest = 12;                           // cells from one place to the next
  std::vector<MapCell> places;
  MapCell from{posts.back().x, posts.back().y};  // the tour leads from the last post back to the first one
  for (auto& post : posts) {
    const MapCell to{post.x, post.y};
    const i64 dx = to.x - from.x;
    const i64 dy = to.y - from.y;
    const i64 parts = std::max(std::abs(dx), std::abs(dy)) / farthest + 1;
    for (i64 n = 1; n < parts; ++n) {
      const MapCell at{from.x + dx * n / parts, from.y + dy * n / parts};
      if (canWalk(to, at)) places.push_back(at);
    }
    from = to;
  }
  return places;
}
/// Puts small packs of the map's own monsters between the posts.
void Population::fillTheWay(std::span<const BossPosition> posts) {
  constexpr i64 pack = 3;
  std::vector<i64> kinds;
  for (auto& post : posts)
    if (const auto monster = getMonster(post.monsterId); monster && isOrdinary(*monster)) kinds.push_back(monster->id);
  if (kinds.empty()) return;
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
/// Three kinds of ordinary monsters of about the player's level and turns.
static std::array<MonsterTypeData, 3> chooseGuards(Session& session) {
  const i64 level = session.character.level;
  const i64 turns = turnsOf(session, OfPlayer);
  const auto misfit = [&](const MonsterTypeData& monster) -> i64 {
    constexpr i64 never = 1000000;
    if (!isOrdinary(monster) || getMapIdByBossId(monster.id) >= endOfOpenWorld || turnsOfEqualPlayer(monster) > turns) return never;
    if (isWantedByTask(session, monster.id)) return never;  // the player would do that task here, not in the monster's land
    return std::abs(monster.level - level);
  };
  std::array<MonsterTypeData, 3> guards{};
  std::ranges::partial_sort_copy(table<MonsterTypeData>().all(), guards, {}, misfit, misfit);
  for (auto& guard : guards) guard.level = std::max(guard.level, level);
  return guards;
}
/// Puts guards at the posts of bosses and on the way between them: with bosses alone, a map would be empty for most of the time, and the
/// way from one to the next long.
void Population::addGuards(std::span<const BossPosition> posts) {
  const auto guards = chooseGuards(session);
  std::vector<MapCell> places = placesBetween(posts);
  for (auto& boss : posts) places.push_back({boss.x, boss.y});
  constexpr size_t together = 60;  // guards on the whole map, but at least two at each place
  const i64 each = i64(within<size_t>(together / places.size(), 2, packSize));
  size_t packsPlaced = 0;
  const auto addNextKind = [&](MapCell at) {
    addPack(guards[packsPlaced % guards.size()], at, each);
    ++packsPlaced;
  };
  constexpr i64 inSight = 10;
  const bool seesPlace = std::ranges::any_of(places, [&](MapCell at) { return cellsBetween(at, state.me.cell()) <= inSight; });
  // Some guards stand near the player where auto-battle doesn't walk to the posts, and on a land of bosses without guards in sight.
  const bool alsoHere = !isHuntedAllOver(state.map) || (isBossLand(state.map) && !seesPlace);
  if (alsoHere)
    for (int n = 0; n < 2; ++n) addNextKind(freeNear(state.me.cell(), 9));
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
  const bool hasSides = !war.sideOf(session, session.character.id).empty();
  const double strength = hasSides ? 0.7 : weak;  // as a share of the player's; where two sides fight, fighters are stronger
  for (i64 fighter : war.getFighters(session)) {
    const auto rival = findRival(fighter);
    if (!rival) continue;
    addPerson({.kind = ACTOR_MIRROR,
               .name = rival->name,
               .level = rival->level(session.server.calendar.openDay),
               .look = lookOf({rival->job, rival->sex}),
               .extra = ACTOR_PLAYER},  // what the mirror shows
              strength);
    state.beings.back().fighter = fighter;
    state.beings.back().info.guild_name = war.sideOf(session, fighter);
  }
}
/// Most other players are in towns. In the fields, players from level 100 on also meet robbers.
void Population::addPassersBy() {
  const bool isTown = std::ranges::none_of(state.beings, &Being::isMonster);
  const bool isLawless = !isTown && !isActivityMap(state.map) && session.character.level >= 100;
  const i64 peaceful = isTown ? 12 : 2;
  const i64 robbers = isLawless ? 2 : 0;
  std::vector<Nickname> names;  // no name comes twice
  std::ranges::sample(table<Nickname>("AdjectivenamelistManData").all(), std::back_inserter(names), peaceful + robbers, dice());
  const auto passerBy = [&](i64 n) {
    const i64 job = jobOfIndex(upTo(3));
    const i64 level = std::max<i64>(1, session.character.level - 10 + below(20));
    return s2c::actor_info{
        .kind = ACTOR_PLAYER, .name = std::string(nth(names, n).adjectivenamelist_man), .level = level, .look = lookOf({job, upTo(2)})};
  };
  for (i64 n = 1; n <= peaceful; ++n) {
    auto player = passerBy(n);
    player.hp = player.max_hp = player.level * lifePerLevel;
    addPerson(std::move(player), weak);
  }
  for (i64 n = 1; n <= robbers; ++n) {
    auto robber = passerBy(peaceful + n);
    robber.kind = ACTOR_MIRROR;                         // add() works out its life
    robber.extra = n == 1 ? ACTOR_PLAYER : ACTOR_HERO;  // what the mirror shows: the second robber looks like somebody's hero
    addPerson(std::move(robber), weak);
    constexpr i64 neighbours[] = {2, 3};  // servers with camps of their own
    if (isAcrossServers(state.map)) state.beings.back().info.server_id = oneOf(neighbours);
  }
}
/// Whether some feature still offers the thing for gathering.
static bool isOffered(Session& session, i64 map, const Being& thing) { return !Gathering::of(session, map, thing.info.config_id).empty(); }
bool Population::neverComesBack(const Being& b) const {
  if (b.info.kind == ACTOR_INTERACTIVE) return !isOffered(session, state.map, b);
  if (const auto* war = War::on(state.map); war && war->isOut(b)) return true;
  const bool isGuard = b.isMonster() && !b.rank;
  if (isGuard && isRaceToBosses()) return true;  // so that the player gets through to the boss in time
  // To meet such a boss again, the player must pay at the entrance, or have it revived.
  if (b.isBoss() && isOwnLand(state.map)) return !b.isCalledBack;
  const bool isFoeInOwnFight = whereabouts.fights && b.isFoe();
  return isFoeInOwnFight || b.follower;
}
void Population::removeThingsNoLongerOffered() {
  for (auto& b : state.beings)
    if (b.info.kind == ACTOR_INTERACTIVE && !isOffered(session, state.map, b)) b.gone = true;
}
