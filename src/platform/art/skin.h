#pragma once
#include "base/color.h"

struct SDL_Surface;

/// What stands in for pictures that are not there: plates, signs and sceneries, drawn at the size at which they are shown.
/// Whoever wants another look for the whole client changes it here.
namespace Skin {
constexpr Colour paper = rgb(0xe8dcc0), gold = rgb(0xf0cf7e), dim = rgb(0x9a9384), ink = rgb(0x0c0d11);
enum class Plate { Window, Title, Panel, Inset, Button, ButtonPlain, ButtonQuiet, Tab, TabOn, Row, RowOn, Bar, Fill, Icon, Round };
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

/// How far a plate's shadow or frame reaches beyond it, in pixels of the design: its picture is larger by this at each side.
int shadowOf(Plate plate);
/// How much at each side of its picture is not alike from left to right; between them it comes again after so many pixels.
int sideOf(Plate plate, float width, float height);
int periodOf(float scale);
/// Sizes are those of the picture, which is `scale` times as large as the design. In its own colour, or another.
SDL_Surface* draw(Plate plate, int width, int height, Colour colour = {0, 0, 0, 0}, float scale = 1);
SDL_Surface* draw(Sign sign, int width, int height, Colour colour = {});
SDL_Surface* drawGlow(int width, int height);                    // a soft frame of light, white
SDL_Surface* drawScenery(unsigned seed, int width, int height);  // for pictures that fill the screen
/// What a window stands before: a landscape in the mood of what it is about, as far as its title tells.
size_t moodOf(std::string_view title);
SDL_Surface* drawGround(size_t mood, int width, int height);  // opaque
SDL_Surface* drawLamp(int width, int height, float scale);    // light from above, white
SDL_Surface* drawStage(int side);                             // behind a figure
SDL_Surface* drawRays(int side);                              // behind a success; white, as the beam is
SDL_Surface* drawPool(int side);
SDL_Surface* drawBeam(int width, int height);

SDL_Surface* bindHair(const SDL_Surface& head, bool woman);  // a painted head with room above it, its hair bound up

SDL_Surface* drawThing(std::string_view name, int width, int height);  // a chest, a bone, a medal; nothing where none is called so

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
