#pragma once
#include "localserver/gameserver.h"
#include "qngame/shared/common/Awards.h"

class PlayerFacts;
/// Where a press does more than bring goods, it is done for the player in the last moment of the day, if the next one is too late. True
/// when there was something:
///   const LastMinute pages{[](Session& s, const PlayerFacts& then) { ... }};
struct LastMinute : Registered<LastMinute> {
  using Take = bool (*)(Session& s, const PlayerFacts& then);
  explicit LastMinute(Take take) : Registered(0), take(take) {}
  Take take;
};
/// What the player has earned, and only has to take.
struct EarnedPrize {
  std::string offer;  // no two are called alike, nor this week's and last week's: what is still there isn't given
  std::vector<Goods> goods;
  bool operator==(const EarnedPrize&) const = default;
};
/// Prizes that a feature holds ready for a while. Whatever is gone with the end of a day lies in the bag on the next one:
///   const Earned goals{[](const PlayerFacts& player, std::vector<EarnedPrize>& all) { ... }};
struct Earned : Registered<Earned> {
  using Add = void (*)(const PlayerFacts& player, std::vector<EarnedPrize>& all);
  explicit Earned(Add add) : Registered(0), add(add) {}
  Add add;
};
