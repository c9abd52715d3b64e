#include "qngame/growth/Qmbz/Collection.h"

using namespace QmbzConst;

namespace {
constexpr i64 jobs[] = {Warrior, Mage, Taoist};
/// How many suits are left, in steps: once `from` prizes are gone, the page says "fewer than `shown`".
struct Places {
  i64 from, shown;
};
constexpr Places SP_SUIT_NUM[] = {{0, 50}, {100, 20}, {130, 5}, {150, 0}};  // for the first collection
constexpr i64 MAX_SUIT_NUM = 100;

Claim claimOfBit(const Numbers& numbers, const CollectionKey& key, i64 bit) {
  return claimOf(numbers[key.found()] >> bit & 1, numbers[key.taken()] >> bit & 1);
}
bool belongs(i64 part, VIEW_TYPE view) { return view == ALL || view == SUIT || (view == DIAMOND) == IS_DIAMOND_PART(part); }
}  // namespace

const Collection* getCollection(i64 id) {
  const auto at = std::ranges::find(ALL_LIST, id, &Collection::id);
  return at == std::end(ALL_LIST) ? nullptr : at;
}
std::vector<const Collection*> collectionsOf(VIEW_TYPE view) {
  std::vector<const Collection*> all;
  for (auto& collection : ALL_LIST)
    if (collection.hasJobs ? view != SUIT || collection.id < 1060 : view == DIAMOND || view == ALL) all.push_back(&collection);
  return all;
}
i64 itemOf(const Collection& collection, const CollectionPiece& piece) {
  const i64 level = collection.equip_lv + (collection.hasJobs && IS_DIAMOND_PART(piece.part));
  return getTheLegendEquipIdByRules(collection.equip_type, piece.part, level, {piece.job, piece.sex});
}
Award awardOf(const Collection& collection, const CollectionPiece& piece) {
  if (!collection.hasJobs || IS_DIAMOND_PART(piece.part)) return {.id = Diamond, .num = collection.diamonds};
  return {.id = YuanBao, .num = collection.yuanbao};
}

std::vector<CollectionPiece> piecesOf(const PlayerFacts& who, const Collection& collection, VIEW_TYPE view) {
  std::vector<CollectionPiece> all;
  for (i64 job : jobs)
    for (i64 part : SUIT_CHECK_PART) {
      if (collection.hasJobs ? !belongs(part, view) : job != Warrior) continue;
      const bool bySex = collection.hasJobs && part == POSITION_ARMOR;
      all.push_back({part, job, bySex ? i64(Male) : 0});
      if (bySex) all.push_back({part, job, Female});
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
  for (i64 part : SUIT_CHECK_PART) suit.found += isFound(part, Male) || isFound(part, Female);
  suit.claim = claimOf(suit.found == i64(std::size(SUIT_CHECK_PART)), numbers.claimed(key.suits(), jobIndex(job)));
  const i64 gone = who.shared(SYSTEMDATA_TYPE_EQUIP_COLLECTION_LIMIT)[counterOf(collection.id, job)];
  if (collection.id != ALL_LIST[0].id)
    suit.left = std::max<i64>(0, MAX_SUIT_NUM - gone);
  else
    for (auto& places : SP_SUIT_NUM)
      if (places.from <= gone) suit.fewerThan = places.shown;
  return suit;
}
std::vector<Award> suitAwardOf(const Collection& collection) {
  return {{.id = YuanBao, .num = 5 * collection.yuanbao}, {.id = Diamond, .num = 5 * collection.diamonds}, {.id = 60061110, .num = 10}};
}
