#include "core/ui/tabs.h"
#include "qngame/shared/world/TransportUtil.h"

// clang-format off
static const TabWindow windows[] = {
    {{.name = "ChangeJobBaseView", .sys_id = {SYS_CHANGE_JOB}}, Frame::Window, "转    职", {
        {"王者之路", "WZZLView", 100035300},
        {"转职", "ChangeJobView", 100035100},
        {"合击技能", "HeJiSkillView", 100035200}}},
    {{.name = "HeroChangeJobBaseView", .sys_id = {SYS_CHANGE_JOB, 1, 2}}, Frame::Window, "英雄转职", {
        {"转职", "HeroChangeJobView"}}},
};
// clang-format on
