#pragma once
#include "core/ui/composite.h"
#include "qngame/shared/character/AttributeText.h"

struct Step;

/// Attributes as a list of the layout, whose row has the labels attrname and attrvalue.
struct AttributeRow {
  W attrname, attrvalue;
};
struct AttributeWords {
  std::string name, value;
  bool operator==(const AttributeWords&) const = default;
};
class AttributeRows : public RowList<AttributeRow, AttributeWords> {
 public:
  void show(i64 id, int job, double times = 1);                    // id 0: no rows; times 0: each value reads 0
  void show(std::span<const i64> ids, int job, double times = 1);  // the sums of all of them
  void show(const AttrEntries& entries, AttrShow how);
  /// What the level before the step gives; at level 0, what the step will give, with 0 as each value.
  void showNow(const Step& step, int job);

 private:
  void fill(const AttrEntries& entries, AttrShow how, bool valued);
};
template <> inline constexpr reflect::Kind reflect::kindOf<AttributeRows> = reflect::Kind::Rows;
