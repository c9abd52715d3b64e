#include "core/data/gamedata.h"
#include "core/ui/reddot.h"
#include "platform/os/userdefaults.h"
#include "qngame/dungeons/BossSystem/BossSystemController.h"
#include "qngame/growth/Lunhui/messages.h"
#include "qngame/shared/character/GlobalController.h"
#include "qngame/shared/character/vip.h"
#include "qngame/shared/item/EquipController.h"

/// The part of BossSystemController for notices, by which players learn that a boss is back, and for every badge of the boss hall.
using Me = BossSystemController;

static const Numbers& module(ModuleType type) { return the<MainPlayData>().getModuleData(type); }

bool Me::isNoticeOn(i64 boss) const {
  const auto& choices = module(MODULE_TYPE_BOSS_NOTICE);
  if (choices.has(boss)) return choices[boss] != BOSS_NOTICE_OFF;
  const auto map = getMapDataByBossId(boss);
  // bosses of these kinds bring a notice only if the player has switched it on
  constexpr BossType silent[] = {ZSBOSS, HJBOSS, GBBOSS, ZHU_ZAI_BOSS};
  return !map || std::ranges::find(silent, map->kind()) == std::end(silent);
}
/// Sends for which of these bosses the player wants a notice: `values` holds a BossNoticeChoice for each.
void Me::setTheBossFreshData(const List& bosses, const List& values) {
  the<GlobalController>().setModuleData(MODULE_TYPE_BOSS_NOTICE, bosses, values);
  the<GlobalController>().queryModuleInfo(MODULE_TYPE_BOSS_NOTICE);  // the answer contains the new choices
}

/// Notes whether this boss lights the badge of its page now. The player's choice of notices stays as it is.
void Me::setMonsterNotice(i64 boss, const BossMapData& map, bool wantsNotice) {
  auto& red = state.red[map.type];
  if (wantsNotice && getBossRefreshTime(boss) == BOSS_ALIVE && checkEnterBossMap(map))
    red.insert(boss);
  else
    red.erase(boss);
}
void Me::updateMonsterNoticeRed(BossType kind) {
  state.red[kind].clear();
  for (auto& map : getBossMapDataByBossType(kind))
    for (i64 boss : getBossByMapId(map)) setMonsterNotice(boss, *map, isNoticeOn(boss));
  if (kind == GRBOSS) awaitOwnBoss();
  dispatch(Event::BossNoticeRed{});
}
/// Waits until a personal boss is back: the server only sends in advance when that will be.
void Me::awaitOwnBoss() {
  i64 first = 0;
  for (auto& map : getBossMapDataByBossType(GRBOSS))
    if (const i64 back = getGRBossRefashTime(map->monster_id); back && (!first || back < first)) first = back;
  state.ownBossBack = {};
  constexpr double margin = 0.1;  // so that the boss is surely back by then
  if (first)
    state.ownBossBack = after(double(first) - the<GameData>().getCurServerTime() + margin, [this] { updateMonsterNoticeRed(GRBOSS); });
}
bool Me::check_is_show_noticRed(BossType kind, i64 boss) const {
  const auto red = state.red.find(kind);
  return red != state.red.end() && red->second.contains(boss);
}
bool Me::checkRedByBossType(BossType kind) const {
  const auto red = state.red.find(kind);
  return red != state.red.end() && !red->second.empty();
}

