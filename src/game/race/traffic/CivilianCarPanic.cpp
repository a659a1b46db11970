// How drivers of traffic cars react to race cars that come straight at them.
#include "core/DzMath.h"
#include "core/Layers.h"
#include "core/Timers.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp01, engine::Dot, engine::Normalized, engine::Quaternion, engine::Ref, engine::Vector3;

namespace KovraEngine {

// Lengths in m, speeds in m/s, times in s. Timers::Frac5() is a share of 5 % per 1/60 s.

// ---- noticing a threat

// Returns the angle in radians between the car's direction of movement and the direction to the position; above 0 if the position
// is on the car's right.
static float GetSideAngle(const DriftCar& car, Vector3 position) {
  const float course = DzMath::Heading(car.Handling()->velocity());
  const float direction = DzMath::Heading(position - PositionOf(car));
  return DzMath::getShortestAngleDiff(course, direction);
}

void CivilianCar::CheckForThreats() {
  constexpr float interval = .15f;
  mThreatCheckTimer += Timers::GameDT();
  if (mThreatCheckTimer <= interval) return;
  mThreatCheckTimer = 0;

  Ref<::CarManager> cars = GameEngine::Instance()->CarManager();
  if (!cars) return;
  for (const Ref<DriftCar>& car : cars->GetAllCarsNonAlloc()) {
    if (!car || !IsThreat(*car)) continue;
    mPanicSource = car;
    mPanicTimer = 0;
    mState = State::Panicking;
    return;
  }
}

bool CivilianCar::IsThreat(const DriftCar& car) const {
  constexpr float maxSideAngle = DzMath::R180 / 32;  // radians
  constexpr float maxHeightDifference = 7.5f;        // a car further above or below is on another road
  const bool drivesInSameDirection = Dot(car.Handling()->velocity(), mPositionDelta) > 0;
  if (car.driverType == DriftCar::DRIVERTYPE::Ghost || drivesInSameDirection) return false;

  const Vector3 position = OwnTransform().Position();
  const Vector3 carPosition = PositionOf(car);
  const bool isAimedAtThisCar = std::abs(GetSideAngle(car, position)) < maxSideAngle;
  const bool isAtSameHeight = std::abs(carPosition.y - position.y) < maxHeightDifference;
  const Vector3 projectedPosition = carPosition + car.Handling()->VelocityNormal() * mDcProjectionLength;
  return isAimedAtThisCar && isAtSameHeight && engine::Distance(projectedPosition, position) < mDcThreatThreshold;
}

// ---- panic

static constexpr float brakingDelay = 1;  // drivers in panic only swerve at first, and also brake after this time

// A traffic car in panic swerves, brakes to a standstill and stays there. If the race car is removed before that, the traffic car
// drives normally again.
void CivilianCar::Panic() {
  constexpr float minBraking = .05f, standstillSpeed = .1f;
  mSpeedAdjust -= mSpeedAdjust * Timers::Frac5();
  if (CrashIntoObstacleAhead()) return;

  if (mPanicSource) Swerve(*mPanicSource);
  else mState = State::Driving;

  mPanicTimer += Timers::GameDT();
  if (mPanicTimer > brakingDelay) mSpeed -= mSpeed * BrakingShare(minBraking);
  if (mSpeed < standstillSpeed) mState = State::Stationary;
  FollowGround();
  TurnWheels();
}

// Steers out of the race car's way, to the side on which this car already is.
void CivilianCar::Swerve(const DriftCar& source) {
  constexpr float sideOffset = .25f;  // only the direction counts: across the road
  constexpr float searchHeight = 10;
  constexpr float maxTurn = 90;  // degrees per second
  const Vector3 direction = DzMath::Horizontal(source.Handling()->velocity());
  const Vector3 right = Normalized(engine::Cross(engine::Vector3Up, direction));
  const bool isOnRight = GetSideAngle(source, OwnTransform().Position()) > 0;
  AimAt(OwnTransform().Position() + right * (isOnRight ? sideOffset : -sideOffset), searchHeight);

  const Quaternion targetRotation = engine::LookRotation(mTargetPoint - OwnTransform().Position());
  mSpeedEased += (mSpeed - mSpeedEased) * Timers::Frac5();
  DriveTowards(targetRotation, std::min(engine::Angle(OwnTransform().Rotation(), targetRotation), maxTurn));
}

// Returns the share of its speed that the car loses in this frame: minBraking per 1/60 s. Drivers in panic brake harder with each
// second, by another 5 %.
float CivilianCar::BrakingShare(float minBraking) const {
  const float secondsOfBraking = mPanicTimer - brakingDelay;
  const float increase = Clamp01(secondsOfBraking * Timers::Frac5());
  return Clamp01(increase + minBraking * Timers::GameDP());
}

// Searches with a sphere that rises from the boot to high above the bonnet. It finds only tall walls, shortly before the car
// touches them. Low obstacles and other cars count on contact.
static engine::RaycastHit FindObstacleAhead(const engine::Transform& car, float wheelBase) {
  constexpr int obstacles = LayerMasks::EnginePlayer | LayerMasks::EngineWall | LayerMasks::EngineGround |
      LayerMasks::EngineCivilian | LayerMasks::EngineInvisibleWall;
  constexpr float radius = .75f;
  constexpr float startHeight = 1.1f, startOffset = 2;  // above and behind the car's position
  constexpr float rise = 1.1f;                          // per metre forwards
  constexpr float distancePerWheelBase = 1.25f, extraDistance = 2;
  const Vector3 forward = car.Forward(), up = car.Up();
  const Vector3 start = car.Position() - forward * startOffset + up * startHeight;
  const Vector3 risingForward = forward + up * rise;
  const float distance = wheelBase * distancePerWheelBase + extraDistance;
  return engine::Physics::SphereCast(start, radius, risingForward, distance, obstacles);
}

// Turns the car into a wreck if there is an obstacle, and also a traffic car that is this obstacle.
bool CivilianCar::CrashIntoObstacleAhead() {
  constexpr float minGroundNormalY = .5f;  // steeper ground counts as a wall
  const engine::RaycastHit hit = FindObstacleAhead(OwnTransform(), m_WheelBaseLength);
  if (!hit || hit.Object() == object) return false;

  Ref<CivilianCar> other = hit.Object()->Get<CivilianCar>(engine::Scope::Ancestors);
  const bool isRoad = !other && hit.Object()->layer == Layers::EngineGround && hit.normal.y >= minGroundNormalY;
  if (other == this || isRoad) return false;

  if (other) other->SendFlyingB();
  SendFlyingB();
  return true;
}

}  // namespace KovraEngine
