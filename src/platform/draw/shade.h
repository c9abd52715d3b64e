#pragma once
#include "base/color.h"

struct SDL_Surface;

/// How a widget, its children and a figure in the world can be toned: widget->shade = SHADER_EFFECT_TYPE_GRAY.
enum Shade : std::uint8_t {
  SHADER_EFFECT_TYPE_NONE = 0,
  SHADER_EFFECT_TYPE_HIGHLIGHT = 1,
  SHADER_EFFECT_TYPE_GRAY = 2,
  SHADER_EFFECT_TYPE_RED = 3,
  SHADER_EFFECT_TYPE_HIGHLIGHT_2 = 4,
  SHADER_TYPE_FROZEN,
  SHADER_TYPE_ICE,
  SHADER_TYPE_POISON,
  SHADER_TYPE_STONE,
  SHADER_TYPE_BANISH,
  SHADER_TYPE_NEGATIVE,
  SHADER_TYPE_BLACKWHITE,
  SHADER_TYPE_DARD,
  SHADER_TYPE_GRAY = SHADER_EFFECT_TYPE_GRAY,
  SHADER_TYPE_RED = SHADER_EFFECT_TYPE_RED,
  SHADER_TYPE_HIGHLIGHT = SHADER_EFFECT_TYPE_HIGHLIGHT,
};
Colour shaded(Colour colour, Shade shade);
void applyShade(SDL_Surface& picture, Shade shade);
