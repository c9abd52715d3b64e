#include <gtest/gtest.h>
#include <unistd.h>

#include <array>
#include <csignal>

#include "base/trace.h"

/// If a test crashes the whole program, prints its name: ./check doesn't show which test is running.
struct LastWords : testing::EmptyTestEventListener {
  LastWords() {
    testing::UnitTest::GetInstance()->listeners().Append(this);
    traceFaults();
    struct sigaction action{};
    action.sa_handler = [](int signal) {
      ::sigaction(signal, &before[size_t(signal)], nullptr);
      [[maybe_unused]] const auto written = ::write(STDERR_FILENO, words.data(), words.size());
      ::raise(signal);  // passes the signal on to traceFaults(), which names the line
    };
    action.sa_flags = SA_ONSTACK;
    for (int signal : {SIGABRT, SIGSEGV}) ::sigaction(signal, &action, &before[size_t(signal)]);
  }
  void OnTestStart(const testing::TestInfo& test) override {
    words = std::string("ENDED BY ") + test.test_suite_name() + "." + test.name() + "\n";
  }
  static inline std::string words;
  static inline std::array<struct sigaction, 32> before;
};
/// For a test that tries many things in turn: if the program crashes, it prints this instead of the test's name.
void setLastWords(std::string_view what) { LastWords::words = text("ENDED BY %s\n", what); }
static const auto* lastWords = new LastWords;  // the test framework deletes it
