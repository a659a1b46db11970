#include <gtest/gtest.h>
#include "game/vehicle/physics/BoostMeter.h"
using KovraEngine::BoostMeter;

static BoostMeter MeterAtLevel(float level) {
  BoostMeter meter;
  meter.fullDuration = 4;
  meter.refillRate = BoostMeter::minRefillRate;
  meter.SetLevel(level);
  return meter;
}

TEST(BoostMeter, ABoostLastsInProportionToTheLevel) {
  BoostMeter meter = MeterAtLevel(.5f);
  meter.Start(/*now=*/100);
  EXPECT_EQ(meter.Level(), 0);
  EXPECT_EQ(meter.TimeLeft(), 2);
  meter.FillForFeat({.points = 1e6f, .weight = 1});
  EXPECT_EQ(meter.Level(), 0) << "a feat filled the meter during a boost";
  meter.Burn(1.5f);
  EXPECT_EQ(meter.TimeLeft(), .5f);
}

TEST(BoostMeter, KnowsABoostOfOneSecond) {  // afterwards, the camera keeps its wide view longer
  for (const float level : {.25f, 1.f}) {   // the boosts last 1 s and 4 s
    BoostMeter meter = MeterAtLevel(level);
    meter.Start(/*now=*/0);
    EXPECT_EQ(meter.IsMaximum(), level == .25f);
    meter.Stop();
    EXPECT_FALSE(meter.IsMaximum());
  }
}

TEST(BoostMeter, AnInterruptedBoostReturnsTheUnusedPart) {
  constexpr float start = 10, time = .8f;  // s; a fifth of a full boost
  BoostMeter ended = MeterAtLevel(.8f), paused = MeterAtLevel(.8f);
  for (BoostMeter* meter : {&ended, &paused}) {
    meter->Start(start);
    meter->Burn(time);
  }
  ended.End(start + time);
  paused.Pause();
  EXPECT_NEAR(ended.Level(), .6f, 1e-5f);
  EXPECT_NEAR(paused.Level(), .6f, 1e-5f);
  EXPECT_FALSE(ended.IsBoosting());
  EXPECT_FALSE(paused.IsBoosting());
}

TEST(BoostMeter, ABoostThatAResetHasStoppedDoesNotProlongTheNextOne) {
  BoostMeter meter = MeterAtLevel(1);
  meter.Start(/*now=*/0);
  meter.Stop();
  meter.SetLevel(.25f);
  meter.Start(/*now=*/1);
  EXPECT_EQ(meter.TimeLeft(), 1);
}

// Feats don't fill the meter during a boost, but street cars also fill it by themselves.
TEST(BoostMeter, PausingKeepsWhatWasFilledDuringTheBoost) {
  BoostMeter meter = MeterAtLevel(.25f);
  meter.Start(/*now=*/0);
  meter.Fill(.1f);
  meter.Burn(.9f);  // s; the whole boost lasts 1 s
  meter.Pause();
  EXPECT_FLOAT_EQ(meter.Level(), .1f);  // the 0.1 s left are a level of .025; the larger level counts
}

TEST(BoostMeter, GreaterFeatsFillItFaster) {
  BoostMeter afterSmallFeat = MeterAtLevel(0), afterGreatFeat = MeterAtLevel(0);
  afterSmallFeat.FillForFeat({.points = 300, .weight = 0, .globalRate = 10});
  afterGreatFeat.FillForFeat({.points = 300, .weight = 1, .globalRate = 10});
  EXPECT_GT(afterSmallFeat.Level(), 0);
  EXPECT_NEAR(afterGreatFeat.Level() / afterSmallFeat.Level(), BoostMeter::maxRefillRate / BoostMeter::minRefillRate, 1e-4f);
  afterGreatFeat.FillForFeat({.points = 1e9f, .weight = 1, .globalRate = 10});
  EXPECT_EQ(afterGreatFeat.Level(), 1);
}
