#include <gtest/gtest.h>

#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "heldline.h"
#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "localserver/recharge.h"
#include "playing.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/Privileges/tequanController.h"
#include "seen.h"

TEST(Privileges, comeWithPayments) {
  TestClient client;
  client.login();
  const auto buy = [&](i64 id) {
    recharge(client.session(), id);
    client.step(0.1);
  };
  constexpr i64 secondTier = 2, thirdTier = 3;
  constexpr i64 sponsorship = 2003, weekCard = 201, unknownGoods = 299;  // sponsorship: that of the third tier
  const i64 diamonds = the<MainPlayData>().getPlayerMoneyByType(Diamond);
  EXPECT_FALSE(ask(Ask::isHaveActSCZLTeQuan{thirdTier}));  // whether the player has this tier's privilege
  buy(sponsorship);
  EXPECT_TRUE(ask(Ask::isHaveActSCZLTeQuan{thirdTier}));
  EXPECT_FALSE(ask(Ask::isActiveZanZu{secondTier}));  // the third tier doesn't include the second one
  EXPECT_TRUE(ask(Ask::getSCZLIsRed{}));              // the tier's award waits
  EXPECT_FALSE(ask(Ask::isGetAllZanZu{}));            // the player doesn't have all tiers
  EXPECT_EQ(myself().paid(DEPOSIT_YUAN), 98);

  buy(weekCard);
  EXPECT_TRUE(ask(Ask::isJhZkorYk{WEEK_CARD}));
  EXPECT_FALSE(ask(Ask::isJhZkorYk{MONTH_CARD}));
  EXPECT_GT(the<MainPlayData>().getPlayerMoneyByType(Diamond), diamonds);
  buy(weekCard);  // adds a week to the first one, so the card ends after 14 days
  the<GameData>().setServerTime(the<GameData>().getServerTime() + 13 * Time::day);
  EXPECT_TRUE(ask(Ask::isJhZkorYk{WEEK_CARD}));
  the<GameData>().setServerTime(the<GameData>().getServerTime() + 2 * Time::day);
  EXPECT_FALSE(ask(Ask::isJhZkorYk{WEEK_CARD}));
  buy(unknownGoods);
  EXPECT_EQ(client.errors(), std::vector<std::string>());
}

