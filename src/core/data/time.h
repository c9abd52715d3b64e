#pragma once
#include "core/data/calendar.h"

/// The time by the server's clock, and the texts that players read for dates and durations. "Today" is the current day of the server.
namespace Time {
double now();
i64 getweekday(double moment = now());  // Monday 1 to Sunday 7
i64 getCurMonth();
i64 getCurMonthDays(double moment = now());
i64 getWeekIndexInYear(double moment);  // 1 in the week that begins with the year's first Monday, 0 before it
i64 getDistanceDay(double moment);      // 1 for today, 2 for yesterday and tomorrow
std::string getPassDay(double start);

bool IsSameDate(double a, double b);
inline bool isToday(double moment) { return IsSameDate(moment, now()); }
bool IsSameDate2(i64 yyyymmdd);
bool isSameDay(i64 yyyymmddhhmmss);
bool isSameMonth(i64 yyyymm);

double GetTodayTime(i64 hour = 0, i64 min = 0, i64 sec = 0);
double GetNextDayTime(i64 hour = 0);
double GetFutureDayTime(i64 days);
double getTimeStampByStr(std::string_view hhmmss, double day = now());  // the moment with that time on the day of `day`
inline double getTimeStampByStr(i64 hhmmss) { return getTimeStampByStr(std::to_string(hhmmss)); }
double getTimeByString(i64 yyyymmddhhmmss);
double getEndTime(i64 year, i64 month, i64 day, i64 days);
double getEndTime2(i64 days, i64 yyyymmdd = 0);        // counted from the given date, or from the server's opening
double getWeekReleaseTimeDayAndTime(i64 weekday = 8);  // 8 and 9 are Monday and Tuesday of next week
double getMonthReleaseTime();

std::string getTimeStamp(double moment, bool withYear = false);  // 3月5日9时7分
std::string getTimeStamp2(double moment);                        // 2024-03-05  09:07
std::string getTimeStamp3(double moment);                        // 9时7分
std::string getTimeStampYMDH(double moment);                     // 2024年03月05日09时
std::string getTimeByString2(std::string_view hhmmss);           // 19:30
inline std::string getTimeByString2(i64 hhmmss) { return getTimeByString2(std::to_string(hhmmss)); }

struct Split {
  i64 day, hour, min;
  double sec;
};
Split getDHMSByTime(double seconds);          // rounds down: -10 is day -1, 23:59:50
std::string getHMSByTime(double seconds);     // 25:00:00
std::string getHMSByTime2(double seconds);    // minutes, seconds, hundredths
std::string getMSByTime(double seconds);      // 62:05
std::string getTimeStr(double seconds);       // 1天; for less than a day: 2时3分
std::string formatAboutTime(double seconds);  // only the largest unit
struct Layout {
  std::array<std::string_view, 4> suffixes{"天", ":", ":", ""};
  int showFrom = 10;  // the first unit that is shown even when it is 0: 1 days, 2 hours, 3 minutes; 10: none of them
  bool largestOnly = false;
};
std::string timeStrFormat(double seconds, const Layout& layout = {});

/// The time that is left until a moment, in the forms that the windows use.
std::string getRemainTime(double end);    // 1天, on the last day 2时3分4秒
std::string getRemainTime2(double end);   // 01天02时03分04秒
std::string getRemainTime3(double end);   // 1天2时3分4秒
std::string getRemainTime4();             // 2时3分, until midnight
std::string getRemainTime5(double end);   // 01天02时03分
std::string getRemainTime6();             // 2小时3分, until midnight
std::string getRemainTime7(double end);   // 1天, on the last day 02:03:04
std::string getRemainTime8(double end);   // 1天02时, then 2时03分, then 3分04秒
std::string getRemainTime9(double end);   // 1天2时3分
std::string getRemainTime10(double end);  // 1天2时, then 2时3分, then 3分4秒
struct HoursMinutes {
  i64 hours, minutes;
};
HoursMinutes getRemainTimeWithHour(double end);
std::string getTimePassDesc(double moment);  // 3小时前
i64 getClearCdHost(double end);              // the price in diamonds of ending a wait at once: one for each two minutes begun

/// Events that come at certain hours, as the rows of CrontabConfig say.
List CronStr2List(std::string_view pattern, i64 max);
std::vector<double> ParseCron(std::string_view minutes, std::string_view hours);  // today's moments that match
struct CronRow {
  std::string_view min, hour;
  std::span<const i64> week;  // days of the week, from Sunday 0
};
std::string getCronEventHMStr(const CronRow& row);
double getCronEventLeftTime(const CronRow& row);  // seconds until the event comes next
double getCronEventPassTime(const CronRow& row);  // seconds since it came last
}  // namespace Time
