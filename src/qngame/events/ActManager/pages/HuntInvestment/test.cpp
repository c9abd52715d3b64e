#include "localserver/recharge.h"
#include "qngame/events/ActManager/pages/HuntInvestment/HuntInvestment.h"
#include "qngame/events/ActManager/testHall.h"
#include "qngame/events/XunbaoTZ/Investments.h"

TEST_F(Hall, investmentPaysOnAfterAMerge) {
  constexpr i64 badge = badgeOf(22);
  beDay(16);  // the second of the seven days of the sale, so that five days and some hours are left
  go(22);
  EXPECT_EQ(text("ActSubType_22", "my_act_title"), "寻宝投资");
  EXPECT_NE(text("ActSubType_22", "my_act_time").find("5天"), std::string::npos) << "it is sold for a week";
  click("ActSubType_22", "tzBtn");
  step(0.2);
  EXPECT_TRUE(std::ranges::none_of(Investments(myself()).plans, &Plan::isBought)) << "these plans are another offer, paid for separately";
  getServer().calendar.ahead += Time::day;  // midnight passes
  beDay(1, oneMerge);                       // the server has been merged at midnight
  EXPECT_TRUE(hall.findAct(badge)->open);
  EXPECT_EQ(HuntInvestment(*hall.findAct(badge)).days[1].claim, Claim::Ready);
}

TEST_F(Hall, investmentOrderedInTheLastMinuteCounts) {
  constexpr i64 page = 22;
  constexpr i64 badge = badgeOf(page);
  constexpr i64 order = 1501;
  constexpr i64 dayAfterSale = 22;
  beDay(dayAfterSale);
  ASSERT_FALSE(hall.findAct(badge)->open);
  recharge(session(), order);
  EXPECT_FALSE(hall.findAct(badge)->open) << "it isn't sold any more";
  const double midnight = Time::getZoreTime(getServer().calendar.now());
  recharge(session(), order, midnight);  // a payment takes two seconds to arrive, so the order was made on the last day of the sale
  step(0.1);
  const auto& days = HuntInvestment(*hall.findAct(badge)).days;
  EXPECT_EQ(std::ranges::count(days, Claim::Ready, &HuntInvestment::Day::claim), 2) << "yesterday's rebate, and today's";
}
