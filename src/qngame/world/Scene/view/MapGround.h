#pragma once
#include <map>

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
  /// Before each figure is drawn, the farthest first: what is tall hides those who stand behind it.
  void comes(Brush& brush, Rect figure, float foot);
  void hide(Brush& brush);                            // after the last one
  void drawWalls(Brush& brush, Colour colour) const;  // where nobody can walk, for developers

 private:
  struct Part {  // of what is tall and stands in a row or nearer
    int left, top, from, scale;
    auto operator<=>(const Part&) const = default;
  };
  struct Tall {
    std::string name{};  // of its picture
    Rect hidden{};       // there are those who were drawn last
    float share = 1;
  };
  Ground groundAt(int left, int top, int columns, int rows, std::optional<int> from = {}) const;
  void drawPiece(Brush& brush, int column, int row, Rect at) const;
  void hideFrom(int row, float share, Rect figure);
  const MapConfigData& map;
  GroundLook look;
  i64 document;
  std::map<Part, Tall> talls;
  std::vector<std::pair<const Part, Tall>*> hiding;  // the last ones
  float nearest = 0;                                 // foot of these
};
