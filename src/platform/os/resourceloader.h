#pragma once
#include <deque>
#include <filesystem>
#include <memory>

#include "base/run.h"

struct SDL_Surface;

/// Reads picture files beside the main thread, the most urgent first, so that no frame waits for them.
class ResourceLoader {
 public:
  enum Priority : int { PRIORITY_MAP, PRIORITY_UI, PRIORITY_ROLE, PRIORITY_COUNT };
  /// Whether a picture is still being read; the first call begins that. The screen draws anew when it is there.
  bool isComing(const std::string& name, const std::filesystem::path& file, Priority priority);
  /// The caller's, once; nothing when it was not read or is damaged.
  SDL_Surface* take(const std::string& name);
  void clearScene();  // drops what has not begun: the player goes elsewhere

 private:
  struct Reading {
    bool done = false;
    std::shared_ptr<SDL_Surface> pixels{};
  };
  struct Wish {
    std::string name;
    std::filesystem::path file;
  };
  static constexpr int atOnce = 2;
  void next();
  std::map<std::string, Reading> pictures;
  std::array<std::deque<Wish>, PRIORITY_COUNT> queues;
  int working = 0;
};
