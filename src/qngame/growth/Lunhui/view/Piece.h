#pragma once
#include "core/ui/stars.h"
#include "qngame/growth/Lunhui/Samsara.h"
#include "qngame/shared/item/ItemCell.h"

/// Shows a piece of samsara, and its stars in a row of small ones. Without an item_type, the place is empty.
inline void showPiece(W icon, W starRow, const Item& piece, CellOptions how = {}) {
  how.hideLv = how.not_show_star = true;
  how.bgPath = "";
  how.icon_effect = piece.item_type ? LunhuiConst::Equipe_Effect : 0;
  addGloabItemToNode(icon, piece, how);
  const i64 stars = piece.exdata[ITEM_FIELD_DATA_SAMSARA_EQUIP_STAR_LEVEL];
  updataXingXing(starRow, {.lit = stars, .count = stars, .litPicture = "common_xingxing_small_1.png", .side = 20});
}
