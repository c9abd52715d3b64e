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
std::string getPassDay(double start) {
  const double t = the<GameData>().getServerTime();
  if (start == 0 || start > t) return "";
  const double dayEnd = getZoreTime(start) + Time::day;
  return text("%s天", t <= dayEnd ? 1 : 2 + i64(std::floor((t - dayEnd) / Time::day)));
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

std::string getTimeStamp(double moment, bool withYear) {
  const Date d = breakDown(moment);
  return (withYear ? text("%s年", d.year) : "") + text("%s月%s日%s时%s分", d.month, d.day, d.hour, d.min);
}
std::string getTimeStamp2(double moment) {
  const Date d = breakDown(moment);
  return text("%d-%02d-%02d  %02d:%02d", d.year, d.month, d.day, d.hour, d.min);
}
std::string getTimeStamp3(double moment) {
  const Date d = breakDown(moment);
  return text("%s时%s分", d.hour, d.min);
}
std::string getTimeStampYMDH(double moment) {
  const Date d = breakDown(moment);
  return text("%d年%02d月%02d日%02d时", d.year, d.month, d.day, d.hour);
}
std::string getTimeByString2(std::string_view hhmmss) {
  const i64 sec = digits(hhmmss, 4);
  return text("%02d:%02d", digits(hhmmss, 0), digits(hhmmss, 2)) + (sec ? text(":%02d", sec) : "");
}

Split getDHMSByTime(double t) {
  const double day = std::floor(t / Time::day), left = t - day * Time::day;
  return {i64(day), i64(left / hour), i64(left / minute) % 60, left - std::floor(left / minute) * minute};
}
std::string getHMSByTime(double t) {
  const double hours = std::floor(t / hour), left = t - hours * hour;
  return text("%02d:%02d:%02d", hours, left / minute, std::fmod(left, minute));
}
/// Minutes, seconds and hundredths: 02:05:25.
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
std::string timeStrFormat(double seconds, const Layout& l) {
  const auto [day, hour, min, sec] = getDHMSByTime(seconds);
  enum Unit { Days = 1, Hours, Minutes };
  const bool showsDays = l.showFrom <= Days || day > 0;
  const bool showsHours = showsDays || hour > 0 || l.showFrom <= Hours;
  const bool showsMinutes = showsHours || min > 0 || l.showFrom <= Minutes;
  const std::string minuteText = showsHours || min == 0 ? text("%02d", min) : text("%d", min);
  const std::string secondText = showsMinutes ? text("%02d", sec) : text("%d", sec);
  const std::string parts[] = {std::to_string(day), std::to_string(hour), minuteText, secondText};
  const bool isShown[] = {showsDays, showsHours, showsMinutes, true};
  std::string out;
  for (size_t i = 0; i < 4; ++i) {
    if (!isShown[i]) continue;
    out += parts[i];
    out += l.suffixes[i];
    if (l.largestOnly) break;
  }
  return out;
}

static Split left(double end) { return getDHMSByTime(end - now()); }
std::string getRemainTime(double end) {
  const auto [d, h, m, s] = left(end);
  return d > 0 ? text("%s天", d) : text("%d时%d分%d秒", h, m, s);
}
std::string getRemainTime2(double end) {
  const auto [d, h, m, s] = left(end);
  return (d > 0 ? text("%02d天", d) : "") + text("%02d时%02d分%02d秒", h, m, s);
}
std::string getRemainTime3(double end) {
  const auto [d, h, m, s] = left(end);
  return (d > 0 ? text("%s天", d) : "") + text("%d时%d分%d秒", h, m, s);
}
/// The time until midnight: 2时3分.
std::string getRemainTime4() {
  const auto [d, h, m, s] = left(GetNextDayTime());
  return text("%s时%s分", h, m);
}
std::string getRemainTime5(double end) {
  const auto [d, h, m, s] = left(end);
  return (d > 0 ? text("%02d天", d) : "") + text("%02d时%02d分", h, m);
}
/// The time until midnight: 2小时3分.
std::string getRemainTime6() {
  const auto [d, h, m, s] = left(GetNextDayTime());
  return text("%s小时%s分", h, m);
}
std::string getRemainTime7(double end) {
  const auto [d, h, m, s] = left(end);
  return d > 0 ? text("%s天", d) : text("%02d:%02d:%02d", h, m, s);
}
std::string getRemainTime8(double end) {
  const auto [d, h, m, s] = left(end);
  if (d > 0) return text("%d天%02d时", d, h);
  return h > 0 ? text("%d时%02d分", h, m) : text("%d分%02d秒", m, s);
}
std::string getRemainTime9(double end) {
  const auto [d, h, m, s] = left(end);
  return text("%s天%s时%s分", d, h, m);
}
/// The two largest units of the time that is left. Unlike getRemainTime8(), it writes no leading zeros.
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
List CronStr2List(std::string_view p, i64 max) {
  List out;
  if (p.find_first_of("*/-") == p.npos) {  // a list of values
    for (auto part : split(p, ",")) out.push_back(cronNumber(part, p));
    return out;
  }
  const size_t slash = p.find('/'), dash = p.find('-');
  i64 from = 0, to = max, step = 1;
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
  const List hours = CronStr2List(row.hour, 23), minutes = CronStr2List(row.min, 59);
  return hours.empty() || minutes.empty() ? "" : text("%02d:%02d", hours[0], minutes[0]);
}
/// The moments at which an event comes today, and today's weekday, where Sunday is 0. A row without moments or weekdays is a mistake in the
/// table.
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
double getCronEventLeftTime(const CronRow& row) {
  const auto [slots, today] = cronDay(row);
  const auto next = std::ranges::find_if(row.week, [t = today](i64 weekday) { return weekday >= t; });
  i64 days = 7 - (today - row.week.front());  // until the event's first day in the next week
  if (next != row.week.end()) days = *next - today;
  if (days > 0) return slots.front() + double(days) * Time::day - now();
  for (double slot : slots)
    if (slot > now()) return slot - now();
  return slots.front() + Time::day - now();  // counts as coming again tomorrow, whatever weekday that is
}
double getCronEventPassTime(const CronRow& row) {
  const auto [slots, today] = cronDay(row);
  i64 daysAgo = 7 - (row.week.back() - today);  // since the event's last day in the last week
  for (i64 weekday : row.week)
    if (weekday <= today) daysAgo = today - weekday;
  if (daysAgo > 0) return now() + double(daysAgo) * Time::day - slots.back();
  for (size_t i = slots.size(); i-- > 0;)
    if (slots[i] < now()) return now() - slots[i];
  return now() + Time::day - slots.back();  // counts as having come yesterday, whatever weekday that was
}
}  // namespace Time
