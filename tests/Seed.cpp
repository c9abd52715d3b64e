#include <gtest/gtest.h>

#include <cstdlib>

#include "base/chance.h"

/// Each test begins with the same luck, and one that fails says with which: SEED=7 build/debug/tests --gtest_filter=...
struct Luck : testing::EmptyTestEventListener {
  Luck() { testing::UnitTest::GetInstance()->listeners().Append(this); }
  void OnTestStart(const testing::TestInfo&) override { dice().seed(seed); }
  void OnTestEnd(const testing::TestInfo& test) override {
    if (test.result()->Failed()) std::printf("FAILED %s with SEED=%u\n", test.name(), seed);
  }
  const char* given = std::getenv("SEED");
  const unsigned seed = given ? unsigned(std::atoll(given)) : std::random_device()();
};
static const auto* luck = new Luck;  // the framework ends it
