#include "core/data/language.h"
#include "qngame/growth/Bag/messages.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/RecyclePage.h"
#include "qngame/shared/item/Recycling.h"

namespace {
class BagRecycleView : public RecyclePage {
 public:
  BagRecycleView() : RecyclePage({BAG_RECYCLE, 900, "该装备比已穿戴的更好，确定要勾选回收吗？"}) {}

 private:
  std::vector<Item> getItems() const override { return getRecyclableItems(); }
  bool isDoubtful(const Item& item) const override { return the<BagController>().isBetter(item); }
};
const View<BagRecycleView> view{{.layout = "RecyclePage"}};
}  // namespace
