#pragma once
#include <unordered_map>

#include "base/run.h"

struct SDL_Surface;

/// The picture files of layouts and features, found through the search path by the name that views use ("btn_1.png").
class Pictures {
 public:
  struct Size {
    float width = 0, height = 0;
  };
  SDL_Surface* load(const std::string& name) const;  // the caller's; nothing where there is no such file
  Size sizeOf(const std::string& name);              // where there is no file, what such pictures usually have
  void forget() { sizes.clear(); }                   // files have come or changed

 private:
  std::unordered_map<std::string, Size> sizes;
};
inline Pictures::Size pictureSize(const std::string& name) { return the<Pictures>().sizeOf(name); }
