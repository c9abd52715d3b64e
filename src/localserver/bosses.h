#pragma once
#include "localserver/gameserver.h"

/// The bosses of the local server: which stand on their maps, and what follows when one falls.
bool isOwnLand(i64 map);   // where each player meets its boss alone
bool isBoss(i64 monster);  // neither ordinary nor an elite
i64 doorOf(i64 monster);   // the level, turns and stage that the way to it asks, in one number; 0: it stands in the open
bool bossStands(Session& session, i64 monster);
bool isSoonBack(i64 monster);                      // a boss that can be hunted again and again
void bossKilled(Session& session, i64 monster);    // by the player
void renewCopy(Session& session, i64 map);         // where a young server gives each player his own: all of its bosses stand again
bool payForSpoils(Session& session, i64 monster);  // what a fallen boss takes; false: he can't, is told so, and it leaves nothing
double momentToday(Session& session, std::string_view hhmmss);
bool warnOfLand(Session& session, i64 map);                  // where all is far too strong; who asks again at once may go
bool payForWay(Session& session, i64 map);                   // into a realm that asks for something; false: he can't, and is told so
void bossRests(Session& session, i64 monster, i64 seconds);  // one without a boss map of its own

/// What makes a fallen monster leave everything once more; asked once for each that falls:
///   const MoreLoot wanted{[](Session& s, i64 monster) { return isBoss(monster); }};
struct MoreLoot : Registered<MoreLoot> {
  explicit MoreLoot(bool (*isDue)(Session&, i64 monster)) : Registered(0), isDue(isDue) {}
  bool (*isDue)(Session&, i64 monster);
};
