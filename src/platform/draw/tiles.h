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
  void forget() {                                    // looks for the pictures anew if there were none
    if (state == None) state = Unknown;
  }
  /// Has the pictures read beside the main thread. Returns false until all of them are. Returns true also if there are none, or if one is
  /// damaged.
  bool readInBackground() { return pictures() || state != Coming; }

 private:
  struct Land;
  void read();
  const std::filesystem::path folder;
  const std::shared_ptr<Land> land;  // never changes once it is here
  enum { Unknown, None, Coming, Here } state = Unknown;
};
