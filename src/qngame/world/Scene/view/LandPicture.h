#pragma once
#include "core/path/mapconfigdata.h"
#include "core/ui/widget.h"
#include "platform/art/ground.h"
#include "platform/widget/brush.h"

/// A whole land on a widget, as large as there is room for: holder->own<LandPicture>().show(mapId, look). Its places are those of the
/// widget.
class LandPicture {
 public:
  explicit LandPicture(Widget& holder) : holder(holder) {}
  void show(i64 mapId, GroundLook look);
  bool isAtLeft = false;          // whether the land begins at the holder's left edge; otherwise it stands in the middle
  void draw(Brush& brush) const;  // for the holder's `paint`
  Brush::Place placeOf(MapPoint at) const;
  Brush::Place placeOf(MapCell cell) const;  // the cell's upper left corner
  MapPoint pointAt(Brush::Place place) const;
  /// Puts the middle of a widget at placeOf(cell). At the edge, the widget moves inwards, so that all of it can be seen.
  void place(Widget& marker, MapCell cell) const;

 private:
  float zoom() const;  // how large a pixel of the land is on the holder
  Rect area() const;   // where the land stands on the holder
  Widget& holder;
  const MapConfigData* map = nullptr;
  i64 document = 0;  // the map's file
  GroundLook look{};
};
