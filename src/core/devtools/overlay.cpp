#include "core/devtools/memdetect.h"
#include "core/run/game.h"
#include "core/run/settings.h"
#include "platform/widget/screen.h"

namespace {
size_t countNodes(const Widget& w) {
  size_t n = 1;
  for (auto& child : w.children) n += countNodes(*child);
  return n;
}

/// Memory, widgets and the longest frame of each second, in the lower right corner. For developers, by the setting SHOWMEM.
class Overlay : public Owner {
 public:
  Overlay() {
    listen<&Overlay::onFrame>();
    Widget& root = the<Screen>().getRoot();
    label = &root.add(std::make_unique<Widget>(Widget::Kind::Label, "memory"));
    label->setSize(220, 90);
    label->setPosition(root.width - 230, root.height - 100);
    showMemUsage();
    timer = every(1, [this] { showMemUsage(); });
  }
  ~Overlay() { label->removeSelf(); }

 private:
  void onFrame(const Event::Frame& e) { longest = std::max(longest, e.delta); }
  void showMemUsage() {
    constexpr double megabyte = 1 << 20;
    label->setText(text("mem:%.3f\nnode:%d\nframe:%.1f ms", double(Memdetect::heapInUse()) / megabyte, countNodes(the<Screen>().getRoot()),
                        std::exchange(longest, 0) * 1000));
  }
  Widget* label;
  Timer timer;
  double longest = 0;
};
const Service<Overlay> overlay{Life::Game, 91, [](Run& run) {
                                 if (the<Config>().SHOWMEM) run.add<Overlay>();
                               }};
}  // namespace
