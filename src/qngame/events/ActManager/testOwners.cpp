#include "core/data/time.h"
#include "othertables.h"
#include "platform/draw/richtext.h"
#include "qngame/events/ActManager/testHall.h"

/// Brings tables that leave out what ours have, or have more.
static void bringTablesWithGaps() {
  constexpr std::string_view firstWeek = "ActivityConf_900000116.table", secondWeek = "ActivityConf_900000240.table",
                             thirdWeek = "ActivityConf_900000244.table", fourthWeek = "ActivityConf_900000140.table";
  constexpr struct {
    std::string_view table, from, to;
  } changes[] = {
      {firstWeek, "imgName = ", "otherNames = "},
      {firstWeek, "{index = 2, title = \"精进礼包\"", "{showSB = 0, index = 2, title = \"精进礼包\""},
      {firstWeek, "req_condition_type = 1, system_data_type = 31", "system_data_type = 31"},  // only the race's steps have a goal
      {firstWeek, "awardConf = {\n      {index = 1, req_value = 50,",
       "awardConf = {{index = 1, req_condition_type = 1, req_value = 50, limitNum = 9, award = {{itemtype = 5, num = 1}}}}, others = {\n"
       "      {index = 1, req_value = 50,"},
      {firstWeek, "{old_price = 60, req_diamond = 30", "{old_price = 6000, req_diamond = 3"},
      {secondWeek, "title_show_s", "sp_award_show = {}, title_show_s"},
      {secondWeek, "award_cfg = {\n      [1] = {", "award_cfg = {\n      [1] = {}, [9] = {"},  // the first stage has no prizes
      {secondWeek, "left_page_title = {\"首合寻宝\",", "left_page_title = {}, otherTitles = {"},
      {thirdWeek, "[4] = {", "[4] = {star_day = 15,"},
      {thirdWeek, "{old_price = 60,", "{req_vip = 20, old_price = 60,"},
      {thirdWeek, "[6] = {", "[66] = {"},  // there are no blind boxes
      {fourthWeek, "open_day = 22", "open_day = 40"},
  };
  for (auto& [table, from, to] : changes) EXPECT_TRUE(changeTable(table, from, to)) << from;
}
/// Pages must be open with such tables, and show what these say.
TEST_F(OwnersHall, opensWithTablesThatLeaveThingsOut) {
  bringTablesWithGaps();
  login(Warrior, 300);

  constexpr struct {
    i64 day, merges, page;
    std::string_view widget, text;
  } pages[] = {
      {1, 0, 1, "partList.0.img_name", "开服礼包"},
      {1, 0, 1, "partList.1.img_name", "精进礼包"},
      {1, 0, 2, "stage_list.0.req_value", "300级/50级"},
      {1, 0, 8, "list.0.sale_txt", ""},  // 0.0折 would be wrong
      {8, 0, 14, "stage_list.0.item_title", "累计0/1天充值"},
      {16, 0, 21, "dayList.0.name", "第1天"},
      {16, 0, 21, "list.0.reqVip", ""},
      {22, 0, 105, "stage_list.0.btn_lq", "前往完成"},  // the prize waits for the goal's day
      {3, 1, 68, "btnGo_1", "元宝寻宝"},
  };
  for (auto& [day, merges, page, widget, expected] : pages) {
    beDay(day, merges);
    go(page);
    const Act* act = hall.findAct(badgeOf(page));
    const bool isOpen = act && act->open;
    EXPECT_TRUE(isOpen) << page;
    if (isOpen) EXPECT_EQ(plainText(text(act->view, widget)), expected) << page;
  }
  constexpr i64 prizesForHunts = 67, packsOfTheDay = 21;
  for (auto [day, page] : {std::pair{10, prizesForHunts}, {15, packsOfTheDay}}) {
    beDay(day);
    EXPECT_FALSE(hall.findAct(badgeOf(page))->open) << page << " would be empty";
  }
  Belongings(session()).give(60036801, 5);  // blind boxes would count this item, and mustn't miss their table
}

/// A row of goods can begin on a day of the server and end on one since its merge. It must not close before, as it would if both days were
/// counted from the server's opening.
TEST_F(OwnersHall, aRowOfGoodsMayEndAfterTheMerge) {
  ASSERT_TRUE(changeTable("ActivityConf_900000240.table", "merge_times = 0, end_merge_times = 0, startDay = 8, endDay = 14",
                          "merge_times = 0, end_merge_times = 1, startDay = 8, endDay = 9"));
  login(Warrior, 300);
  constexpr i64 trialPacks = 115;
  const auto daysLeft = [&] {  // with today; 0 if the page is closed
    const Act& act = *hall.findAct(badgeOf(trialPacks));
    return act.open ? Time::daysBetween(act.player->now(), act.end) : 0;
  };
  beDay(7);
  EXPECT_EQ(daysLeft(), 0);
  beDay(60);
  EXPECT_GT(daysLeft(), 0) << "the server hasn't been merged yet";
  for (auto [day, left] : {std::pair<i64, i64>{1, 9}, {9, 1}, {10, 0}}) {
    beDay(day, oneMerge);
    EXPECT_EQ(daysLeft(), left) << day;
  }
}
