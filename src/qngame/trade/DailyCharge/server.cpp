#include "localserver/belongings.h"
#include "localserver/earned.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "qngame/trade/DailyCharge/DailyCharge.h"

namespace {
const KeptNumbers numbers{MODULE_TYPE_DAILY_CHARGE};

const Answer<c2s::take_daily_charge> take{[](Session& s, const c2s::take_daily_charge& m) {
  const DailyCharge today{ServerPlayer(s)};
  const auto prize = std::ranges::find(today.prizes, m.id, [](auto& each) { return each.row->id; });
  if (prize == today.prizes.end() || prize->claim == Claim::Locked) return s.refuse("今日充值金额不足");
  if (prize->claim == Claim::Taken) return s.refuse("今日已领取");
  claimToday(s, dailyChargePrizes, m.id);
  giveAwards(s, prize->row->prize_item, prize->row->prize_num);
}};
/// Prizes that the player has paid for, but not taken yet. The free prize isn't among them: players have to come for it.
const Earned untaken{[](const PlayerFacts& player, std::vector<EarnedPrize>& all) {
  for (auto& prize : DailyCharge(player).prizes)
    if (prize.claim == Claim::Ready && prize.row->value)
      all.push_back({text("daily charge %s %s", player.today(), prize.row->id), goodsIn(prize.row->prize_item, prize.row->prize_num)});
}};
}  // namespace
