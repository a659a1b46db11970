// How the cars feel. The expected values come from what players liked, with room for tuning.
#include <gtest/gtest.h>
#include "engine/input/Input.h"
#include "engine/particles/ParticleSystem.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/race/effects/FxSpark.h"
#include "game/race/session/StatsTrackingManager.h"
#include "tests/race/RaceBench.h"
using namespace engine;
using namespace KovraEngine;

namespace {

// A car, and the upgrades with which it is tested.
struct CarWithUpgrades {
  const char* car;
  Stats stats;
};
std::ostream& operator<<(std::ostream& out, const CarWithUpgrades& driven) { return out << driven.car; }

struct EachCarClass : testing::TestWithParam<CarWithUpgrades> {};
INSTANTIATE_TEST_SUITE_P(Cars, EachCarClass,
    testing::Values(CarWithUpgrades{"civic", weak}, CarWithUpgrades{"skylineR34", middling}, CarWithUpgrades{"exige", middling},
        CarWithUpgrades{"gtx", middling}, CarWithUpgrades{"agera", strong}));

}  // namespace

TEST_P(EachCarClass, ReachesItsTopSpeedAndDriftsThroughABend) {
  RaceBench bench;
  bench.AddPlayer(GetParam().car, GetParam().stats);
  DriftHandling& car = bench.Handling();
  EXPECT_NEAR(bench.RunUntil([&] { return car.VelocityMagnitude() > .9f * car.TopSpeed(); }), 6, 1);
  EXPECT_EQ(car.NumContactWheels(), 4);
  EXPECT_NEAR(bench.Position().x, 0, .05f);

  bench.SetSpeed(.65f * car.TopSpeed());
  const float before = car.VelocityMagnitude();
  bench.HoldSteering(1, 2);
  EXPECT_NEAR(std::abs(bench.SlipAngle()), 20, 6);
  EXPECT_GT(car.VelocityMagnitude(), .7f * before);
  bench.Hands().Steer(0);
  EXPECT_LT(bench.RunUntil([&] { return std::abs(bench.SlipAngle()) < 5; }), 1);

  bench.SetSpeed(car.TopSpeed());
  for (int i = 0; i < 5; ++i) {
    bench.HoldSteering(1, 1);
    EXPECT_LT(std::abs(bench.SlipAngle()), 36) << "spun round at top speed";
  }
}

// Fast cars can still drift, also with all upgrades.
TEST_P(EachCarClass, SlidesNearItsTopSpeed) {
  for (const Stats& stats : {GetParam().stats, strong}) {
    Reset();
    RaceBench bench;
    bench.AddPlayer(GetParam().car, stats);
    DriftHandling& car = bench.Handling();
    for (const float pace : {.85f, .95f}) {
      bench.SetSpeed(pace * car.TopSpeed());
      bench.HoldSteering(0, 1.5f);
      bench.HoldSteering(1, .35f);
      EXPECT_GT(std::abs(bench.SlipAngle()), 11) << pace;
      bench.HoldSteering(1, .2f);
      for (int i = 0; i < 12; ++i) {
        bench.HoldSteering(1, .1f);
        EXPECT_GT(std::abs(bench.SlipAngle()), 11) << pace;
        EXPECT_LT(std::abs(bench.SlipAngle()), 40) << "spun round at " << pace;
      }
      bench.Hands().Steer(0);
      EXPECT_LT(bench.RunUntil([&] { return std::abs(bench.SlipAngle()) < 5; }), 1) << pace;
    }
  }
}

