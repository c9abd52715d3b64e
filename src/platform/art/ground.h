#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "base/color.h"

struct SDL_Surface;

enum class GroundLook { Meadow, Earth, Stone, Sand, Snow, Ashes, Forest, Town, Siege };
constexpr size_t groundLooks = size_t(GroundLook::Siege) + 1;

/// The ground in a cell of the land. The files of maps write it by these letters.
enum class Terrain : char { Open = '.', Road = ',', Bridge = '=', Wild = '#', Water = '~', Cliff = '^', Wall = '%' };
constexpr bool isWalkable(Terrain c) { return c == Terrain::Open || c == Terrain::Road || c == Terrain::Bridge; }

enum class LandThing { Tree, Fir, DeadTree, Cactus, Pillar, Rock, Bush, Grass, Post, Rubble, Pebbles, Hut, SnowHut };
/// Whether a thing hides figures that stand behind it. This goes by the order above: a new tall thing belongs before Rock or behind
/// Pebbles.
constexpr bool isTall(LandThing what) { return what < LandThing::Rock || what > LandThing::Pebbles; }
constexpr bool isHouse(LandThing what) { return what == LandThing::Hut || what == LandThing::SnowHut; }
/// A thing that grows or is built. Its picture is a square, with the thing's foot in the middle of the lower side.
struct PlacedThing {
  LandThing what;
  float footX, footY, side;
  float dice;  // from 0 to 1, by chance: decides how the thing looks
};
struct GroundArea {  // in pixels
  float x = 0, y = 0, width = 0, height = 0;
};
/// Fetched pictures of the ground and of things on it.
struct GroundPictures {
  virtual ~GroundPictures() = default;
  // Draws the picture of a thing; false: there is none, and the thing has to be drawn by code.
  virtual bool drawThing(SDL_Surface* on, const PlacedThing& thing) const = 0;
  virtual std::optional<GroundArea> placeOf(const PlacedThing& thing) const = 0;  // nothing where there is no picture of it
  virtual float light(int x, int y) const = 0;  // how light the bare ground is at a pixel of the world, about 1
};

/// A part of a land that is drawn because its map has no picture: ground to walk on, and what is in the way. The look decides how that is
/// drawn: water as lava among ashes and as ice in the snow, wild cells as rocks or as woods.
struct Ground {
  struct Cell {
    int column, row;
    bool operator==(const Cell&) const = default;
  };
  int left, top, columns, rows;  // the part to draw, in cells
  int cellWidth, cellHeight;     // in pixels of the world
  GroundLook look;
  std::function<Terrain(int column, int row)> at;
  bool isFree(int column, int row) const { return isWalkable(at(column, row)); }
  std::shared_ptr<const GroundPictures> pictures{};
  float scale = 1;             // the scale of the screen, so that the picture is made in the size at which it is shown
  std::optional<Cell> only{};  // if set, draws only the thing that grows in this cell, without the parts that nearer things hide
};
SDL_Surface* drawGround(const Ground& ground);
Colour plainGround(GroundLook look);  // shown while the ground is being drawn
SDL_Surface* drawHerb(int side);      // a plant that players gather

/// A thing that hides figures that stand behind it.
struct TallThing {
  LandThing what;
  Ground::Cell root;
  GroundArea at;  // its place in the world
};
std::vector<TallThing> findTall(const Ground& ground);  // finds all of them in the part to draw
