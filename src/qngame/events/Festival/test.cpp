#include "core/account/connection.h"
#include "core/ask/corequestions.h"
#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "core/sdk/sdkinfo.h"
#include "core/ui/reddot.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/dungeon.h"
#include "localserver/gameport.h"
#include "localserver/modules.h"
#include "localserver/recharge.h"
#include "localserver/world.h"
#include "localserver/worldstate.h"
#include "onlineclient.h"
#include "othertables.h"
#include "platform/os/files.h"
#include "platform/os/userdefaults.h"
#include "platform/widget/layout.h"
#include "platform/widget/screen.h"
#include "playing.h"
#include "qngame/dungeons/BossSystem/BossSystemController.h"
#include "qngame/events/ActManager/server.h"
#include "qngame/events/Festival/FestivalController.h"
#include "qngame/events/Festival/pages/Draws/Draws.h"
#include "qngame/events/Festival/pages/Exchange/FestivalExchange.h"
#include "qngame/events/Festival/pages/Spending/SpendRewards.h"
#include "qngame/events/Festival/pages/Trial/FestivalTrial.h"
#include "qngame/events/Topic/TopicController.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/Record/RecordController.h"
#include "qngame/world/AI/AIController.h"
#include "qngame/world/Kuafu/messages.h"
#include "seen.h"

namespace {
/// If set, the page FestivalType07 uses this instead of its own table.
Value otherHunt;
constexpr int afterOtherSources = 99;  // so that this source can change the pages of all others
const ActSource hunts{afterOtherSources, [](const PlayerFacts&, std::vector<Act>& acts) {
                        for (auto& act : acts)
                          if (otherHunt && act.view == "FestivalType07") act.conf = &otherHunt;
                      }};
struct Festivals : Playing {
  Festivals() {
    otherHunt = {};  // an earlier test may have set it
    login(Warrior, 300);
  }
  static constexpr i64 trialPage = 17;
  FestivalController& festivals = the<FestivalController>();
  void go(i64 page) {
    TransportUtil::go(SYS_FESTIVAL_1, page);  // the link to a page of the festival's window
    step(0.1);
  }
  void passDays(i64 days) {
    for (; days; --days) {
      getServer().calendar.ahead += Time::day;
      getServer().sendCalendar();
      step(0.1);
    }
  }
  void waitForFestival(i64 festival) {
    while (festivals.get_act_type_by_index(1) != festival) passDays(1);
  }
  void giveItems(i64 item, i64 num) {
    Belongings(session()).give(item, num);
    step(0.1);
  }
  /// Does all that follows when the player has killed these monsters, without a fight.
  void countAsKilled(std::initializer_list<i64> monsters) {
    for (auto* onKill : OnKill::inOrder())
      for (i64 monster : monsters) onKill->tell(session(), monster);
  }
  i64 number(i64 page, i64 key) { return moduleValue(session(), festivalModule(page), key); }
  i64 trialsLeft() { return number(trialPage, FestivalTrial::Left) + number(trialPage, FestivalTrial::MembersLeft); }
};
struct OtherFestivals : Playing {
  static void addTable(i64 festival, const std::string& table) { bringTable(::text("Festival%s.table", festival), table); }
};
constexpr i64 wishLamp = 60490002, stickLamp = 60490003, beastLamp = 60490004;
}  // namespace

/// The table may list its pages in any order. If only the first page counted, the festival would last a week.
TEST_F(OtherFestivals, lastAsLongAsTheirLoginGifts) {
  std::string table = the<Files>().read("config/Festival1.table").value();
  constexpr i64 loginGifts = 1, recharge = 2, pageAfterRecharge = 3;
  const auto startOf = [&table](i64 page) { return table.find(::text("      {\n        type = %s,", page)); };
  const std::string rechargePage = table.substr(startOf(recharge), startOf(pageAfterRecharge) - startOf(recharge));
  table.erase(startOf(recharge), rechargePage.size());
  table.insert(startOf(loginGifts), rechargePage);  // now the recharge page, which lasts a week, comes first
  addTable(1, table);
  login(Warrior, 300);
  const auto& held = session().character.part<std::vector<Festival>>().back();
  constexpr i64 gifts = 5;
  EXPECT_EQ(held.end - held.begin, gifts * Time::day);
}
/// Two pages of the same type would store their prizes under the same numbers. A type that FestivalPageData lacks would never be shown.
TEST_F(OtherFestivals, haveEachPageOnce) {
  for (i64 festival = 1; const Value& table = getFestivalTable(festival); ++festival) {
    std::set<i64> pages;
    for (auto& page : table["modules"].list()) {
      const i64 type = page["type"].number();
      EXPECT_TRUE(pages.insert(type).second) << "Festival" << festival << ".table has two pages of type " << type;
      EXPECT_TRUE(getConfig("FestivalPageData", type)) << "FestivalPageData has no type " << type << ", a page of festival " << festival;
    }
  }
}
/// If somebody copies a table for a new festival, the old festival's number may still be in it. Players would never see the new festival.
TEST_F(OtherFestivals, reportATableWithTheWrongNumber) {
  addTable(7, the<Files>().read("config/Festival6.table").value());
  EXPECT_FALSE(getFestivalTable(7));
  EXPECT_EQ(std::exchange(errors(), {}).size(), 1u);
}

