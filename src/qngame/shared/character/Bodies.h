#pragma once
#include "platform/draw/paintings.h"
#include "qngame/shared/character/Figures.h"

struct BeastLook;
/// How somebody on the map looks: a person's job and clothes, or a being's painting and colour.
struct BodyLook {
  i64 look = 0;
  i64 job = 0, sex = 1, level = 0, weapon = 0;  // level, weapon: levels of clothes and weapon; 0: nothing special
  const Painting* painting = nullptr;           // for a monster or another being; null: a person
  Colour wings{255, 255, 255, 0};               // transparent: there are none
  Colour colour{255, 255, 255, 0};
  i64 mount = 0;  // the look of the mount; 0: on foot
  bool isBeing() const { return painting != nullptr; }
};
constexpr float personSide = 92;     // the side of a person's square on the map
constexpr float seatHeight = 14;     // how much higher a rider sits
constexpr float footLine = 0.93f;    // how far down in a person's square the feet are, as a share of its side
std::string_view dyeOf(i64 level);   // the colour that paintings have for clothes of that level, such as "+gold"
const BeastLook& steedOf(i64 look);  // the beast that a rider sits on
/// Draws somebody in motion into a square at the brush's origin, from the sprite sheets and paintings of user/art. Returns false while
/// these are missing.
bool drawBody(Brush& brush, const BodyLook& body, float side, const ModelHow& how);
