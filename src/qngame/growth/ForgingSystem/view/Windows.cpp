#include "core/ui/tabs.h"
#include "qngame/shared/world/TransportUtil.h"

/// The forging window. A page can have a menu or tabs of its own: the row with the page's name lists them.
static constexpr std::string_view runes = "ui/title/mingwen.png";  // the window's title while the page of the inscriptions is open
// clang-format off
static const TabWindow windows[] = {
    {{.name = "ForgingBaseView", .sys_id = {SYS_DUANZAO}, .red_dot = 100060000}, Frame::Window, "锻    造", {
        {"主角", "ForgingPlayerPage", 100061000},
        {"英雄", "ForgingHeroPage", 100062000, {SYS_HERO}}}},
    {{.name = "ForgingPlayerPage"}, Frame::Menu, "", {
        {"锻造", "ForgingRoleView", 100061100},
        {"融合", "EquipmentFusionView", 100061200},
        {"铭文", "MingWenMainPage", 100061300, {}, {}, {}, runes},
        {"魂石", "ForgingGem", 100061400}}},
    {{.name = "ForgingHeroPage"}, Frame::Menu, "", {
        {"锻造", "ForgingHeroView", 100062100},
        {"融合", "HeroFusionView", 100062200},
        {"铭文", "MingWenHeroPage", 100062300, {}, {}, {}, runes},
        {"魂石", "ForgingHeroGem"}}},
    {{.name = "ForgingRoleView"}, Frame::Tabs, "", {
        {"强化", "EnhancedView", 100061110, {5, 1, 1, 1}},
        {"注灵", "SpiritInjectionView", 100061120, {5, 1, 1, 2}},
        {"生肖", "sxqhRoleView", 100061130, {5, 1, 1, 3}},
        {"幸运", "LuckyView", 100061140, {5, 1, 1, 4}}}},
    {{.name = "ForgingHeroView"}, Frame::Tabs, "", {
        {"强化", "HeroEnhancedView", 100062110, {5, 2, 1, 1}},
        {"注灵", "HeroSpiritInjectionView", 100062120, {5, 2, 1, 2}},
        {"生肖", "sxqhHeroView", 100062130, {5, 2, 1, 3}},
        {"幸运", "HeroLuckyView", 0, {5, 2, 1, 4}}}},
};
// clang-format on