TEST_F(Festivals, linkedPageHasItsTabInSight) {
  go(1);
  const auto offset = [this] { return float(widget("FestivalBaseView_1", "s_left_list_view").scrolling->offset); };
  EXPECT_EQ(offset(), 0);
  go(18);
  EXPECT_GT(offset(), 0);
}

/// The owner's close button may be larger than ours, and reach over the page. All of it can be pressed.
TEST_F(Festivals, closeButtonIsAsLargeAsItsPicture) {
  constexpr float side = 100, nearCorner = 4;
  Widget& paper = the<Screen>().getRoot().add(parseLayout("test.ui", ::text("panel %sx%s", i64(side), i64(side))));
  ASSERT_TRUE(the<Screen>().savePicture(the<Files>().getWritablePath() / "package/common_btn_close.png", &paper));
  paper.removeSelf();
  the<Screen>().findNewPictures();
  go(1);
  const Rect button = widget("FestivalBaseView_1", "closeBtn").getWorldRect();
  EXPECT_EQ(button.width, side);
  const float x = button.x + nearCorner, y = button.y + side - nearCorner;
  the<Screen>().touchBegan(x, y);
  the<Screen>().touchEnded(x, y);
  step(0.3);
  EXPECT_FALSE(isOpen("FestivalBaseView_1"));
}

/// The items with which players pay on a page.
static std::set<i64> itemsPaidOn(const Act& act) {
  std::set<i64> items;
  for (auto& deal : ActRules::of(act.view)->deals(act))
    for (auto& cost : deal.cost)
      if (!isMoney(cost.itemtype)) items.insert(cost.itemtype);
  if (const Value& lamp = act["req_item_type"]) items.insert(lamp.number());  // pays for fortune sticks, which aren't deals
  return items;
}
TEST_F(Festivals, monstersDropAllNeededItems) {
  for (i64 festival = 1; getFestivalTable(festival); ++festival) {
    waitForFestival(festival);
    std::set<i64> dropped, needed;
    for (auto& act : getActs(myself())) {
      if (!act.festival) continue;
      for (auto& item : act.supply("drops").list()) dropped.insert(item.number());
      needed.merge(itemsPaidOn(act));
    }
    for (i64 item : needed) EXPECT_TRUE(dropped.contains(item)) << getItemName(item) << " at festival " << festival;
  }
}
/// The hunt in the activity hall opens on the second day. Until then, its link leads to the hunt for diamonds.
TEST_F(Festivals, huntingGoalsLeadToAnOpenHunt) {
  for (auto [day, window] : {std::pair{1, "TlbyBaseView"}, {2, "ActSubTypeRXQB"}}) {
    getServer().calendar.openDay = day;
    getServer().sendCalendar();
    step(0.1);
    go(15);
    click("FestivalType15", "taskList.2.btnGo");
    EXPECT_TRUE(isOpen(window)) << "on day " << day;
  }
}
TEST_F(Festivals, playerFightsTheBossOnThePage) {
  go(7);
  click("FestivalType07", "btn_tiaozhan");
  for (int seconds = 0; seconds < 10 && the<AIController>().isNoAI(); ++seconds) step(1);
  EXPECT_FALSE(the<AIController>().isNoAI());
}
TEST_F(Festivals, bossesAppearInTheTownAtMidnight) {
  const auto bosses = [this] { return std::ranges::count_if(session().character.temporary<WorldState>().beings, &Being::isMonster); };
  goToTown();
  for (auto [festival, expected] : {std::pair{3, 0}, {4, 2}, {5, 0}}) {  // festivals 3 and 5 have no bosses
    waitForFestival(festival);
    EXPECT_EQ(bosses(), expected) << "at festival " << festival;
  }
}
constexpr i64 firstBoss = 1030007, secondBoss = 1030008;  // of the first festival's page 7
TEST_F(Festivals, pageLeadsToALivingBoss) {
  constexpr i64 columnOfSecondBoss = 84;
  countAsKilled({firstBoss});
  step(0.2);
  go(7);
  click("FestivalType07", "btn_tiaozhan");
  step(20);  // until the player has walked to the boss
  EXPECT_NEAR(World(session()).getCell().x, columnOfSecondBoss, 12);
}
TEST_F(Festivals, pageMayLeadToItsBossesInTurn) {
  go(7);
  const auto acts = getActs(myself());
  auto entries = std::ranges::find(acts, "FestivalType07", &Act::view)->conf->entries();
  entries.named["need_find_by_index"] = true;  // asks the page to lead to its bosses in turn
  otherHunt = Value(entries);
  the<FactsController>().change();
  const auto nextAfterVisit = [this] {  // visits the boss whose turn it is, and returns the place of the next one
    go(7);
    click("FestivalType07", "btn_tiaozhan");
    step(0.2);  // until the player has arrived
    return festivals.getModule7FindIndex();
  };
  constexpr i64 first = 1, second = 2, newRound = 3;  // the page has two bosses
  EXPECT_EQ(nextAfterVisit(), second);
  EXPECT_FALSE(isOpen("FestivalBaseView_1"));
  EXPECT_EQ(nextAfterVisit(), newRound);
  EXPECT_EQ(nextAfterVisit(), first) << "a new round begins at the first boss, who then has a second turn";
  EXPECT_EQ(nextAfterVisit(), second);
}
TEST_F(Festivals, fallenBossesBringPrizesAndAreAwaited) {
  World(session()).enterMap(mainTown);
  const auto countPrizes = [this] {
    i64 all = 0;
    for (i64 prize : {60490001, 60490002, 60490003, 60490004, 60036801}) all += Belongings(session()).count(prize);
    return all;
  };
  const i64 before = countPrizes();
  countAsKilled({firstBoss, secondBoss});
  step(0.2);
  EXPECT_GT(countPrizes(), before);
  EXPECT_NE(the<BossSystemController>().getBossRefreshTime(firstBoss), BOSS_ALIVE);

  go(7);
  dropTips(*this);
  click("FestivalType07", "btn_tiaozhan");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"灯灵兽尚未出现，请稍后再来"});
  EXPECT_TRUE(isOpen("FestivalBaseView_1"));
}

