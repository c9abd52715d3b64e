#include "qngame/events/ActManager/testHall.h"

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