// A short key press moves the car a little further at each higher speed, without a jump.
TEST_P(EachCarClass, IsSteeredCalmlyAtSpeed) {
  std::vector<float> aside;  // m
  for (float pace = .6f; pace < 1; pace += .05f) {
    Reset();
    RaceBench bench;
    bench.AddPlayer(GetParam().car, GetParam().stats);
    bench.SetSpeed(pace * bench.Handling().TopSpeed());
    bench.Run(1.5f);
    bench.SetSpeed(pace * bench.Handling().TopSpeed());
    const float from = bench.Position().x;
    bench.HoldSteering(1, .4f);
    bench.Hands().Steer(0);
    bench.Run(.1f);
    aside.push_back(bench.Position().x - from);
    if (aside.size() > 1) {
      EXPECT_LT(aside.back(), 1.6f * aside[aside.size() - 2]) << "at " << pace;
    }
    EXPECT_LT(aside.back(), 3.5f) << "at " << pace;
  }
}

// A slide continues between two short key presses, and yet the car reacts to a single one at once.
TEST_P(EachCarClass, HoldsASlideFromTapToTap) {
  RaceBench bench;
  bench.AddPlayer(GetParam().car, GetParam().stats);
  DriftHandling& car = bench.Handling();
  bench.SetSpeed(.6f * car.TopSpeed());
  bench.HoldSteering(1, .2f);
  bench.Hands().Steer(0);
  bench.Run(.3f);
  EXPECT_LT(std::abs(bench.SlipAngle()), 3);
  EXPECT_GT(car.velocity().x / car.velocity().z, .025f);

  bench.HoldSteering(1, .9f);
  for (int i = 0; i < 4; ++i) {
    bench.Hands().Steer(0);
    bench.Run(.1f);
    EXPECT_TRUE(car.IsStatMeterDrifting()) << i;
    bench.HoldSteering(1, .4f);
  }
}

TEST(Driving, RestsOnItsSpringsAndLandsFlat) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  bench.SetSpeed(0);
  bench.race->SetEngineState(ENGINESTATE::loading);
  bench.Run(2);
  const Vector3 rest = bench.Position();
  bench.Run(3);
  EXPECT_LT(Distance(rest, bench.Position()), .01f);
  EXPECT_EQ(bench.Handling().NumContactWheels(), 4);

  bench.race->SetEngineState(ENGINESTATE::running);
  for (float speed : {10.f, 40.f}) {
    bench.SetSpeed(speed);
    bench.player->object->Transform()->SetPosition(bench.Position() + Vector3(0, 3, 0));
    bench.Run(.2f);
    bench.RunUntil([&] { return bench.Handling().IsTouchingGround(); });
    bench.Run(.2f);
    for (int i = 0; i < 60; ++i) {
      bench.Run(1 / 60.f);
      EXPECT_LT(bench.Position().y, rest.y + .05f) << "bounced";
      EXPECT_GT(bench.player->object->Transform()->Up().y, .999f);
    }
  }
}

TEST(Driving, DoesNotCreepDownASlopeBeforeTheStart) {
  RaceBench bench;
  bench.AddSheet(Layers::EngineGround, {-50, 0, -50}, {100, 12, 0}, {0, 0, 100});
  bench.AddPlayer("skylineR34", middling, {0, 6.5f, 0});
  bench.SetSpeed(0);
  bench.race->SetEngineState(ENGINESTATE::loading);
  bench.Run(1);
  const Vector3 rest = bench.Position();
  bench.Run(4);
  EXPECT_LT(Distance(rest, bench.Position()), .05f);
}

// Drives into a long wall on the right, at an angle in degrees, until the car touches it. Returns the speed before the collision.
static float DriveIntoWall(RaceBench& bench, float degrees, float metresASecond, float from = -8) {
  bench.AddPlayer("skylineR34");
  bench.AddSheet(Layers::EngineWall, {-.5f, -1, -50}, {0, 5, 0}, {0, 0, 2000});
  bench.player->RespawnAt({from, 0, 0}, AngleAxis(degrees, Vector3Up));
  bench.SetSpeed(metresASecond);
  const float speed = bench.Handling().VelocityMagnitude();
  bench.RunUntil([&] { return bench.player->collisionResolver->GrindTime() > 0; });
  return speed;
}

