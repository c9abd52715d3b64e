#include "core/account/connection.h"
#include "core/ask/corequestions.h"
#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "core/sdk/sdkinfo.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/dungeon.h"
#include "localserver/gameport.h"
#include "localserver/modules.h"
#include "localserver/recharge.h"
#include "localserver/world.h"
#include "localserver/worldstate.h"
#include "onlineclient.h"
#include "platform/os/files.h"
#include "platform/os/userdefaults.h"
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
    otherHunt = {};
    login(Warrior, 300);
  }
  FestivalController& festivals = the<FestivalController>();
  void go(i64 page) {
    TransportUtil::split_event_by_str(::text("@use,3,145,%s", page));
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
  i64 number(i64 page, i64 key) { return moduleValue(session(), festivalModule(page), key); }
  i64 trialsLeft() { return number(17, FestivalTrial::Left) + number(17, FestivalTrial::MembersLeft); }
};
struct OtherFestivals : Playing {
  static void addTable(i64 festival, const std::string& table) {
    const auto folder = the<Files>().getWritablePath() / "other";
    std::filesystem::create_directories(folder / "config");
    Files::write(folder / ::text("config/Festival%s.table", festival), table);
    the<Files>().addSearchPath(folder);
  }
};
constexpr i64 wishLamp = 60490002, stickLamp = 60490003, beastLamp = 60490004;
}  // namespace

/// The table may list its pages in any order. If only the first page counted, the festival would last a week.
TEST_F(OtherFestivals, lastAsLongAsTheirLoginGifts) {
  std::string table = the<Files>().read("config/Festival1.table").value();
  const auto page = [&table](i64 type) { return table.find(::text("      {\n        type = %s,", type)); };
  const std::string recharge = table.substr(page(2), page(3) - page(2));
  table.erase(page(2), recharge.size());
  table.insert(page(1), recharge);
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
  EXPECT_THROW(getFestivalTable(7), Error);
}

TEST_F(Festivals, linkedPageHasItsTabInSight) {
  go(1);
  const auto offset = [this] { return float(widget("FestivalBaseView_1", "s_left_list_view").scrolling->offset); };
  EXPECT_EQ(offset(), 0);
  go(18);
  EXPECT_GT(offset(), 0);
}

