#include "base/chance.h"
#include "base/texts.h"
#include "core/data/time.h"
#include "localserver/activities.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/bosses.h"
#include "localserver/dungeon.h"
#include "localserver/goals.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "localserver/tasks.h"
#include "localserver/useitem.h"
#include "localserver/world.h"
#include "qngame/dungeons/BossSystem/BossEntry.h"
#include "qngame/dungeons/BossSystem/BossMaps.h"
#include "qngame/dungeons/BossSystem/messages.h"
#include "qngame/dungeons/YCTG/HeavenPass.h"
#include "qngame/growth/Lunhui/messages.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/character/vip.h"
#include "qngame/shared/world/ActivityData.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/trade/Privileges/tequanController.h"

/// Which bosses are dead and when they revive, the price for entering their maps, and the boxes and prizes that they leave. If the bag has
/// no room for a prize, Belongings::give() puts it into the storage of boss prizes.
namespace {
struct Bosses {
  std::map<i64, i64> down;             // dead bosses, with the time when each revives; a BossState means that no such time is set
  std::map<i64, double> awaited;       // when bosses with a fixed hour come next; `down` only has their state
  i64 day = 0;                         // the day of the last daily reset
  std::map<i64, double> recovering{};  // by BossCommonKey: since when the player has been recovering this strength
};
const Kept<Bosses> bosses{"Bosses"};
Bosses& bossesOf(Session& s) { return s.character.part<Bosses>(); }

constexpr std::array bossTables{"PersonalBossData", "HighBossData", "BossMapData"};
Found<BossMapData> mapOf(i64 map) {
  Found<BossMapData> row;
  for (auto name : bossTables)
    if (!row) protect(name, [&] { row = table<BossMapData>(name).find(map); });
  return row;
}
/// The hour ("hhmmss") at which a boss comes each day; "" for all but the villa's lord and the great bosses of the imperial tomb.
std::string_view hourOf(i64 boss) {
  const auto villa = BossSystemConst::BOSS_KF_LIST();
  const auto at = std::ranges::find(villa, boss, &BossSystemConst::VillaBoss::monster_id);
  if (at != villa.end()) return at->time_start;
  const auto monster = getMonster(boss);
  return monster && monster->boss_type == HLBOSS ? "161500" : "";
}
/// The module that stores until when a scroll is valid. Until then, the player may come back without another scroll.
ModuleType scrollsOf(const BossMapData& map) { return map.kind() == SHEN_YUAN_BOSS ? MODULE_TYPE_BOSS_DATA : MODULE_TYPE_BOSS_COMMON; }
/// For half an hour, the player needs no scroll for this map.
void letInForHalfAnHour(Session& s, const BossMapData& map) {
  setModule(s, scrollsOf(map), map.mapId, i64(s.server.calendar.now()) + 30 * Time::minute);
}
/// How many seconds a boss of the fields is away. In fields for three to six turns of reincarnation this takes longer, except for the
/// leaders of the bosses. A stone in each field shows these times, too: its text in FieldNpcData.tsv must agree with them.
i64 restInField(i64 boss, i64 req_level) {
  constexpr i64 leaderOfField = 4;
  const bool isLeader = getMonster(boss)->boss_type == leaderOfField;
  const i64 turns = ReqLevel::of(req_level).turns;
  if (isLeader || turns < 3 || turns > 6) return 10 * Time::minute;
  return (turns == 6 ? 30 : 20) * Time::minute;
}
i64 restOf(i64 boss, const BossMapData& map) {  // seconds until the boss is back
  switch (map.kind()) {
    case YWBOSS: return restInField(boss, map.req_level);
    case GBBOSS:
    case SHEN_YUAN_BOSS: return 2 * Time::hour;
    case ZHU_ZAI_BOSS: return Time::day;
    default: return 30 * Time::minute;
  }
}

/// states: for each boss BOSS_ALIVE, or the time when it revives.
void sendStates(Session& s, const std::map<i64, i64>& states) {
  s2c::battle_boss_flush m;
  for (auto [boss, state] : states) {
    m.monsterid.push_back(boss);
    m.time.push_back(state);
    m.mapid.push_back(getMapIdByBossId(boss));
  }
  s.send(m);
}
/// Whether the map has no monsters besides its boss, or hardly any. The player has no other reason to stay there.
bool hasOnlyItsBoss(i64 mapId) { return isOwnLand(mapId) || (mapOf(mapId) && getScene(mapId)->isFoughtOnTheSpot()); }
/// Whether this value of Bosses::down is a time, and not a BossState, of which BOSS_KILLED is the greatest.
bool isTimeOfReturn(i64 stateOrTime) { return stateOrTime > BOSS_KILLED; }
/// Whether the boss is alive, revives within half an hour or has a fixed hour: many players come early for a temple's evening.
bool isWorthWaitingFor(Session& s, i64 boss) {
  constexpr double patience = 30 * Time::minute;
  const auto back = bossesOf(s).down.find(boss);
  if (back == bossesOf(s).down.end()) return true;
  if (!isTimeOfReturn(back->second)) return true;  // the boss has a fixed hour, or comes back for the next challenge
  return double(back->second) <= s.server.calendar.now() + patience;
}
/// Shows whether the fight against the boss of the player's map is over. In a temple it isn't if the boss comes again soon: the player may
/// wait for it.
void showWhetherOver(Session& s, i64 boss, bool isDown) {
  const i64 here = World(s).getMap();
  const bool isOver = isDown && !(BossSystemConst::isPublicTemple(here) && isWorthWaitingFor(s, boss));
  if (getMapIdByBossId(boss) == here && hasOnlyItsBoss(here)) World(s).showFight({.words = isOver ? "首领已击败" : "", .isOver = isOver});
}
/// If the bosses of the player's map stay away for long, shows that the fight is over. Otherwise the player might wait all night.
void showThatBossIsAway(Session& s) {
  const i64 here = World(s).getMap();
  if (!hasOnlyItsBoss(here) || isOwnLand(here)) return;
  const List bosses = getBossByMapId(here);
  constexpr bool isDown = true;
  if (!bosses.empty() && std::ranges::none_of(bosses, [&](i64 boss) { return isWorthWaitingFor(s, boss); }))
    showWhetherOver(s, bosses.front(), isDown);
}
void setState(Session& s, i64 boss, i64 state) {
  if (state != BOSS_ALIVE)
    bossesOf(s).down[boss] = state;
  else
    bossesOf(s).down.erase(boss);
  const bool isPersonal = bool(table<BossMapData>("PersonalBossData").find(getMapIdByBossId(boss)));
  if (isPersonal) setModule(s, MODULE_TYPE_PERSSON_BOSS, boss, state);  // the client reads the states of personal bosses there
  sendStates(s, {{boss, state}});
  showWhetherOver(s, boss, state != BOSS_ALIVE);
}

/// Gives the prizes of the wanted boss's box. Returns false if no box waits.
bool openWantedBox(Session& s, i64 series) {
  if (!std::ranges::count(wantedSeries, series)) return false;
  if (moduleValue(s, MODULE_TYPE_TJ_BOX_DAILY, WANTED_BOX + series) != BOX_WAITS) return false;
  const i64 land = landOfWanted(series, moduleValue(s, MODULE_TYPE_TJ_BOX_DAILY, series));
  for (auto& prize : BossSystemConst::TASK_AWARD(land)) Belongings(s).give(prize.item_type, prize.item_num);
  setModule(s, MODULE_TYPE_TJ_BOX_DAILY, WANTED_BOX + series, BOX_TAKEN);
  return true;
}
/// Gives the contents of a temple box. Returns false if the player hasn't earned one, or has opened all that a day allows.
bool openTempleBox(Session& s) {
  constexpr i64 boxesPerDay = BossSystemConst::SD_lq_max_count, killsPerBox = BossSystemConst::SD_s_max_count;
  const i64 taken = moduleValue(s, MODULE_TYPE_BOSS_DATA, TEMPLE_BOXES_TAKEN);
  const i64 kills = moduleValue(s, MODULE_TYPE_BOSS_DATA, TEMPLE_KILLS);
  if (taken >= boxesPerDay || kills < killsPerBox) return false;
  setModule(s, MODULE_TYPE_BOSS_DATA, TEMPLE_BOXES_TAKEN, taken + 1);
  setModule(s, MODULE_TYPE_BOSS_DATA, TEMPLE_KILLS, kills - killsPerBox);
  const auto& box = BossSystemConst::templeBox(ServerPlayer(s).openDay());
  constexpr i64 diamonds = 200, materials = 5, boxesForARareItem = 3;
  for (i64 thing : box.usual) Belongings(s).give(thing, thing == Diamond ? diamonds : materials);
  const bool isLucky = below(boxesForARareItem) == 0;
  if (isLucky) Belongings(s).give(getMainPlayerEquip(oneOf(box.rare), playerOf(s)));
  return true;
}

/// The wantedCode() of today's wanted boss: one of the first four on the highest map of the series that the player may enter.
i64 chooseWanted(i64 day, i64 series, i64 level) {
  constexpr i64 lands = 24, bosses = 4;  // the ids of these bosses end with 00 to 03
  const auto mayEnter = [&](i64 n) {
    const auto map = mapOf(wantedLand(series, n));  // null if a mistake in the table has cost the map's row
    return map && map->min_condition <= level;
  };
  i64 n = 1;
  while (n < lands && mayEnter(n + 1)) ++n;
  return wantedCode(n, day % bosses);
}

/// A character who begins at a high level is a VIP, and gets no announcements of maps for lower levels.
const OnEnter introduced{OnEnter::Growth, [](Session& s) {
                           constexpr i64 vipAtStart = 5;
                           const bool isNew = !bossesOf(s).day;
                           const i64 turns = turnsAtStart(s.character.level);
                           if (!isNew || !turns) return;
                           setModule(s, MODULE_TYPE_VIP_PRIVILEGE, VIP_FREE_LEVEL, vipAtStart);
                           // Only stores these numbers, which the client then gets all at once. If it got the first one alone, it would
                           // announce the other maps.
                           auto& announced = s.character.part<Modules>().player[MODULE_TYPE_MAPOPEN];
                           for (auto& map : BossSystemConst::MAP_OPEN_DATA())
                             if (map.attribute == ROLEATTRIB_METEM_LEVEL && map.level <= turns) announced.set(map.key, 1);
                         }};
/// Begins a new day, with full stamina and a wanted boss in each of the two series. First opens the boxes that the player earned the day
/// before.
void newDay(Session& s) {
  const i64 day = Time::yyyymmdd(s.server.calendar.now());
  if (bossesOf(s).day == day) return;
  bossesOf(s).day = day;
  for (i64 series : wantedSeries) openWantedBox(s, series);
  while (openTempleBox(s)) {}

  const ServerPlayer player(s);
  const auto fill = [&s](ModuleType type, i64 key, BossGauge gauge) { setModule(s, type, key, std::max(gauge.current, gauge.maximum)); };
  fill(MODULE_TYPE_BOSS_COMMON, BOSS_STAMINA, getTlData(player));
  fill(MODULE_TYPE_BOSS_COMMON, BOSS_TOKENS, getTzlData(player));
  fill(MODULE_TYPE_BOSS_COMMON, BOSS_OTHERWORLD_STAMINA, getYJTLData(player));
  const auto setHighBoss = [&s](i64 key, i64 value) { setModule(s, MODULE_TYPE_HIGH_BOSS, key, value); };
  setHighBoss(HIGH_BOSS_DAY, day);
  for (i64 uses : {HIGH_BOSS_VIP_USES, HIGH_BOSS_CARD_USES, HIGH_BOSS_USES, HIGH_BOSS_MORE_USES}) setHighBoss(uses, 0);
  for (i64 tier = 1; tier <= 3; ++tier) setModule(s, MODULE_TYPE_HIGH_BOSS, PRIVILEGE_BOSS_USES + tier, 0);
  for (i64 series : wantedSeries) {
    setModule(s, MODULE_TYPE_TJ_BOX_DAILY, series, chooseWanted(day, series, player.character(OfPlayer).getAllLevel()));
    setModule(s, MODULE_TYPE_TJ_BOX_DAILY, WANTED_BOX + series, BOX_LOCKED);
  }
  for (i64 key : {TEMPLE_BOXES_TAKEN, TEMPLE_KILLS}) setModule(s, MODULE_TYPE_BOSS_DATA, key, 0);
  fill(MODULE_TYPE_ANCIENT_BOSS, ANCIENT_STRENGTH, getSlData(player));
  setModule(s, MODULE_TYPE_SCZL, BOSSES_REVIVED_TODAY, 0);
}
/// Restores stamina and tokens one by one, up to the player's limit.
void recover(Session& s) {
  const ServerPlayer player(s);
  const auto restore = [&](BossCommonKey key, BossGauge gauge, double secondsPerPoint) {
    auto& since = bossesOf(s).recovering[key];
    const i64 missing = gauge.maximum - gauge.current;
    const bool isClockSetBack = since > player.now();
    if (missing <= 0 || !since || isClockSetBack) {
      since = player.now();
      return;
    }
    const i64 points = std::min(missing, i64((player.now() - since) / secondsPerPoint));
    if (points <= 0) return;
    since += double(points) * secondsPerPoint;
    setModule(s, MODULE_TYPE_BOSS_COMMON, key, gauge.current + points);
  };
  restore(BOSS_STAMINA, getTlData(player), secondsPerStamina(player));
  restore(BOSS_TOKENS, getTzlData(player), secondsPerToken());
}
/// If nobody has killed the villa's lord since the evening, removes him in the morning, when the box of a fallen lord would disappear.
void dismissLord(Session& s) {
  const auto& lord = BossSystemConst::BOSS_KF_LIST()[0];
  const double now = s.server.calendar.now();
  const double comes = momentToday(s, lord.time_start);
  if (now < momentToday(s, lord.cool_time) || now >= comes || !bossStands(s, lord.monster_id)) return;
  bossesOf(s).awaited[lord.monster_id] = comes;
  setState(s, lord.monster_id, BOSS_NOT_OUT);
}
/// Revives bosses that would be away for more than a week: they fell while the clock was ahead.
void reviveLost(Session& s) {
  const double latest = s.server.calendar.now() + 7 * Time::day;
  std::set<i64> lost;
  for (auto [boss, until] : bossesOf(s).down)
    if (double(until) > latest) lost.insert(boss);
  for (auto [boss, at] : bossesOf(s).awaited)
    if (at > latest) lost.insert(boss);
  for (i64 boss : lost) {
    bossesOf(s).awaited.erase(boss);
    setState(s, boss, BOSS_ALIVE);
  }
}
void countAfterWaiting(Session& s, i64 boss);
/// Revives the bosses whose time has come.
void reviveDue(Session& s) {
  const double now = s.server.calendar.now();
  std::map<i64, i64> revived;  // with their new state
  for (auto [boss, stateOrTime] : bossesOf(s).down)
    if (isTimeOfReturn(stateOrTime) && double(stateOrTime) <= now) revived[boss] = BOSS_ALIVE;
  for (auto [boss, at] : bossesOf(s).awaited)  // bosses with a fixed hour, for which `down` has no time
    if (at <= now) revived[boss] = BOSS_ALIVE;
  for (auto& [boss, state] : revived) {
    bossesOf(s).down.erase(boss);
    bossesOf(s).awaited.erase(boss);
    constexpr bool isDown = false;
    const bool isMetAtNextVisit = isOwnLand(getMapIdByBossId(boss));  // a player who is there now must leave and come back
    if (!isMetAtNextVisit) showWhetherOver(s, boss, isDown);
  }
  if (!revived.empty()) sendStates(s, revived);
  for (auto& [boss, state] : revived) countAfterWaiting(s, boss);
}
const KeptForClient settings{MODULE_TYPE_BOSS_NOTICE, MODULE_TYPE_MAPOPEN};
const KeptNumbers known[] = {{MODULE_TYPE_BOSS_NOTICE}, {MODULE_TYPE_MAPOPEN}, {MODULE_TYPE_PERSSON_BOSS}};
const OnEnter enter{OnEnter::Features, newDay};
const OnTick tick{OnTick::Features, [](Session& s) {
                    newDay(s);
                    recover(s);
                    dismissLord(s);
                    reviveLost(s);
                    reviveDue(s);
                    showThatBossIsAway(s);
                  }};

// --- requests for data

const Answer<c2s::query_battle_boss> states{[](Session& s, const c2s::query_battle_boss&) { sendStates(s, bossesOf(s).down); }};
const Answer<c2s::query_monster_survive_nums> living{[](Session& s, const c2s::query_monster_survive_nums& m) {
  s2c::sync_boss_survive_nums answer;
  if (const auto map = mapOf(m.map_id))
    for (auto& group : table<BossGroupData>().group(map->suoyin_id))
      for (i64 boss : group.monster_id) {
        answer.monster_type.push_back(boss);
        answer.nums.push_back(bossStands(s, boss));
      }
  s.send(answer);
}};
/// Sends how many elites a map has, by look. All count as alive, since fallen elites are soon back.
const Answer<c2s::query_elite_survive_nums> elites{[](Session& s, const c2s::query_elite_survive_nums& m) {
  std::map<i64, i64> looks;
  for (auto& point : table<BossPosition>().group(m.map_id))
    if (const auto monster = getMonster(point.monsterId); monster && monster->type == BossSystemConst::eliteMonster) ++looks[monster->look];
  s2c::sync_elite_survive_nums answer{m.map_id, {}, {}};
  for (auto [look, num] : looks) {
    answer.look.push_back(look);
    answer.nums.push_back(num);
  }
  s.send(answer);
}};
const Answer<c2s::query_need_item_type> scrolls{[](Session& s, const c2s::query_need_item_type& m) {
  s2c::sync_need_item_type answer{m.map_ids, {}};
  for (i64 id : m.map_ids) {
    const auto map = mapOf(id);
    answer.item_nums.push_back(map && map->req_itemtype ? map->scrolls() : 0);
  }
  s.send(answer);
}};

// --- requests to go to a boss

/// Whether the player may enter the map, by the same rules as on the pages. The caller takes the price.
Can admits(Session& s, const BossMapData& map) {
  const ServerPlayer who(s);
  const bool isForEverybody = !map.req_vip && !map.req_privilege;
  const bool onlyWaits = isForEverybody && !bossStands(s, map.monster_id);  // to wait for a high-drop boss uses up no challenge
  if (map.kind() != GBBOSS || onlyWaits) return checkEnterBossMapLevel(map, who);
  if (const Can can = hasHighBossUse(map, who); !can) return can;
  return check_highBoss_enter(map, who);
}
bool payScrolls(Session& s, const BossMapData& map) {
  if (!map.req_itemtype) return true;
  const i64 paidUntil = moduleValue(s, scrollsOf(map), map.mapId);  // by earlier scrolls
  if (paidUntil > i64(s.server.calendar.now())) return true;
  if (!Belongings(s).take(map.req_itemtype, map.scrolls())) {
    s.refuse("卷轴不足");
    return false;
  }
  letInForHalfAnHour(s, map);
  return true;
}
bool payMoney(Session& s, const BossMapData& map) {
  const bool isCharged = map.kind() == HLBOSS;  // only the page of the imperial tomb shows this price
  if (isCharged && !Belongings(s).spend(YuanBao, map.req_money)) {
    s.refuse(YuanBao);
    return false;
  }
  return true;
}
bool payWayIn(Session& s, const BossMapData& map) {
  const bool takesStamina = map.showsStamina();
  const i64 gauge = takesStamina ? BOSS_STAMINA : BOSS_TOKENS;
  const i64 left = moduleValue(s, MODULE_TYPE_BOSS_COMMON, gauge);
  if (map.spend_type && left < map.spend_num) {
    s.refuse(takesStamina ? "体力不足" : "挑战令不足");
    return false;
  }
  if (!payMoney(s, map) || !payScrolls(s, map)) return false;
  if (map.spend_type) setModule(s, MODULE_TYPE_BOSS_COMMON, gauge, left - map.spend_num);
  return true;
}
/// Warns a player who is far too weak for all of these bosses, and returns true. A player who asks again within half a minute may enter.
/// The second press of a double click doesn't count, since nobody has read the warning by then.
bool warnOfBosses(Session& s, i64 mapId, const List& bosses) {
  constexpr double remembered = 30, doubleClick = 0.5;  // seconds after the warning
  struct Warning {
    i64 map = 0;
    double at = 0;
  };
  const World world(s);
  const bool suitsAll = std::ranges::count(EventMap::inOrder(), mapId, &EventMap::map);
  if (suitsAll || bosses.empty()) return false;
  if (!std::ranges::all_of(bosses, [&](i64 boss) { return world.isHopeless(boss); })) return false;
  auto& last = s.character.temporary<Warning>();
  const double now = s.server.calendar.now();
  const double passed = now - last.at;  // less than 0 if the clock has been set back
  if (last.map == mapId && passed >= 0 && passed < remembered) return passed < doubleClick;
  last = {mapId, now};
  s.refuse("这里的BOSS远强于你，仍要前往请再点一次");
  return true;
}
/// Whether all bosses of a map are dead; false if it has none.
bool areAllDead(Session& s, const List& bosses) {
  return !bosses.empty() && std::ranges::none_of(bosses, [&](i64 boss) { return bossStands(s, boss); });
}
/// Whether the player is already on this map, has paid for it, and one of these bosses is still alive.
bool wouldPayTwice(Session& s, const BossMapData& map, const List& bosses) {
  const World world(s);
  if (world.getMap() != map.mapId) return false;
  if (map.kind() == GBBOSS) return bossStands(s, map.monster_id);  // the challenge is counted a moment before the boss appears
  return map.spend_type && std::ranges::any_of(bosses, [&](i64 boss) { return world.shareOfLifeLeft(boss) > 0; });
}
/// The key that counts today's challenges on this map of a high-drop boss.
HighBossKey keyOfTodaysChallenges(const BossMapData& map) {
  if (map.req_vip) return HIGH_BOSS_VIP_USES;
  return map.req_privilege ? HIGH_BOSS_CARD_USES : HIGH_BOSS_USES;
}
void countChallenge(Session& s, const BossMapData& map) {
  const HighBossKey key = keyOfTodaysChallenges(map);
  setModule(s, MODULE_TYPE_HIGH_BOSS, key, moduleValue(s, MODULE_TYPE_HIGH_BOSS, key) + 1);
}
/// A boss has revived. If the player has waited on its map, and it is a high-drop boss, this begins one of today's challenges. A player who
/// has none left must leave.
void countAfterWaiting(Session& s, i64 boss) {
  const auto map = getMapDataByBossId(boss);  // null for the boss of the class-change trials, who has no map in the boss hall
  if (!map || map->kind() != GBBOSS || map->mapId != World(s).getMap()) return;
  const Can can = admits(s, *map);
  if (can) return countChallenge(s, *map);
  s.refuse(can);
  World(s).showFight({.isOver = true});  // otherwise huntOn() would let the player stay
  World(s).huntOn();
}
/// Lets the player into a boss map, or shows why they can't enter.
void visit(Session& s, i64 mapId) {
  const auto map = mapOf(mapId);
  if (!map) return s.refuse("未找到地图数据");
  if (World(s).getMap() != mapId && World(s).refusesTravel()) return;
  if (const auto can = admits(s, *map); !can) return s.refuse(can);
  const List bosses = getBossByMapId(*map);
  if (wouldPayTwice(s, *map, bosses)) return s.refuse("BOSS就在眼前");
  if (areAllDead(s, bosses)) {  // players who come to wait for a boss pay nothing
    return isOwnLand(mapId) ? s.refuse("BOSS未刷新") : World(s).enterMap(mapId);
  }
  if (warnOfBosses(s, mapId, bosses)) return;
  if (!payWayIn(s, *map)) return;
  World(s).enterMap(mapId);
  if (map->kind() == GBBOSS) countChallenge(s, *map);
}
/// Two sorts of wine that restore stamina.
const UseItem wine{60021046, 60021047, [](Session& s, i64 sort) {
                     const i64 points = sort == 1 ? 20 : 60;
                     setModule(s, MODULE_TYPE_BOSS_COMMON, BOSS_STAMINA, moduleValue(s, MODULE_TYPE_BOSS_COMMON, BOSS_STAMINA) + points);
                   }};
/// A scroll for one more challenge of high-drop bosses today. It doesn't count for those of members and card holders.
const UseItem scroll{60021052, [](Session& s, i64) {
                       setModule(s, MODULE_TYPE_HIGH_BOSS, HIGH_BOSS_MORE_USES,
                                 moduleValue(s, MODULE_TYPE_HIGH_BOSS, HIGH_BOSS_MORE_USES) + 1);
                     }};
/// An item that gives a point of strength. Players get it for opening the chaos, and from the temple's boxes.
const UseItem tokenOfTheRuins{AncientTasks::prize, [](Session& s, i64) {
                                setModule(s, MODULE_TYPE_ANCIENT_BOSS, ANCIENT_STRENGTH,
                                          moduleValue(s, MODULE_TYPE_ANCIENT_BOSS, ANCIENT_STRENGTH) + 1);
                              }};
const Answer<c2s::enter_boss_map> toMap{[](Session& s, const c2s::enter_boss_map& m) { visit(s, m.map_id); }};
const Answer<c2s::enter_new_user_fb> toBeginnersDungeon{[](Session& s, const c2s::enter_new_user_fb& m) {
  if (!isXinShouMap(m.map_id)) return visit(s, m.map_id);
  if (World(s).refusesTravel()) return;
  setModule(s, MODULE_TYPE_KILL_NEW_SW_CL, m.map_id, 1);  // the player needs no announcement of this map any more
  World(s).enterMap(m.map_id);
}};
const Answer<c2s::enter_high_boss> toHigh{[](Session& s, const c2s::enter_high_boss& m) { visit(s, m.map_id); }};
const Answer<c2s::enter_personal_boss_map> toOwn{
    [](Session& s, const c2s::enter_personal_boss_map& m) { visit(s, getMapIdByBossId(m.monster_id)); }};
const Answer<c2s::enter_privilege_boss> toPrivileged{[](Session& s, const c2s::enter_privilege_boss& m) {
  if (World(s).refusesTravel()) return;
  const ServerPlayer player(s);
  if (m.tier < 1 || m.tier > 3) return s.refuse("没有这个BOSS");
  if (const Can can = canFightTqBoss(m.tier, player); !can) return s.refuse(can);
  constexpr i64 onlyFightOfTheDay = 1;
  setModule(s, MODULE_TYPE_HIGH_BOSS, PRIVILEGE_BOSS_USES + m.tier, onlyFightOfTheDay);
  const i64 boss = BossSystemConst::X_CFG(m.tier).monster_id;
  setState(s, boss, BOSS_ALIVE);
  World(s).enterMap(getMapIdByBossId(boss));
}};

// --- other requests

const Answer<c2s::reborn_monster> reborn{[](Session& s, const c2s::reborn_monster& m) {
  const ServerPlayer player(s);
  if (const Can can = canReviveBoss(player); !can) return s.refuse(can);
  if (bossStands(s, m.monster_type)) return s.refuse("BOSS尚未死亡");
  if (BossSystemConst::isPublicTemple(getMapIdByBossId(m.monster_type))) return s.refuse("阵营圣主只在周二、周六20:30降临");
  setModule(s, MODULE_TYPE_SCZL, BOSSES_REVIVED_TODAY, getRevives(player).used + 1);
  const auto row = getMonster(m.monster_type);
  const i64 tokens = moduleValue(s, MODULE_TYPE_BOSS_COMMON, BOSS_TOKENS);
  const i64 cost = row ? row->spend_km_num : 0;
  // a player with too few tokens only pays what they have
  if (cost) setModule(s, MODULE_TYPE_BOSS_COMMON, BOSS_TOKENS, std::max<i64>(0, tokens - cost));
  setState(s, m.monster_type, BOSS_ALIVE);
  // the player may enter the map of the revived boss without another scroll
  if (const auto map = mapOf(getMapIdByBossId(m.monster_type)); map && map->req_itemtype) letInForHalfAnHour(s, *map);
  World(s).bringBack(m.monster_type);
}};
const Answer<c2s::take_monster_tj_box_prize> wantedBox{[](Session& s, const c2s::take_monster_tj_box_prize& m) {
  if (!openWantedBox(s, m.series)) s.refuse("宝箱不可领取");
}};
const Answer<c2s::take_temple_box> templeBox{[](Session& s, const c2s::take_temple_box&) {
  if (!openTempleBox(s)) s.refuse("宝箱不可领取");
}};
/// Opens the chaos: the maps behind the ancient ruins.
const Answer<c2s::unlock_ancient_boss> chaos{[](Session& s, const c2s::unlock_ancient_boss&) {
  if (const Can can = AncientTasks(ServerPlayer(s)).canUnlock(); !can) return s.refuse(can);
  setModule(s, MODULE_TYPE_ANCIENT_BOSS, ANCIENT_UNLOCKED, 1);
  Belongings(s).give(AncientTasks::prize);
}};
/// The guard of an otherworld. Once the player has beaten the guard, the otherworld stays open for them.
struct Guard {
  i64 monster;
  ModuleType type;
  i64 key;
};
constexpr Guard samsaraDream{4610200, MODULE_TYPE_SAMSARA, SAMSARA_DREAM_OPEN},
    demonRealm{4600200, MODULE_TYPE_TJ_BOX_DAILY, DEMON_REALM_OPEN};
void challenge(Session& s, const Guard& guard, i64 firstMap) {
  if (const auto can = checkEnterBossMapLevel(*mapOf(firstMap), ServerPlayer(s)); !can) return s.refuse(can);
  s.refuseUnless(enterDungeon(s, {.map = getMapIdByBossId(guard.monster),
                                  // just strong enough for a fair fight, since the player has to beat the guard only once
                                  .foes = {{.monster = guard.monster, .odds = fairOdds}},
                                  .toLoot = timeToLoot,
                                  .ended = [firstMap](Session& session, const DungeonEnd& end) {
                                    if (!end.won) return leadBack(session, end);
                                    World(session).leave();
                                    session.send(s2c::server_tip{text("守卫已败，%s已开启", getScene(firstMap)->name)});
                                  }}));
}
const Answer<c2s::challenge_lunhui_fb> dream{
    [](Session& s, const c2s::challenge_lunhui_fb&) { challenge(s, samsaraDream, samsaraDreamMap); }};
const Answer<c2s::challenge_yjjd_fb> realm{[](Session& s, const c2s::challenge_yjjd_fb&) { challenge(s, demonRealm, demonRealmMap); }};

/// Gives the prizes of a high-drop boss: one for its owner, one for all who took part. The player gets both.
void givePrize(Session& s, const BossMapData& map, i64 boss) {
  s2c::high_boss_prize m{.item_types = {},
                         .item_nums = {},
                         .is_owner_prize = true,
                         .belonger_name = s.character.name,
                         .belonger_look = getMonster(boss)->look};
  giveAwards(s, map.owner_prize_types, map.owner_prize_nums, m.item_types, m.item_nums);
  giveAwards(s, map.shared_prize_types, map.shared_prize_nums, m.item_types, m.item_nums);
  countForEver(s, HighDrops);
  s.send(m);
}
/// If this is today's wanted boss of a series, lets the player take its box, but only once a day, however often the boss is beaten.
void offerWantedBox(Session& s, i64 boss) {
  for (i64 series : wantedSeries) {
    const bool isLocked = moduleValue(s, MODULE_TYPE_TJ_BOX_DAILY, WANTED_BOX + series) == BOX_LOCKED;
    if (isLocked && isWantedToday(series, boss, ServerPlayer(s))) setModule(s, MODULE_TYPE_TJ_BOX_DAILY, WANTED_BOX + series, BOX_WAITS);
  }
}
/// The time when a boss revives that falls now: a public boss when its temple opens next, any other boss after its rest. This isn't for
/// bosses that have an hour of their own (hourOf).
i64 timeOfReturn(i64 boss, const BossMapData& map, double now) {
  if (BossSystemConst::isPublicTemple(map.mapId)) return i64(BossSystemConst::nextTempleOpening(now));
  return i64(now + double(restOf(boss, map)));
}
}  // namespace

