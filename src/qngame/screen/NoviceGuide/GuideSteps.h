#pragma once
#include "core/ui/view.h"

/// The target of the guide's finger: a button of the main screen, or a widget of an open view. If several are given, the first that is
/// there counts.
struct ArrowTarget {
  i64 hudId = 0;                                        // the button of a system
  i64 RhudId = 0;                                       // the button of an offer
  i64 RSkillIndex = 0;                                  // the button of a skill
  std::string_view viewName{}, widgetName{};            // the widget of that name in an open view
  Widget* (*widgetFunc)(BaseView& view) = nullptr;      // for a widget without a name of its own
  std::optional<std::pair<float, float>> rolePosFix{};  // the place of a figure that stands beside the finger
};
/// One thing to touch. A real button does what it always does; `func` is for other targets.
struct GuideStep {
  ArrowTarget show;
  void (*func)() = nullptr;
  bool isHideFiger = false;  // whether a touch hides the finger until it points at something again
  bool isAutoClose = false;  // whether baseView closes five seconds after the last touch
};
struct GuideChain {
  i64 guide;
  std::vector<GuideStep> steps;
  std::optional<double> stopAI{};    // if set, pauses auto-battle; the value is the stopTime of GuidePause::stopRoute()
  i64 time = 1;                      // how many touches the first step takes
  void (*beforeCreate)() = nullptr;  // called once, before the finger appears
  std::string_view baseView{};
};
const GuideChain* getGuideChain(i64 guide);  // null if this guide has no finger

namespace Open {
struct guide_arrow_view {
  ArrowTarget show{};
};
}  // namespace Open
