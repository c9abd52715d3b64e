#pragma once
#include "qngame/shared/character/PlayerFacts.h"

/// A letter with goods that the player has bought. It is gone once they have taken the goods.
struct Letter {
  i64 id = 0;
  Item goods;
  i64 time = 0;  // when it was sent
  bool operator==(const Letter&) const = default;
};
struct Mailbox {
  explicit Mailbox(const PlayerFacts& who);
  std::vector<Letter> letters;  // the newest first
  bool operator==(const Mailbox&) const = default;
};
