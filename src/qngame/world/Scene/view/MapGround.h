#pragma once
#include "core/path/mapconfigdata.h"
#include "platform/art/ground.h"
#include "platform/widget/brush.h"
#include "qngame/shared/world/WorldData.h"

GroundLook groundOf(std::string_view map);  // as its name sounds

/// The ground of a map, drawn piece by piece as the player comes near.
class MapGround {
 public:
  MapGround(const MapConfigData& map, const MapData& scene);
  void draw(Brush& brush) const;
  void drawWalls(Brush& brush, Colour colour) const;  // where nobody can walk, for developers

 private:
  void drawPiece(Brush& brush, int column, int row, Rect at) const;
  const MapConfigData& map;
  GroundLook look;
  i64 document;
};
