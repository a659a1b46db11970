#include "core/Timers.h"
#include "tests/World.h"
using namespace engine;

struct RunningTimers : testing::Test {
  RunningTimers() { SceneObject::Create("timers")->Add<Timers>(); }
};

// ---- long frames, which Timers shortens

struct LongFrames : RunningTimers {
  static constexpr int framesAfterLoading = 10;  // Timers shortens these frames most

  LongFrames() { Clock::maxDelta = 10; }  // s, so that the clock doesn't shorten the frames itself
  static void PassFramesAfterLoading() { world::Frames(framesAfterLoading, /*elapsed=*/1); }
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
}

TEST_F(LongFrames, CountAsSeveralFramesOf60Hz) {
  PassFramesAfterLoading();
  RunFrame(12 / 60.);
  EXPECT_FLOAT_EQ(Timers::GameDP(), 6) << "the limit of the game";
  EXPECT_NEAR(Timers::UIDP(), 12, 1e-4f);
}

TEST_F(LongFrames, DontMoveValuesPastTheirTarget) {
  PassFramesAfterLoading();
  RunFrame(1);  // counts as 6 frames, each of which covers 33 % of the distance
  EXPECT_EQ(Timers::Frac33(), 1);
}

TEST_F(LongFrames, AreSmoothedOverTenFrames) {
  PassFramesAfterLoading();
  RunFrame(1);
  EXPECT_FLOAT_EQ(Timers::GameSmoothDT(), (9 * .016f + .16f) / 10);
}

// ---- time scale

TEST(TimeScale, AlsoScalesPhysicsStepsAndTheLongestFrame) {
  Timers::SetGameTimeScale(.25f);
  EXPECT_FLOAT_EQ(Clock::scale, .25f);
  EXPECT_FLOAT_EQ(Clock::step, .005f);
  EXPECT_FLOAT_EQ(Clock::maxDelta, .025f);
}

TEST(TimeScale, IsNeverAboveNormal) {
  Timers::SetGameTimeScale(2);
  EXPECT_EQ(Clock::scale, 1);
  EXPECT_FLOAT_EQ(Clock::step, .02f);
  EXPECT_FLOAT_EQ(Clock::maxDelta, .1f);
}

TEST(TimeScale, IsNeverNegative) {
  Timers::SetGameTimeScale(-1);
  EXPECT_EQ(Clock::scale, 0);
  EXPECT_FLOAT_EQ(Clock::step, .001f) << "a step mustn't have the length 0";
  EXPECT_FLOAT_EQ(Clock::maxDelta, .001f);
}

TEST_F(RunningTimers, GameFollowsTheTimeScale) {
  Timers::SetGameTimeScale(.5f);
  RunFrame(.05);  // long enough for a physics step
  EXPECT_FLOAT_EQ(Timers::GameFixedDP(), .5f);
  Timers::SetGameTimeScale(0);
  RunFrame(.01);
  EXPECT_EQ(Timers::GameDP(), 0);
}

TEST_F(RunningTimers, InterfaceIgnoresTheTimeScale) {
  Timers::SetGameTimeScale(0);
  const double before = Timers::UITime();
  RunFrame(.01);
  EXPECT_GT(Timers::UITime(), before);
}

TEST_F(RunningTimers, PauseKeepsTheTimeScaleAtZero) {
  Timers::Instance()->PauseTimer(true);
  Timers::SetGameTimeScale(1);
  EXPECT_EQ(Clock::scale, 0);
  Timers::Instance()->PauseTimer(false);
  EXPECT_EQ(Clock::scale, 1);
}

// ---- times since the start

// Regression: fades and missiles use these times, and stuttered in a game that had been open for a week.
TEST_F(RunningTimers, TimesArePreciseAfterAWeek) {
  constexpr int halfSecondsPerWeek = 2 * 7 * 86400;
  Clock::maxDelta = 1;                                // s, so that frames of half a second aren't shortened
  world::Frames(halfSecondsPerWeek, /*elapsed=*/.5);  // many frames, since their rounding errors add up
  Timers::ResetInitialCompensationBuffer();           // the start of a race restarts the game time

  for (int frame = 0; frame < 20; ++frame) {  // a single frame may be precise by chance
    const double interfaceTime = Timers::UITime();
    const double gameTime = Timers::GameTime();
    RunFrame(1 / 60.);
    EXPECT_NEAR(Timers::UITime() - interfaceTime, 1 / 60., .001);
    EXPECT_NEAR(Timers::GameTime() - gameTime, 1 / 60., .001);
  }
}
