#include "core/data/config.h"
#include "core/data/gamedata.h"
#include "qngame/shared/character/Attributes.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/PiecePower.h"
#include "qngame/shared/item/Wearable.h"

/// Rules for items: who can wear them, their names and marks, and the offers of the quick purchase.

static i64 powerFor(const CharacterData& who, const Item& item) {
  const i64 job = getJobByItemType(item.item_type);
  i64 power = skillPowerOf(item) + fightCapacity(luckOf(item));
  for (i64 attributes : attributeIdsOf(item)) power += fightCapacity(attributes, int(job ? job : who.job), attributeTimes(item));
  return power;
}
i64 BagController::getEquipAllFightValue(const Item& item) const { return powerFor(wearerOf(item), item); }
/// Pieces for one place are compared by the combat power that they give to their wearer, and then by their level.
static std::pair<i64, i64> worth(const CharacterData& who, const Item& item) {
  return {powerFor(who, item), getEquipLevelByItemType(item.item_type)};
}

/// A dragon-slayer piece goes over the worn one, and carries it from then on. Other pieces stay as they are.
Item inPlaceOf(const Item& piece, const Item& worn) {
  const auto isDragonSlayer = [](const Item& item) { return getNewItemType(item.item_type) == ITEM_SORT_DRAGON_SLAYER; };
  const bool carriesOneAlready = piece.exdata[ITEM_FIELD_DATA_DRAGON_EQUIP] != 0;
  if (!isDragonSlayer(piece) || carriesOneAlready) return piece;
  Item over = piece;
  over.exdata = worn.exdata;  // all improvements, and what a worn dragon-slayer piece carries
  over.exdata.set(ITEM_FIELD_DATA_BIND, piece.exdata[ITEM_FIELD_DATA_BIND]);
  if (!isDragonSlayer(worn)) over.exdata.set(ITEM_FIELD_DATA_DRAGON_EQUIP, worn.item_type);
  return over;
}
static bool isWorthMoreThan(const Item& item, const Item& worn, const CharacterData& who) {
  return worth(who, inPlaceOf(item, worn)) > worth(who, worn);
}

static bool hasTwoPlaces(i64 position, PackageType package) {
  return (package == PACKAGE_TYPE_EQUIP_NORMAL || package == PACKAGE_TYPE_HERO_ZSZB) && isTwoParts(position);
}
/// The place where a piece would go: of two hands the free one, or the one that holds the lesser piece.
static i64 placeFor(const BagController& bag, const Item& item, PackageType package) {
  const i64 position = getEquipPosByItemType(item.item_type);
  if (!hasTwoPlaces(position, package)) return position;
  const auto left = bag.getHasWearEquipByPos(position, package);
  const auto right = bag.getHasWearEquipByPos(position + 1, package);
  if (!left) return position;
  const auto& who = characterOf(isHeroPackage(package));
  const bool isRightLesser = !right || worth(who, *right) < worth(who, *left);
  return isRightLesser ? position + 1 : position;
}

