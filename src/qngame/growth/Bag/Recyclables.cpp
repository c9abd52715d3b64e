#include "qngame/growth/Bag/Recyclables.h"

#include <limits>

#include "qngame/growth/ForgingSystem/Fusion.h"
#include "qngame/growth/MingWen/Inscriptions.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/Recycling.h"
#include "qngame/shared/item/Wearable.h"

/// The recyclable items for which fits() is true. Stops as soon as it has found enough: after a night there are thousands, and each is
/// compared with the others.
template <class F> static std::vector<Item> findRecyclable(F fits, i64 enough = std::numeric_limits<i64>::max()) {
  std::vector<Item> items;
  for (auto package : {PACKAGE_TYPE_NORMAL, PACKAGE_TYPE_BOSS_PRIZE_STORAGE})
    for (auto& [place, item] : the<BagController>().getItemDatasByPackageType(package)) {
      if (std::ssize(items) >= enough) return items;
      if (fits(item) && isRecyclable(myself(), item.item_type)) items.push_back(item);
    }
  return items;
}
template <class F> static bool areFewerThan(i64 number, F fits) { return std::ssize(findRecyclable(fits, number)) < number; }
std::vector<Item> getRecyclableItems() {
  return findRecyclable([](auto&) { return true; });
}
/// The order in which equal items are kept: those in the bag come first.
static std::pair<i64, i64> orderOf(const Item& item) { return {item.package_type, item.item_id}; }
/// Whether the item is one of those to keep if that many of its type are wanted.
static bool isAmongFirst(i64 wanted, const Item& item) {
  return areFewerThan(wanted, [&item](const Item& other) { return other.item_type == item.item_type && orderOf(other) < orderOf(item); });
}
/// Whether to keep an inscription. Higher qualities are always kept. Of each kind in the lowest quality, the player and the hero each keep
/// one if they have an empty hole. Before the player has any open hole, as many inscriptions are kept as the player wears pieces, since all
/// pieces get their first hole at once.
static bool isWantedInscription(const Item& item) {
  const i64 type = item.item_type, quality = getMWPZByItemType(type);
  if (quality > 1) return true;
  const Inscriptions mine({myself()}, ofRole);
  const bool hasOpenHole = std::ranges::any_of(mine.all, [](auto& piece) { return piece.lowest.has_value(); });
  if (!hasOpenHole) {
    const auto isEarlier = [&item](const Item& other) {
      return getNewItemType(other.item_type) == ITEM_SORT_MWZB && orderOf(other) < orderOf(item);
    };
    return areFewerThan(std::ssize(mine.all), isEarlier);
  }
  const bool isForPlayer = mine.isCanThMw(type), isForHero = Inscriptions({myself(), OfHero}, ofHero).isCanThMw(type);
  return isAmongFirst(isForPlayer + isForHero, item);
}
/// Whether the item is a copy that the next fusion of a worn piece needs. Fusion only takes copies from the bag. So copies that wait
/// outside the bag are only kept if the bag has too few.
static bool isWantedCopy(const Item& item) {
  if (item.package_type == PACKAGE_TYPE_NORMAL) return std::ranges::count(Fusion::wantedCopies(myself()), item.item_id) > 0;
  i64 wanted = 0;
  for (auto& kind : Fusion::kinds)
    for (auto& piece : Fusion({myself(), kind.hero}, kind).steps)
      if (piece.copyType == item.item_type) wanted += piece.demands.front().need;
  return isAmongFirst(wanted, item);
}
namespace {
struct Rank {
  std::array<i64, 5> kind;  // equal for all items that the same people can wear in the same place
  i64 level;
};
}  // namespace
static Rank rankOf(const Item& item) {
  const i64 type = item.item_type;
  const i64 package = packageFor(type, OfPlayer).value_or(PackageType());  // soul bones have a package for each stage
  return {{i64(getNewItemType(type)), package, getEquipPosByItemType(type), getJobByItemType(type), getSexByItemType(type)},
          getEquipLevelByItemType(type)};
}
/// Whether the player's level is high enough for the item. The hero's doesn't matter, as the hero can catch up at any time.
static bool isWithinReach(const Item& item) {
  const auto row = getItemData(item.item_type);
  return row && row->level_require <= the<MainPlayData>().getAllLevel();
}
/// How many items of this kind the player and the hero can wear together. Before the player has a hero, the hero's job may still be any.
static int placesFor(const Item& item) {
  const bool isPlayers = checkEquipBelong(item, characterOf(OfPlayer));
  const bool isHeros = !the<MainHeroData>().exists() || checkEquipBelong(item, characterOf(OfHero));
  return (isPlayers + isHeros) * (isTwoParts(getEquipPosByItemType(item.item_type)) ? 2 : 1);
}
/// Whether the item would be better than the worn one. A dragon-slayer piece is compared without the ordinary piece that it carries, as it
/// could carry the worn one. Before the player has a hero, everything that only heroes can wear counts as better.
static bool isGain(const Item& item) {
  if (!the<MainHeroData>().exists() && isOfHeroAlone(item.item_type)) return true;
  Item bare = item;
  bare.exdata.set(ITEM_FIELD_DATA_DRAGON_EQUIP, 0);
  return the<BagController>().isBetter(bare) || isWantedByCarrier(item);
}
static bool isGainNow(const Item& item) { return wearableNow(item).isBetter || carrierNow(item); }
/// Inscriptions and copies for a fusion have rules of their own. All other items are kept if they are better than the worn ones, but no
/// more of a kind than can be worn.
bool isWorthKeeping(const Item& item) {
  if (getNewItemType(item.item_type) == ITEM_SORT_MWZB) return isWantedInscription(item);
  if (isWantedCopy(item)) return true;
  const auto own = rankOf(item);
  const bool isOfUseNow = isGainNow(item);
  const auto isKeptInstead = [&](const Item& other) {
    const auto rank = rankOf(other);
    const bool isPreferred = rank.kind == own.kind && std::pair(-rank.level, orderOf(other)) < std::pair(-own.level, orderOf(item));
    if (!isPreferred) return false;
    // Until the player can wear a piece of a higher level, this item may be the better one to wear.
    const bool isHigher = rank.level != own.level;  // a preferred item is never of a lower level
    const bool mustBeWearable = isHigher && (isOfUseNow || !isWithinReach(other));
    return mustBeWearable ? isGainNow(other) : isGain(other);
  };
  return isGain(item) && areFewerThan(placesFor(item), isKeptInstead);
}
