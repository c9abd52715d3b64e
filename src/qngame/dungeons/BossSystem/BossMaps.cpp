/*
 * Looks up the rows of boss maps in three tables and decides which of them are open.
 * getBossMapConfig() collects the rows of a kind, and getBossMapDataByBossType() narrows them down
 * by the state of cross-server play and by checkMapIsOpen(). The lists hold references to table
 * rows, not copies of them.
 */
#include "qngame/dungeons/BossSystem/BossMaps.h"

#include "core/data/gamedata.h"
#include "qngame/dungeons/BossSystem/BossEntry.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/world/ActivityData.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/leaving.h"

namespace {
constexpr i64 newcomersMap = 599;  // the map of the class-change trials; it has a row in HighBossData, but no page shows it

// Sorts the common table by kind. Within a kind, rows keep their order in the table, on which
// floorOfAbyss() relies.
struct MapsByKind {
  std::map<i64, BossMaps> kinds;
  MapsByKind() {
    for (auto& map : table<BossMapData>().all()) kinds[map.type].push_back(&map);
  }
};
BossMaps rowsOf(std::string_view name) {
  BossMaps rows;
  for (auto& map : table<BossMapData>(name).all()) rows.push_back(&map);
  return rows;
}
// The opening day itself counts: a map with req_start_days 3 is offered from day 3 on.
bool isOffered(const BossMapData& map) { return map.mapId != newcomersMap && map.req_start_days <= the<GameData>().getServerStartDay(); }

/// Whether this map is open on this server. Once cross-server activities run, bosses with maps on cross servers can only be met there,
/// except for two of the continent's rulers.
bool isForThisServer(const BossMapData& map, bool areCrossServersOpen) {
  constexpr i64 everywhere[] = {712, 713}, nowhere = 2000;
  if (map.mapId == nowhere) return false;
  if (std::ranges::find(everywhere, map.mapId) != std::end(everywhere)) return true;
  const bool hasMapsAbroad = map.kind() == ZHU_ZAI_BOSS || BossSystemConst::KUAFU_BOSS_TYPE(map.kind());
  const bool isMetAbroad = areCrossServersOpen && hasMapsAbroad;
  // Before cross-server play, only local maps pass. Afterwards, kinds with maps abroad pass only
  // with those, while other kinds stay local.
  return isAcrossServers(map.mapId) == isMetAbroad;
}
}  // namespace

BossMap::BossMap(i64 mapId) : Found(getMapDataByMapId(mapId)) {}

Found<BossMapData> getMapDataByMapId(i64 mapId) {
  // The order decides which row wins if several tables have the number. A high-drop map that isn't
  // offered yet falls through to the common table.
  if (const auto own = table<BossMapData>("PersonalBossData").find(mapId)) return own;
  if (const auto high = table<BossMapData>("HighBossData").find(mapId); high && isOffered(*high)) return high;
  return table<BossMapData>().find(mapId);
}
BossMaps getHighBossData() {
  auto maps = rowsOf("HighBossData");
  std::erase_if(maps, [](auto& map) { return !isOffered(*map); });
  return maps;
}
BossMaps getBossMapConfig(BossType kind) {
  if (kind == GRBOSS) return rowsOf("PersonalBossData");
  if (kind == GBBOSS) return getHighBossData();
  const auto& kinds = derived<MapsByKind>().kinds;
  const auto maps = kinds.find(kind);
  return maps == kinds.end() ? BossMaps() : maps->second;
}
BossMaps getBossMapDataByBossType(BossType kind) {
  const bool areCrossServersOpen = ask(Ask::getKuafuActivity{crossServerSeason}) && TransportUtil::is_open_sys(SysId{SYS_KUAFU_BOSS});
  auto maps = getBossMapConfig(kind);
  // Filters a copy, so the lists by kind stay complete for later calls.
  std::erase_if(maps, [&](auto& map) { return !isForThisServer(*map, areCrossServersOpen) || !checkMapIsOpen(map); });
  return maps;
}
List getOpenMaps() {
  List open;
  for (int kind = FLBOSS; kind <= HYBOSS; ++kind)
    for (auto& map : getBossMapDataByBossType(BossType(kind))) open.push_back(map->mapId);
  return open;
}

// High-drop rows come straight from the table, because getBossMapConfig() has already dropped
// those that open later, whose day is needed here.
std::string closedText(BossType kind) { return closedText(kind == GBBOSS ? rowsOf("HighBossData") : getBossMapConfig(kind)); }
std::string closedText(const BossMaps& maps) {
  const auto& server = the<GameData>();
  i64 firstDay = 0;  // the first day of the server on which one of the maps opens
  for (auto& map : maps) {
    // all maps of a page wait for the same merge, so the first one answers for all
    if (map->req_merge_times > server.getServerMergetCnt() || map->req_merge_days > server.getServerMergetDay())
      return map->req_merge_days > 1 ? text("合服第%s天开放", map->req_merge_days) : "合服后开放";
    const bool isLater = map->req_start_days > server.getServerStartDay();
    // On day 2, maps that open on days 1, 5 and 3 give 5 first, then 3; day 1 has passed and is
    // skipped.
    if (isLater && (!firstDay || map->req_start_days < firstDay)) firstDay = map->req_start_days;
  }
  return firstDay ? text("开服第%s天开放", firstDay) : "暂未开放";
}

bool isBossField(i64 mapId) {
  constexpr BossType fields[] = {YWBOSS, FLBOSS, JJBOSS, SXMJBOSS, SQMJBOSS};
  const auto map = table<BossMapData>().find(mapId);
  return map && std::ranges::count(fields, map->kind());
}
i64 floorOfAbyss(i64 mapId) {
  const auto maps = getBossMapConfig(SHEN_YUAN_BOSS);
  // The third row has index 2 and gives floor 3. A map outside the abyss gives the number of
  // floors plus 1.
  return std::ranges::find(maps, mapId, [](auto& map) { return map->mapId; }) - maps.begin() + 1;
}

std::span<const BossGroupData> getBossGroupDataById(i64 suoyin_id) { return table<BossGroupData>().group(suoyin_id); }
List getBossByMapId(const BossMap& map) {
  if (!map) return {};
  // A single boss takes precedence over the groups.
  if (map->monster_id) return {map->monster_id};
  List bosses;
  for (auto& group : getBossGroupDataById(map->suoyin_id)) std::ranges::copy(group.monster_id, std::back_inserter(bosses));
  return bosses;
}
