#include "core/ui/tabs.h"
#include "qngame/shared/world/TransportUtil.h"

// clang-format off
static const TabWindow windows[] = {
    {{.name = "rideBaseView", .sys_id = {SYS_RIDE}, .red_dot = 100040000}, Frame::Window, "坐骑翅膀", {
        {"主角", "RideRolePage", 100041000},
        {"英雄", "RideHeroPage", 100042000, {SYS_HERO}}}},
    {{.name = "RideRolePage"}, Frame::Menu, "", {
        {"翅膀", "WingView", 100042100, {6, 1, 1}, "翅    膀"},
        {"坐骑", "HorseView", 100041100, {6, 1, 2}, "坐    骑"},
        {"幻骑", "HorseHuan", 100041300, {6, 1, 3}, "幻    骑"},
        {"幻羽", "WingHuan", 100041400, {6, 1, 4}, "幻    羽"},
        {"羽装", "WingSynthesis", 100041500, {6, 1, 5, 1}, "羽    装"},
        {"骑装", "MountSynthesis", 100041600, {6, 1, 5, 2}, "骑    装"},
        {"羽星", "WingStars", 100041700, {6, 1, 6, 1}, "羽    星"},
        {"骑星", "HorseStars", 100041800, {6, 1, 6, 2}, "骑    星"}}},
    {{.name = "RideHeroPage"}, Frame::Menu, "", {
        {"翅膀", "HeroWingView", 100042200, {6, 2, 1}, "翅    膀"},
        {"坐骑", "HeroHorseView", 100042300, {6, 2, 2}, "坐    骑"},
        {"幻骑", "HeroHorseHuan", 100042400, {}, "幻    骑"},
        {"幻羽", "HeroWingHuan", 100042500, {}, "幻    羽"},
        {"羽装", "HeroWingEquipView", 100042600, {6, 2, 3, 1}, "羽    装"},
        {"骑装", "HeroHorseEquipView", 100042700, {6, 2, 3, 2}, "骑    装"},
        {"羽星", "HeroWingStars", 100042800, {6, 2, 4, 1}, "羽    星"},
        {"骑星", "HeroHorseStars", 100042900, {6, 2, 4, 2}, "骑    星"}}},
};
// clang-format on
