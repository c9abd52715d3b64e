#include "qngame/shared/item/ItemData.h"

#include "base/color.h"
#include "base/log.h"
#include "core/data/config.h"
#include "platform/draw/pictures.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/item/RuneData.h"

namespace {
constexpr std::string_view unknown = "找不到";
std::string orUnknown(i64 item_type, std::string_view column, std::string_view value) {
  if (!value.empty()) return std::string(value);
  log_debug(text("can not find item %s %s", column, item_type));
  return std::string(unknown);
}

struct SkinData {
  static constexpr std::string_view mayLack[] = {"req_itemtype"};
  i64 id, req_itemtype;
};
/// The player's skins, by the items that bring them. Most skins take money instead.
struct SkinsOfItems : std::map<i64, i64> {
  SkinsOfItems() {
    protect("skins of items", [this] {  // a faulty table of skins must not take the icons of all other items
      for (auto& skin : table<SkinData>().all())
        if (!isMoney(skin.req_itemtype)) try_emplace(skin.req_itemtype, skin.id);
    });
  }
};
/// The owner's picture of the skin that the item brings, on somebody of the player's sex; "" if there is none.
std::string iconOfSkin(i64 item_type) {
  const auto& skins = derived<SkinsOfItems>();
  const auto skin = skins.find(item_type);
  if (skin == skins.end()) return "";
  const auto icon = text("huanzhuang_%s_%s.png", skin->second, the<MainPlayData>().sex);
  return the<Pictures>().has(icon) ? icon : "";
}
}  // namespace

Found<ItemTypeData> getItemData(i64 item_type) { return table<ItemTypeData>().find(item_type); }
std::string getItemName(i64 item_type) {
  const auto item = getItemData(item_type);
  return orUnknown(item_type, "name", item ? item->name : "");
}
std::string getItemIcon(i64 item_type) {
  if (std::string icon = iconOfSkin(item_type); !icon.empty()) return icon;
  const auto item = getItemData(item_type);
  return orUnknown(item_type, "icon", item ? item->icon : "");
}
std::string getItemDesc(i64 item_type) {
  const auto item = getItemData(item_type);
  return std::string(item ? item->desc : "");
}
i64 getItemColor(i64 item_type) {
  const auto item = getItemData(item_type);
  return item ? item->name_color : 0;
}
std::string_view getItemTextColor(i64 item_type) { return Color::COLOR_ITEM_STR[getItemColor(item_type)]; }
std::string getItemNameTxt(i64 item_type) {
  return item_type ? Color::getItemNameTxt(getItemName(item_type), getItemColor(item_type)) : "";
}
bool isSingle(i64 item_type) { return judge_is_equip(item_type) || getNewItemType(item_type) == ITEM_SORT_MWZB || isRune(item_type); }
bool isCommon(i64 item_type) {
  const auto sort = getNewItemType(item_type);
  return sort == ITEM_SORT_NORMAL_EQUIPMENT || sort == ITEM_SORT_MWZB;
}
/// The item that a full bag gives up first, for a rarer one; null if it holds only items that stay.
const Item* leastOf(const Package& bag) {
  const auto rank = [](const Item& item) {
    const auto row = getItemData(item.item_type);
    const bool isInscription = getNewItemType(item.item_type) == ITEM_SORT_MWZB;  // these leave the bag last
    return std::tuple(isInscription, row ? row->level_require : 0, item.item_type);
  };
  const Item* least = nullptr;
  for (auto& [cell, item] : bag) {
    const bool isImproved = !item.exdata.empty();
    if (!isCommon(item.item_type) || isImproved) continue;
    if (!least || rank(item) < rank(*least)) least = &item;
  }
  return least;
}
bool liesOutsideBag(i64 item_type) { return isMoney(item_type) || getNewItemType(item_type) == ITEM_SORT_GEM || isRune(item_type); }
i64 getItemPrice(i64 item_type, i64 money) {
  const auto item = getItemData(item_type);
  if (!item) return 0;
  switch (money) {
    case PRICE_BOUND_COINS: return item->price_money_bind;
    case PRICE_COINS: return item->price_money;
    case PRICE_YUANBAO: return item->price_gold_bind;
    default: return item->price_gold;
  }
}
