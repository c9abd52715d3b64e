#pragma once
#include "core/ui/widget.h"
#include "qngame/shared/common/Item.h"
#include "qngame/trade/Record/messages.h"

struct FindRow {
  W self;
};
/// How a line says that somebody found something. Without a colour of its own, a word has that of the line.
struct FindStyle {
  std::string_view verb = "寻到", verbColour{}, whoColour{};
  bool operator==(const FindStyle&) const = default;
};
struct Finding {
  Written who{};
  Item item{};
  FindStyle style{};
  bool operator==(const Finding&) const = default;
};
/// Lines that say who found what; a touch shows the item. The row of the layout is a label, or a panel with the label `line` and the
/// picture `itembg`, which lies behind every second line.
class FindList : public RowList<FindRow, Finding> {
 public:
  void show(std::vector<Finding> findings);
};
template <> inline constexpr reflect::Kind reflect::kindOf<FindList> = reflect::Kind::Rows;
std::string describe(const Finding& finding);
/// What the entries of a log say, the newest first. Entries without an item or its number are left out.
std::vector<Finding> findingsOf(const DrawLog& entries, const FindStyle& style = {});
