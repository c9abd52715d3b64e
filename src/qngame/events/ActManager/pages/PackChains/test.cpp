#include "qngame/events/ActManager/testHall.h"
#include "qngame/growth/ChangeJob/ClassChange.h"

TEST_F(Hall, packForSponsorsNamesItsPrice) {
  beDay(7);
  for (i64 tier : {1, 2, 3, 4, 5}) setModule(session(), MODULE_TYPE_SCZL, tier, 0);  // the player is no sponsor
  Belongings(session()).give(Diamond, 100000);
  constexpr i64 packChains = 8;  // the page's number in the activity hall
  go(packChains);
  click("ActTypeMRJH", "dayList.6");
  EXPECT_NE(text("ActTypeMRJH", "list.6.reqVip").find("赞助28元专享"), std::string::npos)
      << "the player should know this before buying the packs that lead to it";
  for (const char* pack : {"list.4.btn_lq", "list.5.btn_lq"}) {
    click("ActTypeMRJH", pack);
    step(0.2);
  }
  click("ActTypeMRJH", "list.6.btn_lq");
  EXPECT_EQ(text("QuestionView", "btnFirst"), "前往赞助");
  click("QuestionView", "btnFirst");
  EXPECT_TRUE(the<ViewManager>().isOpened("ShaChengZhaoLingView"));
}

namespace {
/// On this day, the second pack of the page holds pills for the hero's class change, which has reached its last stage.
struct UselessPack : Hall {
  UselessPack() {
    beDay(15);
    const auto& change = ClassChange::kinds[OfHero];
    setModule(session(), change.module, TURNPOST_STAGE, ClassChange({myself(), OfHero}, change).top);
    Belongings(session()).give(Diamond, 1000);
    constexpr i64 rush = 21;  // the page's id
    go(rush);
  }
  void buy(i64 place) {
    click("ActSubType_21", ::text("list.%s.btn_lq", place));
    step(0.2);
  }
};
}  // namespace
TEST_F(UselessPack, doesNotFlashAndAsksFirst) {
  EXPECT_TRUE(widget("ActSubType_21", "list.0.btn_lq").flashing);
  buy(0);
  EXPECT_FALSE(widget("ActSubType_21", "list.1.btn_lq").flashing);
  const i64 before = owned(Diamond);
  buy(1);
  EXPECT_EQ(owned(Diamond), before);
  click("QuestionView", "btnFirst");
  step(0.2);
  EXPECT_EQ(owned(Diamond), before - 60);
}
TEST_F(UselessPack, cannotBeBoughtAfterMidnight) {
  buy(0);
  buy(1);
  passDay();
  const i64 before = owned(Diamond);
  dropTips(*this);
  click("QuestionView", "btnFirst");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"该商品已下架"});
  EXPECT_EQ(owned(Diamond), before);
}
