#pragma once
#include "qngame/shared/growth/Step.h"

/// Zodiac pieces from level 6 on, which can be made anew instead of raising the worn ones. A level opens once twelve worn pieces
/// have at least the level below. A level whose first piece has no recipe stays closed.
struct ZodiacLevels {
  static constexpr i64 first = 6;
  struct Piece : Step {
    i64 item_type = 0;
    bool isBetter = false;  // whether it is better than the worn piece
    bool isSame(const Piece& o) const { return item_type == o.item_type; }
    bool operator==(const Piece&) const = default;
  };
  struct Level {
    i64 level = 0;
    i64 wornBelow = 0;  // how many worn pieces have at least the level below
    std::vector<Piece> pieces{};
    bool isOpen() const { return wornBelow >= std::ssize(pieces) && !pieces.front().top; }
    bool invites() const { return std::ranges::any_of(pieces, &Piece::invites); }  // whether a better piece can be made
    bool isSame(const Level& o) const { return level == o.level; }
    bool operator==(const Level&) const = default;
  };
  std::vector<Level> levels;  // all open levels, and the next one

  explicit ZodiacLevels(const Grower& who);
  bool isRed() const {  // whether the badge is lit
    return std::ranges::any_of(levels, [](auto& level) { return level.isOpen() && level.invites(); });
  }
  bool operator==(const ZodiacLevels&) const = default;
};
