#include "game/vehicle/physics/RoadKeeping.h"
#include "game/race/opponents/AISteering.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Vector3;

namespace KovraEngine {

// Returns true if the road forks within two nodes before or behind the car.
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

// The strip of road on which the car's centre may be, in m to the right of the driving line.
struct DrivableStrip {
  float left;
  float right;
};
static DrivableStrip FindDrivableStrip(const AISteeringNode& node, const NodeWidth& road, Vector3 right) {
  constexpr float minRoadsideDistance = 2.2f;  // m between the car's centre and the roadside
  const auto lateralOffset = [&](Vector3 offset) {
    return engine::Dot(node.object->Transform()->TransformDirection(offset), right);
  };
  // Despite their names, NodeWidth::left is on the driver's right, and NodeWidth::right on the left.
  const auto [leftEdge, rightEdge] =
      std::minmax({lateralOffset(road.leftDirection * road.left), lateralOffset(road.rightDirection * road.right)});
  // The driving line always belongs to the strip, even if the road is too narrow for both distances.
  return {std::min(leftEdge + minRoadsideDistance, 0.f), std::max(rightEdge - minRoadsideDistance, 0.f)};
}

float TurnToKeepOnRoad(const DriftCar& car) {
  constexpr float minSpeed = 10;         // m/s
  constexpr float lookAheadTime = .4f;   // s
  constexpr float maxAcceleration = 60;  // m/s², sideways
  const float speed = car.Handling()->VelocityMagnitude();
  const engine::Ref<AISteering> navigator = car.Navigator();
  AISteering::AheadPointData pointAhead;
  if (speed < minSpeed || !navigator) return 0;
  if (!navigator->TryFindPointAheadOnSteeringPath(speed * lookAheadTime, pointAhead) || !pointAhead.NodeA) return 0;
  const NodeWidth road = pointAhead.NodeA->width.BetweenLines();
  if (road.totalWidth() <= 0 || IsNearFork(*navigator)) return 0;

  const Vector3 right = engine::Cross(engine::Vector3Up, pointAhead.Forward);
  const Vector3 expectedPosition = PositionOf(car) + car.Handling()->velocity() * lookAheadTime;
  const float lateralPosition = engine::Dot(expectedPosition - pointAhead.Position, right);
  const DrivableStrip strip = FindDrivableStrip(*pointAhead.NodeA, road, right);
  const float overshoot = lateralPosition - Clamp(lateralPosition, strip.left, strip.right);  // m

  // Turning at a rate ω for a time t moves the car aside by ½·v·ω·t², and accelerates it sideways by v·ω.
  const float turnRate = -2 * overshoot / (speed * lookAheadTime * lookAheadTime);
  const float maxTurnRate = maxAcceleration / speed;
  return Clamp(turnRate, -maxTurnRate, maxTurnRate);
}

}  // namespace KovraEngine
