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
static bool isAmongFirstOfType(i64 wanted, const Item& item) {
  return areFewerThan(wanted, [&item](const Item& other) { return other.item_type == item.item_type && orderOf(other) < orderOf(item); });
}
/// Whether to keep an inscription.
static bool isWantedInscription(const Item& item) {
  const i64 type = item.item_type;
  const i64 quality = getMWPZByItemType(type);
  if (quality > 1) return true;  // only those of the lowest quality may be needless
  const Inscriptions mine({myself()}, ofRole);
  const bool hasOpenHole = std::ranges::any_of(mine.all, [](auto& piece) { return piece.lowest.has_value(); });
  if (!hasOpenHole) {
    // All worn pieces will get their first hole at once, so one inscription of any kind is kept for each of them.
    const i64 futureHoles = std::ssize(mine.all);
    const auto isKeptBefore = [&item](const Item& other) {
      return getNewItemType(other.item_type) == ITEM_SORT_MWZB && orderOf(other) < orderOf(item);
    };
    return areFewerThan(futureHoles, isKeptBefore);
  }
  // The player and the hero each keep one of this kind if they have an empty hole for it.
  const bool isForPlayer = mine.isCanThMw(type);
  const bool isForHero = Inscriptions({myself(), OfHero}, ofHero).isCanThMw(type);
  const i64 wanted = (isForPlayer ? 1 : 0) + (isForHero ? 1 : 0);
  return isAmongFirstOfType(wanted, item);
}
/// How many copies of that type it takes to fuse each worn piece of the player and the hero once.
static i64 countNeededCopies(i64 type) {
  i64 wanted = 0;
  for (auto& kind : Fusion::kinds)
    for (auto& piece : Fusion({myself(), kind.hero}, kind).steps)
      if (piece.copyType == type) wanted += piece.demands.front().need;  // a fusion's only demand is for copies
  return wanted;
}
/// Whether to keep the item for the next fusion of a worn piece, which takes copies of that piece from the bag.
static bool isWantedCopy(const Item& item) {
  const bool isInBag = item.package_type == PACKAGE_TYPE_NORMAL;
  if (isInBag) return std::ranges::count(Fusion::wantedCopies(myself()), item.item_id) > 0;
  // Copies in the bag come first, so one from another place is only kept if the bag has too few.
  return isAmongFirstOfType(countNeededCopies(item.item_type), item);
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
  return {.kind = {i64(getNewItemType(type)), package, getEquipPosByItemType(type), getJobByItemType(type), getSexByItemType(type)},
          .level = getEquipLevelByItemType(type)};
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
/// Whether the player or the hero would be better off with the item, now or once they may wear it.
static bool isOfUse(const Item& item) {
  const bool isForFutureHero = !the<MainHeroData>().exists() && isOfHeroAlone(item.item_type);
  if (isForFutureHero) return true;
  // A dragon-slayer piece can carry an ordinary one. What it carries now doesn't count: it could carry the worn piece just as well.
  Item carryingNothing = item;
  carryingNothing.exdata.set(ITEM_FIELD_DATA_DRAGON_EQUIP, 0);
  const bool isBetterThanWorn = the<BagController>().isBetter(carryingNothing);
  return isBetterThanWorn || isWantedByCarrier(item);
}
static bool isOfUseNow(const Item& item) { return wearableNow(item).isBetter || carrierNow(item); }
/// Inscriptions and copies for a fusion have rules of their own. All other items are kept if they are better than the worn ones, unless
/// there are enough others to keep instead: as many as can be worn.
bool isWorthKeeping(const Item& item) {
  if (getNewItemType(item.item_type) == ITEM_SORT_MWZB) return isWantedInscription(item);
  if (isWantedCopy(item)) return true;
  if (!isOfUse(item)) return false;
  const Rank own = rankOf(item);
  const bool isNeededNow = isOfUseNow(item);  // then it is kept until somebody can wear a higher piece
  const auto isKeptInstead = [&](const Item& other) {
    const Rank rank = rankOf(other);
    if (rank.kind != own.kind || rank.level < own.level) return false;
    const bool isEqual = rank.level == own.level;
    if (isEqual) return orderOf(other) < orderOf(item) && isOfUse(other);
    const bool mustBeWearableNow = isNeededNow || !isWithinReach(other);
    return mustBeWearableNow ? isOfUseNow(other) : isOfUse(other);
  };
  return areFewerThan(placesFor(item), isKeptInstead);
}
