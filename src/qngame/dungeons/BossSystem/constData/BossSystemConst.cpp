#include "qngame/dungeons/BossSystem/constData/BossSystemConst.h"

#include "base/texts.h"
#include "core/data/config.h"
#include "core/data/time.h"
#include "qngame/dungeons/BossSystem/BossMaps.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/world/WorldData.h"

namespace {
struct MapRange {
  i64 first, last;
  bool has(i64 map) const { return map >= first && map <= last; }
};
bool isIn(std::span<const MapRange> ranges, i64 map) {
  return std::ranges::any_of(ranges, [&](auto& r) { return r.has(map); });
}

/// Each of the three camps has its own maps of the temple.
struct CampMaps {
  i64 camp;
  MapRange maps;
};
constexpr CampMaps temples[] = {{101, {2300, 2322}}, {102, {2350, 2372}}, {103, {2400, 2422}}};

struct KindRow {
  BossType kind;
  std::string_view link;  // the command that opens their page in the boss hall
  i64 teleport = 0;       // the teleport to the NPC who lets the player in
};
constexpr KindRow kinds[] = {{YWBOSS, "@use,3,39,1,1"},         {FLBOSS, "@use,3,39,2,1", 73},     {JJBOSS, "@use,3,39,2,1", 72},
                             {SXMJBOSS, "@use,3,39,2,2", 2013}, {SQMJBOSS, "@use,3,39,2,3", 2014}, {SHEN_YUAN_BOSS, "@use,3,39,2,4"},
                             {ZHU_ZAI_BOSS, "@use,3,39,2,5"},   {ZSBOSS, "@use,3,39,3,1"},         {HJBOSS, "@use,3,39,3,2"},
                             {GBBOSS, "@use,3,39,4"},           {WINGBOSS, "@use,3,39,5,1"},       {ZQBOSS, "@use,3,39,5,2"},
                             {LUNHUIBOSS, "@use,3,39,5,3"}};
KindRow rowOf(BossType kind) {
  const auto row = std::ranges::find(kinds, kind, &KindRow::kind);
  return row == std::end(kinds) ? KindRow{kind, ""} : *row;
}

/// All kinds of elites in the fields, each with its maps, the weakest kind first. A field has two kinds of elites besides its bosses.
struct Elites {
  struct Kind {
    std::string_view name;
    i64 look;
    List maps{};
    std::span<const i64> reward;
    i64 openDay;
    i64 level;  // the level of the elites on the first map
  };
  std::vector<Kind> all;
  std::vector<BossSystemConst::EliteBoss> rows;
  Elites() {
    for (auto& map : getBossMapConfig(YWBOSS))
      for (auto& monster : table<MonsterTypeData>().all())
        if (monster.type == BossSystemConst::eliteMonster && monster.id / 10000 == map->mapId) add(monster, *map);
    std::ranges::stable_sort(all, {}, &Kind::level);
    for (auto& k : all) rows.push_back({k.name, k.look, k.maps, k.reward, k.openDay});
  }
  void add(const MonsterTypeData& monster, const BossMapData& map) {
    const auto known = std::ranges::find(all, monster.look, &Kind::look);
    if (known != all.end())
      known->maps.push_back(map.mapId);
    else
      all.push_back({monster.name, monster.look, {map.mapId}, rewardOf(map.mapId), map.req_start_days, monster.level});
  }
  static std::span<const i64> rewardOf(i64 map) {
    for (auto& boss : table<TuijianbossData>().all())
      if (boss.map_id == map) return boss.drop_show;
    return {};
  }
};
}  // namespace