/// Where the piece would be worn: where it is better than the worn one, or else in the first place that fits.
BagController::Use BagController::getEquipUsedData(const Item& item, bool forPlayer, bool forHero) const {
  Use best;
  for (const bool hero : {false, true}) {
    const CharacterData& who = characterOf(hero);
    const auto package = packageFor(item.item_type, hero);
    const bool counts = hero ? forHero && the<MainHeroData>().exists() : forPlayer;
    if (!counts || !package || !checkEquipBelong(item, who)) continue;
    const i64 position = placeFor(*this, item, *package);
    const auto worn = getHasWearEquipByPos(position, *package);
    const Use use{package, position, !worn || isWorthMoreThan(item, *worn, who)};
    if (use.isBetter) return use;
    if (!best.package) best = use;
  }
  return best;
}
Can mayWear(const PlayerFacts& who, bool hero, const Item& item) {
  if (const Can can = CheckCanEquipOn(item, who.character(hero)); !can) return can;
  for (auto* rule : WornOnlyIf::inOrder())
    if (rule->sort == getNewItemType(item.item_type))
      if (const Can can = rule->judge(who, hero, item.item_type); !can) return can;
  return {};
}
BagController::Use wearableNow(const Item& item) {
  const auto can = [&](bool hero) { return bool(mayWear(myself(), hero, item)); };
  return the<BagController>().getEquipUsedData(item, can(OfPlayer), can(OfHero));
}
static BagController::Use inOtherHand(const Item& item, BagController::Use use) {
  const i64 first = getEquipPosByItemType(item.item_type);
  use.position = use.position == first ? first + 1 : first;
  const auto worn = the<BagController>().getHasWearEquipByPos(use.position, *use.package);
  use.isBetter = !worn || isWorthMoreThan(item, *worn, characterOf(isHeroPackage(*use.package)));
  return use;
}
std::vector<BagController::Use> placesNow(const Item& item) {
  std::vector<BagController::Use> places;
  for (const bool forHero : {false, true}) {
    if (!mayWear(myself(), forHero, item)) continue;
    const bool forPlayer = !forHero;
    const auto use = the<BagController>().getEquipUsedData(item, forPlayer, forHero);
    if (!use.package) continue;
    places.push_back(use);
    if (hasTwoPlaces(getEquipPosByItemType(item.item_type), *use.package)) places.push_back(inOtherHand(item, use));
  }
  return places;
}
bool isOfHeroAlone(i64 item_type) {
  const auto sort = getNewItemType(item_type);
  return packageOf(sort, OfHero) && !packageOf(sort, OfPlayer);
}
bool isBetterNow(const Item& item) { return judge_is_equip(item) && wearableNow(item).isBetter; }
i64 powerGainOf(const Item& piece) { return powerGainAt(piece, wearableNow(piece)); }
static Attributes attributesOf(const Item& item, int job) {
  return sumOfAttributes(attributeIdsOf(item), job) * attributeTimes(item) + luckOf(item);
}
/// By how much combat power rises with the piece at that place. The wearer's percentages also raise what the piece gives.
i64 powerGainAt(const Item& piece, const BagController::Use& place) {
  if (!place.package) return the<BagController>().getEquipAllFightValue(piece);
  const auto& who = characterOf(isHeroPackage(*place.package));
  const auto worn = the<BagController>().getHasWearEquipByPos(place.position, *place.package);
  const int job = int(who.job);
  const Item putOn = worn ? inPlaceOf(piece, *worn) : piece;
  Attributes all = who.attributes + attributesOf(putOn, job);
  i64 skills = skillPowerOf(putOn);
  if (worn) {
    all = all + attributesOf(*worn, job) * -1;
    skills -= skillPowerOf(*worn);
  }
  const auto powerOf = [job](const Attributes& set) { return fightCapacity(set, set, job); };  // percentages raise the set itself
  return skills + powerOf(all) - powerOf(who.attributes);
}
bool isHerosPiece(const Item& item) {
  if (judge_is_ondress_equip(item)) return isHeroPackage(item.package_type);
  const auto fits = [&](bool hero) { return packageFor(item.item_type, hero) && checkEquipBelong(item, characterOf(hero)); };
  return !fits(OfPlayer) && fits(OfHero);
}
const CharacterData& wearerOf(const Item& item) { return characterOf(isHerosPiece(item)); }
Can BagController::checkUseLevel(i64 item_type) const {
  const auto row = getItemData(item_type);
  const auto level = check_level(row ? row->level_require : 0);
  return level ? Can() : Can(level.refusal());
}
Can BagController::checkCanUseInKuaFu(i64 item_type) const {
  const auto row = getItemData(item_type);
  return the<GameData>().isKuaFu() && row && row->kuafu_limit ? Can("跨服禁止此操作") : Can();
}

