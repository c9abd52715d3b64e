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
/// A part of a row in which a picture shows anything. Transparent pixels are never read, and opaque streaks are just copied.
struct Streak {
  int row, from, to;
  bool opaque;
};
std::vector<Streak> findStreaks(const SDL_Surface& picture);
void fill(SDL_Surface& on, const SDL_Rect& clip, Rect at, Colour colour);
/// Draws a picture, stretched to its place. `covers` says that it has no transparent pixel. For any other one, `streaks` can name the parts
/// that show something.
void draw(SDL_Surface& on, const SDL_Rect& clip, const SDL_Surface& picture, Rect at, const PictureLook& look, bool covers,
          std::span<const Streak> streaks = {});
/// Draws a map's painting at its place. Beyond its edges, its mirror image follows.
void drawLand(SDL_Surface& on, const SDL_Surface& picture, Rect at);
}  // namespace pixels
