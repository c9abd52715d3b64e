#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/bosses.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/recharge.h"
#include "localserver/serverplayer.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "platform/widget/screen.h"
#include "playing.h"
#include "qngame/contests/Guild/messages.h"
#include "qngame/events/ActManager/ActManagerController.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/BattlePass/BattlePass.h"
#include "qngame/events/ActManager/pages/BlindBox/BlindBox.h"
#include "qngame/events/ActManager/pages/Chapters/Chapters.h"
#include "qngame/events/ActManager/pages/DiceBoard/DiceBoard.h"
#include "qngame/events/ActManager/pages/HuntInvestment/HuntInvestment.h"
#include "qngame/events/ActManager/pages/PracticePoints/PracticePoints.h"
#include "qngame/events/ActManager/pages/RankBosses/RankBosses.h"
#include "qngame/events/ActManager/pages/TargetPrizes/TargetPrizes.h"
#include "qngame/events/ActManager/pages/Turntable/Turntable.h"
#include "qngame/events/ActManager/server.h"
#include "qngame/events/XunbaoTZ/Investments.h"
#include "qngame/screen/NoviceGuide/GuideOffers.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/common/Ask.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/PaiMai/PaiMaiController.h"
#include "qngame/world/Scene/SceneController.h"
#include "seen.h"

namespace {
struct Hall : Playing {
  Hall() {
    login(Warrior, 300);
    goToTown();
  }
  ActManagerController& hall = the<ActManagerController>();
  void beDay(i64 day, i64 merges = 0) {
    auto& calendar = getServer().calendar;
    (merges ? calendar.mergeDay : calendar.openDay) = day;
    calendar.mergeCount = merges;
    getServer().sendCalendar();
    step(0.1);
  }
  void passDay() {
    auto& calendar = getServer().calendar;
    calendar.ahead += Time::day, ++calendar.openDay;
    if (calendar.mergeCount) ++calendar.mergeDay;
    getServer().sendCalendar();
    step(0.2);
  }
  void go(i64 page, int system = SYS_ACTIVITY) {
    TransportUtil::split_event_by_str(::text("@use,3,%s,%s", system, page));
    step(0.1);
  }
  i64 owned(const Goods& goods) {
    const Belongings own(session());
    return goods.itemtype < 1000 ? own.money(Money(goods.itemtype)) : own.count(getMainPlayerEquip(goods.itemtype));
  }
  static bool isKept(const Goods& goods) {  // experience becomes levels
    constexpr i64 heroExperience = 28;
    return goods.itemtype != TASK_PRIZE_TYPE_EXP && goods.itemtype != heroExperience;
  }
  void ask(const Act& act, i64 operation) {
    if (act.festival)
      send<c2s::exec_festival_event>(act.festival, act.index, operation);
    else
      send<c2s::executeSpecialEvent>(act.script, act.index, operation, std::string());
    step(0.1);
  }
  void earn(const Act& act) {
    for (auto& deal : ActRules::of(act.view)->deals(act))
      for (auto& cost : deal.cost) Belongings(session()).give(cost.itemtype, 100 * cost.num);
    step(0.1);
  }
  std::optional<Deal> firstReady(const Act& act) {
    const auto deals = ActRules::of(act.view)->deals(act);
    const auto ready = std::ranges::find_if(deals, isReady);
    return ready == deals.end() ? std::nullopt : std::optional(*ready);
  }
  /// What has been taken on all other pages.
  std::vector<std::pair<i64, i64>> takenBeside(const Act& page) {
    std::vector<std::pair<i64, i64>> taken;
    for (auto& act : hall.getActs())
      for (auto& deal : ActRules::of(act.view)->deals(act))
        if (act.badge != page.badge && deal.claim == Claim::Taken) taken.push_back({act.badge, deal.operation});
    return taken;
  }
  void takeAll(const Act& act) {
    tipsSeen(*this);
    go(act.id, act.festival ? SYS_FESTIVAL_1 : SYS_ACTIVITY);
    EXPECT_TRUE(the<ViewManager>().isOpened(act.view));
    earn(act);
    const auto beside = takenBeside(act);
    for (int most = 100; const auto deal = firstReady(act); --most) {
      ASSERT_GT(most, 0) << "operation " << deal->operation << " can be had again and again";
      const i64 before = owned(deal->goods.front());
      ask(act, deal->operation);
      if (isKept(deal->goods.front()))
        EXPECT_EQ(owned(deal->goods.front()), before + deal->goods.front().num) << "operation " << deal->operation;
    }
    EXPECT_EQ(takenBeside(act), beside) << "two pages remember their prizes by the same number";
    auto refusals = tipsSeen(*this);
    std::erase(refusals, "战令等级成功提升");
    EXPECT_EQ(refusals, std::vector<std::string>());
  }
};
}  // namespace

/// Holds for every page that there will be: a new one needs no test of its own for this.
TEST_F(Hall, eachPageIsThereOnItsDaysAndHandsOutOnceWhatItOffers) {
  World(session()).enterMap(mainTown);  // where nobody strikes
  std::set<i64> met;
  for (const i64 merges : {0, 1, 2})
    for (i64 day = 1; day <= 35; ++day) {
      beDay(day, merges);
      recharge(session(), 107);
      step(0.1);
      for (const Act& act : std::vector(hall.getActs())) {
        if (!act.open || !met.insert(act.badge).second) continue;
        SCOPED_TRACE(::text("%s on day %s after %s merges", act.view, day, merges));
        takeAll(act);
      }
    }
  for (auto& act : hall.getActs()) EXPECT_TRUE(met.contains(act.badge)) << act.view << " is never open";
}

