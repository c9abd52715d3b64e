#pragma once
#include "core/ui/widget.h"
#include "qngame/shared/common/GameConsts.h"

constexpr i64 successBurst = 79249;

/// Celebrates in a growth window what the server has raised or made: a burst so far beside the middle, and a shine where the piece stands.
void showSuccess(int beside, std::optional<ScreenPlace> piece = {});
void shine(W raised);   // alone, where nothing greater is to be said
void showWon(W prize);  // at which a wheel has stopped: with its sound
/// An attempt has been paid for and has changed nothing: a dull light on the piece, so far from the middle.
void showFailure(ScreenPlace piece);
