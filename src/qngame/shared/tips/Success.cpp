/*
 * Plays lights and sounds for what has been raised, won or failed. celebrateAnswer lets the button
 * rest and hands over countSuccesses uncalled, so that the count can be read again later; if it
 * changes, showSuccess celebrates, unless the widget is no longer shown.
 */
#include "qngame/shared/tips/Success.h"

#include "core/ui/audio.h"
#include "qngame/shared/character/Attempts.h"
#include "qngame/shared/character/GlobalController.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/tips/TipController.h"

void showSuccess(W raised, Success how) {
  if (!raised->isShown()) return;  // the player has turned to another tab before the answer came
  raised->effect(successBurst);
  if (how == Success::BurstAndBlow) raised->effect(hammerBlow);
  the<Audio>().playOpSucEffect();
}
i64 countSuccesses() { return the<GlobalController>().getSuccesses(); }
void celebrateAnswer(W button, W raised, Success how) {
  restUntilAnswer({button}, ifChanges(countSuccesses, [raised, how] { showSuccess(raised, how); }));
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
  // Goes through the tip layer, since only a screen position is given, no widget.
  the<TipController>().showEffect(failedAttempt, placeOfPiece.x, placeOfPiece.y);
  the<Audio>().playEffect("fail");
}
