#pragma once
#include "qngame/shared/growth/Step.h"

/// Zodiac pieces of the higher levels, which are made anew. A level opens once all twelve pieces of the level below are worn.
struct ZodiacLevels {
  static constexpr i64 first = 6;
  struct Piece : Step {
    i64 item_type = 0;
    bool isBetter = false;  // than what is worn
    bool isCalling() const { return isBetter && isReady(); }
    bool operator==(const Piece&) const = default;
  };
  struct Level {
    i64 level = 0;
    i64 below = 0;  // pieces of the level below that are worn
    std::vector<Piece> pieces{};
    bool isOpen() const { return below >= std::ssize(pieces); }
    bool isCalling() const { return std::ranges::any_of(pieces, &Piece::isCalling); }
    bool isSame(const Level& o) const { return level == o.level; }
    bool operator==(const Level&) const = default;
  };
  std::vector<Level> levels;  // the open ones and the next

  explicit ZodiacLevels(const Grower& who);
  bool isRed() const {
    return std::ranges::any_of(levels, [](auto& level) { return level.isOpen() && level.isCalling(); });
  }
  bool operator==(const ZodiacLevels&) const = default;
};
