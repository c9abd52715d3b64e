#include "localserver/world.h"

#include "core/data/config.h"
#include "core/path/resmanager.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/bosses.h"
#include "localserver/growth.h"
#include "localserver/rivals.h"
#include "localserver/turns.h"
#include "localserver/worldstate.h"
#include "qngame/contests/Arena/constData/SuperKingRaceConst.h"
#include "qngame/contests/Arena/constData/WZZFConst.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/shared/world/leaving.h"

namespace {
constexpr i64 sightX = 17, sightY = 14, packSize = 6, packs = 6, things = 8;
constexpr i64 fightsOnTheSpot = 2;  // ai_type of maps where one doesn't walk about
constexpr double lookPause = 0.2;
constexpr i64 lordsLevel = 9999;  // of who rules a place, whatever place it is

struct NpcTeleport {
  i64 id, mapid, posx, posy, level_req;
};
struct NpcFigure {
  i64 id;
  std::string_view name;
  i64 map_id, posx, posy, look;
};
struct Nickname {
  i64 id;
  std::string_view adjectivenamelist_man;
};
const MapConfigData& groundOf(i64 map) { return the<ResManager>().getMapConfigData(getScene(map)->mapdoc); }
/// Where players measure themselves against each other, they do so alone.
i64 rulesOf(i64 map) {
  constexpr i64 arenas[] = {WZZFConst::WZZF_MAP, SuperKingRaceConst::SUPER_KING_MAP, SuperKingRaceConst::SUPREME_MAP};
  return War::on(map) || std::ranges::count(arenas, map) ? RULE_NO_PET | RULE_NO_TRAPS | RULE_NO_ANGER_MAGIC : 0;
}
}  // namespace

const War* War::on(i64 map) {
  static const auto wars = all();
  const auto war = std::ranges::find(wars, map, &War::map);
  return war == wars.end() ? nullptr : *war;
}
bool War::isDefender(const Being& fighter) const { return !defenders.empty() && fighter.info.guild_name.raw() == defenders; }
bool War::isOut(const Being& fighter) const {
  constexpr int lives = 15;
  return isDefender(fighter) && fighter.falls >= lives;
}
std::vector<const War*> War::all() {
  std::vector<const War*> wars;
  for (auto* row : Row::inOrder()) wars.push_back(&row->war);
  return wars;
}

static const Kept<Whereabouts> remembered{"Stay"};
World::World(Session& session)
    : session(session), state(session.character.passing<WorldState>()), stay(session.character.part<Whereabouts>()) {}
bool World::isBeaten() const { return state.me.isDead(); }
MapCell World::getCell() const { return state.me.cell(); }
i64 World::getMap() const { return stay.map; }
void World::hurtPlayer(i64 damage) { hurt(state.me, 0, damage, DAMAGE_NORMAL); }
void World::tellDigs() { tell(s2c::role_attrib{false, {ROLEATTRIB_DIG_TIMES}, {stay.digs}}); }
i64 World::roll(i64 below) { return i64(state.dice() % std::uint32_t(below)); }
double World::soon(double from, double to) { return state.now + from + (to - from) * double(roll(1000)) / 1000; }
Being* World::find(i64 id) {
  if (id == state.me.info.role_id) return &state.me;
  const auto b = std::ranges::find_if(state.beings, [&](auto& being) { return being.info.role_id == id && !being.gone; });
  return b == state.beings.end() ? nullptr : &*b;
}

bool World::isFree(MapCell c) const { return groundOf(state.map).isTileCanWalk(c.x, c.y); }
bool World::isTaken(MapCell c) const {
  return state.me.cell() == c || std::ranges::any_of(state.beings, [&](auto& b) { return !b.gone && b.cell() == c; });
}
/// A cell somewhere around, from which one can walk to the given one.
MapCell World::freeNear(MapCell c, i64 within) {
  const auto& ground = groundOf(state.map);
  const int group = ground.getGridGroup(c);
  for (int tries = 0; tries < 400; ++tries) {
    const i64 reach = within + tries / 8;  // farther and farther where there is little room
    const MapCell at{c.x + roll(2 * reach + 1) - reach, c.y + roll(2 * reach + 1) - reach};
    if (isFree(at) && !isTaken(at) && (!group || ground.getGridGroup(at) == group)) return at;
  }
  return c;
}

