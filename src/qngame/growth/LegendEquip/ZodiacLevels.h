#pragma once
#include "qngame/shared/growth/Step.h"

/// Zodiac pieces from level 6 on, each of which is made separately. A level opens once all twelve pieces of the level below are worn.
struct ZodiacLevels {
  static constexpr i64 first = 6;
  struct Piece : Step {
    i64 item_type = 0;
    bool isBetter = false;  // whether it is better than the worn piece
    bool isCalling() const { return isBetter && isReady(); }
    bool operator==(const Piece&) const = default;
  };
  struct Level {
    i64 level = 0;
    i64 below = 0;  // how many pieces of the level below are worn
    std::vector<Piece> pieces{};
    bool isOpen() const { return below >= std::ssize(pieces); }
    bool isCalling() const { return std::ranges::any_of(pieces, &Piece::isCalling); }
    bool isSame(const Level& o) const { return level == o.level; }
    bool operator==(const Level&) const = default;
  };
  std::vector<Level> levels;  // all open levels, and the next one

  explicit ZodiacLevels(const Grower& who);
  bool isRed() const {
    return std::ranges::any_of(levels, [](auto& level) { return level.isOpen() && level.isCalling(); });
  }
  bool operator==(const ZodiacLevels&) const = default;
};
