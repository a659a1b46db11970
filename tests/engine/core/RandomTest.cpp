/*
 * Fixes the exact numbers that a seed yields, and checks the restoring of a state and the limits
 * of the ranges.
 */
#include <gmock/gmock.h>
#include "engine/core/Random.h"
using namespace engine;

// Roads, pictures and prices depend on these numbers, so they must never change.
TEST(Random, ASeedGivesTheSameNumbersOnEveryMachine) {
  RandomGenerator dice(42);
  const uint32_t first = dice.Next();
  const uint32_t second = dice.Next();
  EXPECT_EQ(first, 1776835114u);
  EXPECT_EQ(second, 4165204688u);

  // The draws share one state, so another draw between the seed and the loop would shift all five
  // numbers.
  Random::Seed(12345);
  std::vector<int> drawn;
  for (int i = 0; i < 5; ++i) drawn.push_back(Random::Range(0, 1000));
  EXPECT_THAT(drawn, testing::ElementsAre(538, 581, 478, 941, 295));
}

TEST(Random, ContinuesFromAStoredState) {
  const RandomGenerator::State state = Random::Shared().GetState();
  const float next = Random::Value();
  Random::Shared().SetState(state);
  EXPECT_EQ(Random::Value(), next);
}

TEST(Random, StaysWithinItsRange) {
  for (int i = 0; i < 1000; ++i) {
    // Whole numbers exclude the upper end, so this yields 3, 4 or 5, whereas the real numbers
    // below may reach both ends.
    const int whole = Random::Range(3, 6);
    ASSERT_GE(whole, 3);
    ASSERT_LT(whole, 6) << "excludes the upper end";
    const float real = Random::Range(-1.f, 1.f);
    ASSERT_GE(real, -1);
    ASSERT_LE(real, 1);
  }
  EXPECT_EQ(Random::Range(7, 7), 7) << "an empty range";
}

TEST(Random, TheWidestRangeDoesntOverflow) {
  int smallest = INT32_MAX;
  int largest = INT32_MIN;
  for (int i = 0; i < 1000; ++i) {
    // The width of this range is 4294967295, which doesn't fit into an int.
    const int drawn = Random::Range(INT32_MIN, INT32_MAX);
    smallest = std::min(smallest, drawn);
    largest = std::max(largest, drawn);
  }
  EXPECT_LT(smallest, -2'000'000'000);
  EXPECT_GT(largest, 2'000'000'000);
}
