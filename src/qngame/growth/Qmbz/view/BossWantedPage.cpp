#include "core/ui/tabs.h"
#include "qngame/growth/Qmbz/messages.h"
#include "qngame/shared/world/TransportUtil.h"

static const HudOffer offer{BUTTON_BOSSWANTED, SYS_BOSS_WANTED, "BOSS悬赏"};
// clang-format off
static const TabWindow window{{.name = "BossWantedPage", .sys_id = {SYS_BOSS_WANTED}, .red_dot = 100240000}, Frame::Window, "BOSS悬赏", {
        {"VIP", "freeVIPView", 100245000},
        {"首爆", "QmbzView", 100242000},
        {"宝典", "dashenBaoDian"}}};
// clang-format on
