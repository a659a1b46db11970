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

// Returns the share of its speed that the player's car keeps when it rams a traffic car.
static float ShareOfSpeedKept(const std::string& playersCar) {
  Reset();
  Street street(playersCar);
  const Ref<CivilianCar> car = street.AddCivilian(NodeAt80m(street), /*lane=*/0);
  street.PlacePlayer(leftLaneX, /*z=*/40, /*speed=*/50);

  float speedBefore = 0;  // in the last frame before the crash
  for (float time = 0; time < 5 && !car->IsCrashed(); time += 1 / 60.f) {
    speedBefore = street.Handling().VelocityMagnitude();
    street.Run(1 / 60.f);
  }
  street.Run(.1f);  // until the car has lost its speed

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

// The player passes a traffic car in the left lane so closely that it counts as a near miss ("close call"). The parameter is the
// distance in m from the traffic car's middle to the player's, to the right.
struct TrafficCloseCall : testing::TestWithParam<float> {
  Street street;
  const Row<DStatsTracking> closeCalls = Data_Gameplay::StatsTracking().CloseCalls();

  TrafficCloseCall() {
    street.AddCivilian(Street::NodeAt(street.ownSide, /*z=*/120), /*lane=*/0);
    street.PlacePlayer(leftLaneX + GetParam(), /*z=*/40, /*speed=*/50);
  }

  int Count() const { return int(GameEngine::StatsTracking().GetStat(closeCalls)); }
};

TEST_P(TrafficCloseCall, CountsOncePerCar) {
  int notifications = 0;
  const Subscription subscription = GameEngine::StatsTracking().StatChangeNotified.Add(
      [&](Row<DStatsTracking> stat, float) { notifications += stat == closeCalls; });
  street.RunUntil([&] { return Count() > 0; });
  street.Run(2);  // the player leaves the traffic car behind
  EXPECT_EQ(Count(), 1);
  EXPECT_EQ(notifications, 1);
}

TEST_P(TrafficCloseCall, FillsTheBoostMeter) {
  float boostBefore = 0;  // in the last frame before the near miss
  street.RunUntil([&] {
    if (Count() == 0) boostBefore = street.Handling().BoostMeter();
    return Count() > 0;
  });
  EXPECT_GT(street.Handling().BoostMeter(), boostBefore + .05f);
}

INSTANTIATE_TEST_SUITE_P(OnBothSides, TrafficCloseCall, testing::Values(-2.5f, 2.5f));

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

  const TrafficNode& node = Street::NodeAt(street.ownSide, /*z=*/400);
  street.PlaceCivilian(*car, node, /*lane=*/1);
  street.Run(3);
  EXPECT_FALSE(car->IsCrashed());
  EXPECT_FALSE(car->IsDead());
  EXPECT_GT(PositionOf(*car).z, PositionOf(node).z + 20) << "the car doesn't drive";
  EXPECT_GT(car->object->Transform()->Up().y, .99f) << "the car doesn't stand upright";
}

// A wreck that rolls over when it slides sideways must not do so in its next use, unless it is hit in the same way.
TEST(TrafficCrash, ReusedCarsDoNotRollOver) {
  Street street;
  const TrafficNode& node = NodeAt80m(street);
  const Ref<CivilianCar> car = street.AddCivilian(node, /*lane=*/0);
  car->SendFlyingB(/*torqueMultiplier=*/1);  // a wreck that rolls over

  street.PlaceCivilian(*car, node, /*lane=*/0);
  car->SendFlying(Vector3Zero, /*magnitude=*/1, /*upModifier=*/0);
  car->RB()->SetVelocity({8, 0, 0});  // slides sideways
  for (int frame = 0; frame < 120; ++frame) {
    street.Run(1 / 60.f);
    ASSERT_GT(car->object->Transform()->Up().y, .9f) << "in frame " << frame;
  }
}

TEST(TrafficCrash, WrecksSlideOffThePlayersBonnet) {
  constexpr float speed = 25;          // m/s
  constexpr float minDistance = 3.5f;  // m between the middles of the cars; the wreck isn't on the bonnet any more
  constexpr float maxTime = 1.6f;      // s

  for (const float offset : {-.4f, .3f}) {  // m to the right
    SCOPED_TRACE(offset);
    Reset();
    Street street;
    const Ref<CivilianCar> car = street.AddCivilian(NodeAt80m(street), /*lane=*/0);
    street.PlacePlayer(/*x=*/0, /*z=*/40, speed);
    car->SendFlyingB(/*torqueMultiplier=*/0);  // becomes a wreck, without a push
    street.Run(.04f);
    street.player->registerCivilianHit(car);

    const Vector3 onBonnet = street.Position() + Vector3(offset, .9f, 2.4f);
    car->object->Transform()->SetPositionAndRotation(onBonnet, AngleAxis(90, Vector3Up));
    car->RB()->SetVelocity(street.Handling().velocity());
    car->RB()->SetAngularVelocity(Vector3Zero);

    const auto isOff = [&] { return Distance(PositionOf(*car), street.Position()) > minDistance; };
    EXPECT_LT(street.RunUntil(isOff, /*limit=*/3), maxTime);
    EXPECT_GT(street.Handling().VelocityMagnitude(), speed) << "the wreck slows the player down";
  }
}

TEST(TrafficCrash, WrecksDoNotSinkIntoTheRoad) {
  for (const float speed : {50.f, 85.f}) {
    Reset();
    Street street;
    const Ref<CivilianCar> car = street.AddCivilian(NodeAt80m(street), /*lane=*/0, "Van");
    street.PlacePlayer(leftLaneX, /*z=*/30, speed);
    street.RunUntil([&] { return car->IsCrashed(); }, /*limit=*/5);
    ASSERT_TRUE(car->IsCrashed());
    street.Run(2);
    EXPECT_GT(PositionOf(*car).y, -.4f) << "at " << speed << " m/s";
  }
}

static int ParticleCount(const ParticleSystem& effect) {
  int count = 0;
  for (const auto& part : effect.object->All<ParticleSystem>(Scope::Descendants)) count += part->Count();
  return count;
}

TEST(TrafficCrash, HasFewerParticlesAtLowQuality) {
  struct Case {
    int qualityLevel;
    int maxParticles;
  };
  for (const Case& each : {Case{.qualityLevel = 1, .maxParticles = 125}, Case{.qualityLevel = 4, .maxParticles = 250}}) {
    SCOPED_TRACE(each.qualityLevel);
    Reset();
    Quality().level = each.qualityLevel;
    Street street;
    const Ref<CivilianCar> car = street.AddCivilian(NodeAt80m(street), /*lane=*/0);
    car->SendFlyingB(/*torqueMultiplier=*/0);

    int maxCount = 0;
    for (int frame = 0; frame < 18; ++frame) {  // the effect has its most particles within 0.3 s
      street.Run(1 / 60.f);
      maxCount = std::max(maxCount, ParticleCount(*car->m_CrashEffect));
    }
    EXPECT_LE(maxCount, each.maxParticles);
    EXPECT_GT(maxCount, each.maxParticles * .8f);
  }
}