TEST_F(Festivals, unknownFestivalsOfANewerServerAreHidden) {
  server(s2c::festival_info{.festivals = {99, 2}, .begins = {0, 0}, .ends = {greatestNumber, greatestNumber}});
  EXPECT_EQ(the<FestivalController>().get_act_types(), List{2});
}

/// After a lost connection the server sends everything again, and for a moment a festival may seem to be over. The window must stay open.
TEST_F(Festivals, windowStaysOpenAfterALostConnection) {
  constexpr std::string_view window = "FestivalBaseView_1";
  waitForFestival(2);
  go(2);
  const auto before = linesOf(window);
  line().cut();
  step(6);
  EXPECT_EQ(linesOf(window), before);
}

namespace {
/// Another server may hold festivals from noon to noon, and several at once.
struct ForeignFestivals : Festivals {
  static constexpr i64 noon = 1798776000, end = noon + 6 * Time::day;  // noon: of 1 January 2027
  ForeignFestivals() {
    getServer().calendar.set(20270105'115950);
    getServer().sendCalendar();
    step(0.2);
  }
  void hold(const List& ids) {
    constexpr i64 packs = 3, exchange = 5, redPackets = 16;  // pages of festivals
    constexpr i64 firstStage = 1;
    for (const i64 id : ids)
      server(s2c::system_info{.type = SYSTEMDATA_TYPE_FESTIVAL_STAGE + id,
                              .keys = {packs, exchange, redPackets},
                              .values = {firstStage, firstStage, firstStage}});
    server(s2c::festival_info{.festivals = ids, .begins = List(ids.size(), noon), .ends = List(ids.size(), end)});
    step(0.6);
  }
};
}  // namespace
TEST_F(ForeignFestivals, keepThePageThatThePlayerReadsWhenItsPartEnds) {
  hold({1});
  go(16);  // the red packets, which fall for four days
  step(15);
  ASSERT_TRUE(isOpen("FestivalType16"));
  EXPECT_NE(text("FestivalType16", "my_act_time").find("已结束"), std::string::npos);
}
TEST_F(ForeignFestivals, sellTodaysPackFromMidnightOn) {
  setModule(session(), festivalModule(3), 1, 4);  // the packs of the first four days are bought
  hold({1});
  go(3);
  click("FestivalType03", "dayList.4");
  EXPECT_FALSE(widget("FestivalType03", "lockFlag").visible);
  EXPECT_TRUE(widget("FestivalType03", "btnBuy").visible);
}
TEST_F(ForeignFestivals, onlyTheFirstOneLightsBadges) {
  constexpr i64 exchange = 100145005, lantern = 60490001;  // exchange: the badge of a page that only the third festival has
  giveItems(lantern, 9);
  hold({1, 3});
  EXPECT_FALSE(the<RedDotManager>().isRedById(exchange));
  hold({3});
  EXPECT_TRUE(the<RedDotManager>().isRedById(exchange));
}

TEST_F(Festivals, buttonIsHiddenOnTheCrossServer) {
  const auto isOffered = [] { return the<HudController>().getSysIsOpen(BUTTON_FESTIVAL); };
  EXPECT_TRUE(isOffered());
  constexpr i64 manor = 2002;
  World(session()).goToCrossServer(manor);
  step(3);
  ASSERT_TRUE(the<GameData>().isKuaFu());
  EXPECT_FALSE(isOffered());
  ask(Ask::queryLeaveServer{});
  step(3);
  ASSERT_FALSE(the<GameData>().isKuaFu());
  EXPECT_TRUE(isOffered());
}
TEST_F(Festivals, deathOnTheCrossServerLeadsBackToTheOwnServer) {
  World(session()).enterField();
  step(1);
  const i64 huntingField = the<MainPlayData>().mapId;
  send<c2s::enter_kuafu_camp_map>();
  step(3);
  ASSERT_TRUE(the<GameData>().isKuaFu());
  World(session()).hurtPlayer(deadly);
  step(3);
  click("DeadView", "btnTown");
  step(3);
  EXPECT_EQ(the<MainPlayData>().mapId, mainTown);
  EXPECT_FALSE(the<GameData>().isKuaFu());
  EXPECT_TRUE(the<HudController>().getSysIsOpen(BUTTON_FESTIVAL));
  EXPECT_FALSE(widget("HudLeaveView", "btnLeave").visible);
  World(session()).leaveTown();  // as at the end of an event in the town
  step(1);
  EXPECT_EQ(the<MainPlayData>().mapId, huntingField) << "where the player hunted before the journey";
}

TEST_F(Festivals, wishShakesALampUnlessThePlayerSkipsIt) {
  giveItems(wishLamp, 2);
  go(13);
  click("FestivalType13", "btnGo");
  step(0.3);
  EXPECT_EQ(number(13, Wishes::Made), 1);
  EXPECT_FALSE(isOpen("xunBaoAwardResult"));
  EXPECT_FALSE(widget("FestivalType13", "btnGo").enabled);
  step(2.5);
  EXPECT_TRUE(isOpen("xunBaoAwardResult"));
  the<ViewManager>().close("xunBaoAwardResult");
  click("FestivalType13", "btn_auto");
  EXPECT_EQ(the<setController>().getValueByKey(SET_TYPE_SDXY_TGDH), 1);
  click("FestivalType13", "btnGo");
  step(0.3);
  EXPECT_TRUE(isOpen("xunBaoAwardResult"));
  EXPECT_EQ(std::ranges::count(the<RecordController>().getRecordInfo(RECORD_TYPE_FESTIVAL), the<MainPlayData>().playerName,
                               &s2c::record_info::user_name),
            2);
}

TEST_F(Festivals, oneTouchMakesUpToTenWishes) {
  goToTown();  // no monster can drop further lamps here
  giveItems(wishLamp, 14);
  go(13);
  for (i64 made : {10, 14}) {
    click("FestivalType13", "btnTen");
    step(0.05);
    EXPECT_FALSE(widget("FestivalType13", "btnGo").isUsable()) << "the button for a single wish would end the series";
    step(4);
    EXPECT_EQ(number(13, Wishes::Made), made);
    ASSERT_TRUE(isOpen("xunBaoAwardResult"));
    the<ViewManager>().close("xunBaoAwardResult");
  }
  EXPECT_EQ(Belongings(session()).count(wishLamp), 0);
}

/// A popup at the end names all prizes. On a distant server the series takes longer, and the prizes must not be announced before that.
TEST_F(Festivals, prizesOfASeriesOfWishesAreShownOnce) {
  goToTown();
  giveItems(wishLamp, 10);
  go(13);
  step(4);  // until the message about the lamps has disappeared
  line().atOnce = 1;
  click("FestivalType13", "btnTen");
  for (int tenths = 0; tenths < 60; ++tenths) {
    step(0.1);
    ASSERT_FALSE(isOpen("GainTips")) << tenths;
  }
  EXPECT_TRUE(isOpen("xunBaoAwardResult"));
}

TEST_F(Festivals, furtherSticksCostMore) {
  setModule(session(), festivalModule(14), FortuneSticks::Drawn, 8);  // the first ten sticks cost one lamp each, later ones cost more
  giveItems(stickLamp, 7);
  go(14);
  click("FestivalType14", "btnGo2");
  EXPECT_EQ(number(14, FortuneSticks::Drawn), 8) << "the next five sticks cost eight lamps";
  EXPECT_EQ(tipsSeen(*this).size(), 1u) << "a tip says where to get more lamps";
  giveItems(stickLamp, 1);
  click("FestivalType14", "btnGo2");
  step(0.2);
  EXPECT_EQ(number(14, FortuneSticks::Drawn), 13);
  EXPECT_EQ(Belongings(session()).count(stickLamp), 0);
  EXPECT_TRUE(isOpen("FestivalType14_award"));
  EXPECT_EQ(festivals.getMyRrecord14().size(), 5u);
}

/// Players draw one stick after the other without moving the finger: one touch draws, the next closes what it has brought.
TEST_F(Festivals, sticksAreDrawnInQuickSuccession) {
  giveItems(stickLamp, 2);
  go(14);
  const Rect button = widget("FestivalType14", "btnGo1").getWorldRect();
  const auto touch = [&] {
    the<Screen>().touchBegan(button.x + 20, button.y + 20);
    step(0.05);
    the<Screen>().touchEnded(button.x + 20, button.y + 20);
    step(0.7);
  };
  touch();
  ASSERT_TRUE(isOpen("FestivalType14_award"));
  step(1);
  for (int touches = 0; touches < 2; ++touches) touch();
  EXPECT_EQ(number(14, FortuneSticks::Drawn), 2);
}
TEST_F(Festivals, huntsAndBossesAreCountedDaily) {
  constexpr i64 page = 11, hunts = 4, bosses = 5;
  countHunts(session(), 50);
  setModule(session(), festivalModule(page), bosses, 2);
  ASSERT_EQ(number(page, hunts), 50);
  passDays(1);
  for (const i64 key : {hunts, bosses}) EXPECT_EQ(number(page, key), 0) << key;
}
TEST_F(Festivals, redPacketOpensOnlyOnItsDay) {
  go(16);
  dropTips(*this);
  click("FestivalType16", "PackList.1.btnGet");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"1天后可领取"});
  passDays(1);
  go(16);
  click("FestivalType16", "PackList.1.btnGet");
  step(0.2);
  const auto diamondsFrom = [this](i64 packet) { return number(16, packet); };
  constexpr i64 missed = 1, todays = 2;  // in the list, these packets are the rows 0 and 1
  EXPECT_GT(diamondsFrom(todays), 0);
  EXPECT_EQ(diamondsFrom(missed), 0);
  EXPECT_EQ(text("FestivalType16", "PackList.1.my_money"), ::text("%s", diamondsFrom(todays)));
  EXPECT_TRUE(widget("FestivalType16", "PackList.0.pity_img").visible);
}
TEST_F(Festivals, missedRedPacketShowsFromMidnightOnWhoHasOpenedIt) {
  getServer().calendar.set(20261228'235959);
  getServer().sendCalendar();
  step(2);
  go(16);
  EXPECT_EQ(widget("FestivalType16", "PackList.0.desc_list").children.size(), 5u);
}
TEST_F(Festivals, redPacketForgetsFormerFestivals) {
  const auto openings = [this](i64 place) {
    go(16);
    return widget("FestivalType16", ::text("PackList.%s.desc_list", place - 1)).children.size();
  };
  const auto open = [this](i64 place) {
    go(16);
    click("FestivalType16", ::text("PackList.%s.btnGet", place - 1));
    step(0.2);
  };
  const i64 festival = festivals.get_act_type_by_index(1);
  open(1);
  passDays(1);
  open(2);
  EXPECT_EQ(openings(1), 5u);  // by four others and the player
  while (festivals.get_act_type_by_index(1) == festival) passDays(1);
  waitForFestival(festival);
  passDays(1);  // the first day's packet can no longer be opened
  open(2);
  EXPECT_EQ(openings(1), 5u) << "others have opened the packet that this player has missed";
  for (i64 n = 0; n < 5; ++n)
    EXPECT_NE(text("FestivalType16", ::text("PackList.0.desc_list.%s.name", n)), the<MainPlayData>().playerName.raw());
  // the newest opening of the second packet is the player's own
  EXPECT_EQ(text("FestivalType16", "PackList.1.desc_list.0.text"), text("FestivalType16", "PackList.1.my_money"));
}

TEST_F(Festivals, latePaymentForAPassBringsDiamonds) {
  constexpr i64 pass = 1002, yuan = 68, page = 10, unlocked = 2;
  const auto pay = [this] {
    const Belongings own(session());
    const i64 before = own.money(Diamond);
    recharge(session(), pass);
    return own.money(Diamond) - before;
  };
  EXPECT_EQ(pay(), 0);
  EXPECT_EQ(number(page, unlocked), 1) << "the paid half of the pass is unlocked";
  waitForFestival(2);  // this festival has no pass
  EXPECT_EQ(pay(), 10 * yuan);
}

TEST_F(Festivals, trialCostsAChallengeOrIsFreeAfterAPayment) {
  constexpr i64 beastsMap = 413, anyPayment = 107;
  const i64 left = trialsLeft();
  go(trialPage);
  click("FestivalType17", "btn_tiaozhan");
  step(0.2);  // until the player stands on the beast's map
  EXPECT_EQ(the<MainPlayData>().mapId, beastsMap);
  EXPECT_EQ(trialsLeft(), left - 1);
  const auto countItems = [this] {
    i64 items = 0;
    for (auto& [type, package] : Belongings(session()).packages())
      for (auto& [cell, item] : package) items += item.item_num;
    return items;
  };
  const i64 before = countItems();
  World(session()).beatFoes(deadly);
  step(timeToLoot - 1);
  EXPECT_EQ(the<MainPlayData>().mapId, beastsMap);
  step(2);
  EXPECT_GT(countItems(), before);
  EXPECT_NE(the<MainPlayData>().mapId, beastsMap);
  recharge(session(), anyPayment);
  step(0.1);
  go(trialPage);
  click("FestivalType17", "btn_tiaozhan");
  step(0.2);  // until the player stands on the beast's map
  EXPECT_EQ(the<MainPlayData>().mapId, beastsMap);
  EXPECT_EQ(trialsLeft(), left - 1) << "after a payment the trial is free";
}

TEST_F(Festivals, interruptedTrialIsReturned) {
  auto& character = getServer().character;
  const auto leftAfterRestart = [&] {
    restart();
    character = Character::read(character.write());  // the server also starts anew, from the saved account
    login(character.job, character.level);
    step(0.5);
    return number(trialPage, FestivalTrial::Left);
  };
  const i64 left = number(trialPage, FestivalTrial::Left);
  ASSERT_GT(left, 0);
  for (const bool beastHasFallen : {false, true}) {
    go(trialPage);
    click("FestivalType17", "btn_tiaozhan");
    step(0.2);
    EXPECT_EQ(number(trialPage, FestivalTrial::Left), left - 1);
    if (beastHasFallen) {
      World(session()).beatFoes(deadly);
      step(1);
    }
    EXPECT_EQ(leftAfterRestart(), beastHasFallen ? left - 1 : left);
  }
}

TEST_F(Festivals, usedUpExchangesBringTheLastPrize) {
  waitForFestival(3);
  go(5);
  EXPECT_TRUE(isOpen("FestivalType3_05"));
  dropTips(*this);
  click("FestivalType3_05", "all_btn");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"尚未全部点亮圣诞树"});
  for (i64 item : {60490001, 60490002, 60490003, 60490004}) giveItems(item, 30);
  const auto exchange = [this](int row) {
    click("FestivalType3_05", ::text("itemList.%s.btn", row));
    step(0.2);
    EXPECT_TRUE(isOpen("xunBaoAwardResult"));
    the<ViewManager>().close("xunBaoAwardResult");
  };
  for (int row : {0, 1, 2, 3})
    for (int times = 0; times < 3; ++times) exchange(row);
  exchange(4);  // this row can be used only once
  EXPECT_EQ(text("FestivalType3_05", "all_count"), "<font align='center'>已点亮：<font color=#00ff00>5/5</font></font>");
  click("FestivalType3_05", "all_btn");
  step(0.2);
  EXPECT_EQ(number(5, FestivalExchange::LastTaken), 1);
  EXPECT_EQ(text("FestivalType3_05", "all_btn"), "已领取");
}

