#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>

#include <thread>

#include "onlineclient.h"

namespace {
constexpr const char* folderOfChild = "KILLED_CLIENT_FOLDER";

/// Starts this program again, as a client that only updates itself.
pid_t spawnClient(const OnlineClient& at) {
  std::vector<std::string> environment = {
      ::text("%s=%s", folderOfChild, at.folder.string()),
      ::text("CLIENT_UpdateURL=%s", at.resources.getUrl()),
      ::text("CLIENT_ServerWebUrl=%s", at.web.getUrl()),
      ::text("CLIENT_WebUrl=%s", at.web.getUrl()),
      "CLIENT_WEB_KEY=key of the tests",
  };
  std::vector<std::string> arguments = {"client", "--gtest_filter=*DISABLED_runsAsClient", "--gtest_also_run_disabled_tests",
                                        "--gtest_brief=1"};
  const auto pointers = [](std::vector<std::string>& all) {
    std::vector<char*> out;
    for (auto& s : all) out.push_back(s.data());
    out.push_back(nullptr);
    return out;
  };
  posix_spawn_file_actions_t silent;
  ::posix_spawn_file_actions_init(&silent);
  ::posix_spawn_file_actions_addopen(&silent, 1, "/dev/null", O_WRONLY, 0);
  pid_t child = 0;
  const int failed = ::posix_spawn(&child, "/proc/self/exe", &silent, nullptr, pointers(arguments).data(), pointers(environment).data());
  ::posix_spawn_file_actions_destroy(&silent);
  if (failed) throw Error("no second client");
  return child;
}
/// Lets a client update itself for that long, and then kills it. If it has ended by itself before, returns its exit status.
std::optional<int> runFor(std::chrono::milliseconds life, const OnlineClient& at) {
  const pid_t child = spawnClient(at);
  std::this_thread::sleep_for(life);
  int status = 0;
  if (::waitpid(child, &status, WNOHANG) == child) return status;
  ::kill(child, SIGKILL);
  ::waitpid(child, &status, 0);
  return {};
}
}  // namespace

/// Not a test, but the program that spawnClient() starts: a client that updates itself, and ends before the login.
TEST(KilledUpdate, DISABLED_runsAsClient) {
  ::Run process;
  Game& game =
      openProcess(process, {.writable = std::getenv(folderOfChild), .screen = false, .clock = Clock::Kind::Stepped, .log = Log::Silent});
  game.boot();
  const auto isUpdated = [] { return maybe<WebUtil>() != nullptr; };  // this service, which logs in, only exists after the update
  while (!isUpdated()) {
    the<Clock>().step(0.05);
    game.frame();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
}

// Whenever the client is killed, every file on its disk must be whole, and the next start must download only what is still missing.
TEST(KilledUpdate, leavesWholeFilesAndContinues) {
  OnlineClient at;
  constexpr int files = 60, atOnce = 6;  // atOnce: how many files the client downloads at the same time
  const auto name = [](int i) { return ::text("config/%s.tsv", i); };
  const auto content = [](int version, int i) {
    return ::text("%s of %s ", version, i) + std::string(20000, char('a' + i % 26)) + " whole";
  };
  at.resources.server().setSpeed(300'000);
  for (int version : {1, 2}) {
    at.resources.change([&](Resources& r) {
      r.version["updataVersion"] = version;
      for (int i = 0; i < files; ++i) r.update[name(i)] = {content(version, i)};
    });
    at.resources.server().takeLog();
    int kills = 0;
    std::optional<int> status;  // of the first client that lives long enough to finish the update
    for (auto life = std::chrono::milliseconds(150); !status; life = life * 7 / 5) {
      status = runFor(life, at);
      if (!status) ++kills;
      for (int i = 0; i < files; ++i) {
        const std::string found = at.read(name(i));
        const std::string older = version == 1 ? "none" : content(version - 1, i);
        const bool isWhole = found == content(version, i) || found == older;
        ASSERT_TRUE(isWhole) << name(i) << " is damaged when the client is killed after " << life.count() << " ms: " << found.size()
                             << " bytes";
      }
    }
    EXPECT_EQ(*status, 0);
    EXPECT_GT(kills, 2);
    for (int i = 0; i < files; ++i) EXPECT_EQ(at.read(name(i)), content(version, i));
    const auto fetched = std::ranges::count_if(at.resources.server().takeLog(), [](auto& a) { return a.find(".tsv") != a.npos; });
    EXPECT_LE(fetched, files + kills * atOnce);
  }
}
