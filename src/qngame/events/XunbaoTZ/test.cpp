#include "core/data/gamedata.h"
#include "core/ui/reddot.h"
#include "localserver/modules.h"
#include "othertables.h"
#include "playing.h"
#include "qngame/events/XianShiTeHui/XianShiTeHuiController.h"
#include "qngame/events/XunbaoTZ/XunbaoTZController.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/trade/Privileges/tequanController.h"
#include "seen.h"

namespace {
constexpr i64 firstPlan = 1101, lastPlan = 1103;  // the recharges that buy these plans
constexpr i64 diamondsOfPack = 60;                // which each payment for the first limited pack brings
struct FirstWeeks : Playing {
  FirstWeeks() {
    getServer().calendar.openDay = 1;
    login(Warrior, 300);
    the<ViewManager>().closeAllTopUI();  // closes the popup about a map that has opened today
  }
  void nextDay() {
    getServer().calendar.ahead += Time::day;
    ++getServer().calendar.openDay;
    getServer().sendCalendar();
    step(0.3);
  }
  i64 takenDays(i64 plan) { return std::ranges::count(nth(Investments(myself()).plans, plan).days, Claim::Taken); }
};
}  // namespace

/// The owner's table may name other payments than ours. Here the first two plans have exchanged theirs.
TEST_F(Playing, aPaymentBuysThePlanThatNamesIt) {
  for (auto [from, to] : {std::pair("= 1101", "= 0"), {"= 1102", "= 1101"}, {"= 0", "= 1102"}})
    ASSERT_TRUE(changeTable("XunbaoTZ.table", ::text("chongzhi_type %s", from), ::text("chongzhi_type %s", to)));
  getServer().calendar.openDay = 1;
  login(Warrior, 300);
  const auto press = [this] {
    click("XunbaoTzView1", "tzlist.0.btnBuy");
    step(0.3);
  };
  the<ViewManager>().open("XunbaoTzView1");
  press();
  const auto& plans = Investments(myself()).plans;
  EXPECT_TRUE(plans[0].isBought);
  EXPECT_FALSE(plans[1].isBought);
  EXPECT_EQ(myself().paid(DEPOSIT_YUAN), 198);
}
TEST_F(FirstWeeks, onlyTheLastPlanPaysForMissedDays) {
  the<ViewManager>().open("XunbaoTzView2");
  click("XunbaoTzView2", "btn_lq");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"当前未投资"});

  const i64 before = myself().owned(Diamond);
  click("XunbaoTzView2", "tzBtn");  // buys the last plan
  ask(Ask::reqReCharge{firstPlan});
  step(0.3);
  const auto& plans = Investments(myself()).plans;
  EXPECT_EQ(myself().owned(Diamond), before + plans[0].conf->vip_diamond + plans[2].conf->vip_diamond);
  EXPECT_TRUE(the<XunbaoTZController>().checkXbTzRed());

  // On the third day, the last plan pays the rebates of all three days, and the first plan only that of the third day, once.
  nextDay();
  nextDay();
  EXPECT_TRUE(the<RedDotManager>().isRedById(100830000));  // the badge of the whole window
  click("XunbaoTzView2", "btn_lq");
  constexpr i64 first = 1, last = 3;  // plans
  for (i64 day : {1, 2, 3, 3}) send<c2s::take_investment_prize>(first, day);
  step(0.3);
  EXPECT_EQ(takenDays(last), 3);
  EXPECT_EQ(takenDays(first), 1);
  EXPECT_FALSE(the<XunbaoTZController>().checkXbTzRed());

  // A week later, the first plan is over, and the last one still pays.
  for (int day = 0; day < 7; ++day) nextDay();
  const auto openPlansButTheLast = Investments(myself()).getTzListData();
  EXPECT_EQ(openPlansButTheLast.size(), 1u);  // the second plan, which is still for sale
  EXPECT_TRUE(the<XunbaoTZController>().checkXbTzRed2()) << "the last plan still has rebates to take";
}
/// The button for the rebates is in the second half of the menu, among many buttons with badges, so players would overlook it.
TEST_F(FirstWeeks, readyRebateShowsAnIconOnTheMainScreen) {
  const auto isShown = [] { return std::ranges::count(the<HudController>().tipIcons(), ChatViewTips::rebate) == 1; };
  ask(Ask::reqReCharge{lastPlan});  // this is the last plan, which also pays for missed days, so no icon is needed
  step(0.3);
  EXPECT_FALSE(isShown());
  ask(Ask::reqReCharge{firstPlan});
  step(0.3);
  for (int day = 1; day <= 2; ++day) {
    EXPECT_TRUE(isShown()) << day;
    the<HudController>().OnTipIconClicked(ChatViewTips::rebate);
    click("XunbaoTzView1", "tzlist.0.btnBuy");
    step(0.3);
    EXPECT_FALSE(isShown()) << day;
    nextDay();
  }
}
TEST_F(FirstWeeks, cardOfAPlanShowsTodaysRebate) {
  ask(Ask::reqReCharge{firstPlan});
  step(0.3);
  nextDay();
  nextDay();  // the third day pays more than the first
  the<ViewManager>().open("XunbaoTzView1");
  const std::string shown = text("XunbaoTzView1", "tzlist.0.awards.0.gloabItem.count");
  const i64 before = myself().owned(Diamond);
  click("XunbaoTzView1", "tzlist.0.btnBuy");
  step(0.3);
  EXPECT_EQ(shown, std::to_string(myself().owned(Diamond) - before));
}
/// The window closes at midnight. Its question would stay, with buttons that do nothing.
TEST_F(FirstWeeks, theQuestionOfALimitedPackClosesWithItsWindow) {
  the<ViewManager>().open("XianShiTeHui");
  click("XianShiTeHui", "closeBtn");
  ASSERT_TRUE(isOpen("QuestionView"));
  nextDay();
  EXPECT_FALSE(isOpen("XianShiTeHui"));
  EXPECT_FALSE(isOpen("QuestionView"));
}
/// If the plans changed places, a second touch in the same place would buy another plan.
TEST_F(FirstWeeks, plansKeepTheirPlacesAfterAPurchase) {
  the<ViewManager>().open("XunbaoTzView1");
  const std::string plan = text("XunbaoTzView1", "tzlist.1.title");
  for (const char* nextText : {"领取奖励", "已领取"}) {
    click("XunbaoTzView1", "tzlist.1.btnBuy");
    step(0.3);
    EXPECT_EQ(text("XunbaoTzView1", "tzlist.1.title"), plan);
    EXPECT_EQ(text("XunbaoTzView1", "tzlist.1.btnBuy"), nextText);
  }
}
TEST_F(FirstWeeks, drawsBringGifts) {
  constexpr i64 giftForTenDraws = 3;
  setModule(session(), MODULE_TYPE_XBXT_DATA, HUNT_DRAWS, 5);
  step(0.2);
  the<ViewManager>().open("XunbaoTzView3");
  EXPECT_EQ(text("XunbaoTzView3", "list.0.btnGet"), "领取奖励");
  EXPECT_EQ(text("XunbaoTzView3", "list.3.btnGet"), "未达成");
  click("XunbaoTzView3", "list.0.btnGet");
  send<c2s::take_hunt_treasure_gift>(giftForTenDraws);  // is refused
  step(0.3);
  const HuntGifts now(myself());
  EXPECT_EQ(std::ranges::count(now.gifts, Claim::Taken, &HuntGifts::Gift::claim), 1);
  EXPECT_TRUE(the<XunbaoTZController>().checkXbYlRed());  // the gift for five draws can still be taken
  for (int day = 0; day < 3; ++day) nextDay();
  EXPECT_EQ(HuntGifts(myself()).gifts[0].claim, Claim::Ready);  // the first gift of the second period
}
/// From the third week on, the gifts stay the same. But each week, a new stage of the treasure hunt begins: then the count of draws starts
/// anew, and all gifts can be taken again.
TEST_F(FirstWeeks, giftsComeAgainWithEachStageOfTheHunt) {
  const auto takeFirstGift = [this](std::string_view timeLeft) {
    setModule(session(), MODULE_TYPE_XBXT_DATA, HUNT_DRAWS, 5);
    step(0.2);
    EXPECT_EQ(HuntGifts(myself()).gifts[0].claim, Claim::Ready);
    the<ViewManager>().open("XunbaoTzView3");
    EXPECT_NE(text("XunbaoTzView3", "my_act_time").find(timeLeft), std::string::npos);
    click("XunbaoTzView3", "list.0.btnGet");
    step(0.3);
    EXPECT_EQ(HuntGifts(myself()).gifts[0].claim, Claim::Taken);
  };
  getServer().calendar.openDay = 16;
  getServer().sendCalendar();
  takeFirstGift("5天");  // and the rest of today, so the stage ends after six nights
  for (int day = 0; day < 6; ++day) nextDay();
  EXPECT_EQ(HuntGifts(myself()).draws, 0) << "a new stage has begun";

  takeFirstGift("6天");  // this stage ends only after seven nights
  for (int day = 0; day < 6; ++day) nextDay();
  EXPECT_EQ(HuntGifts(myself()).draws, 5) << "this stage lasts for one more day";
}
TEST_F(FirstWeeks, packsComeInOrderAndStartAgainEachDay) {
  const auto next = [] { return TodaysPacks(myself()).next(); };
  const auto* first = next();
  EXPECT_TRUE(the<XianShiTeHuiController>().checkXianShiBuyRed());
  the<ViewManager>().open("XianShiTeHui");
  EXPECT_FALSE(the<XianShiTeHuiController>().checkXianShiBuyRed());
  const i64 before = myself().owned(first->gift[0].itemtype);
  const i64 diamonds = myself().owned(Diamond);
  click("XianShiTeHui", "btnGet");
  step(0.3);
  EXPECT_EQ(myself().owned(first->gift[0].itemtype), before + first->gift[0].num);
  EXPECT_EQ(myself().owned(Diamond), diamonds + diamondsOfPack);
  EXPECT_TRUE(widget("XianShiTeHui", "buyFlag").visible);
  EXPECT_EQ(next(), first + 1);
  click("XianShiTeHui", "closeBtn");
  EXPECT_FALSE(the<ViewManager>().isOpened("XianShiTeHui"));
  const auto isOffered = [] { return the<HudController>().getSysIsOpen(BUTTON_LIMITED_PACKS); };
  EXPECT_TRUE(isOffered());
  for (i64 pack : {602, 603}) {  // the other packs of the day
    ask(Ask::reqReCharge{pack});
    step(0.3);
  }
  EXPECT_FALSE(isOffered());
  nextDay();
  EXPECT_TRUE(isOffered());
  EXPECT_EQ(TodaysPacks(myself()).bought, 0u);
}
/// A payment can take a while, so the player may order the same pack twice. The second payment brings only its diamonds, and the page still
/// knows which packs were bought.
TEST_F(FirstWeeks, packPaidTwiceDoesNotResetTheOthers) {
  constexpr i64 firstPack = 601, secondPack = 602;
  const auto pay = [this](i64 pack) {
    ask(Ask::reqReCharge{pack});
    step(0.3);
  };
  pay(firstPack);
  pay(secondPack);
  const i64 itemOfFirst = limitedPacksOf(1)->front().gift[0].itemtype;
  const i64 items = myself().owned(itemOfFirst);
  const i64 diamonds = myself().owned(Diamond);

  pay(firstPack);
  EXPECT_EQ(TodaysPacks(myself()).bought, 2u);
  EXPECT_EQ(myself().owned(itemOfFirst), items);
  EXPECT_EQ(myself().owned(Diamond), diamonds + diamondsOfPack);
}
TEST_F(FirstWeeks, boughtSponsorshipBringsAReward) {
  const double cuttingBefore = the<MainPlayData>().attributes[Attr::boss_holy_atk];
  the<ViewManager>().open("ShaChengZhaoLingView");
  const std::string promised = text("ShaChengZhaoLingView", "show_award_3.name");
  click("ShaChengZhaoLingView", "btnCharge");
  step(0.3);
  EXPECT_EQ(promised, ::text("切割+%s", i64(the<MainPlayData>().attributes[Attr::boss_holy_atk] - cuttingBefore)));
  EXPECT_EQ(the<MainPlayData>().getModuleData(MODULE_TYPE_SCZL, 1), SPONSORSHIP_BOUGHT);
  EXPECT_EQ(text("ShaChengZhaoLingView", "btnCharge"), "领取奖励");
  click("ShaChengZhaoLingView", "btnCharge");
  step(0.3);
  EXPECT_EQ(the<MainPlayData>().getModuleData(MODULE_TYPE_SCZL, 1), SPONSORSHIP_AWARD_TAKEN);
  EXPECT_TRUE(widget("ShaChengZhaoLingView", "getFlag").visible);
}
