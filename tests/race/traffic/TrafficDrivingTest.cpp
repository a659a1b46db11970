// How traffic cars react to road blocks and race cars.
#include <gtest/gtest.h>
#include "game/race/traffic/CivilianRoadBlock.h"
#include "tests/race/traffic/Street.h"

using namespace engine;
using namespace KovraEngine;

// Blocks the player's side of the road.
static void AddRoadBlock(Street& street, size_t nodeIndex) {
  const Ref<TrafficNode>& node = street.ownSide[nodeIndex];
  const Ref<CivilianRoadBlock> block = SceneObject::Create("block", street.level->object)->Add<CivilianRoadBlock>();
  block->object->Transform()->SetPosition(PositionOf(*node));
  block->affectedNodes = {node};
}

TEST(TrafficDriving, StopsInFrontOfARoadBlock) {
  Street street;
  AddRoadBlock(street, 4);
  const Ref<CivilianCar> car = street.AddCivilian(*street.ownSide[1], /*lane=*/0);
  street.Run(15);
  constexpr float stopDistance = 11.5f;  // m from the middle of the car to the block
  EXPECT_NEAR(PositionOf(*street.ownSide[4]).z - PositionOf(*car).z, stopDistance, 3);
  EXPECT_FALSE(car->IsCrashed());
}

TEST(TrafficDriving, QueuesAtARoadBlock) {
  Street street;
  AddRoadBlock(street, 35);
  const float blockPosition = PositionOf(*street.ownSide[35]).z;
  CivilianTrafficManager& traffic = street.Traffic();
  traffic.object->SetActive(true);
  traffic.SpawnDensity = 14;
  traffic.SpawnCountPerSecond = 10;
  traffic.Initialize();
  const auto holdPlayerAt = [&](float z, int seconds) {
    for (; seconds > 0; --seconds) {
      street.player->RespawnAt({0, 0, z}, LookRotation(Vector3Forward));
      street.Run(1);
    }
  };
  holdPlayerAt(blockPosition - 840, /*seconds=*/8);  // cars appear several hundred m ahead of the player, so before the block
  traffic.SpawnDensity = 0;
  holdPlayerAt(blockPosition - 350, /*seconds=*/12);  // near enough for the cars to stay active until all have arrived

  std::vector<float> queues[2];  // z of the waiting cars, for each lane
  for (const Ref<CivilianCar>& car : traffic.ActiveCars()) {
    EXPECT_FALSE(car->IsCrashed());
    const Vector3 position = PositionOf(*car);
    const bool isWaiting = position.x > 0 && position.z < blockPosition;
    const int lane = position.x < Street::sideX ? 0 : 1;
    if (isWaiting) queues[lane].push_back(position.z);
  }
  EXPECT_GE(std::max(queues[0].size(), queues[1].size()), 2u);
  constexpr float minDistance = 6;  // m between the middles of two cars
  for (std::vector<float>& queue : queues) {
    std::ranges::sort(queue);
    for (size_t i = 1; i < queue.size(); ++i) EXPECT_GT(queue[i] - queue[i - 1], minDistance) << "the cars touch each other";
  }
}

// Returns how far a traffic car leaves its lane while a race car, which comes from z = 60 m, passes it.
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
  const Ref<CivilianCar> car = street.AddCivilian(street.NodeAt(street.oncomingSide, /*z=*/240), /*lane=*/0);
  EXPECT_GT(MaxSwerve(street, car), 1);
}

TEST(TrafficDriving, CarsInTheSameDirectionStayInTheirLane) {
  Street street;
  const Ref<CivilianCar> car = street.AddCivilian(street.NodeAt(street.ownSide, /*z=*/240), /*lane=*/0);
  EXPECT_LT(MaxSwerve(street, car), .5f);
}
