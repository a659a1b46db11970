/*
 * Turns points on a car's steering path into turn rates, and into the room left beside it.
 * PointAhead asks the navigator for a point some distance ahead, and the turn functions compare a
 * heading taken from it with one at the car. The angle between them, divided by the look-ahead
 * time or multiplied by a rate, gives rad/s. Nothing is kept between calls.
 */
#include "game/vehicle/physics/RoadAhead.h"
#include "core/DzMath.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/track/AISteeringNode.h"
#include "game/vehicle/physics/CarInput.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Vector3;

namespace KovraEngine {

static constexpr float soon = .3f, later = .4f;  // s

// 0 along +z and growing towards +x, so that a positive difference is a turn to the right.
static float Heading(Vector3 way) { return std::atan2(way.x, way.z); }
static Vector3 RightOf(Vector3 forward) { return engine::Cross(engine::Vector3Up, forward); }

static std::optional<AISteering::AheadPointData> PointAhead(const DriftCar& car, float distance) {
  AISteering::AheadPointData there;
  if (!car.Navigator() || !car.Navigator()->TryFindPointAheadOnSteeringPath(distance, there)) return {};
  return there;
}

std::optional<float> TurnOfRoad(const DriftCar& car, float way) {
  const bool isRival = car.driverType == DriftCar::DRIVERTYPE::AI;
  const float until = isRival ? later : soon;
  const auto there = PointAhead(car, car.Handling()->VelocityMagnitude() * until);
  if (!there) return {};
  // Lane() can be read without a check, since PointAhead finds nothing without a navigator.
  const Vector3 to = isRival ? there->Position + RightOf(there->Forward) * car.Navigator()->Lane() - PlaceOf(car) : there->Forward;
  const float left = DzMath::getShortestAngleDiff(Heading(to), way);
  // A rival's chord of .2 rad gives 2 * .2 / .4 = 1 rad/s.
  return (isRival ? 2 : 1) * left / until;  // on an arc the way turns by twice the angle to its end
}

float BendOfRoad(const DriftCar& car) {
  const auto there = PointAhead(car, car.Handling()->VelocityMagnitude() * later);
  return there ? DzMath::getShortestAngleDiff(Heading(there->Forward), Heading(car.GetPlanarTrackForward())) / later : 0;
}

float TurnOntoRoad(const DriftCar& car) {
  constexpr float slow = 30, most = 100, edge = 3;  // m/s; m/s² across; m
  // The lower bound keeps the point at least 12 m ahead, and the limit below finite.
  const float speed = std::max(car.Handling()->VelocityMagnitude(), slow);
  const auto here = PointAhead(car, 1), there = PointAhead(car, speed * later);
  if (!here || !there || !there->NodeA) return 0;
  const Vector3 place = PlaceOf(car);
  const float aside = engine::Dot(place - here->Position, RightOf(here->Forward));
  // Both limits include 0, even where a side is narrower than the margin: 8 m leave 5, 2 m leave
  // 0.
  const float left = std::min(edge - there->NodeA->width.left, 0.f), right = std::max(there->NodeA->width.right - edge, 0.f);
  const Vector3 aim = there->Position + RightOf(there->Forward) * Clamp(aside, left, right);
  const float turn = 2 * DzMath::getShortestAngleDiff(Heading(aim - place), Heading(car.Handling()->velocity())) / later;
  // Turning at ω accelerates the car sideways by speed * ω, so at 50 m/s it turns by at most 2
  // rad/s.
  return Clamp(turn, -most / speed, most / speed);
}

float StraightenAfterTap(const DriftCar& car) {
  constexpr float lasts = 1.1f, fades = .3f, ahead = .7f;     // s
  constexpr float rate = 5, isTap = .17f, isStraight = .03f;  // a second; radians that it and the road have turned at most
  const float since = car.CInput()->HandsOffFor();
  if (since <= 0 || since > lasts) return 0;
  const auto there = PointAhead(car, car.Handling()->VelocityMagnitude() * ahead);
  if (!there) return 0;
  const float road = Heading(there->Forward);
  if (std::abs(DzMath::getShortestAngleDiff(road, Heading(car.GetPlanarTrackForward()))) > isStraight) return 0;
  const float astray = DzMath::getShortestAngleDiff(road, Heading(car.Handling()->velocity()));
  // Full strength until .8 s and up to .17 rad, then fading to nothing at 1.1 s and at .34 rad, so
  // that it doesn't end with a jerk.
  return rate * astray * Clamp01((lasts - since) / fades) * Clamp01(2 - std::abs(astray) / isTap);
}

std::pair<float, float> RoomBeside(const DriftCar& car) {
  const auto here = PointAhead(car, 1);
  // Infinite room means that no edge is near.
  if (!here || !here->NodeA || here->NodeA->width.totalWidth() <= 0) return {engine::Infinity, engine::Infinity};
  const Vector3 then = PlaceOf(car) + car.Handling()->velocity() * later;
  const float aside = engine::Dot(then - here->Position, RightOf(here->Forward));
  // Negative beyond an edge: with 6 m on each side, 7 m to the right leave 13 and -1.
  return {here->NodeA->width.left + aside, here->NodeA->width.right - aside};
}

}  // namespace KovraEngine