TEST(Driving, PlayersWhoSteerAreKeptOnTheRoad) {
  struct Case {
    const char* who;
    float steers, turned;  // s; initial angle in degrees
    bool isFork, stays;
    float room = 8;  // m to the right
  };
  for (const Case& each : {Case{"steers for too long", 1, 0, false, true}, {"sleeps", 0, 15, false, false},
           {"takes a side way", 1, 0, true, false}, {"has room there", 1, 0, false, false, 16}}) {
    SCOPED_TRACE(each.who);
    Reset();
    RaceBench bench;
    bench.AddRoad(1000);
    bench.AddPlayer("civic", middling, engine::Vector3Zero, each.turned);
    for (const auto& node : engine::SceneObject::AllInScenes<AISteeringNode>()) {
      node->width = {each.room, 8, false, engine::Vector3Right, -engine::Vector3Right};
      if (each.isFork) node->altNextNode = node->nextNode;
    }
    bench.SetSpeed(55);
    bench.HoldSteering(1, each.steers);
    bench.HoldSteering(0, 1);
    EXPECT_EQ(bench.Position().x < 8, each.stays) << bench.Position().x;
  }
}

TEST(Driving, ScrapesAlongAWall) {
  for (auto [degrees, leastKept] : {std::pair{10.f, .95f}, {20, .9f}, {40, .65f}}) {
    Reset();
    RaceBench bench;
    const float before = DriveIntoWall(bench, degrees, 40);
    bench.Run(.3f);
    const Vector3 way = bench.Handling().carRB->Velocity();
    EXPECT_GT(Magnitude(way), leastKept * before) << degrees;
    EXPECT_NEAR(way.x / way.z, 0, .12f) << degrees;
    bench.HoldSteering(1, 1);  // towards the wall
    EXPECT_GT(bench.Handling().VelocityMagnitude(), .3f * before) << "stuck to the wall at " << degrees;
    EXPECT_LT(bench.Position().x, 0);
  }
}

TEST(Driving, LeavesAWallAsSoonAsItIsSteeredAway) {
  RaceBench bench;
  DriveIntoWall(bench, 10, 60);
  bench.HoldSteering(.5f, 1);
  const float speed = bench.Handling().VelocityMagnitude(), place = bench.Position().x;
  bench.HoldSteering(-.5f, 1.1f);
  EXPECT_LT(bench.Position().x, place - 1);
  EXPECT_GT(bench.Handling().VelocityMagnitude(), speed - 3);
}

TEST(Driving, ACarCanLeaveTheOuterWallOfABend) {
  RaceBench bench;
  DriveIntoWall(bench, 10, 60);
  int framesAlongIt = 0;
  for (int i = 0; i < 90; ++i) {
    bench.Hands().Steer(-.6f);
    bench.Run(1 / 60.f);
    bench.Handling().SetVelocity(bench.Handling().velocity() + Vector3Right * .3f);  // pushed outwards, as in a bend
    if (bench.Handling().IsGrinding()) ++framesAlongIt;
  }
  EXPECT_LT(framesAlongIt, 50);
}

TEST(Driving, RecoversFromAHeadOnCollisionWithAWall) {
  for (const float degrees : {75, 90, 110}) {
    Reset();
    RaceBench bench;
    bench.AddRoad(2000);
    DriveIntoWall(bench, degrees, 40, -12);
    EXPECT_LT(bench.player->Health(), 98) << degrees;
    EXPECT_LT(bench.RunUntil([&] { return bench.Handling().velocity().z > 15; }), 3) << degrees;
  }
}

