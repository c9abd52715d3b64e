#include "core/data/gamedata.h"
#include "core/ui/view.h"
#include "qngame/dungeons/BossSystem/BossSystemController.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/orders.h"

/// The part of BossSystemController for the boss hall, the ways to bosses, and reviving them.
using Me = BossSystemController;

void Me::closeBossPanelView() {
  for (auto window : {"BossPanelView", "kuafuBaseView", "JunXianBaseView", "BossOwnView"}) the<ViewManager>().close(window);
}
void Me::gotoBossPanel(BossType kind, const List& keys) {
  std::string command(BossSystemConst::GOTO_BOSSTYPE_LINK(kind));
  if (command.empty()) return;
  for (i64 key : keys) command += text(",%s", key);
  TransportUtil::split_event_by_str(command);
}
/// Of the bosses in a list of the boss hall, finds those whose land the player's own level opens. Returns the level of the strongest; 0 if
/// there are none.
/// `type`: the type of the rows of TuijianbossData that the list shows.
static i64 levelWithinReach(i64 type) {
  i64 level = 0;
  for (auto& row : table<TuijianbossData>().all()) {
    const BossMap land = row.map_id;
    if (row.type != type || !checkMapIsOpen(land)) continue;
    const bool hasLevel = levelDemand(*land).met;  // a membership opens the land, too, but its bosses would be far too strong
    if (!hasLevel || !checkEnterBossMapLevel(land)) continue;
    if (const auto boss = getMonster(valueAt(row.monster_id, 0))) level = std::max(level, boss->level);
  }
  return level;
}
constexpr i64 fieldBosses = 1, overlordsOfGear = 2;  // types in TuijianbossData

i64 Me::getLevelWithinReach(const Ask::getLevelWithinReach& q) {
  constexpr i64 fieldPage = 1, overlordPage = 2, overlordLists = 3;  // overlordLists: how many of that page's tabs list overlords
  if (q.page == fieldPage && q.tab == 1) return levelWithinReach(fieldBosses);
  if (q.page == overlordPage && q.tab >= 1 && q.tab <= overlordLists) return levelWithinReach(overlordsOfGear + q.tab - 1);
  return 0;
}
std::string Me::getWayToBosses(const Ask::getWayToBosses& q) {
  const bool hasElites = std::ranges::count(BossSystemConst::ELITE_BOSS_INFO(), q.look, &BossSystemConst::EliteBoss::look);
  if (hasElites) return TransportUtil::wayTo(SYS_JIZHANBOSS, 1, 2, q.look);
  return TransportUtil::wayTo(SYS_JIZHANBOSS, 1, 1, levelWithinReach(fieldBosses));  // links name field bosses by their level
}

// --- from boss to boss

