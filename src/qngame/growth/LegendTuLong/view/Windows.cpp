#include "core/ui/tabs.h"
#include "qngame/growth/LegendEquip/messages.h"
#include "qngame/shared/common/FeatureQuestions.h"

namespace {
/// Opening this window removes the bubble that advertises god weapons.
struct DragonWindow : TabView {
  DragonWindow() { ask(Ask::closeADView{BUTTON_SHENZHUANG}); }
};

// clang-format off
const TabWindow windows[] = {
    {{.name = "TLquipBaseView", .sys_id = {71, 1}}, Frame::Window, "屠龙神装", {
        {"屠龙", "LegendTLHCView", 100053200},
        {"合成", "LegendTLsynthesis"},
        {"神兵", "LegendTuLongView"}}, madeOf<DragonWindow>},
    {{.name = "TLquipBaseView2", .sys_id = {71, 2}}, Frame::Window, "屠龙神装", {
        {"神装", "LegendTLUpView", 100053100},
        {"英雄合成", "HeroLegendTLsynthesis"},
        {"英雄神兵", "HeroTulongView"}}, madeOf<DragonWindow>},
};
// clang-format on
}  // namespace
