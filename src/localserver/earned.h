#pragma once
#include "localserver/gameserver.h"
#include "qngame/shared/common/Awards.h"

class PlayerFacts;
/// For presses that do more than bring goods. When a day is over, this does for the player what they could still have done in its last
/// moment, and can't do any more. It returns whether there was anything to do:
///   const LastMinute pages{[](Session& s, const PlayerFacts& then) { ... }};
struct LastMinute : Registered<LastMinute> {
  using Take = bool (*)(Session& s, const PlayerFacts& then);
  explicit LastMinute(Take take) : Registered(0), take(take) {}
  Take take;
};
/// What the player has earned, and only has to take.
struct EarnedPrize {
  std::string offer;  // a unique name, for each week another one: a prize that is still offered on the next day isn't handed out
  std::vector<Goods> goods;
  bool operator==(const EarnedPrize&) const = default;
};
/// Prizes that a feature holds ready for a while. Those that can't be taken any more when a day is over are put into the bag on the next
/// one:
///   const Earned goals{[](const PlayerFacts& player, std::vector<EarnedPrize>& all) { ... }};
struct Earned : Registered<Earned> {
  using Add = void (*)(const PlayerFacts& player, std::vector<EarnedPrize>& all);
  explicit Earned(Add add) : Registered(0), add(add) {}
  Add add;
};
