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

/// Stops as soon as it has found enough items: after a night there are thousands, and each is compared with the others.
template <class Is> static std::vector<Item> findRecyclable(Is is, i64 enough = std::numeric_limits<i64>::max()) {
  std::vector<Item> items;
  for (auto package : {PACKAGE_TYPE_NORMAL, PACKAGE_TYPE_BOSS_PRIZE_STORAGE})
    for (auto& [place, item] : the<BagController>().getItemDatasByPackageType(package)) {
      if (std::ssize(items) >= enough) return items;
      if (is(item) && isRecyclable(myself(), item.item_type)) items.push_back(item);
    }
  return items;
}
template <class Is> static bool areFewer(i64 than, Is is) { return std::ssize(findRecyclable(is, than)) < than; }
std::vector<Item> getRecyclableItems() {
  return findRecyclable([](auto&) { return true; });
}
/// The order in which equal items are kept: those in the bag come first.
static std::pair<i64, i64> turnOf(const Item& item) { return {item.package_type, item.item_id}; }
static bool isAmongFirst(i64 wanted, const Item& item) {
  return areFewer(wanted, [&item](const Item& other) { return other.item_type == item.item_type && turnOf(other) < turnOf(item); });
}
/// Whether to keep an inscription. Higher qualities are always kept, since they can be combined. Of each kind in the lowest quality, the
/// player and the hero keep one each if it fits into one of their holes. Before any hole is open, as many are kept as there are pieces,
/// since all pieces get their first hole at once.
static bool isWantedInscription(const Item& item) {
  const i64 type = item.item_type;
  if (getMWPZByItemType(type) > 1) return true;
  const Inscriptions mine({myself()}, ofRole);
  const auto isEarlier = [&item](const Item& other) {
    return getNewItemType(other.item_type) == ITEM_SORT_MWZB && turnOf(other) < turnOf(item);
  };
  if (std::ranges::none_of(mine.all, [](auto& piece) { return piece.lowest.has_value(); }))
    return areFewer(std::ssize(mine.all), isEarlier);
  const int wanted = mine.isCanThMw(type) + Inscriptions({myself(), OfHero}, ofHero).isCanThMw(type);
  return isAmongFirst(wanted, item);
}
/// Whether the item is a copy that the next fusion of a worn piece uses up. Fusion only takes copies from the bag: one outside it is kept
/// only if the copies before it are too few.
static bool isWantedCopy(const Item& item) {
  if (item.package_type == PACKAGE_TYPE_NORMAL) return std::ranges::count(Fusion::wantedCopies(myself()), item.item_id);
  i64 wanted = 0;
  for (auto& kind : Fusion::kinds)
    for (auto& piece : Fusion({myself(), kind.hero}, kind).steps)
      if (piece.copied == item.item_type) wanted += piece.demands.front().need;
  return isAmongFirst(wanted, item);
}
namespace {
struct Rank {
  std::array<i64, 5> place;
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
  const bool isPlayers = checkEquipBelong(item, characterOf(false));
  const bool isHeros = !the<MainHeroData>().exists() || checkEquipBelong(item, characterOf(true));
  return (isPlayers + isHeros) * (isTwoParts(getEquipPosByItemType(item.item_type)) ? 2 : 1);
}
/// Whether the item would be better than the worn one. A dragon-slayer piece is compared without the ordinary piece that it carries, as it
/// could carry the worn one. Before the player has a hero, everything made for heroes counts as better.
static bool isGain(const Item& item) {
  if (!the<MainHeroData>().exists() && isOfHeroAlone(item.item_type)) return true;
  Item bare = item;
  bare.exdata.set(ITEM_FIELD_DATA_DRAGON_EQUIP, 0);
  return the<BagController>().isBetter(bare) || isWantedByCarrier(item);
}
static bool isGainNow(const Item& item) { return wearableNow(item).isBetter || carrierNow(item); }
/// Items better than the worn ones are kept, but no more of a kind than can be worn.
bool isWorthKeeping(const Item& item) {
  if (getNewItemType(item.item_type) == ITEM_SORT_MWZB) return isWantedInscription(item);
  if (isWantedCopy(item)) return true;
  const auto mine = rankOf(item);
  const bool waits = !isGainNow(item);
  const auto isPreferred = [&](const Item& other) {
    const auto rank = rankOf(other);
    const bool comesFirst = rank.place == mine.place && std::pair(-rank.level, turnOf(other)) < std::pair(-mine.level, turnOf(item));
    if (!comesFirst) return false;
    const bool mayWait = rank.level == mine.level || (waits && isWithinReach(other));
    return mayWait ? isGain(other) : isGainNow(other);
  };
  return isGain(item) && areFewer(placesFor(item), isPreferred);
}
