#pragma once
#include "core/net/message.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/common/GameConsts.h"

constexpr int SYS_FULI = 33;
constexpr HudButton BUTTON_FULI{3};
constexpr i64 fuliBadge = 101330000;  // the window's row of RedDotConfig; its tabs have the next thousands
constexpr i64 loginGiftBadge = 101333000;
constexpr i64 missedBadge = 101336000;

constexpr ModuleType MODULE_TYPE_FULI{33};
enum FuliKey : int {
  LOGIN_GIFT_DAY = 1,  // the number of today's gifts, and the date on which they came
  LOGIN_GIFT_DATE,
  LOGIN_GIFTS_FREE,  // a bit for each gift that was taken
  LOGIN_GIFTS_PAID,
  MISSED_DATE,         // the date on which the numbers below were noted; they are about the day before
  MISSED_FIRST = 100,  // plus the type of an activity: how often the player left it out
};
enum LoginGift : i64 { FreeGift, PaidGift };

namespace c2s {
struct take_login_gift {
  i64 gift;  // LoginGift
};
struct find_resource {
  i64 type;   // of the activity
  i64 money;  // YuanBao or Diamond
};
}  // namespace c2s
