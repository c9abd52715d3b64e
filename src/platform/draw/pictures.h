#pragma once
#include <filesystem>
#include <unordered_map>

#include "base/run.h"

struct SDL_Surface;

/// The picture files of layouts and features, found through the search path by the name that views use ("btn_1.png").
class Pictures {
 public:
  struct Size {
    float width = 0, height = 0;
  };
  SDL_Surface* load(const std::string& name) const;                         // the caller frees it; null where there is no such file
  std::shared_ptr<const SDL_Surface> share(const std::string& name) const;  // like load(), for a picture that several owners share
  bool has(const std::string& name);                                        // remembers the answer until forget()
  /// Has the picture read beside the main thread. Returns false until load() can return it at once. Returns true also if there is no such
  /// file, or if pictures aren't read beside the main thread.
  bool readInBackground(const std::string& name) const;
  bool worksInBackground = false;  // whether pictures are read and drawn beside the main thread; otherwise each is there at once
  /// The size of the picture, or the usual one of its kind if there is no file.
  Size sizeOf(const std::string& name) { return measure(name).size; }
  /// The size of the picture's file; nothing if there is none, or if it is damaged.
  std::optional<Size> fileSizeOf(const std::string& name) {
    const Measured& found = measure(name);
    return found.isFile ? std::optional(found.size) : std::nullopt;
  }
  enum Plays { OnAndOn, Once };  // Once: the animation's last picture stays
  /// The name of the picture that an animation shows at this age, in seconds: effect/7.png, or one of effect/7/1.png, 2.png ... Empty if
  /// there is no such animation.
  std::string frameOf(const std::string& animation, double age, Plays plays = OnAndOn);
  bool isMoving(const std::string& animation) { return countFrames(animation) > 1; }
  /// How many seconds it takes to show all pictures of an animation once, but at least `shortest`.
  double durationOf(const std::string& animation, double shortest) { return std::max(shortest, countFrames(animation) / rate); }
  void forget() {  // to be called when files have come or changed
    known.clear();
    sizes.clear();
    frames.clear();
  }

 private:
  static std::optional<std::filesystem::path> find(const std::string& name);
  static constexpr double rate = 10;  // pictures a second
  static constexpr int still = -1;    // in place of a number of frames: a single file without a folder
  int countFrames(const std::string& animation);
  struct Measured {
    Size size{};
    bool isFile = false;
  };
  const Measured& measure(const std::string& name);
  std::unordered_map<std::string, bool> known;  // what has() has returned for each name
  std::unordered_map<std::string, Measured> sizes;
  std::unordered_map<std::string, int> frames;  // what countFrames() has returned for each animation
};
inline Pictures::Size pictureSize(const std::string& name) { return the<Pictures>().sizeOf(name); }
