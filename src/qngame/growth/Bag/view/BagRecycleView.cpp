#include "core/data/language.h"
#include "qngame/growth/Bag/messages.h"
#include "qngame/growth/MingWen/Inscriptions.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/RecyclePage.h"
#include "qngame/shared/item/Recycling.h"
#include "qngame/shared/item/Wearable.h"

namespace {
class BagRecycleView : public RecyclePage {
 public:
  BagRecycleView() : RecyclePage({BAG_RECYCLE, 900, "该装备比已穿戴的更好，确定要勾选回收吗？", red}) {}

 private:
  static constexpr i64 red = 5;  // whatever is of no use any more: equipment gains a colour every ten turns
  std::vector<Item> getItems() const override { return getRecyclableItems(); }
  /// What is better is kept, but of many alike no more than can be worn.
  bool isDoubtful(const Item& item) const override {
    if (getNewItemType(item.item_type) == ITEM_SORT_MWZB) return isWantedInscription(item.item_type);
    constexpr int hands = 2;
    const auto isPreferred = [mine = rankOf(item), &item](const Item& other) {
      const auto rank = rankOf(other);
      return rank.place == mine.place && std::pair(rank.level, other.item_id) > std::pair(mine.level, item.item_id) &&
             wearableNow(other).isBetter;
    };
    return the<BagController>().isBetter(item) && std::ranges::count_if(getItems(), isPreferred) < hands;
  }
  /// It fits into a hole, or is of a quality that one combines.
  static bool isWantedInscription(i64 type) {
    return getMWPZByItemType(type) > 1 || Inscriptions({myself()}, ofRole).isCanThMw(type) ||
           Inscriptions({myself(), OfHero}, ofHero).isCanThMw(type);
  }
  struct Rank {
    std::array<i64, 3> place;
    i64 level;
  };
  static Rank rankOf(const Item& item) {
    const i64 type = item.item_type;
    return {{i64(getNewItemType(type)), getEquipPosByItemType(type), getJobByItemType(type)}, getEquipLevelByItemType(type)};
  }
};
const View<BagRecycleView> view{{.layout = "RecyclePage"}};
}  // namespace
