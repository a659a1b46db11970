// How the cars handle. The expected values are based on handling that players liked, and leave room for tuning.
#include <gtest/gtest.h>
#include <algorithm>
#include <cmath>
#include <optional>
#include <string>
#include <vector>
#include "tests/race/RaceBench.h"
using namespace engine;
using namespace KovraEngine;

namespace {

// A car, and the upgrades with which it is tested.
struct CarWithUpgrades {
  const char* car;
  Stats stats;
};
std::ostream& operator<<(std::ostream& out, const CarWithUpgrades& tested) { return out << tested.car; }

struct EachCarClass : testing::TestWithParam<CarWithUpgrades> {};
INSTANTIATE_TEST_SUITE_P(Cars, EachCarClass,
    testing::Values(CarWithUpgrades{"civic", weak}, CarWithUpgrades{"skylineR34", middling}, CarWithUpgrades{"exige", middling},
        CarWithUpgrades{"gtx", middling}, CarWithUpgrades{"agera", strong}));

// Angles between the car and its direction of travel, in degrees
constexpr float noSlide = 3, endOfSlide = 5, visibleSlide = 11, normalDrift = 20, spin = 40;

// Releases the steering. Returns the seconds until the car no longer slides.
float TimeToStopSliding(RaceBench& bench) {
  bench.Controls().Steer(0);
  return bench.RunUntil([&] { return std::abs(bench.SlipAngle()) < endOfSlide; });
}

}  // namespace

TEST_P(EachCarClass, ComesNearItsTopSpeedInSixSeconds) {
  RaceBench bench;
  bench.AddPlayer(GetParam().car, GetParam().stats);
  DriftHandling& handling = bench.Handling();
  EXPECT_NEAR(bench.RunUntil([&] { return handling.VelocityMagnitude() > .9f * handling.TopSpeed(); }), 6, 1);
  EXPECT_EQ(handling.NumContactWheels(), 4);
  EXPECT_NEAR(bench.Position().x, 0, .05f) << "the car didn't drive straight on";
}

TEST_P(EachCarClass, DriftsThroughABendWithoutSpinning) {
  RaceBench bench;
  bench.AddPlayer(GetParam().car, GetParam().stats);
  DriftHandling& handling = bench.Handling();
  bench.SetSpeed(.65f * handling.TopSpeed());
  const float speedBeforeBend = handling.VelocityMagnitude();
  bench.HoldSteering(1, {.seconds = 2});
  EXPECT_NEAR(std::abs(bench.SlipAngle()), normalDrift, 6);
  EXPECT_GT(handling.VelocityMagnitude(), .7f * speedBeforeBend);
  EXPECT_LT(TimeToStopSliding(bench), 1);
}

TEST_P(EachCarClass, DoesNotSpinAtTopSpeed) {
  RaceBench bench;
  bench.AddPlayer(GetParam().car, GetParam().stats);
  bench.SetSpeed(bench.Handling().TopSpeed());
  for (int second = 1; second <= 5; ++second) {
    bench.HoldSteering(1, {.seconds = 1});
    EXPECT_LT(std::abs(bench.SlipAngle()), spin) << "the car spun round in second " << second;
  }
}

// Each car can still drift near its top speed, also with all upgrades.
TEST_P(EachCarClass, SlidesNearItsTopSpeed) {
  for (const Stats& stats : {GetParam().stats, strong}) {
    Reset();  // removes the car of the previous round
    RaceBench bench;
    bench.AddPlayer(GetParam().car, stats);
    DriftHandling& handling = bench.Handling();
    for (const float shareOfTopSpeed : {.85f, .95f}) {
      SCOPED_TRACE(testing::Message() << "at " << shareOfTopSpeed << " of the top speed");
      bench.SetSpeed(shareOfTopSpeed * handling.TopSpeed());
      bench.HoldSteering(0, {.seconds = 1.5f});
      bench.HoldSteering(1, {.seconds = .35f});
      EXPECT_GT(std::abs(bench.SlipAngle()), visibleSlide) << "the slide began too late";
      bench.HoldSteering(1, {.seconds = .2f});  // the slide isn't judged while it builds up
      for (int i = 0; i < 12; ++i) {
        bench.HoldSteering(1, {.seconds = .1f});
        EXPECT_GT(std::abs(bench.SlipAngle()), visibleSlide) << "the slide ended too soon";
        EXPECT_LT(std::abs(bench.SlipAngle()), spin) << "the car spun round";
      }
      EXPECT_LT(TimeToStopSliding(bench), 1);
    }
  }
}

