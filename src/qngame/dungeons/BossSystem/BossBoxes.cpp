#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "core/ui/view.h"
#include "qngame/dungeons/BossSystem/BossSystemController.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/Kuafu/messages.h"

/// The part of BossSystemController for new boss maps, the boxes that bosses leave, the ranks in fights against public bosses, and prizes.
using Me = BossSystemController;

// --- new maps

void Me::openMapOpenView(i64 mapId) {
  if (mapId) open(Open::MapOpenView{mapId, ++state.newMapsAnnounced});
}
void Me::checkShowMapOpen(RoleAttribute attribute) {
  // The announcement leads to the boss hall. While the hall is closed, the announcement waits for the player's next turn or realm.
  if (!TransportUtil::is_open_sys(SYS_JIZHANBOSS) || !state.mapsReady) return;
  const auto& player = the<MainPlayData>();
  const i64 day = the<GameData>().getServerStartDay();
  const i64 reached = attribute == ROLEATTRIB_METEM_LEVEL ? player.metemLevel : player.jingJieLevel;
  for (auto& map : BossSystemConst::MAP_OPEN_DATA()) {
    if (map.attribute != attribute || reached < map.level) continue;
    if (day < map.minDay || (map.maxDay && day > map.maxDay)) continue;
    const bool wasAnnounced = the<setController>().getSetModuleValue(MODULE_TYPE_MAPOPEN, map.key) == 1;
    if (wasAnnounced) continue;
    openMapOpenView(map.mapId);
    the<setController>().setSetModuleValue(MODULE_TYPE_MAPOPEN, map.key, 1);
  }
}

// --- boxes of the dragon villa

static const BossSystemConst::VillaBoss* villaBoss(i64 n) {
  const auto bosses = BossSystemConst::BOSS_KF_LIST();
  return hasPlace(bosses, n) ? &nth(bosses, n) : nullptr;
}

/// Returns two times: when the dragon lord's box last disappeared, and when it will again. This happens every morning.
Me::BoxResets Me::isInShenLongBoxTime(i64 n) const {
  const auto* boss = villaBoss(n);
  const double todays = Time::getTimeStampByStr(boss ? boss->cool_time : "");
  const bool isStillToCome = the<GameData>().getCurServerTime() <= todays;
  if (isStillToCome) return {.last = todays - Time::day, .next = todays};
  return {.last = todays, .next = todays + Time::day};
}
/// Whether that time lies between the last and the next disappearance of the box.
bool Me::isShenLongBoxInATimeArea(i64 n, double time) const {
  const auto [lastReset, nextReset] = isInShenLongBoxTime(n);
  return time >= lastReset && time <= nextReset;
}
/// Whether the n-th boss's box lies in the villa. Only the lord leaves one: from his death in the evening until the next morning.
bool Me::isHaveShowShenLongBox(i64 n) const {
  const auto* boss = villaBoss(n);
  if (!boss || !boss->isLord() || getBossRefreshTime(boss->monster_id) != BOSS_KILLED) return false;
  const double now = the<GameData>().getCurServerTime();
  const bool isRemoved = now > Time::getTimeStampByStr(boss->cool_time) && now < Time::getTimeStampByStr(boss->time_start);
  return !isRemoved;
}
bool Me::isHaveGetShenLongBox(i64 n) const {
  const i64 takenAt = the<MainPlayData>().getModuleData(MODULE_TYPE_BOSS_DATA, VILLA_BOX_GATHERED);  // 0: never
  return takenAt && isShenLongBoxInATimeArea(n, double(takenAt));
}
/// For each boss, the server sends either a BossState or the time when the boss revives. A boss with a fixed hour is back at that hour,
/// whatever time the server has sent.
bool Me::isVillaBossAlive(const BossSystemConst::VillaBoss& boss) const {
  const i64 stateOrTime = getBossRefreshTime(boss.monster_id);
  if (stateOrTime == BOSS_ALIVE) return true;
  if (stateOrTime == BOSS_NOT_OUT || stateOrTime == BOSS_KILLED || boss.time_start.empty()) return false;
  return the<GameData>().getCurServerTime() > Time::getTimeStampByStr(boss.time_start);
}
/// Whether the badge of the dragon villa is lit: one of its bosses is alive, or the lord's box waits for the player. Also shows or hides
/// the bubble that invites to the villa.
bool Me::checkShangGuBossRed() {
  const auto bosses = BossSystemConst::BOSS_KF_LIST();
  bool isAnyAlive = false;
  state.villaBoxRed = false;
  for (i64 n = 1; n <= std::ssize(bosses); ++n) {
    if (isVillaBossAlive(nth(bosses, n))) isAnyAlive = true;
    if (getIsCanGetShenLongBox(n)) state.villaBoxRed = true;
  }
  const bool invites = isAnyAlive || state.villaBoxRed;
  const bool invitedBefore = state.villaShown;
  state.villaShown = invites;
  if (invites && !invitedBefore) ask(Ask::openADView{BUTTON_KUAFU});
  if (!invites && invitedBefore) ask(Ask::closeADView{BUTTON_KUAFU});
  return invites;
}

