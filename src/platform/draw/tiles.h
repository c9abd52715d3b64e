#pragma once
#include <filesystem>
#include <map>

#include "base/run.h"
#include "platform/art/ground.h"

/// Trees, rocks and the ground's own texture from the tile sets of user/art.
class Tiles {
 public:
  Tiles();
  std::shared_ptr<const GroundPictures> pictures();  // begins to read them; null until all of them are there
  void lookAgain() {                                 // for pictures, if there were none before
    if (state == None) state = Unknown;
  }
  /// Whether all pictures are read. Until then, each call goes on having them read beside the main thread. Returns true also if there are
  /// none, or if one is damaged.
  bool areReady() { return pictures() || state != Coming; }

 private:
  struct Land;
  void read();
  const std::filesystem::path folder;
  const std::shared_ptr<Land> land;  // never changes once it is here
  enum { Unknown, None, Coming, Here } state = Unknown;
};
