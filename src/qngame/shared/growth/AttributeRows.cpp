#include "qngame/shared/growth/AttributeRows.h"

void AttributeRows::show(i64 id, const AttrShow& how) {
  std::vector<AttributeWords> rows;
  if (id) {
    const auto entries = getTheAttrFormatTable(id, how);
    auto nameAlone = how, valueAlone = how;
    nameAlone.noValue = valueAlone.noName = "";
    const auto names = formatTheAttrTabToStrTab(entries, nameAlone), values = formatTheAttrTabToStrTab(entries, valueAlone);
    for (size_t i = 0; i < entries.size(); ++i) rows.push_back({names[i], values[i]});
  }
  onDraw([](AttributeRow& row, const AttributeWords& words) {
    row.attrname->setText(words.name);
    row.attrvalue->setText(words.value);
  });
  RowList::show(std::move(rows));
}