namespace BossSystemConst {
std::vector<List> BOSS_VIEW_GROUP(BossType kind, i64 camp) {
  std::vector<List> groups;  // one group for each map, the easiest map first
  if (kind == ZSBOSS || kind == HJBOSS) {
    auto lands = getBossMapConfig(kind);
    std::ranges::stable_sort(lands, {}, [](auto& land) { return land->min_condition; });
    for (auto& land : lands) groups.push_back({land->mapId});
  } else if (kind == SDBOSS) {
    for (auto& t : temples) {
      if (t.camp != camp) continue;
      for (i64 map = t.maps.first; map <= t.maps.last; ++map) groups.push_back({map});
    }
  }
  return groups;
}
/// The level that the tier asks for, such as 2转: windows call the tier by it.
std::string BOSS_VIEW_NAME(BossType kind, i64 tier) {
  const auto groups = BOSS_VIEW_GROUP(kind);
  if (!hasPlace(groups, tier)) return "";
  const auto map = getMapDataByMapId(nth(groups, tier)[0]);
  constexpr i64 anyLevel = 0;  // only the words for the requirement matter
  return check_req_level(map ? map->min_condition : 0, anyLevel).need;
}

/// The floors of the imperial tomb: each camp has the first two for itself, and shares the halls behind them with the others.
std::span<const BossCamp, 3> HL_BOSS_INFO() {
  static constexpr BossCamp camps[] = {{.camp = 101, .mapIds = {2080, 2081, 2086, 2087}},
                                       {.camp = 102, .mapIds = {2082, 2083, 2086, 2087}},
                                       {.camp = 103, .mapIds = {2084, 2085, 2086, 2087}}};
  return camps;
}
/// The title of a floor of the imperial tomb, and the cell to which players are led there.
TombFloor BOSS_HL_LIST(i64 mapId) {
  i64 floor = 0;  // the map's place in the list of its camp, from 1
  for (auto& camp : HL_BOSS_INFO())
    if (const auto map = std::ranges::find(camp.mapIds, mapId); map != camp.mapIds.end()) floor = map - camp.mapIds.begin() + 1;
  const auto points = table<BossPosition>().group(mapId);
  return {text("hl_title_%s.png", floor), points.empty() ? 0 : points.back().x, points.empty() ? 0 : points.back().y};
}
std::span<const EliteBoss> ELITE_BOSS_INFO() { return derived<Elites>().rows; }
std::span<const VillaBoss> BOSS_KF_LIST() {
  static constexpr VillaBoss bosses[] = {{.monster_id = 20020500,
                                          .time_start = "203000",
                                          .cool_time = "083000",  // the next morning, when the boss's box disappears
                                          .x = 75,
                                          .y = 102,
                                          .tail_str = "击杀后阵营占领山庄，全阵营可开启神龙宝箱"},
                                         {.monster_id = 20020200, .x = 61, .y = 19},
                                         {.monster_id = 20020300, .x = 4, .y = 36},
                                         {.monster_id = 20020400}};
  return bosses;
}
/// The boss for players with a privilege. tier: 1 VIP, 2 week card, 3 month card.
const PrivilegeBoss& X_CFG(i64 tier) {
  static constexpr PrivilegeBoss bosses[] = {
      {.monster_id = 3910200, .rate = "tq_rate_1.png", .bgPath = "ui/jpg/boss/tq_bg_1.png", .req_str = "VIP3", .req_vip = 3},
      {.monster_id = 3920200, .rate = "tq_rate_2.png", .bgPath = "ui/jpg/boss/tq_bg_2.png", .req_str = "激活周卡"},
      {.monster_id = 3930200, .rate = "tq_rate_3.png", .bgPath = "ui/jpg/boss/tq_bg_3.png", .req_str = "激活月卡"}};
  return nth(bosses, within(tier, 1, 3));
}

i64 BOSS_TYPE_TO_TELEPORT_ID(BossType kind) { return rowOf(kind).teleport; }
std::string_view GOTO_BOSSTYPE_LINK(BossType kind) { return rowOf(kind).link; }
/// The teleport to the NPC of a field map; 0 for other maps, and for fields of which players get their own copy.
i64 ELITE_BOSS_NPC_INFO(i64 mapId) {
  const auto map = getMapDataByMapId(mapId);
  const bool isField = map && map->kind() == YWBOSS;
  if (!isField || NEED_MIRROR_MAP_CONF(mapId)) return 0;
  return map->active_teleport_id;
}
bool KUAFU_BOSS_TYPE(BossType kind) { return kind == ZQBOSS || kind == WINGBOSS || kind == LUNHUIBOSS || kind == SGBOSS || kind == HDBOSS; }
/// Whether players can only enter the maps of these bosses by their level. On other maps, a VIP level or a sponsorship can replace it.
bool ONLY_BOSS_MAP_VIP_REQ(BossType kind) {
  return kind == FLBOSS || kind == SXMJBOSS || kind == SQMJBOSS || kind == SHEN_YUAN_BOSS || kind == ZHU_ZAI_BOSS;
}
/// Whether each player gets their own copy of the map, in which the bosses are alive, on a server's first three days.
bool NEED_MIRROR_MAP_CONF(i64 mapId) {
  static constexpr MapRange ownCopyUntilDay3[] = {{104, 104}, {107, 108}, {150, 150},   {164, 167},
                                                  {205, 206}, {268, 269}, {1001, 1002}, {1051, 1052}};
  return isIn(ownCopyUntilDay3, mapId);
}
/// Whether each player gets their own copy of the map, in which the bosses are alive, on a server's first five days.
bool NEED_MIRROR_MAP_CONF_FIVE(i64 mapId) {
  static constexpr MapRange ownCopyUntilDay5[] = {{111, 112}, {125, 125}, {168, 168}, {207, 208}, {270, 271}};
  return isIn(ownCopyUntilDay5, mapId);
}

std::string_view PrefixName(i64 boss_type) {
  switch (boss_type) {
    case overlordOfGear: return "装备霸主";
    case SXMJBOSS: return "生肖霸主";
    case SQMJBOSS: return "神器霸主";
    case HLBOSS: return "皇陵·";
    default: return "";
  }
}
std::string_view LastName(i64 boss_type) { return boss_type == HLBOSS ? "(BOSS)" : ""; }
/// The tier of a boss with that level, such as 三阶. Bosses of the first tier have level 3000, those of the second 3100, and so on.
std::string BOSS_NAME(i64 level) {
  constexpr i64 first = 3000, end = 5000, levelsOfTier = 100;
  const i64 tier = (level - first) / levelsOfTier + 1;
  return level >= first && level < end ? getChineseNum(tier) + "阶" : "";
}
std::span<const MapDesc> MAP_DESC(i64 mapId, BossType kind) {
  struct Lines {
    i64 key;  // a map's number or a kind
    std::array<MapDesc, 4> lines;
  };
  constexpr std::string_view respawn = "BOSS每30分钟复活", otherworld = "击杀BOSS消耗10点异界体力";
  constexpr i64 firstDivineDomain = 801;  // the first map of WINGBOSS, for players who are new there
  static constexpr Lines all[] = {
      {WINGBOSS, {{{"掉落羽装精华与羽装图纸"}, {"每日悬赏BOSS留下宝箱"}, {respawn}, {otherworld}}}},
      {ZQBOSS, {{{"掉落骑装精华"}, {"每日悬赏BOSS留下宝箱"}, {respawn}, {otherworld}}}},
      {LUNHUIBOSS, {{{"掉落轮回装备"}, {"三念化身各守一方"}, {respawn}, {otherworld}}}},
      {HDBOSS,
       {{{"击杀BOSS消耗神力值"}, {"神力越高，可入之境越深"}, {respawn}, {"<font color=#41db21>前往稀有BOSS</font>", "@use,3,39,3"}}}},
      {firstDivineDomain, {{{"初入神域，先取羽装精华"}, {"每日悬赏BOSS留下宝箱"}, {respawn}, {otherworld}}}}};
  for (const i64 key : {mapId, i64(kind)})  // a map's own lines replace those of its kind
    for (auto& entry : all)
      if (entry.key == key) return entry.lines;
  return {};
}
/// The prizes of the map's wanted boss.
std::vector<Item> TASK_AWARD(i64 mapId) {
  constexpr i64 wingEssence = 60036004, mountEssence = 60036003;
  if (const i64 n = x_wings_map_2_index(mapId)) return {{.item_type = wingEssence, .item_num = 10 * n}};
  if (const i64 n = x_horse_map_2_index(mapId)) return {{.item_type = mountEssence, .item_num = 10 * n}};
  return {};
}
static constexpr MapRange rulers{712, 716}, rulersAbroad{2064, 2066};
/// A note that stands beside the list of the boss's drops; empty for most bosses.
std::string_view dropTextTable(i64 boss) {
  const i64 mapId = getMapIdByBossId(boss);
  return rulers.has(mapId) || rulersAbroad.has(mapId) ? "每次击败掉落其中两件" : "";
}
Difficulty BOSS_STAGE_DES_DATA(i64 mapId) {
  constexpr MapRange abyss{951, 975};
  constexpr Difficulty easy{};
  constexpr Difficulty steps[] = {easy,
                                  {"<font color=#00ff00>普通</font>", 2},
                                  {"<font color=#f0cf7e>困难</font>", 3},
                                  {"<font color=#ff8000>噩梦</font>", 4},
                                  {"<font color=#ff0000>地狱</font>", 5}};
  constexpr i64 floorsOfStep = 5, firstStepAbroad = 2;  // the rulers abroad begin with the third step
  if (abyss.has(mapId)) return steps[(mapId - abyss.first) / floorsOfStep];
  if (rulers.has(mapId)) return steps[mapId - rulers.first];
  if (rulersAbroad.has(mapId)) return steps[firstStepAbroad + mapId - rulersAbroad.first];
  return easy;
}
bool isPublicTemple(i64 mapId) {
  constexpr MapRange temples{2005, 2007};
  return temples.has(mapId);
}
std::string_view boss_sd_public_tips(i64 mapId) { return isPublicTemple(mapId) ? "每周二、周六20:30降临，按伤害排名发放奖励" : ""; }
double nextTempleOpening(double now) {
  enum { Tuesday = 2, Saturday = 6 };
  constexpr double opening = 20.5 * Time::hour;
  double day = Time::getZoreTime(now);
  const auto isOpen = [&] { return Time::getweekday(day) == Tuesday || Time::getweekday(day) == Saturday; };
  while (!isOpen() || day + opening < now) day += Time::day;
  return day + opening;
}
const TempleBox& templeBox(i64 openDay) {
  constexpr i64 laterFrom = 30;  // the day of the server on which the contents change
  static constexpr TempleBox first{.usual = {Diamond, 60020001, 60036003, 60036004}, .rare = {60390021, 4010010, 8011010, 60021044}};
  static constexpr TempleBox later{.usual = {Diamond, 60036003, 60036004, 60390021}, .rare = {4010070, 8011040, 60032006, 60036801}};
  return openDay < laterFrom ? first : later;
}
ScreenPlace MODEL_POS(i64 look) {
  constexpr std::array dragons{3018, 3022, 3026};  // these bosses fly
  return std::ranges::find(dragons, look) == dragons.end() ? ScreenPlace{} : ScreenPlace{0, 30};
}

static i64 placeIn(std::span<const MapRange> series, i64 mapId) {
  for (auto& maps : series)
    if (maps.has(mapId)) return mapId - maps.first + 1;
  return 0;
}
/// The map's number, from 1, among those whose bosses drop things for mounts; 0: it isn't one of them.
i64 x_horse_map_2_index(i64 mapId) {
  static constexpr MapRange maps[] = {{901, 924}, {2201, 2224}};
  return placeIn(maps, mapId);
}
/// The map's number, from 1, among those whose bosses drop things for wings; 0: it isn't one of them.
i64 x_wings_map_2_index(i64 mapId) {
  static constexpr MapRange maps[] = {{801, 824}, {2101, 2124}};
  return placeIn(maps, mapId);
}

std::span<const MapOpening> MAP_OPEN_DATA() {
  static constexpr MapOpening maps[] = {
      {.attribute = ROLEATTRIB_METEM_LEVEL, .key = 4, .level = 1, .mapId = 1001, .minDay = 1, .maxDay = 7},
      {.attribute = ROLEATTRIB_METEM_LEVEL, .key = 1, .level = 6, .mapId = 753},
      {.attribute = ROLEATTRIB_METEM_LEVEL, .key = 2, .level = 11, .mapId = 801, .minDay = 3},
      {.attribute = ROLEATTRIB_METEM_LEVEL, .key = 3, .level = 14, .mapId = 901, .minDay = 5},
      {.attribute = ROLEATTRIB_JINGJIE_LEVEL, .key = 5, .level = 1, .mapId = 268},
      {.attribute = ROLEATTRIB_JINGJIE_LEVEL, .key = 6, .level = 4, .mapId = 269}};
  return maps;
}
}  // namespace BossSystemConst
