#pragma once
#include <filesystem>
#include <set>

#include "base/run.h"

struct SDL_Surface;

/// What stands in for a picture that the client has none of its own of: a file below user/art/ without its ending, or "icons/145", one of
/// a sheet of small ones. tools/art brings them.
struct Painting {
  std::string name{};
  bool head = false;  // of somebody who is painted whole
  explicit operator bool() const { return !name.empty(); }
};

class Paintings {
 public:
  Paintings();
  bool areHere();  // whether any have been fetched
  /// Whether it can be drawn now. One that is still to be read begins to come, beside the main thread.
  bool isHere(const Painting& painting);
  SDL_Surface* draw(const Painting& painting, int width, int height);  // the caller's; nothing where it is damaged

 private:
  SDL_Surface* take(const std::string& file) const;
  const std::filesystem::path folder;
  std::optional<bool> any;
  std::set<std::string, std::less<>> missing;
  std::shared_ptr<SDL_Surface> icons;  // the sheet of small ones
};