bool BagController::isTLEquipFromPackageType(i64 position, PackageType package) const {
  const auto worn = getHasWearEquipByPos(position, package);
  return worn && getNewItemType(worn->item_type) == ITEM_SORT_DRAGON_SLAYER;
}
bool fitsPlace(i64 item_type, i64 place) {
  const i64 position = getEquipPosByItemType(item_type);
  return position == place || (isTwoParts(position) && position + 1 == place);
}
bool outranksWorn(i64 item_type, const Package& worn) {
  const auto isAbove = [&](i64 place) {
    const auto there = worn.find(place);
    if (there == worn.end()) return true;
    // For a dragon-slayer piece, the one that it carries counts. If it carries none, nothing outranks it.
    const auto countingType = BagController::judgeTheEquipIsCanYC(there->second);
    return countingType && getEquipLevelByItemType(item_type) > getEquipLevelByItemType(*countingType);
  };
  const i64 place = getEquipPosByItemType(item_type);
  return isAbove(place) || (isTwoParts(place) && isAbove(place + 1));
}
/// A dragon-slayer piece is worn over an ordinary one, which it carries. Returns whether the worn dragon-slayer piece would gain by
/// carrying `fresh`, even if the level of its wearer is still too low for that.
static bool isBetterCarried(const Item& fresh, const Item& worn) {
  if (getNewItemType(worn.item_type) != ITEM_SORT_DRAGON_SLAYER) return false;
  const auto& wearer = characterOf(isHeroPackage(worn.package_type));
  const bool canBeCarried =
      judgeIsZsEquip(getNewItemType(fresh.item_type)) && fitsPlace(fresh.item_type, worn.grid) && checkEquipBelong(fresh, wearer);
  if (!canBeCarried) return false;
  const i64 carried = worn.exdata[ITEM_FIELD_DATA_DRAGON_EQUIP];  // 0: nothing yet
  return !carried || worth(wearer, {.item_type = carried}) < worth(wearer, fresh);
}
/// Whether a worn dragon-slayer piece gains by carrying this one, and its wearer is fit for that.
bool BagController::judgeIsCanCCEquip(const Item& fresh, const Item& worn) const {
  return isBetterCarried(fresh, worn) && CheckCanEquipOn(fresh, characterOf(isHeroPackage(worn.package_type)));
}
/// The worn dragon-slayer piece that gains by carrying this one: the player's before the hero's; of two hands, the one that carries the
/// lesser piece.
template <class Judge> static Found<Item> findCarrier(const Item& piece, Judge gains) {
  const auto carriedLevel = [](const Item& worn) { return getEquipLevelByItemType(worn.exdata[ITEM_FIELD_DATA_DRAGON_EQUIP]); };
  for (auto package : {PACKAGE_TYPE_EQUIP_NORMAL, PACKAGE_TYPE_HERO_ZSZB}) {
    Found<Item> carrier;
    for (auto& [place, worn] : the<BagController>().getItemDatasByPackageType(package))
      if (gains(piece, worn) && (!carrier || carriedLevel(worn) < carriedLevel(*carrier))) carrier = &worn;
    if (carrier) return carrier;
  }
  return nullptr;
}
/// The worn dragon-slayer piece that can carry this one right now.
Found<Item> carrierNow(const Item& piece) {
  return findCarrier(piece, [](auto& fresh, auto& worn) { return the<BagController>().judgeIsCanCCEquip(fresh, worn); });
}
bool isWantedByCarrier(const Item& piece) { return bool(findCarrier(piece, isBetterCarried)); }
/// The dragon-slayer piece that is worn at that position, if it would gain by carrying an ordinary piece of that type. Otherwise nothing.
Found<Item> BagController::getTheWillChuanChengEquip(i64 position, i64 item_type, PackageType package) const {
  const auto worn = getHasWearEquipByPos(position, package);
  if (!worn || !judgeIsCanCCEquip({.item_type = item_type}, *worn)) return nullptr;
  return worn;
}
/// The type that counts when the worn piece is fused or blessed; nothing if it can be neither.
std::optional<i64> BagController::judgeTheEquipIsCanYC(const Item& worn) {
  const i64 type = getNewItemType(worn.item_type) == ITEM_SORT_DRAGON_SLAYER ? worn.exdata[ITEM_FIELD_DATA_DRAGON_EQUIP] : worn.item_type;
  if (!judgeIsZsEquip(getNewItemType(type))) return {};
  return type;
}

