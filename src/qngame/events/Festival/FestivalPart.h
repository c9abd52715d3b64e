#pragma once
#include "qngame/events/ActManager/Act.h"
#include "qngame/shared/character/PlayerFacts.h"

/// A part of a festival in its current state for one player. Most parts are pages.
struct FestivalPart {
  i64 type = 0, festival = 0;
  const Value* conf = nullptr;  // its entry in the festival's table
  double begin = 0, end = 0;
  i64 sentStage = 0;  // the stage that the server has sent; 0: the part is closed
  bool open = false;
  i64 stage() const { return std::max<i64>(1, sentStage); }  // the stage whose tables are in use
};
std::vector<FestivalPart> getFestivalParts(const PlayerFacts& player);  // the parts of all festivals that the server has announced

/// Players who have come back after a long time see some parts of a festival that others don't see, and the other way round.
struct ReturningPlayer {
  static constexpr i64 callingFriends = 41;  // the part for calling friends back, which no festival's table lists
  enum Keys {                                // keys of that part's numbers
    CallState = 13,                          // 0 on old servers; on new ones, 1 while the player can call friends back
    Confirmed = 100,                         // whether the server has confirmed that the player came back
  };
  bool isBack;                // whether the player has come back after a long time
  bool isOnNewServer;         // whether they came back to a new server instead of their old one
  bool isServerPastWeek;      // whether the server opened more than a week ago
  bool canCallFriends;        // whether they can call friends back
  bool hasFirstPaymentPrize;  // whether they have taken the prize for the first payment

  explicit ReturningPlayer(const PlayerFacts& player);
  bool sees(i64 type) const;
};
/// What the platform says about the account at the login. The server confirms a return by itself, with ReturningPlayer::Confirmed.
struct OldPlayerInfo {
  bool isOldPlayer = false;  // whether the account belongs to a former player
  bool isAuth = false;       // whether the platform has confirmed that this player has come back
};
