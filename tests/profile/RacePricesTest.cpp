// The prices of skipping races, and of second chances after a wreck.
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

TEST_F(RacePrices, SkipsCostMoreAndMore) {
  EXPECT_EQ(SkipCost({.used = 0}), 10);
  EXPECT_LT(SkipCost({.used = 4}), SkipCost({.used = 6}));
  EXPECT_EQ(SkipCost({.used = 60}), SkipCost({.used = 600})) << "the price has no limit";
}

TEST_F(RacePrices, SomeSkipsAreFree) {
  EXPECT_EQ(SkipCost({.used = 9, .free = 1}), 0);
  EXPECT_EQ(SkipCost({.used = 9, .nextFreeSkip = sessionStart - 1}), 0)
      << "the next free skip isn't used, although it is available";
}

TEST_F(RacePrices, SecondChancesCostMoreAndMore) {
  constexpr int firstCost = 100, extendersUsed = 2;
  EXPECT_EQ(UserProgressData::CalculateExtenderCost(firstCost, 1.5f, extendersUsed), 225) << "100 · 1.5²";
}
