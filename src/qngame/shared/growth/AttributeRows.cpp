#include "qngame/shared/growth/AttributeRows.h"

#include "qngame/shared/character/AttributeText.h"

void AttributeRows::show(i64 id, int job, double times) { show(id ? std::span<const i64>(&id, 1) : std::span<const i64>(), job, times); }
void AttributeRows::show(std::span<const i64> ids, int job, double times) {
  const auto entries = getTheAttrFormatTableByKeys(ids, {.job = job, .multi = times > 0 ? times : 1});
  const auto names = formatTheAttrTabToStrTab(entries, {.job = job, .noValue = ""});
  const auto values = formatTheAttrTabToStrTab(entries, {.job = job, .noName = ""});
  std::vector<AttributeWords> rows;
  for (size_t i = 0; i < entries.size(); ++i) rows.push_back({names[i], times > 0 ? values[i] : "0"});
  onDraw([](AttributeRow& row, const AttributeWords& words) {
    row.attrname->setText(words.name);
    row.attrvalue->setText(words.value);
  });
  RowList::show(std::move(rows));
}
