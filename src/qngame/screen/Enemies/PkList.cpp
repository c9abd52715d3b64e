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
  std::vector<List> groups;
  for (auto& listed : getBossGroupDataById(row->suoyin_id))
    for (const i64 boss : listed.monster_id) {
      const auto monster = getMonster(boss);
      if (!monster) continue;
      const auto group = std::ranges::find_if(groups, [&](const List& bosses) {
        const auto first = getMonster(bosses[0]);
        return first->boss_type == monster->boss_type && first->level == monster->level;
      });
      if (group == groups.end())
        groups.push_back({boss});
      else
        group->push_back(boss);
    }
  return groups;
}

constexpr i64 overlordOfEquipment = 1;  // the boss_type of 装备霸主
/// Whether players fight each other for this boss. Its row is red then.
static bool isContested(const MonsterTypeData& monster) {
  constexpr i64 ruins = 720, ruinsAbroad = 2070;  // maps; abroad: on the cross server
  constexpr i64 strongest = 5000;                 // from this level on, bosses of the ruins are contested, too
  if (monster.boss_type == overlordOfEquipment || monster.boss_type == GBBOSS) return true;
  const i64 map = the<MainPlayData>().mapId;
  const bool isInRuins = map == ruins || map == ruinsAbroad;
  return monster.boss_type == SGBOSS && (!isInRuins || monster.level >= strongest);
}
constexpr i64 mainTask = 103300;  // the only main task with a row of its own in the list
static bool getIsNeedShowPKListMainTask() {
  constexpr i64 mapOfTheTask = 104;
  const auto& tasks = the<taskController>();
  return tasks.getMainTaskId() == mainTask && !tasks.getTaskIsFinish(mainTask) && the<MainPlayData>().mapId == mapOfTheTask;
}
static PkBoss mainTaskRow() {
  const auto wanted = getTaskReqData(mainTask);
  return {.bossList = {wanted.id}, .desc = std::string(wanted.des), .color = Color::NEW_ITEM_COLOR::ORANGE, .isMT = true};
}
static std::string_view colourOf(const MonsterTypeData& monster, bool isAlive) {
  if (!isAlive) return "#969696";
  return isContested(monster) ? "#ff0000" : Color::NEW_ITEM_COLOR::ORANGE;
}
std::vector<PkBoss> getPkBosses() {
  std::vector<PkBoss> rows;
  if (getIsNeedShowPKListMainTask()) rows.push_back(mainTaskRow());
  for (auto& bosses : getPkBossGroups(the<MainPlayData>().mapId)) {
    const auto& monster = *getMonster(bosses[0]);
    const bool isAlive = the<BossSystemController>().getRefashBossNum(bosses) > 0;
    const bool isWanted = monster.first_kill == 1 && !ask(Ask::getBossProgress{monster.look});
    // The free membership gives a number of first kills that drop more.
    const bool dropsMore = isWanted && ask(Ask::getFreeVipBossBlastCount{}) > 0;
    rows.push_back({.bossList = bosses,
                    .desc = text("%s%s%s[%s级]", monster.prefix, monster.name, BossSystemConst::LastName(monster.boss_type), monster.level),
                    .color = colourOf(monster, isAlive),
                    .isKill = !isAlive,
                    .isBZ = monster.boss_type == overlordOfEquipment,
                    .isTj = dropsMore,
                    .isWZZL = ask(Ask::checkIsTargetMonster{bosses[0]})});  // whether the lord road asks for them
  }
  for (size_t i = 0; i < rows.size(); ++i) rows[i].index = i64(i + 1);
  return rows;
}
/// How important a row is: the most important one comes first.
static int rankOf(const PkBoss& row) {
  if (row.isWZZL) return 6;               // the lord road asks for them
  if (row.isBZ && !row.isKill) return 5;  // overlords of equipment
  if (row.isMT) return 4;                 // the main task asks for them
  if (row.isTj) return 1;                 // they are wanted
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
    const i64 last = std::ssize(rows) + 1;  // places are counted from 1
    const auto own = remembered.find(actor);
    const i64 place = own == remembered.end() ? last : std::min(own->second, last);
    rows.insert(rows.begin() + (place - 1), actor);
  }
  return rows;
}