namespace {
struct Payments : Playing {
  /// All that the player has: things, diamonds, and what is unlocked. A payment that is merely counted doesn't change this.
  i64 held() {
    const Belongings own(session());
    i64 all = own.money(Diamond);
    for (auto& [package, items] : own.packages())
      for (auto& [cell, item] : items) all += item.item_num;
    constexpr i64 pass = 130, passOfMerged = 136;
    for (i64 unlocked : {i64(MODULE_TYPE_SCZL), i64(MODULE_TYPE_WZZZ), pass, passOfMerged})
      for (auto& [key, value] : session().character.part<Modules>().player[unlocked]) all += value;
    return all;
  }
  /// Pays for each of the goods on that day since the server's opening or, with merges, since its last merge.
  void pay(i64 day, i64 merges, std::initializer_list<i64> goods) {
    auto& calendar = getServer().calendar;
    auto& counted = merges ? calendar.mergeDay : calendar.openDay;
    counted = day;
    calendar.mergeCount = merges;
    getServer().sendCalendar();
    for (i64 id : goods) {
      const i64 before = held();
      recharge(session(), id);
      EXPECT_GT(held(), before) << id << " is sold for money, and no OnRecharge delivers it";
      tried.insert(id);
      step(0.1);
    }
  }
  std::set<i64> tried{1002};  // recharge ids; 1002 is a festival's pass, which its own test buys
};
}  // namespace
TEST_F(Payments, alwaysBringSomething) {
  login(Warrior, 300);
  constexpr i64 unmerged = 0, mergedOnce = 1;
  pay(1, unmerged, {101, 107, 201, 202, 601, 602, 603, 1101, 1102, 1103, 2001, 2002, 2003, 2004, 2005});
  pay(8, unmerged, {1001, 1301, 1302, 1303, 1401, 1402, 1403, 12401});
  pay(15, unmerged, {601});  // such packs are sold until day 14, so this payment brings diamonds
  pay(9, mergedOnce, {1201});
  pay(9, mergedOnce, {1201, 2005, 12402});  // the first two once more, as players do whose payment takes long to arrive
  constexpr i64 formerSponsorships = 8;     // no button sells them
  for (i64 type = 1; type < 200; ++type)
    for (i64 place = 1; type != formerSponsorships && getRecharge(rechargeId(type, place)); ++place)
      if (const i64 id = rechargeId(type, place); !tried.contains(id)) pay(10, mergedOnce, {id});
}
TEST_F(Payments, bringTheGoodsOfTheOrdersDay) {
  login(Warrior, 300);
  constexpr i64 limitedPack = 601, dailyPack = 1301;
  struct Case {
    i64 day, pack, daysAgo, item, num;
  };
  for (auto& c : {Case{3, limitedPack, 1, 60020001, 100},
                  {3, limitedPack, 0, 60035001, 10},
                  {10, dailyPack, 1, 60021032, 28},
                  {10, dailyPack, 0, 60161001, 28},
                  {15, dailyPack, 1, 60161002, 28}}) {  // on day 15, the page has closed
    getServer().calendar.openDay = c.day;
    getServer().sendCalendar();
    const i64 before = myself().owned(c.item);
    recharge(session(), c.pack, getServer().calendar.now() - double(c.daysAgo * Time::day));
    step(0.1);
    EXPECT_EQ(myself().owned(c.item), before + c.num) << c.pack << " of " << c.daysAgo << " days ago";
  }
}
TEST_F(Payments, areShownOnce) {
  login(Warrior, 300);
  constexpr i64 hundredDiamonds = 101;
  recharge(session(), hundredDiamonds);
  step(0.5);
  EXPECT_EQ(plainText(text("GainTips", "line_1.lab")), "获得 钻石 ×100");
}
TEST_F(Payments, sayBeforehandWhenTheirBossesOpen) {
  login(Warrior, 100);
  the<ViewManager>().open("RechargeBaseView");
  TransportUtil::go(SYS_VIP, 1, 8);
  step(0.1);
  EXPECT_EQ(text("VIPView", "bosses"), "专享BOSS：爆·镇墓石将（30转）、爆·焚天火凰（32转）");
  TransportUtil::go(SYS_VIP, 3);
  step(0.1);
  EXPECT_EQ(text("PrivilegeCardView", "cards.0.what"), "7天内可挑战周卡专属BOSS（2转起）");
}
TEST_F(Payments, areMadeOnceByTwoQuickTouches) {
  login(Warrior, 300);
  the<ViewManager>().open("RechargeView");
  const auto& button = widget("RechargeView", "offers.0.btnBuy");
  const Rect at = button.getWorldRect();
  {
    const HeldLine line;
    for (const float x : {at.x + 5, at.x + at.width - 5}) {  // too far apart to be ignored as a double click
      the<Screen>().touchBegan(x, at.y + at.height / 2);
      step(0.01);
      the<Screen>().touchEnded(x, at.y + at.height / 2);
      step(0.01);
    }
  }
  step(0.1);
  EXPECT_EQ(myself().paid(DEPOSIT_YUAN), 10);
  EXPECT_TRUE(button.isUsable());
}
TEST_F(Payments, countAtTheirWorthInDiamonds) {
  login(Warrior, 300);
  constexpr i64 diamonds = 101, sponsorship = 2001;  // they cost 10 and 28 yuan; a yuan is worth 10 diamonds
  for (i64 id : {diamonds, sponsorship}) recharge(session(), id);
  step(0.1);
  for (auto sum : {DEPOSIT_DIAMONDS, DEPOSIT_DIAMONDS_TODAY}) EXPECT_EQ(myself().paid(sum), 380);
}
TEST_F(Payments, aCardsEndIsAnnouncedOnce) {
  login(Warrior, 300);
  setModule(session(), MODULE_TYPE_VIP_PRIVILEGE, VIP_WEEK_CARD_END, i64(getServer().calendar.now()) + 1);
  step(0.1);
  dropTips(*this);
  std::vector<std::string> tips;
  for (int n = 0; n < 4; ++n) {
    step(0.5);
    std::ranges::copy(tipsSeen(*this), std::back_inserter(tips));
  }
  EXPECT_EQ(tips, std::vector<std::string>{"您的周卡已到期"});
}
