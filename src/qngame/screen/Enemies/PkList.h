#pragma once
#include "qngame/dungeons/BossSystem/BossMaps.h"

/// What the list of enemies shows, worked out without it.

std::vector<List> getPkBossGroups(i64 map);  // by kind and level, in the order of the map's groups

struct PkBoss {
  List bossList;  // monsters
  std::string desc;
  std::string_view color;
  bool isKill = false;  // none of them is alive
  bool isMT = false;    // the main task asks for them
  bool isBZ = false;    // of the first kind
  bool isTj = false;    // wanted, and never killed by the player
  bool isWZZL = false;  // a goal of the lord road
  i64 index = 0;        // before they are sorted, from 1
  bool isSame(const PkBoss& o) const { return bossList == o.bossList && desc == o.desc; }
};
std::vector<PkBoss> getPkBosses();               // of the player's map
void sortPkBosses(std::vector<PkBoss>& bosses);  // what matters most first

/// Who was chosen stays at the place that is remembered for him, from 1, while others come and go.
List orderPkActors(const List& actors, const std::map<i64, i64>& remembered);
