// The fury meter, and how long fury mode lasts.
#include "core/Timers.h"
#include "game/race/session/GameEngine.h"
#include "game/race/takedowns/FuryModeState.h"
#include "tests/World.h"

using KovraEngine::Gameplay::EndlessTakedown::FuryModeState;

namespace {
struct Fury : testing::Test {
  engine::Ref<Timers> timers = world::Make<Timers>();
  FuryModeState state;

  void Pass(float seconds) {
    constexpr float step = .02f;  // s
    for (float time = 0; time < seconds; time += step) {
      world::Frames();
      state.Step(step);
    }
  }
  // Waits until fury mode ends, and returns how long this took in s.
  float WaitForEnd() {
    const float start = Timers::GameTime();
    for (int i = 0; i < 2000 && state.Active(); ++i) Pass(.02f);
    return Timers::GameTime() - start;
  }
};

// Fury mode lasts a second longer than its duration, since the first second doesn't count.
constexpr float extraSecond = 1;
}  // namespace

TEST_F(Fury, StartsWithAFullMeterWhichItEmpties) {
  state.SetPool(state.PoolMax() + 1);
  EXPECT_TRUE(state.Active());
  EXPECT_EQ(state.Pool(), 0);
}

TEST_F(Fury, FirstSecondDoesNotCount) {
  state.Start(/*poolPercentageOverride=*/1);
  Pass(extraSecond);
  EXPECT_NEAR(state.TimeRemainingPercentage(), 1, .01f);
  EXPECT_NEAR(WaitForEnd(), state.MaxDuration(), .1f);
}

TEST_F(Fury, DurationDependsOnTheMeter) {
  state.Start(/*poolPercentageOverride=*/.5f);
  EXPECT_NEAR(WaitForEnd(), extraSecond + state.MaxDuration() / 2, .1f);
}

TEST_F(Fury, RacesCanChangeItsDuration) {
  GameEngine::gameplayOverrides.furyModeDuration = 4;
  state.Start(/*poolPercentageOverride=*/1);
  EXPECT_NEAR(WaitForEnd(), extraSecond + 4, .1f);
}

TEST_F(Fury, MeterEmptiesIn75Seconds) {
  state.SetPool(state.PoolMax() / 2);
  Pass(7.5f);
  EXPECT_NEAR(state.PoolPercentage(), .5f - .1f, .01f);
  EXPECT_FALSE(state.Active());
}

TEST_F(Fury, IsNotShortenedByAnotherStart) {
  state.Start(/*poolPercentageOverride=*/1);
  Pass(extraSecond);
  state.Start(/*poolPercentageOverride=*/.25f);
  EXPECT_NEAR(WaitForEnd(), state.MaxDuration(), .1f);
}
