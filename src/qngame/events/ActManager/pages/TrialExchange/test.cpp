#include "qngame/events/ActManager/pages/DirectSales/DirectSales.h"
#include "qngame/events/ActManager/pages/TrialExchange/TrialExchange.h"
#include "qngame/events/ActManager/testHall.h"

/// On which day a trial begins. The first one does so a week after the server has opened, each later one on the day of a merge.
static i64 firstDayOfTrial(i64 merges) { return merges ? 1 : 8; }

TEST_F(Hall, exchangeStartsAgainAfterAMerge) {
  constexpr i64 badge = badgeOf(116);  // of the trial's shop
  constexpr i64 cheapest = 1;          // the number of its cheapest goods
  const auto isSoldOut = [&] {
    const auto deals = ActRules::of("ActSubType_116")->deals(*hall.findAct(badge));
    return std::ranges::find(deals, cheapest, &Deal::operation)->claim == Claim::Taken;
  };
  for (const i64 merges : {0, 1, 2, 3, 4}) {
    SCOPED_TRACE(merges);
    getServer().calendar.ahead += 30 * Time::day;  // the server tells trials apart by the dates on which they begin
    beDay(firstDayOfTrial(merges), merges);
    ASSERT_TRUE(hall.findAct(badge)->open);
    EXPECT_FALSE(isSoldOut());

    giveCosts(*hall.findAct(badge));
    for (int times = 0; times < 10; ++times) {
      send<c2s::exchange_yzsl_prize>(cheapest);
      step(0.1);
    }
    EXPECT_TRUE(isSoldOut());
  }
}
/// Bosses and elites drop these tokens, so players who had paid money for them would feel cheated.
TEST_F(Hall, tokensOfTheTrialAreNotSoldForMoney) {
  constexpr i64 exchange = badgeOf(116);
  constexpr i64 packs = badgeOf(115);
  for (const i64 merges : {0, 1, 2}) {
    beDay(firstDayOfTrial(merges), merges);
    const i64 token = TrialExchange(*hall.findAct(exchange)).stage->itemtype;
    const DirectSales sales(*hall.findAct(packs));
    ASSERT_FALSE(sales.packs.empty());
    for (auto& pack : sales.packs)
      EXPECT_EQ(std::ranges::count(pack.conf->item_types, token), 0) << *pack.conf->title << " after merge " << merges;
  }
}
