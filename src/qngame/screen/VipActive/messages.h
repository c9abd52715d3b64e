#pragma once
#include "qngame/shared/Hud/messages.h"

/// A bubble beside a button of the main screen that points to what the button offers. Its view has a widget tipNode, which is put there.
///   const Promotion gift{MODULE_VIPZC, "guide_vipzc_view", 3, [] { return the<VipActiveController>().getVipActiveStage() > 0; }};
/// Of those with a rank only the first one shows, the smaller rank before the larger.
struct Promotion : Registered<Promotion> {
  Promotion(
      HudButton button, std::string_view view, std::optional<i64> rank = {}, bool (*check)() = [] { return true; })
      : Registered(button), button(button), view(view), rank(rank), check(check) {}
  HudButton button;
  std::string_view view;
  std::optional<i64> rank;
  bool (*check)();
};

namespace Open {
struct VipActive {
  i64 stage = 0;  // 0: the first one with a gift left
};
}  // namespace Open
