#include "game/vehicle/physics/RoadKeeping.h"
#include "game/race/opponents/AISteering.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Vector3;

namespace KovraEngine {

static bool IsNearFork(const AISteering& navigator) {
  constexpr int nodesBefore = 2, nodesAfter = 2;
  engine::Ref<AISteeringNode> node = navigator.NearestNode();
  for (int i = 0; i < nodesBefore && node && node->prevNode; ++i) node = node->prevNode;
  for (int i = 0; i <= nodesBefore + nodesAfter && node; ++i) {
    if (node->altNextNode) return true;
    node = node->nextNode;
  }
  return false;
}

float TurnToKeepOnRoad(const DriftCar& car) {
  constexpr float lookAheadTime = .4f,  // s
      minRoadsideDistance = 1.5f,       // m between the car's centre and the roadside
      maxAcceleration = 60;             // m/s², sideways
  const float speed = car.Handling()->VelocityMagnitude();
  const engine::Ref<AISteering> navigator = car.Navigator();
  AISteering::AheadPointData pointAhead;
  if (speed < 10 || !navigator || !navigator->TryFindPointAheadOnSteeringPath(speed * lookAheadTime, pointAhead)) return 0;
  const NodeWidth road = pointAhead.NodeA ? pointAhead.NodeA->width.BetweenLines() : NodeWidth();
  if (road.totalWidth() <= 0 || IsNearFork(*navigator)) return 0;

  const Vector3 right = engine::Cross(engine::Vector3Up, pointAhead.Forward);
  const float lateralPosition =
      engine::Dot(PositionOf(car) + car.Handling()->velocity() * lookAheadTime - pointAhead.Position, right);
  const auto lateralOffset = [&](Vector3 offset) {
    return engine::Dot(pointAhead.NodeA->object->Transform()->TransformDirection(offset), right);
  };
  const auto [leftEdge, rightEdge] =
      std::minmax({lateralOffset(road.leftDirection * road.left), lateralOffset(road.rightDirection * road.right)});
  const float overshoot = lateralPosition -
      Clamp(lateralPosition, std::min(leftEdge + minRoadsideDistance, 0.f), std::max(rightEdge - minRoadsideDistance, 0.f));
  return Clamp(-2 * overshoot / (speed * lookAheadTime * lookAheadTime), -maxAcceleration / speed, maxAcceleration / speed);
}

}  // namespace KovraEngine
