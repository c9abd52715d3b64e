/*
 * Measures what the main loop costs apart from the game's own work: reaching 100 listeners with an
 * event, stepping a client in which nothing happens, and updating timers that aren't due. The
 * first and last are compared with a plain equivalent, the second by its allocations.
 */
#include <deque>

#include "bench.h"
#include "localserver/testclient.h"

namespace {
struct Fact {
  i64 n = 0;
};
struct Counter : Owner {
  i64 sum = 0;
  Counter() { listen<&Counter::onFact>(); }
  void onFact(const Fact& f) { sum += f.n; }
};

const Bench events{"events", [](Measure& m) {
                     TestClient client;
                     std::deque<Counter> listeners(100);
                     i64 sum = 0;
                     // Does the same addition as Counter::onFact, so that the comparison shows the
                     // cost of dispatch.
                     const std::vector<std::function<void(const Fact&)>> calls(100, [&sum](const Fact& f) { sum += f.n; });
                     const Fact fact{3};
                     m.compare(
                         "an event to 100 listeners", [&] { dispatch(fact); }, "100 functions called directly",
                         [&] {
                           for (auto& call : calls) call(fact);
                         },
                         {.mostTimesAsLong = 2});
                   }};

const Bench frame{"frame", [](Measure& m) {
                    TestClient client;
                    client.step(10);  // finishes what the start has left to do
                    const auto oneFrame = [&] { client.step(0.05); };
                    // Counted after the warm-up. With a limit of 0, one allocation in the 100
                    // frames fails.
                    const size_t before = Measure::allocations();
                    constexpr int frames = 100;
                    for (int i = 0; i < frames; ++i) oneFrame();
                    m.limit("100 frames in which nothing happens", double(Measure::allocations() - before), 0, "allocations");

                    TimerManager idle, crowded;
                    // No timer may fire while measured: the delays start at 1e6 and an update
                    // advances 1e-6, so the first would need about 1e12 updates.
                    for (int i = 0; i < 100000; ++i) crowded.addTimer([] {}, 1e6 + i);
                    m.compare(
                        "a frame with 100,000 sleeping timers", [&] { crowded.update(1e-6); }, "a frame without any",
                        [&] { idle.update(1e-6); }, {.mostTimesAsLong = 2});
                  }};
}  // namespace