TEST(Driving, AKeyBrakesForAsLongAsItIsHeld) {
  float speed[2];  // m/s
  for (const bool isHeld : {false, true}) {
    Reset();
    RaceBench bench;
    bench.isSteeredByTouch = true;
    bench.AddPlayer("civic");
    bench.SetSpeed(50);
    Input::KeyDown(Key::Down);
    bench.Run(.1f);
    if (!isHeld) Input::KeyUp(Key::Down);
    bench.Run(3);
    speed[isHeld] = bench.Handling().VelocityMagnitude();
    Input::KeyUp(Key::Down);
  }
  EXPECT_GT(speed[0], 50);
  EXPECT_LT(speed[1], 25);
}

TEST(Driving, ABoostEndsBrakingEvenIfTheKeyIsHeld) {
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
  EXPECT_TRUE(bench.Handling().IsBraking() && !bench.Handling().IsBoosting());
  Input::ReleaseAll();
}

TEST(Driving, TheSpeedometerFollowsSuddenStopsAtAnyFrameRate) {
  for (const float aSecond : {15.f, 60.f}) {
    Reset();
    RaceBench bench;
    bench.AddPlayer("skylineR34");
    bench.SetSpeed(50);
    bench.HoldSteering(0, 1, 1 / aSecond);
    EXPECT_GT(bench.Handling().VisualSpeed(), 150) << aSecond;
    bench.SetSpeed(10);
    bench.HoldSteering(0, .6f, 1 / aSecond);
    EXPECT_LT(bench.Handling().VisualSpeed(), 100) << aSecond;
  }
}

// The frame rate must not influence where the car goes.
TEST(Driving, GoesTheSameWayAtAnyFrameRate) {
  std::vector<Vector3> ends;
  for (float rate : {25.f, 60.f, 144.f}) {
    Reset();
    RaceBench bench;
    bench.AddPlayer("skylineR34");
    bench.SetSpeed(50);
    bench.HoldSteering(.5f, 1, 1 / rate);
    bench.HoldSteering(-.5f, 1, 1 / rate);
    ends.push_back(bench.Position());
  }
  EXPECT_LT(Distance(ends[0], ends[1]), 3.5f);  // at a lower frame rate, steering begins later
  EXPECT_LT(Distance(ends[2], ends[1]), 3);
}

TEST(Driving, DriftsAndJumpsFillTheBoostMeter) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  DriftHandling& car = bench.Handling();
  const auto earn = [&](float steering, float height) {
    car.ResetBoostMeter();
    Transform& place = *bench.player->object->Transform();
    place.SetPosition(place.Position() + Vector3Up * height);
    bench.SetSpeed(.65f * car.TopSpeed());
    bench.HoldSteering(steering, 1.5f);
    return car.BoostMeter();
  };
  const float straightOn = earn(0, 0), inADrift = earn(1, 0), inTheAir = earn(0, 20);
  EXPECT_GT(inADrift, 2 * straightOn);
  EXPECT_GT(inTheAir, 2 * straightOn);

  bench.HoldSteering(0, 1);
  float gained[2];
  for (bool boosts : {false, true}) {
    bench.SetSpeed(.7f * car.TopSpeed());
    car.RefillBoost(boosts);
    if (boosts) bench.Hands().OnBoostInput();
    EXPECT_EQ(car.IsBoosting(), boosts);
    bench.Run(1.5f);
    gained[boosts] = car.VelocityMagnitude() / car.TopSpeed() - .7f;
  }
  EXPECT_GT(gained[1], gained[0] + .1f);
  EXPECT_LT(bench.RunUntil([&] { return !car.IsBoosting(); }), car.BoostDuration());
  EXPECT_EQ(car.BoostMeter(), 0);
  const float beyond = car.VelocityMagnitude() - car.TopSpeed();
  EXPECT_GT(beyond, 15);
  bench.Run(2);
  EXPECT_LT(car.VelocityMagnitude() - car.TopSpeed(), .6f * beyond) << "the next one has something to give again";
}

