// The weeks after the first days. It asks for no more than that they go on; what they bring is for a person to read.
#include <filesystem>
#include <iostream>
#include "engine/storage/Files.h"
#include "tests/game/LongPlayer.h"

using namespace engine;

// VEXA_ROAD_PLAYER: the data folder of somebody past the lessons; it isn't changed. What they have after 2, 7, 14, 30 days and at
// the end lies beside it, as FOLDER-day7. VEXA_ROAD_DAYS: 60, if it says nothing else.
TEST(LongWay, DISABLED_GoesOnForWeeks) {
  const char *from = getenv("VEXA_ROAD_PLAYER"), *wanted = getenv("VEXA_ROAD_DAYS");
  ASSERT_TRUE(from) << "VEXA_ROAD_PLAYER must name the data folder of a player past the lessons";
  const int days = wanted ? std::atoi(wanted) : 60;
  const auto keep = std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing;
  std::filesystem::copy(from, Files::DataFolder(), keep);
  LongPlayer player;
  std::cout << LongPlayer::Headline() << std::endl;
  for (int day = 1; day <= days; ++day) {
    player.PlayADay();
    std::cout << player.Reached() << std::endl;
    for (auto& line : player.news) std::cout << "    " << line.substr(0, 300) << std::endl;
    if (day == 2 || day == 7 || day == 14 || day == 30 || day == days) std::filesystem::copy(Files::DataFolder(), from + ("-day" + std::to_string(day)), keep);
  }
}
