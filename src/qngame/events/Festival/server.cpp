#include "core/data/time.h"
#include "localserver/modules.h"
#include "localserver/today.h"
#include "qngame/events/ActManager/Act.h"
#include "qngame/events/Festival/FestivalController.h"
#include "qngame/shared/character/globalMessages.h"

/// The local server holds all festivals that have a table, one after the other, from the player's first day on.
namespace {
const Kept<std::vector<Festival>> kept{"Festivals", "std::vector<Festival>"};

void sendFestivals(Session& s) {
  s2c::festival_info info;
  for (auto& f : s.character.part<std::vector<Festival>>()) {
    info.festivals.push_back(f.id);
    info.begins.push_back(i64(f.begin));
    info.ends.push_back(i64(f.end));
    s2c::system_info stages{SYSTEMDATA_TYPE_FESTIVAL_STAGE + f.id, {}, {}, {}, {}};
    for (auto& [page, stage] : s.character.part<Modules>().server[stages.type]) {
      stages.keys.push_back(page);
      stages.values.push_back(stage);
    }
    s.send(stages);
  }
  s.send(info);
}
/// How many days a festival lasts: as many as it has login gifts, or a week if it has none.
double daysOf(const Value& pages) {
  constexpr i64 loginGifts = 1;
  for (auto& page : pages.list())
    if (page["type"].number(0) == loginGifts) return double(page["stageConf"][1].list().size());
  return 7;
}
/// Players who come back after more than two weeks count as returning players until the next festival. No festival lasts two weeks, so a
/// new one always begins when such a player comes back.
void noteReturn(Session& s) {
  constexpr double longAbsence = 14 * Time::day;
  const double last = s.character.part<LastSeen>().time;
  const bool isReturning = last > 0 && s.server.calendar.now() - last > longAbsence;
  setModule(s, festivalModule(ReturningPlayer::callingFriends), ReturningPlayer::Confirmed, isReturning);
}
/// Where the player's numbers for the page are kept: in the module of its type, or in those that its table names. Modules that festivals
/// share with other features are left out.
std::set<i64> modulesOf(const Value& page) {
  std::set<i64> modules{festivalModule(page["type"].number(0))};
  for (auto field : {"module_key", "module_keys"})
    if (const Value& named = page[field]) modules.insert(literal<List>(named).begin(), literal<List>(named).end());
  std::erase_if(modules, [](i64 module) { return module < festivalModule(0); });
  return modules;
}
void forgetNumbers(Session& s, ModuleType module) {
  const Numbers former = s.character.part<Modules>().player[module];  // a copy, since setModule() changes the original
  for (auto& [key, value] : former) setModule(s, module, key, 0);
}
/// Begins a festival today, and sets the player's numbers for it to 0. On a merged server, its pages use their second tables.
void beginFestival(Session& s, i64 festival) {
  const i64 stage = s.server.calendar.mergeCount ? 2 : 1;
  const Value& pages = getFestivalTable(festival)["modules"];
  const double today = Time::getZoreTime(s.server.calendar.now());
  s.character.part<std::vector<Festival>>() = {{festival, today, today + daysOf(pages) * Time::day}};
  for (auto& page : pages.list()) {
    const i64 type = page["type"].number(0);
    s.character.part<Modules>().server[SYSTEMDATA_TYPE_FESTIVAL_STAGE + festival].set(type, stage);
    for (const i64 module : modulesOf(page)) forgetNumbers(s, ModuleType(module));
  }
}
const OnDay newDay{OnDay::Festivals, [](Session& s) {
                     const auto& held = s.character.part<std::vector<Festival>>();
                     const double now = s.server.calendar.now();
                     // if the clock was wrong when the last festival began, that moment may still be to come
                     const bool isOn = !held.empty() && now >= held.back().begin && now < held.back().end;
                     if (isOn) return;
                     noteReturn(s);
                     const i64 next = held.empty() ? 1 : held.back().id + 1;
                     beginFestival(s, getFestivalTable(next) ? next : 1);
                     if (s.inGame) sendFestivals(s);
                   }};
const OnEnter enter{OnEnter::Features, sendFestivals};

/// An empty list: this server has no friends whom the player could call back.
const OnEnter friends{OnEnter::Features, [](Session& s) { s.send(s2c::old_boys_call_info{}); }};
/// Nothing is left to do for returning players: noteReturn() has confirmed them.
const Answer<c2s::auth_old_user> confirm{[](Session& s, const c2s::auth_old_user&) {
  if (!moduleValue(s, festivalModule(ReturningPlayer::callingFriends), ReturningPlayer::Confirmed)) s.refuse("您不是回归玩家");
}};
}  // namespace
