#pragma once
#include "core/ui/widget.h"
#include "qngame/ActManager/Act.h"
#include "qngame/ActManager/messages.h"

/// What a draw can bring, as its page lists it.
struct DrawPrize {
  i64 itemtype, num;
  std::optional<bool> doubled, sure;
};
void showWon(const Event::PuzzleResult& won, int perLine = 0);
void showDrawPrize(W icon, W mark, const DrawPrize& prize, bool allDoubled = false);
