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
Now momentOf(const ActivityAge& age) {
  const auto& server = the<GameData>();
  return {Time::getweekday(age.curTime.value_or(server.getCurServerTime())), age.openDay.value_or(server.getServerStartDay()),
          age.mergeDay.value_or(server.getServerMergetDay()), age.mergeCnt.value_or(server.getServerMergetCnt()),
          age.crossServer ? *age.crossServer : ask(Ask::getKuafuActivity{crossServerSeason})};
}

/// Whether the server has reached that day, counted from that merge on or, if merge is 0, from the server's opening.
bool hasReached(i64 merge, i64 day, const Now& now) {
  if (!merge) return !day || day <= now.openDay;
  return std::pair(merge, day) <= std::pair(now.merges, now.mergeDay);
}
/// Whether the server has reached the activity's first day, and isn't beyond its last one.
bool isInWindow(const ActivityShowData& a, const Now& now) {
  const bool hasLastDay = a.mergeCntMax || a.mergeDayMax;
  const bool isOver = hasLastDay && hasReached(a.mergeCntMax, a.mergeDayMax + 1, now);
  return hasReached(a.mergeCnt, a.mergeDay, now) && !isOver;
}
constexpr i64 dragonCity = 18;  // a liveness_id
/// The war for the sand city is held on one day while the server is young, and on one day after each merge. From then on, the weekdays of
/// the table count.
bool isDayOfSandCity(const ActivityShowData& war, const Now& now) {
  if (now.isBattleDay()) return true;
  const bool isTooEarly = now.openDay < 7 || (now.mergeDay > 0 && now.mergeDay < 6);
  return !isTooEarly && now.isOneOf(war.time_day);
}
/// Whether an activity is left out today, although the table names this weekday. Players read the reason in time_desc, such as 开服第3天起.
bool isLeftOut(const ActivityShowData& a, const Now& now) {
  constexpr i64 nightBattle = 17;  // a liveness_id
  constexpr i64 sunday = 7;
  const bool isWarAcrossServers = now.merges && now.crossServer;
  if (a.liveness_id == dragonCity && !isWarAcrossServers) return true;  // the city is only fought for across servers
  if (a.liveness_id == nightBattle && isWarAcrossServers && now.weekday == sunday) return true;

  enum Id : i64 { FirstTemple = 6, FirstFeast = 11, PassionPoints = 59, NightAtHome = 60 };
  switch (a.id) {
    case FirstTemple: return now.openDay == 1;
    case FirstFeast: return now.openDay <= 2;
    case PassionPoints: return now.isBattleDay();
    case NightAtHome: return now.openDay == 1 || now.isBattleDay();
    default: return false;
  }
}
bool isHeld(const ActivityShowData& a, const Now& now) {
  constexpr i64 sandCity = 37;  // an id
  if (a.type == Activity_Type_Limit && a.id == sandCity) return isDayOfSandCity(a, now);
  return now.isOneOf(a.time_day) && !isLeftOut(a, now);
}

/// What windows show as the activity's prizes at present.
std::span<const i64> prizesOf(const ActivityShowData& activity) {
  std::span<const i64> prizes = activity.prize_item;
  i64 latest = 0;
  for (const auto settled : getConfig("ActivitySettleData", activity.id))
    for (const auto row : getConfig("ActivityMatterData", settled["matter_id"])) {
      const i64 since = row["since"];
      const bool isInForce = Time::getTimeByString(since) <= Time::now();
      if (!isInForce || since < latest) continue;
      latest = since;
      prizes = row["prize_item"];
    }
  return prizes;
}
Activity activityOf(const ActivityShowData& row, bool hasHours) {
  Activity a{&row};
  const auto momentOf = [](i64 hhmmss) { return Time::GetTodayTime() + Time::secondsOf(hhmmss); };
  if (hasHours) {
    a.startTamp = momentOf(row.time_start);
    a.endTamp = momentOf(row.time_end);
  }
  const auto prizes = prizesOf(row);
  a.prize_item.assign(prizes.begin(), prizes.end());
  return a;
}
std::optional<Activity> firstWith(i64 id, const std::vector<Activity>& all) {
  const auto found = std::ranges::find(all, id, [](auto& a) { return a->id; });
  return found == all.end() ? std::nullopt : std::optional(*found);
}
}  // namespace

std::vector<Activity> getActivityShowData(i64 type, const ActivityAge& age) {
  const Now now = momentOf(age);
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
std::optional<Activity> getActivityShowDataById(i64 id, i64 type) {
  if (type != Activity_Type_Limit) return {};  // an activity of another type would have no hours
  return firstWith(id, getAllActivityShowData(type));
}
/// Despite its name, looks for the id of the row, not for its liveness_id.
std::optional<Activity> getActDataByLivenId(i64 type, i64 id) { return firstWith(id, getAllActivityShowData(type)); }
std::vector<Activity> getLimmitDataByLiveId(i64 type, std::span<const i64> ids) {
  const auto held = getActivityShowData(type);
  std::vector<Activity> chosen;
  for (const i64 id : ids)
    if (auto a = firstWith(id, held)) chosen.push_back(std::move(*a));
  std::ranges::stable_sort(chosen, {}, [](auto& a) { return a->time_start; });
  return chosen;
}
/// Returns only the rows for today.
std::vector<Row> getLivenessData() {
  constexpr i64 passionPoints = 29, nightBattle = 36;
  const ActivityAge present;
  const Now now = momentOf(present);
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
bool checkOpenState(i64 firstDay, i64 lastDay, i64 fewestMerges, i64 mostMerges) {
  const auto& server = the<GameData>();
  const i64 merges = server.getServerMergetCnt();
  const i64 mergeDay = server.getServerMergetDay();
  if (merges > mostMerges) return false;
  const bool countsFromOpening = !firstDay;                                       // otherwise the days count from the last merge
  if (countsFromOpening) return merges || server.getServerStartDay() <= lastDay;  // after a merge, the last day no longer matters
  return merges >= fewestMerges && mergeDay >= firstDay && mergeDay <= lastDay;
}
