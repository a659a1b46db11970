#include <gtest/gtest.h>
#include "tests/race/RaceBench.h"
using namespace engine;

TEST(RaceStart, AWetRoadHoldsLess) {
  float slip[2];
  for (const bool isWet : {false, true}) {
    Reset();
    RaceBench bench;
    bench.AddPlayer("skylineR34");
    if (isWet) bench.rules.colorGradeOverride = "cgScheme_LAOvercast";
    bench.race->skipsIntro = true;
    bench.race->StartRace();
    bench.SetSpeed(50);
    bench.HoldSteering(1, 1.5f);
    slip[isWet] = std::abs(bench.Slip());
  }
  EXPECT_GT(slip[1], slip[0] + 3);
}
