#include "localserver/recharge.h"
#include "qngame/events/ActManager/pages/Chapters/Chapters.h"
#include "qngame/events/ActManager/pages/RechargeTiers/RechargeTiers.h"
#include "qngame/events/ActManager/testHall.h"

TEST_F(Hall, oneButtonTakesTheNextPrizeForPayments) {
  beDay(1);
  recharge(session(), greatPayment);  // enough for all prizes
  go(3);
  constexpr i64 taken = 2;  // the key of the number with the flags of taken prizes
  for (i64 flags : {0b10, 0b110}) {
    click("ActSubType_56", "btnGet");
    step(0.2);
    EXPECT_EQ(moduleValue(session(), MODULE_TYPE_START_SERVER_G, taken), flags);
  }
}

TEST_F(Hall, overlordPrizesAreShownInPairs) {
  beDay(1);
  go(124);
  const auto needs = [this](const char* place) { return text("ActTypeHCBZ", ::text("pair.%s.need", place)); };
  EXPECT_EQ(needs("0") + needs("1"), "累计充值98累计充值328");
  EXPECT_TRUE(widget("ActTypeHCBZ", "figure").visible);  // wears the first prize, and is hidden while another one is chosen
  click("ActTypeHCBZ", "pair.1");
  EXPECT_FALSE(widget("ActTypeHCBZ", "figure").visible) << "a touch in the middle of the second prize must choose it";
  recharge(session(), greatPayment);
  step(0.1);
  for (int prize = 0; prize < 2; ++prize) {
    click("ActTypeHCBZ", "btnGet");
    step(0.2);
  }
  EXPECT_EQ(needs("0") + needs("1"), "累计充值328累计充值648") << "the next prize, and the one before it";
}

/// Players wouldn't pay, or work for days, for equipment that they outgrow in their first hour.
TEST_F(Hall, bestPrizesAreNeverOrdinaryEquipment) {
  std::vector<Goods> prizes;
  const auto add = [&](const Deal& deal) { prizes.insert(prizes.end(), deal.goods.begin(), deal.goods.end()); };
  constexpr std::string_view ofPayments[] = {"ActSubType_56", "ActTypeHCBZ", "ActTypeLJCZ"};
  for (const i64 day : {1, 8, 15}) {  // each of the first three weeks has pages of its own
    beDay(day);
    for (auto& act : hall.getActs()) {
      if (act.open && std::ranges::count(ofPayments, act.view)) std::ranges::for_each(RechargeTiers(act).tiers, add);
      if (act.open && act.view == "TuLongZhiZunAct") std::ranges::for_each(Chapters(act).prizes, add);
    }
  }
  EXPECT_GT(prizes.size(), 30u);
  for (auto& prize : prizes) EXPECT_NE(getNewItemType(prize.itemtype), ITEM_SORT_NORMAL_EQUIPMENT) << getItemName(prize.itemtype);
}