TEST(Driving, DriftsCountOnlyOnTheRoadAndAwayFromWalls) {
  struct {
    const char* where;
    float height, wall;  // m; distance to the right
    bool counts;
  } const cases[] = {
      {"on the road", 0, 0, true}, {"in a hop", 1.2f, 0, true}, {"in the air", 25, 0, false}, {"along a wall", 0, 1.4f, false}};
  for (const auto& [where, height, wall, counts] : cases) {
    Reset();
    RaceBench bench;
    bench.AddPlayer("skylineR34", middling, {0, height, 0}, 30);
    std::set<Row<DStatsTracking>> told;
    const Subscription telling =
        GameEngine::StatsTracking().StatChangeNotified.Add([&](Row<DStatsTracking> stat, float) { told.insert(stat); });
    if (wall > 0) bench.AddSheet(Layers::EngineWall, {wall, -1, -50}, {0, 5, 0}, {0, 0, 2000});
    for (int i = 0; i < 60; ++i) {  // the car moves straight on, but points sideways
      bench.Handling().SetVelocity({wall > 0 ? 3.f : 0.f, bench.Handling().velocity().y, 40});
      bench.player->object->Transform()->SetEulerAngles({0, 30, 0});
      bench.Run(1 / 60.f);
    }
    const float counted = GameEngine::StatsTracking().GetStat(Data_Gameplay::StatsTracking().DriftTime());
    EXPECT_EQ(counted > .3f, counts) << where << ": " << counted << " s";
    EXPECT_EQ(told.contains(Data_Gameplay::StatsTracking().DriftTime()), counts) << where;
    EXPECT_EQ(told.contains(Data_Gameplay::StatsTracking().AirTime()), height > 2) << where;
  }
}

TEST(Driving, ACarTurnsLessInTheAir) {
  float turned[2];  // degrees
  for (const bool isInAir : {false, true}) {
    Reset();
    RaceBench bench;
    bench.AddPlayer("skylineR34", middling, {0, isInAir ? 20.f : 0.f, 0});
    bench.SetSpeed(40);
    bench.HoldSteering(1, 1);
    turned[isInAir] = Angle(bench.player->object->Transform()->Forward(), Vector3Forward);
  }
  EXPECT_LT(turned[1], .7f * turned[0]);
}

TEST(Driving, GripReturnsAfterAJump) {
  float slides[2];  // degrees, one second after the car was turned sideways
  for (const bool leaps : {false, true}) {
    Reset();
    RaceBench bench;
    bench.AddPlayer("skylineR34", middling, {0, leaps ? 8.f : 0.f, 0});
    bench.SetSpeed(40);
    bench.RunUntil([&] { return bench.Handling().IsTouchingGround(); });
    bench.Run(1.5f);
    bench.SetSpeed(40);
    bench.player->object->Transform()->SetEulerAngles({0, 25, 0});
    bench.Run(1);
    slides[leaps] = std::abs(bench.SlipAngle());
  }
  EXPECT_NEAR(slides[1], slides[0], 2);
}

TEST(Driving, ARollingCarIsStabilisedInTheAir) {
  for (const float roll : {5.f, -5.f}) {
    Reset();
    RaceBench bench;
    bench.AddPlayer("skylineR34");
    const Transform& car = *bench.player->object->Transform();
    bench.player->object->Transform()->SetPosition({0, 14, 0});
    bench.SetSpeed(40);
    bench.Handling().carRB->SetAngularVelocity({0, 0, roll});
    float leastUpright = 1;  // cosine
    bench.RunUntil([&] {
      leastUpright = std::min(leastUpright, car.Up().y);
      return bench.Handling().IsTouchingGround();
    });
    EXPECT_GT(leastUpright, .95f) << roll;
  }
}

