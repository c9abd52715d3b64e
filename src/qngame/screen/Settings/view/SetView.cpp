/*
 * Connects the widgets of the settings window with setController, which holds the values.
 * Checkboxes and sliders take their state from there, and each click or drag writes back at once
 * under its SetKey, so nothing is left to save on closing. Leaving asks for confirmation before
 * LoginController takes the player back.
 */
#include "core/ui/controls.h"
#include "core/ui/view.h"
#include "platform/draw/paintings.h"
#include "qngame/screen/Login/LoginController.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/tips/TipController.h"

namespace {
constexpr int SYS_SETTINGS = 211;

class SetView : public BaseView {
  struct Switch {
    SetKey key;
    std::string_view text;
    // The key alone identifies a switch; its text doesn't count.
    bool operator==(const Switch& o) const { return key == o.key; }
  };
  struct Line {
    W lab, check;
  };
  struct {
    W music, musicVolume, effects, effectsVolume, btnLeave, credits;
    RowList<Line, Switch> switches;
  } ui = bound();
  setController& settings = the<setController>();

 public:
  SetView() {
    onClick<&SetView::setMusic>(ui.music);
    onClick<&SetView::setEffects>(ui.effects);
    onClick<&SetView::leave>(ui.btnLeave);
    addSlider(ui.musicVolume, SET_TYPE_MUSIC_VALUE);
    addSlider(ui.effectsVolume, SET_TYPE_EFFECT_VALUE);
    // The check is read from the settings at each draw, so the redraw after a click shows the
    // stored state.
    ui.switches.onDraw([this](Line& line, const Switch& s) {
      line.lab->setText(std::string(s.text));
      line.check->checked = settings.getValueByKey(s.key) == 1;
    });
    ui.switches.onClick([this](const Switch& s) {
      // Only 1 counts as on: a stored 1 becomes false, and any other value becomes true.
      settings.setSetValue(s.key, settings.getValueByKey(s.key) != 1);
      ui.switches.redraw();
    });
  }
  void updateView() {
    if (the<Paintings>().areHere())
      ui.credits->setText(
          "画作：flare-game (CC BY-SA 3.0)，Battle for Wesnoth (GPL, CC BY-SA)<br/>动物：Tux Paint Stamps (GPL)，题字：霞鹜文楷 (OFL)");
    ui.music->checked = settings.isPlayMusic();
    ui.effects->checked = settings.isPlayEffect();
    ui.switches.show({{SET_TYPE_AUTO_LJ, "自动释放传奇技能"}, {SET_TYPE_SET_VIEW_SQ_TREASURE, "宝库挂机时自动开箱"}});
  }

 private:
  void leave() {
    the<TipController>().showConfirm(this, {.text = "确定返回登录界面吗？", .onFirst = [] { the<LoginController>().returnToLogin(); }});
  }
  void setMusic() { settings.setSetValue(SET_TYPE_MUSIC, *ui.music->checked); }
  void setEffects() { settings.setSetValue(SET_TYPE_EFFECT, *ui.effects->checked); }
  Debounce tryEffects{this, 0.15, [] { the<Audio>().playEffect("pick"); }};  // plays a sound, so that players hear the new volume
  // Places the slider at the stored value, on a scale of 0 to 100. This happens once, in the
  // constructor; updateView doesn't move the sliders.
  void addSlider(W holder, SetKey key) {
    constexpr double full = 100;
    auto& slider = holder->own<widgetSlider>();
    slider.show(double(settings.getValueByKey(key)), full);
    slider.onProChange([this, &slider, key](double share) {
      // The share runs from 0 to 1 and is stored as a rounded whole number: 0.456 becomes 46.
      settings.setSetValue(key, std::llround(share * full));
      // Shows the share as it was dragged, not the rounded value, so the knob stays under the
      // finger.
      slider.show(share, 1);
      if (key == SET_TYPE_EFFECT_VALUE) tryEffects();
    });
  }
};
const View<SetView> view{{.style = Style::Prop, .sys_id = {SYS_SETTINGS}}};
}  // namespace
