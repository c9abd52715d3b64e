#pragma once
#include "base/color.h"

struct SDL_Surface;

/// Draws what stands in for missing pictures: plates, signs and landscapes, at the size at which they are shown. To give the whole client
/// another look, change it here.
namespace Skin {
constexpr Colour paper = rgb(0xe8dcc0), gold = rgb(0xf0cf7e), dim = rgb(0x9a9384), ink = rgb(0x0c0d11);
constexpr Colour usualColour{0, 0, 0, 0};  // gives a plate the colour of its kind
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
  Die1,  // a die that shows a one
  Die2,
  Die3,
  Die4,
  Die5,
  Die6
};

/// How far a plate's shadow or frame reaches beyond it, in pixels of the design: its picture is larger by that much at each side.
int shadowOf(Plate plate);
/// How wide the left and right ends of a plate's picture are, in pixels of the design. Between them the picture repeats itself every
/// periodOf(scale) pixels of its own.
int endWidthOf(Plate plate, float width, float height);
int periodOf(float scale);
/// Width and height are those of the plate in the picture, which is `scale` times as large as the design.
SDL_Surface* draw(Plate plate, int width, int height, Colour colour = usualColour, float scale = 1);
SDL_Surface* draw(Sign sign, int width, int height, Colour colour = {});
SDL_Surface* drawGlow(int width, int height);                    // a soft frame of light, white
SDL_Surface* drawScenery(unsigned seed, int width, int height);  // for pictures that fill the screen
/// Windows stand before landscapes, which differ in mood. This finds the mood for a window by its title.
size_t moodOf(std::string_view title);
SDL_Surface* drawLandscape(size_t mood, int width, int height);  // the landscape for a mood, opaque
SDL_Surface* drawLamp(int width, int height, float scale);       // light from above, white
SDL_Surface* drawStage(int side);                                // the disc behind a figure
SDL_Surface* drawRays(int side);                                 // rays of light, as behind a success; white, like the pool and the beam
SDL_Surface* drawPool(int side);
SDL_Surface* drawBeam(int width, int height);

SDL_Surface* bindHair(const SDL_Surface& head, bool woman);  // binds up the hair of a painted head, which then takes more room above

SDL_Surface* drawThing(std::string_view name, int width, int height);  // a chest, a bone, a medal ...; null for an unknown name

/// A guess at what a picture shows, by the words in its name.
struct Guess {
  enum class Kind : std::uint8_t { Plate, Sign, Icon, Text, Scenery } kind = Kind::Plate;
  Plate plate = Plate::Panel;
  Sign sign = Sign::Gem;
  Colour colour = gold;
  int side = 40;  // usual height
};
Guess guess(std::string_view picture);
/// The colour of item backgrounds by the number in their name, as in item_bg_4.png; the usual one without a number.
Colour qualityColourOf(std::string_view picture);
std::optional<Sign> emblemOf(std::string_view picture);  // the sign for what a picture shows, if its name says that

}  // namespace Skin
