#pragma once
#include "qngame/shared/character/PlayerFacts.h"

/// Something that follows from facts, judged anew only after a change; badges ask it 30 times a second.
///   Judged medal{[] { return Medal(myself()).canRise(); }};
class Judged {
 public:
  explicit Judged(bool (*is)()) : is(is) {}
  bool operator()() {
    if (const i64 now = the<FactsController>().getChanges(); std::exchange(judged, now) != now) last = is();
    return last;
  }

 private:
  bool (*is)();
  i64 judged = 0;
  bool last = false;
};
