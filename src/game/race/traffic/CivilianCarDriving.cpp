#include "core/DzMath.h"
#include "core/Layers.h"
#include "core/Timers.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/race/traffic/CivilianRoadBlock.h"
#include "game/race/traffic/CivilianTrafficManager.h"
#include "game/race/traffic/TrafficNode.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Dot, engine::LookRotation, engine::Normalized, engine::Quaternion, engine::Ref,
    engine::SqrMagnitude, engine::Vector3;

namespace KovraEngine {

// Lengths in m, speeds in m/s, angles in degrees, times in s. Timers::Frac5() is a share of 5 % per 1/60 s, Frac20() of 20 %.

// Returns how fast a car turns, in degrees per second: the further it still has to turn, the faster.
static float TurnSpeed(float remainingAngle) {
  constexpr float maxAngle = 45;
  constexpr float rate = 5;  // fraction of the remaining turn per second
  return std::min(remainingAngle, maxAngle) * rate;
}

static constexpr float groundSearchHeight = 5;
static constexpr float brakingDelay = 1;  // between the start of a driver's panic and the braking

// ---- movement

void CivilianCar::AimAt(Vector3 position, float searchHeight) {
  constexpr float searchLength = 1000;
  const engine::RaycastHit ground =
      engine::Physics::RaycastDown(position + Vector3(0, searchHeight, 0), searchLength, LayerMasks::EngineGround);
  mHasTargetPoint = bool(ground);
  mTargetPoint = mHasTargetPoint ? ground.point : position;
}

void CivilianCar::AimAhead() {
  constexpr float distance = 2;
  AimAt(OwnTransform().Position() + DzMath::Horizontal(OwnTransform().Forward()) * distance, groundSearchHeight);
}

Quaternion CivilianCar::RotationToTarget() const {
  constexpr float minSquaredDistance = .1f;  // m²; the direction to a closer point would change abruptly
  const Vector3 toTarget = mTargetPoint - OwnTransform().Position();
  const bool canAim = mHasTargetPoint && SqrMagnitude(toTarget) > minSquaredDistance;
  return canAim ? LookRotation(toTarget) : OwnTransform().Rotation();
}

// Turns the car, and moves it by the velocity of its body. If its position were set in each frame instead, cars that ram it from
// behind would hit a car that jumps.
void CivilianCar::SteerTowards(Quaternion targetRotation, float degreesPerSecond) {
  // The axis of the shorter turn to the target rotation.
  const Quaternion turn = targetRotation * engine::Inverse(OwnTransform().Rotation());
  const Vector3 axis = engine::Normalized(Vector3(turn.x, turn.y, turn.z)) * (turn.w < 0 ? -1.f : 1.f);
  mRigidBody->SetAngularVelocity(axis * (degreesPerSecond * engine::Deg2Rad));
  mRigidBody->SetVelocity(OwnTransform().Forward() * mSpeedEased);
}

void CivilianCar::FollowGround() {
  constexpr float rate = 10, searchHeight = 2;  // rate: fraction of the height difference per second
  Ref<LevelController> level = GameEngine::Instance()->Level();
  const Vector3 position = OwnTransform().Position(), velocity = mRigidBody->Velocity();
  float groundHeight = position.y;
  if (level && !level->TryGetGroundHeightAt(position, groundHeight, {.heightOffset = searchHeight})) mDead = true;
  mRigidBody->SetVelocity({velocity.x, (groundHeight - position.y) * rate, velocity.z});
}

void CivilianCar::TurnWheels() {
  if (!IsVisible()) return;
  const float wheelRadius = m_WheelRadius * OwnTransform().LocalScale().y;
  mWheelAngle = std::fmod(mWheelAngle + engine::Magnitude(mPositionDelta) / wheelRadius * engine::Rad2Deg, 360.f);
  for (auto& wheel : m_Wheels)
    if (wheel) wheel->SetLocalRotation(engine::AngleAxis(mWheelAngle, engine::Vector3Right));
}

// ---- along the lane

// Returns the car's speed on a straight road. Cars far from the player wait: beyond 400 m, their speed drops to 1 m/s at once, and
// then gradually to 0.
float CivilianCar::CruisingSpeed() const {
  constexpr float slowDownDistance = 400, stopDistance = 427;  // distances from the player in m
  constexpr float slowDownSqr = slowDownDistance * slowDownDistance, stopSqr = stopDistance * stopDistance;
  const float distanceSqr = SqrMagnitude(OwnTransform().Position() - GameEngine::CarPosition());
  if (distanceSqr <= slowDownSqr) return mSpeed + mSpeedAdjust;
  constexpr float waitingSpeed = 1;
  return waitingSpeed * (1 - Clamp01((distanceSqr - slowDownSqr) / (stopSqr - slowDownSqr)));
}

void CivilianCar::Drive() {
  constexpr float minSpeedToPanic = 5;
  // The further the car still has to turn, the slower it drives.
  constexpr float minSlowdownAngle = 6, slowdownAngleRange = 35, maxSlowdown = .9f;
  mSpeedAdjust -= mSpeedAdjust * Timers::Frac5();
  if (!mTargetNode) {  // the road ends here
    mState = State::Stationary;
    return;
  }
  KeepDistance();  // uses mObstructed of the last frame, as the speed below does; BrakeForRoadBlock updates it afterwards

  const Quaternion targetRotation = RotationToTarget();
  const float turnAngle = engine::Angle(OwnTransform().Rotation(), targetRotation);
  const float slowdown = Clamp((turnAngle - minSlowdownAngle) / slowdownAngleRange, 0, maxSlowdown);
  const float targetSpeed = CruisingSpeed() * (1 - slowdown);
  if (!mObstructed) mSpeedEased += (targetSpeed - mSpeedEased) * Timers::Frac5();
  SteerTowards(targetRotation, TurnSpeed(turnAngle));

  mCurrentLane = std::min(mCurrentLane, mTargetNode->lanes - 1);
  BrakeForRoadBlock();
  if (mObstructed) {
    AimAhead();
    FollowGround();
  } else {
    AimAlongLane(targetSpeed);
  }

  const engine::Transform& target = *mTargetNode->object->Transform();
  const bool hasPassedTarget = Dot(target.Forward(), OwnTransform().Position() - target.Position()) > 0;
  if (hasPassedTarget) mTargetNode = mTargetNode->nextNode;
  if (mOncoming && !mDead && !mObstructed && mSpeedEased > minSpeedToPanic) CheckForThreats();
  TurnWheels();
}

void CivilianCar::AimAlongLane(float targetSpeed) {
  constexpr float aimDistance = 8;
  constexpr float minAimFraction = .1f;   // smallest share of aimDistance, for cars far below their target speed
  constexpr float nextSectionRange = 40;  // the next section of the lane influences the direction from this distance on, in m
  constexpr float nextSectionInfluence = .25f;
  const Vector3 position = OwnTransform().Position(), lanePosition = mTargetNode->GetLanePosition(mCurrentLane);
  Vector3 direction = lanePosition - position;
  const float proximity = 1 - SqrMagnitude(direction) / (nextSectionRange * nextSectionRange);
  if (mTargetNode->nextNode && proximity > 0) {
    const Vector3 nextSection = mTargetNode->nextNode->GetLanePosition(mCurrentLane) - lanePosition;
    direction += Normalized(nextSection) * (nextSectionRange * proximity * nextSectionInfluence);
  }
  const float speedFraction = targetSpeed > 0 ? Clamp(mSpeedEased / targetSpeed, minAimFraction, 1) : 1;
  AimAt(position + Normalized(DzMath::Horizontal(direction)) * (aimDistance * speedFraction), groundSearchHeight);
}

// Brakes in front of a road block, and rolls back a little if the car has come too close.
void CivilianCar::BrakeForRoadBlock() {
  // Squared shares of the slowdown radius: 71 % of it, and 57 %.
  constexpr float hardBrakingShareSqr = .5f, rollBackShareSqr = .33f;
  constexpr float rollBackSpeed = -5;
  mObstructed = false;
  Ref<CivilianRoadBlock> block = mTargetNode->RoadBlock;
  if (!block) return;
  const float shareSqr =  // 0 at the block, 1 at the slowdown radius
      SqrMagnitude(PositionOf(*block) - OwnTransform().Position()) / (block->slowdownRadius * block->slowdownRadius);
  if (shareSqr >= 1) return;
  mObstructed = true;
  mSpeedEased -= mSpeedEased * (1 - shareSqr) * Timers::Frac20();  // brakes gently
  if (shareSqr < hardBrakingShareSqr) mSpeedEased -= mSpeedEased * (2 - 2 * shareSqr) * Timers::Frac20();
  if (shareSqr < rollBackShareSqr) mSpeedEased += (rollBackSpeed - mSpeedEased) * Timers::Frac20();
}

void CivilianCar::UpdateNearbyCivilians() {
  constexpr float searchInterval = .75f, range = 100;
  mNearbyCivilianTimer -= Timers::GameDT();
  if (mNearbyCivilianTimer >= 0) return;
  mNearbyCivilianTimer = searchInterval;
  mNearbyCivilians.clear();
  const auto traffic = object->Get<CivilianTrafficManager>(engine::Scope::Ancestors);
  if (!traffic) return;
  for (const Ref<CivilianCar>& other : traffic->ActiveCars()) {
    const bool isInSameLane = other->mCurrentLane == mCurrentLane && other->mOncoming == mOncoming;
    if (other != this && isInSameLane && engine::Distance(PositionOf(*other), OwnTransform().Position()) < range)
      mNearbyCivilians.push_back(other);
  }
}

// Keeps traffic cars apart: a car brakes if another car is close ahead, and speeds up if another car is close behind. Both cars
// call this function, so the car ahead speeds up twice. At a road block, cars don't speed up.
void CivilianCar::KeepDistance() {
  constexpr float interactionRange = 60;
  constexpr float braking = 1.75f, speedChangeRate = .1f;  // m/s per 1/60 s at distance 0; less further away
  constexpr float roadBlockFactor = 2;                     // cars brake harder if one of them stands at a road block
  UpdateNearbyCivilians();
  const Vector3 position = OwnTransform().Position(), forward = OwnTransform().Forward();
  for (const Ref<CivilianCar>& other : mNearbyCivilians) {
    if (!other) continue;
    const Vector3 toOther = PositionOf(*other) - position;
    const float closeness = 1 - SqrMagnitude(toOther) / (interactionRange * interactionRange);
    if (closeness < 0) continue;

    const float speedChange = speedChangeRate * Timers::GameDP() * closeness;
    const bool isOtherAhead = Dot(forward, toOther) > 0;
    if (isOtherAhead) {
      const float brakingFactor = mObstructed || other->mObstructed ? roadBlockFactor : 1;
      mSpeedAdjust -= brakingFactor * braking * Timers::GameDP() * closeness * closeness;
      if (!other->mObstructed) other->SpeedUp(speedChange);
    } else if (!mObstructed) {
      SpeedUp(speedChange);
    }
  }
}

// Returns false for the car's own lane, since the car itself is there.
bool CivilianCar::CheckLaneIsClearAtLocation(int lane) const {
  constexpr float minDistance = 30;  // m
  const auto traffic = object->Get<CivilianTrafficManager>(engine::Scope::Ancestors);
  return !traffic || std::ranges::none_of(traffic->ActiveCars(), [&](const Ref<CivilianCar>& car) {
    return car->mCurrentLane == lane && engine::Distance(PositionOf(*car), OwnTransform().Position()) < minDistance;
  });
}

// ---- reaction to race cars that come straight at it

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
  constexpr float maxSideAngle = DzMath::R180 / 32, maxHeightDifference = 7.5f;  // angle in radians
  const bool drivesInSameDirection = Dot(car.Handling()->velocity(), mPositionDelta) > 0;
  if (car.driverType == DriftCar::DRIVERTYPE::Ghost || drivesInSameDirection) return false;
  const Vector3 position = OwnTransform().Position(), carPosition = PositionOf(car);
  const Vector3 projectedPosition = carPosition + car.Handling()->VelocityNormal() * mDcProjectionLength;
  return std::abs(GetSideAngle(car, position)) < maxSideAngle && std::abs(carPosition.y - position.y) < maxHeightDifference &&
      engine::Distance(projectedPosition, position) < mDcThreatThreshold;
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
  const Quaternion targetRotation = LookRotation(mTargetPoint - OwnTransform().Position());
  mSpeedEased += (mSpeed - mSpeedEased) * Timers::Frac5();
  SteerTowards(targetRotation, std::min(engine::Angle(OwnTransform().Rotation(), targetRotation), maxTurn));
}

