#pragma once
#include "core/ui/widget.h"

/// Stars in a row of a layout, which places them: "row stars 40,300 300x30 gap=4 center".
struct StarRow {
  i64 lit = 0, count = 10;
  std::string litPicture = "common_star.png", unlitPicture = "common_star_gray.png";  // %s: the star's number
  bool hidesUnlit = false;
  int litEffect = 0, unlitEffect = 0;  // loop on each of them
  int raisedEffect = 0;                // bursts on those that are lit since the last call
  float side = 0;                      // else as large as their picture
  i64 of = 0;                          // whose they are: another one's show without a burst
};
void updataXingXing(W row, const StarRow& stars);

/// A level that runs over several rows' worth of stars, each with its own picture; the first is that of no star at all.
StarRow starsOfTier(i64 level, i64 perTier, std::span<const std::string_view> pictures);
