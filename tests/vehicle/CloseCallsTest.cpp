#include <gtest/gtest.h>
#include "game/race/traffic/CivilianCar.h"
#include "game/vehicle/physics/CloseCalls.h"
using KovraEngine::CivilianCar, KovraEngine::CloseCalls;

// How many passes count in three seconds beside traffic, with a touch at these times.
static int Counted(float damage, float civilianHit, float from = 5) {
  const engine::Ref<CivilianCar> other = engine::SceneObject::Create("other")->Add<CivilianCar>();
  CloseCalls calls;
  int counted = 0;
  for (float now = from; now < from + 3; now += 1 / 60.f) {
    const CloseCalls::Times times{now, now > damage ? damage : -9, now > civilianHit ? civilianHit : -9};
    const CloseCalls::Pass pass = calls.Watch(times, [&] { return other; });
    counted += pass.counts && pass.whom == other;
  }
  return counted;
}

TEST(CloseCalls, OnePassCountsOnceASecond) {
  EXPECT_EQ(Counted(99, 99), 3);
  CloseCalls alone;
  for (float now = 0; now < 3; now += 1 / 60.f) EXPECT_FALSE(alone.Watch({now, -9, -9}, [] { return nullptr; }).counts);
}

TEST(CloseCalls, NoneCountsAfterATouch) {
  EXPECT_EQ(Counted(99, 5.1f), 2) << "the pass that ended in a touch never counts";
  EXPECT_EQ(Counted(99, 5.95f), 2) << "nor does one that begins within the next second";
  EXPECT_EQ(Counted(5.1f, 99), 3) << "a scrape on a wall only delays it";
}

TEST(CloseCalls, MakeARowUntilATouchOrAPause) {
  const engine::Ref<CivilianCar> other = engine::SceneObject::Create("other")->Add<CivilianCar>();
  const auto rows = [&](float touch) {  // cars come at 1, 3, 5 and 15 s
    CloseCalls calls;
    std::vector<int> counted;
    for (float now = 0; now < 18; now += 1 / 60.f) {
      const bool isBeside =
          std::ranges::any_of(std::array{1, 3, 5, 15}, [&](int at) { return now > float(at) && now < float(at) + .1f; });
      const auto pass = calls.Watch({now, -9, now > touch ? touch : -9}, [&] { return isBeside ? other : nullptr; });
      if (pass.counts) counted.push_back(pass.inRow);
    }
    return counted;
  };
  EXPECT_EQ(rows(99), (std::vector{1, 2, 3, 1}));
  EXPECT_EQ(rows(3.5f), (std::vector{1, 2, 1, 1}));
}
