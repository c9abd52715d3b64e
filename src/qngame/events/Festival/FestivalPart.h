#pragma once
#include "qngame/events/ActManager/Act.h"
#include "qngame/shared/character/PlayerFacts.h"

/// A part of a festival in its current state for one player. Most parts are pages.
struct FestivalPart {
  i64 type = 0, festival = 0;
  const Value* conf = nullptr;
  double begin = 0, end = 0;
  i64 told = 0;  // the stage that the server has sent; 0: the part is closed
  bool open = false;
  i64 stage() const { return std::max<i64>(1, told); }  // the stage whose tables are in use
};
std::vector<FestivalPart> getFestivalParts(const PlayerFacts& player);  // the parts of all festivals that the server has announced

/// Players who have come back after a long time see some parts of a festival that others don't see, and the other way round.
struct ReturningPlayer {
  enum Keys { Called = 13, Confirmed = 100 };  // Called: 0 on old servers; on new ones, 1 while the player can call friends back
  static constexpr i64 calls = 41;             // the part for calling friends back, which no festival's table lists
  bool isBack, isOnNewServer, isServerOld, canCall, hasFirstPayment;

  explicit ReturningPlayer(const PlayerFacts& player);
  bool sees(i64 type) const;
};
/// What the platform says about the account, before the server has confirmed it.
struct OldPlayerInfo {
  bool isOldPlayer = false, isAuth = false;
};
