/*
 * Plays an effect at an offset from the middle of the screen and lets pictures fly from one widget
 * to another. One request may ask for both, either or neither.
 */
#include "core/view.h"
#include "qngame/services/tipViews.h"
#include "qngame/services/view/quiet.h"

namespace {
/// Bursts and flying pictures over everything else. It stays open and takes no touches.
class EffectLayer : public BaseView {
  struct {
    W place, flying;
  } ui = bound();

 public:
  // This widget is just the pattern for the clones, which are made visible one by one.
  EffectLayer() { ui.flying->setVisible(false); }
  void updateView(const Open::EffectLayer& how) {
    if (how.effect) {
      ui.place->setPosition(middleX + float(how.x), middleY + float(how.y));
      ui.place->effect(int(how.effect));
    }
    if (how.fly) fly(*how.fly);
  }

 private:
  static constexpr float middleX = 640, middleY = 360;
  // Without a widget, a rectangle of no size at 640, 360 stands in, so the flight starts or ends
  // there.
  static Rect rectOf(W w) { return w.widget ? w->getWorldRect() : Rect{middleX, middleY, 0, 0}; }
  void fly(const TipFly& how) {
    const Rect from = rectOf(how.from), to = rectOf(how.to);
    for (int i = 0; i < how.count; ++i) {
      Widget& w = root().add(ui.flying->clone());
      w.setPictureName(how.picture);
      w.setVisible(true);
      w.setPosition(from.x + from.width / 2 - w.width / 2, from.y + from.height / 2 - w.height / 2);
      // Starts are staggered: the fifth picture waits 0.32 and arrives at 1.02. Each clone removes
      // itself on arrival.
      w.runAction(Action::sequence({Action::delay(0.08 * i),
                                    Action::moveTo(0.7, to.x + to.width / 2 - w.width / 2, to.y + to.height / 2 - w.height / 2).smooth(),
                                    Action::call([&w] { w.removeSelf(); })}));
    }
  }
};
const View<EffectLayer> view{{.order = UI_ORDER_TIP + 70, .style = Style::None, .allwayAlive = true, .isSilent = silent}};
}  // namespace
