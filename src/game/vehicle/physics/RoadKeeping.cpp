#include "game/vehicle/physics/RoadKeeping.h"
#include "game/race/opponents/AISteering.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Vector3;

namespace KovraEngine {

static bool IsNearFork(const AISteering& navigator) {
  constexpr int before = 2, after = 2;  // nodes
  engine::Ref<AISteeringNode> node = navigator.NearestNode();
  for (int i = 0; i < before && node && node->prevNode; ++i) node = node->prevNode;
  for (int i = 0; i <= before + after && node; ++i, node = node->nextNode)
    if (node->altNextNode) return true;
  return false;
}

float TurnToKeepOnRoad(const DriftCar& car) {
  // s; minimum distance in m between the car's centre and the roadside; maximum sideways acceleration in m/s²
  constexpr float lookAhead = .4f, edge = 1.5f, most = 60;
  const float speed = car.Handling()->VelocityMagnitude();
  const engine::Ref<AISteering> navigator = car.Navigator();
  AISteering::AheadPointData there;
  if (speed < 10 || !navigator || !navigator->TryFindPointAheadOnSteeringPath(speed * lookAhead, there)) return 0;
  const NodeWidth road = there.NodeA ? there.NodeA->width.BetweenLines() : NodeWidth();
  if (road.totalWidth() <= 0 || IsNearFork(*navigator)) return 0;

  const Vector3 right = engine::Cross(engine::Vector3Up, there.Forward);
  const float aside = engine::Dot(PlaceOf(car) + car.Handling()->velocity() * lookAhead - there.Position, right);
  const auto reach = [&](Vector3 side) { return engine::Dot(there.NodeA->object->Transform()->TransformDirection(side), right); };
  const auto [from, to] = std::minmax({reach(road.leftDirection * road.left), reach(road.rightDirection * road.right)});
  const float beyond = aside - Clamp(aside, std::min(from + edge, 0.f), std::max(to - edge, 0.f));
  return Clamp(-2 * beyond / (speed * lookAhead * lookAhead), -most / speed, most / speed);
}

}  // namespace KovraEngine
