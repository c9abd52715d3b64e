#include <gtest/gtest.h>

#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "localserver/testclient.h"
#include "qngame/shared/world/ServerAge.h"

namespace {
// in the game's calendar:
constexpr double tuesday = 1709600826;   // 2024-03-05 09:07:06
constexpr double midnight = 1709568000;  // when that day began
constexpr double monday = 1709481600;    // when the day before began
struct Calendar : testing::Test, TestClient {
  Calendar() { the<GameData>().setServerTime(tuesday); }
  void setTime(double moment) { the<GameData>().setServerTime(moment); }
};
}  // namespace

TEST_F(Calendar, daysBeginAtMidnightOfTheServersZone) {
  setTime(monday);  // 16:00 UTC on a Sunday
  EXPECT_EQ(Time::getweekday(), 1);
  EXPECT_EQ(Time::getZoreTime(Time::now()), Time::now());
  setTime(monday - 1);
  EXPECT_EQ(Time::getweekday(), 7);
  EXPECT_EQ(Time::getWeekReleaseTimeDayAndTime(), monday);  // the beginning of next week
  EXPECT_EQ(Time::getDistanceDay(monday), 2);               // tomorrow; today is 1
}

TEST_F(Calendar, readsDatesAndHoursOfTables) {
  EXPECT_EQ(Time::getTimeByString(20240305090706), tuesday);
  EXPECT_THROW(Time::getTimeByString(2024), Error);
  // hours of today
  EXPECT_EQ(Time::getTimeStampByStr(0), midnight);
  EXPECT_EQ(Time::getTimeStampByStr("093000"), midnight + 9.5 * 3600);
  EXPECT_EQ(Time::getTimeStampByStr(93000), midnight + 93 * 3600);  // without a leading zero, this is hour 93
}
TEST_F(Calendar, carriesOverWhatExceedsAMonthOrADay) {
  // The 14th month of 2023 is February 2024, its 34th day is March 5th, and hour 33 of that is 9 o'clock on the next day.
  EXPECT_EQ(Time::compose({.year = 2023, .month = 14, .day = 34, .hour = 33, .min = 7, .sec = 6}), tuesday + Time::day);
}
TEST_F(Calendar, knowsWhenDaysAndMonthsEnd) {
  EXPECT_EQ(Time::getCurMonthDays(Time::getTimeByString(20240210000000)), 29);
  EXPECT_EQ(Time::getMonthReleaseTime(), Time::getTimeByString(20240401000000));
  EXPECT_EQ(Time::getEndTime2(3, 20240305), midnight + 3 * Time::day);  // three days from that date on
  EXPECT_TRUE(Time::isSameDay(20240305235959) && Time::IsSameDate2(20240305) && Time::isSameMonth(202403));
  EXPECT_FALSE(Time::isSameDay(0) || Time::isSameDay(20240306000000));
}
/// Weeks begin on Mondays. The days before a year's first Monday are its week 0.
TEST_F(Calendar, numbersTheWeeksOfAYear) {
  for (auto [date, week] : {std::pair(20240101, 1), {20241231, 53}, {20230101, 0}, {20230102, 1}})
    EXPECT_EQ(Time::getWeekIndexInYear(Time::getTimeByString(i64(date) * 1000000)), week) << date;
}

TEST_F(Calendar, countdownsAreWrittenAsInWindows) {
  using Form = std::string (*)(double);
  constexpr double day = Time::day;
  constexpr double someDays = day + 2 * 3600 + 3 * 60 + 4;
  const struct {
    Form form;
    double left;
    const char* text;
  } cases[] = {
      {Time::getRemainTime, someDays, "1天"},
      {Time::getRemainTime, 3661.9, "1时1分1秒"},
      {Time::getRemainTime2, someDays, "01天02时03分04秒"},
      {Time::getRemainTime2, -10, "23时59分50秒"},  // ten seconds ago: minus one day, which this form leaves out, and the rest
      {Time::getRemainTime3, someDays, "1天2时3分4秒"},
      {Time::getRemainTime5, 90 * 60, "01时30分"},
      {Time::getRemainTime7, 3661, "01:01:01"},
      {Time::getRemainTime8, 90, "1分30秒"},
      {Time::getRemainTime8, 3600, "1时00分"},
      {Time::getRemainTime8, 90000, "1天01时"},
      {Time::getRemainTime9, 59, "0天0时0分"},
      {Time::getRemainTime9, -10, "-1天23时59分"},
      {Time::getRemainTime10, 3661, "1时1分"},
  };
  for (auto& c : cases) EXPECT_EQ(c.form(tuesday + c.left), c.text) << c.left;
  EXPECT_EQ(Time::getRemainTime4(), "14时52分");  // from 9:07:06 until midnight
  for (auto [ago, text] : {std::pair(59, "刚刚"), {60, "1分前"}, {7300, "2小时前"}, {200000, "2天前"}, {-1, ""}})
    EXPECT_EQ(Time::getTimePassDesc(tuesday - ago), text) << ago;
  // ending a wait at once costs a diamond for each two minutes begun
  for (auto [left, diamonds] : {std::pair(121, 2), {120, 1}, {-5, 0}}) EXPECT_EQ(Time::getClearCdHost(tuesday + left), diamonds) << left;
}

