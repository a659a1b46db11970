#include <gtest/gtest.h>
#include "core/DzTools.h"
#include "core/ScopedRandomSeed.h"
#include "engine/core/Frame.h"
using namespace engine;

TEST(RandomNorv, GivesOtherNumbersAtEachLaunch) {
  std::set<int> drawn;
  for (int64_t launch = 0; launch < 4; ++launch) {
    Clock::SetUtcTicks(Clock::UnixEpoch + launch * 3600 * Clock::TicksPerSecond);
    RandomNorv::SeedForLaunch();
    drawn.insert(RandomNorv::RangeWithNewSeed(0, 1'000'000'000));
    Reset();  // stands for a restart of the program
  }
  EXPECT_EQ(drawn.size(), 4u);
}

TEST(RandomNorv, NeedsWeightsToChoose) { EXPECT_THROW(RandomNorv::ChooseByWeight({}), std::out_of_range); }

TEST(ScopedRandomSeed, DoesntAffectLaterNumbers) {
  RandomNorv::InitState(5);
  const float next = RandomNorv::Value();
  RandomNorv::InitState(5);
  {
    const ScopedRandomSeed scopedSeed(7);
    EXPECT_NE(RandomNorv::Value(), next);
  }
  EXPECT_EQ(RandomNorv::Value(), next);
}

TEST(DzTools, PieceSeedDependsOnlyOnLevelAndIndex) {
  const int seed = DzTools::SetPieceSeed(/*levelSeed=*/123, /*pieceIndex=*/4);
  RandomNorv::Value();
  EXPECT_EQ(DzTools::SetPieceSeed(123, 4), seed);
  EXPECT_NE(DzTools::SetPieceSeed(123, 5), seed);
  EXPECT_NE(DzTools::SetPieceSeed(124, 4), seed);
}

TEST(DzTools, SeededListUsesItsNumbersInTurn) {
  LogListener quiet([](LogLevel, const std::string&) {});
  // .3 chooses the element after 30 % of the list. 1.5 counts as 1, with a warning.
  std::vector<float> seeds{.3f, 1.5f};
  const std::vector<int> list{10, 11, 12, 13};
  EXPECT_EQ(DzTools::getRandomElementFromList(list, &seeds), 11);
  EXPECT_EQ(DzTools::getRandomElementFromList(list, &seeds), 13);
  EXPECT_EQ(seeds, (std::vector<float>{.3f, 1.5f})) << "both should have moved to the end";
}

TEST(DzTools, EmptyListHasNoRandomElement) {
  EXPECT_THROW(DzTools::getRandomElementFromList(std::vector<int>()), std::out_of_range);
}