/// Festivals promise that their tokens can be used again later. The tokens must stay even if an event of the activity hall that also used
/// them ends.
TEST_F(Festivals, tokensOutliveEventsOfTheHall) {
  constexpr i64 jigsaw = 60490013, lastDayInHall = 7;  // the event of the hall is held in the first week after a merge
  auto& calendar = getServer().calendar;
  const auto beginDayAfterMerge = [&](i64 day) {
    calendar.mergeCount = 1;
    calendar.mergeDay = day;  // passDays() doesn't change this number
    passDays(1);
  };
  for (i64 festival : {1, 3}) {  // the first one uses the jigsaw itself, the third one doesn't
    waitForFestival(festival);
    beginDayAfterMerge(lastDayInHall);
    Belongings own(session());
    own.give(jigsaw, 10);
    const i64 had = own.count(jigsaw);
    beginDayAfterMerge(lastDayInHall + 1);
    ASSERT_EQ(festivals.get_act_type_by_index(1), festival);
    EXPECT_EQ(own.count(jigsaw), had) << festival;
  }
}

/// What a player has collected for a festival's last prizes must still be there at the next festival, unless the page says that it will be
/// lost.
TEST_F(Festivals, pagesSayWhatIsLostAtTheEnd) {
  const struct {
    i64 page, key;
  } collected[] = {{.page = 4, .key = 100}, {.page = 6, .key = 2}};  // luck in the shop, and lit parts of the picture
  waitForFestival(1);
  std::map<i64, std::string> rules;
  for (auto& act : getActs(myself()))
    if (act.festival) rules[act.id] = act.getRulesText();
  for (auto [page, key] : collected) setModule(session(), festivalModule(page), key, 30);
  waitForFestival(2);
  waitForFestival(1);  // only this festival has both pages, so the player sees them again when it returns
  for (auto [page, key] : collected) EXPECT_EQ(number(page, key) == 0, rules[page].find("清零") != std::string::npos) << rules[page];
}

