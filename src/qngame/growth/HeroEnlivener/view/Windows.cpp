/*
 * Describes the soul's windows as a table of tabs. The bones tab names the second entry as its
 * view, which holds two tabs itself, so both names must match. Closing the outer window calls
 * reopenPacks() through SoulWindow.
 */
#include "core/ui/tabs.h"
#include "qngame/growth/HeroEnlivener/HeroEnlivenerController.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
struct SoulWindow : TabView {
  void onClose() override { the<HeroEnlivenerController>().reopenPacks(); }
};

// clang-format off
const TabWindow windows[] = {
    {{.name = "HeroEnlivenerBaseView", .sys_id = {SYS_HEROENLIVENER}, .red_dot = 100330000}, Frame::Window, "武    魂", {
        {"武魂", "HeroEnlivenerView", 100331000},
        {.title = "魂骨", .view = "HeroSoulBonePageView", .red_dot = 100332000,
         .secondCheck = [] { return the<HeroEnlivenerController>().getSoulBoneRefusal(); }}}, madeOf<SoulWindow>},
    {{.name = "HeroSoulBonePageView"}, Frame::Tabs, "", {
        {"魂骨", "HeroSoulBoneChildView_1", 100332100},
        {"铸魂", "HeroSoulBoneChildView_2", 100332200}}},
};
// clang-format on
}  // namespace
