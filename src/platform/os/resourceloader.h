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
  enum Priority : int { PRIORITY_MAP, PRIORITY_UI, PRIORITY_ROLE, PRIORITY_AHEAD, PRIORITY_COUNT };  // PRIORITY_AHEAD: not in sight yet
  /// Makes a picture; null if it can't. It runs beside the main thread, so it holds all that it needs and asks for nothing else.
  using Make = std::function<SDL_Surface*()>;
  /// Has a picture made beside the main thread, by the Make that `prepare` returns. Returns whether it is ready to be taken: never at the
  /// first call. A later call that is more urgent moves the picture forward. The screen is drawn anew as soon as the picture is there.
  template <class Prepare> bool makeInBackground(const std::string& name, Priority priority, Prepare prepare) {
    const auto at = pictures.find(name);
    if (at == pictures.end()) {
      begin(name, priority, prepare());
      return false;
    }
    if (priority < at->second.priority) hurry(name, at->second, priority);
    return at->second.done;
  }
  bool readInBackground(const std::string& name, const std::filesystem::path& file, Priority priority) {
    return makeInBackground(name, priority, [&] { return [file] { return read(file); }; });
  }
  /// A finished picture, which the caller has to free; a second call doesn't find it. Null when it was not made or is damaged.
  SDL_Surface* take(const std::string& name);
  // Like take(), but reads the file at once if readInBackground() hasn't done so.
  SDL_Surface* takeOrRead(const std::string& name, const std::filesystem::path& file);
  bool isBusy() const { return working > 0; }
  void clearScene();  // for a player who goes elsewhere: drops pictures that aren't begun, and finished ones that nobody took

 private:
  struct Making {
    Priority priority{};
    bool done = false;
    double doneAt = 0;  // the clock's time
    std::shared_ptr<SDL_Surface> pixels{};
  };
  struct Wish {
    std::string name;
    Make make;
  };
  struct Queue {  // shared with the worker's threads
    std::mutex mutex;
    std::array<std::deque<Wish>, PRIORITY_COUNT> wishes;
    bool isEmpty();
    Wish take();  // the most urgent wish; one without a name if there is none
  };
  static constexpr int atOnce = 8;  // pictures that the worker gets at a time: it serves others, too
  static SDL_Surface* read(const std::filesystem::path& file);
  void begin(const std::string& name, Priority priority, Make make);
  void hurry(const std::string& name, Making& making, Priority priority);
  void makeNext();
  void dropForgotten();
  std::unordered_map<std::string, Making> pictures;
  const std::shared_ptr<Queue> queue = std::make_shared<Queue>();
  int working = 0;  // pictures that the worker has got, and hasn't finished
};