/// The hardest high-drop boss that the player may fight. Its notice is switched on automatically.
static i64 bestHighBoss(const BossMaps& maps) {
  constexpr i64 beginners = 351;  // no notice is switched on automatically up to this map
  Found<BossMapData> best;
  for (auto& map : maps) {
    if (map->mapId <= beginners || (best && map->mapId <= best->mapId)) continue;
    if (vipLevelAtDoors(myself()) < map->req_vip || !check_level(map->req_level)) continue;
    if (!map->req_privilege || ask(Ask::isJhZkorYk{map->req_privilege})) best = map;
  }
  return best ? best->monster_id : 0;
}
/// The key under which the client keeps the last boss whose notice was switched on automatically. While this boss stays the hardest, its
/// notice isn't switched on again, since the player may have switched it off.
static std::string recommendedKey() { return text("recommendedBoss.%s", the<MainPlayData>().playerId); }
/// Once the player may fight a harder boss, switches its notice on, and those of all other bosses of its kind off.
void Me::updateMonsterNoticeTuiJianRed(BossType kind) {
  const auto maps = getBossMapDataByBossType(kind);
  const bool areChoicesKnown = the<MainPlayData>().hasModuleData(MODULE_TYPE_BOSS_NOTICE);
  if (maps.empty() || !areChoicesKnown) return;

  const i64 hardest = bestHighBoss(maps);
  const i64 hardestBefore = the<UserDefaults>().getInteger(recommendedKey());
  if (hardest == hardestBefore) return;
  the<UserDefaults>().setInteger(recommendedKey(), hardest);

  const auto& choices = module(MODULE_TYPE_BOSS_NOTICE);
  // The player may have switched the notice on already, or the client on another of their devices. Then the other notices stay as they are.
  const bool isOnAlready = choices.has(hardest) && choices[hardest] == BOSS_NOTICE_ON;
  if (isOnAlready) return;
  for (auto& map : maps) {
    const i64 boss = map->monster_id;
    const bool on = boss == hardest;
    setTheBossFreshData({boss}, {on ? BOSS_NOTICE_ON : BOSS_NOTICE_OFF});
    setMonsterNotice(boss, *map, on);
  }
  dispatch(Event::BossNoticeRed{});
}

void Me::judgeNoticesSoon(BossType kind) {
  state.changed.insert(kind);
  startJudging();
}

// --- what changes the notices

void Me::onSynchronised(const Event::BagMoudel_SynchroEnd& e) {
  if (e.package_type != PACKAGE_TYPE_NORMAL) return;
  for (auto kind : {GRBOSS, ZSBOSS, HJBOSS, GBBOSS}) judgeNoticesSoon(kind);
}
void Me::onItems(const Event::UpdateItemEnd& e) {
  constexpr i64 wine = 60021046, token = 60110112;  // wine restores stamina, tokens open the maps of personal bosses
  constexpr std::pair<i64, BossType> triggers[] = {{wine, ZSBOSS}, {wine, HJBOSS}, {token, GRBOSS}};
  if (e.package_type == PACKAGE_TYPE_BOSS_PRIZE_STORAGE) storageChanged();
  if (e.package_type != PACKAGE_TYPE_NORMAL) return;
  for (auto [item, kind] : triggers)
    if (std::ranges::find(e.items, item, &Item::item_type) != e.items.end()) judgeNoticesSoon(kind);
}
void Me::onPlayer(const Event::PlayerDataUpdate& e) {
  constexpr std::pair<RoleAttribute, BossType> triggers[] = {
      {ROLEATTRIB_METEM_LEVEL, GRBOSS},       {ROLEATTRIB_METEM_LEVEL, ZSBOSS},    {ROLEATTRIB_METEM_LEVEL, HJBOSS},
      {ROLEATTRIB_METEM_LEVEL, ZHU_ZAI_BOSS}, {ROLEATTRIB_TURNPOST_LEVEL, GBBOSS}, {ROLEATTRIB_TURNPOST_LEVEL, ZHU_ZAI_BOSS}};
  for (auto& [key, kind] : triggers)
    if (key == e.key) judgeNoticesSoon(kind);
  if (e.key == ROLEATTRIB_METEM_LEVEL) updateMonsterNoticeTuiJianRed(GBBOSS);  // the player may fight a harder high-drop boss now
  checkShowMapOpen(e.key);
}
void Me::onModule(const Event::ModuleInfoChange& e) {
  constexpr std::pair<ModuleType, BossType> triggers[] = {{MODULE_TYPE_PERSSON_BOSS, GRBOSS}, {MODULE_TYPE_SCZL, GBBOSS},
                                                          {MODULE_TYPE_HIGH_BOSS, GBBOSS},    {MODULE_TYPE_BOSS_COMMON, GRBOSS},
                                                          {MODULE_TYPE_BOSS_COMMON, ZSBOSS},  {MODULE_TYPE_BOSS_COMMON, HJBOSS},
                                                          {MODULE_TYPE_BOSS_NOTICE, ZSBOSS},  {MODULE_TYPE_BOSS_NOTICE, ZHU_ZAI_BOSS},
                                                          {MODULE_TYPE_BOSS_NOTICE, GRBOSS},  {MODULE_TYPE_BOSS_NOTICE, HJBOSS},
                                                          {MODULE_TYPE_BOSS_NOTICE, GBBOSS}};
  for (auto& [type, kind] : triggers)
    if (type == e.type) judgeNoticesSoon(kind);
  const bool bringsAnnouncedMaps = e.type == MODULE_TYPE_MAPOPEN;
  if (!bringsAnnouncedMaps || state.mapsReady) return;
  state.mapsReady = true;
  // announces the maps that the player has reached by reincarnation or by realm, unless they were announced before
  for (auto attribute : {ROLEATTRIB_METEM_LEVEL, ROLEATTRIB_JINGJIE_LEVEL}) checkShowMapOpen(attribute);
}

