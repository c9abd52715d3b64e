#pragma once
#include <deque>
#include <filesystem>
#include <mutex>
#include <unordered_map>

#include "base/run.h"

struct SDL_Surface;

/// Reads and draws pictures beside the main thread, the most urgent first, so that no frame waits for them.
class ResourceLoader {
 public:
  enum Priority : int { PRIORITY_MAP, PRIORITY_UI, PRIORITY_ROLE, PRIORITY_AHEAD, PRIORITY_COUNT };  // ahead: not seen yet
  /// Gives a picture, or nothing. It runs beside the main thread, so it holds all that it needs and asks for nothing else.
  using Make = std::function<SDL_Surface*()>;
  /// Whether a picture is still being made; the first call begins that, with what `prepare` gives. The screen draws anew when it is there.
  /// Who waits for it may be in a greater hurry than who began it.
  template <class Prepare> bool isComing(const std::string& name, Priority priority, Prepare prepare) {
    const auto at = pictures.find(name);
    if (at == pictures.end()) {
      begin(name, priority, prepare());
      return true;
    }
    if (priority < at->second.priority) hurry(name, at->second, priority);
    return !at->second.done;
  }
  bool isComing(const std::string& name, const std::filesystem::path& file, Priority priority) {
    return isComing(name, priority, [&] { return [file] { return read(file); }; });
  }
  /// The caller's, once; nothing when it was not made or is damaged.
  SDL_Surface* take(const std::string& name);
  SDL_Surface* takeOrRead(const std::string& name, const std::filesystem::path& file);  // at once where nobody has waited for it
  bool isBusy() const { return working > 0; }
  void clearScene();  // drops what has not begun, and what nobody came for: the player goes elsewhere

 private:
  struct Making {
    Priority priority{};
    bool done = false;
    double since = 0;
    std::shared_ptr<SDL_Surface> pixels{};
  };
  struct Wish {
    std::string name;
    Make make;
  };
  struct Queue {  // of both sides
    std::mutex mutex;
    std::array<std::deque<Wish>, PRIORITY_COUNT> wishes;
    bool isEmpty();
    Wish take();  // the most urgent; none has no name
  };
  static constexpr int atOnce = 8;  // given to the worker, which serves others, too
  static SDL_Surface* read(const std::filesystem::path& file);
  void begin(const std::string& name, Priority priority, Make make);
  void hurry(const std::string& name, Making& making, Priority priority);
  void next();
  void dropForgotten();
  std::unordered_map<std::string, Making> pictures;
  const std::shared_ptr<Queue> queue = std::make_shared<Queue>();
  int working = 0;
};
