#pragma once
#include <filesystem>
#include <map>

#include "base/run.h"
#include "platform/art/ground.h"

/// Trees, rocks and the ground's own texture from the tile sets of user/art.
class Tiles {
 public:
  Tiles();
  std::shared_ptr<const GroundPictures> pictures();  // null until all of them are read
  void forget() {
    if (state == None) state = Unknown;
  }
  bool areComing() { return !pictures() && state == Coming; }

 private:
  struct Land;
  void read();
  const std::filesystem::path folder;
  const std::shared_ptr<Land> land;  // never changes once it is here
  enum { Unknown, None, Coming, Here } state = Unknown;
};
