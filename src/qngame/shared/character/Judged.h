#pragma once
#include "qngame/shared/character/FactsController.h"

/// The answer to a question about facts. It is computed anew only after a change of facts, as badges ask 30 times a second.
///   Judged medal{[] { return bool(Medal(myself()).canRise()); }};
class Judged {
 public:
  explicit Judged(bool (*judge)()) : judge(judge) {}
  bool operator()() {
    const i64 changes = the<FactsController>().getChanges();
    if (judgedAt != changes) {
      judgedAt = changes;
      answer = judge();
    }
    return answer;
  }

 private:
  bool (*judge)();
  i64 judgedAt = 0;  // how many changes there had been when the answer was computed
  bool answer = false;
};

/// Like Judged, with an answer for each of several things, by their numbers.
///   JudgedEach<bool> canRise{[](i64 line) { return stepOfArts({myself()}, line).isReady(); }};
template <class Answer> class JudgedEach {
 public:
  explicit JudgedEach(Answer (*judge)(i64)) : judge(judge) {}
  Answer operator()(i64 which) {
    const i64 changes = the<FactsController>().getChanges();
    if (judgedAt != changes) known.clear();
    judgedAt = changes;
    const auto [at, isNew] = known.try_emplace(which);
    if (isNew) at->second = judge(which);
    return at->second;
  }

 private:
  Answer (*judge)(i64);
  i64 judgedAt = 0;  // how many changes there had been when the known answers were computed
  std::map<i64, Answer> known;
};
