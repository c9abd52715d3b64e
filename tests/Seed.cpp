#include <gtest/gtest.h>

#include <cstdlib>

#include "base/chance.h"

/// Each test begins with the same seed, so that a failure can be repeated. Other seeds are tried by hand:
///   for ((s = 0; s < 50; ++s)); do SEED=$s build/debug/tests --gtest_brief=1 || echo $s; done
struct Luck : testing::EmptyTestEventListener {
  Luck() { testing::UnitTest::GetInstance()->listeners().Append(this); }
  void OnTestStart(const testing::TestInfo&) override { dice().seed(seed); }
  void OnTestEnd(const testing::TestInfo& test) override {
    if (test.result()->Failed()) std::printf("FAILED %s with SEED=%u\n", test.name(), seed);
  }
  const char* given = std::getenv("SEED");
  const unsigned seed = given ? unsigned(std::atoll(given)) : 1;
};
static const auto* luck = new Luck;  // the test framework deletes it
