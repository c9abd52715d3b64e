#include "core/data/settings.h"
#include "core/run/game.h"
#include "core/sdk/sdkutil.h"
#include "core/ui/view.h"
#include "platform/widget/screen.h"

namespace {
size_t countNodes(const Widget& w) {
  size_t n = 1;
  for (auto& child : w.children) n += countNodes(*child);
  return n;
}

/// For developers, with the setting SHOWMEM. The lower right corner shows memory, widgets and the longest frame of each second, the left
/// one the last error. A button opens the commands of the development server, for devices without a keyboard.
class Overlay : public Owner {
 public:
  Overlay() {
    listen<&Overlay::onFrame>();
    button.text = "GM";
    button.clicked = [] { the<ViewManager>().open("GmView"); };
    refresh();
    timer = every(1, [this] { refresh(); });
  }
  ~Overlay() {
    for (auto* w : {&memory, &fault, &button}) w->removeSelf();
  }

 private:
  static Widget& add(Widget::Kind kind, std::string name, Rect place) {
    Widget& w = the<Screen>().getRoot().add(std::make_unique<Widget>(kind, std::move(name)));
    w.setSize(place.width, place.height);
    w.setPosition(place.x, place.y);
    return w;
  }
  void onFrame(const Event::Frame& e) { longest = std::max(longest, e.delta); }
  void refresh() {
    memory.setText(text("mem:%.3f\nnode:%d\nframe:%.1f ms", SdkUtil::getUsedMemory(), countNodes(the<Screen>().getRoot()), longest * 1000));
    longest = 0;
    const auto& reports = the<ErrorLog>().reports;
    if (!reports.empty()) fault.setText(escapeMarkup(reports.back()));
  }
  const float right = the<Screen>().getRoot().width, bottom = the<Screen>().getRoot().height;
  Widget& memory = add(Widget::Kind::Label, "memory", {right - 230, bottom - 100, 220, 90});
  Widget& fault = add(Widget::Kind::Label, "fault", {10, bottom - 100, 600, 90});
  Widget& button = add(Widget::Kind::Button, "btnGm", {right - 90, 80, 80, 40});
  Timer timer;
  double longest = 0;  // the longest frame since the last refresh, in seconds
};
const Service<Overlay> overlay{Life::Game, 91, [](Run& run) {
                                 if (the<Config>().SHOWMEM) run.add<Overlay>();
                               }};
}  // namespace
