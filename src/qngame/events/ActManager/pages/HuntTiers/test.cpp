#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/testHall.h"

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
  for (int prize = 0; prize < 2; ++prize) {
    click("ActTypeRXQB", "stage_list.0.btn_lq");
    step(0.2);
  }
  EXPECT_EQ(offered(), "开启卧龙宝藏20/50次开启卧龙宝藏20/100次");
}

TEST_F(Hall, pageLeadsToTheHuntForItsPrizes) {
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
  EXPECT_TRUE(the<ViewManager>().isOpened("ActSubTypeRXQB")) << "the hall's hunt costs yuanbao, the other a thousand diamonds";
}
