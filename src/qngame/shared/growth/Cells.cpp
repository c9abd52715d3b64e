/*
 * Fills the cells of pieces and skins from their steps; a grey icon marks what isn't worn or
 * activated yet, a red dot what is ready.
 */
#include "qngame/shared/growth/Cells.h"

#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"

void PieceCell::show(const PieceStep& piece, bool chosen) const {
  addGloabItemToNode(icon, {.item_type = piece.made}, {.noEnable = true});
  icon->grey = !piece.isWorn();
  labname->setText(getItemNameTxt(piece.made));
  select->setVisible(chosen);
  self->redDot = piece.isReady();
}
void SkinCell::show(const Step& skin, bool worn, bool chosen) const {
  // Level 0 means not activated: grey icon, red text.
  icon->grey = !skin.level;
  txt_lv->setText(skin.level ? Color::getGreenTxt(text("Lv.%s", skin.level)) : Color::getRedTxt("未激活"));
  img_hhz->setVisible(worn);
  select->setVisible(chosen);
  self->redDot = skin.isReady();
}
