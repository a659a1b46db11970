// What happens when race cars hit traffic cars, or narrowly miss them.
#include <gtest/gtest.h>
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Quality.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/race/session/StatsTrackingManager.h"
#include "tests/race/traffic/Street.h"

using namespace engine;
using namespace KovraEngine;

static constexpr float leftLaneX = Street::sideX - Street::laneOffset;  // m, of the left lane in the direction of the race

// The node at which most tests place a traffic car.
static TrafficNode& NodeAt80m(const Street& street) { return Street::NodeAt(street.ownSide, /*z=*/80); }

// Lets the player's car ram a traffic car, which it returns.
static Ref<CivilianCar> RamTrafficCar(Street& street) {
  const Ref<CivilianCar> car = street.AddCivilian(NodeAt80m(street), /*lane=*/0);
  street.PlacePlayer(leftLaneX, /*z=*/40, /*speed=*/50);
  street.RunUntil([&] { return car->IsCrashed(); }, /*limit=*/5);
  EXPECT_TRUE(car->IsCrashed());
  return car;
}

// ---- the player's car

TEST(TrafficCrash, CausesTheSameDamageAtAnyFrameRate) {
  std::vector<float> damages;
  for (const float frameRate : {30.f, 144.f}) {
    Reset();
    Street street;
    const Ref<CivilianCar> car = street.AddCivilian(NodeAt80m(street), /*lane=*/0);
    street.PlacePlayer(leftLaneX, /*z=*/50, /*speed=*/50);
    street.Run(2, 1 / frameRate);
    EXPECT_TRUE(car->IsCrashed());
    damages.push_back(100 - street.player->Health());
  }
  EXPECT_GT(damages[0], 1);
  EXPECT_NEAR(damages[1], damages[0], .1f * damages[0]);
}

// The player's car rams a traffic car.
static float ShareOfSpeedKept(const std::string& playersCar) {
  Reset();
  Street street(playersCar);
  const Ref<CivilianCar> car = street.AddCivilian(NodeAt80m(street), /*lane=*/0);
  street.PlacePlayer(leftLaneX, 40, 50);
  float speedBefore = 0;
  for (float time = 0; time < 5 && !car->IsCrashed(); time += 1 / 60.f) {
    speedBefore = street.Handling().VelocityMagnitude();
    street.Run(1 / 60.f);
  }
  street.Run(.1f);
  return street.Handling().VelocityMagnitude() / speedBefore;
}

TEST(TrafficCrash, SlowsMuscleCarsDownLessThanOthers) { EXPECT_GT(ShareOfSpeedKept("gtx"), ShareOfSpeedKept("skylineR34") + .05f); }

TEST(TrafficCrash, ShakesTheCamera) {
  Street street;
  RamTrafficCar(street);
  const CarCamera& carCamera = *street.race->Camera();
  float maxShake = 0;  // degrees
  for (int frame = 0; frame < 60; ++frame) {
    street.Run(1 / 60.f);
    const Quaternion unshaken = carCamera.object->Transform()->Rotation();
    maxShake = std::max(maxShake, Angle(carCamera.Camera()->object->Transform()->Rotation(), unshaken));
  }
  EXPECT_GT(maxShake, .7f);
}

// ---- near misses

TEST(TrafficCloseCall, CountsOncePerCarAndFillsTheBoostMeter) {
  for (const float playerX : {leftLaneX - 2.5f, leftLaneX + 2.5f}) {  // passes the traffic car on its left, then on its right
    SCOPED_TRACE(playerX);
    Reset();
    Street street;
    street.AddCivilian(Street::NodeAt(street.ownSide, /*z=*/120), /*lane=*/0);
    street.PlacePlayer(playerX, /*z=*/40, /*speed=*/50);
    const Row<DStatsTracking> closeCalls = Data_Gameplay::StatsTracking().CloseCalls();
    int notifications = 0;
    const Subscription subscription = GameEngine::StatsTracking().StatChangeNotified.Add(
        [&](Row<DStatsTracking> stat, float) { notifications += stat == closeCalls; });
    const auto count = [&] { return GameEngine::StatsTracking().GetStat(closeCalls); };
    float boostBefore = 0;
    street.RunUntil([&] {
      if (count() == 0) boostBefore = street.Handling().BoostMeter();
      return count() > 0;
    });
    EXPECT_GT(street.Handling().BoostMeter(), boostBefore + .05f);
    street.Run(2);
    EXPECT_EQ(count(), 1);
    EXPECT_EQ(notifications, 1);
  }
}

// ---- the traffic car

TEST(TrafficCrash, ThrowsTheTrafficCar) {
  Street street;
  const Ref<CivilianCar> car = RamTrafficCar(street);
  street.Run(1);
  EXPECT_GT(Magnitude(car->RB()->Velocity()), 3);
}

