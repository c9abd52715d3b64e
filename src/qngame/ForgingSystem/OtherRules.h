#pragma once
#include "core/run/controller.h"

/// Stands for the rules of infusion, fusion, gems, props and zodiac until those are built: nothing of theirs can be done yet.
class OtherRules : public BaseController {
 public:
  bool judge(unsigned which) {
    ++asked[which];
    return answers & which;
  }
  unsigned answers = 0;
  std::map<unsigned, int> asked;
};
