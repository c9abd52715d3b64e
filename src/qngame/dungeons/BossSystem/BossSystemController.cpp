#include "qngame/dungeons/BossSystem/BossSystemController.h"

#include <ranges>

#include "core/data/gamedata.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/world/ActivityData.h"
#include "qngame/shared/world/TransportUtil.h"

static const Controller<BossSystemController> controller{189};
static const HudOffer offer{BUTTON_KUAFU, SYS_KUAFU_BOSS, "跨服BOSS", [] { return ask(Ask::getKuafuActivity{crossServerSeason}); }};
static const TargetRule personal{TARGET_PERSONAL_BOSSES,
                                 [](const PlayerFacts& who, i64, i64) { return who.numbers(MODULE_TYPE_PERSSON_BOSS)[personalBosses]; }};
static const HudNotice prizes{ChatViewTips::BossCK, "BOSS奖励", "BossEqAwardCKView"};

BossSystemController::BossSystemController() {
  using Me = BossSystemController;
  receive<&Me::battle_boss_flush, &Me::mirror_map_state, &Me::sync_boss_survive_nums, &Me::sync_elite_survive_nums,
          &Me::sync_need_item_type, &Me::high_boss_prize, &Me::temple_camp_rank_info, &Me::temple_camp_personal_rank_info>();
  listen<&Me::onSynchronised, &Me::onItems, &Me::onPlayer, &Me::onModule, &Me::onMap, &Me::onEntry>();
  replies<&Me::answerNotice, &Me::chooseNotice, &Me::isBossBeaten, &Me::getBossesOfVip, &Me::getWayToBosses, &Me::getLevelWithinReach>(
      this);
  addRedDots();
}

std::string BossSystemController::getBossesOfVip(const Ask::getBossesOfVip& q) {
  std::string bosses;
  for (auto& map : getHighBossData())
    if (map->req_vip == q.level)
      bosses += text("%s%s（%s）", bosses.empty() ? "" : "、", getMonster(map->monster_id)->name, getReqLevelStr(map->req_level));
  return bosses;
}

void BossSystemController::battle_boss_flush(const s2c::battle_boss_flush& m) {
  struct Boss {
    i64 id;
    Found<BossMapData> map;
    bool isAlive;
  };
  std::vector<Boss> changed;  // bosses that have died or are back
  for (size_t i = 0; i < m.monsterid.size(); ++i) {
    const i64 boss = m.monsterid[i];
    const i64 newState = valueAt(m.time, i);
    if (getBossRefreshTime(boss) != newState) changed.push_back({boss, getMapDataByMapId(valueAt(m.mapid, i)), newState == BOSS_ALIVE});
    state.refresh.set(boss, newState);
  }
  // the button that revives a boss may have to appear or disappear
  if (std::ranges::count(m.mapid, the<MainPlayData>().mapId)) dispatch(Event::HudChange{});
  List highDropMaps;  // the maps of high-drop bosses that are back
  for (auto& boss : changed)
    if (boss.isAlive && boss.map && boss.map->kind() == GBBOSS) highDropMaps.push_back(boss.map->mapId);
  if (!highDropMaps.empty()) announceSoon(highDropMaps);
  for (auto& boss : changed)  // a notice only lights up while its boss is alive
    if (boss.map) setMonsterNotice(boss.id, *boss.map, isNoticeOn(boss.id));
  dispatch(Event::Battle_BossFrush{m.monsterid, m.time, m.mapid});
}
/// Keeps how many bosses are alive: an open page shows these numbers until the server has sent them again. Otherwise all bosses would seem
/// to be dead for a moment after a lost connection.
void BossSystemController::userInfoReset() {
  State next;
  next.alive = std::move(state.alive);
  next.elites = std::move(state.elites);
  state = std::move(next);
}
/// Announces a high-drop boss that is back, but only one of them.
void BossSystemController::announceSoon(const List& maps) {
  constexpr double delay = 1;
  constexpr int once = 1;
  const auto announce = [this, maps] {
    for (i64 map : maps)
      if (updateGBBossTipsShow(map)) return;
  };
  the<TimerManager>().addTimer(guard(announce), delay, once);
}
void BossSystemController::mirror_map_state(const s2c::mirror_map_state& m) {
  for (size_t i = 0; i < m.monster_id.size(); ++i) state.mirror.set(m.monster_id[i], valueAt(m.time, i));
  dispatch(Event::Battle_BossFrush{});
}
void BossSystemController::sync_boss_survive_nums(const s2c::sync_boss_survive_nums& m) {
  for (size_t i = 0; i < m.monster_type.size(); ++i) state.alive.set(m.monster_type[i], valueAt(m.nums, i));
  dispatch(Event::BossNumChanged{});
}
void BossSystemController::sync_elite_survive_nums(const s2c::sync_elite_survive_nums& m) {
  for (size_t i = 0; i < m.look.size(); ++i) state.elites[m.map_id].set(m.look[i], valueAt(m.nums, i));
  dispatch(Event::JINYING_NUM_FRUSH{m.map_id});
}
void BossSystemController::sync_need_item_type(const s2c::sync_need_item_type& m) {
  for (size_t i = 0; i < m.map_ids.size(); ++i) state.freeEntry.set(m.map_ids[i], !valueAt(m.item_nums, i));
  dispatch(Event::BossReqItemChange{});
  updateMonsterNoticeRed(ZSBOSS);  // only the page of these bosses requests the numbers
}

i64 BossSystemController::getGRBossRefashTime(i64 boss) const {
  const i64 revives = the<MainPlayData>().getModuleData(MODULE_TYPE_PERSSON_BOSS, boss);
  return double(revives) > the<GameData>().getCurServerTime() ? revives : 0;
}
i64 BossSystemController::getBossRefreshTime(i64 boss) const {
  if (table<BossMapData>("PersonalBossData").find(getMapIdByBossId(boss))) return getGRBossRefashTime(boss);
  const bool isInOwnCopy = state.mirror.has(boss);
  return isInOwnCopy ? state.mirror[boss] : state.refresh[boss];
}
/// How many of these bosses are alive.
i64 BossSystemController::getRefashBossNum(std::span<const i64> bosses) const {
  return std::ranges::count_if(bosses, [&](i64 boss) { return getBossRefreshTime(boss) == BOSS_ALIVE; });
}
i64 BossSystemController::getAliveBossNum(std::span<const i64> types) const {
  i64 sum = 0;
  for (i64 type : types) sum += state.alive[type];
  return sum;
}
i64 BossSystemController::getMapJinYingNum(i64 mapId, i64 look) const {
  const auto map = state.elites.find(mapId);
  return map == state.elites.end() ? 0 : map->second[look];
}
/// Whether the player has ever beaten the n-th abyss boss.
bool BossSystemController::getShenYuanBossInfo(i64 n) const {
  return the<MainPlayData>().getModuleData(MODULE_TYPE_BOSS_DATA).claimed(GUARDS_BEATEN, n);
}

void BossSystemController::send_query_battle_boss() {
  state.refresh = {};  // the answer leaves out the bosses that are alive
  send<c2s::query_battle_boss>();
}
void BossSystemController::queryBossNumsWithMapId(i64 mapId) {
  if (mapId) send<c2s::query_monster_survive_nums>(mapId);
}
void BossSystemController::query_elite_survive_nums(i64 mapId) { send<c2s::query_elite_survive_nums>(mapId); }
