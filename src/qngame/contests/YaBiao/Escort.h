#pragma once
#include "core/data/config.h"
#include "qngame/contests/YaBiao/messages.h"
#include "qngame/shared/character/Looks.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Awards.h"
#include "qngame/shared/common/Can.h"

constexpr DailyCount escortsOfTheDay{MODULE_TYPE_YABIAO};

struct CarriageData {
  i64 level;  // the cart's grade
  std::string_view name;
  i64 consume;  // how many of the day's escorts this cart uses up
  std::span<const i64> prize_types, prize_nums;
  i64 look() const { return lookOfCart(level); }
};

/// A cart of goods that the player brings from the town's depot to the escort master.
struct Escort {
  i64 left = 0;              // escorts that the player may still begin today
  Found<CarriageData> cart;  // the cart that is under way
  explicit Escort(const PlayerFacts& who);
  Can canTake(i64 grade) const;
  std::vector<Item> prizeOf(const CarriageData& cart) const { return prizeAtLevel(level, cart.prize_types, cart.prize_nums); }

 private:
  i64 level = 1;  // the player's
  Can canEscort;  // whether escorts are open to the player at all
};
