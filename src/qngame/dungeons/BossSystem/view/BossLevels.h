#pragma once
#include "qngame/dungeons/BossSystem/view/BossBase.h"

/// A row of a list of bosses: all bosses of a map that are alike, and how many of them are alive.
struct AlikeBosses {
  List bosses;
  const MonsterTypeData* first = nullptr;
  i64 alive = 0;
  bool isSame(const AlikeBosses& o) const { return first == o.first; }
};
/// Groups the bosses: groups with a living boss come first, then they are sorted by level. With `byKind`, bosses of the same level but of
/// different kinds form separate groups.
std::vector<AlikeBosses> getBossLevels(const List& bosses, bool byKind = false);