TEST(TrafficCrash, SendFlyingThrowsTheCarInTheGivenDirection) {
  Street street;
  const Ref<CivilianCar> car = street.AddCivilian(NodeAt80m(street), /*lane=*/0);
  street.Run(1);
  const Vector3 before = PositionOf(*car);
  car->SendFlying(/*impactVelocity=*/{4, 0, 0}, /*magnitude=*/1, /*upModifier=*/6);
  street.Run(.3f);
  EXPECT_TRUE(car->IsCrashed());
  EXPECT_GT(PositionOf(*car).y, before.y + .7f);
  EXPECT_GT(PositionOf(*car).x, before.x + 1.5f);
}

TEST(TrafficCrash, WrecksAreReusedAsNewCars) {
  Street street;
  const Ref<CivilianCar> car = RamTrafficCar(street);
  street.Run(1);
  street.PlaceCivilian(*car, *street.ownSide[10], 1);
  street.Run(3);
  EXPECT_FALSE(car->IsCrashed());
  EXPECT_FALSE(car->IsDead());
  EXPECT_GT(PositionOf(*car).z, 10 * Street::nodeDistance + 20) << "the car doesn't drive";
  EXPECT_GT(car->object->Transform()->Up().y, .99f);
}

// A wreck that rolls over when it slides sideways must not do so in its next use, unless it is hit in the same way.
TEST(TrafficCrash, ReusedCarsDoNotRollOver) {
  Street street;
  const TrafficNode& node = NodeAt80m(street);
  const Ref<CivilianCar> car = street.AddCivilian(node, 0);
  car->SendFlyingB(/*torqueMultiplier=*/1);
  street.PlaceCivilian(*car, node, 0);
  car->SendFlying(Vector3Zero, /*magnitude=*/1, /*upModifier=*/0);
  car->RB()->SetVelocity({8, 0, 0});  // slides sideways
  for (int frame = 0; frame < 120; ++frame) {
    street.Run(1 / 60.f);
    ASSERT_GT(car->object->Transform()->Up().y, .9f) << "in frame " << frame;
  }
}

TEST(TrafficCrash, WrecksSlideOffThePlayersBonnet) {
  for (const float offset : {-.4f, .3f}) {  // m to the right
    Reset();
    Street street;
    const Ref<CivilianCar> car = street.AddCivilian(NodeAt80m(street), /*lane=*/0);
    street.PlacePlayer(0, 40, 25);
    car->SendFlyingB(/*torqueMultiplier=*/0);  // becomes a wreck, without a push
    street.Run(.04f);
    street.player->registerCivilianHit(car);
    const Vector3 onBonnet = street.Position() + Vector3(offset, .9f, 2.4f);
    car->object->Transform()->SetPositionAndRotation(onBonnet, AngleAxis(90, Vector3Up));
    car->RB()->SetVelocity(street.Handling().velocity());
    car->RB()->SetAngularVelocity(Vector3Zero);
    const auto isOff = [&] { return Distance(PositionOf(*car), street.Position()) > 3.5f; };
    EXPECT_LT(street.RunUntil(isOff, /*limit=*/3), 1.6f) << offset;
    EXPECT_GT(street.Handling().VelocityMagnitude(), 25);
  }
}

TEST(TrafficCrash, WrecksDoNotSinkIntoTheRoad) {
  for (const float speed : {50.f, 85.f}) {
    Reset();
    Street street;
    const Ref<CivilianCar> car = street.AddCivilian(NodeAt80m(street), /*lane=*/0, "Van");
    street.PlacePlayer(leftLaneX, 30, speed);
    street.RunUntil([&] { return car->IsCrashed(); }, /*limit=*/5);
    ASSERT_TRUE(car->IsCrashed());
    street.Run(2);
    EXPECT_GT(PositionOf(*car).y, -.4f) << speed;
  }
}

static int ParticleCount(const ParticleSystem& effect) {
  int count = 0;
  for (const auto& part : effect.object->All<ParticleSystem>(Scope::Descendants)) count += part->Count();
  return count;
}

TEST(TrafficCrash, HasFewerParticlesAtLowQuality) {
  for (const auto& [qualityLevel, maxParticles] : {std::pair(1, 125), {4, 250}}) {
    Reset();
    Quality().level = qualityLevel;
    Street street;
    const Ref<CivilianCar> car = street.AddCivilian(NodeAt80m(street), /*lane=*/0);
    car->SendFlyingB(/*torqueMultiplier=*/0);
    int maxCount = 0;
    for (int frame = 0; frame < 18; ++frame) {
      street.Run(1 / 60.f);
      maxCount = std::max(maxCount, ParticleCount(*car->m_CrashEffect));
    }
    EXPECT_LE(maxCount, maxParticles);
    EXPECT_GT(maxCount, maxParticles * .8f);
  }
}
