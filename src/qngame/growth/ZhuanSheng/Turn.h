#pragma once
#include "core/net/message.h"
#include "qngame/shared/growth/Step.h"

namespace c2s {
struct up_metem_level {
  bool hero;
};
}  // namespace c2s

/// A turn of reincarnation is the game's second kind of level. Each turn needs an ordinary level and combat power, and has a price. The
/// turns are the rows of MetempsychosisData: a new row at its end is a further turn, without any change to the code.
struct Turn {
  struct Kind : GrowthKind {
    std::string_view name;
  };
  static constexpr Kind kinds[] = {{{"RoleMetemView", 101013000}, "角色"}, {{"HeroMetemView", 100183000, true}, "英雄"}};
  std::vector<Step> steps;  // always one
  Turn(const Grower& who, const Kind& kind);
  bool operator==(const Turn&) const = default;
};
constexpr i64 lightOfNewTurn = 79865;
/// Besides its price, a turn needs a level and combat power. Returns the demand for the level if it isn't met, otherwise that for the
/// power.
inline const Demand& hurdleOf(const Step& turn) { return turn.levelAsked().met() ? turn.powerAsked() : turn.levelAsked(); }
inline bool isDue(const Step& turn) { return !turn.top && hurdleOf(turn).met(); }
std::string openedByTurns(i64 next, bool hero);  // what the next turn opens, or the first later one that opens anything
