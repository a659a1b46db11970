// How traffic cars react to road blocks and race cars.
#include <gtest/gtest.h>
#include "game/race/traffic/CivilianRoadBlock.h"
#include "tests/race/traffic/Street.h"

using namespace engine;
using namespace KovraEngine;

// Blocks the player's side of the road at a node. z: a multiple of Street::nodeDistance
static void AddRoadBlock(Street& street, float z) {
  TrafficNode& node = Street::NodeAt(street.ownSide, z);
  const Ref<CivilianRoadBlock> block = SceneObject::Create("block", street.level->object)->Add<CivilianRoadBlock>();
  block->object->Transform()->SetPosition(PositionOf(node));
  block->affectedNodes = {&node};
}

TEST(TrafficDriving, StopsInFrontOfARoadBlock) {
  constexpr float blockZ = 160;
  constexpr float stopDistance = 11.5f;  // m from the middle of the car to the block
  Street street;
  AddRoadBlock(street, blockZ);
  const Ref<CivilianCar> car = street.AddCivilian(Street::NodeAt(street.ownSide, /*z=*/40), /*lane=*/0);
  street.Run(15);
  EXPECT_NEAR(blockZ - PositionOf(*car).z, stopDistance, 3);
  EXPECT_FALSE(car->IsCrashed());
}

// Keeps the player's car at one place, so that it neither reaches the traffic nor leaves it behind.
static void HoldPlayerAt(Street& street, float z, int seconds) {
  for (; seconds > 0; --seconds) {
    street.player->RespawnAt({0, 0, z}, LookRotation(Vector3Forward));
    street.Run(1);
  }
}

// Lets many traffic cars drive up to a road block.
static void FillQueue(Street& street, float blockZ) {
  CivilianTrafficManager& traffic = street.Traffic();
  traffic.object->SetActive(true);
  traffic.SpawnDensity = 14;
  traffic.SpawnCountPerSecond = 10;
  traffic.Initialize();
  HoldPlayerAt(street, blockZ - 840, /*seconds=*/8);  // cars appear 500 to 800 m ahead of the player, so before the block

  traffic.SpawnDensity = 0;                            // no more cars appear
  HoldPlayerAt(street, blockZ - 350, /*seconds=*/12);  // near enough for the cars to stay active until all have arrived
}

TEST(TrafficDriving, QueuesAtARoadBlock) {
  constexpr float blockZ = 1400;
  constexpr float minDistance = 6;  // m between the middles of two cars
  Street street;
  AddRoadBlock(street, blockZ);
  FillQueue(street, blockZ);

  std::vector<float> queues[2];  // z of the waiting cars, for each lane
  for (const Ref<CivilianCar>& car : street.Traffic().ActiveCars()) {
    EXPECT_FALSE(car->IsCrashed());
    const Vector3 position = PositionOf(*car);
    const bool isWaiting = position.x > 0 && position.z < blockZ;
    const int lane = position.x < Street::sideX ? 0 : 1;
    if (isWaiting) queues[lane].push_back(position.z);
  }

  EXPECT_GE(std::max(queues[0].size(), queues[1].size()), 2u);
  for (std::vector<float>& queue : queues) {
    std::ranges::sort(queue);
    for (size_t i = 1; i < queue.size(); ++i) EXPECT_GT(queue[i] - queue[i - 1], minDistance) << "the cars touch each other";
  }
}

// Returns how many m a traffic car leaves its lane while a race car, which comes from z = 60 m, passes it.
static float MaxSwerve(Street& street, Ref<CivilianCar> car) {
  const float laneX = PositionOf(*car).x;
  const Ref<DriftCar> racer = street.AddRival("gtx", {laneX, 0, 60}, {.isTarget = false});
  racer->Handling()->SetVelocity({0, 0, 45});

  float maxSwerve = 0;
  const auto hasPassed = [&] {
    if (!car->IsCrashed()) maxSwerve = std::max(maxSwerve, std::abs(PositionOf(*car).x - laneX));
    return car->IsCrashed() || PositionOf(*racer).z > PositionOf(*car).z;
  };
  street.RunUntil(hasPassed, /*limit=*/10);
  return maxSwerve;
}

TEST(TrafficDriving, OncomingCarsSwerveOutOfTheWayOfRaceCars) {
  Street street;
  const Ref<CivilianCar> car = street.AddCivilian(Street::NodeAt(street.oncomingSide, /*z=*/240), /*lane=*/0);
  EXPECT_GT(MaxSwerve(street, car), 1);
}

TEST(TrafficDriving, CarsInTheSameDirectionStayInTheirLane) {
  Street street;
  const Ref<CivilianCar> car = street.AddCivilian(Street::NodeAt(street.ownSide, /*z=*/240), /*lane=*/0);
  EXPECT_LT(MaxSwerve(street, car), .5f);
}