// Returns the share of its speed that the car loses in this frame: minBraking per 1/60 s. Drivers in panic brake harder with each
// second, by another 5 %.
float CivilianCar::BrakingShare(float minBraking) const {
  const float secondsOfBraking = mPanicTimer - brakingDelay;
  const float increase = Clamp01(secondsOfBraking * Timers::Frac5());
  return Clamp01(increase + minBraking * Timers::GameDP());
}

// A car in panic swerves and brakes until it stands, and stays there. It drives on only if the race car is removed.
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

bool CivilianCar::CrashIntoObstacleAhead() {
  constexpr int obstacles = LayerMasks::EnginePlayer | LayerMasks::EngineWall | LayerMasks::EngineGround |
      LayerMasks::EngineCivilian | LayerMasks::EngineInvisibleWall;
  // Searches with a sphere that rises from the boot to high above the bonnet. It finds only tall walls, shortly before the car
  // touches them. Low obstacles and other cars count on contact.
  constexpr float radius = .75f;
  constexpr float startHeight = 1.1f, startOffset = 2;  // above and behind the car's position
  constexpr float rise = 1.1f;                          // per metre forwards
  constexpr float distancePerWheelBase = 1.25f, extraDistance = 2;
  constexpr float minGroundNormalY = .5f;  // steeper ground counts as a wall
  const Vector3 forward = OwnTransform().Forward(), up = OwnTransform().Up();
  const Vector3 start = OwnTransform().Position() - forward * startOffset + up * startHeight;
  const Vector3 risingForward = forward + up * rise;
  const float distance = m_WheelBaseLength * distancePerWheelBase + extraDistance;
  const engine::RaycastHit hit = engine::Physics::SphereCast(start, radius, risingForward, distance, obstacles);
  if (!hit || hit.Object() == object) return false;
  Ref<CivilianCar> other = hit.Object()->Get<CivilianCar>(engine::Scope::Ancestors);
  if (other == this || (!other && hit.Object()->layer == Layers::EngineGround && hit.normal.y >= minGroundNormalY)) return false;
  if (other) other->SendFlyingB();
  SendFlyingB();
  return true;
}

// ---- end of the road

void CivilianCar::Idle() {
  constexpr float minBraking = .1f, standstillSpeed = .25f;
  AimAhead();
  const Quaternion targetRotation = RotationToTarget();
  const float brakingFraction = BrakingShare(minBraking);
  mSpeedAdjust -= mSpeedAdjust * brakingFraction;
  if (mSpeedEased < standstillSpeed) mSpeedEased = 0;
  mSpeedEased += (mSpeedAdjust - mSpeedEased) * Timers::Frac5();  // cars behind it push it forward
  SteerTowards(targetRotation, TurnSpeed(engine::Angle(OwnTransform().Rotation(), targetRotation)));
  FollowGround();
  TurnWheels();
}

}  // namespace KovraEngine
