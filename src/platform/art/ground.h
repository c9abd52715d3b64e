#pragma once
#include <functional>
#include <memory>
#include <optional>

#include "base/color.h"

struct SDL_Surface;

enum class GroundLook { Meadow, Earth, Stone, Sand, Snow, Ashes, Forest, Town };

enum class Growth { Tree, Fir, DeadTree, Cactus, Pillar, Rock, Bush, Grass, Pebbles, Hut, SnowHut };
constexpr bool isTall(Growth what) { return what < Growth::Rock || what > Growth::Pebbles; }  // it hides who stands behind it
/// Pictures of the land, where there are any.
struct GroundPictures {
  virtual ~GroundPictures() = default;
  virtual bool stand(SDL_Surface* on, Growth what, float footX, float footY, float side, float dice) const = 0;  // false: drawn instead
  virtual float light(int x, int y) const = 0;  // of the bare ground at a pixel of the world, about 1
};

/// What stands in for the picture of a map: ground to walk on, and rocks or woods where one can't.
struct Ground {
  int left, top, columns, rows;  // the part to draw, in cells
  int cellWidth, cellHeight;     // in pixels of the world
  GroundLook look;
  std::function<bool(int column, int row)> isFree;
  std::shared_ptr<const GroundPictures> pictures{};
  float scale = 1;            // of the screen: it comes as large as it is shown
  std::optional<int> from{};  // a row: only what is tall there and nearer is drawn, as it is seen on the whole ground
};
SDL_Surface* drawGround(const Ground& ground);  // nothing where nothing tall is seen
Colour plainGround(GroundLook look);            // while it is being drawn
SDL_Surface* drawHerb(int side);                // to be gathered
