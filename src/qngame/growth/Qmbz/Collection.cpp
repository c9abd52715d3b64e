#include "qngame/growth/Qmbz/Collection.h"

using namespace QmbzConst;

namespace {
constexpr i64 jobs[] = {Warrior, Mage, Taoist};
/// How many players can get the prize for a suit.
constexpr i64 MAX_SUIT_NUM = 100;
/// The first collection has 150 of these prizes, but its page makes them seem rarer: from the start, it says that fewer than 50 are left.
/// Once 100 have been claimed, it says "fewer than 20", and so on.
i64 limitShownAfter(i64 claimed) {
  struct Limit {
    i64 from, fewerThan;  // from: how many have been claimed by then
  };
  constexpr Limit SP_SUIT_NUM[] = {{0, 50}, {100, 20}, {130, 5}, {150, 0}};
  i64 shown = 0;
  for (auto& limit : SP_SUIT_NUM)
    if (claimed >= limit.from) shown = limit.fewerThan;
  return shown;
}

Claim claimOfBit(const Numbers& numbers, const CollectionKey& key, i64 bit) {
  return claimOf(numbers[key.found()] >> bit & 1, numbers[key.taken()] >> bit & 1);
}
/// Whether the page shows the pieces of that position.
bool showsPart(VIEW_TYPE view, i64 part) {
  if (view == DIAMOND) return IS_DIAMOND_PART(part);
  if (view == YUANBAO) return !IS_DIAMOND_PART(part);
  return true;
}
/// Whether the page shows the collection. One without jobs has no suit, and gives only diamonds. Extended ones have no suits either.
bool showsCollection(VIEW_TYPE view, const Collection& collection) {
  if (!collection.hasJobs) return view == DIAMOND || view == ALL;
  const bool hasSuits = !CollectionKey::of(collection.id).extended;
  return view != SUIT || hasSuits;
}
}  // namespace

const Collection* getCollection(i64 id) {
  const auto at = std::ranges::find(ALL_LIST, id, &Collection::id);
  return at == std::end(ALL_LIST) ? nullptr : at;
}
std::vector<const Collection*> collectionsOf(VIEW_TYPE view) {
  std::vector<const Collection*> all;
  for (auto& collection : ALL_LIST)
    if (showsCollection(view, collection)) all.push_back(&collection);
  return all;
}
i64 itemOf(const Collection& collection, const CollectionPiece& piece) {
  const bool isWeaponOrClothes = IS_DIAMOND_PART(piece.part);
  // Of ordinary equipment, weapons and clothes have odd levels, all other pieces even ones. Dragon-slayer pieces, which are for all jobs,
  // have the same level everywhere.
  const bool isOneHigher = collection.hasJobs && isWeaponOrClothes;
  const i64 level = isOneHigher ? collection.equip_lv + 1 : collection.equip_lv;
  return getTheLegendEquipIdByRules(collection.equip_type, piece.part, level, {piece.job, piece.sex});
}
Award awardOf(const Collection& collection, const CollectionPiece& piece) {
  if (!collection.hasJobs || IS_DIAMOND_PART(piece.part)) return {.id = Diamond, .num = collection.diamonds};
  return {.id = YuanBao, .num = collection.yuanbao};
}

std::vector<CollectionPiece> piecesOf(const PlayerFacts& who, const Collection& collection, VIEW_TYPE view) {
  std::vector<CollectionPiece> all;
  if (collection.hasJobs) {
    for (i64 job : jobs)
      for (i64 part : SUIT_CHECK_PART) {
        if (!showsPart(view, part)) continue;
        const bool isForOneSex = part == POSITION_ARMOR;
        all.push_back({part, job, isForOneSex ? i64(Male) : 0});
        if (isForOneSex) all.push_back({part, job, Female});
      }
  } else {
    for (i64 part : SUIT_CHECK_PART) all.push_back({part, Warrior, 0});  // their bits are those of the warrior's pieces
  }
  const auto key = CollectionKey::of(collection.id);
  const auto& numbers = who.numbers(key.module());
  for (auto& piece : all) piece.claim = claimOfBit(numbers, key, piece.bit());
  sortByClaim(all, [](auto& piece) { return piece.claim; });
  return all;
}
bool hasPending(const PlayerFacts& who, VIEW_TYPE view) {
  return std::ranges::any_of(collectionsOf(view), [&](auto* collection) {
    return std::ranges::any_of(piecesOf(who, *collection, view), [](auto& piece) { return piece.claim == Claim::Ready; });
  });
}

CollectionSuit suitOf(const PlayerFacts& who, const Collection& collection, i64 job) {
  if (jobIndex(job) < 1 || jobIndex(job) > 3) return {};  // the number may come from a message
  const auto key = CollectionKey::of(collection.id);
  const auto& numbers = who.numbers(key.module());
  const auto isFound = [&](i64 part, i64 sex) { return numbers[key.found()] >> CollectionPiece{part, job, sex}.bit() & 1; };
  CollectionSuit suit;
  for (i64 part : SUIT_CHECK_PART)
    if (isFound(part, Male) || isFound(part, Female)) ++suit.found;
  suit.claim = claimOf(suit.found == i64(std::size(SUIT_CHECK_PART)), numbers.claimed(key.suits(), jobIndex(job)));
  const i64 claimed = who.shared(SYSTEMDATA_TYPE_EQUIP_COLLECTION_LIMIT)[counterOf(collection.id, job)];  // by all players
  const bool isFirstCollection = collection.id == ALL_LIST[0].id;
  if (isFirstCollection)
    suit.fewerThan = limitShownAfter(claimed);  // its page doesn't say how many are really left
  else
    suit.left = std::max<i64>(0, MAX_SUIT_NUM - claimed);
  return suit;
}
std::vector<Award> suitAwardOf(const Collection& collection) {
  constexpr i64 petGrowth = 60061110, asManyPieces = 5;  // the suit brings as much money as the prizes of that many pieces
  return {{.id = YuanBao, .num = asManyPieces * collection.yuanbao},
          {.id = Diamond, .num = asManyPieces * collection.diamonds},
          {.id = petGrowth, .num = 10}};
}