TEST_F(Hall, eachFestivalFollowsTheLastOneAndHandsOutWhatItOffers) {
  World(session()).enterMap(mainTown);  // where nobody strikes
  std::set<i64> held;
  for (i64 day = 1; day <= 40; ++day) {
    recharge(session(), 107);
    step(0.1);
    for (const Act& act : std::vector(hall.getActs())) {
      if (!act.festival || !act.open || held.contains(act.festival)) continue;
      SCOPED_TRACE(::text("%s of festival %s", act.view, act.festival));
      takeAll(act);
      setShared(session(), SystemType(SYSTEMDATA_TYPE_FESTIVAL_STAGE + act.festival), act.id, 2);  // other tables, as after a merge
      step(0.1);
      takeAll(Act(*hall.findAct(act.badge)));
    }
    for (auto& act : hall.getActs())
      if (act.festival) held.insert(act.festival);
    getServer().calendar.ahead += Time::day;
    getServer().sendCalendar();
    step(0.1);
  }
  EXPECT_EQ(held, (std::set<i64>{1, 2, 3, 4, 5, 6}));
}

TEST_F(Hall, theServerKnowsEachPageByNumbersOfItsOwn) {
  std::set<std::array<i64, 3>> known;
  for (auto& act : hall.getActs()) EXPECT_TRUE(known.insert({act.festival, act.script, act.index}).second) << act.view;
}

TEST_F(Hall, theTreasureDrawHasOnePageFromTheSecondDayOn) {
  for (const auto& [day, merges, pages] : {std::array<i64, 3>{1, 0, 0}, {2, 0, 1}, {3, 0, 1}, {30, 0, 1}, {1, 1, 1}, {3, 2, 1}}) {
    beDay(day, merges);
    EXPECT_EQ(std::ranges::count_if(hall.getActs(), [](auto& act) { return act.open && act.view == "ActSubTypeRXQB"; }), pages) << day;
  }
}

TEST_F(Hall, aLinkFindsThePageOfTheseDaysOrSaysThatThereIsNone) {
  beDay(8);
  tipsSeen(*this);
  go(68);  // the hunt of merged servers
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>());
  EXPECT_TRUE(the<ViewManager>().isOpened("ActSubTypeRXQB"));
  go(24);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"活动未开启"});
}

TEST_F(Hall, aDrawStopsAtWhatIsRareForWhoeverWearsIt) {
  constexpr i64 armour = 30021011, plain = 60036801;
  beDay(2);
  the<MainPlayData>().sex = Female;
  ASSERT_NE(getMainPlayerEquip(armour), armour);
  go(66);
  const auto stopsAt = [this](i64 prize) {
    server(s2c::rxqb_result{{prize}, {1}});
    step(1);
    const bool stops = the<ViewManager>().isOpened("RXQBAwardTip");
    the<ViewManager>().close("RXQBAwardTip");
    dispatch(Event::KeyReleased{escapeKey});
    EXPECT_FALSE(widget("ActSubTypeRXQB", "img_MB2").visible) << "leaves the prizes, not their page";
    return stops;
  };
  EXPECT_TRUE(stopsAt(armour));
  EXPECT_FALSE(stopsAt(plain));
}

TEST_F(Hall, whatIsDrawnWaitsInTheStorageUnlessThePlayerWantsItAtOnce) {
  beDay(2);
  Belongings(session()).give(YuanBao, 10000);
  go(66);
  const auto stored = [this] {
    click("ActSubTypeRXQB", "btnGo_1");
    step(2);
    the<ViewManager>().close("RXQBAwardTip");
    step(1);
    widget("ActSubTypeRXQB", "img_MB2").clicked();
    return myself().package(PACKAGE_TYPE_TREASURE).size();
  };
  const size_t before = myself().package(PACKAGE_TYPE_TREASURE).size();
  const i64 gold = owned({YuanBao, 1});
  const auto page = *std::ranges::find(hall.getActs(), "ActSubTypeRXQB", &Act::view);
  const auto& prices = literal<List>(page["x_req_gold_cfg"]);  // they rise from draw to draw
  EXPECT_EQ(stored(), before + 1);
  EXPECT_EQ(owned({YuanBao, 1}), gold - prices[0]);
  click("ActSubTypeRXQB", "btn_auto");
  EXPECT_EQ(stored(), before + 1);
}

TEST_F(Hall, aCartIsCheaperTheMoreLiesInIt) {
  const auto isOpen = [this] { return std::ranges::find(hall.getActs(), "ActSubType_25", &Act::view)->open; };
  for (i64 day = 1; day < 30 && !isOpen(); ++day) beDay(day, 1);
  getServer().calendar.ahead += Time::day;  // the goods come at midnight
  getServer().sendCalendar();
  step(0.2);
  the<ViewManager>().open("ActSubType_25");
  std::vector<std::string> discounts;
  for (int n = 0; n < 3; ++n) {
    click("ActSubType_25", ::text("list.%s.btn", n));
    step(0.2);
    discounts.push_back(text("ActSubType_25", "discount"));
  }
  EXPECT_EQ(discounts, (std::vector<std::string>{"", "9.5折", "9.0折"}));
}

TEST_F(Hall, anEggShowsItsPrizeWhenTheShellHasFallen) {
  beDay(15);
  recharge(session(), 107);
  go(20);
  const auto isSeen = [this] { return widget("ActSubType_20", "eggList.3.itemParent").visible; };
  const auto left = text("ActSubType_20", "releaseStr");
  click("ActSubType_20", "eggList.3");
  step(0.3);
  EXPECT_FALSE(isSeen());
  step(1);
  EXPECT_TRUE(isSeen());
  EXPECT_NE(text("ActSubType_20", "releaseStr"), left);
}