TEST_F(Festivals, monstersLeaveAllNeededItems) {
  for (i64 festival = 1; getFestivalTable(festival); ++festival) {
    waitForFestival(festival);
    std::set<i64> left, taken;
    for (auto& act : getActs(myself())) {
      if (!act.festival) continue;
      for (auto& item : act["drops"].list()) left.insert(item.number());
      for (auto& deal : ActRules::of(act.view)->deals(act))
        for (auto& cost : deal.cost)
          if (!isMoney(cost.itemtype)) taken.insert(cost.itemtype);
      if (const Value& stick = act["req_item_type"]) taken.insert(stick.number());
    }
    for (i64 item : taken) EXPECT_TRUE(left.contains(item)) << getItemName(item) << " at festival " << festival;
  }
}
TEST_F(Festivals, huntingGoalsLeadToTheHuntForYuanbao) {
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
  // of these three festivals, only the fourth has bosses
  for (auto [festival, stand] : {std::pair{3, 0}, {4, 2}, {5, 0}}) {
    waitForFestival(festival);
    EXPECT_EQ(bosses(), stand) << "at festival " << festival;
  }
}
constexpr i64 firstBoss = 1030007, secondBoss = 1030008;  // of the first festival's page 7
TEST_F(Festivals, pageLeadsToALivingBoss) {
  constexpr i64 columnOfTheOther = 84;
  for (auto* kill : OnKill::inOrder()) kill->tell(session(), firstBoss);
  step(0.2);
  go(7);
  click("FestivalType07", "btn_tiaozhan");
  step(20);  // until the player has walked to the boss
  EXPECT_NEAR(World(session()).getCell().x, columnOfTheOther, 12);
}
TEST_F(Festivals, pageMayLeadToItsBossesInTurn) {
  go(7);
  const auto acts = getActs(myself());
  auto entries = std::ranges::find(acts, "FestivalType07", &Act::view)->conf->entries();
  entries.named["need_find_by_index"] = true;
  otherHunt = Value(entries);
  the<FactsController>().change();
  go(7);
  click("FestivalType07", "btn_tiaozhan");
  step(0.2);  // until the player has arrived
  EXPECT_FALSE(isOpen("FestivalBaseView_1"));
  EXPECT_EQ(festivals.getModule7FindIndex(), 2);
  for (i64 next : {3, 1, 2}) {  // after the last boss, the first is visited twice
    go(7);
    click("FestivalType07", "btn_tiaozhan");
    step(0.2);
    EXPECT_EQ(festivals.getModule7FindIndex(), next);
  }
  World(session()).enterMap(mainTown);
  const auto prizes = [this] {
    i64 all = 0;
    for (i64 shown : {60490001, 60490002, 60490003, 60490004, 60036801}) all += Belongings(session()).count(shown);
    return all;
  };
  const i64 before = prizes();
  for (auto* kill : OnKill::inOrder())
    for (i64 boss : {firstBoss, secondBoss}) kill->tell(session(), boss);
  step(0.2);
  EXPECT_GT(prizes(), before);
  EXPECT_NE(the<BossSystemController>().getBossRefreshTime(firstBoss), BOSS_ALIVE);
  go(7);
  tipsSeen(*this);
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
TEST_F(Festivals, deathOnTheCrossServerLeadsHome) {
  World(session()).enterField();
  step(1);
  const i64 home = the<MainPlayData>().mapId;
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
  EXPECT_EQ(the<MainPlayData>().mapId, home) << "where the player hunted before the journey";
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
  goToTown();  // no monster can leave further lamps here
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
  tipsSeen(*this);
  click("FestivalType16", "PackList.1.btnGet");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"1天后可领取"});
  passDays(1);
  go(16);
  click("FestivalType16", "PackList.1.btnGet");
  step(0.2);
  const auto diamondsFrom = [this](i64 packet) { return number(16, packet); };
  EXPECT_GT(diamondsFrom(2), 0);
  EXPECT_EQ(diamondsFrom(1), 0);
  EXPECT_EQ(text("FestivalType16", "PackList.1.my_money"), ::text("%s", diamondsFrom(2)));
  EXPECT_TRUE(widget("FestivalType16", "PackList.0.pity_img").visible);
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
  EXPECT_EQ(openings(1), 5u);
  while (festivals.get_act_type_by_index(1) == festival) passDays(1);
  waitForFestival(festival);
  passDays(1);
  open(2);
  EXPECT_EQ(openings(1), 5u) << "others have opened the packet that this player has missed";
  for (i64 n = 0; n < 5; ++n)
    EXPECT_NE(text("FestivalType16", ::text("PackList.0.desc_list.%s.name", n)), the<MainPlayData>().playerName.raw());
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
  go(17);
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
  go(17);
  click("FestivalType17", "btn_tiaozhan");
  step(0.2);  // until the player stands on the beast's map
  EXPECT_EQ(the<MainPlayData>().mapId, beastsMap);
  EXPECT_EQ(trialsLeft(), left - 1) << "after a payment the trial is free";
}

TEST_F(Festivals, interruptedTrialIsReturned) {
  auto& character = getServer().character;
  const auto startAgain = [&] {
    restart();
    character = Character::read(character.write());  // the server also starts anew, from the saved account
    login(character.job, character.level);
    step(0.5);
    return number(17, FestivalTrial::Left);
  };
  const i64 left = number(17, FestivalTrial::Left);
  ASSERT_GT(left, 0);
  for (const bool beastHasFallen : {false, true}) {
    go(17);
    click("FestivalType17", "btn_tiaozhan");
    step(0.2);
    EXPECT_EQ(number(17, FestivalTrial::Left), left - 1);
    if (beastHasFallen) {
      World(session()).beatFoes(deadly);
      step(1);
    }
    EXPECT_EQ(startAgain(), beastHasFallen ? left - 1 : left);
  }
}

