/*
 * Registers the nested windows of this feature. The outer window has two tabs, each naming a menu
 * from a later row as its view, and the second entry of each menu leads to a tab frame with one
 * page. Rows are linked by these name strings alone.
 */
#include "core/ui/tabs.h"
#include "qngame/shared/world/TransportUtil.h"

// Both outer tabs use this picture, so the title stays the same when the player switches between
// them.
static constexpr std::string_view title = "ui/title/LunhuiBaseView.png";
// clang-format off
static const TabWindow windows[] = {
    {{.name = "LunhuiBaseView", .sys_id = {SYS_LUNHUI}, .red_dot = 100370000}, Frame::Window, "轮    回", {
        {.title = "主角", .view = "LunhuiRoleBaseView", .red_dot = 100371000, .titlePath = title},
        {.title = "英雄", .view = "LunhuiHeroBaseView", .red_dot = 100372000, .sys_id = {SYS_LUNHUI, 2}, .titlePath = title}}},
    {{.name = "LunhuiRoleBaseView"}, Frame::Menu, "", {
        {"轮 回", "LunhuiView", 100371100},
        {"六 道", "lunhuiEquipePage", 100371200}}},
    {{.name = "LunhuiHeroBaseView"}, Frame::Menu, "", {
        {"轮 回", "HeroLunhuiView", 100372100},
        {"六 道", "lunhuiEquipePage2", 100372200}}},
    {{.name = "lunhuiEquipePage"}, Frame::Tabs, "", {{"重铸", "LunhuiEquipeView", 100371210}}},
    {{.name = "lunhuiEquipePage2"}, Frame::Tabs, "", {{"重铸", "HeroLunhuiEquipeView", 100372210}}},
};
// clang-format on
