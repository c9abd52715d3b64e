#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/bosses.h"
#include "localserver/modules.h"
#include "localserver/population.h"
#include "localserver/rivals.h"
#include "localserver/serverplayer.h"
#include "localserver/world.h"
#include "qngame/dungeons/BossSystem/BossEntry.h"
#include "qngame/dungeons/BossSystem/messages.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/shared/world/leaving.h"

/// Effects that a boss's fall has in some realms, besides its drops.
namespace {

// --- the dragon villa: whoever kills its lord wins it for their camp, and a box waits for every player

constexpr i64 villaMap = 2002, villaBox = 20020001;
const BossSystemConst::VillaBoss& lord() { return BossSystemConst::BOSS_KF_LIST()[0]; }

/// Whether the box waits for the player. It appears when the lord falls and stays until the next morning. Each player may open it once.
bool boxWaits(Session& s) {
  if (bossStands(s, lord().monster_id)) return false;
  const double now = s.server.calendar.now();
  const double morning = momentToday(s, lord().cool_time);
  const double lordComes = momentToday(s, lord().time_start);
  const bool isRemoved = now >= morning && now < lordComes;
  if (isRemoved) return false;
  const double lastMorning = now < morning ? morning - Time::day : morning;
  const auto openedAt = double(moduleValue(s, MODULE_TYPE_BOSS_DATA, VILLA_BOX_GATHERED));
  const bool wasClockAhead = openedAt > now;  // then the time of the opening is wrong, and doesn't count
  const bool isOpened = openedAt >= lastMorning && !wasClockAhead;
  return !isOpened;
}
const Gathering box{[](Session& s, i64 map) {
                      std::vector<Gathering::Thing> things;
                      if (map == villaMap && boxWaits(s))
                        things.push_back({villaBox, "神龙宝箱", MapCell{BossSystemConst::villaBoxX, BossSystemConst::villaBoxY}});
                      return things;
                    },
                    [](Session& s, i64 thing) {
                      constexpr i64 treasure = 60037014;
                      if (thing != villaBox || !boxWaits(s)) return;
                      setModule(s, MODULE_TYPE_BOSS_DATA, VILLA_BOX_GATHERED, i64(s.server.calendar.now()));
                      Belongings(s).give(treasure, 3);
                    }};
/// The box is one of the beings on the map. Their list must not change while a kill is handled, so the box appears with the next tick.
struct VillaBox {
  bool isDue = false;
};
/// The player's camp owns the villa now, the player is named as its conqueror, and the lord's box will appear.
void winVilla(Session& s) {
  constexpr i64 homeCamp = 101;
  constexpr i64 ownerKey = 0;  // of the conqueror's name, and of their camp
  s.character.part<Modules>().texts[SYSTEMDATA_TYPE_SLSZ_DATA][ownerKey] = s.character.name;
  setShared(s, SYSTEMDATA_TYPE_SLSZ_DATA, ownerKey, homeCamp);
  s.character.temporary<VillaBox>().isDue = true;
}

// --- the temple: players who have hurt a public boss are ranked, and rewarded when it falls

const EventMap temples[] = {{2005, fairOdds}, {2006, fairOdds}, {2007, fairOdds}};
constexpr i64 besiegers = 5;  // how many rivals fight the same boss
/// The player's fight against a public boss.
struct Siege {
  i64 map = 0;       // where the boss is; 0: there is no such fight
  double began = 0;  // when the boss appeared or the player came, whichever was later
  i64 second = 0;    // the last second for which the ranks were sent
};
/// The player's score is the damage to the boss. The scores of the rivals grow for a minute: the first one's to half of the boss's life,
/// the next one's to a third of it, and so on.
s2c::temple_camp_rank_info ranksOf(Session& s, i64 map) {
  constexpr double minute = 60;
  const i64 boss = nth(getBossByMapId(map), 1);
  const double life = World(s).wholeLifeOfFoes(boss);
  const double passed = s.server.calendar.now() - s.character.temporary<Siege>().began;
  const double shareOfMinute = std::min(passed / minute, 1.);
  const i64 damage = i64(life * (1 - World(s).shareOfLifeLeft(boss)));
  s2c::temple_camp_rank_info ranks{.ids = {s.character.id}, .scores = {damage}, .names = {s.character.name}, .mapId = map};
  for (i64 order = 1; order <= besiegers; ++order) {
    const auto rival = rivalAt(order);
    ranks.ids.push_back(rival.id);
    ranks.names.push_back(rival.name);
    ranks.scores.push_back(i64(shareOfMinute * life / double(order + 1)));
  }
  return ranks;
}
/// Pays 600 diamonds for the most damage to the boss, and 100 less for each rank below.
void payBesieger(Session& s, i64 map) {
  const auto ranks = ranksOf(s, map);
  const i64 ownScore = ranks.scores.front();  // ranksOf() lists the player first, and doesn't sort
  const i64 better = std::ranges::count_if(ranks.scores, [=](i64 score) { return score > ownScore; });
  s.send(ranks);
  constexpr i64 diamondsByRank = 100;
  Belongings(s).give(Diamond, diamondsByRank * (besiegers + 1 - better));
}
/// Sends the ranks each second while the player is on the map of a public boss and this boss is alive.
void sendRanks(Session& s) {
  auto& siege = s.character.temporary<Siege>();
  const double now = s.server.calendar.now();
  const i64 here = World(s).getMap();
  const i64 map = BossSystemConst::isPublicTemple(here) && bossStands(s, nth(getBossByMapId(here), 1)) ? here : 0;
  if (siege.map != map) siege.began = now;
  siege.map = map;
  const bool isNextSecond = siege.second != i64(now);
  siege.second = i64(now);
  if (map && isNextSecond) s.send(ranksOf(s, map));
}

const OnTick tick{OnTick::Features, [](Session& s) {
                    const bool isBoxDue = std::exchange(s.character.temporary<VillaBox>().isDue, false);
                    if (isBoxDue) Population(s).addThingsToGather();
                    sendRanks(s);
                  }};

/// If this is a boss of the ancient ruins, finishes the player's next task there.
void finishAncientTask(Session& s, i64 monster) {
  const auto isItsHome = [&](auto& map) { return std::ranges::count(getBossByMapId(map), monster) > 0; };
  if (std::ranges::none_of(getBossMapConfig(SGBOSS), isItsHome)) return;
  const i64 next = moduleValue(s, MODULE_TYPE_ANCIENT_BOSS, ANCIENT_TASK) + 1;
  setModule(s, MODULE_TYPE_ANCIENT_BOSS, ANCIENT_TASK, std::min(AncientTasks::all, next));
  setModule(s, MODULE_TYPE_ANCIENT_BOSS, ANCIENT_TASK_STATE, AncientTasks::rewarded);
}
/// In the ancient ruins, shows how many of the player's tasks are done, until all are.
const OnTick ancientTasks{
    OnTick::Features, [](Session& s) {
      const auto map = table<BossMapData>().find(World(s).getMap());
      if (!map || map->kind() != SGBOSS) return;
      const AncientTasks tasks(ServerPlayer{s});
      World(s).showFight({tasks.done == AncientTasks::all ? "" : text("上古任务 %s/%s 击败BOSS", tasks.done, tasks.all)});
    }};

/// For every tenth boss that falls in the class-change hall, the player gets a skin for mounts; in the realm hall, one for wings. The links
/// that say where to get these skins lead to these halls.
struct HallBosses {
  i64 mounts = 0, wings = 0;  // how many bosses have fallen in each hall
};
const Kept<HallBosses> hallBosses{"HallBosses"};
void countForSkin(Session& s, BossType kind) {
  constexpr i64 killsPerSkin = 10, mountSkin = 60410102, wingSkin = 60430031;
  auto& fallen = s.character.part<HallBosses>();
  const auto countAndReward = [&](i64& killsInHall, i64 skin) {
    ++killsInHall;
    if (killsInHall % killsPerSkin == 0) Belongings(s).give(skin);
  };
  if (kind == FLBOSS) countAndReward(fallen.mounts, mountSkin);
  if (kind == JJBOSS) countAndReward(fallen.wings, wingSkin);
}

const OnKill fallen{[](Session& s, i64 monster) {
  if (monster == lord().monster_id) return winVilla(s);
  finishAncientTask(s, monster);
  const auto map = table<BossMapData>().find(getMapIdByBossId(monster));
  if (!map || !isBoss(monster)) return;
  if (BossSystemConst::isPublicTemple(map->mapId)) payBesieger(s, map->mapId);
  countForSkin(s, map->kind());
  if (map->kind() == SHEN_YUAN_BOSS) setClaimed(s, MODULE_TYPE_BOSS_DATA, GUARDS_BEATEN, floorOfAbyss(map->mapId));
}};

// --- realms that take strength when a boss falls, and not when the player enters

/// The price of a boss's loot.
struct Toll {
  ModuleType module{};
  i64 key = 0, amount = 0;
  std::string_view name{};
};
Toll tollOf(i64 monster) {
  const auto map = table<BossMapData>().find(getMapIdByBossId(monster));
  const auto boss = getMonster(monster);
  if (!map || !boss) return {};
  switch (map->kind()) {
    case ZQBOSS:
    case WINGBOSS:
    case LUNHUIBOSS: return {MODULE_TYPE_BOSS_COMMON, BOSS_OTHERWORLD_STAMINA, boss->spend_value, "异界体力"};
    case DRAGONBOSS:
    case SGBOSS:
    case HDBOSS: return {MODULE_TYPE_ANCIENT_BOSS, ANCIENT_STRENGTH, boss->spend_value, "神力值"};
    case HLBOSS: return {MODULE_TYPE_BOSS_COMMON, BOSS_STAMINA, boss->spend_phy_power, "体力值"};
    default: return {};
  }
}
}  // namespace

bool payForSpoils(Session& s, i64 monster) {
  const Toll toll = tollOf(monster);
  if (!toll.amount) return true;
  const i64 left = moduleValue(s, toll.module, toll.key) - toll.amount;
  if (left < 0) {
    s.refuse(text("%s不足，BOSS没有留下战利品", toll.name));
    return false;
  }
  setModule(s, toll.module, toll.key, left);
  return true;
}