TEST_F(Festivals, quizShowsWhetherTheAnswerWasRight) {
  const auto beAt = [this](i64 hhmmss) {
    getServer().calendar.set(Time::yyyymmdd(getServer().calendar.now()) * 1000000 + hhmmss);
    getServer().sendCalendar();
    step(1.1);
  };
  constexpr i64 beforeTheQuiz = 185900, firstQuestion = 190101, firstAnswer = 190130, afterTheQuiz = 191501;
  beAt(beforeTheQuiz);
  go(20);
  EXPECT_EQ(text("FestivalType20", "btn_tiaozhan"), "击退魔神");
  beAt(firstQuestion);
  go(20);
  EXPECT_EQ(text("FestivalType20", "btn_tiaozhan"), "猜灯谜");
  click("FestivalType20", "btn_tiaozhan");
  step(0.5);
  ASSERT_TRUE(isOpen("FestivalType20_1"));
  const auto& quiz = the<TopicController>();
  const List& order = quiz.get_festival_question_data().ans_order;
  const i64 right = std::ranges::find(order, 1) - order.begin() + 1;  // the place of answer 1, which is the right one
  click("FestivalType20_1", ::text("lab_answer%s", right));           // a touch beside the short text also counts
  step(0.2);
  EXPECT_EQ(quiz.get_festival_ans_data().self_ans, right);
  EXPECT_TRUE(widget("FestivalType20_1", ::text("isSelect%s", right)).visible);
  EXPECT_FALSE(widget("FestivalType20_1", "img_jesuan").visible);
  beAt(firstAnswer);
  EXPECT_TRUE(widget("FestivalType20_1", "img_jesuan").visible);
  EXPECT_EQ(text("FestivalType20_1", "img_jesuan"), "答 对");
  beAt(afterTheQuiz);
  EXPECT_FALSE(isOpen("FestivalType20_1"));
}

