/*
 * Plays the shop page against the test's server and checks the cart's discount, the change of
 * goods by button and by clock, and a purchase that costs nothing. The tests first bring the
 * calendar to a day on which the shop is open, then press buttons and let time pass, so that the
 * answers have arrived before the page or the act's numbers are read.
 */
#include <regex>

#include "core/data/time.h"
#include "othertables.h"
#include "qngame/events/ActManager/pages/CrazyShopping/CrazyShopping.h"
#include "qngame/events/ActManager/testHall.h"
#include "seen.h"

TEST_F(Hall, fullerCartIsCheaper) {
  const auto isOpen = [this] { return std::ranges::find(hall.getActs(), "ActSubType_25", &Act::view)->open; };
  // Which day opens the shop is up to the tables, so the days from 1 to 29 are tried until one
  // does.
  for (i64 day = 1; day < 30 && !isOpen(); ++day) beDay(day, oneMerge);
  getServer().calendar.ahead += Time::day;  // the shop gets its goods at midnight
  getServer().sendCalendar();
  step(0.2);
  the<ViewManager>().open("ActSubType_25");
  std::vector<std::string> discounts;
  for (int n = 0; n < 3; ++n) {
    click("ActSubType_25", ::text("list.%s.btn", n));
    step(0.2);
    discounts.push_back(text("ActSubType_25", "discount"));
  }
  // One item in the cart brings no discount, and the page then shows an empty text; the second and
  // third bring 95 and 90 percent.
  EXPECT_EQ(discounts, (std::vector<std::string>{"", "9.5折", "9.0折"}));
}

TEST_F(Hall, aRefreshBringsOtherGoods) {
  constexpr size_t slots = 6, refreshes = 3;
  beDay(1, oneMerge);
  passDay();  // the shop gets its goods at midnight
  go(25);
  std::set<std::string> seen;
  const auto look = [&] {
    for (size_t n = 0; n < slots; ++n) seen.insert(text("ActSubType_25", ::text("list.%s.item_name", n)));
  };
  look();
  // The first look must find six different names, so that a seventh can only come from a refresh.
  ASSERT_EQ(seen.size(), slots);
  for (size_t n = 0; n < refreshes; ++n) {
    click("ActSubType_25", "btn_flash");
    step(1);
    look();
  }
  // One new name in three refreshes is enough, as a draw may repeat goods that were there before.
  EXPECT_GT(seen.size(), slots);
}

TEST_F(Playing, newGoodsComeOnceAtTheTimeInTheTable) {
  ASSERT_TRUE(changeTable("ActivityConf_900000175.table", R"(flushTime = {"000000"})", R"(flushTime = {"100000"})"));
  login(Warrior, 300);
  auto& calendar = getServer().calendar;
  calendar.mergeCount = 1;
  calendar.mergeDay = 3;
  // Sets the clock to 09:59:50, ten seconds before the goods change. The first wait of 16 seconds
  // passes that moment; the second lies wholly after it and must leave the cart alone.
  calendar.ahead += Time::getTimeStampByStr("095950") - Time::now();
  getServer().sendCalendar();
  step(0.2);
  const auto cart = [] { return CrazyShopping(*the<ActManagerController>().findAct(badgeOf(25))).sum; };
  const auto fillCart = [this] {
    click("ActSubType_25", "list.0.btn");
    step(0.2);
  };
  the<ViewManager>().open("ActSubType_25");
  fillCart();
  EXPECT_GT(cart(), 0);
  step(16);
  EXPECT_EQ(cart(), 0) << "the new goods aren't in the cart";
  fillCart();
  step(16);
  EXPECT_GT(cart(), 0);
}

TEST_F(Playing, goodsThatCostNothingCanBeHad) {
  constexpr auto conf = "ActivityConf_900000175.table";
  const std::string priced = the<Files>().read(::text("config/%s", conf)).value();
  // With all prices at 0, the sum of a filled cart is 0 as well, so the sum can't tell it from an
  // empty one.
  bringTable(conf, std::regex_replace(priced, std::regex("req_diamond = [0-9]+"), "req_diamond = 0"));
  login(Warrior, 300);
  getServer().calendar.mergeCount = 1;
  getServer().calendar.mergeDay = 3;
  getServer().sendCalendar();
  step(0.2);
  the<ViewManager>().open("ActSubType_25");
  click("ActSubType_25", "btnBuy");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"当前购物车没有商品"});
  click("ActSubType_25", "list.0.btn");
  step(0.2);
  click("ActSubType_25", "btnBuy");
  step(0.2);
  EXPECT_TRUE(CrazyShopping(*the<ActManagerController>().findAct(badgeOf(25))).slots.front().bought);
}