double momentToday(Session& s, std::string_view hhmmss) { return Time::getTimeStampByStr(hhmmss, s.server.calendar.now()); }
/// The imperial tomb takes money, but only from players who come from outside.
static bool payForTomb(Session& s, const BossMapData& map) {
  const auto here = mapOf(World(s).getMap());
  const bool isInside = here && here->kind() == HLBOSS;
  return isInside || payMoney(s, map);
}
/// The abyss takes scrolls, but only from players who have beaten this floor's boss before, and only while a boss is there.
static bool payForAbyss(Session& s, const BossMapData& map) {
  const bool hasBeatenBoss = ServerPlayer(s).numbers(MODULE_TYPE_BOSS_DATA).claimed(GUARDS_BEATEN, floorOfAbyss(map.mapId));
  const bool isFree = !hasBeatenBoss || areAllDead(s, getBossByMapId(map));
  return isFree || payScrolls(s, map);
}
/// After a merge, three of the continent's rulers are met on a cross server. Their maps there share the teleports of those at home.
i64 mapOfTeleport(Session& s, const ActiveTeleport& place) {
  const bool areCrossServersOpen = isHeld(s, crossServerSeason) && TransportUtil::is_open_sys({SYS_KUAFU_BOSS}, ServerPlayer(s));
  if (!areCrossServersOpen) return place.mapid;
  for (auto& map : getBossMapConfig(ZHU_ZAI_BOSS))
    if (isAcrossServers(map->mapId) && map->active_teleport_id == place.id) return map->mapId;
  return place.mapid;
}
/// Whether one of the tables had a row for this map, which was left out because of a mistake. Throws if a table can't be read at all.
bool isRowLeftOut(i64 mapId) {
  return std::ranges::any_of(bossTables, [=](auto name) { return table<BossMapData>(name).isLeftOut(mapId); });
}
/// Takes the price for entering the map. Returns false if the player may not enter or can't pay.
bool payForWay(Session& s, i64 mapId) {
  if (World(s).refusesTravel()) return false;
  const auto map = mapOf(mapId);
  if (!map) {
    const bool isPriceUnknown = isBossLand(mapId) && isRowLeftOut(mapId);  // all other ways without a row are free
    if (isPriceUnknown) s.refuse("该功能暂未开启");
    return !isPriceUnknown;
  }
  if (const auto can = admits(s, *map); !can) {
    s.refuse(can);
    return false;
  }
  if (map->kind() == HLBOSS) return payForTomb(s, *map);
  if (map->kind() == SHEN_YUAN_BOSS) return payForAbyss(s, *map);
  return true;
}
bool warnOfLand(Session& s, i64 map) {
  List all;
  for (auto& point : table<BossPosition>().group(map))
    if (isBoss(point.monsterId)) all.push_back(point.monsterId);  // players come for the boss, and not for its guards
  return warnOfBosses(s, map, all);
}
void keepBossAway(Session& s, i64 monster, i64 seconds) { setState(s, monster, i64(s.server.calendar.now()) + seconds); }
/// Whether each player meets the map's boss alone.
bool isOwnLand(i64 mapId) {
  const auto map = mapOf(mapId);
  const auto isPrivileged = [=](i64 tier) { return getMapIdByBossId(BossSystemConst::X_CFG(tier).monster_id) == mapId; };
  return (map && (map->kind() == GRBOSS || map->kind() == VIPBOSS)) || std::ranges::any_of(std::array{1, 2, 3}, isPrivileged);
}
bool isBoss(i64 monster) {
  const auto row = getMonster(monster);
  constexpr i64 boss = 2;
  return row && row->type == boss;
}
bool isOverlord(i64 monster) {
  constexpr i64 kinds[] = {BossSystemConst::overlordOfGear, SXMJBOSS, SQMJBOSS, SHEN_YUAN_BOSS};
  return isBoss(monster) && std::ranges::count(kinds, getMonster(monster)->boss_type);
}
i64 reqLevelOfLand(i64 monster) {
  // these kinds ask for samsara, a VIP level, god power or a realm, not for an ordinary level
  constexpr BossType askElse[] = {HLBOSS, VIPBOSS, HDBOSS, JJBOSS, LUNHUIBOSS};
  const auto map = mapOf(getMapIdByBossId(monster));
  return !map || std::ranges::count(askElse, map->kind()) ? 0 : std::max(map->req_level, map->min_condition);
}
/// A young server gives each player a copy of some maps. There, all bosses are alive again at each visit.
void renewCopy(Session& s, i64 map) {
  if (!isCopyForPlayer(map, OwnCopies::FiveDays, ServerPlayer(s))) return;
  std::map<i64, i64> back;
  for (i64 boss : getBossByMapId(*mapOf(map)))
    if (bossesOf(s).down.erase(boss)) back[boss] = BOSS_ALIVE;
  if (!back.empty()) sendStates(s, back);
}
bool bossStands(Session& s, i64 monster) { return !bossesOf(s).down.contains(monster); }
bool isSoonBack(i64 monster) {
  if (!isBoss(monster)) return false;
  // Bosses of the heaven pass never stay away: they can be fought again at any time, for another star.
  if (std::ranges::count(table<HeavenPassData>().all(), monster, &HeavenPassData::mon_type)) return true;
  const auto map = mapOf(getMapIdByBossId(monster));
  return map && map->kind() == YWBOSS;  // a boss of the fields is back within half an hour (restInField)
}
/// A boss with a map in the boss hall has fallen.
static void bossOfHallKilled(Session& s, i64 monster, const BossMapData& map) {
  const auto countIn = [&s](ModuleType type, i64 key) { setModule(s, type, key, moduleValue(s, type, key) + 1); };
  if (map.kind() == GRBOSS) {
    countIn(MODULE_TYPE_PERSSON_BOSS, personalBosses);
    countForTask(s, TASK_BOSS);
  }
  if (map.req_itemtype) setModule(s, scrollsOf(map), map.mapId, 0);  // the scroll's time would be over before the boss is back
  setState(s, monster, timeOfReturn(monster, map, s.server.calendar.now()));
  offerWantedBox(s, monster);
  if (map.kind() == GBBOSS) {
    givePrize(s, map, monster);
  } else {
    giveAwards(s, map.owner_prize_types, map.owner_prize_nums);
    giveAwards(s, map.shared_prize_types, map.shared_prize_nums);
  }
  if (map.kind() == SDBOSS) {
    countIn(MODULE_TYPE_BOSS_DATA, TEMPLE_KILLS);
    countGoal(s, TempleBossesKilled);
  }
}
void bossKilled(Session& s, i64 monster) {
  if (const auto hour = hourOf(monster); !hour.empty()) {
    const double today = momentToday(s, hour);
    const bool comesToday = today > s.server.calendar.now();
    bossesOf(s).awaited[monster] = comesToday ? today : today + Time::day;
    return setState(s, monster, BOSS_KILLED);
  }
  for (auto& guard : {samsaraDream, demonRealm})
    if (guard.monster == monster) setModule(s, guard.type, guard.key, 1);  // the fall of the guard opens the otherworld
  const bool returnsAtNextChallenge = getMonster(monster)->boss_type == VIPBOSS;
  if (returnsAtNextChallenge) return setState(s, monster, BOSS_KILLED);
  const bool isOfVilla = std::ranges::count(BossSystemConst::BOSS_KF_LIST(), monster, &BossSystemConst::VillaBoss::monster_id) > 0;
  if (isOfVilla) return keepBossAway(s, monster, 30 * Time::minute);
  if (const auto map = mapOf(getMapIdByBossId(monster))) bossOfHallKilled(s, monster, *map);
}
