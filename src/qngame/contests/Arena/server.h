#pragma once
#include "localserver/belongings.h"
#include "localserver/dungeon.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "qngame/contests/Arena/Arena.h"
#include "qngame/shared/common/Can.h"

/// Both arenas on the local server: opponents are mirrors that it makes up.
namespace arena {
struct Opponent {
  i64 id = 0, look = 11, server = 1;
  std::string name{};
  i64 score = 0, place = 0;  // place: among the kings, or the first of all servers
  double strength = 1;       // beside the player's
  i64 combatOf(i64 own) const { return i64(double(own) * strength); }
};
Opponent opponentAt(i64 order);  // of all others, from 1
Opponent someone(i64 score);     // whoever comes along

/// The fight for which the player has been matched.
struct Match {
  std::optional<Opponent> opponent{};
  bool across = false;  // whose data the client has asked for last
  i64 battle = SuperKingRaceConst::CHALLENGE;
  i64 avenges = 0;  // the time of that fight
};
inline Match& matchOf(Session& s) { return s.character.passing<Match>(); }
/// Whoever has fallen has lost; else the stronger one, by what is left of both.
inline bool hasWon(const DungeonEnd& end, const Opponent& other) {
  return end.won || (end.own > 0 && end.own >= end.life * other.strength);
}

/// The last fights, the newest first.
template <class L> void remember(L& list, typename L::value_type value) {
  constexpr size_t kept = 20;
  list.insert(list.begin(), std::move(value));
  if (list.size() > kept) list.pop_back();
}

/// What waits for segments that the player has reached and falls out of, with so much score left: by a defeat, or the end of a season.
void giveFirstPrizes(Session& s, bool across, i64 left = 0);

// the king contest
Can matchAtHome(Session& s, i64 king);
void endAtHome(Session& s, const Match& match, bool won);
void spendChallenge(Session& s);
void buyChallenges(Session& s, i64 count);
// across servers
Can matchAcross(Session& s, i64 place);
void endAcross(Session& s, const Match& match, bool won);
}  // namespace arena
