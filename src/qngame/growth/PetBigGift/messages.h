/*
 * Button and purchase request; the request carries a gift's number, not its page.
 */
#pragma once
#include "qngame/shared/Hud/messages.h"

constexpr HudButton BUTTON_PET_BIG_GIFT{14};

namespace c2s {
struct buy_pet_gift {
  i64 gift;
};
}  // namespace c2s
