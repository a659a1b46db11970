// The fury meter, and how long fury mode lasts.
#include "core/Timers.h"
#include "game/race/session/GameEngine.h"
#include "game/race/takedowns/FuryModeState.h"
#include "tests/World.h"

using KovraEngine::Gameplay::EndlessTakedown::FuryModeState;

namespace {

// The first second of fury mode doesn't count, so fury mode lasts this much longer than its duration.
constexpr float extraSecond = 1;

struct Fury : testing::Test {
  engine::Ref<Timers> timers = world::Make<Timers>();
  FuryModeState state;

  void StartWithMeterAt(float share) { state.Start(/*poolPercentageOverride=*/share); }

  void RunFrame() {
    world::Frames();
    state.Step(float(world::frameTime));
  }
  void Run(float seconds) {
    for (int frames = int(std::lround(seconds / world::frameTime)); frames > 0; --frames) RunFrame();
  }
  // Returns the time in s until fury mode ends.
  float WaitForEnd() {
    constexpr float limit = 40;  // s
    const float start = Timers::GameTime();
    while (state.Active() && Timers::GameTime() < start + limit) RunFrame();
    return Timers::GameTime() - start;
  }
};

}  // namespace

// ---- the meter

TEST_F(Fury, StartsWithAFullMeterWhichItEmpties) {
  state.SetPool(state.PoolMax());
  EXPECT_TRUE(state.Active());
  EXPECT_EQ(state.Pool(), 0);
}

TEST_F(Fury, FullMeterEmptiesIn75Seconds) {
  state.SetPoolPercentage(.5f);
  Run(75 / 10.f);  // a tenth of the time in which a full meter empties
  EXPECT_NEAR(state.PoolPercentage(), .4f, .01f);
  EXPECT_FALSE(state.Active());
}

// ---- duration

TEST_F(Fury, FirstSecondDoesNotCount) {
  StartWithMeterAt(1);
  Run(extraSecond);
  EXPECT_NEAR(state.TimeRemainingPercentage(), 1, .01f);
  EXPECT_NEAR(WaitForEnd(), state.MaxDuration(), .1f);
}

TEST_F(Fury, DurationDependsOnTheMeter) {
  StartWithMeterAt(.5f);
  EXPECT_NEAR(WaitForEnd(), extraSecond + state.MaxDuration() / 2, .1f);
}

TEST_F(Fury, RacesCanChangeItsDuration) {
  constexpr float duration = 4;  // s
  GameEngine::gameplayOverrides.furyModeDuration = duration;
  StartWithMeterAt(1);
  EXPECT_NEAR(WaitForEnd(), extraSecond + duration, .1f);
}

TEST_F(Fury, IsNotShortenedByAnotherStart) {
  StartWithMeterAt(1);
  Run(extraSecond);
  StartWithMeterAt(.25f);
  EXPECT_NEAR(WaitForEnd(), state.MaxDuration(), .1f);
}
