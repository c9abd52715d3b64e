#include "qngame/growth/LegendEquip/view/NextPiece.h"

#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"

void NextPiece::show(i64 item_type, const Step& step, bool rises) {
  const Demand &material = step.cost(), &price = step.price(), &level = step.levelAsked();
  addGloabItemToNode(ui.equipBox, {.item_type = item_type});
  ui.labname->setText(getItemNameTxt(item_type));
  ui.equipBox2->setVisible(rises);
  ui.condition->setVisible(rises || step.top);
  ui.condition->setText("已达最高阶");
  if (!rises) return;
  addGloabItemToNode(ui.equipBox2, {.item_type = material.itemtype});
  ui.labnum->setText(material.text());
  if (price.need)
    ui.condition->setText(text("消耗元宝：%s", price.text()));
  else
    ui.condition->setText(level.need ? text("等级需求：%s", level.text()) : "");
}
