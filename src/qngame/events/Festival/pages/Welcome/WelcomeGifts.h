#pragma once
#include "qngame/events/ActManager/Act.h"

/// Gifts for players who have come back after a long time: the festival's login gifts once more, and a red packet on each of its last days.
struct WelcomeGifts {
  enum Places { LoggedIn, Taken, PacketTaken };  // LoggedIn, Taken: the numbers of the first day; those of the others follow
  static constexpr i64 packetOperation = 99;     // gifts have the number of their day
  std::vector<Deal> offers;                      // the gift of each day; the last one is today's red packet
  i64 packetFrom;                                // the first day with a red packet
  i64 today;

  explicit WelcomeGifts(const Act& act);
  const auto& deals() const { return offers; }
  bool operator==(const WelcomeGifts&) const = default;
};
