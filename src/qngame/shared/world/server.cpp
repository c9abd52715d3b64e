#include <set>

#include "core/data/time.h"
#include "localserver/activities.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/world/ActivityData.h"

namespace {
/// The activities that are on, as last sent to the client. Each is in the list by two numbers: numberOf() and its liveness_id.
struct Running {
  std::set<i64> activities;
  i64 second = 0;  // the second of server time at which they were last looked up
};
const Kept<Running> running{"Running"};
bool isEvent(i64 number) {
  return std::ranges::any_of(getAllActivityShowData(Activity_Type_Limit), [=](auto& a) { return a->liveness_id == number; });
}
/// The number that belongs only to this activity: usually its id. If that is also the liveness_id of an event, the activity is only known
/// by its own liveness_id. Otherwise that event would seem to be on.
i64 numberOf(const Activity& a) { return isEvent(a->id) ? a->liveness_id : a->id; }
bool hasNumber(const Activity& a, i64 number) { return a->liveness_id == number || numberOf(a) == number; }
/// Activities that have ended early. `until` says up to which moment each of them counts as over.
struct Decided {
  static constexpr double longest = 2 * Time::hour;
  std::map<i64, double> until;
  bool hasEndedEarly(const Activity& activity, double now) const {
    for (auto [number, overUntil] : until) {
      if (!hasNumber(activity, number)) continue;
      const bool isByWrongClock = overUntil > now + longest;  // endEarly() noted this while the clock was ahead
      if (now <= overUntil && !isByWrongClock) return true;
    }
    return false;
  }
};
const Kept<Decided> decided{"Decided"};
/// The activities that were held that many days ago; 0: those of today.
std::vector<Activity> heldOn(const ServerCalendar& calendar, i64 daysAgo) {
  const i64 mergeDay = calendar.mergeDay - daysAgo;  // 1: the day of the last merge
  const bool isBeforeLastMerge = daysAgo && calendar.mergeCount && mergeDay < 1;
  const i64 merges = isBeforeLastMerge ? calendar.mergeCount - 1 : calendar.mergeCount;
  return getActivityShowData(Activity_Type_Limit,
                             {.curTime = calendar.now() - double(daysAgo * Time::day),
                              .openDay = calendar.openDay - daysAgo,
                              .mergeDay = isBeforeLastMerge ? 0 : mergeDay,  // 0: nobody knows when the merge before the last one was
                              .mergeCnt = merges,
                              .crossServer = merges > 0,  // after a merge, the season of wars across servers always goes on
                              .onlyCompareDay = true});
}
std::set<i64> runningAt(const ServerCalendar& calendar, const Decided& decided) {
  const double now = calendar.now();
  const auto date = Time::breakDown(now);
  const i64 hhmmss = date.hour * 10000 + date.min * 100 + date.sec;
  std::set<i64> running;
  if (calendar.mergeCount) running.insert(crossServerSeason);  // has no hours: after a merge it always runs
  constexpr i64 today = 0;                                     // days ago
  for (auto& a : heldOn(calendar, today)) {
    const bool isOn = hhmmss >= a->time_start && hhmmss < a->time_end && !decided.hasEndedEarly(a, now);
    if (!isOn) continue;
    running.insert(numberOf(a));
    running.insert(a->liveness_id);  // features ask by either number
  }
  return running;
}
/// Sends which activities have begun or ended, once a second.
void sendChanges(Session& s) {
  auto& [known, lookedUpAt] = s.character.part<Running>();
  const i64 now = i64(s.server.calendar.now());
  if (lookedUpAt == now) return;
  lookedUpAt = now;
  auto running = runningAt(s.server.calendar, s.character.part<Decided>());
  for (const i64 activity : known)
    if (!running.contains(activity)) s.send(s2c::activity_status{.type = activity, .open = false});
  for (const i64 activity : running)
    if (!known.contains(activity)) s.send(s2c::activity_status{.type = activity, .open = true});
  known = std::move(running);
}
}  // namespace
bool isHeld(Session& s, i64 activity) {
  constexpr i64 updatedWithin = 2;  // seconds; while the player is in the game, the list is updated each second
  const auto& [known, lookedUpAt] = s.character.part<Running>();
  const bool isUpToDate = std::abs(i64(s.server.calendar.now()) - lookedUpAt) <= updatedWithin;
  if (isUpToDate) return known.contains(activity);
  return runningAt(s.server.calendar, s.character.part<Decided>()).contains(activity);
}
Hours hoursOf(Session& s, i64 activity) {
  const double now = s.server.calendar.now();
  const double today = Time::getZoreTime(now);
  for (auto& a : getAllActivityShowData(Activity_Type_Limit)) {
    const double end = today + Time::secondsOf(a->time_end);
    if (hasNumber(a, activity) && isHeld(s, numberOf(a)) && end > now) return {today + Time::secondsOf(a->time_start), end};
  }
  return {};  // the event isn't held today, or is over
}
Hours lastHoursOf(Session& s, i64 activity) {
  const auto& calendar = s.server.calendar;
  const double now = calendar.now();
  for (i64 daysAgo = 0; daysAgo <= 7 && daysAgo < calendar.openDay; ++daysAgo) {
    const double date = Time::getZoreTime(now) - double(daysAgo * Time::day);
    Hours last;
    for (auto& a : heldOn(calendar, daysAgo)) {
      if (!hasNumber(a, activity)) continue;
      const double end = date + Time::secondsOf(a->time_end);
      const bool isOver = end <= now;
      if (isOver && end > last.end) last = {date + Time::secondsOf(a->time_start), end};
    }
    if (last.end) return last;
  }
  return {};
}
double endOf(Session& s, i64 activity) { return hoursOf(s, activity).end; }
bool isVisitOver(Session& s, i64 activity, double& ends) {
  const double endOfPresentEvent = endOf(s, activity);  // 0: the event isn't on
  if (!ends) ends = endOfPresentEvent;
  return !endOfPresentEvent || ends != endOfPresentEvent;
}
void endEarly(Session& s, i64 activity) { s.character.part<Decided>().until[activity] = s.server.calendar.now() + Decided::longest; }
namespace {
const OnEnter enter{OnEnter::Features, [](Session& s) {
                      s.character.part<Running>() = {};  // so that all activities that are on now are sent
                      sendChanges(s);
                    }};
const OnTick hours{OnTick::Activities, sendChanges};
}  // namespace
