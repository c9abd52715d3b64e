#include "qngame/events/ActManager/testHall.h"
#include "qngame/events/Fuli/messages.h"
#include "qngame/shared/item/BagController.h"

TEST_F(Hall, luckyBagsAreKeptWhileTheirPageIsClosed) {
  constexpr i64 bag = 60400001;
  beDay(2);  // the page opens only later
  Belongings(session()).give(bag, 1);
  step(0.1);
  the<BagController>().useItem(the<BagController>().getItemDataByTypeId(bag).front());
  step(0.1);
  EXPECT_EQ(owned(bag), 1);
}

TEST_F(Hall, leftoverBagsTurnIntoYuanbaoAtTheEnd) {
  constexpr i64 bag = 60400001, bags = 3, yuanbaoForEach = 50;
  beDay(21);
  Belongings(session()).give(bag, bags);
  send<c2s::take_login_gift>(FreeGift);  // otherwise the yuanbao in it would also come at midnight
  step(0.1);
  const i64 before = Belongings(session()).money(YuanBao);
  getServer().calendar.ahead += Time::day;  // midnight passes
  beDay(22);
  EXPECT_EQ(owned(bag), 0);
  EXPECT_EQ(Belongings(session()).money(YuanBao) - before, bags * yuanbaoForEach);
}

TEST_F(Hall, bestLuckyBagShinesWhileItCanBeOpened) {
  constexpr i64 page = 19, best = 60400003, bagsADay = 10;
  beDay(16);  // the page is open
  Belongings(session()).give(best, bagsADay + 1);
  go(page);
  const auto isLit = [&] { return widget("ActSubType_19", "bagList.0").child("icon").flashing; };
  for (i64 n = 0; n < bagsADay; ++n) {
    EXPECT_TRUE(isLit()) << n;
    click("ActSubType_19", "bagList.0");
    step(0.5);
    the<ViewManager>().close("ActSubType_20_bestTip");
  }
  EXPECT_EQ(owned(best), 1);
  EXPECT_FALSE(isLit());
}

/// When the page comes back after a merge, the server must judge bags by the new page: the old one is closed.
TEST_F(Hall, luckyBagsCanBeOpenedWhenTheirPageComesBack) {
  constexpr i64 page = 126, best = 60400003;
  addPage("999\t126\tActSubType_19\t幸运福袋\t900000244\t2\t1\t112\t20");
  beDay(16);           // the page of the server's first weeks is open
  beDay(1, oneMerge);  // the first day after a merge: the added page is open
  Belongings(session()).give(best, 1);
  go(page);
  click("ActSubType_19", "bagList.0");
  step(0.5);
  EXPECT_EQ(owned(best), 0);
}
