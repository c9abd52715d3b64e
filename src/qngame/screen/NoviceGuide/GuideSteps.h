#pragma once
#include "core/ui/view.h"

/// What the finger points at: a button of the main screen, or a widget of an open view. The first of these that is there counts.
struct ArrowTarget {
  i64 hudId = 0, RhudId = 0, RSkillIndex = 0;           // a system's button, an offer's, a skill's
  std::string_view viewName{}, widgetName{};            // an open view, and the widget in it
  Widget* (*widgetFunc)(BaseView& view) = nullptr;      // for a widget without a name of its own
  std::optional<std::pair<float, float>> rolePosFix{};  // a figure stands there beside the finger
};
/// One thing to touch. A real button does what it always does; `func` is for everything else.
struct GuideStep {
  ArrowTarget show;
  void (*func)() = nullptr;
  bool isHideFiger = false;  // no finger until the next step
  bool isAutoClose = false;  // five seconds after the last touch baseView closes
};
struct GuideChain {
  i64 guide;
  std::vector<GuideStep> steps;
  std::optional<double> stopAI{};    // pauses auto-battle: the stopTime of GuidePause::stopRoute()
  i64 time = 1;                      // how many touches the first step takes
  void (*beforeCreate)() = nullptr;  // once, before the finger shows
  std::string_view baseView{};
};
const GuideChain* getGuideChain(i64 guide);  // null: this guide has no finger

namespace Open {
struct guide_arrow_view {
  ArrowTarget show{};
};
}  // namespace Open
