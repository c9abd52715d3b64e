#pragma once
#include "core/ui/widget.h"

/// Stars in a row of a layout, which places them: "row stars 40,300 300x30 gap=4 center".
struct StarRow {
  i64 lit = 0, count = 10;
  /// The names of the pictures; %s in a name stands for the star's number. While a picture is missing, the client draws a star.
  std::string litPicture = "common_star.png", unlitPicture = "common_star_gray.png";
  bool hidesUnlit = false;
  int litEffect = 0, unlitEffect = 0;  // litEffect: loops on each lit star; unlitEffect: on each unlit one
  int raisedEffect = 0;                // bursts on the last lit star if the number of lit stars has changed since the last call
  float side = 0;                      // the width and height of a star; 0: as large as its picture
  float arc = 0;                       // in a holder instead of a row: by how much the middle star stands higher than the outer ones
  i64 of = 0;                          // what the stars belong to: if that has changed since the last call, none of them bursts
};
void updataXingXing(W row, const StarRow& stars);

struct StarLook {
  std::string_view picture;
  int effect = 0;  // 0: none
};
/// The stars of a level that goes on over several tiers of `perTier` stars. `looks` has the looks of lit stars in tier 1, 2 and so on, and
/// before these an empty star. Unlit stars look like the lit ones of the tier before.
StarRow starsOfTier(i64 level, i64 perTier, std::span<const StarLook> looks);