// A short key press moves the car a little further at each higher speed, without a jump.
TEST_P(EachCarClass, IsSteeredCalmlyAtSpeed) {
  std::optional<float> previousOffset;  // m
  for (int percentage = 60; percentage < 100; percentage += 5) {
    SCOPED_TRACE(testing::Message() << "at " << percentage << " % of the top speed");
    const float shareOfTopSpeed = float(percentage) / 100;
    Reset();
    RaceBench bench;
    bench.AddPlayer(GetParam().car, GetParam().stats);
    bench.SetSpeed(shareOfTopSpeed * bench.Handling().TopSpeed());
    bench.Run(1.5f);  // waits until the springs are at rest; the car accelerates meanwhile
    bench.SetSpeed(shareOfTopSpeed * bench.Handling().TopSpeed());
    const float start = bench.Position().x;
    bench.HoldSteering(1, {.seconds = .4f});
    bench.Controls().Steer(0);
    bench.Run(.1f);
    const float offset = bench.Position().x - start;
    if (previousOffset) {
      EXPECT_LT(offset, 1.6f * *previousOffset);
    }
    EXPECT_LT(offset, 3.5f);
    previousOffset = offset;
  }
}

// A slide continues between two short key presses, but the car still reacts immediately to a single key press.
TEST_P(EachCarClass, HoldsASlideFromTapToTap) {
  RaceBench bench;
  bench.AddPlayer(GetParam().car, GetParam().stats);
  DriftHandling& handling = bench.Handling();
  bench.SetSpeed(.6f * handling.TopSpeed());
  bench.HoldSteering(1, {.seconds = .2f});
  bench.Controls().Steer(0);
  bench.Run(.3f);
  EXPECT_LT(std::abs(bench.SlipAngle()), noSlide);
  const float turn = std::atan2(handling.velocity().x, handling.velocity().z) * Rad2Deg;
  EXPECT_GT(turn, 1.4f) << "the car has hardly reacted";

  bench.HoldSteering(1, {.seconds = .9f});
  for (int tap = 0; tap < 4; ++tap) {
    bench.Controls().Steer(0);
    bench.Run(.1f);
    EXPECT_TRUE(handling.IsStatMeterDrifting()) << "the slide ended before tap " << tap;
    bench.HoldSteering(1, {.seconds = .4f});
  }
}

TEST(Driving, RestsOnItsSpringsAndLandsFlat) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  bench.SetSpeed(0);
  bench.race->SetEngineState(ENGINESTATE::loading);  // as before the start, when the cars are held in their places
  bench.Run(2);
  const Vector3 rest = bench.Position();
  bench.Run(3);
  EXPECT_LT(Distance(rest, bench.Position()), .01f);
  EXPECT_EQ(bench.Handling().NumContactWheels(), 4);

  bench.race->SetEngineState(ENGINESTATE::running);
  for (const float speed : {10.f, 40.f}) {
    SCOPED_TRACE(testing::Message() << "at " << speed << " m/s");
    bench.SetSpeed(speed);
    bench.player->object->Transform()->SetPosition(bench.Position() + Vector3(0, 3, 0));
    bench.Run(.2f);
    bench.RunUntil([&] { return bench.Handling().IsTouchingGround(); });
    bench.Run(.2f);
    for (int frame = 0; frame < 60; ++frame) {
      bench.Run(1 / 60.f);
      EXPECT_LT(bench.Position().y, rest.y + .05f) << "the car bounced";
      EXPECT_GT(bench.player->object->Transform()->Up().y, .999f);
    }
  }
}

TEST(Driving, DoesNotCreepDownASlopeBeforeTheStart) {
  RaceBench bench;
  bench.AddSurface(Layers::EngineGround, {-50, 0, -50}, {100, 12, 0}, {0, 0, 100});
  bench.AddPlayer("skylineR34", middling, {0, 6.5f, 0});
  bench.SetSpeed(0);
  bench.race->SetEngineState(ENGINESTATE::loading);
  bench.Run(1);
  const Vector3 rest = bench.Position();
  bench.Run(4);
  EXPECT_LT(Distance(rest, bench.Position()), .05f);
}

