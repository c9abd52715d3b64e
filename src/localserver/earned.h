#pragma once
#include "localserver/gameserver.h"
#include "qngame/shared/common/Awards.h"

class PlayerFacts;
/// Runs when a new day begins, and does what the player could still have done in the last moment of their last day (`then`), but can't do
/// any more. Returns whether there was anything to do. For prizes that only bring goods, Earned is enough.
///   const LastMinute pages{[](Session& s, const PlayerFacts& then) { ... }};
struct LastMinute : Registered<LastMinute> {
  using Act = bool (*)(Session& s, const PlayerFacts& then);
  explicit LastMinute(Act actForPlayer) : Registered(0), actForPlayer(actForPlayer) {}
  Act actForPlayer;
};
/// A prize that the player has earned, and has yet to take.
struct EarnedPrize {
  std::string offer;  // a unique name, and a new one for each week: a prize that is still offered on the next day isn't handed out
  std::vector<Goods> goods;
  bool operator==(const EarnedPrize&) const = default;
};
/// Prizes that a feature holds ready for a while. If a prize can't be taken any more when a day is over, the next day puts it into the bag:
///   const Earned goals{[](const PlayerFacts& player, std::vector<EarnedPrize>& all) { ... }};
struct Earned : Registered<Earned> {
  using Add = void (*)(const PlayerFacts& player, std::vector<EarnedPrize>& all);
  explicit Earned(Add add) : Registered(0), add(add) {}
  Add add;
};
