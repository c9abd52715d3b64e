#pragma once
#include "core/ui/widget.h"
#include "qngame/shared/common/Item.h"
#include "qngame/trade/Record/messages.h"

struct FindRow {
  W self;
};
struct Finding {
  Written who{};
  std::string verb = "寻到";
  Item item{};
  bool operator==(const Finding&) const = default;
};
/// Lines that say who found what; a touch shows the item.
class FindList : public RowList<FindRow, Finding> {
 public:
  void show(std::vector<Finding> findings);
};
template <> inline constexpr reflect::Kind reflect::kindOf<FindList> = reflect::Kind::Rows;
std::string describe(const Finding& finding);
/// What the entries of a log say, the newest first. Entries without an item or its number are left out.
std::vector<Finding> findingsOf(const DrawLog& entries, std::string_view verb = "寻到");