TEST(Driving, TheSpeedometerFollowsHardBrakingAtAnyFrameRate) {
  for (const float framesPerSecond : {15.f, 60.f}) {
    SCOPED_TRACE(testing::Message() << "at " << framesPerSecond << " frames per second");
    Reset();
    RaceBench bench;
    bench.AddPlayer("skylineR34");
    bench.SetSpeed(50);  // m/s
    bench.HoldSteering(0, {.seconds = 1, .frameTime = 1 / framesPerSecond});
    EXPECT_GT(bench.Handling().VisualSpeed(), 150);  // km/h
    bench.SetSpeed(10);
    bench.HoldSteering(0, {.seconds = .6f, .frameTime = 1 / framesPerSecond});
    EXPECT_LT(bench.Handling().VisualSpeed(), 100);
  }
}

// The frame rate must not influence where the car goes.
TEST(Driving, GoesTheSameWayAtAnyFrameRate) {
  const auto finalPosition = [](float framesPerSecond) {
    Reset();
    RaceBench bench;
    bench.AddPlayer("skylineR34");
    bench.SetSpeed(50);
    bench.HoldSteering(.5f, {.seconds = 1, .frameTime = 1 / framesPerSecond});
    bench.HoldSteering(-.5f, {.seconds = 1, .frameTime = 1 / framesPerSecond});
    return bench.Position();
  };
  const Vector3 usual = finalPosition(60);              // position after about 100 m at the usual frame rate
  EXPECT_LT(Distance(finalPosition(25), usual), 3.5f);  // at a lower frame rate, steering begins later
  EXPECT_LT(Distance(finalPosition(144), usual), 3);
}

// Upgrades one stat at a time from the first to the last level, while the others stay in the middle.
TEST(Driving, EveryUpgradeIsFeltInSlowAndFastCars) {
  const struct {
    const char* name;
    float CarUpgradeData::*stat;
    float (*measure)(RaceBench& bench);
  } upgrades[] = {
      {"top speed", &CarUpgradeData::TopSpeed,
          [](RaceBench& bench) {
            bench.Run(16);
            return bench.Handling().VelocityMagnitude();
          }},
      {"acceleration", &CarUpgradeData::Acceleration,
          [](RaceBench& bench) {
            bench.Run(2);
            return bench.Handling().VelocityMagnitude();
          }},
      {"handling", &CarUpgradeData::Handling,
          [](RaceBench& bench) {
            bench.SetSpeed(55);
            bench.HoldSteering(1, {.seconds = .8f});
            return bench.Position().x;
          }},
      {"boost speed", &CarUpgradeData::BoostSpeed,
          [](RaceBench& bench) {
            constexpr float time = 2.5f;  // s
            bench.Run(8);
            const float start = bench.Position().z, speed = bench.Handling().VelocityMagnitude();
            bench.Handling().RefillBoost(1);
            bench.Handling().TriggerBoost();
            bench.Run(time);
            return bench.Position().z - start - speed * time;
          }},
      {"boost duration", &CarUpgradeData::BoostDuration,
          [](RaceBench& bench) {
            bench.Handling().RefillBoost(1);
            bench.Handling().TriggerBoost();
            return bench.RunUntil([&] { return !bench.Handling().IsBoosting(); });
          }},
  };
  for (const std::string car : {"civic", "gtx", "agera"})
    for (const auto& [name, stat, measure] : upgrades) {
      constexpr int firstLevel = 0, middleLevel = 10, lastLevel = 19;
      const auto measureAtLevel = [&](int level) {
        Reset();
        RaceBench bench;
        bench.AddPlayer(car);
        const Row<DCar> row = bench.player->vehicle->CarData;
        CarUpgradeData stats = CarUpgradeData::ForLevel(row, middleLevel);
        stats.*stat = CarUpgradeData::ForLevel(row, level).*stat;
        bench.Handling().SetUpgradeParams(stats);
        return measure(bench);
      };
      const float atFirstLevel = measureAtLevel(firstLevel), atLastLevel = measureAtLevel(lastLevel);
      EXPECT_GT(atLastLevel, 1.05f * atFirstLevel) << "upgrades of the " << name << " aren't felt in the " << car;
    }
}
