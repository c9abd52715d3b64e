/*
 * Runs a client through its own start and update, with game time moved by the steps given to
 * frames(). start() builds the process, points its configuration at the two test servers and boots
 * it; the other calls reach the running client through the<>, so start() must come first. until()
 * drives frames() in a loop until a condition holds.
 */
#include "onlineclient.h"

#include <thread>

OnlineClient::OnlineClient() = default;
OnlineClient::~OnlineClient() {
  if (process)
    for (auto& e : errors()) std::fprintf(stderr, "unexpected: %s\n", e.c_str());
  stop();
}
void OnlineClient::start() {
  stop();
  process = std::make_unique<Run>();
  Game& game = openProcess(*process, {.writable = folder, .screen = false, .clock = Clock::Kind::Stepped, .log = Log::Silent});
  the<Device>().platform = platform;
  auto& config = the<Config>();
  config.UpdateURL = config.DownLoadURL = resources.getUrl();
  config.WebUrl = config.ServerWebUrl = config.SdkWebUrl = config.ChatVoiceServer = web.getUrl();
  config.WEB_KEY = "key of the tests";
  if (configure) configure(config);
  runs = 0;
  lastStart = -1;  // none yet
  game.boot();
  frames(0);  // runs no frame, but counts this start
}
void OnlineClient::frames(int count, double step) {
  // A restart shows itself by a new start time: after lastStart = -1, the times 0, 0 and 3.5 bring
  // runs to 1, 1 and 2.
  const auto countStarts = [this] {
    const double start = the<Game>().getStartTime();
    if (start != lastStart) ++runs;
    lastStart = start;
  };
  countStarts();
  for (; count > 0; --count) {
    the<Clock>().step(step);
    the<Game>().frame();
    countStarts();
  }
}
bool OnlineClient::until(const std::function<bool()>& is, double step) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(120);
  while (!is()) {
    if (std::chrono::steady_clock::now() > end) return false;
    frames(1, step);
    // Leaves the servers real time to answer, since a frame's game time passes without any
    // waiting.
    std::this_thread::sleep_for(std::chrono::microseconds(300));
  }
  return true;
}
std::string OnlineClient::dialog() const {
  auto* view = the<ViewManager>().getOpenedUI("HotUpdateTips");
  return view ? *view->root().child("dest").text : "";
}
void OnlineClient::confirm() {
  const auto clicked = the<ViewManager>().getOpenedUI("HotUpdateTips")->root().child("btn2").clicked;  // a copy, since the view closes
  clicked();
}
