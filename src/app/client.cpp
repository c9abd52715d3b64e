#include <thread>

#include "core/process.h"

int main(int count, char** arguments) try {
  const std::vector<std::string_view> options(arguments + 1, arguments + count);
  for (auto option : options)
    if (option != "--no-screen") throw Error("usage: client [--no-screen]");
  Run process;
  Game& game = openProcess(process, {.screen = options.empty()});
  game.boot();
  while (!game.isOver()) {
    game.frame();
    if (!the<Setup>().screen) std::this_thread::sleep_for(std::chrono::milliseconds(16));  // a window waits for its display
  }
} catch (const std::exception& e) {
  std::fprintf(stderr, "client: %s\n", e.what());
  return 1;
}
