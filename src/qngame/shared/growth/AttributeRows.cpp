#include "qngame/shared/growth/AttributeRows.h"

void AttributeRows::show(i64 id, int job) {
  const AttrShow how{.job = job};
  show(id ? getTheAttrFormatTable(id, how) : AttrEntries(), how);
}
void AttributeRows::show(const AttrEntries& entries, AttrShow how) {
  AttrShow names = how, values = how;
  names.noValue = "", values.noName = "";
  const auto left = formatTheAttrTabToStrTab(entries, names), right = formatTheAttrTabToStrTab(entries, values);
  std::vector<AttributeWords> rows;
  for (size_t i = 0; i < entries.size(); ++i) rows.push_back({left[i], right[i]});
  onDraw([](AttributeRow& row, const AttributeWords& words) {
    row.attrname->setText(words.name);
    row.attrvalue->setText(words.value);
  });
  RowList::show(std::move(rows));
}