TEST_F(Hall, luckyBagsOutliveTheirDays) {
  constexpr i64 bag = 60400001;
  beDay(2);
  Belongings(session()).give(bag, 1);
  step(0.1);
  the<BagController>().useItem(the<BagController>().getItemDataByTypeId(bag).front());
  step(0.1);
  EXPECT_EQ(owned({bag, 1}), 1);
}

TEST_F(Hall, whatOnlyAnActTakesIsPaidForWhenItIsOver) {
  constexpr i64 bag = 60400001;
  beDay(21);
  Belongings(session()).give(bag, 3);
  const i64 before = Belongings(session()).money(YuanBao);
  getServer().calendar.ahead += Time::day;
  beDay(22);
  EXPECT_EQ(owned({bag, 1}), 0);
  EXPECT_EQ(Belongings(session()).money(YuanBao) - before, 150);
}

TEST_F(Hall, eachCellThatIsToldJoinsTheOthersUntilTheNextFloor) {
  constexpr i64 prize = 60036801, floor = 70;
  beDay(22, 1);
  go(46);
  for (i64 cell : {1, 2}) server(s2c::activity_qmwb_info{{cell}, {prize}, {1}, 0});
  step(0.1);
  const auto isCovered = [this](const char* cell) { return widget("ActSubType_43", ::text("cells.%s.cover", cell)).visible; };
  EXPECT_FALSE(isCovered("0") || isCovered("1"));
  the<ViewManager>().close("OpenServerActView");
  setModule(session(), hall.findAct(100350046)->module, floor, 2);
  step(0.2);
  go(46);
  EXPECT_TRUE(isCovered("0") && isCovered("1"));
}

TEST_F(Hall, aWheelTurnsForNoPressThatWasRefused) {
  constexpr i64 score = 7, slot = 4;
  beDay(3, 1);
  go(24);
  const auto hand = [this] { return float(widget("ActSubType_24", "actArraw").rotation); };
  const auto press = [this] {
    server(s2c::module_info{MODULE_TYPE_MERGE_SRV_ALL, false, {score}, {1000}});
    step(0.1);
    click("ActSubType_24", "btn_arrow");
    step(1);
    const bool rests = !widget("ActSubType_24", "btn_arrow").enabled;
    step(2);
    return rests;
  };
  setModule(session(), MODULE_TYPE_MERGE_SRV_PER_DAY, Turntable::slotToday, slot);
  EXPECT_FALSE(press());
  setModule(session(), MODULE_TYPE_MERGE_SRV_ALL, score, 3);  // a payment
  step(3);
  EXPECT_EQ(hand(), 0);
  setModule(session(), MODULE_TYPE_MERGE_SRV_ALL, score, 1000);
  EXPECT_TRUE(press()) << "while the hand turns";
  EXPECT_TRUE(widget("ActSubType_24", "btn_arrow").enabled);
  EXPECT_GT(hand(), 3 * 360 - 1);
}

TEST_F(Hall, anInvestmentPaysAlsoWhenTheServerIsMerged) {
  constexpr i64 badge = 100350022;
  beDay(16);
  go(22);
  EXPECT_EQ(text("ActSubType_22", "my_act_title"), "寻宝投资");
  EXPECT_NE(text("ActSubType_22", "my_act_time").find("5天"), std::string::npos) << "it is sold for a week";
  click("ActSubType_22", "tzBtn");
  step(0.2);
  EXPECT_TRUE(std::ranges::none_of(Investments(myself()).plans, &Plan::isBought)) << "those are paid for apart";
  getServer().calendar.ahead += Time::day;
  beDay(1, 1);
  EXPECT_TRUE(hall.findAct(badge)->open);
  EXPECT_EQ(HuntInvestment(*hall.findAct(badge)).days[1].claim, Claim::Ready);
}

TEST_F(Hall, prizesForDrawsComeInGroups) {
  beDay(9);
  go(67);
  const auto offered = [this] {
    return plainText(text("ActTypeRXQB", "stage_list.0.dest")) + plainText(text("ActTypeRXQB", "stage_list.1.dest"));
  };
  constexpr i64 draws = 2;
  setModule(session(), MODULE_TYPE_RXQB_DATA, draws, 20);
  step(0.1);
  EXPECT_EQ(offered(), "开启卧龙宝藏20/5次开启卧龙宝藏20/20次");
  for (int prize = 0; prize < 2; ++prize) click("ActTypeRXQB", "stage_list.0.btn_lq"), step(0.2);
  EXPECT_EQ(offered(), "开启卧龙宝藏20/50次开启卧龙宝藏20/100次");
}

TEST_F(Hall, waysToClosedPagesAreLeftOut) {
  beDay(8);
  EXPECT_TRUE(TransportUtil::checkCanShowGetWay("@use,3,35,14"));
  EXPECT_TRUE(TransportUtil::checkCanShowGetWay("@use,3,35,66"));
  for (auto closed : {"@use,3,35,8", "@use,3,35,18"}) EXPECT_FALSE(TransportUtil::checkCanShowGetWay(closed)) << closed;
}

TEST_F(Hall, aPageThatLeadsToAnotherOneStaysInTheHall) {
  beDay(1, 1);
  go(26);
  click("ActSubType_26", "btnGet");
  step(0.3);
  ASSERT_TRUE(the<ViewManager>().isOpened("ActSubTypeRXQB"));
  EXPECT_TRUE(the<ViewManager>().getOpenedUI("ActSubTypeRXQB")->isShow());
}

