/*
 * Using one of three items moves an end time forward in the session's Draughts part, and works()
 * compares that time with the server calendar. The experience and attribute bonuses ask works()
 * whenever they are evaluated, so take() and the tick call tellFight() after they change the end
 * times.
 */
#include "core/data/time.h"
#include "localserver/growth.h"
#include "localserver/useitem.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/item/ItemData.h"

/// What works for a while after it has been read or drunk. More of it works longer.
namespace {
constexpr i64 lesson = 60011101, warriorsDraught = 60015201, guardsDraught = 60015202;
struct Draughts {
  std::map<i64, i64> ends;  // by item
};
// An item that was never used gets an end of 0 here, which counts as worn off.
bool works(Session& s, i64 item) { return double(s.character.part<Draughts>().ends[item]) > s.server.calendar.now(); }

template <i64 Item, i64 Minutes> void take(Session& s, i64) {
  const i64 now = i64(s.server.calendar.now());
  i64& end = s.character.part<Draughts>().ends[Item];
  // Time left over is kept: with 4 minutes remaining, a 10-minute draught ends 14 minutes from
  // now, while a past end counts from now.
  end = std::max(end, now) + 60 * Minutes;
  s.send(s2c::server_tip{text("%s生效中，剩余%s分钟", getItemName(Item), (end - now) / 60)});
  tellFight(s);
}
const UseItem all[] = {{lesson, take<lesson, 60>}, {warriorsDraught, take<warriorsDraught, 10>}, {guardsDraught, take<guardsDraught, 10>}};
const MoreExperience fourfold{[](Session& s) { return works(s, lesson) ? i64(300) : 0; }};

/// By the level, for whoever fights.
const Gives strength{[](Session& s, bool) {
  using enum Attr;
  Attributes gained;
  // At level 80, each listed attribute gets 800, however many draughts were taken.
  const auto gives = [&](i64 item, std::initializer_list<Attr> what) {
    if (works(s, item))
      for (Attr a : what) gained[a] = double(10 * s.character.level);
  };
  gives(warriorsDraught, {atk_min, atk_max, matk_min, matk_max, datk_min, datk_max});
  gives(guardsDraught, {def_min, def_max, mdef_min, mdef_max});
  return gained;
}};
/// Whatever has worn off takes its strength along.
const OnTick wearOff{150, [](GameServer& server, double) {
                       // The short-circuit leaves ended entries of sessions outside the game in
                       // place, and tellFight() runs only where something was erased.
                       for (auto& s : server.getSessions())
                         if (s->inGame && std::erase_if(s->character.part<Draughts>().ends,
                                                        [&](auto& e) { return double(e.second) <= server.calendar.now(); }))
                           tellFight(*s);
                     }};
}  // namespace
