#include <deque>

#include "core/data/settings.h"
#include "core/run/game.h"
#include "core/sdk/sdkutil.h"
#include "core/ui/view.h"
#include "platform/draw/canvas.h"
#include "platform/widget/brush.h"
#include "platform/widget/screen.h"

namespace {
constexpr int inFront = 9999;  // an order above those of all views

Widget& addToScreen(Widget::Kind kind, std::string name, Rect place, int order) {
  Widget& w = the<Screen>().getRoot().add(std::make_unique<Widget>(kind, std::move(name)));
  w.setSize(place.width, place.height);
  w.setPosition(place.x, place.y);
  w.setOrder(order);
  return w;
}

struct Counted {
  size_t widgets = 0, acting = 0;  // acting: those on which an animation runs
};
void count(const Widget& w, Counted& sum) {
  ++sum.widgets;
  sum.acting += w.isActing();
  for (auto& child : w.children) count(*child, sum);
}

/// For developers, with the setting SHOWMEM: numbers along the lower edge of the screen, in front of everything, from the start on. At the
/// left are the last error, the frames in a second and the strokes that draw one; at the right memory, widgets, animations and the longest
/// frame. Between them, a curve shows how long each of the last frames took.
class Overlay : public Owner {
 public:
  Overlay() {
    listen<&Overlay::onFrame>();
    curve.opacity = 0.4f;
    curve.paint = [this](Brush& brush) { drawCurve(brush); };
    refresh();
    timer = every(1, [this] { refresh(); });
  }
  ~Overlay() {
    for (auto* w : {&memory, &frames, &fault, &curve}) w->removeSelf();
  }

 private:
  static Widget& add(Widget::Kind kind, std::string name, Rect place) {
    Widget& w = addToScreen(kind, std::move(name), place, inFront);
    w.restyle([](TextStyle& style) { style.edge = Skin::ink; });
    return w;
  }
  void onFrame(const Event::Frame& e) {
    ++frameCount;
    longest = std::max(longest, e.delta);
    times.push_back(e.delta);
    if (times.size() > shownTimes) times.pop_front();
  }
  void refresh() {
    Counted all;
    count(the<Screen>().getRoot(), all);
    constexpr double megabyte = 1024 * 1024;
    const auto& canvas = the<Screen>().getCanvas();
    memory.setText(text("mem:%.3f\naction:%d|%d\nnode:%d\ngmen:%.3f\nframe:%.1f ms", SdkUtil::getUsedMemory(), all.acting,
                        the<Screen>().countMoving(), all.widgets, double(canvas.getBytes()) / megabyte, longest * 1000));
    frames.setText(text("draw:%d\nfps:%d", strokes, frameCount));
    frameCount = 0;
    longest = 0;
    const auto& reports = the<ErrorLog>().reports;
    if (!reports.empty()) fault.setText(escapeMarkup(reports.back()));
  }
  /// Draws a column for each frame, from its own time to that of the frame before, so that all of them join to a curve. The two lines mark
  /// 30 and 90 frames a second.
  void drawCurve(Brush& brush) {
    strokes = the<Screen>().getCanvas().countStrokes();
    constexpr double highest = 0.05;  // seconds: a frame that takes longer reaches to the upper edge
    const auto heightOf = [](double seconds) { return curveHeight * float(1 - std::min(1., seconds / highest)); };
    for (const double rate : {30., 90.}) brush.fill({0, heightOf(1 / rate), shownTimes, 1}, Color::WHITE);
    for (size_t i = 1; i < times.size(); ++i) {
      const auto [top, bottom] = std::minmax(heightOf(times[i - 1]), heightOf(times[i]));
      brush.fill({float(i), top, 1, bottom - top + 1}, Color::GREEN);
    }
  }
  static constexpr size_t shownTimes = 480;
  static constexpr float curveHeight = 120;
  const float right = the<Screen>().getRoot().width, bottom = the<Screen>().getRoot().height;
  Widget& memory = add(Widget::Kind::Label, "memory", {right - 230, bottom - 140, 220, 130});
  Widget& frames = add(Widget::Kind::Label, "frames", {10, bottom - 60, 200, 50});
  Widget& fault = add(Widget::Kind::Label, "fault", {10, bottom - 150, 340, 90});
  Widget& curve = add(Widget::Kind::Panel, "frameTimes", {360, bottom - 5 - curveHeight, shownTimes, curveHeight});
  Timer timer;
  size_t strokes = 0;        // how many strokes drew what lies behind the curve
  std::deque<double> times;  // how long each of the last frames took, in seconds
  int frameCount = 0;        // since the last refresh
  double longest = 0;        // the longest frame since the last refresh, in seconds
};

/// With the setting SHOWMEM, opens the commands of the development server, for devices without a keyboard.
class GmButton {
 public:
  GmButton() {
    button.text = "GM";
    button.clicked = [] { the<ViewManager>().open("GmView"); };
  }
  ~GmButton() { button.removeSelf(); }

 private:
  Widget& button = addToScreen(Widget::Kind::Button, "btnGm", {the<Screen>().getRoot().width - 90, 80, 80, 40}, 0);
};

template <class T> void makeIfWanted(Run& run) {
  if (the<Config>().SHOWMEM) run.add<T>();
}
const Service<Overlay> overlay{Life::Run, 91, makeIfWanted<Overlay>};
const Service<GmButton> button{Life::Game, 91, makeIfWanted<GmButton>};
}  // namespace
