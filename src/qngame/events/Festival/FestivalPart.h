#pragma once
#include "qngame/events/ActManager/Act.h"
#include "qngame/shared/character/PlayerFacts.h"

/// One of the things that a festival has, mostly a page, as it stands for a player.
struct FestivalPart {
  i64 type = 0, festival = 0;
  const Value* conf = nullptr;
  double begin = 0, end = 0;
  i64 told = 0;  // the stage that the server says, 0: none
  bool open = false;
  i64 stage() const { return std::max<i64>(1, told); }  // whose tables it shows
};
std::vector<FestivalPart> getFestivalParts(const PlayerFacts& player);  // of all festivals that have been announced

/// Who comes back after a long time has things that others don't see, and the other way round.
struct ReturningPlayer {
  enum Keys { Called = 13, Confirmed = 100 };  // Called: 1 while friends can be called back, else from a new server
  static constexpr i64 calls = 41;             // the part in which friends are called back: no festival carries it
  bool isBack, isOnNewServer, isServerOld, canCall, hasFirstPayment;

  explicit ReturningPlayer(const PlayerFacts& player);
  bool sees(i64 type) const;
};
/// What the platform knows of the account, before the server has confirmed it.
struct OldPlayerInfo {
  bool isOldPlayer = false, isAuth = false;
};