TEST_F(Hall, aPageWhoseDaysEndMakesRoomAlsoWhenAnotherActHasTheSameOne) {
  beDay(7);
  go(10);
  beDay(8);
  go(12);
  EXPECT_FALSE(the<ViewManager>().isOpened("ActSubType_2"));
}

TEST_F(Hall, anActThatComesBackWithAMergeBeginsAnew) {
  constexpr i64 badge = 100350116, cheapest = 1;  // the trial's exchange
  const auto isSoldOut = [&] {
    const auto deals = ActRules::of("ActSubType_116")->deals(*hall.findAct(badge));
    return std::ranges::find(deals, cheapest, &Deal::operation)->claim == Claim::Taken;
  };
  for (const i64 merges : {0, 1, 2, 3, 4}) {
    getServer().calendar.ahead += 30 * Time::day;
    beDay(merges ? 1 : 8, merges);
    SCOPED_TRACE(merges);
    ASSERT_TRUE(hall.findAct(badge)->open);
    EXPECT_FALSE(isSoldOut());
    earn(*hall.findAct(badge));
    for (int times = 0; times < 10; ++times) send<c2s::exchange_yzsl_prize>(cheapest), step(0.1);
    EXPECT_TRUE(isSoldOut());
  }
}

TEST_F(Hall, monstersLeaveWhatAPageAsksForWhileItIsOpen) {
  constexpr i64 token = 60490011;  // the exchange of the fourth week
  const auto hunt = [this](i64 day) {
    beDay(day);
    for (int kills = 0; kills < 500; ++kills)
      for (auto* kill : OnKill::inOrder()) kill->tell(session(), 1030001);
    return owned({token, 1});
  };
  EXPECT_EQ(hunt(21), 0);
  EXPECT_GT(hunt(22), 0);
}

TEST_F(Hall, aPressedButtonIsFreeAgainAfterARefusal) {
  beDay(1, 1);
  go(23);
  session().character.part<Modules>().player[MODULE_TYPE_MERGE_SRV_ALL].set(10, 2);  // taken, but the client doesn't know
  click("ActSubType_23", "taskList.0.btnGet");
  EXPECT_FALSE(widget("ActSubType_23", "taskList.0.btnGet").isUsable());
  step(0.2);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"已经领取过了"});
  EXPECT_TRUE(widget("ActSubType_23", "taskList.0.btnGet").enabled);
}

TEST_F(Hall, whoHasAllHoesOfTheDayIsNotAskedToPayForMore) {
  beDay(22, 1);
  go(46);
  const auto takeHoes = [this] {
    click("ActSubType_43", "btnHoe");
    step(0.2);
    return tipsSeen(*this);
  };
  EXPECT_EQ(takeHoes(), std::vector<std::string>{"每充值100钻石可领取一个矿锄"});
  recharge(session(), 107);
  step(0.1);
  tipsSeen(*this);
  EXPECT_EQ(takeHoes(), std::vector<std::string>{"成功领取20个矿锄,今日还可领取0个"});
  EXPECT_EQ(takeHoes(), std::vector<std::string>{"今日已达到矿锄领取上限"});
}

TEST_F(Hall, aBlindBoxIsRenewedOnlyWhenTheServerHasDoneIt) {
  beDay(15);
  go(16);
  Belongings(session()).give(YuanBao, 1000);
  step(0.1);
  tipsSeen(*this);
  const auto press = [this](std::string_view button) {
    click("ActSubType_4", button);
    step(0.2);
    return tipsSeen(*this);
  };
  EXPECT_EQ(press("btnOpen"), std::vector<std::string>());
  EXPECT_EQ(press("btnRenew"), std::vector<std::string>{"盲盒刷新成功"});
  session().character.part<s2c::cz_blind_box_info>() = {};
  EXPECT_EQ(press("btnRenew"), std::vector<std::string>{"请先打开盲盒"});
}

TEST_F(Hall, whatABlindBoxAsksForCountsFromAnywhere) {
  beDay(15);
  const auto box = [this] { return BlindBox(*hall.findAct(100350016)); };
  const i64 asked = box().today->req_calc_itemtype;
  Belongings(session()).give(asked, 20);
  step(0.1);
  EXPECT_EQ(box().counted, 20);
  const auto stack = the<BagController>().getItemDataByTypeId(asked).front();
  the<PaiMaiController>().put(stack, AskingPrice(getItemPrice(asked, 3), stack.item_num));
  step(0.1);
  the<PaiMaiController>().cancel(the<PaiMaiController>().getMySaleItems().at(0).item.item_id);
  step(0.1);
  EXPECT_EQ(box().counted, 20);  // what comes back was the player's before
}

TEST_F(Hall, aPrizeForHuntsWaitsForThemAndTheWayThereIsOnThePage) {
  beDay(8, 1);
  go(42);
  const auto press = [this] {
    click("ActSubType_42", "stage_list.0.btn_lq");
    step(0.2);
    return tipsSeen(*this);
  };
  EXPECT_EQ(text("ActSubType_42", "stage_list.0.btn_lq"), "未达成");
  EXPECT_EQ(press(), std::vector<std::string>{"寻宝次数不足无法领取"});
  countHunts(session(), 1000);
  step(0.1);
  EXPECT_EQ(text("ActSubType_42", "stage_list.0.btn_lq"), "领取奖励");
  click("ActSubType_42", "btn_go");
  step(0.1);
  EXPECT_TRUE(the<ViewManager>().isOpened("TlbyMibaoView"));
}