static MapCell entrance(i64 map) {
  const auto ways = table<NpcTeleport>().all();
  const auto way = std::ranges::find(ways, map, &NpcTeleport::mapid);
  return way == ways.end() ? MapCell{8, 90} : MapCell{way->posx, way->posy};
}
void World::enterMap(i64 map) { enterMap(map, entrance(map)); }
void World::enterMap(i64 map, MapCell at) {
  if (!getScene(map)) throw Error(text("no map %s", map));
  const auto* war = War::on(map);
  setPkMode(war);
  if (state.map && !isActivityMap(state.map)) stay.back = {state.map, state.me.cell()};
  state.map = map, state.rules = rulesOf(map), state.entered = state.now;
  stay.fights = false;
  state.beings.clear(), state.drops.clear(), state.lasting.clear(), state.traps.clear();
  state.gathered = state.enemy = 0;
  state.looks.clear();
  const auto& c = session.character;
  const i64 life = i64(mightOf(session, OfPlayer).life()), left = state.me.info.hp;
  const auto cell = freeNear(at, 1);
  stay.map = map, stay.at = cell;
  state.me.info = {c.id,
                   ACTOR_PLAYER,
                   0,
                   c.name,
                   cell.x,
                   cell.y,
                   DIRECTION_DOWN,
                   left > 0 ? std::min(left, life) : life,
                   life,
                   c.level,
                   c.job * 10 + c.sex,
                   0,
                   0,
                   {},
                   war ? war->sideOf(session, c.id) : ""};
  populate();
  const bool safe = !state.rules && std::ranges::none_of(state.beings, &Being::isMonster);
  if (safe) state.rules = RULE_NO_PK;
  tell(s2c::enter_map{map, map, state.rules});
  tell(state.me.info);
  tell(s2c::safe_area{safe});
  for (auto* visitors : Visitors::inOrder())
    for (auto& monster : visitors->on(session, map)) addMonster(monster.id, monster.at);
  tellDigs();
  look();
}

/// A war has its own, for as long as the player is there.
void World::setPkMode(const War* war) {
  if (!war == !War::on(state.map)) return;
  const bool hasSides = war && !war->sideOf(session, session.character.id).empty();
  const i64 mode = !war ? state.ownPkMode : hasSides ? PK_MODE_GUILD : PK_MODE_ALL;
  state.ownPkMode = session.character.part<Characters>().role.getAttr(ROLEATTRIB_PK_MODE);
  setAttributes(session, OfPlayer, {ROLEATTRIB_PK_MODE}, {mode});
}
void World::enterField() {
  i64 map = 101;
  for (auto& way : table<NpcTeleport>().all())
    if (way.level_req <= session.character.level && way.mapid != mainTown) map = way.mapid;
  enterMap(map);
}
void World::fight(i64 map, std::span<const Foes> foes) {
  enterMap(map);
  std::erase_if(state.beings, [this](auto& b) {
    const bool goes = b.info.kind != ACTOR_HERO && !b.companion;
    if (goes && b.seen) tell(s2c::role_disappear{b.info.role_id});
    return goes;
  });
  stay.fights = true;
  for (auto& [config, num, life] : foes)
    if (const auto monster = getMonster(config))
      for (i64 n = 0; n < num; ++n) {
        addOne(*monster, freeNear(state.me.cell(), 7));
        auto& info = state.beings.back().info;
        info.hp = std::max<i64>(1, i64(double(info.max_hp) * life));
      }
  tell(s2c::safe_area{false});
  look();
}
/// He waits until both have seen each other.
void World::duel(i64 map, const Mirror& rival) {
  constexpr double pause = 3;
  fight(map, {});
  const auto at = freeNear(state.me.cell(), 5);
  add({.kind = ACTOR_MIRROR,
       .name = rival.name,
       .pos_x = at.x,
       .pos_y = at.y,
       .level = session.character.level,
       .look = rival.look,
       .extra = ACTOR_PLAYER},
      0, rival.strength);
  state.beings.back().acts = state.now + pause;
  look();
}
i64 World::countFoes() const {
  return std::ranges::count_if(state.beings, [](auto& b) { return b.isFoe() && !b.isDead(); });
}
double World::lifeOfFoes(i64 monster) const {
  double left = 0, whole = 0;
  for (auto& b : state.beings)
    if (b.isFoe() && (!monster || b.info.config_id == monster)) left += double(b.info.hp), whole += double(b.info.max_hp);
  return whole > 0 ? left / whole : 0;
}
double World::lifeOfPlayer() const { return double(state.me.info.hp) / double(std::max<i64>(1, state.me.info.max_hp)); }
void World::beatFoes(i64 damage) {
  for (size_t i = 0; i < state.beings.size(); ++i)
    if (state.beings[i].isFoe()) hurt(state.beings[i], state.me.info.role_id, damage, DAMAGE_NORMAL);
}
List World::getPeople() const {
  List people;
  for (auto& b : state.beings)
    if (b.isPerson() && !b.isDead()) people.push_back(b.info.role_id);
  return people;
}
bool World::areDefendersBeaten() const {
  const auto* war = War::on(state.map);
  return war && !war->defenders.empty() && (!war->isDefender(state.me) || isBeaten()) &&
         std::ranges::all_of(state.beings, [&](auto& b) { return !war->isDefender(b) || war->isOut(b); });
}
void World::beatPeople() {
  for (size_t i = 0; i < state.beings.size(); ++i)
    if (state.beings[i].isPerson()) hurt(state.beings[i], state.me.info.role_id, state.beings[i].info.hp, DAMAGE_NORMAL);
}
void World::bringBack(i64 monster) {
  constexpr double corpseLeaves = 0.3;
  for (auto& b : state.beings)
    if (b.isMonster() && b.info.config_id == monster && (b.gone || b.isDead())) b.gone = true, b.acts = state.now + corpseLeaves;
}
void World::leave() {
  if (!isActivityMap(state.map)) return;
  if (!stay.back.map) return enterField();
  const auto back = stay.back;
  enterMap(back.map, back.cell);
}
void World::comeBack() {
  if (stay.fights) return leave();
  enterMap(stay.map, stay.at);
}
void World::goAbroad(i64 map) {
  constexpr i64 crossServer = 9001;
  if (!getScene(map)) throw Error(text("no map %s", map));
  if (!stay.homeMap) stay.homeMap = stay.map, stay.homeAt = stay.at;
  stay.map = map, stay.at = entrance(map);
  session.server.sendAbroad(session, crossServer);
}
void World::comeHome() {
  if (const i64 home = std::exchange(stay.homeMap, 0)) stay.map = home, stay.at = stay.homeAt;
}

