#pragma once
#include "core/data/config.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Awards.h"
#include "qngame/trade/DailyCharge/messages.h"

struct DailyChargePrizeData {
  i64 id, value;  // value: how many yuan the player has to pay that day; 0: the prize is free
  std::span<const i64> prize_item, prize_num, icon_effect;
};

constexpr DailyCount dailyChargePrizes{MODULE_TYPE_DAILY_CHARGE};
/// Prizes for what the player pays in a day. The first one is free.
struct DailyCharge {
  struct Prize {
    Found<DailyChargePrizeData> row;
    Claim claim{};
    bool operator==(const Prize&) const = default;
    bool isSame(const Prize& o) const { return row == o.row; }
  };
  i64 paid = 0;  // yuan
  std::vector<Prize> prizes;

  explicit DailyCharge(const PlayerFacts& who) : paid(who.paid(DEPOSIT_YUAN_TODAY)) {
    for (auto& row : table<DailyChargePrizeData>().all())
      prizes.push_back({&row, claimOf(paid >= row.value, who.claimedToday(dailyChargePrizes, row.id))});
  }
  bool operator==(const DailyCharge&) const = default;
};