// Each stat by itself: the rest of the car stays at its middle level.
TEST(Driving, EveryUpgradeIsFeltInSlowAndFastCars) {
  const struct {
    const char* promise;
    float CarUpgradeData::*stat;
    float (*measure)(RaceBench& bench);
  } upgrades[] = {
      {"drives faster", &CarUpgradeData::TopSpeed,
          [](RaceBench& bench) {
            bench.Run(16);
            return bench.Handling().VelocityMagnitude();
          }},
      {"gets away faster", &CarUpgradeData::Acceleration,
          [](RaceBench& bench) {
            bench.Run(2);
            return bench.Handling().VelocityMagnitude();
          }},
      {"turns in sooner", &CarUpgradeData::Handling,
          [](RaceBench& bench) {
            bench.SetSpeed(55);
            bench.HoldSteering(1, .8f);
            return bench.Position().x;
          }},
      {"gains more by a boost", &CarUpgradeData::BoostSpeed,
          [](RaceBench& bench) {
            bench.Run(8);
            const float from = bench.Position().z, speed = bench.Handling().VelocityMagnitude();
            bench.Handling().RefillBoost(1);
            bench.Handling().TriggerBoost();
            bench.Run(2.5f);
            return bench.Position().z - from - speed * 2.5f;
          }},
      {"boosts for longer", &CarUpgradeData::BoostDuration,
          [](RaceBench& bench) {
            bench.Handling().RefillBoost(1);
            bench.Handling().TriggerBoost();
            return bench.RunUntil([&] { return !bench.Handling().IsBoosting(); });
          }},
  };
  for (const std::string car : {"civic", "gtx", "agera"})
    for (const auto& [promise, stat, measure] : upgrades) {
      const auto atLevel = [&](int level) {
        Reset();
        RaceBench bench;
        bench.AddPlayer(car);
        const Row<DCar> row = Vehicles::VehicleDescriptor("Car=" + car).CarData();
        CarUpgradeData stats(row, 10);
        stats.*stat = CarUpgradeData(row, level).*stat;
        bench.Handling().SetUpgradeParams(stats);
        return measure(bench);
      };
      const float lowest = atLevel(0), highest = atLevel(19);
      EXPECT_GT(highest, 1.05f * lowest) << car << " " << promise;
    }
}

TEST(Driving, UpgradesProlongBoosts) {
  float lasts[2];
  for (const bool isUpgraded : {false, true}) {
    Reset();
    RaceBench bench;
    bench.AddPlayer("civic", isUpgraded ? strong : weak);
    DriftHandling& car = bench.Handling();
    bench.SetSpeed(30);
    car.RefillBoost(1);
    bench.player->allowBoost = false;  // as in some tutorials
    bench.Hands().OnBoostInput();
    EXPECT_FALSE(car.IsBoosting());
    bench.player->allowBoost = true;
    bench.Hands().OnBoostInput();
    EXPECT_TRUE(car.IsBoosting());
    lasts[isUpgraded] = bench.RunUntil([&] { return !car.IsBoosting(); });
  }
  EXPECT_GT(lasts[1], lasts[0] * 1.2f);
}

TEST(Driving, StreetCarsFillTheirBoostByThemselves) {
  float filled[2];
  for (const bool isStreet : {false, true}) {
    Reset();
    RaceBench bench;
    bench.AddPlayer(isStreet ? "civic" : "gtx");
    bench.SetSpeed(30);
    bench.Handling().ResetBoostMeter();
    bench.Run(10);
    filled[isStreet] = bench.Handling().BoostMeter();
  }
  EXPECT_GT(filled[1], filled[0] + .05f);
}

TEST(Driving, FrontWheelsPointWhereTheCarSlides) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  bench.SetSpeed(50);
  bench.HoldSteering(1, 1.5f);
  const Vector3 way = Normalized(bench.Handling().velocity());
  EXPECT_LT(Dot(bench.player->object->Transform()->Forward(), way), .97f);
  for (const size_t wheel : {0u, 1u}) EXPECT_GT(Dot(bench.player->vehicle->WheelTransforms[wheel]->Forward(), way), .98f);
}

