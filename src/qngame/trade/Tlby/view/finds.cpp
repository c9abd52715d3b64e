#include "qngame/trade/Tlby/view/finds.h"

#include "core/ui/format.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"

std::string describe(const Finding& f) {
  const auto num = f.item.item_num > 1 ? text("*%s", f.item.item_num) : "";
  const auto who = f.who.empty() ? "" : text("<font color='#dfc36b'>%s</font>", removeHtml(f.who));
  return text("<font align=left>%s%s<font color=%s underline = 1>%s%s</font></font>", who, f.verb, getItemTextColor(f.item.item_type),
              getItemName(f.item.item_type), num);
}
void FindList::show(std::vector<Finding> findings) {
  onDraw([](FindRow& row, const Finding& f) { row.self->setText(describe(f)); });
  onClick([](const Finding& f) { the<TipController>().showItemCommTips(f.item.item_type); });
  RowList::show(std::move(findings));
}
std::vector<Finding> findingsOf(const std::vector<s2c::record_info>& records, std::string_view verb) {
  std::vector<Finding> findings;
  for (auto record = records.rbegin(); record != records.rend(); ++record)
    if (record->data.size() >= 2)
      findings.push_back({record->user_name, std::string(verb), {.item_type = record->data[0], .item_num = record->data[1]}});
  return findings;
}
