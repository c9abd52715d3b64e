#pragma once
#include "localserver/gameserver.h"

/// The bosses of the local server: which stand on their maps, and what follows when one falls.
bool isOwnLand(i64 map);   // where each player meets its boss alone
bool isBoss(i64 monster);  // neither ordinary nor an elite
i64 doorOf(i64 monster);   // level, turns and stage that its land asks for, as one number (ReqLevel); 0: none
bool bossStands(Session& session, i64 monster);
bool isSoonBack(i64 monster);                      // a boss that can be hunted again and again
void bossKilled(Session& session, i64 monster);    // by the player
void renewCopy(Session& session, i64 map);         // if the map is a copy that a young server gives each player, all its bosses stand again
bool payForSpoils(Session& session, i64 monster);  // takes the price of its loot; false: the player can't pay, and it leaves nothing
double momentToday(Session& session, std::string_view hhmmss);
/// True, and the player is told so, if all bosses of the map are far too strong. A player who then tries again at once may go.
bool warnOfLand(Session& session, i64 map);
bool payForWay(Session& session, i64 map);  // takes the price of the way into that map; false: the player can't go, and is told why
void bossRests(Session& session, i64 monster, i64 seconds);  // keeps it away for that long; for bosses that no table of boss maps lists

/// Whether a fallen monster leaves all its loot a second time. Asked once for each that falls:
///   const MoreLoot wanted{[](Session& s, i64 monster) { return isBoss(monster); }};
struct MoreLoot : Registered<MoreLoot> {
  explicit MoreLoot(bool (*isDue)(Session&, i64 monster)) : Registered(0), isDue(isDue) {}
  bool (*isDue)(Session&, i64 monster);
};
