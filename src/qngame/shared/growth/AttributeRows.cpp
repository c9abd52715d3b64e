/*
 * Turns attributes into rows of a name and a value. The public methods collect the entries and end
 * in fill, which formats them twice, once for each label, and passes the pairs to RowList.
 */
#include "qngame/shared/growth/AttributeRows.h"

#include "qngame/shared/growth/Step.h"

void AttributeRows::show(i64 id, int job, double times) { show(id ? std::span<const i64>(&id, 1) : std::span<const i64>(), job, times); }
void AttributeRows::show(std::span<const i64> ids, int job, double times) {
  const bool hasValues = times > 0;  // without values, the rows name the attributes, and each reads 0
  // Without values multi stays 1, since fill still formats them to recognise ranges.
  const AttrShow how{.job = job, .multi = hasValues ? times : 1};
  fill(getTheAttrFormatTableByKeys(ids, how), {.job = job}, hasValues);
}
void AttributeRows::show(const AttrEntries& entries, AttrShow how) { fill(entries, how, true); }
void AttributeRows::showNow(const Step& step, int job) {
  constexpr double notYet = 0;  // each value reads 0
  if (step.attrId)
    show(step.attrId, job);
  else
    show(step.nextAttrId, job, notYet);
}
void AttributeRows::fill(const AttrEntries& entries, AttrShow how, bool hasValues) {
  // The colour of the names decides for both: without it, a colour for the values alone has no
  // effect.
  if (!colours.names.empty()) {
    how.colorName = colours.names;
    how.colorValue = colours.values;
    how.keepsSpecial = true;
  }
  AttrShow names = how;
  AttrShow values = how;
  names.noValue = "";  // leaves out the values
  values.noName = "";  // leaves out the names
  const auto left = formatTheAttrTabToStrTab(entries, names);
  const auto right = formatTheAttrTabToStrTab(entries, values);
  std::vector<AttributeWords> rows;
  for (size_t i = 0; i < entries.size(); ++i) {
    // A dash marks a range: without values, "12-30" becomes "0-0" if showsZeroRanges is set,
    // otherwise "0".
    const bool isRange = right[i].find('-') != std::string::npos;
    rows.push_back({left[i], hasValues ? right[i] : isRange && showsZeroRanges ? "0-0" : "0"});
  }
  onDraw([](AttributeRow& row, const AttributeWords& words) {
    row.attrname->setText(words.name);
    row.attrvalue->setText(words.value);
  });
  // Named with its class because the overloads of show here hide the inherited one.
  RowList::show(std::move(rows));
}