std::string BagController::getEquipNameByItemData(const Item& item) const {
  const i64 merged = item.exdata[ITEM_FIELD_DATA_MERGED_LEVEL];
  const std::string name = getItemName(item.item_type);
  const bool isDragonSlayer = item.exdata[ITEM_FIELD_DATA_DRAGON_EQUIP];  // only such pieces carry another one
  const bool needsPrefix = isDragonSlayer && !name.starts_with("屠龙");
  return text("%s%s%s", needsPrefix ? "屠龙·" : "", merged ? text("融合+%s ", merged) : "", name);
}

static std::string_view arrowFor(const BagController::Use& use) {
  if (!use.isBetter) return "";
  return isHeroPackage(*use.package) ? "common_up_hero.png" : "common_up.png";
}
/// Not the item's own icon, but the arrow that marks it as better than what is worn; empty for other items.
std::string_view BagController::getIconPathByItemTypeId(i64 item_type) const {
  return arrowFor(getEquipUsedData({.item_type = item_type}));
}
std::string_view BagController::getItemStateIconPath(const Item& item) const {
  const bool isUnusable = judge_is_equip(item) && !getEquipUsedData(item).package;
  if (isUnusable) return "common_unusable.png";
  return isBandItem(item) ? "common_bound.png" : "";
}
void BagController::setItemState(W cell, const Item& item) const {
  const auto state = getItemStateIconPath(item);
  cell->own<ItemCell>().showState(state.empty() ? arrowFor(getEquipUsedData(item)) : state);
}
std::vector<Item> BagController::sortTheXunBaoDataShow(PackageType package) const {
  std::vector<Item> items;
  for (auto& [cell, item] : getItemDatasByPackageType(package)) items.push_back(item);
  std::ranges::stable_sort(items, [](const Item& a, const Item& b) {
    const auto rank = [](const Item& i) { return std::tuple(!judge_is_equip(i), -getEquipLevelByItemType(i.item_type), i.item_type); };
    return rank(a) < rank(b);
  });
  return items;
}

/// The row for the item. Some rows have the item as their key, others name it in the column itemtype.
static Row quickBuyRow(i64 item_type) {
  if (const auto byKey = getConfig("QuickBuyData", item_type).nth(1)) return byKey;  // nth() returns an empty row if there is none
  for (const auto row : getConfig("QuickBuyData"))
    if (i64(row["itemtype"]) == item_type) return row;
  return {};
}
static PriceMoney priceIn(Money money) {
  if (money == GoldCoin) return PRICE_COINS;
  return money == YuanBao ? PRICE_YUANBAO : PRICE_DIAMONDS;
}
QuickBuyOffer BagController::getQuickBuyOffer(i64 item_type, i64 boughtToday) {
  const Row row = quickBuyRow(item_type);
  const auto money = row ? moneyOfCode(row["currency_type"]) : std::nullopt;
  if (!money) return {.item_type = item_type};
  QuickBuyOffer offer{.item_type = item_type, .money = *money, .price = getItemPrice(item_type, priceIn(*money))};
  if (!offer.price) return offer;
  constexpr i64 atOnce = 999;  // how many can be bought at once where there is no limit
  const i64 limit = row["buy_limit"];
  offer.left = limit ? std::max<i64>(0, limit - boughtToday) : atOnce;
  return offer;
}
QuickBuyOffer BagController::getQuickBuy(i64 item_type) const {
  return getQuickBuyOffer(item_type, the<MainPlayData>().getModuleData(MODULE_TYPE_COMMON_COUNT, item_type));
}
