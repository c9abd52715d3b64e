#include <ctime>

#include "../presses.h"
#include "bench.h"
#include "core/data/config.h"
#include "core/ui/reddot.h"
#include "localserver/testclient.h"
#include "platform/draw/canvas.h"
#include "platform/os/clock.h"
#include "platform/widget/layout.h"
#include "platform/widget/painter.h"
#include "platform/widget/screen.h"
#include "qngame/shared/common/GameConsts.h"
#include "qngame/shared/item/bagMessages.h"

namespace {
/// The processor time of one call in milliseconds: the best of several turns, since other programs use the machine, too.
double cost(const std::function<void()>& fn, int calls = 1, int turns = 20) {
  double best = 1e9;
  for (int turn = 0; turn < turns; ++turn) {
    const auto start = std::clock();
    for (int i = 0; i < calls; ++i) fn();
    best = std::min(best, double(std::clock() - start) * 1000 / CLOCKS_PER_SEC / calls);
  }
  return best;
}
/// How many allocations the client makes in three quiet seconds. It tries several times, since sometimes a popup opens, the player acts, or
/// the server's heartbeat comes, which it does every five seconds.
size_t fewestAllocations() {
  size_t fewest = SIZE_MAX;
  for (int turn = 0; turn < 10; ++turn) {
    const size_t before = Measure::allocations();
    for (int frame = 0; frame < 60; ++frame) {
      the<Clock>().step(0.05);
      the<Game>().frame();
    }
    fewest = std::min(fewest, Measure::allocations() - before);
  }
  return fewest;
}
void redraw() {
  auto& canvas = the<Screen>().getCanvas();
  canvas.forgetFrame();
  drawWidgets(canvas, the<Screen>().getRoot());
}

const Bench screen{"screen", [](Measure& m) {
                     TestClient client;
                     client.login(1, 300);
                     the<ViewManager>().open("ForgingBaseView");
                     client.step(10);                                   // finishes what the start has left to do
                     the<ViewManager>().close("guide_shouchong_view");  // this popup is never still, since a weapon moves in it
                     m.limit("a frame in which nothing changes, the main screen and a full window open",
                             cost([&] { client.step(0.05); }, 200), 0.3, "ms");
                     m.limit("60 such frames between two heartbeats", double(fewestAllocations()), 0, "allocations");
                     redraw();  // makes the pictures now, so that they don't count below
                     m.limit("the same drawn whole", cost(redraw), 1000 / 60.0, "ms");
                     const size_t widgets = countWidgets(the<ViewManager>().getOpenedUI("ForgingBaseView")->root());
                     m.limit(text("a window of %s widgets closed and opened", widgets), cost([&] {
                               the<ViewManager>().close("ForgingBaseView");
                               the<ViewManager>().open("ForgingBaseView");
                               the<Screen>().frame(0);
                             }),
                             1000 / 30.0, "ms");
                   }};

struct Line {
  W name;
};
struct Lines {
  RowList<Line, i64> list;
};
struct LongList {
  Lines ui;
  explicit LongList(size_t rows) {
    Widget& view = the<Screen>().getRoot().add(
        parseLayout("bench.ui", "view 400x600\n  list list 400x600 gap=4\n    line 400x40\n      label name 300x30"));
    bindWidgets(&ui, reflect::fields<Lines>, view);
    ui.list.onDraw([](Line& line, i64 n) { line.name->setText(std::to_string(n)); });
    List all(rows);
    for (size_t i = 0; i < rows; ++i) all[i] = i64(i);
    ui.list.show(all);
  }
  /// Shows a frame with the rows in reverse order. Before that, the list gets these rows again and again: `times` times.
  void showReversed(int times) {
    List reversed(ui.list.data());
    std::ranges::reverse(reversed);
    for (int i = 0; i < times; ++i) ui.list.show(reversed);
    the<Screen>().frame(0);
  }
  void roll() {
    constexpr float room = 600, step = 97;  // room: the height of the list; step: some rows and a part of one
    const auto& s = *ui.list->scrolling;
    const bool isAtItsEnd = s.offset + room >= s.content - room;
    ui.list->scrollTo(isAtItsEnd ? 0 : s.offset + step);
  }
};
const Bench lists{
    "lists", [](Measure& m) {
      TestClient client;
      LongList many(10000);
      LongList few(100);
      m.compare("scrolling a list of 10,000 rows", [&] { many.roll(); }, "one of 100", [&] { few.roll(); }, {.mostTimesAsLong = 1.3});
      m.compare(
          "a frame in which a list gets new rows 100 times", [&] { few.showReversed(100); }, "once", [&] { few.showReversed(1); },
          {.mostTimesAsLong = 3});

      client.login(1, 300);
      the<ViewManager>().open("BossEqAwardCKView");
      constexpr i64 prizes = 300, sword = 1011030;
      constexpr int calls = 1, turns = 5;
      i64 id = 1000000;
      m.limit("300 prizes that arrive in a frame while their window is open",
              cost(
                  [&] {
                    for (i64 cell = 1; cell <= prizes; ++cell)
                      client.server(s2c::bag_update{.package_type = PACKAGE_TYPE_BOSS_PRIZE_STORAGE,
                                                    .item_ids = {++id},
                                                    .item_types = {sword},
                                                    .nums = {1},
                                                    .grids = {cell}});
                    client.step(0.05);
                  },
                  calls, turns),
              33, "ms");
    }};

const Bench redDots{"reddots", [](Measure& m) {
                      TestClient client;
                      constexpr i64 count = 500;
                      std::string tree = "id:i\tparent_id:i?\tsys_id:l\tmergetCnt:i?\tlimitLevel:i?\n";
                      for (i64 id = 1; id <= count; ++id) tree += text("%s\t%s\n", id, id / 8);
                      the<ConfigManager>().replace("RedDotConfig", tree);
                      RedDotManager dots;
                      i64 checks = 0;
                      for (i64 id = 1; id <= count; ++id)
                        dots.addCheck(id, [&checks, id] {
                          ++checks;
                          return checks % 7 == id % 7;  // a different result in most passes
                        });
                      m.limit("a pass over 500 red dots that change", cost([&] { dots.update(); }), 1.2, "ms");
                    }};
}  // namespace