void World::add(s2c::actor_info info, i64 rank, double strength) {
  info.role_id = ++state.lastId;
  info.direction = roll(DIRECTION_NIL);
  Being b{.info = std::move(info), .rank = rank, .strength = strength};
  if (const bool fights = b.fights() || b.info.kind == ACTOR_HERO || b.info.kind == ACTOR_SUMMON; fights && !b.info.max_hp)
    b.info.hp = b.info.max_hp = i64(worthOf(b).life());
  b.acts = soon(0, 6);
  state.beings.push_back(std::move(b));
}
void World::addMonster(i64 config, MapCell home) {
  const auto monster = getMonster(config);
  if (!monster) return;
  for (i64 n = 0; n < (monster->type ? 1 : packSize); ++n) addOne(*monster, freeNear(home, n ? 3 : 0));
  if (auto& boss = state.beings.back(); boss.rank == 2 && !bossStands(session, config)) boss.gone = true, boss.info.hp = 0;
}
/// The highest level of those around the lords, by map.
struct Retinues {
  std::map<i64, i64> levels;
  Retinues() {
    for (auto& monster : table<MonsterTypeData>().all())
      if (auto& level = levels[monster.id / 10000]; monster.level < lordsLevel) level = std::max(level, monster.level);
  }
};
/// How many turns one has made who is a monster's equal; 0: none yet. Its door says so, or else its level.
static i64 turnsAgainst(const MonsterTypeData& monster) {
  constexpr i64 ladder = 3000, step = 50, begin = 2, last = 64, lead = 6;
  const auto door = ReqLevel::of(doorOf(monster.id));
  const bool isLord = monster.level == lordsLevel;
  i64 turns = std::max(door.turns, door.stage ? 4 + 2 * door.stage : 0);
  if (!turns && !door.level && monster.type) {
    const i64 level = isLord ? derived<Retinues>().levels.at(monster.id / 10000) : monster.level;
    turns = level >= ladder ? (level - ladder) / step + begin : isLord ? last : 0;
  }
  return turns && isLord ? turns + lead : turns;
}
/// In a dungeon of one's own, in a war and at the festivals in town, nobody is above the player.
double World::statureOf(const MonsterTypeData& monster) const {
  const i64 turns = turnsAgainst(monster), door = ReqLevel::of(doorOf(monster.id)).level;
  const double equal = stature(door ? door : monster.level, turns);
  return stay.fights || War::on(state.map) || state.map == mainTown
             ? std::min(equal, stature(session.character.level, turnsOf(session, OfPlayer)))
             : equal;
}
/// Whoever goes there alone falls long before it.
bool World::isHopeless(i64 monster) const {
  constexpr double chance = 0.05;
  const auto row = getMonster(monster);
  return row && odds(mightOf(session, OfPlayer), mightOfMonster(statureOf(*row), row->type)) < chance;
}
void World::addOne(const MonsterTypeData& monster, MapCell at) {
  add({.kind = ACTOR_MONSTER,
       .config_id = monster.id,
       .name = std::string(monster.name),
       .pos_x = at.x,
       .pos_y = at.y,
       .level = monster.level,
       .look = monster.look},
      monster.type, statureOf(monster));
}
void World::populate() {
  for (auto& npc : table<NpcFigure>("NpcData").all())
    if (npc.map_id == state.map) {
      const MapCell home{npc.posx, npc.posy}, at = isTaken(home) ? freeNear(home, 4) : home;  // some share a place
      add({.kind = ACTOR_NPC, .config_id = npc.id, .name = std::string(npc.name), .pos_x = at.x, .pos_y = at.y, .look = npc.look});
    }
  const auto points = table<BossPosition>().group(state.map);
  const bool comeToThePlayer = getScene(state.map)->ai_type == fightsOnTheSpot;
  for (auto& p : points) addMonster(p.monsterId, comeToThePlayer ? freeNear(state.me.cell(), 8) : MapCell{p.x, p.y});
  if (points.empty()) {  // then the map's own monsters stand anywhere
    for (auto& monster : table<MonsterTypeData>().all())
      if (monster.id / 10000 == state.map && !monster.type)
        for (i64 n = 0; n < packs; ++n) addMonster(monster.id, freeNear(state.me.cell(), 40));
  } else if (!comeToThePlayer && std::ranges::none_of(state.beings, [](auto& b) { return b.isMonster() && !b.rank; })) {
    addGuards(points);
  }
  addThingsToGather();
  if (hasHero(session)) addHero();
  addCompanions();
  addFellows();
}
void World::addThingsToGather() {
  for (auto* source : Gathering::inOrder())
    for (auto& thing : source->things(session, state.map)) {
      const bool there = std::ranges::any_of(
          state.beings, [&](auto& b) { return b.info.kind == ACTOR_INTERACTIVE && b.info.config_id == thing.config && !b.gone; });
      for (i64 n = there ? things : thing.at ? things - 1 : 0; n < things; ++n) {
        const auto wanted = thing.at ? *thing.at : freeNear(state.me.cell(), n ? 30 : 8);
        const auto at = isFree(wanted) && !isTaken(wanted) ? wanted : freeNear(wanted, 1);
        add({.kind = ACTOR_INTERACTIVE, .config_id = thing.config, .name = thing.name, .pos_x = at.x, .pos_y = at.y});
      }
    }
}
void World::addHero() {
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
  state.beings.back().info.role_id = c.id + 1;
}

