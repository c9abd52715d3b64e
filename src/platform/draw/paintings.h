#pragma once
#include <filesystem>
#include <set>

#include "base/run.h"

struct SDL_Surface;

/// What stands in for a picture that the client has none of its own of: a file below user/art/ without its ending, or "icons/145", one of
/// a sheet of small ones. tools/art brings them. "animals/tiger@white" is one in another colour, "drawn/chest" one that the
/// client draws, "drawn/gem@ruby+7" in a colour and a grade. "heads/male01@crown+jade" has his hair bound up as a man's, "@pins" as a
/// woman's, and clothes in a colour.
struct Painting {
  std::string name{};
  bool head = false;   // of somebody who is painted whole
  bool melts = false;  // into what lies behind it: a landscape without edges
  explicit operator bool() const { return !name.empty(); }
  bool isDrawn() const { return name.starts_with("drawn/"); }
  bool isBeing() const { return name.starts_with("heads/") || name.starts_with("portraits/") || name.starts_with("animals/"); }
};

class Paintings {
 public:
  Paintings();
  bool areHere();                                  // whether any have been fetched
  void forget() { any.reset(), missing.clear(); }  // they may have come since
  /// Whether it can be drawn now. One that is still to be read begins to come, beside the main thread.
  bool isHere(const Painting& painting);
  bool isAwaited(const Painting& painting);  // it is being read or drawn beside the main thread
  /// What draws one that is here; nothing comes of it where that is damaged. It holds all that it needs, so it may run beside the main
  /// thread.
  std::function<SDL_Surface*()> drawing(const Painting& painting, int width, int height);

 private:
  const std::filesystem::path folder;
  std::optional<bool> any;
  std::set<std::string, std::less<>> missing;
  std::shared_ptr<SDL_Surface> icons;  // the sheet of small ones
};
