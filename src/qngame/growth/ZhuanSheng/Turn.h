#pragma once
#include "core/net/message.h"
#include "qngame/shared/growth/Step.h"

namespace c2s {
struct up_metem_level {
  bool hero;
};
}  // namespace c2s

/// Reincarnation: one turn after the other, each from a higher level on.
struct Turn {
  struct Kind : GrowthKind {
    std::string_view name;
  };
  static constexpr Kind kinds[] = {{{"RoleMetemView", 101013000}, "角色"}, {{"HeroMetemView", 100183000, true}, "英雄"}};
  std::vector<Step> steps;  // always one
  Turn(const Grower& who, const Kind& kind);
  bool operator==(const Turn&) const = default;
};
/// What keeps a character from that turn, beside its price: the level, or if that suffices the combat power. If nothing does, the demand is
/// met.
inline const Demand& hurdleOf(const Step& turn) { return turn.levelAsked().met() ? turn.powerAsked() : turn.levelAsked(); }
inline bool isDue(const Step& turn) { return !turn.top && hurdleOf(turn).met(); }
std::string openedByTurns(i64 next, bool hero);  // systems, maps and equipment of the next turn, or of the first later one that opens any
