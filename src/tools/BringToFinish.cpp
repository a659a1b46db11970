/*
 * Moves the player and the rivals that are neither dead nor in replay mode to points counted back
 * from the end node. BringToFinish chooses a progress value and a side for each car; PlaceCar
 * finds that spot along the car's chain of steering nodes.
 */
#include "tools/BringToFinish.h"
#include "engine/core/Log.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/AISteeringNode.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref;

// Places a car on the driving line, or `lateralOffset` m to the right of it, at full speed.
static void PlaceCar(KovraEngine::DriftCar& car, float progress, float lateralOffset) {
  constexpr float speed = 60;  // m/s
  Ref<AISteeringNode> node = car.Navigator()->NearestNode();
  while (node && node->nextNode && node->nextNode->trackProgressValue < progress) node = node->nextNode;
  if (!node) return;
  const engine::Transform& road = *node->object->Transform();
  // The rest of the way is a straight line: for a progress of 1870 and a node at 1860, 10 m along
  // the node's forward axis.
  const engine::Vector3 position =
      road.Position() + road.Forward() * (progress - node->trackProgressValue) + road.Right() * lateralOffset;
  car.RespawnAt(position, road.Rotation());
  car.Handling()->SetVelocity(road.Forward() * speed);
}

// The rivals follow the player in two columns.
void BringToFinish() {
  constexpr float distanceToFinish = 130, gap = 22, lateralOffset = 3;  // m
  const GameEngine& race = *GameEngine::Instance();
  if (!race.Level() || race.Level()->IsEndless()) return engine::LogError("This race has no finish");
  GameEngine::HasUsedCheats = true;
  const float playerProgress = race.Level()->EndNodeDistanceValue() - distanceToFinish;
  PlaceCar(*GameEngine::PlayerCar(), playerProgress, -lateralOffset);
  int carsBehind = 0;
  for (const auto& rival : race.CarManager()->GetRivalCarsNonAlloc())
    if (rival && !rival->IsDead() && !rival->IsReplayMode()) {
      // Skipped rivals leave no gap. With the end at 2000, the player stands at 1870, the first
      // rival at 1848 on the right and the second at 1826 on the left.
      ++carsBehind;
      PlaceCar(*rival, playerProgress - gap * float(carsBehind), carsBehind % 2 ? lateralOffset : -lateralOffset);
    }
}
