#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/testHall.h"

/// The page offers two prizes at a time. Once both are taken, the next two appear.
TEST_F(Hall, prizesForDrawsComeInGroups) {
  beDay(9);
  constexpr i64 page = 67;
  go(page);
  const auto offered = [this] {
    return plainText(text("ActTypeRXQB", "stage_list.0.dest")) + plainText(text("ActTypeRXQB", "stage_list.1.dest"));
  };
  const auto takeFirst = [this] {
    click("ActTypeRXQB", "stage_list.0.btn_lq");
    step(0.2);
  };
  constexpr i64 countOfDraws = 2;  // a key
  setModule(session(), MODULE_TYPE_RXQB_DATA, countOfDraws, 20);
  step(0.1);
  EXPECT_EQ(offered(), "开启卧龙宝藏20/5次开启卧龙宝藏20/20次");
  takeFirst();
  takeFirst();  // the other prize: the one that was taken now stands below it
  EXPECT_EQ(offered(), "开启卧龙宝藏20/50次开启卧龙宝藏20/100次");
}

TEST_F(Hall, pageLeadsToTheHuntForItsPrizes) {
  beDay(8, oneMerge);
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
  EXPECT_TRUE(the<ViewManager>().isOpened("ActSubTypeRXQB"))
      << "must lead to the treasure draw for yuanbao, not to the treasure hunt for diamonds";
}