/// The prizes for 10, 50 and 100 drives stand at 10, 26 and 42 percent of the bar.
TEST_F(Festivals, barOfTheBeastHuntGrowsFromPrizeToPrize) {
  giveItems(beastLamp, 1);
  const auto act = std::ranges::find(the<ActManagerController>().getActs(), "FestivalType18", &Act::view);
  BeastHunt hunt(*act);
  hunt.tiers.resize(3);
  hunt.tiers[0].times = 10;
  hunt.tiers[1].times = 50;
  hunt.tiers[2].times = 100;
  for (auto [drives, bar] : {std::pair(0, 0.), {10, 10.}, {30, 18.}, {50, 26.}, {100, 42.}, {200, 74.}, {900, 100.}}) {
    hunt.drives = drives;
    EXPECT_NEAR(hunt.progress(), bar, 1e-6) << drives;
  }
}
/// A row's bar begins midway between the previous row's amount and its own, and ends midway between its own and the next row's. Whatever
/// the amounts are, the row's own one stands at 63 percent of the first bar, at 50 of those in the middle, and at 38 of the last.
TEST(FestivalSpending, eachRowHasAPartOfTheBar) {
  const SpendRewards::Amounts amounts{.list = {{.id = 1, .req_diamond = 100}, {.id = 2, .req_diamond = 300}, {.id = 3, .req_diamond = 600}},
                                      .max_diamond_value = 1000};
  struct {
    i64 spent;
    std::array<double, 3> bars;
  } cases[] = {{100, {63, 0, 0}},   {150, {81.5, 0, 0}},   {250, {100, 25, 0}},
               {300, {100, 50, 0}}, {600, {100, 100, 38}}, {1000, {100, 100, 100}}};
  for (auto& [spent, bars] : cases)
    for (size_t row = 0; row < 3; ++row) EXPECT_NEAR(barOf(amounts, row, spent), bars[row], 1e-6) << spent << " in row " << row;
}

