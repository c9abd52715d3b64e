#include "bench.h"
#include "core/ui/audio.h"
#include "core/ui/reddot.h"
#include "core/ui/sample.h"
#include "localserver/belongings.h"
#include "localserver/testclient.h"
#include "platform/draw/canvas.h"
#include "platform/draw/pictures.h"
#include "platform/os/clock.h"
#include "platform/widget/painter.h"
#include "platform/widget/screen.h"

namespace {
/// The slowest of several calls: its name, and its processor time in milliseconds.
struct Slowest {
  std::string name = "none";
  double cost = 0;
  void measure(std::string_view what, const std::function<void()>& call) {
    const double before = processorTime();
    call();
    const double took = (processorTime() - before) * 1000;
    if (took > cost) {
      cost = took;
      name = what;
    }
  }
};

constexpr int late = 1;  // runs after most others, since it fills the memory
/// Opens every window once, as a player who has reached everything, with the downloaded pictures.
const Bench windows{"windows",
                    [](Measure& m) {
                      TestClient client;
                      client.bringArt();
                      client.login(1, 999);
                      the<Pictures>().worksInBackground = true;
                      auto& views = the<ViewManager>();
                      Slowest opening;
                      const auto draw = [] {
                        the<Screen>().frame(0);
                        drawWidgets(the<Screen>().getCanvas(), the<Screen>().getRoot());
                      };
                      draw();
                      client.step(1);
                      draw();
                      size_t opened = 0;
                      for (auto& [name, row] : views.all()) {
                        if (row->onMain || name == "LoginView" || name == "HotUpdateView" || name == "HotUpdateTips") continue;
                        opening.measure(name, [&] {
                          openSample(name);
                          draw();
                        });
                        opened += views.isOpened(name);
                        client.step(0.2);
                        views.close(name);
                      }
                      m.limit(text("the slowest of %s windows to open, %s", opened, opening.name), opening.cost, 50, "ms");
                      for (int times = 0; times < 20; ++times) {  // until pictures of closed windows have been dropped
                        client.step(0.2);
                        draw();
                      }
                      m.limit("memory after all of them", Measure::megabytes(), 265, "MB");
                    },
                    late};

/// After a night's hunt the bag is full of better pieces. The page for recycling compares each of them with the others.
const Bench spoils{"spoils", [](Measure& m) {
                     constexpr i64 laterHelmet = 1031300, pieces = 2000;
                     TestClient client;
                     client.login(1, 100);
                     Belongings(client.session()).give(laterHelmet, pieces);
                     client.step(0.5);
                     Slowest opening;
                     opening.measure("recycling", [] { the<ViewManager>().open("BagRecycleView"); });
                     m.limit(text("recycling opened on a night's %s better pieces", pieces), opening.cost, 250, "ms");
                   }};

/// Plays the longest of the downloaded sounds, each for the first time.
const Bench sounds{"sounds", [](Measure& m) {
                     ::setenv("SDL_AUDIODRIVER", "dummy", 1);
                     TestClient client;
                     client.bringArt();
                     client.login(1, 300);
                     the<AudioPlayerManager>().silent = false;
                     the<Audio>().playEffect("ui_tap");  // opens the sound device
                     Slowest beginning;
                     for (auto name : {"level_up", "skill_20003", "skill_30004"})
                       beginning.measure(name, [&] { the<Audio>().playEffect(name); });
                     m.limit(text("a sound that begins amid a frame, %s", beginning.name), beginning.cost, 8, "ms");
                   }};

const Bench badges{"badges", [](Measure& m) {
                     TestClient client;
                     client.login(1, 999);
                     Slowest frame;
                     for (int n = 0; n < 600; ++n) frame.measure(text("%s", n), [] { the<RedDotManager>().update(); });
                     m.limit("the longest frame of badges, all asked in turn", frame.cost, 16, "ms");
                   }};
}  // namespace
