/*
 * Asks for one first-payment prize; type is its FirstchargePrizeData id.
 */
#pragma once
#include "core/net/message.h"

namespace c2s {
struct take_first_charge_prize {
  i64 type;
};
}  // namespace c2s
