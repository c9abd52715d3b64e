#pragma once
#include "qngame/shared/character/FactsController.h"

/// The answer to a question about facts. It is computed anew only after a change of facts, as badges ask 30 times a second.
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

/// Like Judged, with an answer for each of several things, by their numbers.
///   JudgedEach<bool> canRise{[](i64 line) { return stepOfArts({myself()}, line).isReady(); }};
template <class Answer> class JudgedEach {
 public:
  explicit JudgedEach(Answer (*is)(i64)) : is(is) {}
  Answer operator()(i64 which) {
    if (const i64 now = the<FactsController>().getChanges(); std::exchange(judged, now) != now) known.clear();
    const auto [at, fresh] = known.try_emplace(which);
    if (fresh) at->second = is(which);
    return at->second;
  }

 private:
  Answer (*is)(i64);
  i64 judged = 0;
  std::map<i64, Answer> known;
};
