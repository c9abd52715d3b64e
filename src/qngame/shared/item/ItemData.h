#pragma once
#include "base/run.h"
#include "qngame/shared/common/Item.h"

/// What is true of every item of a type.
struct ItemTypeData {
  static constexpr std::string_view mayLack[] = {"kuafu_limit", "suit_types"};
  i64 id;
  std::string_view name, icon, desc;      // the icon is a picture's name, or the number of an effect
  i64 name_color;                         // quality, from 1
  std::string_view icontag, icontagdown;  // pictures in the corners
  i64 icon_effect, color_effect;          // 0: none
  i64 animation;                          // the look when worn, or an effect
  std::span<const i64> attribute_id;
  i64 level_require;  // a required level (ReqLevel)
  i64 suit_idx;
  std::span<const i64> suit_types;  // further suits, which the item's tip shows below the one of suit_idx
  i64 bottom_id;                    // where the item comes from: a row of BottomData
  std::string_view use_jump;        // the jump command that using it runs
  i64 use_bottom;                   // 1: a material, which a page takes; it can't be used from the bag
  i64 kuafu_limit;                  // 1: can't be used on a cross server
  i64 value;
  i64 price_gold, price_money_bind, price_money, price_gold_bind;
};

Found<ItemTypeData> getItemData(i64 item_type);
/// For an unknown item the name and icon are "找不到", the description is empty, the quality and the price are 0.
std::string getItemName(i64 item_type);
std::string getItemIcon(i64 item_type);
std::string getItemDesc(i64 item_type);
i64 getItemColor(i64 item_type);
std::string_view getItemTextColor(i64 item_type);  // "#00ff00"
std::string getItemNameTxt(i64 item_type);         // the name in the colour of its quality; "" for 0
bool isSingle(i64 item_type);                      // whether each takes a cell of its own
bool isCommon(i64 item_type);                      // whether hunts fill the bag with such items
/// The item that makes room for a rarer one in a full bag: the weakest piece of ordinary equipment or, if there is none, the weakest
/// inscription. Pieces that the player has improved stay.
const Item* leastOf(const Package& bag);
bool liesOutsideBag(i64 item_type);  // whether it takes no room in the bag, as money, gems and runes do
/// The kinds of money in which items have a price. Auctions go by the price in coins.
enum PriceMoney : i64 { PRICE_DIAMONDS = 0, PRICE_BOUND_COINS = 1, PRICE_COINS = 3, PRICE_YUANBAO = 5 };
i64 getItemPrice(i64 item_type, i64 money = PRICE_DIAMONDS);
