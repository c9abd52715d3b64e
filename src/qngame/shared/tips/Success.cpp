#include "qngame/shared/tips/Success.h"

#include "core/ui/audio.h"
#include "qngame/shared/tips/TipController.h"

void showSuccess(int beside, std::optional<ScreenPlace> piece) {
  constexpr int below = 56;
  constexpr i64 shine = 79498;
  auto& tips = the<TipController>();
  tips.showEffect(successBurst, beside, below);
  if (piece) tips.showEffect(shine, piece->x, piece->y);
  the<Audio>().playOpSucEffect(0);  // a success like any other
}
void showFailure(int above) {
  constexpr i64 unchanged = 79496;
  the<TipController>().showEffect(unchanged, 0, -above);
  the<Audio>().playEffect("fail");
}
