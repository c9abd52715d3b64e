#pragma once
#include "qngame/contests/Guild/Guild.h"

/// The defence of the guild's war flag, in rounds of five waves each. Every round that is won reaches a higher tier of prizes. The player
/// may try again until the last round is won; in all, a day brings the prize of the best tier that they reach.
struct FlagDefence {
  explicit FlagDefence(const PlayerFacts& who);
  struct Tier {
    i64 level = 0, wave = 0;  // wave: the last one that has to be beaten
    std::vector<Item> prize{};
    bool isReached = false;  // today
    bool operator==(const Tier&) const = default;
  };
  std::vector<Tier> tiers{};
  i64 best = 0;      // the best tier that the player has reached today
  i64 flagLife = 0;  // the whole life of the flag, which grows with the guild's level
  Can canBegin{};
  bool operator==(const FlagDefence&) const = default;
  /// What the tier brings beyond the best one of the day.
  std::vector<Item> newPrizeOf(i64 tier) const;
};
constexpr DailyCount flagTierOfTheDay{MODULE_TYPE_GUILD, GUILD_FLAG_TIER};
