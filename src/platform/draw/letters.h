#pragma once
#include "base/color.h"

enum class Face : std::uint8_t {
  Plain,  // with a soft shadow
  Art     // titles and large numbers: bold, from light to dark, with a dark edge
};
/// How letters are drawn.
struct LetterLook {
  int size = 20;
  Colour colour{};
  Face face = Face::Plain;
  Colour edge = {0, 0, 0, 0};  // an outline, where it is not transparent
  int edgeWidth = 2;           // in pixels
  bool operator==(const LetterLook&) const = default;
  int margin() const { return face == Face::Art || edge.a ? edgeWidth : 0; }  // pixels that the picture has around the letters
};