// --- public bosses of the temple

static void sortRanks(std::vector<CampRank>& ranks) { std::ranges::stable_sort(ranks, std::greater(), &CampRank::score); }

void Me::temple_camp_rank_info(const s2c::temple_camp_rank_info& m) {
  auto& ranks = state.ranks[m.mapId];
  ranks.clear();
  for (size_t i = 0; i < m.ids.size(); ++i) ranks.push_back({m.ids[i], valueAt(m.names, i), valueAt(m.scores, i)});
  sortRanks(ranks);
  dispatch(Event::SDRankChange{m.mapId});
}
void Me::temple_camp_personal_rank_info(const s2c::temple_camp_personal_rank_info& m) {
  auto& ranks = state.ranks[m.mapId];
  auto rank = std::ranges::find(ranks, m.id, &CampRank::id);
  // The server sends the name only when a player is new on the list.
  if (rank == ranks.end() && !m.name.empty()) rank = ranks.insert(rank, {m.id, m.name, 0});
  if (rank != ranks.end()) rank->score = m.score;
  sortRanks(ranks);
  dispatch(Event::SDRankChange{m.mapId});
}
const std::vector<CampRank>& Me::getPublicRankData(i64 mapId) const {
  static const std::vector<CampRank> none;
  const auto ranks = state.ranks.find(mapId);
  return ranks == state.ranks.end() ? none : ranks->second;
}
i64 Me::getMyPublicOrder(i64 mapId) const {
  const auto& ranks = getPublicRankData(mapId);
  const auto own = std::ranges::find(ranks, the<MainPlayData>().playerId, &CampRank::id);
  return own == ranks.end() ? 0 : own - ranks.begin() + 1;
}
/// The public boss that a camp fights; 0 if the camp isn't known.
static i64 publicBossOf(i64 camp) {
  constexpr i64 firstCamp = 101, lastCamp = 103, bossOfFirstCamp = 20050200, nextMap = 10000;
  return camp < firstCamp || camp > lastCamp ? 0 : bossOfFirstCamp + (camp - firstCamp) * nextMap;
}
/// Whether the public boss of the player's camp is alive.
bool Me::checkPublicBossRed() {
  const i64 server = the<GameData>().getKuaFuServerID();
  const bool hasMoved = state.publicBossServer && state.publicBossServer != server;  // which may have put the player into another camp
  if (!state.publicBoss || hasMoved) {
    const i64 boss = publicBossOf(ask(Ask::getCamp{server}));
    if (!boss) return false;
    state.publicBoss = boss;
    state.publicBossServer = server;
  }
  return getBossRefreshTime(state.publicBoss) <= BOSS_ALIVE;  // negative numbers mean a living boss, too
}

