#pragma once
#include "core/ui/composite.h"
#include "qngame/shared/character/AttributeText.h"

struct Step;

struct AttributeRow {
  W attrname, attrvalue;
};
struct AttributeWords {
  std::string name, value;
  bool operator==(const AttributeWords&) const = default;
};
/// A list of attributes in a layout. Its row has the labels attrname and attrvalue. A page with colours of its own names them in its
/// constructor: ui.attributes.colours = {"#a7805d", "#e1e1e1"};
class AttributeRows : public RowList<AttributeRow, AttributeWords> {
 public:
  struct Colours {
    std::string_view names{}, values{};
  } colours;                                                       // of ordinary attributes; special ones stay purple and green
  bool showsZeroRanges = false;                                    // whether a range without values reads 0-0 instead of 0
  void show(i64 id, int job, double times = 1);                    // id 0: no rows; times 0: each value reads 0
  void show(std::span<const i64> ids, int job, double times = 1);  // the sum of the attributes of all ids
  void show(const AttrEntries& entries, AttrShow how);
  /// Shows what the present level gives; at level 0, the attributes that the first level will give, each with the value 0.
  void showNow(const Step& step, int job);

 private:
  void fill(const AttrEntries& entries, AttrShow how, bool hasValues);  // hasValues: false shows each value as 0
};
template <> inline constexpr reflect::Kind reflect::kindOf<AttributeRows> = reflect::Kind::Rows;
