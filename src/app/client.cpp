#include <thread>

#include "base/trace.h"
#include "core/run/process.h"
#include "platform/draw/canvas.h"
#include "platform/widget/screen.h"

/// The seconds between two frames. Without this pause the loop would run at full speed, as a frame in which nothing changes takes hardly
/// any time.
static double framePause() {
  if (the<Game>().isInBackground()) return 0.1;
  const i64 most = the<Screen>().getCanvas().getRefreshRate();
  return 1.0 / double(std::clamp<i64>(the<Config>().FPS, 1, most));
}

int main(int count, char** arguments) try {
  traceFaults();
  const std::vector<std::string_view> options(arguments + 1, arguments + count);
  for (auto option : options)
    if (option != "--no-screen") throw Error("usage: client [--no-screen]");
  const bool hasScreen = options.empty();  // the only option is --no-screen
  Run process;
  Game& game = openProcess(process, {.screen = hasScreen});
  game.boot();
  using Seconds = std::chrono::duration<double>;
  auto next = std::chrono::steady_clock::now() + Seconds(0);
  while (!game.isOver()) {
    // Each frame is timed from the one before, not from the end of the sleep, which always comes a little late. Otherwise the display would
    // miss a frame every few moments. If a frame took so long that several others were missed, only one of these is made up for.
    const Seconds pause(framePause());
    next = std::max(next, std::chrono::steady_clock::now() - pause) + pause;
    game.frame();
    std::this_thread::sleep_until(next);
  }
} catch (const std::exception& e) {
  std::fprintf(stderr, "client: %s\n", e.what());
  return 1;
}
