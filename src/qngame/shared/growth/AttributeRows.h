#pragma once
#include "core/ui/composite.h"
#include "qngame/shared/character/AttributeText.h"

/// Attributes as a list of the layout, whose row has the labels attrname and attrvalue.
struct AttributeRow {
  W attrname, attrvalue;
};
struct AttributeWords {
  std::string name, value;
};
class AttributeRows : public RowList<AttributeRow, AttributeWords> {
 public:
  void show(i64 id, int job);  // 0: none
  void show(const AttrEntries& entries, AttrShow how);
};
template <> inline constexpr reflect::Kind reflect::kindOf<AttributeRows> = reflect::Kind::Rows;
