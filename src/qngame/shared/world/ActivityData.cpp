#include "qngame/shared/world/ActivityData.h"

#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/world/ServerAge.h"

namespace {
struct Now {
  i64 weekday, openDay, mergeDay, merges;
  bool crossServer;
  bool holds(std::span<const i64> days) const {
    return std::ranges::any_of(days, [this](i64 day) { return day == 0 || day == weekday; });
  }
  bool isBattleDay() const { return openDay == 7 || mergeDay == 6; }  // the sand-city war is held instead of other events
};
Now nowOr(const ActivityAge& age) {
  const auto& server = the<GameData>();
  return {Time::getweekday(age.curTime.value_or(server.getCurServerTime())), age.openDay.value_or(server.getServerStartDay()),
          age.mergeDay.value_or(server.getServerMergetDay()), age.mergeCnt.value_or(server.getServerMergetCnt()),
          age.crossServer ? *age.crossServer : ask(Ask::getKuafuActivity{crossServerSeason})};
}

bool isInWindow(const ActivityShowData& a, const Now& now) {
  const bool begun = a.mergeCnt ? a.mergeCnt < now.merges || (a.mergeCnt == now.merges && a.mergeDay <= now.mergeDay)
                                : !a.mergeDay || a.mergeDay <= now.openDay;
  const bool over = a.mergeCntMax ? a.mergeCntMax < now.merges || (a.mergeCntMax == now.merges && a.mergeDayMax < now.mergeDay)
                                  : a.mergeDayMax && a.mergeDayMax < now.openDay;
  return begun && !over;
}
constexpr i64 dragonCity = 18;  // a liveness_id
bool isHeld(const ActivityShowData& a, const Now& now) {
  constexpr i64 nightBattle = 17;                                                                       // a liveness_id
  constexpr i64 firstTemple = 6, firstFeast = 11, sandCity = 37, passionPoints = 59, nightAtHome = 60;  // ids of activities
  constexpr i64 sunday = 7;
  if (a.type == Activity_Type_Limit && a.id == sandCity) {
    if (now.isBattleDay()) { return true; }
    if (now.openDay < 7 || (now.mergeDay > 0 && now.mergeDay < 6)) { return false; }
  } else if (a.liveness_id == dragonCity && !(now.merges && now.crossServer)) {
    return false;
  } else if (a.liveness_id == nightBattle && now.merges && now.crossServer && now.weekday == sunday) {
    return false;
  } else if (a.id == passionPoints || a.id == nightAtHome) {
    if (now.isBattleDay() || (a.id == nightAtHome && now.openDay == 1)) { return false; }
  } else if ((a.id == firstTemple && now.openDay == 1) || (a.id == firstFeast && now.openDay <= 2)) {
    return false;
  }
  return now.holds(a.time_day);
}

Activity today(const ActivityShowData& row, bool withMoments) {
  Activity a{&row};
  const auto moment = [](i64 hhmmss) { return Time::GetTodayTime() + Time::secondsOf(hhmmss); };
  if (withMoments) {
    a.startTamp = moment(row.time_start);
    a.endTamp = moment(row.time_end);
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
  const bool ordered = type == Activity_Type_Limit && !age.onlyCompareDay;
  std::vector<Activity> held;
  for (auto& row : table<ActivityShowData>().group(type))
    if (isInWindow(row, now) && isHeld(row, now)) held.push_back(today(row, ordered));
  // On the sixth day after a merge the dragon city is fought for on any weekday. If that is a Sunday, it would be listed twice.
  bool besieged = false;
  std::erase_if(held, [&](auto& a) { return a->liveness_id == dragonCity && std::exchange(besieged, true); });
  if (ordered) std::ranges::stable_sort(held, {}, [](auto& a) { return std::pair(a.startTamp, -a->priority); });
  return held;
}
std::vector<Activity> getAllActivityShowData(i64 type) {
  std::vector<Activity> all;
  for (auto& row : table<ActivityShowData>().group(type)) all.push_back(today(row, type == Activity_Type_Limit));
  return all;
}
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
    if (now.holds(row["time_day"]) && !((id == passionPoints || id == nightBattle) && now.isBattleDay())) held.push_back(row);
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
  if (!mergeStart) return (merges || server.getServerStartDay() <= mergeEnd) && merges <= cntEnd;
  return merges >= cntStart && merges <= cntEnd && mergeDay >= mergeStart && mergeDay <= mergeEnd;
}