TEST_F(Hall, theGuildsNewNameClosesThePopupThatAskedForIt) {
  constexpr i64 leader = 1;
  const auto isOpenWith = [this](const std::string& name) {
    server(s2c::guild_info{1, name, leader});
    step(0.1);
    return the<ViewManager>().isOpened("GuildRenameView");
  };
  isOpenWith("龙腾四海");
  the<ViewManager>().open("GuildRenameView");
  tipsSeen(*this);
  EXPECT_TRUE(isOpenWith("龙腾四海"));
  EXPECT_FALSE(isOpenWith("风云再起"));
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"行会名字修改成功"});
}

TEST_F(Hall, aLeaderCallsTheGuildAnewAfterAMerge) {
  constexpr i64 badge = 100350028, guild = 2;
  beDay(1, 1);
  const Act page = *hall.findAct(badge);
  send<c2s::executeSpecialEvent>(page.script, page["new_index2"].number(), guild, std::string());
  const auto call = [this](const std::string& name) {
    go(28);
    widget("ActSubType_28", "itembase2.Editbox1").setText(name);
    click("ActSubType_28", "itembase2.btn_gm");
    step(0.2);
    return tipsSeen(*this);
  };
  step(0.1);
  tipsSeen(*this);
  const std::vector<std::string> taken{"名字重复，请重新输入行会名字"};
  EXPECT_EQ(call(::ask(Ask::getGuildName{}).raw()), taken);
  EXPECT_EQ(call("霸业山庄"), taken);  // another guild's
  EXPECT_EQ(call("风云再起"), std::vector<std::string>{"行会名字修改成功"});
  EXPECT_EQ(::ask(Ask::getGuildName{}), "风云再起");
  EXPECT_EQ(myself().told<s2c::recommend_guilds>().names.front(), "风云再起");
}

TEST_F(Hall, whoHasPaidForANameHasACardWhenTheDaysAreOver) {
  constexpr i64 badge = 100350028, character = 1;
  beDay(7, 1);
  const Act page = *hall.findAct(badge);
  send<c2s::executeSpecialEvent>(page.script, page["new_index2"].number(), character, std::string());
  step(0.1);
  for (i64 day : {8, 9}) {
    beDay(day, 1);
    EXPECT_EQ(owned({ROLE_CHANGE_NAME_ITEM_TYPE, 1}), 1);
  }
}

TEST_F(Hall, aCharactersNewNameKeepsOnlyLettersThatCanBeDrawn) {
  Belongings(session()).give(ROLE_CHANGE_NAME_ITEM_TYPE, 1);
  step(0.1);
  the<ViewManager>().open("roleRenameView");
  tipsSeen(*this);
  widget("roleRenameView", "s_input_name").setText("客服小美");
  click("roleRenameView", "btn_left");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"名字不可用"});
  widget("roleRenameView", "s_input_name").setText("风清\U0001F600扬");
  click("roleRenameView", "btn_left");
  step(0.1);
  EXPECT_EQ(session().character.name, "风清扬");
  EXPECT_EQ(the<SceneController>().getMainPlayerSo()->getName().raw(), "风清扬");
  EXPECT_EQ(owned({ROLE_CHANGE_NAME_ITEM_TYPE, 1}), 0);
}

TEST_F(Hall, cardsThatAreNoLongerHandedOutStillBringANewName) {
  for (auto [card, window, name] :
       {std::tuple(60490016, "roleRenameView", "风清扬"), std::tuple(60490017, "GuildRenameView", "风云再起")}) {
    Belongings(session()).give(card, 1);
    step(0.1);
    const auto bag = the<BagController>().getItemDatasByPackageType(PACKAGE_TYPE_NORMAL);
    const auto owned = std::ranges::find_if(bag, [&](auto& cell) { return cell.second.item_type == card; });
    ASSERT_NE(owned, bag.end());
    the<BagController>().useItem(owned->second);
    step(0.1);
    widget(window, "s_input_name").setText(name);
    click(window, "btn_left");
    step(0.1);
    EXPECT_EQ(Belongings(session()).count(card), 0) << window;
  }
  EXPECT_EQ(session().character.name, "风清扬");
  EXPECT_EQ(::ask(Ask::getGuildName{}), "风云再起");
}

TEST_F(Hall, yesterdaysGiftIsMissedAndTodaysLightsTheBadge) {
  beDay(1, 1);
  go(23);
  constexpr i64 badge = 100350023;
  EXPECT_TRUE(hall.check_red_dot(badge));
  click("ActSubType_23", "taskList.0.btnGet");
  step(0.2);
  EXPECT_FALSE(hall.check_red_dot(badge));
  getServer().calendar.ahead += Time::day;
  beDay(2, 1);
  EXPECT_TRUE(hall.check_red_dot(badge));
  click("ActSubType_23", "dayList.0");
  EXPECT_EQ(text("ActSubType_23", "taskList.0.btnGet"), "已领取");
  EXPECT_EQ(text("ActSubType_23", "taskList.1.btnGet"), "已错过");
}

