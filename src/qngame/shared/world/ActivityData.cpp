#include "qngame/shared/world/ActivityData.h"

#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/world/ServerAge.h"

namespace {
struct Now {
  i64 weekday, openDay, mergeDay, merges;
  bool crossServer;
  bool isOneOf(std::span<const i64> weekdays) const {
    return std::ranges::any_of(weekdays, [this](i64 day) { return day == 0 || day == weekday; });  // 0: every day
  }
  bool isBattleDay() const { return openDay == 7 || mergeDay == 6; }  // the sand-city war is held instead of other events
};
/// The given moment and age; the present ones where `age` has no value.
Now nowOr(const ActivityAge& age) {
  const auto& server = the<GameData>();
  return {Time::getweekday(age.curTime.value_or(server.getCurServerTime())), age.openDay.value_or(server.getServerStartDay()),
          age.mergeDay.value_or(server.getServerMergetDay()), age.mergeCnt.value_or(server.getServerMergetCnt()),
          age.crossServer ? *age.crossServer : ask(Ask::getKuafuActivity{crossServerSeason})};
}

/// Whether the server has reached the activity's first day, and isn't beyond its last one.
bool isInWindow(const ActivityShowData& a, const Now& now) {
  const std::pair sinceMerge(now.merges, now.mergeDay);
  const bool hasBegun = a.mergeCnt ? std::pair(a.mergeCnt, a.mergeDay) <= sinceMerge : !a.mergeDay || a.mergeDay <= now.openDay;
  const bool isOver = a.mergeCntMax ? std::pair(a.mergeCntMax, a.mergeDayMax) < sinceMerge : a.mergeDayMax && a.mergeDayMax < now.openDay;
  return hasBegun && !isOver;
}
constexpr i64 dragonCity = 18;  // a liveness_id
/// Besides the weekdays of the table, some activities depend on the server's age, as players read in time_desc: 开服第3天起.
bool isHeld(const ActivityShowData& a, const Now& now) {
  constexpr i64 nightBattle = 17;                                                                       // a liveness_id
  constexpr i64 firstTemple = 6, firstFeast = 11, sandCity = 37, passionPoints = 59, nightAtHome = 60;  // ids of activities
  constexpr i64 sunday = 7;
  const bool isDayOfWeek = now.isOneOf(a.time_day);
  if (a.type == Activity_Type_Limit && a.id == sandCity) {
    const bool isTooEarly = now.openDay < 7 || (now.mergeDay > 0 && now.mergeDay < 6);
    return now.isBattleDay() || (!isTooEarly && isDayOfWeek);
  }
  const bool isWarAcrossServers = now.merges && now.crossServer;
  if (a.liveness_id == dragonCity && !isWarAcrossServers) return false;  // this siege, unlike sandCity, is one of several servers
  if (a.liveness_id == nightBattle && isWarAcrossServers && now.weekday == sunday) return false;
  if ((a.id == passionPoints || a.id == nightAtHome) && now.isBattleDay()) return false;
  if ((a.id == firstTemple || a.id == nightAtHome) && now.openDay == 1) return false;
  if (a.id == firstFeast && now.openDay <= 2) return false;
  return isDayOfWeek;
}

Activity activityOf(const ActivityShowData& row, bool hasHours) {
  Activity a{&row};
  const auto momentOf = [](i64 hhmmss) { return Time::GetTodayTime() + Time::secondsOf(hhmmss); };
  if (hasHours) {
    a.startTamp = momentOf(row.time_start);
    a.endTamp = momentOf(row.time_end);
  }
  a.prize_item.assign(row.prize_item.begin(), row.prize_item.end());
  return a;
}
std::optional<Activity> firstWith(i64 id, const std::vector<Activity>& all) {
  const auto found = std::ranges::find(all, id, [](auto& a) { return a->id; });
  return found == all.end() ? std::nullopt : std::optional(*found);
}
}  // namespace

std::vector<Activity> getActivityShowData(i64 type, const ActivityAge& age) {
  const Now now = nowOr(age);
  const bool hasHours = type == Activity_Type_Limit && !age.onlyCompareDay;
  std::vector<Activity> held;
  for (auto& row : table<ActivityShowData>().group(type))
    if (isInWindow(row, now) && isHeld(row, now)) held.push_back(activityOf(row, hasHours));
  // On the sixth day after a merge, the dragon city is fought for on any weekday. If that is a Sunday, two rows are about the same siege:
  // keeps the first.
  const auto isSiege = [](auto& a) { return a->liveness_id == dragonCity; };
  const auto siege = std::ranges::find_if(held, isSiege);
  if (siege != held.end()) held.erase(std::remove_if(siege + 1, held.end(), isSiege), held.end());
  if (hasHours) std::ranges::stable_sort(held, {}, [](auto& a) { return std::pair(a.startTamp, -a->priority); });
  return held;
}
std::vector<Activity> getAllActivityShowData(i64 type) {
  std::vector<Activity> all;
  for (auto& row : table<ActivityShowData>().group(type)) all.push_back(activityOf(row, type == Activity_Type_Limit));
  return all;
}
/// No activity has another type than Activity_Type_Limit. Despite its name, getActDataByLivenId() looks for the id of the row.
std::optional<Activity> getActivityShowDataById(i64 id, i64 type) {
  return type == Activity_Type_Limit ? getActDataByLivenId(type, id) : std::nullopt;
}
std::optional<Activity> getActDataByLivenId(i64 type, i64 id) { return firstWith(id, getAllActivityShowData(type)); }
std::vector<Activity> getLimmitDataByLiveId(i64 type, std::span<const i64> ids) {
  const auto held = getActivityShowData(type);
  std::vector<Activity> chosen;
  for (const i64 id : ids)
    if (auto a = firstWith(id, held)) chosen.push_back(std::move(*a));
  std::ranges::stable_sort(chosen, {}, [](auto& a) { return a->time_start; });
  return chosen;
}
std::vector<Row> getLivenessData() {
  constexpr i64 passionPoints = 29, nightBattle = 36;
  const Now now = nowOr({});
  std::vector<Row> held;
  for (const auto row : getConfig("LivenessData")) {
    const i64 id = row["id"];
    const bool isLeftOut = (id == passionPoints || id == nightBattle) && now.isBattleDay();  // the sand-city war is held instead
    if (now.isOneOf(row["time_day"]) && !isLeftOut) held.push_back(row);
  }
  return held;
}

i64 getServerDay() {
  const i64 opened = the<GameData>().getOpenTimeStamp();
  return opened ? Time::daysBetween(double(opened), Time::now()) : 0;
}
bool checkOpenState(i64 mergeStart, i64 mergeEnd, i64 cntStart, i64 cntEnd) {
  const auto& server = the<GameData>();
  const i64 merges = server.getServerMergetCnt(), mergeDay = server.getServerMergetDay();
  if (!mergeStart) {
    // Here, mergeEnd is a day since the server's opening. A merge opens the thing again.
    const bool isEarlyEnough = merges || server.getServerStartDay() <= mergeEnd;
    return isEarlyEnough && merges <= cntEnd;
  }
  return merges >= cntStart && merges <= cntEnd && mergeDay >= mergeStart && mergeDay <= mergeEnd;
}
