#pragma once
#include "localserver/gameserver.h"
#include "qngame/shared/character/PlayerFacts.h"

/// The numbers that features keep for the player, module by module, and those of the whole server.
struct Modules {
  std::map<i64, Numbers> player, server;
  std::map<i64, std::map<i64, std::string>> texts;  // texts that the whole server shares
};
/// Modules that the client may write, to keep something for itself. All others are changed by the server alone.
///   const KeptForClient seen{MODULE_TYPE_BOSS_NOTICE};
///   the<GlobalController>().remember(MODULE_TYPE_BOSS_NOTICE, keys, values);   soon after each change: in reset() it can't be sent
struct KeptForClient : Registered<KeptForClient> {
  KeptForClient(std::initializer_list<ModuleType> types) : Registered(0), types(types.begin(), types.end()) {}
  std::set<i64> types;
};

/// A group of numbers that a feature keeps for the player. A client that enters the game gets all of them, even if there are none yet.
///   const KeptNumbers scores{MODULE_TYPE_RXDR_DATA};
///   scores.raise(s, HUNT_SCORE_TODAY, gain);
struct KeptNumbers : Registered<KeptNumbers> {
  KeptNumbers(ModuleType type) : Registered(0), type(type) {}
  ModuleType type;
  i64 get(Session& session, i64 key) const;
  void set(Session& session, i64 key, i64 value) const;  // also sends the number to the client
  void raise(Session& session, i64 key, i64 by = 1) const { set(session, key, get(session, key) + by); }
  void claim(Session& session, i64 key, i64 n) const;  // marks prize n as claimed, for Numbers::claimed()
};

i64 moduleValue(Session& session, ModuleType type, i64 key);
void countToday(Session& session, const DailyCount& what, i64 times = 1);  // on a new day, the count begins at 0 again
void claimToday(Session& session, const DailyCount& prizes, i64 n);        // marks prize n as taken, for PlayerFacts::claimedToday()
void tellShared(Session& session, i64 type);                               // sends a module's numbers and texts of the whole server
void setShared(Session& session, SystemType type, i64 key, i64 value);     // a number of the whole server; also sends it
void setModule(Session& session, ModuleType type, i64 key, i64 value);     // also sends the number to the client
void setClaimed(Session& session, ModuleType type, i64 key, i64 n);        // marks prize n as claimed, for Numbers::claimed()
