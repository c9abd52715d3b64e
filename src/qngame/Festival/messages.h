#pragma once
#include "core/net/message.h"

namespace s2c {
struct festival_info {  // all that are open or will be, with their moments
  List festivals, begins, ends;
};
}  // namespace s2c

namespace Event {
struct FestivalInfoUpdate {};  // festivals or pages of theirs have come or gone
}  // namespace Event
