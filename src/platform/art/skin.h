#pragma once
#include "base/color.h"

struct SDL_Surface;

/// What stands in for pictures that are not there: plates, signs and sceneries, drawn at the size at which they are shown.
/// Whoever wants another look for the whole client changes it here.
namespace Skin {
constexpr Colour paper = rgb(0xe8dcc0), gold = rgb(0xf0cf7e), dim = rgb(0x9a9384), ink = rgb(0x0c0d11);
enum class Plate { Window, Title, Panel, Inset, Button, ButtonQuiet, Tab, TabOn, Row, RowOn, Bar, Fill, Icon, Round };
enum class Sign {
  Cross,
  Tick,
  Arrow,
  Up,
  Star,
  Disc,
  Ring,
  Wheel,
  Gem,
  Figure,
  Beast,
  Finger,
  Lock,
  Plus,
  Rule,  // a line that ends in a point, beside headings
  Sword,
  Shield,
  Flame,
  Book,
  Crown,
  Bag,
  Potion,
  Wing,
  Scroll,
  Hammer,
  Horn,
  Ingot,
  Egg,
  BrokenEgg,
  Die1,  // with its eyes
  Die2,
  Die3,
  Die4,
  Die5,
  Die6
};

/// How far a plate's shadow reaches beyond it: its picture is larger by this at each side.
int shadowOf(Plate plate);
/// How much at each side of its picture is not alike from left to right.
int sideOf(Plate plate, int width, int height);
SDL_Surface* draw(Plate plate, int width, int height, Colour colour = {0, 0, 0, 0});  // in its own colour, or another
SDL_Surface* draw(Sign sign, int width, int height, Colour colour = {});
SDL_Surface* drawGlow(int width, int height);                    // a soft frame of light, white
SDL_Surface* drawScenery(unsigned seed, int width, int height);  // for pictures that fill the screen

/// What a picture most likely is, by the words in its name.
struct Guess {
  enum class Kind : std::uint8_t { Plate, Sign, Icon, Text, Scenery } kind = Kind::Plate;
  Plate plate = Plate::Panel;
  Sign sign = Sign::Gem;
  Colour colour = gold;
  int side = 40;  // usual height
};
Guess guess(std::string_view picture);
/// The colour of item backgrounds by the number in their name: item_bg_4.png
Colour qualityOf(std::string_view picture);
std::optional<Sign> emblemOf(std::string_view picture);  // where its name tells what it shows

}  // namespace Skin
