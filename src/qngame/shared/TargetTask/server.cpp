/*
 * Keeps the numbers behind goals on the local server. Kills and events raise a count in
 * MODULE_TYPE_ACHIEVEMENT through countGoal() and setGoal(), which also tell the client the type
 * that moved; countForEver() and the login days write to other modules without that message. Time
 * online is stored in the character together with the moment it was sent, and a new visit
 * continues it from the last tick that saw the player.
 */
#include "localserver/additions.h"
#include "localserver/bosses.h"
#include "localserver/goals.h"
#include "localserver/modules.h"
#include "localserver/today.h"
#include "localserver/world.h"
#include "qngame/shared/TargetTask/messages.h"
#include "qngame/shared/world/leaving.h"

void countGoal(Session& s, i64 type, i64 by) { setGoal(s, type, moduleValue(s, MODULE_TYPE_ACHIEVEMENT, type) + by); }
void setGoal(Session& s, i64 type, i64 count) {
  if (TargetRule::all().contains(type)) throw Error(text("a TargetRule measures goals of type %s, so counting them has no effect", type));
  // An unchanged count ends here, so it neither replaces the type counted last nor sends a
  // message.
  if (moduleValue(s, MODULE_TYPE_ACHIEVEMENT, type) == count) return;
  constexpr i64 last = 0;  // under this key stands the type that was counted last
  setModule(s, MODULE_TYPE_ACHIEVEMENT, type, count);
  setModule(s, MODULE_TYPE_ACHIEVEMENT, last, type);
  s.send(s2c::count_type_info{TARGET_TASK_SYS_ACHIEVE, type});
}
void countForEver(Session& s, CommonCount what, i64 by) {
  setModule(s, MODULE_TYPE_COMMON_COUNT, what, moduleValue(s, MODULE_TYPE_COMMON_COUNT, what) + by);
}
namespace {
struct Events {
  std::map<i64, double> counted;  // when each type of event was last counted
};
const Kept<Events> events{"Events"};
}  // namespace
// However often this is called during one event, it counts once. Only a call that counts moves the
// stored time: after one at second 10000, a call at 13000 is dropped, and one at 13700 counts.
void countEvent(Session& s, i64 type) {
  constexpr double longest = 3600;  // seconds that an event lasts at most
  auto& counted = s.character.part<Events>().counted[type];
  const double now = s.server.calendar.now();
  // If `counted` lies an hour or more ahead, the computer's clock was wrong then: the event counts.
  if (std::abs(now - counted) < longest) return;
  counted = now;
  countGoal(s, type);
}

static const OnDay loginDays{OnDay::Counts, [](Session& s) {
                               setModule(s, MODULE_TYPE_LOGIN_DAYS, LOGIN_DAYS_TOTAL,
                                         moduleValue(s, MODULE_TYPE_LOGIN_DAYS, LOGIN_DAYS_TOTAL) + 1);
                             }};

namespace {
const Kept<s2c::online_today> onlineToday{"online_today"};
const Kept<LastSeen> lastSeen{"LastSeen"};
void setOnlineToday(Session& s, i64 seconds) {
  // Both fields must change together, since at() adds the time since `told` to `seconds`.
  auto& online = s.character.part<s2c::online_today>() = {seconds, i64(s.server.calendar.now())};
  s.send(online);
}
const OnTick presence{OnTick::Features, [](Session& s) { s.character.part<LastSeen>().time = s.server.calendar.now(); }};
const OnDay onlineAnew{OnDay::Counts, [](Session& s) { setOnlineToday(s, 0); }};
// The break itself is left out: 600 seconds sent at 1000, with the player last seen at 1060, give
// 660. This has to read LastSeen before a new tick overwrites it.
const OnEnter resumeOnlineTime{OnEnter::Growth, [](Session& s) {
                                 const auto& lastSent = s.character.part<s2c::online_today>();
                                 const i64 secondsWhenLastSeen = lastSent.at(s.character.part<LastSeen>().time);
                                 // If the clock has been set back, secondsWhenLastSeen is too small.
                                 setOnlineToday(s, std::max(lastSent.seconds, secondsWhenLastSeen));
                               }};
}  // namespace

static const OnKill bosses{[](Session& s, i64 monster) {
  if (!isBoss(monster)) return;
  countGoal(s, BossesKilled);
  if (isAcrossServers(World(s).getMap())) countGoal(s, CrossServerBossesKilled);
}};

static const KeptNumbers ofGoals[] = {{MODULE_TYPE_MONSTER_WANTED}, {MODULE_TYPE_TIME_LIMIT_TARGET}, {MODULE_TYPE_ACHIEVEMENT_LEVEL},
                                      {MODULE_TYPE_CBTQ},           {MODULE_TYPE_LEGEND_VIP},        {MODULE_TYPE_ACHIEVEMENT},
                                      {MODULE_TYPE_LEGEND_TASK}};
