#pragma once
#include "core/ui/widget.h"
#include "qngame/events/ActManager/Act.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/trade/Record/messages.h"

/// A possible prize of a draw, as its page lists it.
struct DrawPrize {
  i64 itemtype, num;
  std::optional<bool> double_;  // whether the prize is marked 稀有, rare
  std::optional<bool> sure;     // whether it is marked 大奖, grand prize
  bool operator==(const DrawPrize&) const = default;
};
/// Opens a window with the prizes of a draw. perLine: how many prizes stand in a row; 0: as many as fit.
void showPrizesOf(const Event::PuzzleResult& won, int perLine = 0);
struct DrawMarks {
  bool allDoubled = false;                   // whether all prizes are doubled now, and marked 双倍
  std::string_view grand = "fs_pic_16.png";  // the picture that marks a grand prize
};
/// Shows the prize in `icon`, and in `mark` whether it is a special one.
void showDrawPrize(W icon, W mark, const DrawPrize& prize, const DrawMarks& marks = {});

DrawLog newestOf(DrawLog entries, size_t most = 21);  // the newest entries of a log about prizes won by players
/// Shows an entry of such a log as a line: the player's name, what they did (`did`), and the item, which a touch on its name shows.
/// itemColour: the colour of that name; "": that of the item's quality.
void showWinner(W line, const s2c::record_info& entry, std::string_view did, bool withNumber = true, std::string_view itemColour = {});
