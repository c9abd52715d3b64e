#include "qngame/shared/tips/Success.h"

#include "core/ui/audio.h"
#include "qngame/shared/character/Attempts.h"
#include "qngame/shared/tips/TipController.h"

void showSuccess(int beside, std::optional<ScreenPlace> placeOfPiece) {
  constexpr int below = 56;
  auto& tips = the<TipController>();
  tips.showEffect(successBurst, beside, below);
  if (placeOfPiece) tips.showEffect(hammerBlow, placeOfPiece->x, placeOfPiece->y);
  the<Audio>().playOpSucEffect(0);  // the sound of any success
}
void shine(W raised) {
  constexpr int burst = 79488;
  raised->effect(burst);
}
void showWon(W prize) {
  shine(prize);
  the<Audio>().playOpSucEffect(0);  // the sound of any success
}
void showFailure(ScreenPlace placeOfPiece) {
  the<TipController>().showEffect(failedAttempt, placeOfPiece.x, placeOfPiece.y);
  the<Audio>().playEffect("fail");
}
