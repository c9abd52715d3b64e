#pragma once
#include "core/net/message.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/common/Item.h"

constexpr ItemSort ITEM_SORT_EXP_BEAD{35};

constexpr ModuleType MODULE_TYPE_EXP_BEAD{72};
enum ExpBeadKey : int {  // keys of MODULE_TYPE_EXP_BEAD
  EXP_BEAD_SINCE = 1,    // when the worn bead began to gather
  EXP_BEAD_HELD,         // how much experience it held at that time
  EXP_BEAD_USES,         // how often it was emptied today
  EXP_BEAD_DAY           // the day of that count; only the local server needs it
};

namespace ChatViewTips {
// JuLingZhu: the bead; JingyanZs1: pills for the player; JingyanZs2: pills for the hero
constexpr HudIcon JuLingZhu{31}, JingyanZs1{32}, JingyanZs2{33};
}  // namespace ChatViewTips

namespace s2c {
struct exp_bead_trigger {  // a bead has burst and given add_exp; times: how often it will still burst
  static constexpr MsgId id{10006};
  i64 add_exp, times;
};
}  // namespace s2c
namespace c2s {
struct take_item_exp {};  // takes the experience that the bead holds
}  // namespace c2s
