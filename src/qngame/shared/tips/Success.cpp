#include "qngame/shared/tips/Success.h"

#include "core/ui/audio.h"
#include "qngame/shared/character/Attempts.h"
#include "qngame/shared/tips/TipController.h"

void showSuccess(int x, std::optional<ScreenPlace> placeOfPiece) {
  constexpr int y = 56;  // like x, measured from the middle of the screen
  auto& tips = the<TipController>();
  tips.showEffect(successBurst, x, y);
  if (placeOfPiece) tips.showEffect(hammerBlow, placeOfPiece->x, placeOfPiece->y);
  the<Audio>().playOpSucEffect();
}
void shine(W raised) {
  constexpr int burst = 79488;
  raised->effect(burst);
}
void showWon(W prize) {
  shine(prize);
  the<Audio>().playOpSucEffect();
}
void showFailure(ScreenPlace placeOfPiece) {
  the<TipController>().showEffect(failedAttempt, placeOfPiece.x, placeOfPiece.y);
  the<Audio>().playEffect("fail");
}
