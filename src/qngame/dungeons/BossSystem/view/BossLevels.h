#pragma once
#include "qngame/dungeons/BossSystem/view/BossBase.h"

/// A row of a list of bosses: all bosses of a map that are alike, and how many of them are alive.
struct AlikeBosses {
  List bosses;
  const MonsterTypeData* first = nullptr;
  i64 alive = 0;
  bool isSame(const AlikeBosses& o) const { return first == o.first; }
};
/// Groups the bosses by level and, with `byKind`, also by kind. Groups with a living boss come first. Among these and among the others,
/// lower levels come first.
std::vector<AlikeBosses> groupAlike(const List& bosses, bool byKind = false);
