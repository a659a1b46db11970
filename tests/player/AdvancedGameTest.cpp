// Continues the game of an advanced player, first like a newcomer, then by pressing anything. See tests/README.md.
#include <iostream>
#include <ranges>
#include "engine/core/Option.h"
#include "game/profile/UserData.h"
#include "game/profile/UserMissionsData.h"
#include "tests/Variables.h"
#include "tests/player/LongTests.h"
#include "tests/player/NewPlayer.h"
#include "tools/CrowdedTexts.h"

using namespace engine;

// The newcomer uses only what is visible.
TEST(AdvancedGame, DISABLED_CanBeContinuedByANewcomer) {
  constexpr int missions = 4;
  ContinueSelectedGame();
  NewPlayer player(1280, 720, "en_GB");
  player.Launch();
  ASSERT_TRUE(player.PlayUntil([] { return Storage::User().IsLoggedIn(); })) << player.DescribeScreen();
  const auto clearedMissions = [] { return Storage::User().MissionsData().TotalMissionsCleared(); };
  for (int mission = 0; mission < missions; ++mission) {
    const int before = clearedMissions();
    ASSERT_TRUE(player.PlayUntil([&] { return clearedMissions() > before; })) << player.DescribeScreen();
    std::cout << NewPlayer::DescribeProgress() << std::endl;
  }
}

// ---- random presses

// Runs frames of 1/60 s, as for most players, and looks for crowded texts.
static void RunAndCheckTexts(double seconds) {
  constexpr double frameTime = 1 / 60.;
  for (; seconds > .001; seconds -= frameTime) RunFrame(frameTime);
  LogCrowdedTexts(int(Clock::frame));
}

// Selects errors, texts that don't fit (from --crowded), and elements that flicker (from --unsteady).
static bool IsProblem(const std::string& line) {
  const auto has = [&](const char* part) { return line.find(part) != line.npos; };
  return line.starts_with("error") || has(" shrinks to ") || has(" overlaps ") || line.ends_with(" is too long") || has(" (frame ");
}

static void PrintEnd(const std::vector<std::string>& log) {
  constexpr size_t lines = 30;
  const size_t skipped = log.size() - std::min(log.size(), lines);
  for (const std::string& line : log | std::views::drop(skipped)) std::cout << line << std::endl;
}

// Presses elements, turns the device and restarts the game at random. Afterwards the game must still be playable. Also lists
// problems, and elements that never do anything.
TEST(AdvancedGame, DISABLED_SurvivesRandomPresses) {
  constexpr int presses = 1500;
  ContinueSelectedGame();
  const char* const arguments[] = {"test-player", "--crowded", "--unsteady"};
  Option::Parse(int(std::size(arguments)), arguments);
  const world::CapturedLog log;
  NewPlayer player(720, 1280, "en_GB");
  player.Launch();
  player.runFrame = RunAndCheckTexts;
  EXPECT_TRUE(player.PressRandomly(presses, uint32_t(NumberVariable("SEED", 1)))) << player.DescribeScreen();
  if (HasFailure()) PrintEnd(log.lines);

  player.runFrame = RunFrame;
  EXPECT_TRUE(player.PlayUntil(IsOnRaceScreen)) << player.DescribeScreen();
  for (auto& [name, count] : player.RandomPresses())
    if (count.vain == count.all) std::cout << count.all << " presses in vain: " << name << std::endl;
  PrintCounted(log.lines, IsProblem);
}
