#include "core/Timers.h"
#include "tests/World.h"
using namespace engine;

// Tests with long frames. Timers shortens them, but the clock doesn't.
struct LongFrames : testing::Test {
  static constexpr int framesAfterLoading = 10;  // Timers shortens these frames most

  LongFrames() {
    SceneObject::Create("timers")->Add<Timers>();
    Clock::maxDelta = 10;  // s
  }
  static void PassFramesAfterLoading() {
    for (int i = 0; i < framesAfterLoading; ++i) RunFrame(1);
  }
};

TEST_F(LongFrames, AreShortenedMostAfterLoading) {
  for (int i = 0; i < framesAfterLoading; ++i) {
    RunFrame(1);
    EXPECT_FLOAT_EQ(Timers::GameDT(), .016f);
    EXPECT_FLOAT_EQ(Timers::UIDT(), .016f);
  }
}

TEST_F(LongFrames, HaveOneLimitForTheGameAndOneForTheInterface) {
  PassFramesAfterLoading();
  RunFrame(1);
  EXPECT_FLOAT_EQ(Timers::GameDT(), .16f);
  EXPECT_FLOAT_EQ(Timers::UIDT(), .5f);
  EXPECT_FLOAT_EQ(Timers::GameSmoothDT(), (.016f * 9 + .16f) / 10);  // average of the last ten frames
}

TEST_F(LongFrames, CountAsSeveralShortOnes) {
  PassFramesAfterLoading();
  RunFrame(.2);  // 12 frames of 1/60 s, of which GameDP counts 6 at most
  EXPECT_FLOAT_EQ(Timers::GameDP(), 6);
  EXPECT_NEAR(Timers::UIDP(), 12, 1e-4f);
  EXPECT_EQ(Timers::Frac33(), 1) << "six frames of 33 % cover the whole distance";
}

TEST(Timers, TheTimeScaleAlsoScalesPhysicsSteps) {
  struct Case {
    float requested;
    float scale;
    float step;      // length of a physics step, in s
    float maxDelta;  // longest frame, in s
  };
  const Case cases[] = {
      {.25f, .25f, .005f, .025f},  // slow motion
      {2, 1, .02f, .1f},           // never faster than normal
      {-1, 0, .001f, .001f},       // never backwards
  };
  for (const Case& c : cases) {
    Timers::SetGameTimeScale(c.requested);
    EXPECT_FLOAT_EQ(Clock::scale, c.scale);
    EXPECT_FLOAT_EQ(Clock::step, c.step);
    EXPECT_FLOAT_EQ(Clock::maxDelta, c.maxDelta);
  }
}

TEST(Timers, GameTimeFollowsTheTimeScaleUnlikeInterfaceTime) {
  SceneObject::Create("timers")->Add<Timers>();
  Timers::SetGameTimeScale(.5f);
  RunFrame(.05);
  EXPECT_FLOAT_EQ(Timers::GameFixedDP(), .5f);
  Timers::SetGameTimeScale(0);
  const double interfaceTime = Timers::UITime();
  RunFrame(.01);
  EXPECT_EQ(Timers::GameDP(), 0);
  EXPECT_GT(Timers::UITime(), interfaceTime);
}

TEST(Timers, TheTimeScaleIsZeroWhilePaused) {
  const Ref<Timers> timers = SceneObject::Create("timers")->Add<Timers>();
  timers->PauseTimer(true);
  Timers::SetGameTimeScale(1);
  EXPECT_EQ(Clock::scale, 0);
  timers->PauseTimer(false);
  EXPECT_EQ(Clock::scale, 1);
}

// Regression: fades and missiles use this time, and stuttered in a game that had been open for a week.
TEST(Timers, RunSmoothlyAfterAWeek) {
  SceneObject::Create("timers")->Add<Timers>();
  Clock::maxDelta = 1;  // frames of half a second aren't shortened
  constexpr int halfSecondsPerWeek = 2 * 7 * 86400;
  for (int i = 0; i < halfSecondsPerWeek; ++i) RunFrame(.5);  // rounding errors add up over the frames
  Timers::ResetInitialCompensationBuffer();                   // the start of a race restarts the game time
  for (int i = 0; i < 20; ++i) {
    const double interface = Timers::UITime(), game = Timers::GameTime();
    RunFrame(1 / 60.);
    EXPECT_NEAR(Timers::UITime() - interface, 1 / 60., .001);
    EXPECT_NEAR(Timers::GameTime() - game, 1 / 60., .001);
  }
}
