// Simulates a player in the weeks after the first days. The test only checks that the server accepts all rewards. Its output is for
// people to read: a line with the progress for each day, followed by its news.
#include <iostream>
#include "tests/Variables.h"
#include "tests/player/LongTests.h"
#include "tests/player/ProgressTable.h"
#include "tests/player/RegularPlayer.h"

// Saves the player's data now and then, beside the folder VEXA_ROAD_PLAYER, with its name followed by -day7 and so on.
TEST(RegularPlayer, DISABLED_PlaysForWeeks) {
  const std::string game = SelectedGame();
  ContinueGame(game);
  const int days = NumberVariable("DAYS", 60);
  const bool watchesAdverts = !TextVariable("ADVERTS").empty();
  RegularPlayer player(NumberVariable("SEED", 7), watchesAdverts);
  std::cout << "day\t" << ProgressTitles() << std::endl;
  for (int day = 1; day <= days; ++day) {
    const auto [progress, news] = player.PlayDay();
    std::cout << progress << std::endl;
    for (auto& line : news) {
      std::cout << "    " << line.substr(0, 300) << std::endl;
      EXPECT_EQ(line.find("can't have earned"), line.npos)
          << "the server doubts a reward; a server for several players would refuse it";
    }
    const bool isSaved = day == 2 || day == 7 || day == 14 || day % 30 == 0 || day == days;
    if (isSaved) SaveGame(game + "-day" + std::to_string(day));
  }
}
