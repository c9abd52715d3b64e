#pragma once
#include "localserver/gameserver.h"

struct ActiveTeleport;

/// The bosses of the local server: which ones stand on their maps, and what follows when one falls.
bool isOwnLand(i64 map);          // whether each player meets the map's boss alone
bool isBoss(i64 monster);         // whether the monster is neither ordinary nor an elite
bool isOverlord(i64 monster);     // whether it is a boss of a kind that players call 霸主
i64 reqLevelOfLand(i64 monster);  // the level, turns and stage that the monster's map asks for, as one number (ReqLevel); 0: none
bool bossStands(Session& session, i64 monster);
bool isSoonBack(i64 monster);                      // whether it is a boss that can be hunted again and again
void bossKilled(Session& session, i64 monster);    // to be called when the player has killed the boss
void renewCopy(Session& session, i64 map);         // lets all bosses stand again if the map is a copy that a young server gives each player
bool payForSpoils(Session& session, i64 monster);  // takes the price of its loot; false if the player can't pay: there is no loot then
double momentToday(Session& session, std::string_view hhmmss);
/// If all bosses of the map are far too strong, warns the player and returns true. A player who tries again at once may go.
bool warnOfLand(Session& session, i64 map);
i64 mapOfTeleport(Session& session, const ActiveTeleport& place);  // the map to which this teleport leads now
bool payForWay(Session& session, i64 map);  // takes the price of the way into that map; if the player can't go, shows why and returns false
void keepBossAway(Session& session, i64 monster, i64 seconds);  // the boss stands again after that time

/// Returns whether a fallen monster drops all its loot a second time. Called once for each fallen monster, since the player may have only
/// some of these additional drops: then the call takes one of them.
///   const MoreLoot wanted{[](Session& s, i64 monster) { return isBoss(monster); }};
struct MoreLoot : Registered<MoreLoot> {
  explicit MoreLoot(bool (*takeIfDue)(Session&, i64 monster)) : Registered(0), takeIfDue(takeIfDue) {}
  bool (*takeIfDue)(Session&, i64 monster);
};
