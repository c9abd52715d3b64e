#pragma once
#include "qngame/events/ActManager/Act.h"
#include "qngame/shared/character/PlayerFacts.h"

/// A part of a festival, mostly a page, as it stands for a player.
struct FestivalPart {
  i64 type = 0, festival = 0;
  const Value* conf = nullptr;
  double begin = 0, end = 0;
  i64 told = 0;  // the stage that the server has told; 0: none, and the part is closed
  bool open = false;
  i64 stage() const { return std::max<i64>(1, told); }  // the stage whose tables are shown
};
std::vector<FestivalPart> getFestivalParts(const PlayerFacts& player);  // of all festivals that have been announced

/// Whether the player has come back after a long time. Such players see parts of a festival that others don't, and the other way round.
struct ReturningPlayer {
  enum Keys { Called = 13, Confirmed = 100 };  // Called: not 0 on a new server; 1 there while friends can be called back
  static constexpr i64 calls = 41;             // the part in which friends are called back; no festival's table lists it
  bool isBack, isOnNewServer, isServerOld, canCall, hasFirstPayment;

  explicit ReturningPlayer(const PlayerFacts& player);
  bool sees(i64 type) const;
};
/// What the platform knows of the account, before the server has confirmed it.
struct OldPlayerInfo {
  bool isOldPlayer = false, isAuth = false;
};
