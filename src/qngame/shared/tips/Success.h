#pragma once
#include "core/ui/widget.h"
#include "qngame/shared/common/GameConsts.h"

constexpr i64 successBurst = 79249;

/// Celebrates in a growth window that the server has raised or made something: with a burst, `x` pixels to the right of the screen's
/// middle, and a hammer's blow on the piece.
void showSuccess(int x, std::optional<ScreenPlace> placeOfPiece = {});
void shine(W raised);   // for a small success: only a light on what has risen
void showWon(W prize);  // a light and a sound for the prize at which a wheel has stopped
/// Shows that an attempt has failed, though it was paid for: a dull light on the piece.
void showFailure(ScreenPlace placeOfPiece);