TEST_F(Hall, practicePointsAreTakenBoughtAndSpentOnTheDrillGround) {
  beDay(1);
  go(49);
  const auto held = [this] { return moduleValue(session(), MODULE_TYPE_START_SERVER_G, PracticePoints::heldKey); };
  const auto press = [this](const char* button) {
    click("ActSubType_49", button);
    step(0.1);
  };
  tipsSeen(*this);
  press("btnGo");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"练功点不足"});
  press("btnBuy");  // for nothing
  EXPECT_EQ(held(), 100);
  for (i64 price : {10, 20, 20}) {  // by what has been bought before
    const i64 before = Belongings(session()).money(Diamond);
    press("btnBuy");
    EXPECT_EQ(before - Belongings(session()).money(Diamond), price);
  }
  EXPECT_EQ(text("ActSubType_49", "btnBuy"), "已告罄");
  const auto enterWith = [&](i64 own) {
    setModule(session(), MODULE_TYPE_VALUE_TYPE, VALUE_DRILL_POINTS, own);
    go(49);
    press("btnGo");
    EXPECT_EQ(the<MainPlayData>().mapId, 523);
    World(session()).leave();
    step(1);
    the<ViewManager>().close("JiaoChangResultView");
  };
  enterWith(900);  // of a thousand: the rest stays for later
  EXPECT_EQ(held(), 300);
  enterWith(100);
  EXPECT_EQ(held(), 0);
}

TEST_F(Hall, experienceForThePassIsBoughtOnBothItsPages) {
  beDay(8);
  for (auto [page, view] : {std::pair(12, "ActSubType_1"), {13, "ActSubType_5"}}) {
    go(page);
    const i64 before = Belongings(session()).money(Diamond);
    const auto level = text(view, "levelLab");
    click(view, "buyExp");
    click("QuestionView", "btnFirst");
    step(0.1);
    EXPECT_LT(Belongings(session()).money(Diamond), before);
    EXPECT_NE(text(view, "levelLab"), level);
  }
}

TEST_F(Hall, onePressTakesAllThatThePassTasksHaveToGive) {
  beDay(8);
  for (auto* done : OnKill::inOrder())
    for (int n = 0; n < 2000; ++n) done->tell(session(), 1030001);
  go(13);
  click("ActSubType_5", "btnGet");
  step(0.3);
  EXPECT_FALSE(firstReady(*hall.findAct(100350013)));
}

TEST_F(Hall, eachPassCountsWhatIsDoneForItself) {
  const auto kill = [this](int monsters) {
    while (monsters--)
      for (auto* kill : OnKill::inOrder()) kill->tell(session(), 1030001);
    step(0.1);
  };
  const auto killed = [this](i64 badge) {  // since the pass began; today
    List have;
    for (auto& row : PassTasks(*hall.findAct(badge)).rows)
      if (row.desc.find("击杀") != row.desc.npos && have.size() < 2 && row.daily == !have.empty()) have.push_back(row.have);
    return have;
  };
  constexpr i64 hallPass = 100350013, festivalPass = 100145012;
  beDay(7);
  kill(20);
  getServer().calendar.ahead += Time::day;
  beDay(8);
  kill(30);
  EXPECT_EQ(killed(hallPass), (List{30, 30}));
  EXPECT_EQ(killed(festivalPass), (List{50, 30}));
}

TEST_F(Hall, beatenBossesAndSavedChallengesOutliveTheDay) {
  beDay(22);
  const Act page = *hall.findAct(100350071);
  const auto ladder = [&] { return RankBosses(*hall.findAct(page.badge)); };
  const auto& conf = *ladder().conf;
  ASSERT_TRUE(Belongings(session()).spend(Diamond, 2 * conf.extra_times_diamond));
  ask(page, 1);
  for (auto* kill : OnKill::inOrder()) kill->tell(session(), conf.list.front().monster_type);
  getServer().calendar.ahead += Time::day;
  beDay(23);
  EXPECT_EQ(ladder().beaten, 1);
  EXPECT_EQ(ladder().today, 0);
  EXPECT_EQ(ladder().left, 2 + conf.extra_free_times);  // the free one of yesterday was fought
}

TEST_F(Hall, whoLeadsARaceWhenItIsOverHasItsGreatPrizeOnce) {
  constexpr i64 levels = 100350002, power = 100350017;
  const auto prizeOf = [this](i64 race) { return hall.findAct(race)->table<Goods>("firstAward").front(); };
  getServer().character.level = 100;
  for (const i64 day : {7, 8, 9}) {
    getServer().calendar.ahead += Time::day;
    beDay(day);
    EXPECT_EQ(owned(prizeOf(power)), day < 8 ? 0 : prizeOf(power).num) << day;
    EXPECT_EQ(owned(prizeOf(levels)), 0) << "others have more";
  }
}

TEST_F(Hall, badgesGoOutWhereNothingIsLeftToDo) {
  const auto isRed = [this](i64 page) {
    step(0.1);
    return hall.check_red_dot(100350000 + page);
  };
  beDay(8);
  EXPECT_TRUE(isRed(13));
  setModule(session(), MODULE_TYPE_CSZL, 1, 1000000);
  EXPECT_FALSE(isRed(13)) << "the pass has no further level";
  recharge(session(), 107);
  EXPECT_TRUE(isRed(69));
  go(69);
  EXPECT_FALSE(isRed(69)) << "it calls once";
  beDay(22);
  EXPECT_TRUE(isRed(110));
  constexpr i64 layer = 62, cell = 63;
  setModule(session(), MODULE_TYPE_FOURTH_WEEK_EVENT, layer, 99);
  setModule(session(), MODULE_TYPE_FOURTH_WEEK_EVENT, cell, DiceBoard::size);
  EXPECT_FALSE(isRed(110)) << "the last layer is behind the player";
}

TEST_F(Hall, goalsMeasureWhatTheySay) {
  const std::pair<std::string, i64> values[] = {{"英雄达到", characterOf(OfHero).level}, {"战力达到", characterOf(OfPlayer).fight}};
  beDay(7);
  const auto hold = [&](const std::string& goal, i64 have) {
    for (auto& [words, value] : values)
      if (goal.starts_with(words)) EXPECT_EQ(have, value) << goal;
  };
  for (auto& [words, value] : values) EXPECT_GT(value, 0) << words;
  for (auto& row : TargetPrizes(*hall.findAct(100350009)).rows) hold(row.conf->req_des, row.have);
  for (auto& row : Chapters(*hall.findAct(100350076)).rows) hold(row.conf->req_des, row.have);
}

