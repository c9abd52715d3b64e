#pragma once
#include <span>
#include <vector>

#include "base/color.h"
#include "platform/draw/rect.h"

struct SDL_Rect;
struct SDL_Surface;

/// How a picture is put on the screen.
struct PictureLook {
  Colour tint{};
  float rotation = 0;  // in degrees, clockwise
  bool flipped = false, glowing = false;
};

/// Drawing on a picture in memory, for machines without a graphics card.
namespace pixels {
/// A part of a row where a picture shows anything: what it doesn't show is never read, and what is opaque is only copied.
struct Streak {
  int row, from, to;
  bool opaque;
};
std::vector<Streak> findStreaks(const SDL_Surface& picture);
void fill(SDL_Surface& on, const SDL_Rect& clip, Rect at, Colour colour);
/// Stretched to its place. What has no transparent pixel covers what was there; of all else the streaks may be known.
void draw(SDL_Surface& on, const SDL_Rect& clip, const SDL_Surface& picture, Rect at, const PictureLook& look, bool covers,
          std::span<const Streak> streaks = {});
/// Beyond its edges a land goes on as in a mirror.
void drawLand(SDL_Surface& on, const SDL_Surface& picture, Rect at);
}  // namespace pixels
