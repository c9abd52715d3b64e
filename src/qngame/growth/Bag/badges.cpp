#include "qngame/growth/Bag/Recyclables.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/Wearable.h"

namespace {
/// The badge of the item page is lit while the bag holds something better than what is worn, that of the recycling page while room is
/// short.
bool holdsBetter() {
  return std::ranges::any_of(the<BagController>().getItemDatasByPackageType(), [](auto& place) { return isBetterNow(place.second); });
}
bool wantsRoom() {
  constexpr i64 little = 10;
  return the<BagController>().getFreeCells() < little &&
         std::ranges::any_of(getRecyclableItems(), [](auto& item) { return goesFromBag.covers(item) && !isWorthKeeping(item); });
}
const Badges badges{[] {
  the<FactsController>().addBadge(101311000, holdsBetter);
  the<FactsController>().addBadge(101312000, wantsRoom);
}};

/// While the bag is full, so that no drop can be picked up, an icon on the main screen leads to the recycling page.
constexpr HudIcon fullBag{36};
const HudNotice notice{fullBag, "背包已满", "@use,3,31,2", true};
struct FullBag : Owner {
  FullBag() {
    on<Event::UpdateItemEnd, PACKAGE_TYPE_NORMAL, &FullBag::look>();
    on<Event::BagMoudel_SynchroEnd, PACKAGE_TYPE_NORMAL, &FullBag::look>();
  }
  void look() {
    auto& hud = the<HudController>();
    if (the<BagController>().pakageIsFull())
      hud.addMainTipIcon(fullBag);
    else
      hud.removeMainTipIcon(fullBag);
  }
};
const Service<FullBag> service{Life::Game, 210};
}  // namespace
