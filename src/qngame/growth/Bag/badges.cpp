#include "qngame/growth/Bag/messages.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/Recycling.h"
#include "qngame/shared/item/Wearable.h"

std::vector<Item> getRecyclableItems() {
  std::vector<Item> items;
  for (auto& [place, item] : the<BagController>().getItemDatasByPackageType())
    if (isRecyclable(myself(), item.item_type)) items.push_back(item);
  return items;
}

namespace {
/// The items' badge calls to what is better than the worn pieces, the other one to making room.
bool holdsBetter() {
  return std::ranges::any_of(the<BagController>().getItemDatasByPackageType(),
                             [](auto& place) { return judge_is_equip(place.second) && wearableNow(place.second).isBetter; });
}
bool wantsRoom() {
  constexpr i64 little = 10;
  return the<BagController>().getFreeCells() < little && !getRecyclableItems().empty();
}
const Badges badges{[] {
  the<FactsController>().addBadge(101311000, holdsBetter);
  the<FactsController>().addBadge(101312000, wantsRoom);
}};
}  // namespace
