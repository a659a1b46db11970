#include <gtest/gtest.h>
#include "engine/sound/Gearbox.h"
using namespace engine;

static constexpr float frame = 1 / 60.f;  // s
static int FramesIn(float seconds) { return int(std::lround(seconds / frame)); }

// ---- driving

struct DriveSummary {
  float meanRevolutions = 0;
  int shiftSounds = 0;
};

// Drives at a constant speed. speed: 0 to 1, the top speed; slip: 0 with full grip, 1 if the wheels only slide
static DriveSummary DriveFor(float seconds, Gearbox& gearbox, float speed, float slip = 0) {
  const int frames = FramesIn(seconds);
  DriveSummary summary;
  for (int i = 0; i < frames; ++i) {
    gearbox.Drive(speed, slip, frame);
    summary.meanRevolutions += gearbox.Current().revolutions / float(frames);
    if (gearbox.Current().startsShiftSound) ++summary.shiftSounds;
  }
  return summary;
}

TEST(Gearbox, RevolutionsDropAtEachShift) {
  Gearbox gearbox;
  int shifts = 0;
  for (float speed = 0; speed < .9f; speed += .002f) {
    const int previousGear = gearbox.Gear();
    const float previousRevolutions = gearbox.Current().revolutions;
    gearbox.Drive(speed, /*slip=*/0, frame);
    if (gearbox.Gear() == previousGear) continue;
    ++shifts;
    DriveFor(.25f, gearbox, speed);  // longer than a shift takes
    EXPECT_LT(gearbox.Current().revolutions, previousRevolutions - .08f) << "gear " << gearbox.Gear();
  }
  EXPECT_EQ(shifts, 6);
}

TEST(Gearbox, DoesntShiftBackAndForth) {
  Gearbox gearbox;
  for (float speed = 0; speed < .9f; speed += .01f) EXPECT_LE(DriveFor(2, gearbox, speed).shiftSounds, 1) << speed;
}

TEST(Gearbox, ShiftsDownWhenTheCarStops) {
  Gearbox gearbox;
  DriveFor(1, gearbox, /*speed=*/.8f);
  EXPECT_EQ(gearbox.Gear(), 6);
  DriveFor(3, gearbox, /*speed=*/0);
  EXPECT_EQ(gearbox.Gear(), 0);
}

TEST(Gearbox, RevolutionsRiseWithSpeed) {
  Gearbox gearbox;
  float slowerMean = 0;
  for (const float speed : {.45f, .55f, .65f, .75f, .85f}) {  // typical speeds, from a slow bend to a boost on an open road
    DriveFor(3, gearbox, speed);                              // until the revolutions have adapted
    const float mean = DriveFor(5, gearbox, speed).meanRevolutions;
    EXPECT_GT(mean, slowerMean + .05f) << speed;
    slowerMean = mean;
  }
}

TEST(Gearbox, ADriftRaisesTheRevolutionsAndEndsWithAShift) {
  constexpr float speed = .6f;
  Gearbox gearbox;
  const DriveSummary before = DriveFor(3, gearbox, speed);
  const DriveSummary drift = DriveFor(3, gearbox, speed, /*slip=*/.35f);
  const DriveSummary after = DriveFor(3, gearbox, speed);
  EXPECT_GT(drift.meanRevolutions, before.meanRevolutions + .08f);
  EXPECT_LT(after.meanRevolutions, drift.meanRevolutions - .08f);
  EXPECT_EQ(drift.shiftSounds, 0);
  EXPECT_EQ(after.shiftSounds, 1);
}

// ---- in the air

// Regression: the sound went through all gears, one after the other.
TEST(Gearbox, SelectsTheRightGearAfterAJump) {
  Gearbox gearbox;
  for (int i = 0; i < FramesIn(2); ++i) gearbox.Coast(frame);
  EXPECT_EQ(DriveFor(1, gearbox, /*speed=*/.65f).shiftSounds, 0);
  EXPECT_EQ(gearbox.Gear(), 5);
}

// ---- standing

// Before the start, the player watches the needle and presses the throttle at the right moment.
TEST(Gearbox, FollowsTheThrottleInNeutral) {
  Gearbox gearbox;
  const auto revolutionsAfter = [&](float seconds, float target) {
    for (int i = 0; i < FramesIn(seconds); ++i) gearbox.Rev(target, frame);
    return gearbox.Current().revolutions;
  };
  EXPECT_NEAR(revolutionsAfter(.1f, .1f), .1f, .01f);
  EXPECT_NEAR(revolutionsAfter(.3f, .6f), .6f, .01f);
  EXPECT_GT(revolutionsAfter(.3f, 1), .9f);
  EXPECT_GT(revolutionsAfter(.2f, 0), .4f) << "they fall more slowly than they rise";
  EXPECT_LT(revolutionsAfter(.6f, 0), .1f);
}
