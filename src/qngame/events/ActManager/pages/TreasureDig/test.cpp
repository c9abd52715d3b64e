#include "localserver/recharge.h"
#include "qngame/events/ActManager/testHall.h"

static constexpr i64 mine = 46;      // the page's id
static constexpr i64 floorKey = 70;  // the number that holds the player's floor in the mine

TEST_F(Hall, newCellsJoinTheOthersUntilTheNextFloor) {
  constexpr i64 prize = 60036801;
  beDay(22, oneMerge);  // the mine is open then
  go(mine);
  const auto reachFloor = [this](i64 floor) {
    setModule(session(), hall.findAct(badgeOf(mine))->module, floorKey, floor);
    step(0.2);
  };
  for (i64 cell : {1, 2}) server(s2c::activity_qmwb_info{.index = {cell}, .itemtypes = {prize}, .itemnums = {1}});
  reachFloor(1);  // the number of the first floor may come after its first cells
  const auto isCovered = [this](const char* cell) { return widget("ActSubType_43", ::text("cells.%s.cover", cell)).visible; };
  EXPECT_FALSE(isCovered("0") || isCovered("1"));
  the<ViewManager>().close("OpenServerActView");
  reachFloor(2);
  go(mine);
  EXPECT_TRUE(isCovered("0") && isCovered("1"));
}

TEST_F(Hall, hoesHaveADailyLimit) {
  beDay(22, oneMerge);  // the mine is open then
  go(mine);
  const auto takeHoes = [this] {
    click("ActSubType_43", "btnHoe");
    step(0.2);
    return tipsSeen(*this);
  };
  EXPECT_EQ(takeHoes(), std::vector<std::string>{"每充值100钻石可领取一个矿锄"});
  recharge(session(), greatPayment);
  step(0.1);
  dropTips(*this);
  EXPECT_EQ(takeHoes(), std::vector<std::string>{"成功领取20个矿锄,今日还可领取0个"});
  EXPECT_EQ(takeHoes(), std::vector<std::string>{"今日已达到矿锄领取上限"});
}

TEST_F(Hall, hoesThatThePlayerHasNotTakenAreInTheBagTheNextDay) {
  constexpr i64 hoe = 60490015, mostADay = 20;
  beDay(22, oneMerge);
  recharge(session(), greatPayment);
  step(0.1);
  passDay();
  EXPECT_EQ(Belongings(session()).count(hoe), mostADay);
}

/// If a second mine began with the uncovered cells of the first one, players couldn't dig on its next floor.
TEST_F(Hall, mineAfterAnotherMergeIsUntouched) {
  // page 126: a second mine, for the time after the second merge
  addPage("999\t126\tActSubType_43\t挖宝藏\t900000133\t2\t2\t132\t73,74,75");
  const auto press = [this](std::string_view button) {
    click("ActSubType_43", button);
    step(1.3);
  };
  const auto covered = [this] {
    i64 cells = 0;
    for (i64 cell = 0; cell < 20; ++cell) cells += widget("ActSubType_43", ::text("cells.%s.cover", cell)).visible;
    return cells;
  };
  for (auto [page, merges] : {std::pair(mine, 1), {126, 2}}) {
    beDay(21, merges);
    passDay();
    recharge(session(), greatPayment);
    go(page);
    EXPECT_EQ(covered(), 20) << merges;
    press("btnHoe");
    for (i64 cell = 0; cell < 20; ++cell) press(::text("cells.%s", cell));
    for (int times = 0; times < 2; ++times) press("btnDo");  // takes the prizes, then goes to the next floor
    EXPECT_EQ(text("ActSubType_43", "floorLab"), "第2层");
    EXPECT_EQ(covered(), 20) << merges;
    passDay();
    recharge(session(), greatPayment);
    step(0.2);
    press("btnHoe");
    press("cells.0");
    EXPECT_EQ(covered(), 19) << merges;
    the<ViewManager>().close("OpenServerActView");
  }
}

/// Accounts from before an update have no number for the first floor. If all cells there were covered again, their prizes would be lost.
TEST_F(Hall, cellsFromBeforeAnUpdateStayOpen) {
  const auto press = [this](std::string_view button) {
    click("ActSubType_43", button);
    step(1.3);
  };
  beDay(21, oneMerge);
  passDay();  // the mine opens
  recharge(session(), greatPayment);
  go(mine);
  for (auto button : {"btnHoe", "cells.0", "cells.1", "btnDo", "cells.2"}) press(button);  // btnDo takes the prizes found so far

  constexpr i64 noNumber = 0;
  setModule(session(), hall.findAct(badgeOf(mine))->module, floorKey, noNumber);  // now the account is like one from before the update
  passDay();
  line().cut();  // the client connects again, and gets all data anew
  step(6);
  const auto isCovered = [this](i64 cell) { return bool(widget("ActSubType_43", ::text("cells.%s.cover", cell)).visible); };
  for (i64 cell : {0, 1, 2}) EXPECT_FALSE(isCovered(cell)) << cell;
  EXPECT_TRUE(isCovered(3));
}
