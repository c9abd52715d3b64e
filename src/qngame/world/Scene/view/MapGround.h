#pragma once
#include <map>

#include "core/path/mapconfigdata.h"
#include "platform/art/ground.h"
#include "platform/widget/brush.h"
#include "qngame/shared/world/WorldData.h"

GroundLook groundOf(std::string_view map);  // a guess from the words in the map's name

/// The ground of a map, drawn piece by piece as the player comes near.
class MapGround {
 public:
  MapGround(const MapConfigData& map, const MapData& scene);
  bool draw(Brush& brush) const;  // false while a visible piece is still being made
  /// Draws the trees and houses in front of the foot again, over the actor in this place. Through leaves, the actor can still be seen.
  void drawInFrontOf(Brush& brush, Rect place, float footY);
  bool isHidden(Rect place, float footY);
  // whether a house covers a part of this place. An actor there is drawn fainter, so that it doesn't seem to stand on the roof
  bool isBehindHouse(Rect place, float footY);
  void drawWalls(Brush& brush, Colour colour) const;  // marks the cells where nobody can walk, for developers

 private:
  Ground groundAt(int left, int top, int columns, int rows) const;
  bool drawPiece(Brush& brush, int column, int row, Rect at) const;
  const std::vector<TallThing>& tallIn(int column, int row);
  template <class Do> void eachTall(Rect place, float footY, Do use);
  void drawTall(Brush& brush, const TallThing& tall, Rect seen, float share) const;
  const MapConfigData& map;
  GroundLook look;
  i64 document;
  std::map<std::pair<int, int>, std::vector<TallThing>> talls;  // by the piece on which they stand
  std::shared_ptr<const GroundPictures> shown;                  // the pictures for which `talls` was computed
};
