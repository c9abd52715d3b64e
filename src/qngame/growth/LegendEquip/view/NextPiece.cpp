/*
 * Fills the panel of the next piece: its icon and name, then either the price or the words for the
 * highest tier. If showsPrice and step.top are both false, only icon and name remain.
 */
#include "qngame/growth/LegendEquip/view/NextPiece.h"

#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"

void NextPiece::show(i64 item_type, const Step& step, bool showsPrice) {
  const Demand& material = step.cost();
  const Demand& price = step.price();
  const Demand& level = step.levelAsked();
  addGloabItemToNode(ui.equipBox, {.item_type = item_type});
  ui.labname->setText(getItemNameTxt(item_type));
  ui.equipBox2->setVisible(showsPrice);
  ui.condition->setVisible(showsPrice || step.top);  // neither holds for a piece that the player doesn't have yet
  if (!showsPrice) return ui.condition->setText("已达最高阶");
  addGloabItemToNode(ui.equipBox2, {.item_type = material.itemtype});
  ui.labnum->setText(material.text());
  // Both share one line, so a level is shown only when there is no price.
  if (price.need)
    ui.condition->setText(priceText(price, priceLook));
  else
    ui.condition->setText(level.need ? text("等级需求：%s", level.text()) : "");
}
