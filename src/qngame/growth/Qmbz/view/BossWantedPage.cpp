/*
 * Offers a HUD button for the wanted bosses and a window of three tabs under the same system id;
 * the second tab reuses QmbzView, which lists pieces with either kind of prize here.
 */
#include "core/ui/tabs.h"
#include "qngame/growth/Qmbz/messages.h"
#include "qngame/shared/world/TransportUtil.h"

static const HudOffer offer{BUTTON_BOSSWANTED, SYS_BOSS_WANTED, "BOSS悬赏"};
// clang-format off
static const TabWindow window{{.name = "BossWantedPage", .sys_id = {SYS_BOSS_WANTED}, .red_dot = 100240000}, Frame::Window, "BOSS悬赏", {
        {.title = "VIP", .view = "freeVIPView", .red_dot = 100245000, .titlePath = "ui/title/Viptitle.png"},
        {.title = "首爆", .view = "QmbzView", .red_dot = 100242000, .titlePath = "ui/title/BossWantedPage.png"},
        {.title = "宝典", .view = "dashenBaoDian", .titlePath = "ui/title/dashenBaoDianBase.png"}}};
// clang-format on
