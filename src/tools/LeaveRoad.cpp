#include "tools/LeaveRoad.h"
#include "core/Layers.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Vector3;

void KovraEngine::LeaveRoad(DriftCar& car, float side) {
  constexpr float maxDistance = 40, margin = 5, height = 8;  // m
  constexpr float forwardSpeed = 35, sidewaysSpeed = 8;      // m/s
  engine::Transform& transform = *car.object->Transform();
  const Vector3 outwards = transform.Right() * side;
  Vector3 position = transform.Position() + engine::Vector3Up;  // 1 m up, so that the ray doesn't hit the ground
  // Moves behind each wall, until there is no further one.
  while (const engine::RaycastHit wall = engine::Physics::Raycast(position, outwards, maxDistance, LayerMasks::EngineWall))
    position += outwards * (wall.distance + margin);
  transform.SetPosition(position + engine::Vector3Up * height);
  car.Handling()->SetVelocity(transform.Forward() * forwardSpeed + outwards * sidewaysSpeed);
}
