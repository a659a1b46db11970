#include "tools/LeaveRoad.h"
#include "core/Layers.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Vector3;

void KovraEngine::LeaveRoad(DriftCar& car, float side) {
  constexpr float maxDistance = 40, margin = 5, dropHeight = 8;  // m
  constexpr float forwardSpeed = 35, sidewaysSpeed = 8;          // m/s
  engine::Transform& transform = *car.object->Transform();
  const Vector3 outwards = transform.Right() * side;
  Vector3 position = transform.Position() + engine::Vector3Up;  // 1 m up, where the ray can't pass below a wall
  // Moves the position beyond each wall, until there is no further wall.
  while (const engine::RaycastHit wall = engine::Physics::Raycast(position, outwards, maxDistance, LayerMasks::EngineWall))
    position += outwards * (wall.distance + margin);
  transform.SetPosition(position + engine::Vector3Up * dropHeight);
  car.Handling()->SetVelocity(transform.Forward() * forwardSpeed + outwards * sidewaysSpeed);
}
