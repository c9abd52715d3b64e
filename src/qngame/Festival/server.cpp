/*
 * Starts the festival on a player's day and tells the client about it on entering. The festival is
 * stored with the character, and its page stages lie among the server's module numbers under a
 * type of their own.
 */
#include "core/data/time.h"
#include "localserver/modules.h"
#include "qngame/ActManager/Act.h"
#include "qngame/Festival/FestivalController.h"
#include "qngame/shared/character/globalMessages.h"

/// This server holds the first festival, for five days from the player's first one on.
namespace {
constexpr i64 held = 1;
// The same type that the client reads, base plus festival id, so both sides must add the id alike.
Numbers& stagesOf(Session& s) { return s.character.part<Modules>().server[SYSTEMDATA_TYPE_FESTIVAL_STAGE + held]; }

const OnDay begin{15, [](Session& s) {
                    auto& festivals = s.character.part<std::vector<Festival>>();
                    // An ended festival stays in the list, so it is not started a second time.
                    if (!festivals.empty()) return;
                    constexpr double length = 5 * 86400;
                    // Counts from the start of the day and not from the login, so pages with a
                    // later start_day open at a change of day.
                    const double today = Time::getZoreTime(s.server.calendar.now());
                    festivals.push_back({held, today, today + length});
                    // A page opens only with a stage above 0.
                    for (auto& page : getFestivalTable(held)["modules"].list()) stagesOf(s).set(page["type"].number(), 1);
                  }};
const OnEnter tell{40, [](Session& s) {
                     s2c::festival_info info;
                     for (auto& f : s.character.part<std::vector<Festival>>())
                       info.festivals.push_back(f.id), info.begins.push_back(i64(f.begin)), info.ends.push_back(i64(f.end));
                     s2c::system_info stages{SYSTEMDATA_TYPE_FESTIVAL_STAGE + held, {}, {}, {}, {}};
                     for (auto& [page, stage] : stagesOf(s)) stages.keys.push_back(page), stages.values.push_back(stage);
                     s.send(info);
                     s.send(stages);
                   }};
}  // namespace
