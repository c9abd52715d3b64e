#pragma once
#include "base/color.h"

struct SDL_Surface;

/// What stands in for pictures that are not there: plates and signs, drawn at the size at which they are shown.
namespace Skin {
enum class Plate { Window, Panel, Inset, Button, ButtonOff, Tab, TabOn, Row, RowOn, Bar, Fill, Icon, Tip };
enum class Sign { Cross, Tick, Arrow, Star, Disc, Ring, Gem, Figure };

SDL_Surface* draw(Plate plate, int width, int height);
SDL_Surface* draw(Sign sign, int width, int height);  // white, to be tinted
SDL_Surface* drawIcon(Colour quality, int width, int height);
SDL_Surface* drawGlow(int width, int height);  // a soft frame of light, white

/// What a picture most likely is, by the words in its name.
struct Guess {
  std::optional<Sign> sign{};
  Plate plate = Plate::Panel;
  Colour colour{};
  bool icon = false;
};
Guess guess(std::string_view picture, float width, float height);

constexpr Colour paper = rgb(0xe8dcc0), gold = rgb(0xf0cf7e), dim = rgb(0x9a8d74);
}  // namespace Skin