TEST_F(Festivals, usedUpExchangesBringTheLastPrize) {
  waitForFestival(3);
  go(5);
  EXPECT_TRUE(isOpen("FestivalType3_05"));
  tipsSeen(*this);
  click("FestivalType3_05", "all_btn");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"尚未全部点亮圣诞树"});
  for (i64 item : {60490001, 60490002, 60490003, 60490004}) giveItems(item, 30);
  for (int row = 0; row < 5; ++row)
    for (int times = row == 4 ? 1 : 3; times; --times) {  // the last row can be used only once
      click("FestivalType3_05", ::text("itemList.%s.btn", row));
      step(0.2);
      EXPECT_TRUE(isOpen("xunBaoAwardResult"));
      the<ViewManager>().close("xunBaoAwardResult");
    }
  EXPECT_EQ(text("FestivalType3_05", "all_count"), "<font align='center'>已点亮：<font color=#00ff00>5/5</font></font>");
  click("FestivalType3_05", "all_btn");
  step(0.2);
  EXPECT_EQ(number(5, FestivalExchange::LastTaken), 1);
  EXPECT_EQ(text("FestivalType3_05", "all_btn"), "已领取");
}

/// Festivals promise that their tokens can be used again later. The tokens must stay even if an event of the activity hall that also used
/// them ends.
TEST_F(Festivals, tokensOutliveEventsOfTheHall) {
  constexpr i64 jigsaw = 60490013;
  auto& calendar = getServer().calendar;
  const auto goToMergeDay = [&](i64 day) {
    calendar.mergeCount = 1;
    calendar.mergeDay = day;
    passDays(1);
  };
  for (i64 festival : {1, 3}) {
    waitForFestival(festival);
    goToMergeDay(7);
    Belongings own(session());
    own.give(jigsaw, 10);
    const i64 had = own.count(jigsaw);
    goToMergeDay(8);  // the event of the hall is over
    ASSERT_EQ(festivals.get_act_type_by_index(1), festival);
    EXPECT_EQ(own.count(jigsaw), had) << festival;
  }
}

