#pragma once
#include "core/run/controller.h"
#include "platform/draw/rect.h"
#include "qngame/shared/common/Events.h"

/// The picture of the map: a whole one in assets/map/, and over it the resource server's, which comes in tiles, those around the player
/// first, and stays on the disk. Where there is none, the ground is drawn.
class MapPictures : public Owner {
 public:
  MapPictures() { listen<&MapPictures::onMap>(); }
  struct Tile {
    std::string name;
    i64 key;  // as the downloads count them
    Rect at;  // on the layers of the map
  };
  const std::vector<Tile>& getTiles() const { return arrived; }
  /// The ground shows the whole one in pieces: at once it would be larger than all other pictures together, and than some cards take.
  bool isWholeComing();
  std::shared_ptr<const SDL_Surface> getWhole() const { return whole; }
  bool cover(Rect place) const;  // its trees and houses are those of the picture

 private:
  void onMap(const Event::MapChange& e);
  void listTiles();
  void lookAround();
  std::string picture;
  bool isWhole = false;  // it lies in assets/map/
  std::shared_ptr<const SDL_Surface> whole;
  std::vector<Tile> missing, arrived;
  Timer look;
};
