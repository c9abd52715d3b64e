#pragma once
#include "core/ui/widget.h"
#include "qngame/contests/Rank/RankController.h"

struct RankRow {
  W order, name, value;
};
/// A list of ranks in a layout; the first three have colours of their own.
///   ui.ranks.show(the<RankController>().getRankData(RANK_TYPE_LEVEL), [](i64 level) { return text("%s级", level); });
class RankList : public RowList<RankRow, RankEntry> {
 public:
  void show(const std::vector<RankEntry>& entries, std::function<std::string(i64)> valueText = {});
};
/// The first three places have pictures and colours of their own, all others a number.
constexpr std::string_view COLOR_LAB[] = {"#df0e0a", "#ed750b", "#ba26ed"};
void showPlace(W picture, W number, i64 order);
std::string_view colourOfPlace(i64 order, std::string_view others = "#a7805d");
template <> inline constexpr reflect::Kind reflect::kindOf<RankList> = reflect::Kind::Rows;
