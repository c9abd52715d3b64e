#include "platform/widget/screen.h"
#include "qngame/events/ActManager/testHall.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/item/BagController.h"

TEST_F(Hall, treasureDrawHasOnePageFromTheSecondDayOn) {
  for (const auto& [day, merges, pages] : {std::array<i64, 3>{1, 0, 0}, {2, 0, 1}, {3, 0, 1}, {30, 0, 1}, {1, 1, 1}, {3, 2, 1}}) {
    beDay(day, merges);
    EXPECT_EQ(std::ranges::count_if(hall.getActs(), [](auto& act) { return act.open && act.view == "ActSubTypeRXQB"; }), pages) << day;
  }
}

TEST_F(Hall, drawStopsAtARarePrizeForWomenToo) {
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
    EXPECT_FALSE(widget("ActSubTypeRXQB", "img_MB2").visible) << "Escape closes the prizes, not their page";
    return stops;
  };
  EXPECT_TRUE(stopsAt(armour));
  EXPECT_FALSE(stopsAt(plain));
}

TEST_F(Hall, prizesGoIntoTheStorageOrTheBag) {
  beDay(2);
  Belongings(session()).give(YuanBao, 10000);
  go(66);
  const auto storedAfterDraw = [this] {
    click("ActSubTypeRXQB", "btnGo_1");
    step(2);
    the<ViewManager>().close("RXQBAwardTip");
    step(1);
    widget("ActSubTypeRXQB", "img_MB2").clicked();  // puts the prizes away
    return myself().package(PACKAGE_TYPE_TREASURE).size();
  };
  const size_t before = myself().package(PACKAGE_TYPE_TREASURE).size();
  const i64 gold = owned({YuanBao, 1});
  const auto page = *std::ranges::find(hall.getActs(), "ActSubTypeRXQB", &Act::view);
  const auto& prices = literal<List>(page["x_req_gold_cfg"]);  // each draw costs more than the last
  EXPECT_EQ(storedAfterDraw(), before + 1);
  EXPECT_EQ(owned({YuanBao, 1}), gold - prices[0]);
  click("ActSubTypeRXQB", "btn_auto");  // from now on, prizes go into the bag
  EXPECT_EQ(storedAfterDraw(), before + 1);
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
  go(66);
  const auto draw = [this] {
    const i64 before = owned({Diamond, 1});
    click("ActSubTypeRXQB", "btnGo_2");
    step(2);
    the<ViewManager>().close("RXQBAwardTip");
    step(1);
    widget("ActSubTypeRXQB", "img_MB2").clicked();  // puts the prizes away
    return before - owned({Diamond, 1});
  };
  const auto& prices = literal<List>((*std::ranges::find(hall.getActs(), "ActSubTypeRXQB", &Act::view))["x_req_diamond_cfg"]);
  EXPECT_EQ(draw(), 0);
  EXPECT_EQ(draw(), prices[0]);
  EXPECT_EQ(draw(), prices[1]);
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
