/*
 * Draws places of rankings: a picture or number for a single place, its colour, and the rows of a
 * whole rank list.
 */
#include "qngame/contests/Rank/RankList.h"

#include "base/color.h"
#include "core/ui/format.h"

void showPlace(W picture, W number, i64 order) {
  const bool hasPicture = order >= 1 && order <= 3;
  picture->setVisible(hasPicture);
  picture->setPictureName(text("common_rank_lv%s.png", order));
  picture->setText(std::to_string(order));
  // Place 2 ends up with its picture and no number, place 7 with the number alone, and 0 with the
  // text for players who aren't ranked.
  number->setText(order ? std::to_string(order) : "未上榜");
  if (hasPicture) number->setText("");
}
std::string_view colourOfPlace(i64 order, std::string_view others) { return hasPlace(COLOR_LAB, order) ? nth(COLOR_LAB, order) : others; }

void RankList::show(const std::vector<RankEntry>& entries, std::function<std::string(i64)> valueText) {
  if (!valueText) valueText = [](i64 value) { return getFormatNum(value); };
  // Captured by value, since the stored handler may still draw rows after show() has returned.
  onDraw([valueText](RankRow& row, const RankEntry& entry) {
    const std::pair<W, std::string> texts[] = {
        {row.order, std::to_string(entry.order)}, {row.name, entry.name.toText()}, {row.value, valueText(entry.value)}};
    for (auto& [label, text] : texts) {
      label->setText(text);
      label->setColour(Color::RANK_COLOR[entry.order]);
    }
  });
  RowList::show(entries);
}