// --- high-drop bosses

/// How good the prize is: the window shows the highest numbers first.
static int valueOfPrize(i64 item_type) {
  const auto sort = getNewItemType(item_type);
  if (item_type / 1000 == 60016) return 7;  // boxes
  if (item_type == Diamond) return 6;
  if (sort == ITEM_SORT_ZZZB) return 5;
  if (sort == ITEM_SORT_SXZB) return 4;
  if (judgeIsZsEquip(sort)) return 3;
  return sort == ITEM_SORT_MWZB ? 2 : 1;
}
void Me::high_boss_prize(const s2c::high_boss_prize& m) {
  std::vector<std::pair<i64, i64>> prize;
  for (size_t i = 0; i < m.item_types.size(); ++i) prize.emplace_back(m.item_types[i], valueAt(m.item_nums, i));
  std::ranges::stable_sort(prize, std::greater(), [](auto& item) { return valueOfPrize(item.first); });
  s2c::high_boss_prize sorted = m;
  sorted.item_types.clear();
  sorted.item_nums.clear();
  for (auto [type, num] : prize) {
    sorted.item_types.push_back(type);
    sorted.item_nums.push_back(num);
  }
  const auto map = getMapDataByMapId(the<MainPlayData>().mapId);
  state.prize = Open::TipsGBBossSuc{sorted, map ? map->monster_id : 0};
  the<ViewManager>().close("TipsGBBossSuc");  // a window that is open still shows the prize of an earlier fight
  state.prizeEnds.stop();
  showTipsGBBossSuc();
}
/// Closes the result a while after the player has left the map, even if it hasn't been read. Other popups could delay it by minutes, until
/// it would open during another fight.
void Me::closeResultSoon() {
  constexpr double timeToRead = 30;
  if (!state.prizeEnds) state.prizeEnds = after(timeToRead, [] { the<ViewManager>().close("TipsGBBossSuc"); });
}
/// Opens the window with the prize of the last fight against a high-drop boss, if there is one.
void Me::showTipsGBBossSuc() {
  if (state.prize) open(*state.prize);
}
/// Announces the high-drop boss of a map if it is alive, and the player may enter and wants such notices. Returns false if not.
bool Me::updateGBBossTipsShow(i64 mapId) {
  setGBBossTipsShow(false);
  const auto map = getMapDataByMapId(mapId);
  if (!map || map->kind() != GBBOSS) return false;
  const i64 boss = map->monster_id;
  const bool isWorthANotice = isNoticeOn(boss) && getBossRefreshTime(boss) == BOSS_ALIVE && check_highBoss_enter(*map);
  if (isWorthANotice) setGBBossTipsShow(true, boss);
  return isWorthANotice;
}
void Me::setGBBossTipsShow(bool visible, i64 boss) {
  constexpr i64 thirdTurn = 30000;
  if (!visible)
    the<ViewManager>().close("TipGBBoss");
  else if (the<MainPlayData>().getAllLevel() >= thirdTurn)
    open(Open::TipGBBoss{boss});
}
void Me::openWantedTaskPreview(i64 mapId) { open(Open::WantedTaskPreview{mapId}); }

void Me::updatePrizeStorage() {
  auto& hud = the<HudController>();
  const auto& bag = the<BagController>();
  const size_t waiting = bag.getItemDatasByPackageType(PACKAGE_TYPE_BOSS_PRIZE_STORAGE).size();
  const bool areFirst = waiting && !state.stored;
  state.stored = waiting;
  if (areFirst && bag.pakageIsFull())  // at the login, prizes may wait though the bag has room
    the<TipController>().showTip("背包已满，物品请从左下角“BOSS奖励”中取出");
  if (waiting) return hud.addMainTipIcon(ChatViewTips::BossCK);
  the<ViewManager>().close("BossEqAwardCKView");
  hud.removeMainTipIcon(ChatViewTips::BossCK);
}
