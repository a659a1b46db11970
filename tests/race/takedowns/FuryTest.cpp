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
    for (float time = 0; time < seconds; time += .02f) {
      world::Frames();
      state.Step(.02f);
    }
  }
  float Lasts() {  // returns the s until fury mode ends
    const float start = Timers::GameTime();
    for (int i = 0; i < 2000 && state.Active(); ++i) Pass(.02f);
    return Timers::GameTime() - start;
  }
};
}  // namespace

TEST_F(Fury, BurnsAsLongAsTheMeterIsFull) {
  state.SetPool(5);  // above the maximum, which starts fury mode
  EXPECT_TRUE(state.Active());
  EXPECT_EQ(state.Pool(), 0);
  Pass(1);
  EXPECT_NEAR(state.TimeRemainingPercentage(), 1, .01f);  // the first second doesn't count
  EXPECT_NEAR(Lasts(), 15, .1f);
  state.AutoStartOnMaxPool = false;
  state.Start(.5f);
  EXPECT_NEAR(Lasts(), 8.5f, .1f);
  GameEngine::gameplayOverrides.furyModeDuration = 4;
  state.Start(1);
  EXPECT_NEAR(Lasts(), 5, .1f);
}

TEST_F(Fury, RunsDryWhenLeftAlone) {
  state.SetPool(2);
  Pass(7.5f);
  EXPECT_NEAR(state.PoolPercentage(), .4f, .01f);
  EXPECT_FALSE(state.Active());
}

TEST_F(Fury, IsNotCutShortByALesserOne) {
  state.AutoStartOnMaxPool = false;
  state.Start(1);
  Pass(1);
  state.Start(.25f);
  EXPECT_NEAR(Lasts(), 15, .1f);
}
