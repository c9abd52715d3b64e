#include "platform/widget/screen.h"
#include "qngame/dungeons/Treasure/Treasure.h"
#include "qngame/events/ActManager/pages/TreasureDraw/TreasureDraw.h"
#include "qngame/events/ActManager/testHall.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/item/BagController.h"

static constexpr i64 treasureDraw = 66;         // the page's id
static constexpr auto drawnPrizes = "img_MB2";  // covers the page after a draw; a press puts the prizes away
static void drawAndPutThePrizesAway(Hall& test, const char* button) {
  test.click("ActSubTypeRXQB", button);
  test.step(2);
  the<ViewManager>().close("RXQBAwardTip");
  test.step(1);
  test.widget("ActSubTypeRXQB", drawnPrizes).clicked();
}

TEST_F(Hall, treasureDrawHasOnePageButNoneOnTheFirstDayOfANewServer) {
  const auto countPages = [this](i64 day, i64 merges) {
    beDay(day, merges);
    return std::ranges::count_if(hall.getActs(), [](auto& act) { return act.open && act.view == "ActSubTypeRXQB"; });
  };
  constexpr i64 unmerged = 0;
  EXPECT_EQ(countPages(1, unmerged), 0);
  for (const i64 day : {2, 3, 30}) EXPECT_EQ(countPages(day, unmerged), 1) << day;
  EXPECT_EQ(countPages(1, 1), 1) << "on the day of a merge, the server isn't new";
  EXPECT_EQ(countPages(3, 2), 1);
}

TEST_F(Hall, drawStopsAtARarePrizeForWomenToo) {
  constexpr i64 armour = 30021011, plain = 60036801;
  beDay(2);
  the<MainPlayData>().sex = Female;
  ASSERT_NE(getMainPlayerEquip(armour), armour);  // a woman gets another item than the table names
  go(treasureDraw);
  for (const i64 prize : {armour, plain}) {
    server(s2c::rxqb_result{{prize}, {1}});
    step(1);
    const bool stops = the<ViewManager>().isOpened("RXQBAwardTip");
    EXPECT_EQ(stops, prize == armour);
    the<ViewManager>().close("RXQBAwardTip");
    dispatch(Event::KeyReleased{escapeKey});  // puts the prizes away before the next draw
    EXPECT_FALSE(widget("ActSubTypeRXQB", drawnPrizes).visible) << "Escape must close the prizes, and leave the page open";
  }
}

TEST_F(Hall, drawWithoutPrizesCanBePutAway) {
  beDay(2);
  go(treasureDraw);
  server(s2c::rxqb_result{});
  step(1);
  ASSERT_TRUE(widget("ActSubTypeRXQB", drawnPrizes).visible);
  dispatch(Event::KeyReleased{escapeKey});
  EXPECT_FALSE(widget("ActSubTypeRXQB", drawnPrizes).visible);
}
TEST_F(Hall, prizesGoIntoTheStorageOrTheBag) {
  beDay(2);
  Belongings(session()).give(YuanBao, 10000);
  go(treasureDraw);
  const auto countStored = [] { return myself().package(PACKAGE_TYPE_TREASURE).size(); };
  const size_t before = countStored();
  const i64 gold = owned(YuanBao);
  const auto page = *std::ranges::find(hall.getActs(), "ActSubTypeRXQB", &Act::view);
  const auto& prices = literal<List>(page["x_req_gold_cfg"]);  // each draw costs more than the last
  drawAndPutThePrizesAway(*this, "btnGo_1");
  EXPECT_EQ(countStored(), before + 1);
  EXPECT_EQ(owned(YuanBao), gold - prices[0]);
  click("ActSubTypeRXQB", "btn_auto");  // from now on, prizes go into the bag
  drawAndPutThePrizesAway(*this, "btnGo_1");
  EXPECT_EQ(countStored(), before + 1);
}

/// How much yuanbao a player gets by using the item. For a box with several possible prizes, this is the average.
static double yuanbaoIn(i64 itemType) {
  if (itemType == 60012004) return 10000;
  if (itemType == 60012005) return 100000;
  const auto box = table<BoxItemData>().find(itemType);
  if (!box) return 0;
  double sum = 0;
  for (size_t i = 0; i < box->prize_types.size(); ++i) sum += yuanbaoIn(box->prize_types[i]) * double(box->prize_nums[i]);
  return sum / double(box->prize_types.size());
}
/// If draws brought more yuanbao than they cost, players would get richer with each draw, and nothing else would be worth their time.
TEST_F(Hall, drawsForYuanbaoCostMoreYuanbaoThanTheyBring) {
  for (const i64 merges : {0, 1}) {
    beDay(2, merges);
    const TreasureDraw draw(*std::ranges::find(hall.getActs(), "ActSubTypeRXQB", &Act::view));
    auto prizes = *draw.prizes;
    std::erase_if(prizes, [](auto& prize) { return prize.sure.value_or(false); });  // grand prizes are rare, and bring no yuanbao
    double sum = 0;
    for (auto& prize : prizes) sum += yuanbaoIn(prize.itemtype) * double(prize.num);
    ASSERT_GT(sum, 0);
    EXPECT_GT(double(draw.conf->x_req_gold_cfg.front()), sum / double(prizes.size())) << merges;
  }
}

TEST_F(Hall, tokenInTheBagLeadsToItsDraw) {
  constexpr i64 token = 60021039;
  for (i64 merges : {0, 1}) {
    beDay(16, merges);
    Belongings(session()).give(token);
    step(0.1);
    the<BagController>().useItem(the<BagController>().getItemDataByTypeId(token).front(), 1);
    step(0.1);
    EXPECT_TRUE(the<ViewManager>().isOpened("ActSubTypeRXQB")) << merges;
    the<ViewManager>().closeAllTopUI();
  }
}

TEST_F(Hall, drawForATokenKeepsTheReducedPriceInDiamonds) {
  constexpr i64 token = 60021039;
  beDay(16);
  Belongings(session()).give(token);
  go(treasureDraw);
  const auto spentOnDraw = [this] {
    const i64 before = owned(Diamond);
    drawAndPutThePrizesAway(*this, "btnGo_2");
    return before - owned(Diamond);
  };
  const auto page = *std::ranges::find(hall.getActs(), "ActSubTypeRXQB", &Act::view);
  const auto& prices = literal<List>(page["x_req_diamond_cfg"]);  // each draw costs more than the last
  EXPECT_EQ(spentOnDraw(), 0);                                    // paid for by the token
  EXPECT_EQ(spentOnDraw(), prices[0]);
  EXPECT_EQ(spentOnDraw(), prices[1]);
}

TEST_F(Hall, treasureDrawNamesItsChancesAfterAnyMerge) {
  for (const auto& [merges, page] : {std::pair(0, 66), {1, 68}, {12, 68}}) {
    beDay(2, merges);
    go(page);
    click("ActSubTypeRXQB", "btn_help");
    EXPECT_NE(text("TextTipsView", "area.lab").find("每次2%"), std::string::npos) << merges;
    the<ViewManager>().close("TextTipsView");
  }
}
