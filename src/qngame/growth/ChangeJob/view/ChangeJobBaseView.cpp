#include "core/ui/tabs.h"
#include "qngame/shared/world/TransportUtil.h"

static const TabWindow window{
    {.name = "ChangeJobBaseView", .sys_id = {SYS_CHANGE_JOB}},
    Frame::Window,
    "角    色",
    {{"王者之路", "WZZLView", 100035300}, {"转职", "ChangeJobView", 100035100}, {"合击技能", "HeJiSkillView", 100035200}}};
