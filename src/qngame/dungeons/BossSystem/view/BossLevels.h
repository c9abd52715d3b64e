#pragma once
#include "qngame/dungeons/BossSystem/view/BossBase.h"

/// Bosses of a map that are alike, as lists show them: one line for all, with how many are alive.
struct AlikeBosses {
  List bosses;
  const MonsterTypeData* first = nullptr;
  i64 alive = 0;
  bool isSame(const AlikeBosses& o) const { return first == o.first; }
};
/// Groups with a living boss come first, then they go by level. With `byKind`, bosses of one level but different kinds are separate groups.
std::vector<AlikeBosses> getBossLevels(const List& bosses, bool byKind = false);