/// What a player has collected for a festival's last prizes must still be there at the next festival, unless the page says that it will be
/// lost.
TEST_F(Festivals, pagesSayWhatIsLostAtTheEnd) {
  constexpr i64 shop = 4, luck = 100, picture = 6, lit = 2;
  waitForFestival(1);
  std::map<i64, std::string> rules;
  for (auto& act : getActs(myself()))
    if (act.festival) rules[act.id] = act.getRulesText();
  for (auto [page, key] : {std::pair(shop, luck), {picture, lit}}) setModule(session(), festivalModule(page), key, 30);
  waitForFestival(2);
  waitForFestival(1);
  for (auto [page, key] : {std::pair(shop, luck), {picture, lit}})
    EXPECT_EQ(number(page, key) == 0, rules[page].find("清零") != std::string::npos) << rules[page];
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

TEST_F(Festivals, barsGrowFromPrizeToPrize) {
  giveItems(beastLamp, 1);
  const auto act = std::ranges::find(the<ActManagerController>().getActs(), "FestivalType18", &Act::view);
  BeastHunt hunt(*act);
  hunt.tiers.resize(3);
  for (size_t i = 0; i < 3; ++i) hunt.tiers[i].times = std::array{10, 50, 100}[i];
  for (auto [drives, bar] : {std::pair(0, 0.), {10, 10.}, {30, 18.}, {50, 26.}, {100, 42.}, {200, 74.}, {900, 100.}}) {
    hunt.drives = drives;
    EXPECT_NEAR(hunt.progress(), bar, 1e-6) << drives;
  }
  const SpendRewards::Amounts amounts{{{1, 100, {}, {}}, {2, 300, {}, {}}, {3, 600, {}, {}}}, 1000};
  struct {
    i64 spent;
    std::array<double, 3> bars;
  } cases[] = {{150, {81.5, 0, 0}}, {250, {100, 25, 0}},   {100, {63, 0, 0}},
               {300, {100, 50, 0}}, {600, {100, 100, 38}}, {1000, {100, 100, 100}}};
  for (auto& [spent, bars] : cases)
    for (size_t row = 0; row < 3; ++row) EXPECT_NEAR(barOf(amounts, row, spent), bars[row], 1e-6) << spent << " in row " << row;
}

TEST_F(Festivals, returningPlayersSeeOtherParts) {
  enum Parts : i64 { Login = 1, FirstPayment = 39, Calls = 41, Welcome, Payments, Joining = 46 };
  struct {
    i64 callState = 0, confirmed = 0;
    bool isAuth = false;
    i64 openDay = 8;
    List sees;
  } cases[] = {
      {.openDay = 7, .sees = {Login}},
      {.sees = {Login, Joining}},
      {.confirmed = 1, .sees = {Login, FirstPayment, Welcome, Payments}},
      {.isAuth = true, .sees = {Login, FirstPayment, Welcome, Payments}},
      {.callState = 1, .confirmed = 1, .sees = {Login, FirstPayment, Calls, Welcome}},
      {.callState = 2, .confirmed = 1, .sees = {Login, FirstPayment, Welcome}},
  };
  for (auto& c : cases) {
    getServer().calendar.openDay = c.openDay;
    getServer().sendCalendar();
    setModule(session(), festivalModule(Calls), ReturningPlayer::CallState, c.callState);
    setModule(session(), festivalModule(Calls), ReturningPlayer::Confirmed, c.confirmed);
    festivals.setOldPlayerInfo({.isOldPlayer = true, .isAuth = c.isAuth});
    step(0.1);
    List seen;
    for (i64 part : {Login, FirstPayment, Calls, Welcome, Payments, Joining})
      if (ReturningPlayer(myself()).sees(part)) seen.push_back(part);
    EXPECT_EQ(seen, c.sees);
    EXPECT_EQ(festivals.is_module_open(Calls), c.callState == 1) << "no festival's table lists this part";
  }
  constexpr i64 prizeTaken = 2;
  setModule(session(), festivalModule(FirstPayment), prizeTaken, 1);
  step(0.1);
  EXPECT_FALSE(ReturningPlayer(myself()).sees(FirstPayment)) << "this prize is given only once";
  the<GameData>().setKuaFuServerID(7);
  setModule(session(), festivalModule(Calls), ReturningPlayer::CallState, 1);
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
  ComingBack() {
    start();
    web.setServers({{.id = 100001, .port = port.getPort(), .recommended = false}, {.id = 100002, .port = port.getPort()}});
    web.setRoles([](auto&) {
      return std::vector<WebBackend::Role>{{.server = 100001, .player_name = "one"}, {.server = 100001, .player_name = "two"}};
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
TEST_F(ComingBack, unconfirmedPlayerIsLedToANewServer) {
  the<FestivalController>().setOldPlayerInfo({.isOldPlayer = true});
  ASSERT_TRUE(until([&] { return servers() == 1; }));
  EXPECT_TRUE(the<GameData>().serverList.contains(100002));
  EXPECT_FALSE(the<Connection>().isConnected()) << "the player chooses when to enter";
}
TEST_F(ComingBack, confirmedPlayerEntersTheGame) {
  the<FestivalController>().setOldPlayerInfo({.isOldPlayer = true, .isAuth = true});
  ASSERT_TRUE(until([] { return the<Connection>().isConnected(); }));
  the<FestivalController>().setOldPlayerInfo({.isOldPlayer = true});
  frames(30);
  EXPECT_EQ(servers(), 2u) << "a player who is already entering isn't led elsewhere";
  EXPECT_TRUE(until([this] {
    port.update(0);
    return the<GameData>().isInScene;
  }));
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