/// The next boss of the player's tour over the map, not the nearest one. The tour follows the table, and begins anew after the last boss.
std::optional<BossPlace> Me::findNeerByRoleBoss(std::span<const i64> bosses) {
  const i64 map = the<MainPlayData>().mapId;
  const auto points = table<BossPosition>().group(map);
  if (points.empty()) return {};
  if (wish.touredMap != map) wish.visited.clear();
  wish.touredMap = map;
  const auto isVisited = [this](i64 boss) { return wish.visited.contains(boss); };
  if (std::ranges::all_of(bosses, isVisited))  // the next round begins
    for (i64 boss : bosses) wish.visited.erase(boss);
  for (auto& point : points) {
    const i64 boss = point.monsterId;
    if (std::ranges::find(bosses, boss) != bosses.end() && !isVisited(boss))
      return BossPlace{.monster_id = boss, .map_id = map, .x = point.x, .y = point.y, .index = &point - points.data() + 1};
  }
  return BossPlace{.map_id = map};  // none of the bosses that are still to be visited lives here
}
/// Marks the boss as visited.
void Me::setHaveReachIndex(i64 boss) {
  if (wish.touredMap == the<MainPlayData>().mapId) wish.visited.insert(boss);
}
void Me::onMap(const Event::MapChange& e) {
  if (wish.touredMap != e.mapId) wish.touredMap = 0;
  closeResultSoon();
  clearMirroMonsterTime();  // the states of bosses on a copy end when the player leaves it
  // The way to a boss may lead over this map: then the player waits once more, and walks on.
  if (wish.untilSetOut) wish.untilSetOut = after(timeToSetOut, wish.setOut);
  if (BossSystemConst::isPublicTemple(e.mapId))
    the<ViewManager>().open("mainSDPublicBossPanel");
  else
    the<ViewManager>().close("mainSDPublicBossPanel");
  const auto isStillWanted = [this](i64 boss) { return getWantedState(boss) == BOX_LOCKED; };  // the fall of the boss unlocks its box
  if (std::ranges::any_of(getBossByMapId(e.mapId), isStillWanted)) openWantedTaskPreview(e.mapId);
}
/// Sends the player to a boss after a delay. If the player changes maps meanwhile, onMap() begins another delay.
void Me::delayToFindBoss(i64 mapId, i64 x, i64 y, std::function<void()> afterWalk, double delay) {
  wish.setOut = [this, mapId, x, y, afterWalk] {
    constexpr double untilNextTry = 1;
    const bool isMapLoading = !the<SceneController>().getMainPlayerVo();
    if (isMapLoading) return delayToFindBoss(mapId, x, y, afterWalk, untilNextTry);
    const bool isOnCrossServer = the<GameData>().isKuaFu();
    const bool wasNotLetIn = isAcrossServers(mapId) && !isOnCrossServer && the<MainPlayData>().mapId != mapId;
    if (wasNotLetIn) return;                                // the player stays where they are
    const auto onEnd = [afterWalk](bool) { afterWalk(); };  // even if the way to the boss is blocked
    the<SceneController>().orderTo(mapId, {x, y}, onEnd);
  };
  wish.untilSetOut = after(delay, wish.setOut);
}

// --- reviving

namespace {
/// The boss's name, as the question whether to revive it shows it. The long names of the great bosses have a line of their own.
std::string nameInQuestion(i64 boss) {
  const auto monster = getMonster(boss);
  if (!monster) return "";
  if (monster->boss_type != HLBOSS) return std::string(monster->name);
  return text("<br/><font color=#ff0000>%s%s%s</font>", BossSystemConst::PrefixName(HLBOSS), monster->name,
              BossSystemConst::LastName(HLBOSS));
}
}  // namespace

/// The map's first boss, which dealTheBossReborn() revives if no boss is given; 0 if the map has none.
i64 Me::getRebornMonsterType(i64 mapId) const {
  const List bosses = getBossByMapId(mapId);
  return bosses.empty() ? 0 : bosses.front();
}
i64 Me::getRebornCostTZL(i64 mapId) const {
  const i64 boss = getRebornMonsterType(mapId);
  const auto monster = boss ? getMonster(boss) : nullptr;
  return monster ? monster->spend_km_num : 0;
}
bool Me::isNeedShowTheLightCircle() const { return bool(canReviveBoss()); }
/// Asks whether to revive the fallen boss that the button on the main screen offers.
void Me::dealTheBossReborn1() {
  constexpr i64 thisMap = 0;
  if (wish.toRevive) dealTheBossReborn(thisMap, wish.toRevive);
}
/// Asks whether to revive a boss. mapId 0 is the player's map, and monsterType 0 the first boss of the map.
void Me::dealTheBossReborn(i64 mapId, i64 monsterType) {
  if (const Can can = mayReviveBosses(); !can) return refuse(can);
  const i64 map = mapId ? mapId : the<MainPlayData>().mapId;
  const i64 boss = monsterType ? monsterType : getRebornMonsterType(map);
  if (!boss) return;
  const auto revive = [map, boss] {
    if (const Can can = canReviveBoss(); !can) return refuse(can);
    send<c2s::reborn_monster>(map, boss);
  };
  const std::string name = text("<font color='#00ff00'>%s</font>", nameInQuestion(boss));
  const bool lacksTokens = getTzlData().current < getRebornCostTZL(map);
  const std::string question = lacksTokens ? text("挑战令不足,是否仍要复活%s", name) : text("是否确定复活%s", name);
  const i64 left = getRevives().left();
  const std::string count = text("今日剩余复活：<font color='%s'>%s次</font>", left ? "#00ff00" : "#ff0505", left);
  the<TipController>().showConfirm({.text = text("<font align=center>%s<br/><br/><br/>%s</font>", question, count),
                                    .onFirst = revive,
                                    .firstText = "确定",
                                    .secondText = "取消"});
}
