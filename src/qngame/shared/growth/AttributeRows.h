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
  void show(i64 id, int job, double times = 1);                    // 0: none; 0 times: what it would be, without a value
  void show(std::span<const i64> ids, int job, double times = 1);  // summed
  void show(const AttrEntries& entries, AttrShow how);
  void showNow(const Step& step, int job);  // before the first level, what that will give reads 0

 private:
  void fill(const AttrEntries& entries, AttrShow how, bool valued);
};
template <> inline constexpr reflect::Kind reflect::kindOf<AttributeRows> = reflect::Kind::Rows;
