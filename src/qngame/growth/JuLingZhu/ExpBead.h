#pragma once
#include "qngame/growth/JuLingZhu/messages.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Can.h"

/// An experience bead gathers experience every second while it is worn, until it is full. The player can empty it a few times a day,
/// members more often.
struct ExpBead {
  static constexpr i64 EXP_CAN_GET = 100000;  // the least that can be taken out
  i64 level = 0;                              // 0 if no bead is worn
  i64 held = 0;                               // how much experience the bead holds
  i64 most = 0;                               // how much it can hold
  i64 used = 0, usesLeft = 0;                 // how often it was emptied today, and can still be
  explicit ExpBead(const PlayerFacts& who);
  Can canTake() const;
};

/// Pills that raise the player or the hero by ten levels. They work only from level `lowest` to `highest`.
struct LevelPill {
  i64 item_type;
  bool hero;
  i64 lowest, highest;
  static constexpr i64 levels = 10;
  static const LevelPill* of(i64 item_type);
};
bool isCanUseJingyanZsItem(const PlayerFacts& who, i64 item_type, bool hero);
Found<Item> getCanUSeJingyanZsItem(const PlayerFacts& who, bool hero);  // the first pill in the bag that works now
