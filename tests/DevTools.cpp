/*
 * Exercises the developers' tools from end to end: each test starts a tool, causes something that
 * it should notice and then checks the text that comes out. The allocation recorder and the
 * profiler write to a report file, which the fixture reads back, while dumps are caught in the log
 * and the slow-click message and the overlay are read from widgets. The recorders are shared
 * through the<...>(), so a recording has to be ended before the next check can rely on it.
 */
#include <gtest/gtest.h>

#include "core/devtools/dump.h"
#include "core/devtools/memdetect.h"
#include "core/devtools/memoryutil.h"
#include "core/ui/keyboard.h"
#include "localserver/temporaryfolder.h"
#include "localserver/testclient.h"
#include "platform/os/clock.h"
#include "platform/os/files.h"
#include "platform/widget/screen.h"

namespace {
struct DevTools : testing::Test, TestClient {
  std::string report = the<Files>().getWritablePath() / "memAlloc.csv";
  // A missing report gives a word instead of an exception, so searches in it simply fail and the
  // failure message shows why.
  std::string written() { return Files::readAt(report).value_or("nothing"); }
};
}  // namespace

TEST_F(DevTools, theRecorderNamesTheLinesThatAllocate) {
  auto& recorder = the<Memdetect>();
  if (!recorder.allocations()) GTEST_SKIP() << "the sanitizer has its own allocator";
  recorder.StartRecordAlloc();
  for (int i = 0; i < 100; ++i) the<TimerManager>().addTimer([] {}, 1000);  // lets the list of timers grow
  recorder.StopRecordAllocAndDumpStat(report);
  const std::string lines = written();
  // The second line is the first row of data, so this also demands that the timers' file comes
  // first in the report.
  EXPECT_TRUE(lines.starts_with("fileLine, count, mem K, avg K\ntimer.")) << lines;
  recorder.StopRecordAllocAndDumpStat(report + "2");  // nothing has been recorded since
  EXPECT_FALSE(Files::readAt(report + "2"));
}

/// The function keys of developers begin and end recordings. Each recorder would record the other, so only one runs at a time.
TEST_F(DevTools, oneRecorderEndsTheOther) {
  const auto press = [](int key) { dispatch(Event::DeveloperKey{functionKey(key)}); };
  const TemporaryFolder here;
  const auto before = std::filesystem::current_path();
  // The working folder belongs to the whole process. The checks below are EXPECT, not ASSERT, so
  // that a failure still reaches the line that restores it.
  std::filesystem::current_path(here.path);  // the reports go to the folder in which the client runs
  press(9);
  EXPECT_TRUE(std::filesystem::is_empty(here.path)) << "F9 has nothing to write before F8";
  press(8);
  press(11);
  EXPECT_FALSE(the<MemoryUtil>().stop()) << "F11 should have ended the recording of F8";
  press(8);
  press(12);
  EXPECT_FALSE(the<MemoryUtil>().stop()) << "F12 should have ended it, too";
  std::filesystem::current_path(before);
}

static void leaveMemoryBehind(std::vector<std::string>& kept) {
  // About 1 MB in 100 blocks. The caller owns the vector, so the memory is still in use when the
  // profiler prints its report.
  for (int i = 0; i < 100; ++i) kept.emplace_back(10000, ' ');
}
TEST_F(DevTools, theProfilerNamesWhatUsesMemory) {
  auto& profiler = the<MemoryUtil>();
  const auto called = reinterpret_cast<void*>(leaveMemoryBehind);
  std::vector<std::string> kept;
  profiler.Init();
  // The profiler is told of calls by address, and each enter() needs its leave(). Two nested pairs
  // around one real call must give Count=2.
  profiler.enter(called);
  profiler.enter(called);  // as if the function called itself
  leaveMemoryBehind(kept);
  profiler.leave(called);
  profiler.leave(called);
  profiler.PrintAllLog(report);
  EXPECT_NE(written().find("leaveMemoryBehind"), std::string::npos) << written();
  EXPECT_NE(written().find("Count=2"), std::string::npos) << "both calls must be counted: " << written();
}
TEST_F(DevTools, aDumpShowsTheWholeStruct) {
  struct Inner {
    std::string name;
  };
  struct Row {
    i64 a;
    List list;
    Inner inner;
    std::optional<i64> none;
  };
  std::string lines;
  the<Log>().also = [&](auto, auto line) { lines += std::string(line) + "\n"; };
  dump(Row{1, {20, 30}, {"剑"}, {}}, "t");
  EXPECT_TRUE(lines.starts_with("dump from: ")) << lines;
  // The first line is cut off and checked only by its beginning. Members come sorted by name, not
  // as declared, and list entries count from 1. Simple values are padded to the longest name: "a"
  // gets four extra spaces to match "inner".
  EXPECT_EQ(lines.substr(lines.find('\n') + 1),
            "- \"t\" = {\n"
            "-     \"a\"     = 1\n"
            "-     \"inner\" = {\n"
            "-         \"name\" = \"剑\"\n"
            "-     }\n"
            "-     \"list\" = {\n"
            "-         1 = 20\n"
            "-         2 = 30\n"
            "-     }\n"
            "-     \"none\"  = nothing\n"
            "- }\n");
}
TEST_F(DevTools, aSlowClickIsShownOnTheScreen) {
  Widget& slow = the<Screen>().getRoot().add(std::make_unique<Widget>(Widget::Kind::Button, "btnSlow"));
  slow.setSize(100, 40);
  slow.clicked = [&slow] {
    slow.removeSelf();  // the message must name the button even if it is gone
    const double end = processorTime() + 0.04;
    while (processorTime() < end) continue;
  };
  the<Config>().Debug = the<Config>().ProfilerEnabled = true;
  EXPECT_EQ(the<Screen>().click(slow), "");
  step(0.2);
  EXPECT_NE(text("QuestionView", "lab").find("btnSlow Clicked"), std::string::npos);
}
TEST_F(DevTools, theOverlayShowsFrameTimeAndLastErrorAndOpensTheGmView) {
  the<Config>().SHOWMEM = true;
  restart();
  Widget& root = the<Screen>().getRoot();
  ::report("here", Error("no such thing"));
  // That makes 24 frames, enough to pass the first refresh.
  step(1.2);  // in frames of 50 ms; the overlay is refreshed each second
  EXPECT_NE(root.child("memory").text->find("frame:50.0 ms"), std::string::npos) << *root.child("memory").text;
  EXPECT_EQ(*root.child("fault").text, "here: no such thing");
  EXPECT_EQ(the<Screen>().click(root.child("btnGm")), "");
  EXPECT_TRUE(the<ViewManager>().isOpened("GmView"));
  // The error was reported on purpose, so it must not stay in the list after the test.
  errors().clear();
}