void World::showHero() {
  const i64 id = session.character.id + 1;
  if (!state.map) return;
  if (std::erase_if(state.beings, [id](auto& b) { return b.info.role_id == id; })) tell(s2c::role_disappear{id});
  addHero();
  look();
  state.looks.clear();  // its own is told anew
}

void World::addCompanions() {
  for (auto* companion : Companion::inOrder())
    if (auto info = companion->who(session); info && !(companion->worth && state.rules & RULE_NO_PET)) {
      const auto at = freeNear(state.me.cell(), 1);
      info->kind = ACTOR_PET, info->owner_id = session.character.id;
      info->pos_x = at.x, info->pos_y = at.y;
      if (companion->worth) info->hp = info->max_hp = i64(companion->worth(session).life());
      add(*std::move(info));
      state.beings.back().companion = companion;
    }
}
void World::showCompanions() {
  if (!state.map) return;
  std::erase_if(state.beings, [this](auto& b) {
    if (b.companion && b.seen) tell(s2c::role_disappear{b.info.role_id});
    return b.companion != nullptr;
  });
  addCompanions();
  look();
}

/// Bosses alone would leave a map empty for most of the time.
void World::addGuards(std::span<const BossPosition> posts) {
  constexpr i64 openWorld = 200;  // the maps below it
  const i64 level = session.character.level, turns = turnsOf(session, OfPlayer);
  const auto all = table<MonsterTypeData>().all();
  MonsterTypeData guard = *std::ranges::min_element(all, {}, [&](auto& monster) {  // an ordinary one of about the player's level and turns
    constexpr i64 never = 1000000;
    return monster.type || monster.id / 10000 >= openWorld || turnsAgainst(monster) > turns ? never : std::abs(monster.level - level);
  });
  guard.level = std::max(guard.level, level);
  const auto post = [&](MapCell at) {
    for (i64 n = 0; n < packSize; ++n) addOne(guard, freeNear(at, n ? 3 : 0));
  };
  const i64 ai = getScene(state.map)->ai_type;
  const bool hunted = ai == 1 || ai == 3 || ai == 4;  // who hunts over the whole map finds them at their posts
  for (i64 n = 0; n < 2 && !hunted; ++n) post(freeNear(state.me.cell(), 9));
  for (auto& boss : posts) post({boss.x, boss.y});
}

