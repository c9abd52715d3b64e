#pragma once
#include <functional>

struct SDL_Surface;

enum class GroundLook { Meadow, Earth, Stone, Sand, Snow, Ashes };

/// What stands in for the picture of a map: ground to walk on, and rocks or woods where one can't.
struct Ground {
  int left, top, columns, rows;  // the part to draw, in cells
  int cellWidth, cellHeight;     // in pixels of the world
  GroundLook look;
  std::function<bool(int column, int row)> isFree;
};
SDL_Surface* drawGround(const Ground& ground);
SDL_Surface* drawHerb(int side);  // to be gathered
