#pragma once
#include "core/net/message.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/common/Item.h"

constexpr HudButton BUTTON_FESTIVAL{6};

namespace s2c {
struct festival_info {  // festivals, with the moments when they begin and end
  List festivals, begins, ends;
};
struct fest_qq_result {  // fortune sticks: their grades from 1 to 3, and their prizes
  static constexpr MsgId id{10278};
  List types, itemtypes, nums;
};
struct old_boys_call_info {  // friends whom the player has called back, and how much they have paid
  i64 count = 0, fc_count = 0, total_charge = 0;
  Written name_list{};
};
}  // namespace s2c
namespace c2s {
struct auth_old_user {};  // says that the player has come back after a long time
}  // namespace c2s

namespace Event {
struct FestivalInfoUpdate {};  // festivals or parts of them have opened or closed
struct StartLogin {};          // makes LoginView enter the game, like its button
struct OpenMyServer {};        // makes LoginView list the servers on which the player has a character
struct SticksDrawn {
  std::vector<Item> awards{};
};
}  // namespace Event

namespace Open {
struct FestivalType14_award {
  std::vector<Item> awards{};  // at most five
};
}  // namespace Open