/// Runs once the server has sent everything. Earlier, the client might not know the player's membership yet, and would switch off notices
/// that a member has chosen.
void Me::onEntry(const Event::FirstEnterGameEnd&) { updateMonsterNoticeTuiJianRed(GBBOSS); }

// --- the badges

bool Me::checkGrBossRed() const { return checkRedByBossType(GRBOSS); }
bool Me::checkGBRed() const { return checkRedByBossType(GBBOSS); }
bool Me::checkZhuZaiBossRed() const { return checkRedByBossType(ZHU_ZAI_BOSS); }
bool Me::checkXyRed(i64 kind) const { return checkRedByBossType(BossType(kind)); }
/// The WantedBoxState of today's wanted boss in that series of maps.
static i64 wantedBox(BossWantedKey series) { return module(MODULE_TYPE_TJ_BOX_DAILY)[WANTED_BOX + series]; }
/// Whether a map of that kind is open now.
static bool isOffered(BossType kind) { return !getBossMapDataByBossType(kind).empty(); }
bool Me::checkSyBossRed1() const { return wantedBox(WANTED_BY_WINGS) == BOX_WAITS; }
/// The player opens the demon realm by beating its guard, once and for all. Until then, the badge invites to this fight; afterwards, to the
/// box of today's wanted boss.
bool Me::checkSyBossRed2() {
  const bool isGuardBeaten = module(MODULE_TYPE_TJ_BOX_DAILY)[DEMON_REALM_OPEN] == 1;
  if (isGuardBeaten) return wantedBox(WANTED_BY_MOUNTS) == BOX_WAITS;
  return mayEnter(demonRealmMap) && isOffered(ZQBOSS);
}
/// The samsara dream has such a guard, too, but no box.
bool Me::checkSyBossRed3() {
  const bool isGuardBeaten = module(MODULE_TYPE_SAMSARA)[SAMSARA_DREAM_OPEN] == 1;
  return !isGuardBeaten && mayEnter(samsaraDreamMap) && isOffered(LUNHUIBOSS);
}
bool Me::checkSDBossRed() const {
  const auto& temple = module(MODULE_TYPE_BOSS_DATA);
  return temple[TEMPLE_BOXES_TAKEN] < BossSystemConst::SD_lq_max_count && temple[TEMPLE_KILLS] >= BossSystemConst::SD_s_max_count;
}
bool Me::checkSGBossRed() const { return bool(AncientTasks().canUnlock()); }
bool Me::checkTqBossRed() const {
  return std::ranges::any_of(BossSystemConst::PRIVILEGED_TIERS, [](i64 tier) { return bool(canFightTqBoss(tier)); });
}
void Me::addRedDots() {
  redDots<&Me::checkGrBossRed, &Me::checkGBRed, &Me::checkZhuZaiBossRed, &Me::checkXyRed, &Me::checkSyBossRed1, &Me::checkSyBossRed2,
          &Me::checkSyBossRed3, &Me::checkSDBossRed, &Me::checkSGBossRed, &Me::checkTqBossRed, &Me::checkShangGuBossRed,
          &Me::checkPublicBossRed>(this);
}

std::optional<i64> Me::getWantedState(i64 boss) const {
  for (auto series : wantedSeries)
    if (isWantedToday(series, boss)) return wantedBox(series);
  return {};
}
