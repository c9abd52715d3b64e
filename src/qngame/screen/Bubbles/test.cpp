#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "localserver/recharge.h"
#include "localserver/world.h"
#include "playing.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/growth/PetBigGift/messages.h"
#include "qngame/growth/Qmbz/messages.h"
#include "qngame/screen/Bubbles/VipActiveController.h"
#include "qngame/screen/NoviceGuide/messages.h"
#include "qngame/trade/FirstCharge/messages.h"
#include "qngame/trade/GiftCodes/FollowController.h"
#include "qngame/trade/GiftPacks/messages.h"
#include "qngame/trade/Privileges/tequanController.h"
#include "seen.h"

struct Promoted : Playing {
  /// Enters the game, and leaves only the buttons open beside which bubbles stand.
  void loginToButtons() {
    login(Warrior, 300);
    the<ViewManager>().closeAllTopUI();
    the<ViewManager>().open("HudTopView");
  }
};
constexpr i64 greatPayment = 107;  // 648 yuan, the most that players can pay at once
TEST_F(Promoted, bubblesWaitForTheEndOfTheLogin) {
  auto& bubbles = the<VipActiveController>();
  loginToButtons();
  bubbles.closeADView(BUTTON_SC);  // the bubble of this button comes before all others
  the<MainPlayData>().login_finish = false;
  EXPECT_FALSE(bubbles.resultShowADLogic(BUTTON_VIPZC));
  the<MainPlayData>().login_finish = true;
  EXPECT_TRUE(bubbles.resultShowADLogic(BUTTON_VIPZC));
}
TEST_F(Promoted, aBubbleThatIsMarkedAsSeenStaysAway) {
  auto& bubbles = the<VipActiveController>();
  const auto offerBubble = [&] { return bubbles.resultShowADLogic(BUTTON_VIPZC); };  // returns whether the bubble shows now
  loginToButtons();
  bubbles.closeADView(BUTTON_SC);  // the bubble of this button comes before all others
  ASSERT_GT(bubbles.getVipActiveStage(), 0);
  EXPECT_TRUE(offerBubble());
  EXPECT_TRUE(the<ViewManager>().isOpened("guide_vipzc_view"));

  the<ViewManager>().open("VipActive");  // the window that the bubble points to
  EXPECT_FALSE(the<ViewManager>().isOpened("guide_vipzc_view"));
  bubbles.setIsHaveShowedOnce(BUTTON_VIPZC);  // as a window may do when it opens
  EXPECT_FALSE(offerBubble());
}
TEST_F(Promoted, theVipGiftIsOfferedOnceAfterADefeat) {
  loginToButtons();
  const auto isOfferedAfterDefeat = [this] {
    the<VipActiveController>().closeADView(BUTTON_SC);     // the bubble of this button comes before all others
    the<VipActiveController>().closeADView(BUTTON_VIPZC);  // the VIP gift's own bubble may still stand there
    World(session()).hurtPlayer(1'000'000'000);
    step(1.5);
    click("DeadView", "btnHere");
    step(0.5);
    return the<ViewManager>().isOpened("guide_vipzc_view");
  };
  EXPECT_TRUE(isOfferedAfterDefeat());
  EXPECT_FALSE(isOfferedAfterDefeat());
}
TEST_F(Promoted, theFollowGiftIsOfferedUntilACodeIsSent) {
  login(Warrior, 300);
  auto& gift = the<FollowController>();
  ASSERT_TRUE(gift.check_open());
  the<ViewManager>().open("follow");
  click("follow", "getBtn");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"请输入正确的激活码"});
  widget("follow", "inputBox").setText("abc");
  click("follow", "getBtn");
  step(0.3);
  EXPECT_FALSE(gift.check_open());
  const auto codes = sent<c2s::activity_code>();
  ASSERT_EQ(codes.size(), 1u);
  EXPECT_EQ(codes[0].type, GIFT_CODE);
}
/// Each channel may have its own gift. Clients without a back-end belong to channel 0.
TEST_F(Promoted, theFollowGiftIsThatOfTheClientsChannel) {
  constexpr i64 ofChannel0 = 60036801, ofOthers = 60012004;
  the<ConfigManager>().replace("FollowAccessData", ::text("channel:i\taward:l\tamount:l\tpublic_account:s\tres1:s\n"
                                                          "-5\t%s\t10\t\t\n0\t%s\t10\t\t\n",
                                                          ofOthers, ofChannel0));
  login(Warrior, 300);
  const i64 before = myself().owned(ofChannel0);
  the<FollowController>().send_activity_code("abc");
  step(0.3);
  EXPECT_EQ(myself().owned(ofChannel0), before + 10);
}
TEST_F(Promoted, theCodeForAnotherWayToPayIsSentAsSuch) {
  login(Warrior, 300);
  the<FollowController>().send_activity_code("KPL827TB");
  const auto codes = sent<c2s::activity_code>();
  ASSERT_EQ(codes.size(), 1u);
  EXPECT_EQ(codes[0].type, PAYMENT_CODE);
}
TEST_F(Promoted, aGiftIsAdvertisedByItsBestItemOrAFight) {
  login(Warrior, 300);
  the<ViewManager>().closeAllTopUI();
  the<ViewManager>().open("HudTopView");
  for (i64 stage = 1; stage <= 4; ++stage) {
    open(Open::guide_vipzc_view{stage});
    EXPECT_EQ(widget("guide_vipzc_view", "fightContainer").visible, stage > 1) << stage;
    step(5);  // several blows of the fight
  }
  open(Open::guide_vipzc_view{1});
  click("guide_vipzc_view", "tipNode1");  // in the middle of the bubble, where the item is
  EXPECT_TRUE(the<ViewManager>().isOpened("VipActive"));
}
TEST_F(Promoted, paidOffersAreNotShownAgain) {
  login(Warrior, 300);
  the<ViewManager>().closeAllTopUI();
  the<ViewManager>().open("HudTopView");
  const auto buyPack = [this](i64 level) {
    send<c2s::buy_gift_pack>(level);
    step(0.5);
  };
  open(Open::guide_vipzc_view{});
  EXPECT_EQ(text("guide_vipzc_view", "topPic"), "VIP1专享礼包");
  buyPack(1);
  EXPECT_EQ(text("guide_vipzc_view", "topPic"), "VIP3专享礼包");
  for (i64 level : {3, 4}) buyPack(level);
  the<ViewManager>().open("VipActive");
  EXPECT_EQ(text("VipActive", "btnGoto"), "前往充值");
  for (int n = 0; n < 2; ++n) recharge(session(), greatPayment);  // more than enough for VIP6, whose pack comes next
  step(0.5);
  EXPECT_EQ(text("VipActive", "btnGoto"), "查看礼包");
  buyPack(6);
  EXPECT_FALSE(isOpen("VipActive"));
}
TEST_F(Promoted, theVipGiftNamesItsPriceBeforeThePayment) {
  constexpr i64 level = 1, thirtyYuan = 102;
  login(Warrior, 60);
  the<ViewManager>().open("VipActive");
  ASSERT_EQ(text("VipActive", "btnGoto"), "前往充值");
  const auto words = text("VipActive", "desc");
  recharge(session(), thirtyYuan);
  const i64 before = Belongings(session()).money(Diamond);
  send<c2s::buy_gift_pack>(level);
  step(0.5);
  const i64 paid = before - Belongings(session()).money(Diamond);
  EXPECT_GT(paid, 0);
  EXPECT_NE(words.find(::text("%s钻石", paid)), words.npos) << words;
}
TEST_F(Promoted, theVipGiftHasASloganForFiveSeconds) {
  login(Warrior, 60);
  the<ViewManager>().open("VipActive");
  const Widget& slogan = widget("VipActive", "showImg");
  EXPECT_TRUE(slogan.visible);
  EXPECT_FALSE(slogan.picture->empty()) << "its text is drawn only in place of a named picture";
  step(5.1);
  EXPECT_FALSE(slogan.visible);
}
TEST_F(Promoted, neighbouringBubblesComeOneAfterTheOther) {
  auto& calendar = getServer().calendar;
  calendar.openDay = 30;
  calendar.mergeCount = calendar.mergeDay = 1;  // the second bubble leads to the cross-server bosses, which need a merge
  login(Warrior, 300);
  EXPECT_TRUE(comes("guide_shouchong_view"));
  auto* next = the<ViewManager>().getOpenedUI("guide_sgboss_view");
  ASSERT_TRUE(next);
  EXPECT_FALSE(next->isShow());
  the<ViewManager>().close("guide_shouchong_view");
  step(0.5);
  EXPECT_TRUE(next->isShow());
}
/// In boss lands, the button that leads out stands in the usual place of the bubbles. They must come all the same, a little lower.
TEST_F(Promoted, bubblesAlsoComeInBossLands) {
  constexpr i64 bossLand = 154;
  login(Warrior, 300);
  World(session()).enterMap(bossLand);
  step(1);
  ASSERT_TRUE(widget("HudLeaveView", "btnLeave").visible);
  EXPECT_TRUE(comes("guide_shouchong_view"));
}
TEST_F(Promoted, aSeenBubbleStaysAwayAfterALostConnection) {
  login(Warrior, 300);
  ASSERT_TRUE(comes("guide_shouchong_view"));
  the<ViewManager>().close("guide_shouchong_view");
  line().cut();
  EXPECT_FALSE(comes("guide_shouchong_view"));
}
/// A bubble as large as the screen would never find room, and one that stays for ever would cover the others.
TEST_F(Promoted, aBubbleWithoutAPlaceOfItsOwnIsAnError) {
  login(Warrior, 300);
  for (const std::string view : {"WidgetKinds", "TipGBBoss"}) {  // the first is as large as the screen; the second stays for ever
    const Promotion covering{BUTTON_BOSSWANTED, view};
    std::string why;
    try {
      the<VipActiveController>().openADView(BUTTON_BOSSWANTED);
    } catch (const Error& e) { why = e.what(); }
    EXPECT_EQ(why,
              view + " is shown beside a button, so its View<> needs .style = Style::None, .comes = Comes::Beside, .stays = offerStays");
    the<VipActiveController>().closeADView(BUTTON_BOSSWANTED);
  }
}
/// Only the login brings this bubble, so it must not be lost while it waits behind the others.
TEST_F(Promoted, theLoginOffersThePetsGiftToPayingPlayers) {
  login(Warrior, 300);
  recharge(session(), greatPayment);
  send<c2s::take_first_charge_prize>(i64(1));  // otherwise the bubble for this prize would come first
  step(0.5);
  restart();
  login(Warrior, 300);
  EXPECT_TRUE(comes("guide_petYD_view"));
}
/// Each bubble whose button is on the main screen can come, but only when the one before it has closed.
TEST_F(Promoted, bubblesWithAButtonComeOneAfterTheOther) {
  login(Warrior, 300);
  auto& bubbles = the<VipActiveController>();
  EXPECT_TRUE(comes("guide_shouchong_view"));  // comes before all others, and only once
  const auto closeAllBut = [&bubbles](const Promotion& wanted) {
    for (auto* other : Promotion::inOrder())
      if (other != &wanted) bubbles.closeADView(other->button);
  };
  std::vector<std::string_view> shown;
  for (auto* promotion : Promotion::inOrder()) {
    closeAllBut(*promotion);
    const bool hasButton = ask(Ask::getRSystemBtn{promotion->button});
    if (!promotion->check() || !hasButton) continue;
    bubbles.resultShowADLogic(promotion->button);  // shows the bubble, unless it was seen before
    if (comes(promotion->view)) shown.push_back(promotion->view);
  }
  EXPECT_EQ(shown, (std::vector<std::string_view>{"guide_ssz_view", "guide_vipzc_view", "guide_petYD_view"}));

  // The last of them still shows when the boss feast begins, which is held in the server's first week.
  getServer().calendar.openDay = 2;
  getServer().sendCalendar();
  step(0.2);
  dispatch(Event::FeastInvites{true});
  EXPECT_FALSE(the<ViewManager>().isOpened("guide_bossSY_view"));
  bubbles.closeADView(BUTTON_PET_BIG_GIFT);
  EXPECT_TRUE(comes("guide_bossSY_view"));
}