TEST(Driving, PaintedGroundHasLessGrip) {
  float slip[2];
  for (bool icy : {false, true}) {
    Reset();
    RaceBench bench;
    bench.AddPlayer("skylineR34");
    if (icy) bench.PaintGround(.8f);
    bench.SetSpeed(50);
    bench.HoldSteering(1, 1.5f);
    slip[icy] = std::abs(bench.SlipAngle());
  }
  EXPECT_GT(slip[1], slip[0] + 3);
}

TEST(Driving, OilReducesGripWithoutBumps) {
  float slip[2], speed[2];  // degrees; m/s
  for (const bool isOily : {false, true}) {
    Reset();
    RaceBench bench;
    bench.AddPlayer("skylineR34");
    if (isOily)
      for (int i = 0; i < 400; ++i)
        Resources::Load<SceneObject>("Track/Oil")
            ->Copy()
            ->Transform()
            ->SetPosition({1.5f * float(i % 10) - 2, .02f, 60 + 2.5f * float(i / 10)});
    bench.SetSpeed(50);
    const float height = bench.Position().y;
    while (bench.Position().z < 80) {
      bench.Run(1 / 60.f);
      ASSERT_NEAR(bench.Position().y, height, .09f);
    }
    speed[isOily] = bench.Handling().VelocityMagnitude();
    bench.HoldSteering(1, .8f);
    slip[isOily] = std::abs(bench.SlipAngle());
  }
  EXPECT_GT(slip[1], slip[0] + 2);
  EXPECT_NEAR(speed[1], speed[0], 1);
}

TEST(Driving, BrakesTakeAThirdOfTheSpeed) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  bench.SetSpeed(50);
  bench.Hands().OnBrakeInput();
  const auto nod = [&] { return Angle(bench.player->vehicle->TransformBody->LocalRotation(), {1, 0, 0, 0}); };  // degrees
  float most = 0;
  bench.RunUntil([&] {
    most = std::max(most, nod());
    return !bench.Handling().IsBraking();
  });
  EXPECT_NEAR(bench.Handling().VelocityMagnitude(), 33, 3);
  bench.Run(3);
  EXPECT_GT(most, 1) << "the nose dips";
  EXPECT_LT(nod(), .2f) << "and comes up again";
}

// Boost and brake exclude each other: the first press on one ends the other.
TEST(Driving, BoostAndBrakeEndEachOther) {
  RaceBench bench;
  Ref<DriftCar> car = bench.AddPlayer("skylineR34");
  DriftHandling& handling = bench.Handling();
  bench.SetSpeed(50);
  handling.RefillBoost(.1f);
  bench.Hands().OnBoostInput();
  EXPECT_FALSE(handling.IsBoosting()) << "too little";

  handling.RefillBoost(.5f);
  bench.Hands().OnBoostInput();
  EXPECT_TRUE(handling.IsBoosting());
  EXPECT_NEAR(handling.BoostTimer(), handling.BoostDuration() / 2, .01f);
  const float left = handling.BoostMeter();
  handling.AddToBoostMeter(1000, 1);
  EXPECT_EQ(handling.BoostMeter(), left) << "nothing is earned while boosting";
  bench.Run(handling.BoostDuration() / 8);
  bench.Hands().OnBrakeInput();
  EXPECT_FALSE(handling.IsBoosting() || handling.IsBraking());
  EXPECT_NEAR(handling.BoostMeter(), .375f, .03f) << "three quarters of it come back";

  bench.Hands().OnBrakeInput();
  EXPECT_TRUE(handling.IsBraking());
  bench.Hands().OnBoostInput();
  EXPECT_FALSE(handling.IsBoosting() || handling.IsBraking());
  car->allowBrake = false;
  bench.Hands().OnBrakeInput();
  EXPECT_FALSE(handling.IsBraking());
  handling.RefillBoost(1);
  bench.Hands().OnBoostInput();
  car->SetAllowBoost(false);
  EXPECT_FALSE(handling.IsBoosting());
}
