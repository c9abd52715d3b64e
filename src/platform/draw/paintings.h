#pragma once
#include <filesystem>
#include <set>

#include "base/run.h"

struct SDL_Surface;

/// A picture that stands in for one that the client doesn't have. Its name is one of these:
/// - a file below user/art/ without its ending, which tools/art fetches, such as "animals/tiger";
/// - "icons/145", one of a sheet of small pictures;
/// - "drawn/chest", which the client itself draws.
/// Colours and grades follow behind "@" and "+": "animals/tiger@white", "drawn/gem@ruby+7". In "heads/male01@crown+jade" the hair is bound
/// up as a man's and the clothes are jade green; "@pins" binds it up as a woman's.
struct Painting {
  std::string name{};
  bool head = false;   // whether only the head is shown of somebody who is painted as a whole
  bool melts = false;  // whether its edges fade into what lies behind it, as those of a landscape do
  explicit operator bool() const { return !name.empty(); }
  static constexpr std::string_view drawn = "drawn/";
  bool isDrawnByClient() const { return name.starts_with(drawn); }
  bool isBeing() const { return name.starts_with("heads/") || name.starts_with("portraits/") || name.starts_with("animals/"); }
};

/// Draws paintings, and knows which of them have been fetched.
class Paintings {
 public:
  Paintings();
  bool areHere();  // whether any paintings have been fetched
  void forget() {  // looks for all files again, since more may have been fetched
    any.reset();
    missing.clear();
  }
  /// Has the painting's file read beside the main thread. Returns whether the painting can be drawn now: false also if there is no such
  /// file.
  bool prepare(const Painting& painting);
  bool isAwaited(const Painting& painting);  // whether the painting comes later: it is being read or drawn beside the main thread
  /// Returns a function that draws a painting for which prepare() has returned true. That function returns null where the file is damaged;
  /// it holds all that it needs, so it may run beside the main thread.
  std::function<SDL_Surface*()> drawing(const Painting& painting, int width, int height);

 private:
  std::shared_ptr<SDL_Surface> read(const Painting& painting);  // all small icons are on one sheet, which is read only once
  const std::filesystem::path folder;
  std::optional<bool> any;                     // what areHere() has found
  std::set<std::string, std::less<>> missing;  // files that aren't there, or are damaged
  std::shared_ptr<SDL_Surface> sheetOfIcons;   // null until the first small icon is needed
};
