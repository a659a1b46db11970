// The prices of skipping races, and of driving on after a wreck.
#include "game/profile/UserProgressData.h"
#include "tests/profile/Player.h"

struct RacePrices : Player {
  struct Skips {
    int used = 0;
    int free = 0;
    int64_t nextFreeSkip = sessionStart + 1'000'000;  // Unix time
  };
  // Returns the price of skipping one more race, for a player with these used and free skips.
  int SkipCost(const Skips& skips) {
    const Value details = Value::Map{{"next", skips.nextFreeSkip}, {"freeAvailable", skips.free}, {"numberUsed", skips.used}};
    StartWith(Value::Map{{"skipDetails", details}});
    return User().ProgressData().SkipCost();
  }
};

TEST_F(RacePrices, SkipsCostMoreAndMoreUpToALimit) {
  EXPECT_EQ(SkipCost({.used = 0}), 10);
  EXPECT_LT(SkipCost({.used = 4}), SkipCost({.used = 6}));
  EXPECT_EQ(SkipCost({.used = 60}), SkipCost({.used = 600}));
}

TEST_F(RacePrices, SomeSkipsAreFree) {
  EXPECT_EQ(SkipCost({.used = 9, .free = 1}), 0);
  EXPECT_EQ(SkipCost({.used = 9, .nextFreeSkip = sessionStart - 1}), 0) << "a skip has become free since the last answer";
}

TEST_F(RacePrices, DrivingOnCostsMoreEachTime) {
  constexpr int baseCost = 100;  // gold
  constexpr float increase = 1.5f;
  EXPECT_EQ(UserProgressData::CalculateExtenderCost(baseCost, increase, /*extendCount=*/0), 100);
  EXPECT_EQ(UserProgressData::CalculateExtenderCost(baseCost, increase, /*extendCount=*/2), 225) << "100 · 1.5 · 1.5";
}
