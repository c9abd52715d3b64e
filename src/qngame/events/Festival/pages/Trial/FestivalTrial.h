#pragma once
#include "qngame/events/ActManager/Act.h"

/// A fight against a beast. Players have a few trials a day, and for a while after a payment trials are free.
struct FestivalTrial {
  enum Keys { FreeUntil = 1, Left = 5, MembersLeft };  // MembersLeft: further trials of players with a VIP level
  double freeUntil;
  bool free;
  i64 left;

  explicit FestivalTrial(const Act& act)
      : freeUntil(double(act.number(FreeUntil))),
        free(freeUntil > 0 && freeUntil >= std::floor(act.player->now())),
        left(act.number(Left) + act.number(MembersLeft)) {}
  Can canEnter() const { return free || left > 0 ? Can() : "条件不足，无法进入"; }
  bool isRed(const Act&) const { return bool(canEnter()); }
  bool operator==(const FestivalTrial&) const = default;
};