TEST_F(Hall, eachChapterLeadsToTheDealsOfItsDay) {
  beDay(5);
  go(76);
  click("TuLongZhiZunAct", "part_list.1");
  click("TuLongZhiZunAct", "btnGo");
  step(0.3);
  ASSERT_TRUE(the<ViewManager>().isOpened("ActTypeMRJH"));
  EXPECT_TRUE(widget("ActTypeMRJH", "dayList.1.select").visible);
}

TEST_F(Hall, blessingsOfTheHeroTeachAndAskForOne) {
  beDay(1);
  const Act page = *hall.findAct(100350005);
  const auto price = [&] {
    const i64 before = owned({Diamond, 1});
    ask(page, 2);
    return before - owned({Diamond, 1});
  };
  EXPECT_EQ(price(), 20);
  const i64 level = session().character.level;
  gainExperienceAlone(session(), OfHero, 1000000000);  // more than it has room for until the player rises
  EXPECT_GT(session().character.level, level);
  setHeroLook(session(), 0);
  tipsSeen(*this);
  EXPECT_EQ(price(), 0);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"条件未达成"});
}

TEST_F(Hall, theGuideCallsToTheFeastUntilItsPageHasBeenSeen) {
  beDay(1);
  const auto beAt = [this](i64 hhmmss) {
    getServer().calendar.set(Time::yyyymmdd(getServer().calendar.now()) * 1000000 + hhmmss);
    getServer().sendCalendar();
    step(6);
    return the<GuideOffers>().checkGuideBSSYShow();
  };
  EXPECT_FALSE(beAt(115500));
  EXPECT_TRUE(beAt(120100));
  go(4);
  EXPECT_FALSE(beAt(120200));
}

TEST_F(Hall, whoBeatsTheBossOfAnEventStillMeetsItsLikeInTheBossHall) {
  constexpr i64 map = 414, boss = 3810200;
  EXPECT_TRUE(fightBoss(session(), map, boss));
  EXPECT_FALSE(fightBoss(session(), map, boss)) << "the first one would be lost, and its prize";
  for (int seconds = 0; seconds < 60 && World(session()).countFoes(); ++seconds) step(1);
  EXPECT_EQ(World(session()).countFoes(), 0);
  EXPECT_TRUE(bossStands(session(), boss));
  step(6);
  EXPECT_NE(World(session()).getMap(), map) << "nobody need find his own way back";
}

TEST_F(Hall, aPaymentThatComesTooLateBringsDiamonds) {
  constexpr i64 pack = 1303, pass = 1001, yuan = 98 + 68;
  Belongings own(session());
  const auto pay = [&] {
    const i64 before = own.money(Diamond);
    for (i64 id : {pack, pass}) recharge(session(), id);
    return own.money(Diamond) - before;
  };
  beDay(9);
  EXPECT_EQ(pay(), 0);
  beDay(15);
  EXPECT_EQ(pay(), 10 * yuan);
}

TEST_F(Hall, aRoundThatNoTableTellsOfIsClosed) {
  constexpr i64 wheel = 100350118, firstRound = 10000;
  beDay(9);
  ASSERT_TRUE(hall.findAct(wheel)->open);
  setModule(session(), hall.findAct(wheel)->module, 0, firstRound);
  step(0.1);
  EXPECT_FALSE(hall.findAct(wheel)->open);
}

TEST_F(Hall, aSponsorsPackNamesItsPriceAndTheWayToSponsorship) {
  beDay(7);
  for (i64 tier : {1, 2, 3, 4, 5}) setModule(session(), MODULE_TYPE_SCZL, tier, 0);
  Belongings(session()).give(Diamond, 100000);
  go(8);
  click("ActTypeMRJH", "dayList.6");
  for (const char* pack : {"list.4.btn_lq", "list.5.btn_lq"}) click("ActTypeMRJH", pack), step(0.2);
  EXPECT_NE(text("ActTypeMRJH", "list.6.reqVip").find("赞助28元专享"), std::string::npos) << text("ActTypeMRJH", "list.6.reqVip");
  click("ActTypeMRJH", "list.6.btn_lq");
  EXPECT_EQ(text("QuestionView", "btnFirst"), "前往赞助");
  click("QuestionView", "btnFirst");
  EXPECT_TRUE(the<ViewManager>().isOpened("ShaChengZhaoLingView"));
}

TEST_F(Hall, prizesThatNobodyTookInTimeLieInTheBag) {
  constexpr i64 lastDay = 7, keysToTheHunt = 60021050;  // the hall's first week
  beDay(lastDay - 1);
  passDay();
  const auto keys = [this] { return Belongings(session()).count(keysToTheHunt); };
  const i64 before = keys();
  const Chapters chapters(*hall.findAct(100350076));
  std::map<i64, i64> had;  // of each chapter's prize
  for (auto& prize : chapters.prizes) had[prize.chapter] = owned(prize.goods.front());
  passDay();
  EXPECT_GT(keys(), before) << "what the daily challenges had brought";
  for (auto& prize : chapters.prizes) {
    if (prize.forHero) continue;  // comes in another kind
    const auto isOpen = [&](auto& row) { return row.chapter == prize.chapter && row.claim == Claim::Locked; };
    EXPECT_EQ(owned(prize.goods.front()) > had[prize.chapter], std::ranges::none_of(chapters.rows, isOpen)) << prize.chapter;
  }
  EXPECT_EQ(tipsSeen(*this).back(), "未领取的活动奖励已放入背包");
  const auto ofChapters = [&] {
    List all;
    for (auto& prize : chapters.prizes) all.push_back(owned(prize.goods.front()));
    return all;
  };
  const List once = ofChapters();
  passDay();
  EXPECT_EQ(ofChapters(), once);
}

