#include "qngame/shared/character/Attempts.h"

#include <cmath>

namespace {
using Place = Brush::Place;
struct Throw {
  float across, up;  // the speeds at which the spark or splinter flies to the right and upwards, in sides of the effect per second
};
Place flownTo(const Throw& how, float age, float side) {
  constexpr float weight = 2.6f;
  return {side * (0.5f + how.across * age), side * (0.5f - how.up * age + weight * age * age)};
}
void put(Brush& brush, Skin::Sign sign, Colour colour, Place middle, float size, const PictureLook& look = {}) {
  brush.sign(sign, colour, {middle.x - size / 2, middle.y - size / 2, size, size}, look);
}
/// A short white flash, and sparks that fly off and fall.
void drawBlow(Brush& brush, float age, float side) {
  constexpr Throw sparks[] = {{-1.7f, .5f}, {-1.3f, 1.3f}, {-.7f, 1.7f}, {-.2f, 1.3f}, {.4f, 1.8f}, {.9f, 1.2f}, {1.4f, 1.5f}, {1.8f, .4f}};
  constexpr float flashes = 0.2f, lasts = 0.5f;
  if (age < flashes) {
    Brush flash = brush.faded(1 - age / flashes);
    for (const float size : {1.2f, 0.7f})
      flash.pool(rgb(0xffffff), {side * (1 - size) / 2, side * (1 - size) / 2, side * size, side * size});
  }
  if (age > lasts) return;
  for (auto& spark : sparks)
    for (const float behind : {0.04f, 0.02f, 0.f})  // seconds; each spark is also drawn where it was a moment ago, as its tail
      put(brush, Skin::Sign::Disc, rgb(0xffe8c8).with((1 - age / lasts) * (1 - 15 * behind)),
          flownTo(spark, std::max(0.f, age - behind), side), 8, {.glowing = true});
}
/// Grey splinters, and the word that sinks with them.
void drawFailure(Brush& brush, float age, float side) {
  constexpr Throw splinters[] = {{-.9f, .5f}, {-.6f, .9f}, {-.25f, .7f}, {.2f, .8f}, {.6f, 1.f}, {.9f, .4f}};
  constexpr float lasts = float(Widget::Playing::burst);
  constexpr float stays = 0.5f;
  constexpr float size = 18;
  Brush fading = brush.faded(std::min(1.f, (lasts - age) / (lasts - stays)));
  for (auto& splinter : splinters)
    put(fading, Skin::Sign::Gem, rgb(0x9a9aa2), flownTo(splinter, age, side), size, {.rotation = 500 * age * splinter.across});
  const float sunk = side * 0.5f * age * age;
  fading.write("失败", {.colour = rgb(0xb8b0b0), .size = 44, .align = Align::Center, .middle = true, .edge = rgb(0x101014)},
               {0, sunk, side, side});
}
}  // namespace

bool drawAttempt(Brush& brush, const Widget::Playing& effect, float side) {
  if (effect.id == hammerBlow)
    drawBlow(brush, float(effect.age), side);
  else if (effect.id == failedAttempt)
    drawFailure(brush, float(effect.age), side);
  else
    return false;
  return true;
}
