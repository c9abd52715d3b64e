#pragma once
#include "qngame/shared/Hud/messages.h"

constexpr HudButton MOUDLE_PET_BIG_GIFT{12};

namespace c2s {
struct buy_pet_gift {
  i64 gift;
};
}  // namespace c2s

namespace Open {
struct PetBigGiftTipView {  // a god skill of the battle pet, and what teaches it
  i64 index = 1;
};
}  // namespace Open
