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

// --- from boss to boss

/// The next boss of the player's tour, in the order of the table: it need not be the nearest one.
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
  clearMirroMonsterTime();                                      // the states of bosses on a copy end when the player leaves it
  if (wish.move) wish.move = after(timeToSetOut, wish.setOut);  // the player was led here on the way to a boss
  if (BossSystemConst::hasPublicBoss(e.mapId))
    the<ViewManager>().open("mainSDPublicBossPanel");
  else
    the<ViewManager>().close("mainSDPublicBossPanel");
  if (std::ranges::any_of(getBossByMapId(e.mapId), [this](i64 boss) { return getWantedState(boss) == BOX_LOCKED; }))
    openWantedTaskPreview(e.mapId);
}
void Me::delayToFindBoss(i64 mapId, i64 x, i64 y, std::function<void()> arrived, double delay) {
  wish.setOut = [this, mapId, x, y, arrived] {
    if (!the<SceneController>().getMainPlayerVo()) return delayToFindBoss(mapId, x, y, arrived, 1);  // the map isn't loaded yet
    // Players stay where they are if the cross server hasn't let them in.
    const bool isInReach = the<MainPlayData>().mapId == mapId || !isAcrossServers(mapId) || the<GameData>().isKuaFu();
    if (isInReach) the<SceneController>().orderTo(mapId, {x, y}, [arrived](bool) { arrived(); });
  };
  wish.move = after(delay, wish.setOut);
}

// --- reviving

namespace {
std::string nameOf(i64 boss) {
  const auto monster = getMonster(boss);
  if (!monster) return "";
  if (monster->boss_type != HLBOSS) return std::string(monster->name);
  return text("<br/><font color=#ff0000>%s%s%s</font>", BossSystemConst::PrefixName(HLBOSS), monster->name,
              BossSystemConst::LastName(HLBOSS));
}
}  // namespace

i64 Me::getRebornMonsterType(i64 mapId) const {
  const List bosses = getBossByMapId(mapId);
  return bosses.empty() ? 0 : bosses[0];
}
i64 Me::getRebornCostTZL(i64 mapId) const {
  const i64 boss = getRebornMonsterType(mapId);
  const auto monster = boss ? getMonster(boss) : nullptr;
  return monster ? monster->spend_km_num : 0;
}
bool Me::isNeedShowTheLightCircle() const { return ask(Ask::isHaveActSCZLTeQuan{BOSS_REVIVER}) && getRevives().left(); }
/// Asks whether to revive the boss of setSpecialReborn().
void Me::dealTheBossReborn1() {
  constexpr i64 thisMap = 0;
  if (wish.toRevive) dealTheBossReborn(thisMap, wish.toRevive);
}
/// Asks whether to revive this boss. Without a number, takes the player's map and its first boss.
void Me::dealTheBossReborn(i64 mapId, i64 monsterType) {
  if (!ask(Ask::isHaveActSCZLTeQuan{BOSS_REVIVER})) return the<TipController>().showTip("赞助98元开启复活BOSS功能");
  const i64 map = mapId ? mapId : the<MainPlayData>().mapId, boss = monsterType ? monsterType : getRebornMonsterType(map);
  if (!boss) return;
  const std::string name = text("<font color='#00ff00'>%s</font>", nameOf(boss));
  const std::string question =
      getTzlData().current < getRebornCostTZL(map) ? text("挑战令不足,是否仍要复活%s", name) : text("是否确定复活%s", name);
  const i64 left = getRevives().left();
  const std::string count = text("今日剩余复活：<font color='%s'>%s次</font>", left ? "#00ff00" : "#ff0505", left);
  the<TipController>().showConfirm({.text = text("<font align=center>%s<br/><br/><br/>%s</font>", question, count),
                                    .onFirst =
                                        [map, boss] {
                                          if (!getRevives().left()) return the<TipController>().showTip("今日已无复活BOSS次数");
                                          send<c2s::reborn_monster>(map, boss);
                                        },
                                    .firstText = "确定",
                                    .secondText = "取消"});
}