/// Other players, most of them in the towns. Out in the open some are up to no good.
void World::addFellows() {
  constexpr double weaker = 0.4;  // whom one meets, so that it doesn't take long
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
        0, weaker);
  };
  if (const auto* war = War::on(state.map)) {
    for (i64 fighter : war->getFighters(session))
      if (const auto rival = findRival(fighter)) {
        come(ACTOR_MIRROR, rival->name, rival->job * 10 + rival->sex, rival->level, ACTOR_PLAYER);
        state.beings.back().fighter = fighter;
        state.beings.back().info.guild_name = war->sideOf(session, fighter);
      }
    return;
  }
  if (std::ranges::count(OwnMap::inOrder(), state.map, &OwnMap::map)) return;
  const auto names = table<Nickname>("AdjectivenamelistManData").all();
  const bool town = std::ranges::none_of(state.beings, &Being::isMonster);
  const bool lawless = !town && !isActivityMap(state.map) && session.character.level >= 100;
  for (i64 n = 0; n < (town ? 12 : lawless ? 4 : 2); ++n) {
    const bool isRobber = lawless && n >= 2;
    const i64 job = jobOfIndex(1 + roll(3)), level = std::max<i64>(1, session.character.level - 10 + roll(20));
    come(isRobber ? ACTOR_MIRROR : ACTOR_PLAYER, std::string(nth(names, roll(i64(names.size())) + 1).adjectivenamelist_man),
         job * 10 + 1 + roll(2), level, isRobber ? n == 3 ? ACTOR_HERO : ACTOR_PLAYER : 0);
  }
}

/// Others are dressed as well as their level lets them.
static s2c::actor_look clothesOf(const s2c::actor_info& who) {
  constexpr i64 weapons = 1010000, clothes = 1020000, levels = 12, differ = 7;
  const i64 job = who.look / 10, kind = job * 1000 + (who.level / levels + who.role_id % differ) * 10;
  return {who.role_id, {LOOK_BODY, LOOK_WEAPON}, {clothes + kind, weapons + kind}};
}
void World::look() {
  state.lookedAt = state.now;
  const auto me = state.me.cell();
  for (auto& b : state.beings) {
    const bool near = !b.gone && std::abs(b.info.pos_x - me.x) <= sightX && std::abs(b.info.pos_y - me.y) <= sightY;
    if (std::exchange(b.seen, near) == near) continue;
    if (!near) {
      tell(s2c::role_disappear{b.info.role_id});
      continue;
    }
    tell(b.info);
    if (b.isPerson()) tell(clothesOf(b.info));
  }
}
void World::tick(double delta) {
  state.now += delta;
  if (!state.map) return;
  for (size_t i = 0; i < state.beings.size(); ++i)
    if (state.now >= state.beings[i].acts) live(state.beings[i]);
  std::erase_if(state.drops, [this](auto& d) {
    if (state.now < d.until) return false;
    tell(s2c::drop_disappear{d.info.drop_id, 0});
    return true;
  });
  finishGathering();
  heal();
  if (state.now >= state.lookedAt + lookPause) look();
}
