#pragma once
#include "qngame/dungeons/BossSystem/BossMaps.h"

/// What the list of enemies shows.

std::vector<List> getPkBossGroups(i64 map);  // the map's bosses by kind and level, in the order of its groups

struct PkBoss {
  List bossList;  // monsters
  std::string desc;
  std::string_view color;
  bool isKill = false;  // none of them is alive
  bool isMT = false;    // the main task asks for them
  bool isBZ = false;    // overlords of equipment, 装备霸主
  bool isTj = false;    // wanted, and never killed by the player
  bool isWZZL = false;  // a goal of the lord road
  i64 index = 0;        // its place before sorting, from 1
  bool isSame(const PkBoss& o) const { return bossList == o.bossList && desc == o.desc; }
};
std::vector<PkBoss> getPkBosses();               // of the player's map
void sortPkBosses(std::vector<PkBoss>& bosses);  // what matters most first

/// Sorts the people of the list: those who were chosen keep the places that are remembered for them, from 1, while others come and go.
List orderPkActors(const List& actors, const std::map<i64, i64>& remembered);
