// Plays the weeks after the first days. The test only checks that the game goes on and that the server believes all rewards; its
// output is for people to read.
#include <filesystem>
#include <iostream>
#include "engine/core/Program.h"
#include "engine/storage/Files.h"
#include "game/profile/UserData.h"
#include "tests/Variables.h"
#include "tests/player/LongPlayer.h"
#include "tests/player/NewPlayer.h"
#include "toolkit/framework/UIScreenManager.h"
#include "tools/CrowdedTexts.h"

using namespace engine;

// Saves copies of the player's data after 2, 7 and 14 days, every 30 days and at the end. They stand beside the folder
// VEXA_ROAD_PLAYER and have its name, followed by -day7 and so on.
TEST(LongWay, DISABLED_GoesOnForWeeks) {
  const std::string data = TextVariable("PLAYER");
  ASSERT_NE(data, "") << "VEXA_ROAD_PLAYER must name the data folder of a player past the tutorials";
  const int days = NumberVariable("DAYS", 60);
  NewPlayer::CopyData(data);
  const bool watchesAdverts = !TextVariable("ADVERTS").empty();
  LongPlayer player(NumberVariable("SEED", 7), watchesAdverts);
  std::cout << LongPlayer::ProgressColumns() << std::endl;
  for (int day = 1; day <= days; ++day) {
    player.PlayADay();
    std::cout << player.progressLine << std::endl;
    for (auto& line : player.news) {
      std::cout << "    " << line.substr(0, 300) << std::endl;
      EXPECT_EQ(line.find("can't have earned"), line.npos) << "the server has cut an honest reward";
    }
    if (day == 2 || day == 7 || day == 14 || day % 30 == 0 || day == days) {
      const std::string copy = data + "-day" + std::to_string(day);
      Files::Delete(copy);
      std::filesystem::copy(Files::DataFolder(), copy, std::filesystem::copy_options::recursive);
    }
  }
}

// A player who doesn't know the game continues VEXA_ROAD_DAYS later, using only what is visible.
TEST(LongWay, DISABLED_CanBeTakenUpByAnybody) {
  const std::string data = TextVariable("PLAYER");
  const int days = NumberVariable("DAYS", 0);
  ASSERT_NE(data, "") << "VEXA_ROAD_PLAYER must name the data folder of a player";
  ASSERT_GT(days, 0) << "VEXA_ROAD_DAYS must be a number of days";
  NewPlayer::CopyData(data);
  NewPlayer::SetClockAhead(days);
  NewPlayer player(1280, 720, "en_GB");
  player.Launch();
  const auto cleared = [] { return Storage::User().MissionsData().TotalMissionsCleared(); };
  ASSERT_TRUE(player.PlayUntil([] { return Storage::User().IsLoggedIn(); })) << player.DescribeScreen();
  for (int more = 0; more < 4; ++more) {
    const int before = cleared();
    ASSERT_TRUE(player.PlayUntil([&] { return cleared() > before; })) << player.DescribeScreen();
    std::cout << NewPlayer::DescribeProgress() << std::endl;
  }
}

// Presses, turns and closes the game at random. Afterwards it must still be playable, and the errors are listed.
TEST(LongWay, DISABLED_StandsARestlessHand) {
  const std::string data = TextVariable("PLAYER");
  ASSERT_NE(data, "") << "VEXA_ROAD_PLAYER must name the data folder of a player past the tutorials";
  NewPlayer::CopyData(data);
  NewPlayer::SetClockAhead(NumberVariable("DAYS", 0));
  const char* const arguments[] = {"test-player", "--crowded", "--unsteady"};
  Option::Parse(3, arguments);
  world::CapturedLog logged;
  NewPlayer player(720, 1280, "en_GB");
  player.Launch();
  player.runFrame = [](double seconds) {
    for (; seconds > .001; seconds -= 1 / 60.) RunFrame(1 / 60.);  // at the frame rate of players
    LogCrowdedTexts(int(Clock::frame));
  };
  EXPECT_TRUE(player.PressRandomly(1500, uint32_t(NumberVariable("SEED", 1)))) << player.DescribeScreen();
  if (HasFailure())
    for (size_t i = logged.lines.size() - std::min<size_t>(logged.lines.size(), 30); i < logged.lines.size(); ++i)
      std::cout << logged.lines[i] << std::endl;
  player.runFrame = RunFrame;
  const auto isRacing = [] { return UIScreenManager::CurrentScreen() == UIScreenType::Game; };
  EXPECT_TRUE(player.PlayUntil(isRacing)) << player.DescribeScreen();
  for (auto& [name, presses] : player.RandomPresses())
    if (presses.vain == presses.all) std::cout << presses.all << " presses in vain: " << name << std::endl;
  std::map<std::string, int> messages;
  for (const std::string& line : logged.lines)
    if (line.starts_with("error") || line.find(" shrinks to ") != line.npos || line.find(" overlaps ") != line.npos ||
        line.ends_with(" is too long") || line.find(" (frame ") != line.npos)
      ++messages[line.substr(0, 300)];
  for (auto& [line, times] : messages) std::cout << times << " x " << line << std::endl;
}
