/*
 * Inline helpers for auction pages: one turns a listing into a countdown, the other fills an item
 * cell.
 */
#pragma once
#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/trade/PaiMai/PaiMaiController.h"

/// What all pages of the auction house show of goods.
inline PaiMaiController& auction() { return the<PaiMaiController>(); }
inline std::string timeLeft(const Listing& listing) {
  // Clamped at zero: a listing 5 seconds past its timeout shows no time left, not a negative one.
  return Time::getHMSByTime(std::max(0.0, double(listing.timeout) - the<GameData>().getCurServerTime()));
}
inline void showGoods(W holder, const Item& item, const CellOptions& options = {}) {
  addGloabItemToNode(holder, item, options);
  if (item.item_type) the<BagController>().setItemState(holder, item);
}
