#pragma once
#include "qngame/dungeons/BossSystem/view/BossBase.h"

/// Bosses of a map that are alike, as lists show them: one line for all, with how many are alive.
struct AlikeBosses {
  List bosses;
  const MonsterTypeData* first = nullptr;
  i64 alive = 0;
  bool isSame(const AlikeBosses& o) const { return first == o.first; }
};
/// Those with somebody alive first, then by level. Bosses of one level are parted by their kind where `byKind` says so.
std::vector<AlikeBosses> getBossLevels(const List& bosses, bool byKind = false);
