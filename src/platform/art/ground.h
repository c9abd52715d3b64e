#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "base/color.h"

struct SDL_Surface;

enum class GroundLook { Meadow, Earth, Stone, Sand, Snow, Ashes, Forest, Town, Siege };
constexpr size_t groundLooks = size_t(GroundLook::Siege) + 1;

/// What a cell of the land is. Documents of maps write it by these letters.
enum class Cover : char { Open = '.', Road = ',', Bridge = '=', Wild = '#', Water = '~', Cliff = '^', Wall = '%' };
constexpr bool isWalkable(Cover c) { return c == Cover::Open || c == Cover::Road || c == Cover::Bridge; }

enum class Growth { Tree, Fir, DeadTree, Cactus, Pillar, Rock, Bush, Grass, Post, Rubble, Pebbles, Hut, SnowHut };
constexpr bool isTall(Growth what) { return what < Growth::Rock || what > Growth::Pebbles; }  // it hides who stands behind it
constexpr bool isHouse(Growth what) { return what == Growth::Hut || what == Growth::SnowHut; }
/// A thing that grows or is built, with its foot in the middle of the lower side of a square.
struct Grown {
  Growth what;
  float footX, footY, side, dice;
};
struct GroundArea {  // in pixels
  float x = 0, y = 0, width = 0, height = 0;
};
/// Pictures of the land, where there are any.
struct GroundPictures {
  virtual ~GroundPictures() = default;
  virtual bool stand(SDL_Surface* on, const Grown& thing) const = 0;        // false: drawn instead
  virtual std::optional<GroundArea> placeOf(const Grown& thing) const = 0;  // nothing: drawn instead
  virtual float light(int x, int y) const = 0;                              // of the bare ground at a pixel of the world, about 1
};

/// What stands in for the picture of a map: ground to walk on, and what is in the way, as the land's look has it. Water is lava among ashes
/// and ice in the snow; the wild is rocks or woods.
struct Ground {
  struct Cell {
    int column, row;
    bool operator==(const Cell&) const = default;
  };
  int left, top, columns, rows;  // the part to draw, in cells
  int cellWidth, cellHeight;     // in pixels of the world
  GroundLook look;
  std::function<Cover(int column, int row)> at;
  bool isFree(int column, int row) const { return isWalkable(at(column, row)); }
  std::shared_ptr<const GroundPictures> pictures{};
  float scale = 1;             // of the screen: it comes as large as it is shown
  std::optional<Cell> only{};  // just what grows there, as far as it is seen on the whole ground
};
SDL_Surface* drawGround(const Ground& ground);
Colour plainGround(GroundLook look);  // while it is being drawn
SDL_Surface* drawHerb(int side);      // to be gathered

/// Something that hides who stands behind it.
struct Tall {
  Growth what;
  Ground::Cell root;
  GroundArea at;  // of the world
};
std::vector<Tall> findTall(const Ground& ground);  // whose roots are there
