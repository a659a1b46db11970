// Tests of the reports that players can send to the developers after a crash. Each crash happens in a process of its own.
#include <sys/resource.h>
#include <csignal>
#include <thread>
#include "engine/device/CrashReporter.h"
#include "engine/storage/Files.h"
#include "engine/storage/LogFile.h"
#include "tests/World.h"

using namespace engine;

static std::string ReportPath() { return Files::DataFolder() + "/crash.txt"; }

// Starts the log and the crash reporter as the game does, then crashes.
static void RunUntilCrash(void (*crash)()) {
  const rlimit noCoreDumps{};
  ::setrlimit(RLIMIT_CORE, &noCoreDumps);
  for (const int signal : {SIGSEGV, SIGABRT}) std::signal(signal, SIG_DFL);  // removes the handlers of the test program
  LogFile log("Game 1.2");
  log.Open();
  CrashReporter::Install();
  LogError("a fault");
  crash();
}

// Expects that the crash ends the program with this signal, and that the report has the log, its last lines and the stack.
static void ExpectReport(void (*crash)(), int signal, const std::string& lastLines) {
  EXPECT_EXIT(RunUntilCrash(crash), testing::KilledBySignal(signal), lastLines);  // the terminal gets the lines, too
  const std::string report = Files::ReadAllText(ReportPath());
  EXPECT_THAT(report, testing::StartsWith("Game 1.2"));
  EXPECT_THAT(report, testing::HasSubstr("error: a fault\n" + lastLines + " after "));
  EXPECT_THAT(report, testing::ContainsRegex("test-engine\\(.*\\+0x")) << "the stack has no function of this program";
}

TEST(CrashReporter, ReportsAnInvalidAccess) {
  ExpectReport([] { std::raise(SIGSEGV); }, SIGSEGV, "crashed with SIGSEGV");
}

// Calls itself until the stack is full. The condition is never true, but keeps the compiler from noticing.
static int OverflowStack(int depth) {
  volatile char room[1000] = {};
  return depth < 0 ? 0 : OverflowStack(depth + 1) + room[depth % 1000];
}
TEST(CrashReporter, ReportsAStackOverflow) {
  ExpectReport([] { OverflowStack(0); }, SIGSEGV, "crashed with SIGSEGV");
}

TEST(CrashReporter, ReportsACallOfANullPointer) {
  const auto crash = [] {
    static void (*volatile function)() = nullptr;
    function();
  };
  ExpectReport(crash, SIGSEGV, "crashed with SIGSEGV");
}

TEST(CrashReporter, ReportsOneOfTwoCrashesAtTheSameTime) {
  const auto crashTwice = [] {
    const auto crash = [] { std::raise(SIGSEGV); };
    std::thread first(crash), second(crash);
    first.join();
    second.join();
  };
  ExpectReport(crashTwice, SIGSEGV, "crashed with SIGSEGV");
}

TEST(CrashReporter, ReportsAnExceptionThatNobodyCatches) {
  const auto crash = [] { std::thread([] { throw std::runtime_error("no fuel"); }).join(); };
  ExpectReport(crash, SIGABRT, "error: no fuel\ncrashed with SIGABRT");
}

TEST(CrashReporter, TheNextRunMentionsTheReport) {
  EXPECT_EXIT(RunUntilCrash([] { std::raise(SIGSEGV); }), testing::KilledBySignal(SIGSEGV), "");
  world::CapturedLog logged;
  LogFile("Game 1.2").Open();
  EXPECT_TRUE(logged.Has("crash.txt"));

  logged.lines.clear();
  LogFile("Game 1.2").Open();
  EXPECT_FALSE(logged.Has("crash.txt")) << "mentioned again";
  EXPECT_TRUE(Files::Exists(ReportPath()));
}
