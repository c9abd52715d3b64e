#pragma once
#include "platform/draw/paintings.h"
#include "qngame/shared/character/Figures.h"

struct Steed;
/// What is known of somebody on the map: a person's job and clothes, or a being's painting and colour.
struct BodyLook {
  i64 look = 0;
  i64 job = 0, sex = 1, level = 0, weapon = 0;  // levels of what they wear and carry; 0: nothing special
  const Painting* being = nullptr;              // as windows show it; none: a person
  Colour wings{255, 255, 255, 0};               // unseen: none
  Colour colour{255, 255, 255, 0};
  i64 mount = 0;  // its look; 0: on foot
};
constexpr float personSide = 92, seatHeight = 14;  // of the square that a person stands in on the map; so much higher a rider sits
constexpr float footLine = 0.93f;                  // so far down its square everybody stands
std::string_view dyeOf(i64 level);                 // which colour clothes of a level have in paintings
const Steed& steedOf(i64 look);                    // the beast that a rider sits on
/// Draws it moving into a square that begins here, by sheets and paintings of user/art; false while there are none.
bool drawBody(Brush& brush, const BodyLook& body, float side, const ModelHow& how);
