#pragma once
#include "core/run/controller.h"
#include "platform/draw/rect.h"
#include "qngame/shared/common/Events.h"

/// The pictures of the map: a whole one in assets/map/, and over it the picture from the resource server. That comes in tiles, those around
/// the player first, and is kept on the disk. If there is neither, the client draws the ground.
class MapPictures : public Owner {
 public:
  MapPictures() { listen<&MapPictures::onMap>(); }
  struct Tile {
    std::string name;
    i64 key;  // the tile's number among the downloads for its map
    Rect at;  // the tile's place on the layers of the map
  };
  const std::vector<Tile>& getTiles() const { return arrived; }
  /// Loads the whole picture in the background. Returns true once it is loaded, or if there is none. The ground shows this picture in
  /// pieces, since a single one would be larger than all other pictures together, and too large for some graphics cards.
  bool loadWhole();
  std::shared_ptr<const SDL_Surface> getWhole() const { return whole; }  // null if there is none
  bool coversPartOf(Rect place) const;                                   // whether a picture covers at least a part of this place

 private:
  void onMap(const Event::MapChange& e);
  void listTiles();
  void noteArrivals();
  void fetchTilesAround();
  std::string picture;
  bool hasWhole = false;  // whether assets/map/ has a whole picture
  std::shared_ptr<const SDL_Surface> whole;
  std::vector<Tile> missing, arrived;  // the tiles that aren't on the disk yet, and those that are
  Timer look;
};