TEST_F(Hall, whatATakenPrizeWouldHaveBroughtComesWithIt) {
  constexpr i64 feathers = 60161001, kills = 500, pass = 12, tasks = 13;
  beDay(1, 1);
  setModule(session(), MODULE_TYPE_MERGE_SRV_PER_DAY, ACT_GOAL_KILLS, kills);
  setModule(session(), MODULE_TYPE_MERGE_SRV_PER_DAY, ACT_GOAL_HUNTS, 1);
  const i64 before = Belongings(session()).count(feathers);
  passDay();
  EXPECT_EQ(Belongings(session()).count(feathers), before + 20) << "the treasury's third prize, which comes up behind the first two";

  beDay(0, 0), beDay(14);
  const auto level = [&] { return BattlePass(*hall.findAct(100350000 + pass)).pass.level; };
  EXPECT_EQ(level(), 0);
  EXPECT_TRUE(firstReady(*hall.findAct(100350000 + tasks)));
  passDay();
  EXPECT_GT(level(), 0);
  EXPECT_FALSE(firstReady(*hall.findAct(100350000 + pass))) << "what the pass had to give for its tasks";
}

/// Whoever does all that it asks each day needs no diamonds for its last prize.
TEST_F(Hall, aPassIsFullWhenItsTasksAreDone) {
  constexpr i64 days = 7;
  for (auto [badge, merges] : {std::pair<i64, i64>{100350013, 0}, {100350033, 1}}) {
    beDay(8, merges);
    const Act act = *hall.findAct(badge);
    i64 steps = 0;
    for (auto& chain : act.table<PassTasks::Chain>("x_final_task")) steps += std::ssize(chain.list);
    const i64 daily = std::ssize(act.table<PassTasks::Daily>("x_daily_task"));
    EXPECT_GE(steps * act["step_exp"].number() + days * daily * act["daily_exp"].number(), PassTasks(act).pass.levels->back().req_exp);
  }
}

TEST_F(Hall, practicePointsThatAreLeftBecomeExperience) {
  beDay(7);
  setModule(session(), MODULE_TYPE_START_SERVER_G, PracticePoints::heldKey, 100);
  tipsSeen(*this);
  passDay();
  EXPECT_EQ(moduleValue(session(), MODULE_TYPE_START_SERVER_G, PracticePoints::heldKey), 0);
  EXPECT_EQ(std::ranges::count(tipsSeen(*this), "练功豪礼已结束，剩余的100练功点已化为经验"), 1);
}

TEST_F(Hall, noNewGoodsAreAnnouncedOnAShopsLastDay) {
  constexpr std::pair<i64, std::pair<const char*, const char*>> shops[] = {{25, {"ActSubType_25", "my_act_time"}},
                                                                           {94, {"ActSubType_94", "refresh_time"}}};
  for (const i64 day : {6, 7}) {
    beDay(day, 1);
    for (auto& [page, label] : shops) {
      go(page);
      EXPECT_EQ(text(label.first, label.second).find("商品") != std::string::npos, day < 7) << label.first;
    }
  }
}

TEST_F(Hall, nothingIsEarnedBehindClosedDoors) {
  constexpr i64 lastDay = 7;
  setTurns(session(), false, 0);
  getServer().character.level = 20;
  beDay(lastDay);
  tipsSeen(*this);
  passDay();
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>());
}

TEST_F(Hall, oneButtonTakesTheNextPrizeForPayments) {
  beDay(1);
  recharge(session(), 107);  // of 648 yuan, enough for all
  go(3);
  const auto taken = [this] { return moduleValue(session(), MODULE_TYPE_START_SERVER_G, 2); };
  for (i64 flags : {0b10, 0b110}) {
    click("ActSubType_56", "btnGet");
    step(0.2);
    EXPECT_EQ(taken(), flags);
  }
}

TEST_F(Hall, thePrizesOfTheOverlordStandInPairs) {
  beDay(1);
  go(124);
  const auto needs = [this](const char* place) { return text("ActTypeHCBZ", ::text("pair.%s.need", place)); };
  EXPECT_EQ(needs("0") + needs("1"), "累计充值98累计充值328");
  recharge(session(), 107);
  step(0.1);
  for (int prize = 0; prize < 2; ++prize) click("ActTypeHCBZ", "btnGet"), step(0.2);
  EXPECT_EQ(needs("0") + needs("1"), "累计充值328累计充值648") << "the next one, and the one before it";
}

TEST_F(Hall, pointsOfMonsterHuntersArePaidForPrizes) {
  beDay(12);
  go(121);
  constexpr i64 score = 1, exchanged = 11;
  setModule(session(), MODULE_TYPE_MONSTER_HUNTER, score, 150);
  step(0.1);
  EXPECT_NE(text("ActSubType_53", "lab_wbc").find("我的积分"), std::string::npos);
  click("ActSubType_53", "list.0.btn");
  step(0.2);
  EXPECT_EQ(moduleValue(session(), MODULE_TYPE_MONSTER_HUNTER, exchanged), 1);
  EXPECT_EQ(moduleValue(session(), MODULE_TYPE_MONSTER_HUNTER, score), 50);
}
