#pragma once
#include "core/net/message.h"
#include "qngame/Hud/messages.h"

constexpr HudButton MOUDLE_SHENZHUANG{6};
namespace ChatViewTips {
constexpr HudIcon tulongEquip{3};
}
namespace c2s {
struct up_god_equip_star {  // of a worn god weapon or armour; the fifth is followed by the next tier
  i64 package_type, item_id;
};
}  // namespace c2s
