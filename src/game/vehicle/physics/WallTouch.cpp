#include "game/vehicle/physics/WallTouch.h"

using engine::Clamp01, engine::Dot, engine::Vector3;

namespace KovraEngine {

void WallTouch::Begin(Vector3 wallNormal) {
  normal = wallNormal;
  timeLeft = .1f;
}

float WallTouch::TurnAlong(Vector3 forward, Vector3 right, Vector3 onwards) const {
  constexpr float rate = 2.4f, leastFacing = .4f;  // rad/s; cosine
  if (timeLeft <= 0 || Dot(forward, normal) > -leastFacing) return 0;
  const Vector3 along = engine::Cross(engine::Vector3Up, normal);
  const bool isAhead = Dot(along, onwards) > 0, isRight = Dot(along, right) > 0;
  return isAhead == isRight ? rate : -rate;
}

// Through a bend the wall outside would hold a car that slides, however hard it is steered away.
Vector3 WallTouch::PushOff(float steer, Vector3 right, Vector3 velocity) const {
  constexpr float push = 32, most = 5;  // m/s²; m/s
  if (timeLeft <= 0 || Dot(velocity, normal) > most) return engine::Vector3Zero;
  return Vector3(normal.x, 0, normal.z) * (push * Clamp01(steer * Dot(right, normal)));
}

// A brush costs no more than its knock. But whoever leaves the car to a wall is slowed down by it, the longer the more, until they
// steer clear: else one could let go of everything, or drum on both arrows, and the walls would win the race.
float WallTouch::SpeedKept(float steer, Vector3 right, float speed, float step) {
  constexpr float littleSteer = .05f, slow = 25;                   // m/s
  constexpr float brush = .3f, untilFull = 1.5f, fullLoss = 1.5f;  // s; s; share of the speed in a second
  constexpr float lately = .5f, drummed = .35f;  // s; how little of the steering is left where beats undo each other
  const float share = Clamp01(step / lately);
  meanSteer += (steer - meanSteer) * share;
  meanEffort += (std::abs(steer) - meanEffort) * share;
  const bool isClear = (timeLeft > 0 ? steer * Dot(right, normal) : std::abs(steer)) > littleSteer;
  if (isClear && std::abs(meanSteer) > drummed * meanEffort) leaningTime = 0;
  if (timeLeft <= 0 || speed < slow) return 1;
  leaningTime += step;
  return isClear ? 1 : 1 - fullLoss * Clamp01((leaningTime - brush) / untilFull) * step;
}

}  // namespace KovraEngine
