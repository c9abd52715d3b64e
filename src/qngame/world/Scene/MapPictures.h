#pragma once
#include "core/run/controller.h"
#include "platform/draw/rect.h"
#include "qngame/shared/common/Events.h"

/// The pictures of the map: a whole one in assets/map/, and over it the resource server's. That one comes in tiles, those around the player
/// first, and stays on the disk. Where neither exists, the ground is drawn.
class MapPictures : public Owner {
 public:
  MapPictures() { listen<&MapPictures::onMap>(); }
  struct Tile {
    std::string name;
    i64 key;  // names the tile among the downloads of its map
    Rect at;  // where it lies on the map's layers
  };
  const std::vector<Tile>& getTiles() const { return arrived; }
  /// Whether the whole picture is still being loaded. The ground shows it in pieces: in one piece it would be larger than all other
  /// pictures together, and than some graphics cards take.
  bool isWholeComing();
  std::shared_ptr<const SDL_Surface> getWhole() const { return whole; }
  bool cover(Rect place) const;  // whether a picture covers this place: it has trees and houses of its own

 private:
  void onMap(const Event::MapChange& e);
  void listTiles();
  void lookAround();
  std::string picture;
  bool isWhole = false;  // there is one in assets/map/
  std::shared_ptr<const SDL_Surface> whole;
  std::vector<Tile> missing, arrived;
  Timer look;
};
