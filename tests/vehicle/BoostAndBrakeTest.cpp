// When boosting and braking begin and end, and what they do to the car's speed.
#include <gtest/gtest.h>
#include <algorithm>
#include "engine/input/Input.h"
#include "tests/race/RaceBench.h"
using namespace engine;
using namespace KovraEngine;

namespace {

// The player's car at 50 m/s, with a part of its boost.
struct BoostBench : RaceBench {
  explicit BoostBench(float boostLevel) {
    AddPlayer("skylineR34");
    SetSpeed(50);
    Handling().RefillBoost(boostLevel);
  }
  void PressBoost() { Controls().OnBoostInput(); }
  void PressBrake() { Controls().OnBrakeInput(); }
  bool IsBoosting() { return Handling().IsBoosting(); }
  bool IsBraking() { return Handling().IsBraking(); }
};

}  // namespace

TEST(BoostAndBrake, AKeyBrakesForAsLongAsItIsHeld) {
  constexpr float measuredTime = 3;  // s; about twice as long as a single braking gesture lasts
  const auto speedAfterBraking = [&](float pressDuration) {
    engine::Reset();  // each measurement needs a race of its own
    RaceBench bench;
    bench.isSteeredByTouch = true;  // also lets keys control the car
    bench.AddPlayer("civic");
    bench.SetSpeed(50);
    Input::KeyDown(Key::Down);
    bench.Run(pressDuration);
    Input::KeyUp(Key::Down);
    bench.Run(measuredTime - pressDuration);
    return bench.Handling().VelocityMagnitude();
  };
  EXPECT_GT(speedAfterBraking(.1f), 50);
  EXPECT_LT(speedAfterBraking(measuredTime), 25);
}

TEST(BoostAndBrake, ABoostEndsBrakingEvenIfTheKeyIsHeld) {
  RaceBench bench;
  bench.isSteeredByTouch = true;
  bench.AddPlayer("civic");
  bench.SetSpeed(50);
  bench.Handling().RefillBoost(1);
  Input::KeyDown(Key::Down);
  bench.Run(.5f);
  Input::KeyDown(Key::Up);
  bench.Run(.1f);
  EXPECT_TRUE(bench.Handling().IsBoosting());
  Input::KeyUp(Key::Down);
  bench.Run(.1f);
  EXPECT_TRUE(bench.Handling().IsBoosting());
  Input::KeyDown(Key::Down);
  bench.Run(.1f);
  EXPECT_TRUE(bench.Handling().IsBraking());
  EXPECT_FALSE(bench.Handling().IsBoosting());
  Input::ReleaseAll();
}

TEST(BoostAndBrake, DriftsAndJumpsFillTheBoostMeter) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  DriftHandling& car = bench.Handling();
  const auto earnedBoost = [&](float steering, float height) {
    car.ResetBoostMeter();
    Transform& transform = *bench.player->object->Transform();
    transform.SetPosition(transform.Position() + Vector3Up * height);
    bench.SetSpeed(.65f * car.TopSpeed());
    bench.HoldSteering(steering, {.seconds = 1.5f});
    return car.BoostMeter();
  };
  const float straightOn = earnedBoost(0, 0), inADrift = earnedBoost(1, 0), inTheAir = earnedBoost(0, 20);
  EXPECT_GT(inADrift, 2 * straightOn);
  EXPECT_GT(inTheAir, 2 * straightOn);
}

TEST(BoostAndBrake, ABoostMakesTheCarFasterForAWhile) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  DriftHandling& car = bench.Handling();
  const auto speedAfter = [&](bool isBoosting) {  // returns a share of the top speed
    bench.SetSpeed(.7f * car.TopSpeed());
    car.RefillBoost(isBoosting ? 1 : 0);
    if (isBoosting) bench.Controls().OnBoostInput();
    EXPECT_EQ(car.IsBoosting(), isBoosting);
    bench.Run(1.5f);
    return car.VelocityMagnitude() / car.TopSpeed();
  };
  const float unaided = speedAfter(false), boosted = speedAfter(true);
  EXPECT_GT(boosted, unaided + .1f);
  EXPECT_LT(bench.RunUntil([&] { return !car.IsBoosting(); }), car.BoostDuration());
  EXPECT_EQ(car.BoostMeter(), 0);

  const float excess = car.VelocityMagnitude() - car.TopSpeed();
  EXPECT_GT(excess, 15) << "the boost hardly exceeds the top speed";
  bench.Run(2);
  EXPECT_LT(car.VelocityMagnitude() - car.TopSpeed(), .6f * excess) << "the next boost would change nothing";
}

