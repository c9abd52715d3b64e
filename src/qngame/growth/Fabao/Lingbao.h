#pragma once
#include "core/net/message.h"
#include "qngame/shared/growth/Step.h"

constexpr ModuleType MODULE_TYPE_LINGBAO{250};
/// Keys of MODULE_TYPE_LINGBAO. Under its number, 1 to 8, each artifact has its level plus 1; 0: it isn't awake yet.
enum LingbaoKey : int {
  LINGBAO_DHARMA = 9,  // the level of the dharma
  LINGBAO_FOUND,       // the date of the last day on which a boss has left an artifact
};

namespace c2s {
struct up_lingbao {
  i64 place;
};
}  // namespace c2s

/// Eight artifacts, each of which is woken by an item of its name and then raised, and the dharma, on which their higher levels depend.
struct Lingbao {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"LingbaoView", 100051630}}};
  static constexpr i64 artifacts = 8, arenaPoints = 19;
  struct Treasure : Step {
    std::string_view name;
    i64 look = 0;          // an effect
    bool isAwake = false;  // the dharma is awake from its first level on
    bool operator==(const Treasure&) const = default;
  };
  std::vector<Treasure> steps;  // the place of an artifact is its number; LINGBAO_DHARMA is that of the dharma

  explicit Lingbao(const Grower& who, const Kind& kind = kinds[0]);
  bool operator==(const Lingbao&) const = default;
};
/// The item that wakes the first artifact that isn't awake and for which the player has no item yet; 0: there is none.
i64 nextArtifactFor(const PlayerFacts& who);
