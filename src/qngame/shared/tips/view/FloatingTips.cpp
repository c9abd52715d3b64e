#include "core/ui/sample.h"
#include "core/ui/view.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/tipViews.h"
#include "qngame/shared/tips/view/quiet.h"

namespace {
constexpr size_t lines = 4;

/// Lines that come one below the other and go by themselves, the oldest first.
template <class What> class Passing : public BaseView {
 protected:
  void add(What what, double seconds) {
    if (shown.size() == lines) leave();
    shown.push_back({std::move(what), after(seconds, [this] { leave(); })});
    draw();
    auto& line = lineAt(shown.size() - 1);
    line.opacity = 0;
    line.runAction(Action::fadeIn(0.15));
  }
  virtual Widget& lineAt(size_t i) = 0;
  virtual void fill(size_t i, const What& what) = 0;

 private:
  void leave() {
    shown.erase(shown.begin());
    if (shown.empty()) return close();
    draw();
  }
  void draw() {
    for (size_t i = 0; i < lines; ++i) {
      lineAt(i).setVisible(i < shown.size());
      if (i < shown.size()) fill(i, shown[i].what);
    }
  }
  struct Line {
    What what;
    Timer end;
  };
  std::vector<Line> shown;
};

class FloatingTips : public Passing<std::string> {
  struct Line {
    W self, lab;
  };
  struct {
    Line line_1, line_2, line_3, line_4;
  } ui = bound();
  std::array<Line*, lines> all{&ui.line_1, &ui.line_2, &ui.line_3, &ui.line_4};
  Widget& lineAt(size_t i) override { return *all[i]->self; }
  void fill(size_t i, const std::string& text) override { all[i]->lab->setText(text); }

 public:
  void updateView(const Open::FloatingTips& how) {
    if (!how.text.empty()) add(how.text, 2.5);
  }
};
const View<FloatingTips> tips{{.order = UI_ORDER_TIP + 90, .style = Style::None, .allwayAlive = true, .isSilent = silent}};
const Sample sample{Open::FloatingTips{"强化成功"}};

/// What has come into the bag.
class GainTips : public Passing<ItemGain> {
  struct Line {
    W self, icon, lab;
  };
  struct {
    Line line_1, line_2, line_3, line_4;
  } ui = bound();
  std::array<Line*, lines> all{&ui.line_1, &ui.line_2, &ui.line_3, &ui.line_4};
  Widget& lineAt(size_t i) override { return *all[i]->self; }
  void fill(size_t i, const ItemGain& gain) override {
    all[i]->icon->setPictureName(getItemIcon(gain.item_type));
    all[i]->lab->setText(text("获得 %s ×%s", getItemNameTxt(gain.item_type), gain.item_num));
  }

 public:
  void updateView(const Open::GainTips& how) {
    if (how.gain.item_type) add(how.gain, 3);
  }
};
const View<GainTips> gains{{.order = UI_ORDER_TIP + 80, .style = Style::None, .allwayAlive = true, .isSilent = silent}};
const Sample sample2{Open::GainTips{{60020001, 5}}};
}  // namespace
