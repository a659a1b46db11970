// Tests of the log and the crash reports that players can send to the developers.
#include <sys/resource.h>
#include <csignal>
#include <thread>
#include "engine/device/CrashReporter.h"
#include "engine/storage/Files.h"
#include "engine/storage/LogFile.h"
#include "tests/World.h"

using namespace engine;

static std::string Stored(const std::string& name) { return Files::ReadAllText(Files::DataFolder() + "/" + name); }

TEST(LogFile, HasTheLogOfThisRunAndThePreviousOne) {
  const world::CapturedLog quiet;
  for (const std::string run : {"first", "second"}) {
    LogFile log("Game 1.2");
    LogError(run + " settings are damaged");
    log.Open();
    LogWarning(run + " race");
    EXPECT_THAT(Stored("log.txt"),
        testing::MatchesRegex("Game 1.2, started at 20.*\nerror: " + run + " settings are damaged\nwarning: " + run + " race\n"));
  }
  EXPECT_THAT(Stored("log-previous.txt"), testing::HasSubstr("first race"));
}

TEST(LogFile, KeepsTheLatestLinesOfAnEndlessLog) {
  const world::CapturedLog quiet;
  LogFile log("Game 1.2");
  log.Open();
  for (int i = 0; i < 5000; ++i) LogError(std::string(1000, '.') + std::to_string(i));
  constexpr size_t maxTotalSize = 3 << 20;  // bytes
  EXPECT_LT(Stored("log.txt").size() + Stored("log-previous.txt").size(), maxTotalSize);
  EXPECT_THAT(Stored("log.txt"), testing::AllOf(testing::StartsWith("Game 1.2"), testing::EndsWith(".4999\n")));
}

TEST(LogFile, IgnoresErrorsOfTheDisk) {
  const std::string folder = Files::DataFolder();
  Files::WriteAllText(folder + "/file", "");
  Files::SetDataFolder(folder + "/file");  // a file can't contain files, not even for root
  world::CapturedLog logged;
  {
    LogFile log("Game 1.2");
    log.Open();
    LogError("a fault");
  }
  Files::SetDataFolder(folder);
  EXPECT_EQ(logged.lines, std::vector<std::string>{"error: a fault"});
}

// Calls itself until the stack is full. The condition is never true, but keeps the compiler from noticing.
static int Overflow(int depth) {
  volatile char room[1000] = {};
  return depth < 0 ? 0 : Overflow(depth + 1) + room[depth % 1000];
}

static void CallInvalidPointer() {
  static void (*volatile function)() = nullptr;
  function();
}

static void CrashInTwoThreads() {
  const auto crash = [] { std::raise(SIGSEGV); };
  std::thread first(crash), second(crash);
  first.join();
  second.join();
}

TEST(CrashReporter, KeepsTheLogWithTheStackAndLetsTheProgramCrash) {
  const std::string segfault = "a fault\ncrashed with SIGSEGV";
  const struct {
    int signal;
    void (*crash)();
    std::string lastLines;
  } cases[]{
      {SIGSEGV, [] { std::raise(SIGSEGV); }, segfault},
      {SIGSEGV, [] { Overflow(0); }, segfault},
      {SIGSEGV, CallInvalidPointer, segfault},
      {SIGSEGV, CrashInTwoThreads, segfault},
      {SIGABRT, [] { std::thread([] { throw std::runtime_error("no fuel"); }).join(); },
          "a fault\nerror: no fuel\ncrashed with SIGABRT"},
  };
  for (auto& c : cases) {
    const auto run = [&] {
      const rlimit noCoreDumps{};
      ::setrlimit(RLIMIT_CORE, &noCoreDumps);
      for (const int signal : {SIGSEGV, SIGABRT}) std::signal(signal, SIG_DFL);  // instead of the test program's own handler
      LogFile log("Game 1.2");
      log.Open();
      CrashReporter::Install();
      LogError("a fault");
      c.crash();
    };
    EXPECT_EXIT(run(), testing::KilledBySignal(c.signal), c.lastLines);  // the lines are also printed, in case the disk is full
    const std::string runningTimeAndStack = " after [0-9]+ s\n.*test-engine\\(.*\\+0x";  // the stack has this program's functions
    EXPECT_THAT(Stored("crash.txt"),
        testing::AllOf(
            testing::StartsWith("Game 1.2"), testing::HasSubstr(c.lastLines), testing::ContainsRegex(runningTimeAndStack)));
  }
  world::CapturedLog logged;
  LogFile("Game 1.2").Open();
  EXPECT_TRUE(logged.Has("crash.txt")) << "the first run after a crash mentions the report";
  logged.lines.clear();
  LogFile("Game 1.2").Open();
  EXPECT_FALSE(logged.Has("crash.txt"));
  EXPECT_TRUE(Files::Exists(Files::DataFolder() + "/crash.txt"));
}
