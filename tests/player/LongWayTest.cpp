// Simulates a player in the weeks after the first days. The test only checks that the player can always continue, and that the
// server accepts all rewards. Its output is for people to read.
#include <filesystem>
#include <iostream>
#include <ranges>
#include "engine/core/Option.h"
#include "engine/storage/Files.h"
#include "game/profile/UserData.h"
#include "tests/player/LongPlayer.h"
#include "tests/player/LongTests.h"
#include "tools/CrowdedTexts.h"

using namespace engine;

// Saves copies of the player's data after 2, 7 and 14 days, every 30 days and at the end. They stand beside the folder
// VEXA_ROAD_PLAYER and have its name, followed by -day7 and so on.
TEST(LongWay, DISABLED_GoesOnForWeeks) {
  const std::string data = TextVariable("PLAYER");
  ASSERT_NE(data, "") << "VEXA_ROAD_PLAYER must name the data folder of a player past the tutorials";
  NewPlayer::CopyData(data);
  const int days = NumberVariable("DAYS", 60);
  const bool watchesAdverts = !TextVariable("ADVERTS").empty();
  LongPlayer player(NumberVariable("SEED", 7), watchesAdverts);
  std::cout << LongPlayer::ProgressColumns() << std::endl;
  for (int day = 1; day <= days; ++day) {
    player.PlayADay();
    std::cout << player.progressLine << std::endl;
    for (auto& line : player.news) {
      std::cout << "    " << line.substr(0, 300) << std::endl;
      EXPECT_EQ(line.find("can't have earned"), line.npos)
          << "the server doubts a reward; a server for several players would refuse it";
    }
    const bool isSaved = day == 2 || day == 7 || day == 14 || day % 30 == 0 || day == days;
    if (isSaved) {
      const std::string copy = data + "-day" + std::to_string(day);
      Files::Delete(copy);
      std::filesystem::copy(Files::DataFolder(), copy, std::filesystem::copy_options::recursive);
    }
  }
}

// A player who doesn't know the game continues the game of another player, using only what is visible.
TEST(LongWay, DISABLED_CanBeTakenUpByAnybody) {
  constexpr int missions = 4;
  LoadPlayer();
  NewPlayer player(1280, 720, "en_GB");
  player.Launch();
  const auto clearedMissions = [] { return Storage::User().MissionsData().TotalMissionsCleared(); };
  ASSERT_TRUE(player.PlayUntil([] { return Storage::User().IsLoggedIn(); })) << player.DescribeScreen();
  for (int mission = 0; mission < missions; ++mission) {
    const int before = clearedMissions();
    ASSERT_TRUE(player.PlayUntil([&] { return clearedMissions() > before; })) << player.DescribeScreen();
    std::cout << NewPlayer::DescribeProgress() << std::endl;
  }
}

// Selects errors, texts that don't fit (from --crowded), and elements that flicker (from --unsteady).
static bool IsProblem(const std::string& line) {
  const auto has = [&](const char* part) { return line.find(part) != line.npos; };
  return line.starts_with("error") || has(" shrinks to ") || has(" overlaps ") || line.ends_with(" is too long") || has(" (frame ");
}

// Presses, turns and closes the game at random. Afterwards it must still be playable, and the problems are listed.
TEST(LongWay, DISABLED_StandsARestlessHand) {
  LoadPlayer();
  const char* const arguments[] = {"test-player", "--crowded", "--unsteady"};
  Option::Parse(3, arguments);
  world::CapturedLog logged;
  NewPlayer player(720, 1280, "en_GB");
  player.Launch();
  // Runs frames of 1/60 s, as for most players, and looks for crowded texts.
  player.runFrame = [](double seconds) {
    for (; seconds > .001; seconds -= 1 / 60.) RunFrame(1 / 60.);
    LogCrowdedTexts(int(Clock::frame));
  };
  constexpr int presses = 1500;
  EXPECT_TRUE(player.PressRandomly(presses, uint32_t(NumberVariable("SEED", 1)))) << player.DescribeScreen();
  if (HasFailure()) {
    constexpr size_t lastLines = 30;
    const size_t hidden = logged.lines.size() - std::min(logged.lines.size(), lastLines);
    for (const std::string& line : logged.lines | std::views::drop(hidden)) std::cout << line << std::endl;
  }
  player.runFrame = RunFrame;
  EXPECT_TRUE(player.PlayUntil(IsOnRaceScreen)) << player.DescribeScreen();
  for (auto& [name, count] : player.RandomPresses()) {
    const bool hasNeverWorked = count.vain == count.all;
    if (hasNeverWorked) std::cout << count.all << " presses in vain: " << name << std::endl;
  }
  PrintCounted(logged.lines, IsProblem);
}
