/*
 * Turns entries of the draw log into finds, and finds into lines of marked-up text for the lists
 * that show them. findingsOf() selects and reverses the entries, and show() has describe() word
 * each line.
 */
#include "qngame/trade/Tlby/view/finds.h"

#include "core/ui/format.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"

template <class Words> static std::string inColour(std::string_view colour, const Words& words) {
  return colour.empty() ? text("%s", words) : text("<font color='%s'>%s</font>", colour, words);
}
std::string describe(const Finding& f) {
  // The number is written only from 2 on: three pieces end in *3, a single one has just its name.
  const auto num = f.item.item_num > 1 ? text("*%s", f.item.item_num) : "";
  return text("<font align=left>%s%s<font color=%s underline = 1>%s%s</font></font>", inColour(f.style.whoColour, f.who),
              inColour(f.style.verbColour, f.style.verb), getItemTextColor(f.item.item_type), getItemName(f.item.item_type), num);
}
void FindList::show(std::vector<Finding> findings) {
  onDraw([](FindRow& row, const Finding& f, size_t place) {
    Widget* const line = row.self->find("line");
    (line ? *line : *row.self).setText(describe(f));
    // Places count from 0, so the picture lies behind places 1, 3, 5 and so on.
    const bool isEverySecond = place % 2 == 1;
    if (Widget* const back = row.self->find("itembg")) back->setVisible(isEverySecond);
  });
  onClick([](const Finding& f) { the<TipController>().showItemCommTips(f.item.item_type); });
  RowList::show(std::move(findings));
}
std::vector<Finding> findingsOf(const DrawLog& entries, const FindStyle& style) {
  std::vector<Finding> findings;
  // The data of an entry holds the item's type first and its number second, so both must be there
  // before they are read.
  for (auto entry = entries.rbegin(); entry != entries.rend(); ++entry)
    if (entry->data.size() >= 2) findings.push_back({entry->user_name, {.item_type = entry->data[0], .item_num = entry->data[1]}, style});
  return findings;
}
