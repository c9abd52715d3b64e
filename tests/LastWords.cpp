#include <gtest/gtest.h>
#include <unistd.h>

#include <array>
#include <csignal>

/// A test that ends the whole program is named: ./check shows no names of those that run.
struct LastWords : testing::EmptyTestEventListener {
  LastWords() {
    testing::UnitTest::GetInstance()->listeners().Append(this);
    struct sigaction tell{};
    tell.sa_handler = [](int signal) {
      ::sigaction(signal, &before[size_t(signal)], nullptr);  // who comes back here ends as he would have
      [[maybe_unused]] const auto written = ::write(STDERR_FILENO, words.data(), words.size());
    };
    for (int signal : {SIGABRT, SIGSEGV}) ::sigaction(signal, &tell, &before[size_t(signal)]);
  }
  void OnTestStart(const testing::TestInfo& test) override {
    words = std::string("ENDED BY ") + test.test_suite_name() + "." + test.name() + "\n";
  }
  static inline std::string words;
  static inline std::array<struct sigaction, 32> before;
};
void endsWith(std::string_view what) { LastWords::words = text("ENDED BY %s\n", what); }
static const auto* lastWords = new LastWords;  // the framework ends it
