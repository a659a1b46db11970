/*
 * Checks the random generator and the helpers built on it: seeds that differ between launches,
 * seeds that can be repeated, and choices from a list. The tests share the state of one generator,
 * so those that compare numbers set it themselves first.
 */
#include "core/DzTools.h"
#include "core/ScopedRandomSeed.h"
#include "tests/World.h"
using namespace engine;

// ---- RandomNorv

TEST(RandomNorv, GivesOtherNumbersAtEachLaunch) {
  constexpr int64_t hour = 3600 * Clock::TicksPerSecond;
  // A set keeps equal numbers only once, so its size of 4 proves that no two launches drew the
  // same one.
  std::set<int> drawn;
  for (int64_t launch = 0; launch < 4; ++launch) {
    Clock::SetUtcTicks(Clock::UnixEpoch + launch * hour);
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
  // Seeding with 5 again makes `next` the number that is due. The draw inside the block must not
  // use it up.
  RandomNorv::InitState(5);
  {
    const ScopedRandomSeed scopedSeed(7);
    EXPECT_NE(RandomNorv::Value(), next);
  }
  EXPECT_EQ(RandomNorv::Value(), next);
}

// ---- DzTools

TEST(DzTools, PieceSeedDependsOnlyOnLevelAndIndex) {
  const int seed = DzTools::SetPieceSeed(/*levelSeed=*/123, /*pieceIndex=*/4);
  RandomNorv::Value();  // changes the state of the generator
  EXPECT_EQ(DzTools::SetPieceSeed(123, 4), seed);
  EXPECT_NE(DzTools::SetPieceSeed(123, 5), seed);
  EXPECT_NE(DzTools::SetPieceSeed(124, 4), seed);
}

TEST(DzTools, SeededListUsesItsNumbersInTurn) {
  std::vector<float> fractions{.3f, 1};  // of the list
  const std::vector<int> list{10, 11, 12, 13};
  // The fraction .3 picks the second of four elements, and 1 picks the last one instead of an
  // index past the end.
  EXPECT_EQ(DzTools::getRandomElementFromList(list, fractions), 11);
  EXPECT_EQ(DzTools::getRandomElementFromList(list, fractions), 13);
  EXPECT_EQ(fractions, (std::vector<float>{.3f, 1})) << "both should have moved to the end";
}

TEST(DzTools, SeededListLimitsItsNumbers) {
  world::CapturedLog log;
  std::vector<float> fractions{1.5f};
  EXPECT_EQ(DzTools::getRandomElementFromList(std::vector{10, 11, 12, 13}, fractions), 13);
  EXPECT_TRUE(log.Has("seeded val was > 1"));
}

TEST(DzTools, EmptyListHasNoRandomElement) {
  EXPECT_THROW(DzTools::getRandomElementFromList(std::vector<int>()), std::out_of_range);
}
