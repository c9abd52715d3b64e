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
std::vector<Finding> findingsOf(const DrawLog& entries, std::string_view verb) {
  std::vector<Finding> findings;
  for (auto entry = entries.rbegin(); entry != entries.rend(); ++entry)
    if (entry->data.size() >= 2)
      findings.push_back({entry->user_name, std::string(verb), {.item_type = entry->data[0], .item_num = entry->data[1]}});
  return findings;
}
