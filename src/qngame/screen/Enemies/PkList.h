#pragma once
#include "qngame/dungeons/BossSystem/BossMaps.h"

/// The rows that the list of enemies shows.

std::vector<List> getPkBossGroups(i64 map);  // the map's bosses, grouped by kind and level, in the order of the map's groups

struct PkBoss {
  List bossList;  // the ids of these monsters
  std::string desc;
  std::string_view color;
  bool isKill = false;  // whether all of them are dead
  bool isMT = false;    // whether the main task asks for them
  bool isBZ = false;    // whether they are overlords of equipment, 装备霸主
  bool isTj = false;    // whether they are wanted, and the player's first kill of one still drops more (BossWanted.h)
  bool isWZZL = false;  // whether they count for the lord road, a chain of tasks
  i64 index = 0;        // the group's place before sorting, from 1
  bool isSame(const PkBoss& o) const { return bossList == o.bossList && desc == o.desc; }
};
std::vector<PkBoss> getPkBosses();               // the bosses of the player's map
void sortPkBosses(std::vector<PkBoss>& bosses);  // puts the most important ones first

/// Sorts the people of the list. Those whom the player has chosen keep their remembered places, counted from 1, while others come and go.
List orderPkActors(const List& actors, const std::map<i64, i64>& remembered);
