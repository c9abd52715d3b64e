#pragma once
#include "core/ui/widget.h"
#include "qngame/events/ActManager/Act.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/trade/Record/messages.h"

/// A possible prize of a draw, as its page lists it.
struct DrawPrize {
  i64 itemtype, num;
  std::optional<bool> doubled, sure;  // doubled: whether the prize is marked 稀有, rare; sure: whether it is marked 大奖, grand prize
  bool operator==(const DrawPrize&) const = default;
};
void showWon(const Event::PuzzleResult& won, int perLine = 0);
void showDrawPrize(W icon, W mark, const DrawPrize& prize, bool allDoubled = false);

/// The newest entries of a log about prizes won by players. A touch on an item's name shows the item.
DrawLog newestOf(DrawLog entries, size_t most = 21);
void showWinner(W line, const s2c::record_info& entry, std::string_view did, bool counts = true);