/// Players who may have come back after a long time. They see other parts of a festival than everybody else.
struct ReturningPlayers : Festivals {
  enum Part : i64 { Login = 1, FirstPayment = 39, Calls = 41, Welcome, Payments, Joining = 46 };
  enum Server : i64 { OldServer, NewServerWithCalls, NewServer };  // with calls: the player can call friends back
  struct State {
    i64 server = OldServer;  // the one to which the player has come back
    i64 confirmed = 0;       // 1: the server has confirmed that the player came back
    bool isAuth = false;     // whether the platform has confirmed that
    i64 openDay = 8;
  };
  void be(const State& now) {
    getServer().calendar.openDay = now.openDay;
    getServer().sendCalendar();
    setModule(session(), festivalModule(Calls), ReturningPlayer::CallState, now.server);
    setModule(session(), festivalModule(Calls), ReturningPlayer::Confirmed, now.confirmed);
    festivals.setOldPlayerInfo({.isOldPlayer = true, .isAuth = now.isAuth});
    step(0.1);
  }
};
/// Everybody else sees the part `Joining` once the server is more than a week old.
TEST_F(ReturningPlayers, seeOtherParts) {
  struct {
    State player;
    List sees;
  } cases[] = {
      {{.openDay = 7}, {Login}},
      {{}, {Login, Joining}},
      {{.confirmed = 1}, {Login, FirstPayment, Welcome, Payments}},
      {{.isAuth = true}, {Login, FirstPayment, Welcome, Payments}},
      {{.server = NewServerWithCalls, .confirmed = 1}, {Login, FirstPayment, Calls, Welcome}},
      {{.server = NewServer, .confirmed = 1}, {Login, FirstPayment, Welcome}},
  };
  for (auto& c : cases) {
    be(c.player);
    List seen;
    for (i64 part : {Login, FirstPayment, Calls, Welcome, Payments, Joining})
      if (ReturningPlayer(myself()).sees(part)) seen.push_back(part);
    EXPECT_EQ(seen, c.sees);
    EXPECT_EQ(festivals.is_module_open(Calls), c.player.server == NewServerWithCalls) << "no festival's table lists this part";
  }
}
TEST_F(ReturningPlayers, getThePrizeForTheFirstPaymentOnce) {
  constexpr i64 prizeTaken = 2;
  be({.server = NewServer, .confirmed = 1});
  EXPECT_TRUE(ReturningPlayer(myself()).sees(FirstPayment));
  setModule(session(), festivalModule(FirstPayment), prizeTaken, 1);
  step(0.1);
  EXPECT_FALSE(ReturningPlayer(myself()).sees(FirstPayment));
}
TEST_F(ReturningPlayers, cannotCallFriendsFromACrossServer) {
  be({.server = NewServer, .confirmed = 1});
  the<GameData>().setKuaFuServerID(7);
  setModule(session(), festivalModule(Calls), ReturningPlayer::CallState, NewServerWithCalls);
  step(0.1);
  EXPECT_FALSE(festivals.is_module_open(Calls));
}
TEST_F(Festivals, deviceRemembersConfirmedPlayers) {
  the<GameData>().account = "acc";
  const auto marks = [] {
    const auto& device = the<UserDefaults>();
    return std::pair(device.getInteger("op_isplayeracc1"), device.getInteger("op_isauthacc1"));
  };
  constexpr i64 confirmed = 1, anythingElse = 2;
  setModule(session(), festivalModule(ReturningPlayer::callingFriends), ReturningPlayer::Confirmed, anythingElse);
  step(0.1);
  EXPECT_EQ(marks(), std::pair(i64(0), i64(0)));
  setModule(session(), festivalModule(ReturningPlayer::callingFriends), ReturningPlayer::Confirmed, confirmed);
  step(0.1);
  EXPECT_EQ(marks(), std::pair(i64(2), i64(2)));  // the device saves 2 for a confirmed player
}

