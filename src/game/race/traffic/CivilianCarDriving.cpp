#include "core/DzMath.h"
#include "core/Layers.h"
#include "core/Timers.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/race/traffic/CivilianRoadBlock.h"
#include "game/race/traffic/CivilianTrafficManager.h"
#include "game/race/traffic/TrafficNode.h"

using engine::Clamp, engine::Clamp01, engine::Dot, engine::LookRotation, engine::Normalized, engine::Quaternion, engine::Ref,
    engine::SqrMagnitude, engine::Vector3;

namespace KovraEngine {

// Lengths in m, speeds in m/s, angles in degrees, times in s. Timers::GameDP() is the duration of the frame in 1/60 s, Frac5() a
// share of 5 % per 1/60 s, Frac20() of 20 %.

// ---- movement

static constexpr float groundSearchHeight = 5;  // above the car, since the road ahead may rise

// Returns how fast a car turns, in degrees per second: the further it still has to turn, the faster.
static float TurnSpeed(float remainingAngle) {
  constexpr float maxAngle = 45;
  constexpr float rate = 5;  // fraction of the remaining turn per second
  return std::min(remainingAngle, maxAngle) * rate;
}

// Returns the share of its speed by which a car slows down to turn by this angle: none up to 6°, and 90 % from 37.5° on.
static float SlowdownForTurn(float angle) {
  constexpr float minAngle = 6, angleRange = 35, maxSlowdown = .9f;
  return Clamp((angle - minAngle) / angleRange, 0, maxSlowdown);
}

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
  constexpr float minDistanceSqr = .1f;  // m²; the direction to a closer point would change abruptly
  const Vector3 toTarget = mTargetPoint - OwnTransform().Position();
  const bool canAim = mHasTargetPoint && SqrMagnitude(toTarget) > minDistanceSqr;
  return canAim ? LookRotation(toTarget) : OwnTransform().Rotation();
}

// Turns the car, and moves it forwards by the velocity of its body. If its position were set in each frame instead, cars that ram
// it from behind would hit a car that jumps.
void CivilianCar::DriveTowards(Quaternion targetRotation, float degreesPerSecond) {
  Quaternion turn = targetRotation * engine::Inverse(OwnTransform().Rotation());
  if (turn.w < 0) turn = -turn;  // the shorter way round
  const Vector3 axis = engine::Normalized(Vector3(turn.x, turn.y, turn.z));
  mRigidBody->SetAngularVelocity(axis * (degreesPerSecond * engine::Deg2Rad));
  mRigidBody->SetVelocity(OwnTransform().Forward() * mSpeedEased);
}

// Moves the car gradually to the height of the ground. A car without ground below it is dead: the traffic manager removes it.
void CivilianCar::FollowGround() {
  constexpr float searchHeight = 2;
  constexpr float rate = 10;  // fraction of the height difference per second
  Ref<LevelController> level = GameEngine::Instance()->Level();
  const Vector3 position = OwnTransform().Position();
  const Vector3 velocity = mRigidBody->Velocity();
  float groundHeight = position.y;
  const bool hasGround = !level || level->TryGetGroundHeightAt(position, groundHeight, {.heightOffset = searchHeight});
  if (!hasGround) mDead = true;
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
  constexpr float waitingSpeed = 1;
  constexpr float slowDownDistance = 400, stopDistance = 427;  // from the player
  constexpr float slowDownSqr = slowDownDistance * slowDownDistance, stopSqr = stopDistance * stopDistance;
  const float distanceSqr = SqrMagnitude(OwnTransform().Position() - GameEngine::CarPosition());
  if (distanceSqr <= slowDownSqr) return mSpeed + mSpeedAdjust;
  return waitingSpeed * (1 - Clamp01((distanceSqr - slowDownSqr) / (stopSqr - slowDownSqr)));
}

void CivilianCar::Drive() {
  constexpr float minSpeedToPanic = 5;
  mSpeedAdjust -= mSpeedAdjust * Timers::Frac5();
  if (!mTargetNode) {  // the road ends here
    mState = State::Stationary;
    return;
  }
  KeepDistance();

  const Quaternion targetRotation = RotationToTarget();
  const float turnAngle = engine::Angle(OwnTransform().Rotation(), targetRotation);
  const float targetSpeed = CruisingSpeed() * (1 - SlowdownForTurn(turnAngle));
  if (!mObstructed)  // by a road block, in the last frame
    mSpeedEased += (targetSpeed - mSpeedEased) * Timers::Frac5();
  DriveTowards(targetRotation, TurnSpeed(turnAngle));

  mCurrentLane = std::min(mCurrentLane, mTargetNode->lanes - 1);  // the road may have fewer lanes from here on
  mObstructed = BrakeForRoadBlock();
  if (mObstructed) {
    AimAhead();
    FollowGround();
  } else {
    AimAlongLane(targetSpeed);
  }

  const engine::Transform& target = *mTargetNode->object->Transform();
  const bool hasPassedTarget = Dot(target.Forward(), OwnTransform().Position() - target.Position()) > 0;
  if (hasPassedTarget) mTargetNode = mTargetNode->nextNode;
  const bool canPanic = !mDead && !mObstructed && mSpeedEased > minSpeedToPanic;
  if (mOncoming && canPanic) CheckForThreats();  // drivers in the other direction can't see the player coming
  TurnWheels();
}

