#include "tools/LeaveRoad.h"
#include "core/Layers.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Vector3;

void KovraEngine::LeaveRoad(DriftCar& car, float side) {
  constexpr float maxDistance = 40, beyond = 5, above = 8;  // m
  engine::Transform& place = *car.object->Transform();
  const Vector3 out = place.Right() * side;
  Vector3 to = place.Position() + engine::Vector3Up;
  while (const engine::RaycastHit wall = engine::Physics::Raycast(to, out, maxDistance, LayerMasks::EngineWall))
    to += out * (wall.distance + beyond);
  place.SetPosition(to + engine::Vector3Up * above);
  car.Handling()->SetVelocity(place.Forward() * 35.f + out * 8.f);
}
