#pragma once
#include "core/ui/widget.h"
#include "qngame/shared/common/GameConsts.h"

constexpr i64 successBurst = 79249;

/// How a growth window celebrates that the server has raised or made something: by a burst, or also by the blow of a hammer. Both play on
/// the widget that shows the thing.
enum class Success { Burst, BurstAndBlow };
void showSuccess(W raised, Success how);
i64 countSuccesses();  // how many successes the server has reported: if the count has risen, what was requested has succeeded
/// Lets a button rest whose press has sent a request. If the server answers with a success, celebrates it on `raised`, a widget that must
/// not end before the button.
void celebrateAnswer(W button, W raised, Success how);
void shine(W raised);   // for a small success: only a light on what has risen
void showWon(W prize);  // a light and a sound for the prize at which a wheel has stopped
/// Shows that an attempt has failed, though it was paid for: a dull light on the piece.
void showFailure(ScreenPlace placeOfPiece);
