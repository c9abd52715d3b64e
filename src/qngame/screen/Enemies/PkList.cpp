#include "qngame/screen/Enemies/PkList.h"

#include "base/color.h"
#include "qngame/dungeons/BossReward/messages.h"
#include "qngame/dungeons/BossSystem/BossSystemController.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/Scene/orders.h"
#include "qngame/world/Task/taskController.h"

std::vector<List> getPkBossGroups(i64 map) {
  const auto row = getMapDataByMapId(map);
  if (!row) return {};
  std::vector<std::pair<std::pair<i64, i64>, List>> groups;
  for (auto& group : getBossGroupDataById(row->suoyin_id))
    for (const i64 boss : group.monster_id) {
      const auto monster = getMonster(boss);
      if (!monster) continue;
      const std::pair kind{monster->boss_type, monster->level};
      auto known = std::ranges::find(groups, kind, &decltype(groups)::value_type::first);
      if (known == groups.end()) known = groups.insert(known, {kind, {}});
      known->second.push_back(boss);
    }
  std::vector<List> lists;
  for (auto& [kind, bosses] : groups) lists.push_back(std::move(bosses));
  return lists;
}

/// Whether players fight each other for this boss. Its row is red then.
static bool isContested(const MonsterTypeData& monster) {
  constexpr i64 ruins = 720, ruinsAbroad = 2070, strongest = 5000;
  const i64 map = the<MainPlayData>().mapId;
  if (monster.boss_type == 1 || monster.boss_type == GBBOSS) return true;
  return monster.boss_type == SGBOSS && ((map != ruins && map != ruinsAbroad) || monster.level >= strongest);
}
constexpr i64 mainTask = 103300;  // the only main task with a row in the list, as other players hunt on its map, too
static bool getIsNeedShowPKListMainTask() {
  constexpr i64 normalMap = 104;
  const auto& tasks = the<taskController>();
  return tasks.getMainTaskId() == mainTask && !tasks.getTaskIsFinish(mainTask) && the<MainPlayData>().mapId == normalMap;
}
static PkBoss mainTaskRow() {
  const auto wanted = getTaskReqData(mainTask);
  return {.bossList = {wanted.id}, .desc = std::string(wanted.des), .color = Color::NEW_ITEM_COLOR::ORANGE, .isMT = true};
}
std::vector<PkBoss> getPkBosses() {
  std::vector<PkBoss> rows;
  if (getIsNeedShowPKListMainTask()) rows.push_back(mainTaskRow());
  for (auto& bosses : getPkBossGroups(the<MainPlayData>().mapId)) {
    const auto& monster = *getMonster(bosses[0]);
    const bool isAlive = the<BossSystemController>().getRefashBossNum(bosses) > 0;
    const bool isWanted = monster.first_kill == 1 && !ask(Ask::getBossProgress{monster.look});
    rows.push_back({.bossList = bosses,
                    .desc = text("%s%s%s[%s级]", monster.prefix, monster.name, BossSystemConst::LastName(monster.boss_type), monster.level),
                    .color = !isAlive               ? "#969696"
                             : isContested(monster) ? "#ff0000"
                                                    : Color::NEW_ITEM_COLOR::ORANGE,
                    .isKill = !isAlive,
                    .isBZ = monster.boss_type == 1,
                    .isTj = isWanted && ask(Ask::getFreeVipBossBlastCount{}) > 0,
                    .isWZZL = ask(Ask::checkIsTargetMonster{bosses[0]})});
  }
  for (size_t i = 0; i < rows.size(); ++i) rows[i].index = i64(i + 1);
  return rows;
}
static int rankOf(const PkBoss& row) {
  if (row.isWZZL) return 6;
  if (row.isBZ && !row.isKill) return 5;
  if (row.isMT) return 4;
  if (row.isTj) return 1;
  return row.isKill ? -1 : 0;
}
void sortPkBosses(std::vector<PkBoss>& rows) {
  std::ranges::stable_sort(rows, {}, [](auto& row) {
    const auto monster = getMonster(row.bossList[0]);
    return std::pair(-rankOf(row), monster ? monster->level : 0);
  });
}

List orderPkActors(const List& actors, const std::map<i64, i64>& remembered) {
  List rows;
  for (const i64 actor : actors) {
    const auto place = remembered.find(actor);
    if (place != remembered.end() && std::ssize(rows) >= place->second)
      rows.insert(rows.begin() + place->second - 1, actor);
    else
      rows.push_back(actor);
  }
  return rows;
}
