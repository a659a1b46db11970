#include <gtest/gtest.h>
#include "engine/sound/Gearbox.h"
using namespace engine;

static constexpr float frame = 1 / 60.f;  // s

// speed: 0 to 1, the top speed
static void DriveFor(int frames, Gearbox& gearbox, float speed) {
  for (int i = 0; i < frames; ++i) gearbox.Drive(speed, /*slip=*/0, frame);
}

TEST(Gearbox, RevolutionsDropAtEachShift) {
  Gearbox gearbox;
  int shifts = 0;
  for (float speed = 0; speed < .9f; speed += .002f) {
    const int previousGear = gearbox.Gear();
    const float previousRevolutions = gearbox.Current().revolutions;
    DriveFor(1, gearbox, speed);
    if (gearbox.Gear() == previousGear) continue;
    ++shifts;
    DriveFor(16, gearbox, speed);  // longer than a shift takes
    EXPECT_LT(gearbox.Current().revolutions, previousRevolutions - .08f);
    const int gear = gearbox.Gear();
    DriveFor(60, gearbox, speed);  // drives on for a second
    EXPECT_EQ(gearbox.Gear(), gear) << "it shifts back and forth at " << speed;
  }
  EXPECT_EQ(shifts, 6);
  DriveFor(200, gearbox, 0);
  EXPECT_EQ(gearbox.Gear(), 0);
}

TEST(Gearbox, RevolutionsRiseWithSpeed) {
  Gearbox gearbox;
  float slowerMean = 0;
  for (float speed : {.45f, .55f, .65f, .75f, .85f}) {  // typical speeds, from a slow bend to a boost on an open road
    DriveFor(3 * 60, gearbox, speed);
    constexpr int frames = 5 * 60;
    float mean = 0;
    for (int i = 0; i < frames; ++i) mean += gearbox.Drive(speed, /*slip=*/0, frame).revolutions / frames;
    EXPECT_GT(mean, slowerMean + .05f) << speed;
    slowerMean = mean;
  }
}

TEST(Gearbox, ADriftRaisesTheRevolutionsAndEndsWithAShift) {
  Gearbox gearbox;
  struct Result {
    float meanRevolutions = 0;
    int shifts = 0;
  };
  const auto driveFor3Seconds = [&](float slip) {
    constexpr int frames = 3 * 60;
    Result result;
    for (int i = 0; i < frames; ++i) {
      const Gearbox::State state = gearbox.Drive(/*speed=*/.6f, slip, frame);
      result.meanRevolutions += state.revolutions / frames;
      result.shifts += state.hasShiftedUp;
    }
    return result;
  };
  const Result before = driveFor3Seconds(0);
  const Result drift = driveFor3Seconds(.35f);
  const Result after = driveFor3Seconds(0);
  EXPECT_GT(drift.meanRevolutions, before.meanRevolutions + .08f);
  EXPECT_LT(after.meanRevolutions, drift.meanRevolutions - .08f);
  EXPECT_EQ(drift.shifts, 0);
  EXPECT_EQ(after.shifts, 1);
}

// Regression: the sound went through all gears, one after the other.
TEST(Gearbox, SelectsTheRightGearAfterAJump) {
  Gearbox gearbox;
  for (int i = 0; i < 120; ++i) gearbox.Coast(frame);  // two seconds in the air
  int shifts = 0;
  for (int i = 0; i < 60; ++i) shifts += gearbox.Drive(/*speed=*/.65f, /*slip=*/0, frame).hasShiftedUp;
  EXPECT_EQ(shifts, 0);
  EXPECT_EQ(gearbox.Gear(), 5);
}

// Before the start, the player watches the needle and presses the throttle at the right moment.
TEST(Gearbox, FollowsTheThrottleInNeutral) {
  Gearbox gearbox;
  const auto revolutionsAfter = [&](float seconds, float target) {
    for (; seconds > 0; seconds -= frame) gearbox.Rev(target, frame);
    return gearbox.Current().revolutions;
  };
  EXPECT_NEAR(revolutionsAfter(.1f, .1f), .1f, .01f);
  EXPECT_NEAR(revolutionsAfter(.3f, .6f), .6f, .01f);
  EXPECT_GT(revolutionsAfter(.3f, 1), .9f);
  EXPECT_GT(revolutionsAfter(.2f, 0), .4f) << "they fall more slowly than they rise";
  EXPECT_LT(revolutionsAfter(.6f, 0), .1f);
}
