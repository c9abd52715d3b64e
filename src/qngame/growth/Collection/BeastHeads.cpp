#include "qngame/growth/Collection/BeastHeads.h"

#include "core/data/levels.h"
#include "qngame/shared/item/WornSuit.h"

namespace {
struct BeastHeadStarData {
  i64 item_type, level, req_num, attribute_id;
};
}  // namespace

BeastHeads::BeastHeads(const Grower& who, const Kind&) {
  for (i64 place = 1; place <= suitSize(ITEM_SORT_TOTEM); ++place) {
    const i64 type = getTheLegendEquipIdByRules(ITEM_SORT_TOTEM, place, 1, {});
    const auto held = who.worn(PACKAGE_TYPE_COLLECTION_6, place);
    const i64 star = held ? levelInSuit(*held, ITEM_SORT_TOTEM) : 0;
    const auto rows = table<BeastHeadStarData>().group(type);
    const auto now = rowOfLevel(rows, star), next = rowAfter(rows, star);
    Step step{.place = place, .level = star, .attrId = now ? now->attribute_id : 0, .nextAttrId = next ? next->attribute_id : 0};
    if (next)
      step.takes(who, type, next->req_num);
    else
      step.ends("已满星");
    steps.push_back({std::move(step), held ? *held : Item{.item_type = type, .grid = place, .package_type = PACKAGE_TYPE_COLLECTION_6}});
  }
}
