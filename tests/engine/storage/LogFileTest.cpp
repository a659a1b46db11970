/*
 * Checks that a LogFile takes in log lines from its construction on, stores them in log.txt when
 * it is opened, and keeps the earlier log in log-previous.txt. The tests log through LogError and
 * LogWarning and then read the stored files with Files.
 */
#include "engine/storage/Files.h"
#include "engine/storage/LogFile.h"
#include "tests/World.h"

using namespace engine;

static std::string Stored(const std::string& name) { return Files::ReadAllText(Files::DataFolder() + "/" + name); }

TEST(LogFile, AlsoHasTheLinesThatWereLoggedBeforeItWasOpen) {
  const world::CapturedLog quiet;
  LogFile log("Game 1.2");
  LogError("the settings are damaged");
  log.Open();
  LogWarning("a race");
  EXPECT_THAT(
      Stored("log.txt"), testing::MatchesRegex("Game 1.2, started at 20.*\nerror: the settings are damaged\nwarning: a race\n"));
}

TEST(LogFile, KeepsTheLogOfThePreviousRun) {
  const world::CapturedLog quiet;
  // The first LogFile is destroyed at the end of its round, before the second one opens and moves
  // the first log aside.
  for (const char* run : {"first run", "second run"}) {
    LogFile log("Game 1.2");
    log.Open();
    LogWarning(run);
  }
  EXPECT_THAT(Stored("log-previous.txt"), testing::HasSubstr("first run"));
  EXPECT_THAT(Stored("log.txt"), testing::HasSubstr("second run"));
}

TEST(LogFile, KeepsTheLatestLinesOfAnEndlessLog) {
  const world::CapturedLog quiet;
  LogFile log("Game 1.2");
  log.Open();
  const std::string kilobyte(1000, '.');
  // A line has about 1 kB, so 5000 of them make some 5 MB, several times the limit of one file.
  for (int i = 0; i < 5000; ++i) LogError(kilobyte + std::to_string(i));

  constexpr size_t maxSize = 1'100'000;  // bytes; a new file begins soon after 1 MB
  EXPECT_LT(Stored("log.txt").size(), maxSize);
  EXPECT_LT(Stored("log-previous.txt").size(), maxSize);
  EXPECT_THAT(Stored("log.txt"), testing::AllOf(testing::StartsWith("Game 1.2"), testing::EndsWith(".4999\n")));
}

TEST(LogFile, IgnoresErrorsOfTheDisk) {
  const std::string folder = Files::DataFolder();
  Files::WriteAllText(folder + "/file", "");
  Files::SetDataFolder(folder + "/file");  // a file can't contain files, not even for root
  const world::CapturedLog logged;
  LogFile log("Game 1.2");
  log.Open();
  LogError("a fault");
  Files::SetDataFolder(folder);
  // The failing file adds no line of its own to the log.
  EXPECT_EQ(logged.lines, std::vector<std::string>{"error: a fault"});
}
