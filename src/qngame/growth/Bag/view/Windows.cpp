#include "core/ui/tabs.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
// clang-format off
const TabWindow window{{.name = "BagBaseView", .sys_id = {SYS_BAG}, .red_dot = 101310000}, Frame::Window, "背    包", {
        {.title = "物品", .view = "BagView", .red_dot = 101311000, .numbers = {1, 3, 4}},
        {"回收", "BagRecycleView", 101312000},
        {.title = "合成", .view = "FurnacePropFusion", .red_dot = 101315000, .numbers = {5}}}};
// clang-format on
}  // namespace