TEST_F(Calendar, durationsAndDatesHaveSeveralForms) {
  EXPECT_EQ(Time::getHMSByTime(90000), "25:00:00");
  EXPECT_EQ(Time::getHMSByTime2(3725.25), "02:05:25");  // minutes, seconds and hundredths, without the hour
  EXPECT_EQ(Time::getMSByTime(3725), "62:05");
  EXPECT_EQ(Time::getTimeStamp(tuesday, true), "2024年3月5日9时7分");
  EXPECT_EQ(Time::getTimeStamp2(tuesday), "2024-03-05  09:07");
  EXPECT_EQ(Time::getTimeByString2(193000), "19:30");
  const std::array<std::string_view, 4> words{"天", "时", "分", "秒"};
  const struct {
    double seconds;
    Time::Layout layout;
    const char* text;
  } cases[] = {{9, {}, "9"},
               {69, {}, "1:09"},
               {Time::day, {}, "1天0:00:00"},
               {9, {.showFrom = 3}, "00:09"},       // begins with the minutes, even if there are none
               {9, {.showFrom = 1}, "0天0:00:09"},  // begins with the days
               {69, {.largestOnly = true}, "1:"},   // only the minutes, with the sign behind them
               {3669, {.suffixes = words}, "1时01分09秒"}};
  for (auto& c : cases) EXPECT_EQ(Time::timeStrFormat(c.seconds, c.layout), c.text);
}

TEST_F(Calendar, passedDaysCountFromTheFirst) {
  constexpr double now = tuesday;  // 9:07:06
  EXPECT_EQ(Time::getPassDay(midnight + 60), "1天");
  EXPECT_EQ(Time::getPassDay(midnight - 3600), "2天");
  EXPECT_EQ(Time::getPassDay(now + 1), "");  // begins only in a second
  setTime(midnight);
  EXPECT_EQ(Time::getPassDay(midnight - 3600), "1天");  // the second day begins after midnight
}

TEST_F(Calendar, eventsFollowTheClock) {
  EXPECT_EQ(Time::CronStr2List("10-50/20", 59), List({10, 30, 50}));
  EXPECT_EQ(Time::CronStr2List("*/20", 59), List({0, 20, 40}));
  EXPECT_EQ(Time::CronStr2List("2,4,6", 59), List({2, 4, 6}));
  for (auto wrong : {"10-50", "5/2", "*/0", "a"}) EXPECT_THROW(Time::CronStr2List(wrong, 59), Error) << wrong;
  const List days{0, 2, 6};  // Sunday, Tuesday, Saturday
  const Time::CronRow noonAndEvening{"0", "12,20", days};
  EXPECT_EQ(Time::getCronEventLeftTime(noonAndEvening), 2 * 3600 + 52 * 60 + 54);  // from 9:07:06 until noon
  constexpr double sinceYesterdayEvening = 13 * 3600 + 7 * 60 + 6;                 // from 20:00 until 9:07:06
  // Before its first hour of today, an event counts as having come yesterday evening, whatever weekday that was.
  EXPECT_EQ(Time::getCronEventPassTime(noonAndEvening), sinceYesterdayEvening);
  setTime(tuesday + Time::day);  // Wednesday: the next event is on Saturday at noon, and the last one was yesterday evening
  EXPECT_EQ(Time::getCronEventLeftTime(noonAndEvening), 3 * Time::day + 2 * 3600 + 52 * 60 + 54);
  EXPECT_EQ(Time::getCronEventPassTime(noonAndEvening), sinceYesterdayEvening);
}

TEST_F(Calendar, theServersAgeChangesAtMidnight) {
  // The server opened late on March 4th, and was merged when March 5th began.
  the<GameData>().setCalendar({.open = i64(midnight) - 3600, .mergeCount = 1, .merge = i64(midnight)});
  EXPECT_EQ(the<GameData>().getServerStartDay(), 2);
  EXPECT_EQ(the<GameData>().getOpenTime(), 20240304);
  EXPECT_EQ(the<GameData>().getServerMergetDay(), 1);
  setTime(midnight + Time::day);
  EXPECT_EQ(the<GameData>().getServerStartDay(), 3);
  EXPECT_EQ(getServerDay(), 2);  // counts the opening day as 0, while getServerStartDay() counts it as 1
}
