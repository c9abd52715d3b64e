#pragma once
#include <filesystem>
#include <map>

#include "base/run.h"
#include "platform/art/ground.h"

/// Trees, rocks and the ground's own texture from the tile sets of user/art.
class Tiles : public GroundPictures {
 public:
  Tiles();
  const GroundPictures* pictures();  // nothing until all of them are read
  bool stand(SDL_Surface* on, Growth what, float footX, float footY, float side, float dice) const override;
  float light(int x, int y) const override;

 private:
  struct Piece {
    int x = 0, y = 0, width = 0, height = 0, footX = 0, footY = 0;
  };
  struct Set {
    std::map<int, Piece> pieces{};
    std::shared_ptr<SDL_Surface> picture{};
  };
  void readPieces(const std::string& name, Set& set) const;
  const std::filesystem::path folder;
  std::map<std::string, Set, std::less<>> sets;
  enum { Unknown, None, Coming, Here } state = Unknown;
};
