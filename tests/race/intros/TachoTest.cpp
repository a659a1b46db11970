#include "game/race/session/intros/Tacho.h"
#include "tests/World.h"
#include "tests/race/TachoDial.h"

using KovraEngine::TachoExtensions;
using enum TachoResult;

static TachoResult Rate(const TachoZones& zones, float needle) {
  const TachoDial dial(zones);
  return TachoExtensions::GetTachoInputResult(&dial, needle);
}

TEST(Tacho, RatesTheNeedleByTheZoneBelowIt) {
  const TachoZones zones{.greenStart = .5f, .greenSize = .2f, .redLeft = .1f, .redRight = .1f};
  const struct {
    float needle;
    TachoResult result;
  } cases[] = {
      {.needle = .39f, .result = None},
      {.needle = .45f, .result = Good},
      {.needle = .5f, .result = Perfect},
      {.needle = .7f, .result = Perfect},
      {.needle = .79f, .result = Good},
      {.needle = .81f, .result = None},
  };
  for (const auto& [needle, result] : cases) EXPECT_EQ(Rate(zones, needle), result) << needle;
}

TEST(Tacho, ZonesMayBeMissing) {
  EXPECT_EQ(Rate({.greenStart = .5f, .greenSize = .2f}, .45f), None) << "beside a green zone without red zones";
  EXPECT_EQ(TachoExtensions::GetTachoInputResult(/*data=*/nullptr, .5f), None) << "without a dial";
}

TEST(Tacho, TheGreenZoneMayReachTheEndOfTheDial) {
  EXPECT_EQ(Rate({.greenStart = 0, .greenSize = .2f}, 0), Perfect);
  EXPECT_EQ(Rate({.greenStart = .9f, .greenSize = .3f, .redRight = .5f}, 1), Perfect);
}
