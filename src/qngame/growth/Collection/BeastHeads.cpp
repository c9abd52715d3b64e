#include "qngame/growth/Collection/BeastHeads.h"

#include "core/data/levels.h"
#include "qngame/shared/item/WornSuit.h"

namespace {
struct BeastHeadStarData {
  i64 item_type, level, req_num, attribute_id;
};
struct CollectMasterData {
  i64 type, level, req_item_type, req_item_num, attr_adjust, attribute_id;
};
}  // namespace

/// The step that raises a head to its next star. Heads that aren't collected yet have no star.
static Step stepToNextStar(const Grower& who, i64 place, i64 head, i64 star) {
  const auto rows = table<BeastHeadStarData>().group(head);
  const auto now = rowOfLevel(rows, star);
  const auto next = rowAfter(rows, star);
  Step step{.place = place, .level = star, .attrId = now ? now->attribute_id : 0, .nextAttrId = next ? next->attribute_id : 0};
  if (next)
    step.takes(who, head, next->req_num);
  else
    step.ends("已满星");
  return step;
}
/// By how many percent a level of the master raises the heads. Many levels have the same attr_adjust, and bring a taoist nothing else. So
/// each of them adds half a percent to the one before.
static double shareOf(std::span<const CollectMasterData> levels, const CollectMasterData& row) {
  const auto isBeforeWithSame = [&row](auto& other) { return other.level < row.level && other.attr_adjust == row.attr_adjust; };
  return double(row.attr_adjust) + 0.5 * double(std::ranges::count_if(levels, isBeforeWithSame));
}
static BeastHeads::Master masterOf(const Grower& who) {
  constexpr i64 ofHeads = 1;
  const auto rows = table<CollectMasterData>().group(ofHeads);
  BeastHeads::Master master{{.place = 1, .level = who.player.told<s2c::collection_master>().level}};
  if (const auto now = rowOfLevel(rows, master.level)) {
    master.attrId = now->attribute_id;
    master.share = shareOf(rows, *now);
  }
  if (const auto next = rowAfter(rows, master.level)) {
    master.nextAttrId = next->attribute_id;
    master.nextShare = shareOf(rows, *next);
    master.takes(who, next->req_item_type, next->req_item_num);
  } else {
    master.ends("已满级");
  }
  return master;
}
BeastHeads::BeastHeads(const Grower& who, const Kind&) : master(masterOf(who)) {
  for (i64 place = 1; place <= suitSize(ITEM_SORT_TOTEM); ++place) {
    constexpr Wearer everybody{};
    constexpr i64 onlyLevel = 1;  // beasts' heads rise by stars instead
    const i64 head = getTheLegendEquipIdByRules(ITEM_SORT_TOTEM, place, onlyLevel, everybody);
    const Item notCollected{.item_type = head, .grid = place, .package_type = PACKAGE_TYPE_COLLECTION_6};
    const auto collected = who.worn(PACKAGE_TYPE_COLLECTION_6, place);
    const i64 star = collected ? levelInSuit(*collected, ITEM_SORT_TOTEM) : 0;
    steps.push_back({stepToNextStar(who, place, head, star), collected ? *collected : notCollected});
  }
}
