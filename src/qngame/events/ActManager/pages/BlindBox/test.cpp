#include "qngame/events/ActManager/pages/BlindBox/BlindBox.h"
#include "qngame/events/ActManager/testHall.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/trade/PaiMai/PaiMaiController.h"
#include "veteran.h"

TEST_F(Hall, onlyASuccessfulRenewalOfABlindBoxIsAnnounced) {
  beDay(15);
  go(16);
  Belongings(session()).give(YuanBao, 1000);
  step(0.1);
  dropTips(*this);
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

/// If the answer to a press is lost, the page must still show what is in the box now. Otherwise the player would pay for old contents.
TEST_F(Hall, blindBoxIsRightAfterALostAnswer) {
  beDay(15);  // the first day of the page
  go(16);
  Belongings(session()).give(YuanBao, 1000);
  step(0.1);
  for (auto* button : {"btnOpen", "btnRenew", "btnRenew"}) {
    click("ActSubType_4", button);
    step(0.05);  // the server has carried out the request, but its answer is lost
    line().cut();
    step(7);  // until the client has connected again
    EXPECT_EQ(BlindBox(*hall.findAct(badgeOf(16))).box, session().character.part<s2c::cz_blind_box_info>()) << button;
    EXPECT_TRUE(widget("ActSubType_4", "btnBuy").visible) << button;
  }
}

TEST_F(Hall, blindBoxCountsOnlyNewItems) {
  beDay(15);
  const auto box = [this] { return BlindBox(*hall.findAct(badgeOf(16))); };
  const i64 asked = box().today->item();
  Belongings(session()).give(asked, 20);
  step(0.1);
  EXPECT_EQ(box().gainedItems, 20);

  // Items returned by the auction aren't new.
  const auto stack = the<BagController>().getItemDataByTypeId(asked).front();
  the<PaiMaiController>().put(stack, AskingPrice(getItemPrice(asked, PRICE_COINS), stack.item_num));
  step(0.1);
  the<PaiMaiController>().cancel(the<PaiMaiController>().getMySaleItems().at(0).item.item_id);
  step(0.1);
  EXPECT_EQ(box().gainedItems, 20);

  const auto drawFive = [&] {
    constexpr i64 everything = 0;
    Belongings(session()).store(PACKAGE_TYPE_TREASURE, asked, 5);
    send<c2s::treasure_storage_get>(everything);
    step(0.1);
  };
  emptyBag(session());
  drawFive();  // these take an empty cell of the bag
  EXPECT_EQ(box().gainedItems, 25);
  drawFive();  // these join the first five in their cell
  EXPECT_EQ(box().gainedItems, 30);
}
