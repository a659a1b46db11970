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
  meter.Start(100);
  EXPECT_EQ(meter.Level(), 0);
  EXPECT_EQ(meter.TimeLeft(), 2);
  meter.FillForFeat(1e6f, 1, 1);
  EXPECT_EQ(meter.Level(), 0) << "nothing is earned while it burns";
  EXPECT_TRUE(meter.Burn(1.5f));
  EXPECT_FALSE(meter.Burn(.5f));
}

TEST(BoostMeter, AnInterruptedBoostReturnsTheUnusedPart) {
  BoostMeter broken = MeterAtLevel(.8f), paused = MeterAtLevel(.8f), spent = MeterAtLevel(.8f);
  for (BoostMeter* meter : {&broken, &paused, &spent}) {
    meter->Start(10);
    meter->Burn(.8f);
  }
  broken.End(10.8f, false);
  paused.Pause();
  spent.End(10.8f, true);
  EXPECT_NEAR(broken.Level(), .6f, 1e-5f);
  EXPECT_NEAR(paused.Level(), .6f, 1e-5f);
  EXPECT_EQ(spent.Level(), 0);
  EXPECT_FALSE(broken.IsBoosting() || paused.IsBoosting() || spent.IsBoosting());
}

TEST(BoostMeter, GreaterFeatsFillItFaster) {
  BoostMeter small = MeterAtLevel(0), great = MeterAtLevel(0);
  small.FillForFeat(300, 0, 10);
  great.FillForFeat(300, 1, 10);
  EXPECT_GT(small.Level(), 0);
  EXPECT_NEAR(great.Level() / small.Level(), BoostMeter::maxRefillRate / BoostMeter::minRefillRate, 1e-4f);
  great.FillForFeat(1e9f, 1, 10);
  EXPECT_EQ(great.Level(), 1);
}
