/*
 * Declares two windows of three tabs each in one constant table, where each tab names its view by
 * a string.
 */
#include "core/ui/tabs.h"
#include "qngame/growth/LegendEquip/messages.h"
#include "qngame/shared/common/FeatureQuestions.h"

namespace {
/// Opening this window removes the bubble that advertises god weapons.
struct DragonWindow : TabView {
  // Both windows pass this type to madeOf, so either one asks for the bubble to close as soon as
  // it is constructed.
  DragonWindow() { ask(Ask::closeADView{BUTTON_SHENZHUANG}); }
};

// Shared by all six tabs, so the title stays the same when the tab changes.
constexpr std::string_view title = "tl_title.png";

// clang-format off
const TabWindow windows[] = {
    {{.name = "TLquipBaseView", .sys_id = {71, 1}}, Frame::Window, "屠龙神装", {
        {"屠龙", "LegendTLHCView", 100053200, {}, "", nullptr, title},
        {"合成", "LegendTLsynthesis", 0, {}, "", nullptr, title},
        {"神兵", "LegendTuLongView", 0, {}, "", nullptr, title}}, madeOf<DragonWindow>},
    {{.name = "TLquipBaseView2", .sys_id = {71, 2}}, Frame::Window, "屠龙神装", {
        {"神装", "LegendTLUpView", 100053100, {}, "", nullptr, title},
        {"英雄合成", "HeroLegendTLsynthesis", 0, {}, "", nullptr, title},
        {"英雄神兵", "HeroTulongView", 0, {}, "", nullptr, title}}, madeOf<DragonWindow>},
};
// clang-format on
}  // namespace
