#include "qngame/shared/growth/AttributeRows.h"

#include "qngame/shared/character/AttributeText.h"

void AttributeRows::show(i64 id, int job) {
  std::vector<AttributeWords> rows;
  if (id) {
    const auto entries = getTheAttrFormatTable(id, {.job = job});
    const auto names = formatTheAttrTabToStrTab(entries, {.job = job, .noValue = ""});
    const auto values = formatTheAttrTabToStrTab(entries, {.job = job, .noName = ""});
    for (size_t i = 0; i < entries.size(); ++i) rows.push_back({names[i], values[i]});
  }
  onDraw([](AttributeRow& row, const AttributeWords& words) {
    row.attrname->setText(words.name);
    row.attrvalue->setText(words.value);
  });
  RowList::show(std::move(rows));
}
