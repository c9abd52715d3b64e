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
  i64 score = 0, place = 0;     // place: among the kings, or among the first three of all servers
  double strength = 1;          // times as strong as the player
  i64 clothes = 0, weapon = 0;  // item types; 0: not known
  i64 combatOf(i64 own) const { return i64(double(own) * strength); }
};
Opponent opponentAt(i64 order);    // the player at this place among all others, from 1
Opponent randomPlayer(i64 score);  // somebody with about this score

/// The fight for which the player has been matched.
struct Match {
  std::optional<Opponent> opponent{};
  bool across = false;  // whether the client has last asked for data of the arena across servers
  i64 battle = SuperKingRaceConst::CHALLENGE;
  i64 timeOfAvengedFight = 0;  // if this fight is a revenge
};
inline Match& matchOf(Session& s) { return s.character.temporary<Match>(); }
/// Whether the player has won. If nobody has fallen when the player skips the rest of the fight or the time is up, the fighter with more
/// life left wins. A rival's life counts for more the stronger the rival is. The player's life counts a quarter more: most of the first
/// blows hit the player, who catches up later. Without that, players who skip a fight would often lose one that they would have won.
inline bool hasWon(const DungeonEnd& end, const Opponent& other) {
  constexpr double catchingUp = 1.25;
  return end.won || (end.playerLife > 0 && end.playerLife * catchingUp >= end.foesLife * other.strength);
}

/// Adds a fight to the last ones, the newest first.
template <class L> void remember(L& list, typename L::value_type value) {
  constexpr size_t kept = 20;
  list.insert(list.begin(), std::move(value));
  if (list.size() > kept) list.pop_back();
}

/// Gives the prizes of segments that the player has reached and now loses, by a defeat or at the end of a season.
void giveSegmentPrizes(Session& s, bool across, i64 scoreLeft = 0);

// the king contest
Can matchAtHome(Session& s, i64 king);
void endAtHome(Session& s, const Match& match, bool won);
void spendChallenge(Session& s);
void addBoughtChallenges(Session& s, i64 count);
// across servers
Can matchAcross(Session& s, i64 place);
void endAcross(Session& s, const Match& match, bool won);
}  // namespace arena