/// A player at the login whom the platform reports as coming back after a long time.
struct ComingBack : testing::Test, OnlineClient {
  static constexpr i64 oldServer = 100001, newServer = 100002;
  ComingBack() {
    start();
    web.setServers({{.id = oldServer, .port = port.getPort(), .recommended = false}, {.id = newServer, .port = port.getPort()}});
    web.setRoles([](auto&) {
      return std::vector<WebBackend::Role>{{.server = oldServer, .player_name = "one"}, {.server = oldServer, .player_name = "two"}};
    });
    EXPECT_TRUE(until([this] { return inGame() && the<ViewManager>().isOpened("LoginView"); }));
    the<SdkInfo>().userId = "acc";
    the<WebUtil>().requestLogin();
    EXPECT_TRUE(until([] { return the<GameData>().serverList.size() == 2; }));
  }
  size_t servers() const { return the<GameData>().serverList.size(); }
  GameServer game;
  GamePort port{game};
};
/// The platform says whether somebody has played before (isOldPlayer), and whether it has confirmed that they are back (isAuth).
constexpr OldPlayerInfo unconfirmed{.isOldPlayer = true, .isAuth = false}, confirmed{.isOldPlayer = true, .isAuth = true};
TEST_F(ComingBack, unconfirmedPlayerIsLedToANewServer) {
  the<FestivalController>().setOldPlayerInfo(unconfirmed);
  ASSERT_TRUE(until([&] { return servers() == 1; }));
  EXPECT_TRUE(the<GameData>().serverList.contains(newServer));
  EXPECT_FALSE(the<Connection>().isConnected()) << "the player chooses when to enter";
}
/// An unconfirmed player is led to a new server. But the platform may report the same player twice, and differently: once a confirmed
/// player enters the game, the other report must change nothing.
TEST_F(ComingBack, confirmedPlayerEntersTheGame) {
  the<FestivalController>().setOldPlayerInfo(confirmed);
  ASSERT_TRUE(until([] { return the<Connection>().isConnected(); }));
  the<FestivalController>().setOldPlayerInfo(unconfirmed);
  frames(30);
  EXPECT_EQ(servers(), 2u) << "both servers should still be listed";
  const auto isInGame = [this] {
    port.update(0);  // lets the server answer
    return the<GameData>().isInScene;
  };
  EXPECT_TRUE(until(isInGame));
}
/// This player has two characters, both on the first of two servers.
TEST_F(ComingBack, ownServersAreListedOnce) {
  Widget& view = the<ViewManager>().getOpenedUI("LoginView")->root();
  the<Screen>().click(view.child("btnServer"));
  frames(2);
  EXPECT_EQ(view.child("servers").children.size(), 2u);
  the<FestivalController>().gotoOldServer();  // lists only servers on which the player has characters
  frames(2);
  EXPECT_EQ(view.child("servers").children.size(), 1u);
}