void CivilianCar::AimAlongLane(float targetSpeed) {
  constexpr float aimDistance = 8;
  constexpr float minAimFraction = .1f;   // smallest share of aimDistance, for cars far below their target speed
  constexpr float nextSectionRange = 40;  // the next section of the lane influences the direction from this distance on
  constexpr float nextSectionInfluence = .25f;
  const Vector3 position = OwnTransform().Position();
  const Vector3 lanePosition = mTargetNode->GetLanePosition(mCurrentLane);

  Vector3 direction = lanePosition - position;
  const float proximity = 1 - SqrMagnitude(direction) / (nextSectionRange * nextSectionRange);  // 1 at the target node
  if (mTargetNode->nextNode && proximity > 0) {
    const Vector3 nextSection = mTargetNode->nextNode->GetLanePosition(mCurrentLane) - lanePosition;
    direction += Normalized(nextSection) * (nextSectionRange * proximity * nextSectionInfluence);
  }

  const float speedFraction = targetSpeed > 0 ? Clamp(mSpeedEased / targetSpeed, minAimFraction, 1) : 1;
  AimAt(position + Normalized(DzMath::Horizontal(direction)) * (aimDistance * speedFraction), groundSearchHeight);
}

// Brakes in front of a road block, and rolls back a little if the car has come too close. Returns false if no road block is near.
bool CivilianCar::BrakeForRoadBlock() {
  // Squares of shares of the slowdown radius: 71 % and 57 %.
  constexpr float hardBrakingShareSqr = .5f, rollBackShareSqr = .33f;
  constexpr float rollBackSpeed = -5;
  Ref<CivilianRoadBlock> block = mTargetNode->RoadBlock;
  if (!block) return false;
  const float distanceSqr = SqrMagnitude(PositionOf(*block) - OwnTransform().Position());
  const float shareSqr = distanceSqr / (block->slowdownRadius * block->slowdownRadius);  // 0 at the block, 1 at the radius
  if (shareSqr >= 1) return false;

  mSpeedEased -= mSpeedEased * (1 - shareSqr) * Timers::Frac20();  // brakes gently
  if (shareSqr < hardBrakingShareSqr) mSpeedEased -= mSpeedEased * 2 * (1 - shareSqr) * Timers::Frac20();
  if (shareSqr < rollBackShareSqr) mSpeedEased += (rollBackSpeed - mSpeedEased) * Timers::Frac20();
  return true;
}

// Lanes are counted from 0 in each direction.
bool CivilianCar::IsInLane(int lane, bool isOncoming) const { return mCurrentLane == lane && mOncoming == isOncoming; }

void CivilianCar::UpdateNearbyCivilians() {
  constexpr float searchInterval = .75f, range = 100;
  mNearbyCivilianTimer -= Timers::GameDT();
  if (mNearbyCivilianTimer >= 0) return;
  mNearbyCivilianTimer = searchInterval;

  mNearbyCivilians.clear();
  const auto traffic = object->Get<CivilianTrafficManager>(engine::Scope::Ancestors);
  if (!traffic) return;
  for (const Ref<CivilianCar>& other : traffic->ActiveCars()) {
    if (other != this && other->IsInLane(mCurrentLane, mOncoming) &&
        engine::Distance(PositionOf(*other), OwnTransform().Position()) < range)
      mNearbyCivilians.push_back(other);
  }
}

// Keeps traffic cars apart: a car brakes if another car is close ahead, and speeds up if another car is close behind. Both cars
// call this function, so the car ahead speeds up twice. At a road block, cars don't speed up.
void CivilianCar::KeepDistance() {
  constexpr float interactionRange = 60;
  // Changes of speed in m/s per 1/60 s at distance 0. They fall to 0 at the interaction range.
  constexpr float braking = 1.75f, acceleration = .1f;
  constexpr float roadBlockFactor = 2;  // cars brake harder if one of them stands at a road block
  UpdateNearbyCivilians();
  const Vector3 position = OwnTransform().Position(), forward = OwnTransform().Forward();
  for (const Ref<CivilianCar>& other : mNearbyCivilians) {
    if (!other) continue;
    const Vector3 toOther = PositionOf(*other) - position;
    const float closeness = 1 - SqrMagnitude(toOther) / (interactionRange * interactionRange);  // 1 at distance 0
    if (closeness < 0) continue;

    const float speedUp = acceleration * Timers::GameDP() * closeness;
    const bool isOtherAhead = Dot(forward, toOther) > 0;
    if (isOtherAhead) {
      const float brakingFactor = mObstructed || other->mObstructed ? roadBlockFactor : 1;
      mSpeedAdjust -= brakingFactor * braking * Timers::GameDP() * closeness * closeness;
      if (!other->mObstructed) other->SpeedUp(speedUp);
    } else if (!mObstructed) {
      SpeedUp(speedUp);
    }
  }
}

// Returns false for the car's own lane, since the car itself is there.
bool CivilianCar::CheckLaneIsClearAtLocation(int lane) const {
  constexpr float minDistance = 30;
  const auto traffic = object->Get<CivilianTrafficManager>(engine::Scope::Ancestors);
  return !traffic || std::ranges::none_of(traffic->ActiveCars(), [&](const Ref<CivilianCar>& car) {
    return car->IsInLane(lane, mOncoming) && engine::Distance(PositionOf(*car), OwnTransform().Position()) < minDistance;
  });
}

// ---- at a standstill

// Stops the car. It only moves on a little if another traffic car comes close behind it: see KeepDistance.
void CivilianCar::Idle() {
  constexpr float minBraking = .1f, standstillSpeed = .25f;
  AimAhead();
  const Quaternion targetRotation = RotationToTarget();
  mSpeedAdjust -= mSpeedAdjust * BrakingShare(minBraking);
  if (mSpeedEased < standstillSpeed) mSpeedEased = 0;
  mSpeedEased += (mSpeedAdjust - mSpeedEased) * Timers::Frac5();
  DriveTowards(targetRotation, TurnSpeed(engine::Angle(OwnTransform().Rotation(), targetRotation)));
  FollowGround();
  TurnWheels();
}

}  // namespace KovraEngine