// Developers can make the camera follow a rival. The computer then drives the player's car, which boosts out of the picture.
TEST(BoostAndBrake, ABoostOnlyShakesTheCameraOnItsCar) {
  const auto largestShake = [](bool showsRival) {  // m
    Reset();
    RaceBench bench;
    bench.AddRoad(2000);
    bench.AddPlayer("civic");
    bench.AddRival("gtx", {6, 0, 60}, {.isTarget = false})->allowBoost = false;
    bench.SetSpeed(30);
    if (showsRival) bench.race->SwitchPlayerView();
    bench.Run(3);
    bench.Handling().RefillBoost(1);
    bench.Handling().TriggerBoost();
    float largest = 0;
    for (int frame = 0; frame < 20; ++frame) {
      bench.Run(1 / 60.f);
      largest = std::max(largest, Magnitude(bench.race->Camera()->Camera()->object->Transform()->LocalPosition()));
    }
    return largest;
  };
  EXPECT_GT(largestShake(false), .05f);
  EXPECT_LT(largestShake(true), .02f);
}

TEST(BoostAndBrake, UpgradesProlongBoosts) {
  const auto boostTime = [](const Stats& stats) {
    Reset();
    RaceBench bench;
    bench.AddPlayer("civic", stats);
    DriftHandling& car = bench.Handling();
    bench.SetSpeed(30);
    car.RefillBoost(1);
    bench.player->allowBoost = false;  // as in some tutorials
    bench.Controls().OnBoostInput();
    EXPECT_FALSE(car.IsBoosting());
    bench.player->allowBoost = true;
    bench.Controls().OnBoostInput();
    EXPECT_TRUE(car.IsBoosting());
    return bench.RunUntil([&] { return !car.IsBoosting(); });
  };
  const float before = boostTime(weak), upgraded = boostTime(strong);
  EXPECT_GT(upgraded, before * 1.2f);
}

TEST(BoostAndBrake, StreetCarsFillTheirBoostByThemselves) {
  const auto boostAfterTenSeconds = [](const char* car) {
    Reset();
    RaceBench bench;
    bench.AddPlayer(car);
    bench.SetSpeed(30);
    bench.Handling().ResetBoostMeter();
    bench.Run(10);
    return bench.Handling().BoostMeter();
  };
  const float streetCar = boostAfterTenSeconds("civic"), otherCar = boostAfterTenSeconds("gtx");
  EXPECT_GT(streetCar, otherCar + .05f);
}

TEST(BoostAndBrake, BrakesTakeAThirdOfTheSpeed) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  bench.SetSpeed(50);
  bench.Controls().OnBrakeInput();
  const auto bodyAngle = [&] { return Angle(bench.player->vehicle->TransformBody->LocalRotation(), {1, 0, 0, 0}); };  // degrees
  float largestAngle = 0;
  bench.RunUntil([&] {
    largestAngle = std::max(largestAngle, bodyAngle());
    return !bench.Handling().IsBraking();
  });
  EXPECT_NEAR(bench.Handling().VelocityMagnitude(), 50 * 2 / 3.f, 3);
  bench.Run(3);
  EXPECT_GT(largestAngle, 1) << "the nose didn't dip";
  EXPECT_LT(bodyAngle(), .2f) << "the nose didn't come up again";
}

TEST(BoostAndBrake, ATenthOfTheMeterIsTooLittleForABoost) {
  BoostBench bench(.1f);
  bench.PressBoost();
  EXPECT_FALSE(bench.IsBoosting());
}

TEST(BoostAndBrake, NoBoostIsEarnedWhileBoosting) {
  BoostBench bench(.5f);
  bench.PressBoost();
  EXPECT_NEAR(bench.Handling().BoostTimer(), bench.Handling().BoostDuration() / 2, .01f);
  const float meter = bench.Handling().BoostMeter();
  bench.Handling().AddToBoostMeter(1000, 1);
  EXPECT_EQ(bench.Handling().BoostMeter(), meter);
}

TEST(BoostAndBrake, BoostAndBrakeEndEachOther) {
  BoostBench bench(.5f);
  bench.PressBoost();
  EXPECT_TRUE(bench.IsBoosting());
  bench.Run(bench.Handling().BoostDuration() / 8);  // a quarter of this boost
  bench.PressBrake();
  EXPECT_FALSE(bench.IsBoosting());
  EXPECT_FALSE(bench.IsBraking());
  EXPECT_NEAR(bench.Handling().BoostMeter(), .75f * .5f, .03f) << "three quarters of the boost should come back";

  bench.PressBrake();
  EXPECT_TRUE(bench.IsBraking());
  bench.PressBoost();
  EXPECT_FALSE(bench.IsBoosting());
  EXPECT_FALSE(bench.IsBraking());
}

TEST(BoostAndBrake, BrakesAndBoostsCanBeForbidden) {  // as in some tutorials
  BoostBench bench(1);
  bench.player->allowBrake = false;
  bench.PressBrake();
  EXPECT_FALSE(bench.IsBraking());
  bench.PressBoost();
  EXPECT_TRUE(bench.IsBoosting());
  bench.player->SetAllowBoost(false);
  EXPECT_FALSE(bench.IsBoosting());
}
