#pragma once
#include "core/ui/view.h"

/// What the finger points at: a button of the main screen, or a widget of an open view. The first that is there counts.
struct ArrowTarget {
  i64 hudId = 0, RhudId = 0, RSkillIndex = 0;           // a system's button, an offer's, a skill's
  std::string_view viewName{}, widgetName{};            // of that view
  Widget* (*widgetFunc)(BaseView& view) = nullptr;      // where the widget has no name of its own
  std::optional<std::pair<float, float>> rolePosFix{};  // a figure stands there beside the finger
};
/// One thing to touch. Real buttons do what they do; `func` is for all else.
struct GuideStep {
  ArrowTarget show;
  void (*func)() = nullptr;
  bool isHideFiger = false;  // no finger until the next step
  bool isAutoClose = false;  // five seconds after the last touch baseView closes
};
struct GuideChain {
  i64 guide;
  std::vector<GuideStep> steps;
  std::optional<double> stopAI{};    // auto-battle waits; as many seconds longer as it is below 0
  i64 time = 1;                      // touches of the first step
  void (*beforeCreate)() = nullptr;  // once, before the finger shows
  std::string_view baseView{};
};
const GuideChain* getGuideChain(i64 guide);  // null: this guide has no finger

namespace Open {
struct guide_arrow_view {
  ArrowTarget show{};
};
}  // namespace Open
