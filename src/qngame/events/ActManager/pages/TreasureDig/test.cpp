#include "localserver/recharge.h"
#include "qngame/events/ActManager/testHall.h"

TEST_F(Hall, eachCellThatIsToldJoinsTheOthersUntilTheNextFloor) {
  constexpr i64 prize = 60036801, floor = 70;
  beDay(22, 1);
  go(46);
  for (i64 cell : {1, 2}) server(s2c::activity_qmwb_info{{cell}, {prize}, {1}, 0});
  step(0.1);
  const auto isCovered = [this](const char* cell) { return widget("ActSubType_43", ::text("cells.%s.cover", cell)).visible; };
  EXPECT_FALSE(isCovered("0") || isCovered("1"));
  the<ViewManager>().close("OpenServerActView");
  setModule(session(), hall.findAct(100350046)->module, floor, 2);
  step(0.2);
  go(46);
  EXPECT_TRUE(isCovered("0") && isCovered("1"));
}

TEST_F(Hall, whoHasAllHoesOfTheDayIsNotAskedToPayForMore) {
  beDay(22, 1);
  go(46);
  const auto takeHoes = [this] {
    click("ActSubType_43", "btnHoe");
    step(0.2);
    return tipsSeen(*this);
  };
  EXPECT_EQ(takeHoes(), std::vector<std::string>{"每充值100钻石可领取一个矿锄"});
  recharge(session(), 107);
  step(0.1);
  tipsSeen(*this);
  EXPECT_EQ(takeHoes(), std::vector<std::string>{"成功领取20个矿锄,今日还可领取0个"});
  EXPECT_EQ(takeHoes(), std::vector<std::string>{"今日已达到矿锄领取上限"});
}

TEST_F(Hall, hoesThatWerePaidForLateAreInTheBagOnTheNextDay) {
  constexpr i64 hoe = 60490015;
  beDay(22, 1);
  recharge(session(), 107);
  step(0.1);
  passDay();
  EXPECT_EQ(Belongings(session()).count(hoe), 20);
}
