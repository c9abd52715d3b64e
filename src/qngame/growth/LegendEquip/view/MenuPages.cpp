/*
 * Tables of the tabbed windows that gather the growth pages, one for the player and one for the
 * hero. Each tab gives its title, the name of the view it holds, the number of its red dot and its
 * sys_id, in that order; what is left out keeps its default. Views are tied to their tabs by name
 * alone, and ChainPages.cpp also tests for "xiyouTJ3", so a view must be renamed everywhere at
 * once.
 */
#include "core/ui/tabs.h"

// clang-format off
static const TabWindow role[] = {
    {{.name = "LEChildRoleRx"}, Frame::Tabs, "", {
        {"神兵", "LegendSBView", 100051100, {18, 1, 1, 1}},
        {"神甲", "LegendSJView", 100051200, {18, 1, 1, 2}},
        {"至尊", "LegendRxView", 100051130, {18, 1, 1, 3}}}},
    {{.name = "MainPlayerMenuView"}, Frame::Tabs, "", {
        {"神装", "shenzhuanSZ", 100051310},
        {"凤凰", "shenzhuanSH", 100051320, {18, 1, 2, 2}},
        {"麒麟", "shenzhuanSH2", 100051330, {18, 1, 2, 3}},
        {"兑换", "shenzhuanDH", 100051340}}},
    {{.name = "MainPlayerMenuView2"}, Frame::Tabs, "", {
        {"特戒", "xiyouTJ", 100051420},
        {"神戒", "xiyouTJ3", 100051430, {18, 1, 3, 2}}}},
    {{.name = "MainJinjieEquipPage2"}, Frame::Tabs, "", {{"神器", "xiyouXY", 100051410}}},
    {{.name = "MainJinjieEquipPage"}, Frame::Tabs, "", {
        {"十二生肖", "SXSynthesis", 100051510, {18, 1, 5, 1}},
        {"合击装备", "HjSynthesis", 100051540, {18, 1, 5, 2}},
        {"生肖装备", "ShengXiaoEquipView", 100051530, {18, 1, 4, 3}},
        {"兽首", "BeastHeadView", 100051550, {18, 1, 5, 1}}}},
};
// The hero's views have names of their own even where the title is the same. The tab that sets
// numbers names all its fields, because C++ doesn't let one list mix named and positional ones.
static const TabWindow hero[] = {
    {{.name = "LEChildHeroRx"}, Frame::Tabs, "", {
        {"神兵", "LegendHeroSBView", 100052100, {18, 2, 1}},
        {"神甲", "LegendHeroSJView", 100052200, {18, 2, 2}}}},
    {{.name = "HeroMenuView3"}, Frame::Tabs, "", {
        {"神装", "shenzhuanSZHero", 100052510},
        {"兑换", "shenzhuanDHHero", 100052520}}},
    // These two pages have a single tab, without a badge of its own: the tab that leads to the page has it.
    {{.name = "HeroMenuView"}, Frame::Tabs, "", {{"特戒", "xiyouTJ2"}}},
    {{.name = "HeroMenuView2"}, Frame::Tabs, "", {{"神器", "xiyouXY2"}}},
    {{.name = "HeroJinjieEquipPage"}, Frame::Tabs, "", {
        {"十二生肖", "SXSynthesis2", 100052410, {18, 2, 5, 1}},
        {.title = "生肖装备", .view = "ShengXiaoEquipView2", .red_dot = 100052430, .sys_id = {18, 2, 5, 3}, .numbers = {3}}}},
};
// clang-format on
