#include "core/data/time.h"

#include <charconv>
#include <cmath>

#include "base/texts.h"
#include "core/data/gamedata.h"

namespace Time {
double now() { return the<GameData>().getCurServerTime(); }
i64 getweekday(double moment) { return (dayNumber(moment) + 3) % 7 + 1; }  // 1970 began on a Thursday
i64 getCurMonth() { return breakDown(now()).month; }
i64 getCurMonthDays(double moment) {
  const Date d = breakDown(moment);
  return breakDown(compose({.year = d.year, .month = d.month + 1, .day = 0})).day;
}
i64 getWeekIndexInYear(double moment) {
  const i64 dayOfYear = daysBetween(compose({.year = breakDown(moment).year}), moment);
  const i64 monday = dayOfYear - (getweekday(moment) - 1);  // when this week began; below 0: last year
  return (monday + 7) / 7;
}
i64 getDistanceDay(double moment) { return std::abs(daysBetween(moment, now())) + 1; }
/// Today's number, counted from the day of `start`: 1天 on that day itself, 2天 on the next.
std::string getPassDay(double start) {
  const double t = the<GameData>().getServerTime();
  if (start == 0 || start > t) return "";
  const double secondDay = getZoreTime(start) + Time::day;
  if (t <= secondDay) return "1天";
  return text("%s天", 2 + i64(std::floor((t - secondDay) / Time::day)));
}

bool IsSameDate(double a, double b) { return dayNumber(a) == dayNumber(b); }
bool IsSameDate2(i64 date) { return date == yyyymmdd(now()); }
bool isSameDay(i64 date) { return date && isToday(getTimeByString(date)); }
bool isSameMonth(i64 month) { return month == yyyymmdd(now()) / 100; }

double GetTodayTime(i64 hour, i64 min, i64 sec) { return getZoreTime(now()) + double(hour * Time::hour + min * minute + sec); }
double GetNextDayTime(i64 hour) { return GetTodayTime(24 + hour); }
double GetFutureDayTime(i64 days) { return GetTodayTime(24 * days); }

/// A part of a text as a number. If that part is missing or no number, it counts as 0.
static i64 digits(std::string_view s, size_t from, size_t count = 2) {
  i64 n = 0;
  if (from < s.size()) std::from_chars(s.data() + from, s.data() + std::min(s.size(), from + count), n);
  return n;
}
double getTimeStampByStr(std::string_view hhmmss, double day) {
  return getZoreTime(day) + double(digits(hhmmss, 0) * hour + digits(hhmmss, 2) * minute + digits(hhmmss, 4));
}
/// The moment that a number such as 20261231 or 20261231235959 names.
double getTimeByString(i64 date) {
  const std::string t = std::to_string(date);
  if (t.size() < 6) throw Error(text("%s is not a date such as 20261231", date));
  return compose({digits(t, 0, 4), digits(t, 4), digits(t, 6), digits(t, 8), digits(t, 10), digits(t, 12)});
}
double getEndTime(i64 year, i64 month, i64 day, i64 days) { return compose({.year = year, .month = month, .day = day + days}); }
/// The midnight that comes so many days after a date, or after the server's opening.
double getEndTime2(i64 days, i64 yyyymmdd) {
  const Date from = dateOf(yyyymmdd ? yyyymmdd : the<GameData>().getOpenTime());
  return getEndTime(from.year, from.month, from.day, days);
}
double getWeekReleaseTimeDayAndTime(i64 weekday) { return GetFutureDayTime(weekday - getweekday()); }
/// The beginning of next month.
double getMonthReleaseTime() {
  const Date d = breakDown(now());
  return compose({.year = d.year, .month = d.month + 1});
}

/// A date with its time as a text: 3月5日9时7分, or 2024年3月5日9时7分.
std::string getTimeStamp(double moment, bool withYear) {
  const Date d = breakDown(moment);
  return (withYear ? text("%s年", d.year) : "") + text("%s月%s日%s时%s分", d.month, d.day, d.hour, d.min);
}
/// A date with its time as a text: 2024-03-05  09:07.
std::string getTimeStamp2(double moment) {
  const Date d = breakDown(moment);
  return text("%d-%02d-%02d  %02d:%02d", d.year, d.month, d.day, d.hour, d.min);
}
/// The time of day as a text: 9时7分.
std::string getTimeStamp3(double moment) {
  const Date d = breakDown(moment);
  return text("%s时%s分", d.hour, d.min);
}
/// A date with its hour as a text: 2024年03月05日09时.
std::string getTimeStampYMDH(double moment) {
  const Date d = breakDown(moment);
  return text("%d年%02d月%02d日%02d时", d.year, d.month, d.day, d.hour);
}
/// A time of day as a text: 203000 becomes 20:30, and 203015 becomes 20:30:15.
std::string getTimeByString2(std::string_view hhmmss) {
  const i64 sec = digits(hhmmss, 4);
  return text("%02d:%02d", digits(hhmmss, 0), digits(hhmmss, 2)) + (sec ? text(":%02d", sec) : "");
}

Split getDHMSByTime(double t) {
  const double day = std::floor(t / Time::day);
  const double left = t - day * Time::day;
  return {i64(day), i64(left / hour), i64(left / minute) % 60, left - std::floor(left / minute) * minute};
}
std::string getHMSByTime(double t) {
  const double hours = std::floor(t / hour);
  const double left = t - hours * hour;
  return text("%02d:%02d:%02d", hours, left / minute, std::fmod(left, minute));
}
/// Minutes, seconds and hundredths of a second, as on a stopwatch: 125.25 seconds are 02:05:25.
std::string getHMSByTime2(double t) {
  const auto [day, hour, min, sec] = getDHMSByTime(t);
  const double hundredths = std::fmod(std::floor(t * 100), 100);
  return text("%02d:%02d:%02d", min, sec, hundredths);
}
std::string getMSByTime(double t) { return text("%02d:%02d", std::floor(t / 60), getDHMSByTime(t).sec); }
std::string getTimeStr(double t) {
  const auto [day, hour, min, sec] = getDHMSByTime(t);
  return day > 0 ? text("%s天", day) : text("%s时%s分", hour, min);
}
std::string formatAboutTime(double t) {
  if (t >= Time::day) return text("%d天", t / Time::day);
  if (t >= hour) return text("%d小时", t / hour);
  return t >= minute ? text("%d分", t / minute) : text("%d秒", t);
}
enum Unit { Days = 1, Hours, Minutes, Seconds };  // the numbers of Layout::showFrom
static Unit largestShown(const Split& time, int showFrom) {
  if (time.day > 0 || showFrom <= Days) return Days;
  if (time.hour > 0 || showFrom <= Hours) return Hours;
  if (time.min > 0 || showFrom <= Minutes) return Minutes;
  return Seconds;
}
std::string timeStrFormat(double seconds, const Layout& l) {
  const Split time = getDHMSByTime(seconds);
  const Unit largest = largestShown(time, l.showFrom);
  std::string numbers[] = {std::to_string(time.day), std::to_string(time.hour), text("%02d", time.min), text("%02d", time.sec)};
  // The largest unit has no leading zero, as in 5:09. But if there are no minutes, they are 00, as in 00:09.
  if (largest == Minutes && time.min > 0) numbers[Minutes - 1] = std::to_string(time.min);
  if (largest == Seconds) numbers[Seconds - 1] = text("%d", time.sec);
  std::string out;
  for (size_t unit = largest; unit <= Seconds; ++unit) {
    out += numbers[unit - 1];
    out += l.suffixes[unit - 1];
    if (l.largestOnly) break;
  }
  return out;
}

static Split left(double end) { return getDHMSByTime(end - now()); }
/// The time until `end`: 1天, on the last day 2时3分4秒.
std::string getRemainTime(double end) {
  const auto [d, h, m, s] = left(end);
  return d > 0 ? text("%s天", d) : text("%d时%d分%d秒", h, m, s);
}
/// The time until `end`: 01天02时03分04秒, on the last day 02时03分04秒.
std::string getRemainTime2(double end) {
  const auto [d, h, m, s] = left(end);
  return (d > 0 ? text("%02d天", d) : "") + text("%02d时%02d分%02d秒", h, m, s);
}
/// The time until `end`: 1天2时3分4秒, on the last day 2时3分4秒.
std::string getRemainTime3(double end) {
  const auto [d, h, m, s] = left(end);
  return (d > 0 ? text("%s天", d) : "") + text("%d时%d分%d秒", h, m, s);
}
/// The time until midnight: 2时3分.
std::string getRemainTime4() {
  const auto [d, h, m, s] = left(GetNextDayTime());
  return text("%s时%s分", h, m);
}
/// The time until `end`: 01天02时03分, on the last day 02时03分.
std::string getRemainTime5(double end) {
  const auto [d, h, m, s] = left(end);
  return (d > 0 ? text("%02d天", d) : "") + text("%02d时%02d分", h, m);
}
/// The time until midnight: 2小时3分.
std::string getRemainTime6() {
  const auto [d, h, m, s] = left(GetNextDayTime());
  return text("%s小时%s分", h, m);
}
/// The time until `end`: 1天, on the last day 02:03:04.
std::string getRemainTime7(double end) {
  const auto [d, h, m, s] = left(end);
  return d > 0 ? text("%s天", d) : text("%02d:%02d:%02d", h, m, s);
}
/// The two largest units of the time until `end`: 1天02时, on the last day 2时03分, in the last hour 3分04秒.
std::string getRemainTime8(double end) {
  const auto [d, h, m, s] = left(end);
  if (d > 0) return text("%d天%02d时", d, h);
  return h > 0 ? text("%d时%02d分", h, m) : text("%d分%02d秒", m, s);
}
/// The time until `end`: 1天2时3分, on the last day 0天2时3分.
std::string getRemainTime9(double end) {
  const auto [d, h, m, s] = left(end);
  return text("%s天%s时%s分", d, h, m);
}
/// The two largest units of the time until `end`, without leading zeros: 1天2时, on the last day 2时3分, in the last hour 3分4秒.
std::string getRemainTime10(double end) {
  const auto [d, h, m, s] = left(end);
  if (d > 0) return text("%s天%s时", d, h);
  return h > 0 ? text("%s时%s分", h, m) : text("%d分%d秒", m, s);
}
HoursMinutes getRemainTimeWithHour(double end) {
  const auto [d, h, m, s] = left(end);
  return {d * 24 + h, m};
}
std::string getTimePassDesc(double moment) {
  const double dt = now() - moment;
  if (dt >= Time::day) return text("%d天前", dt / Time::day);
  if (dt >= hour) return text("%d小时前", dt / hour);
  if (dt >= minute) return text("%d分前", dt / minute);
  return dt >= 0 ? "刚刚" : "";
}

i64 getClearCdHost(double end) { return i64(std::ceil(std::max(0., end - now()) / (2 * minute))); }

[[noreturn]] static void refusePattern(std::string_view pattern) {
  throw Error(text("\"%s\" is not a time pattern such as 5, 1,3, */10 or 0-30/10", pattern));
}
static i64 cronNumber(std::string_view s, std::string_view pattern) {
  const auto n = toNumber(s);
  if (!n) refusePattern(pattern);
  return *n;
}
/// The numbers that a pattern stands for: "5" and "1,3,5" list them, "*" means all from 0 to max, "*/10" every tenth of these. "0-30/10"
/// means every tenth of a range, which can't be written without a step.
List CronStr2List(std::string_view p, i64 max) {
  List out;
  const bool isList = p.find_first_of("*/-") == p.npos;
  if (isList) {
    for (auto part : split(p, ",")) out.push_back(cronNumber(part, p));
    return out;
  }
  const size_t slash = p.find('/');
  const size_t dash = p.find('-');
  i64 from = 0;
  i64 to = max;
  i64 step = 1;
  if (p[0] != '*') {
    if (slash == p.npos || dash == p.npos) refusePattern(p);
    from = cronNumber(p.substr(0, dash), p);
    to = cronNumber(p.substr(dash + 1, slash - dash - 1), p);
  }
  if (slash != p.npos) step = cronNumber(p.substr(slash + 1), p);
  if (step < 1) refusePattern(p);
  for (i64 n = from; n <= to; n += step) out.push_back(n);
  return out;
}
std::vector<double> ParseCron(std::string_view minutes, std::string_view hours) {
  std::vector<double> slots;
  for (i64 h : CronStr2List(hours, 23))
    for (i64 m : CronStr2List(minutes, 59)) slots.push_back(GetTodayTime(h, m));
  return slots;
}
std::string getCronEventHMStr(const CronRow& row) {
  const List hours = CronStr2List(row.hour, 23);
  const List minutes = CronStr2List(row.min, 59);
  return hours.empty() || minutes.empty() ? "" : text("%02d:%02d", hours[0], minutes[0]);
}
/// The times of an event as moments of today, whether or not it comes today, and today's weekday, where Sunday is 0. A row without times or
/// weekdays is a mistake in the table.
struct CronDay {
  std::vector<double> slots;
  i64 weekday;
};
static CronDay cronDay(const CronRow& row) {
  const i64 weekday = getweekday() % 7;  // Sunday, which getweekday() calls 7, becomes 0
  CronDay day{ParseCron(row.min, row.hour), weekday};
  if (day.slots.empty() || row.week.empty()) throw Error("an event has no times: its min, hour or week is empty");
  return day;
}
static i64 daysUntilNext(std::span<const i64> week, i64 today) {
  for (i64 weekday : week)
    if (weekday >= today) return weekday - today;
  return 7 - (today - week.front());  // next week
}
static i64 daysSinceLast(std::span<const i64> week, i64 today) {
  for (i64 weekday : std::views::reverse(week))
    if (weekday <= today) return today - weekday;
  return 7 - (week.back() - today);  // last week
}
/// Seconds until the event comes next. If it has come for the last time today, it counts as coming tomorrow, whatever weekday that is.
double getCronEventLeftTime(const CronRow& row) {
  const auto [slots, today] = cronDay(row);
  const auto untilFirstSlot = [first = slots.front()](i64 daysAhead) { return first + double(daysAhead) * Time::day - now(); };
  const i64 daysAhead = daysUntilNext(row.week, today);
  if (daysAhead > 0) return untilFirstSlot(daysAhead);
  for (double slot : slots)
    if (slot > now()) return slot - now();
  return untilFirstSlot(1);
}
/// Seconds since the event came last. If it will come today, but hasn't yet, it counts as having come yesterday, whatever weekday that was.
double getCronEventPassTime(const CronRow& row) {
  const auto [slots, today] = cronDay(row);
  const auto sinceLastSlot = [last = slots.back()](i64 daysAgo) { return now() + double(daysAgo) * Time::day - last; };
  const i64 daysAgo = daysSinceLast(row.week, today);
  if (daysAgo > 0) return sinceLastSlot(daysAgo);
  for (const double slot : std::views::reverse(slots))
    if (slot < now()) return now() - slot;
  return sinceLastSlot(1);
}
}  // namespace Time
