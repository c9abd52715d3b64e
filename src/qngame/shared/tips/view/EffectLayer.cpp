#include "core/ui/view.h"
#include "platform/draw/pictures.h"
#include "platform/widget/brush.h"
#include "qngame/shared/tips/tipViews.h"
#include "qngame/shared/tips/view/quiet.h"

namespace {
/// Bursts and flying pictures over everything else. The layer stays open and takes no touches. In front of a small window there is no
/// burst: the player reads the window, which shows the success itself. When a result comes, pictures that fly to the main screen vanish:
/// they would cross the result.
class EffectLayer : public BaseView {
  struct {
    W place, flying;
  } ui = bound();

 public:
  EffectLayer() { listen<&EffectLayer::onWindow>(); }
  void updateView(const Open::EffectLayer& how) {
    if (how.effect) burst(int(how.effect), float(how.x), float(how.y));
    if (how.fly) fly(*how.fly);
    if (how.show) show(*how.show);
  }

 private:
  static constexpr float middleX = 640, middleY = 360;
  static bool isSmallWindowOpen() {
    constexpr float page = 850;  // windows from this width on have room for a burst
    auto* window = the<ViewManager>().isWindowOpen() ? the<ViewManager>().getFrontWindow() : nullptr;
    return window && window->root().width < page;
  }
  void burst(int effect, float x, float y) {
    ui.place->setVisible(!isSmallWindowOpen());
    Widget& light = ui.place->play({.id = effect});
    light.setPosition(light.x + x, light.y + y);
  }
  void onWindow(const Event::UIShow&) {
    if (isSmallWindowOpen()) ui.place->setVisible(false);
    if (!the<ViewManager>().isShowingResult()) return;
    for (auto& picture : root().children)  // those that are flying would cross the result
      if (picture->isActing()) picture->setVisible(false);
  }
  static Rect rectOf(W w) { return w.widget ? w->getWorldRect() : Rect{middleX, middleY, 0, 0}; }
  Widget& copyOf(W sample, Rect at) {
    Widget& w = root().add(sample->clone());
    w.setVisible(true);
    w.setPosition(at.x + (at.width - w.width) / 2, at.y + (at.height - w.height) / 2);
    return w;
  }
  static Action moveInto(const Widget& w, Rect at, double seconds) {
    return Action::moveTo(seconds, at.x + (at.width - w.width) / 2, at.y + (at.height - w.height) / 2).smooth();
  }
  static Action removal(Widget& w) {
    return Action::call([&w] { w.removeSelf(); });
  }
  void fly(const TipFly& how) {
    for (int i = 0; i < how.count; ++i) {
      Widget& w = copyOf(ui.flying, rectOf(how.from));
      if (the<Pictures>().has(how.iconPath))
        w.setPictureName(how.iconPath);
      else
        w.paint = [&w](Brush& brush) { drawSpark(brush, w); };
      w.runAction(Action::sequence({Action::delay(0.08 * i), moveInto(w, rectOf(how.to), 0.7), removal(w)}));
    }
  }
  static void drawSpark(Brush& brush, const Widget& w) {
    for (const float around : {0.f, 0.25f, 0.38f})
      brush.pool(Skin::gold, {around * w.width, around * w.height, (1 - 2 * around) * w.width, (1 - 2 * around) * w.height});
  }
  void show(const TipPicture& how) {
    constexpr Rect middle{middleX, middleY, 0, 0};
    constexpr Rect besideFight{900, 520, 0, 0};  // between the popups and the upper line of skills
    const bool isOverWindow = the<ViewManager>().isWindowOpen();
    Widget& w = copyOf(ui.flying, isOverWindow ? middle : besideFight);
    w.setPictureName(how.picture);
    if (!how.words.empty()) {
      w.setText(how.words);
      w.setPosition(w.x - w.width / 2, w.y);
      w.setSize(2 * w.width, w.height);
    }
    std::vector<Action> way = isOverWindow ? wayFromMiddle(w, how.to) : wayAroundFight(w, how.to);
    if (how.effect && how.to.widget) {
      way.push_back(Action::call([&w, effect = how.effect] {
        w.setPictureName("");
        w.effect(int(effect));
      }));
      way.push_back(Action::delay(Widget::Playing::burst));
    }
    way.push_back(removal(w));
    w.runAction(Action::sequence(std::move(way)));
  }
  static std::vector<Action> wayFromMiddle(const Widget& w, W to) {
    const Action end = to.widget ? moveInto(w, rectOf(to), 0.8) : Action::fadeOut(0.3);
    return {Action::scaleTo(0.25, 1.5), Action::delay(0.5), Action::scaleTo(0.2, 1), end};
  }
  /// The picture flies up beside the fight, along the top below the buttons there, and down to its place.
  static std::vector<Action> wayAroundFight(const Widget& w, W to) {
    constexpr Rect top{900, 152, 0, 0};
    std::vector<Action> way{Action::scaleTo(0.25, 1.5), Action::delay(0.5), Action::scaleTo(0.2, 0.6), moveInto(w, top, 0.3)};
    if (to.widget) {
      const Rect place = rectOf(to);
      way.push_back(moveInto(w, {place.x, top.y, place.width, 0}, 0.3));
      way.push_back(moveInto(w, place, 0.2));
    } else {
      way.push_back(Action::fadeOut(0.3));
    }
    return way;
  }
};
const View<EffectLayer> view{{.order = UI_ORDER_TIP + 70, .style = Style::None, .allwayAlive = true, .isSilent = silent}};
}  // namespace
