/*
 * Fits the shared recycling page to the bag, supplying its items, its rule for ticking and the
 * test for items still of use.
 */
#include "qngame/growth/Bag/Recyclables.h"

namespace {
class BagRecycleView : public RecyclePage {
 public:
  BagRecycleView() : RecyclePage({.quality = tickedInBag, .help = 900, .doubt = "该物品还有用处，确定要勾选回收吗？"}) {}

 private:
  std::vector<Item> getItems() const override { return getRecyclableItems(); }
  bool isDoubtful(const Item& item) const override { return isWorthKeeping(item); }
};
const View<BagRecycleView> view{{.layout = "RecyclePage"}};
}  // namespace
