#include "qngame/growth/Bag/Recyclables.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/Wearable.h"

namespace {
/// The badge of the item page: whether the bag holds something better than the worn equipment.
bool holdsBetter() {
  return std::ranges::any_of(the<BagController>().getItemDatasByPackageType(), [](auto& place) { return isBetterNow(place.second); });
}
/// The badge of the recycling page: whether the bag is nearly full and holds something useless.
bool wantsRoom() {
  constexpr i64 little = 10;
  return the<BagController>().getFreeCells() < little &&
         std::ranges::any_of(getRecyclableItems(), [](auto& item) { return tickedInBag.covers(item) && !isWorthKeeping(item); });
}
const Badges badges{[] {
  the<FactsController>().addBadge(101311000, holdsBetter);
  the<FactsController>().addBadge(101312000, wantsRoom);
}};

/// While the bag is full, an icon on the main screen leads to the recycling page. It doesn't glow: the player only loses ordinary pieces
/// that are no better than those in the bag.
constexpr HudIcon fullBag{36};
const HudNotice notice{fullBag, "背包已满", "@use,3,31,2", [] { return the<BagController>().pakageIsFull(); }};
}  // namespace
