/*
 * Lays a dark overlay with one opening over the game and walks the player through it in stages.
 * The current stage decides what updateGuide() builds, and goOn() is the single way forward,
 * whether it is called by a touch area, by btnGuide or by autoTimer. It presses the real widget of
 * the other view, then builds the next stage or closes the guide. Widgets of other views are
 * looked up again at each step and not kept.
 */
#include "core/ui/sample.h"
#include "qngame/screen/Enemies/messages.h"
#include "qngame/screen/NoviceGuide/GuidePause.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/common/GameConsts.h"
#include "qngame/shared/tips/view/quiet.h"

namespace {
/// A guide to the PK modes: first to the button on the main screen, then to a mode. It goes on by itself if the player touches nothing for
/// some seconds.
class pkGuide : public BaseView {
  struct {
    std::array<W, 4> dark;  // the dark areas around the widget that the player should touch
    W guideOne, bg, btnGuide, ClickLayer, ImgLayer;
  } ui = bound();
  enum Stage { Intro = 1, PkButton, ModeChoice } stage = PkButton;
  static constexpr Colour shade{0, 0, 0, 200};
  // Serves both as a PK mode and as the number of a button in HudPkModel, where every button but
  // the last stands for the mode of the same number.
  static constexpr i64 suggested = PK_MODE_TEAM;
  Timer autoTimer;

 public:
  pkGuide() {
    the<GuidePause>().stopRoute();
    for (W side : ui.dark) side->background = shade;
    ui.bg->background = shade;
    onClick<&pkGuide::goOn>(ui.btnGuide, suggested);
  }
  void updateView(const Open::pkGuide& how) {
    if (how.intro) stage = Intro;
    updateGuide();
  }
  // Otherwise the timer could still press a button on the player's behalf while the guide is
  // hidden.
  void onHide() override { autoTimer.stop(); }
  void onClose() override { the<GuidePause>().startToDoTask(); }

 private:
  void updateGuide() {
    constexpr double patience = 5;
    // This may destroy the very area whose touch is running goOn(), so that area's handler must
    // not use its captures after the call.
    ui.ClickLayer->destroyChildren();
    ui.ImgLayer->destroyChildren();
    for (W side : ui.dark) side->setVisible(false);
    ui.guideOne->setVisible(stage == Intro);
    if (stage == PkButton)
      if (const Widget* button = pkButton()) {
        cutHole(*button);
        addArea(*button, suggested);
      }
    if (stage == ModeChoice)
      if (auto* modes = the<ViewManager>().open("HudPkModel")) {
        cutHole(modes->root().child("BG"));
        for (i64 n = 1; n <= PK_MODE_END; ++n) addArea(modeButton(*modes, n), n);
        mark(modeButton(*modes, suggested));
      }
    autoTimer = after(patience, [this] { goOn(suggested); });
  }
  // The mode matters only at ModeChoice; earlier stages ignore it. If the menu has already been
  // closed by then, nothing is pressed and the guide just closes.
  void goOn(i64 mode) {
    if (stage == ModeChoice) {
      if (auto* modes = the<ViewManager>().getOpenedUI("HudPkModel")) press(modeButton(*modes, mode));
      return close();
    }
    if (stage == PkButton) {
      Widget* button = pkButton();
      if (!button) return;
      press(*button);
    }
    stage = stage == Intro ? PkButton : ModeChoice;
    updateGuide();
  }
  static void press(const Widget& button) {
    const auto clicked = button.clicked;  // a copy, since the call may destroy the button
    clicked();
  }
  static Widget& modeButton(BaseView& modes, i64 n) { return modes.root().child(text("mode%s", n)); }
  static Widget* pkButton() {
    auto* head = the<ViewManager>().getOpenedUI("HudRoleView");
    return head ? &head->root().child("pkBtn") : nullptr;
  }

  // Converts to coordinates relative to this view: a target at world x 500 in a view that begins
  // at 100 gets x 400.
  Rect placeOf(const Widget& target) const {
    const Rect at = target.getWorldRect();
    const Rect here = widgets.getWorldRect();
    return {at.x - here.x, at.y - here.y, at.width, at.height};
  }
  static void place(Widget& w, const Rect& at) {
    w.setPosition(at.x, at.y);
    w.setSize(at.width, at.height);
  }
  // The side strips are only as high as the hole, so the translucent strips never overlap and
  // darken twice. In a view of 1000 by 600, a target at (100, 200) of 50 by 40 gives a top strip
  // 200 high, a bottom one from 240, a left one 100 wide and a right one from 150.
  void cutHole(const Widget& target) {
    const Rect hole = placeOf(target);
    const float right = hole.x + hole.width;
    const float bottom = hole.y + hole.height;
    const float wide = widgets.width;
    const float high = widgets.height;
    const Rect sides[] = {{0, 0, wide, hole.y},
                          {0, bottom, wide, high - bottom},
                          {0, hole.y, hole.x, hole.height},
                          {right, hole.y, wide - right, hole.height}};
    for (size_t i = 0; i < ui.dark.size(); ++i) {
      place(*ui.dark[i], sides[i]);
      ui.dark[i]->setVisible(true);
    }
  }
  void addArea(const Widget& target, i64 mode) {
    constexpr i64 finger = 79389;
    auto& area = ui.ClickLayer->add(std::make_unique<Widget>(Widget::Kind::Panel));
    place(area, placeOf(target));
    area.clicked = [this, mode] { goOn(mode); };
    if (mode == suggested) addEffect(W{&area}, finger, {.scale = 0.67F});
  }
  void mark(const Widget& target) {
    auto& picture = ui.ImgLayer->add(std::make_unique<Widget>(Widget::Kind::Picture));
    picture.setPictureName("common_select_1.png");
    place(picture, placeOf(target));
  }
};
const View<pkGuide> view{{.order = UI_ORDER_TIP + 1, .style = Style::None, .allwayAlive = true, .isSilent = silent}};
const Sample sample{Open::pkGuide{.intro = true}};
}  // namespace
