#include "core/ui/tabs.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
struct BagBaseView : TabView {
  /// Jump commands know five pages: numbers 3 and 4 show the items, like number 1.
  i64 tabOf(i64 number) const override {
    constexpr i64 tabs[] = {1, 2, 1, 1, 3};
    return hasPlace(tabs, number) ? nth(tabs, number) : 0;
  }
};
// clang-format off
const TabWindow window{{.name = "BagBaseView", .sys_id = {SYS_BAG}, .red_dot = 101310000}, Frame::Window, "背    包", {
        {"物品", "BagView", 101311000},
        {"回收", "BagRecycleView", 101312000},
        {"合成", "FurnacePropFusion", 101315000}}, madeOf<BagBaseView>};
// clang-format on
}  // namespace
