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

// Lengths in m, speeds in m/s, angles in degrees, times in s.
static constexpr float slowDownDistance = 400, stopDistance = 427;  // from the player, for whom the traffic waits

// The further the car still has to turn, the slower it drives, and the faster it turns.
static constexpr float freeTurn = 6, slowdownRange = 35, maxSlowdown = .9f;
static constexpr float maxTurn = 45, turnRate = 5;  // turnRate: fraction of the remaining turn per second

static constexpr float aimAhead = 8, minAimFraction = .1f;  // minAimFraction: for cars below their wanted speed
// Distance at which the next section begins to influence the direction, and how much it does.
static constexpr float bendRange = 40, bendInfluence = .25f;
static constexpr float aimAheadAtRest = 2;
static constexpr float probeHeight = 5, probeHeightInPanic = 10;  // from which the ground is searched

static Vector3 Flat(Vector3 v) { return {v.x, 0, v.z}; }
// Angle in radians between a car's direction of movement and the direction to a place.
static float GetSideAngle(const DriftCar& car, Vector3 place) {
  const Vector3 way = car.Handling()->velocity();
  return DzMath::getShortestAngleDiff(DzMath::vectorRadians(way.x, way.z), DzMath::getXZVec3DiffRadians(PlaceOf(car), place));
}

void CivilianCar::AimAt(Vector3 place, float lift) {
  const engine::RaycastHit ground =
      engine::Physics::Raycast(place + Vector3(0, lift, 0), -engine::Vector3Up, 1000, LayerMasks::EngineGround);
  mHasAim = bool(ground);
  mAim = mHasAim ? ground.point : place;
}
void CivilianCar::AimAhead() { AimAt(Place().Position() + Flat(Place().Forward()) * aimAheadAtRest, probeHeight); }

// Moves the car by the velocity of its body. Otherwise, a car that rams it from behind would hit one that jumps ahead in each
// frame.
void CivilianCar::TurnAndMove(Quaternion towards, float degrees) {
  const Quaternion turn = towards * engine::Inverse(Place().Rotation());
  const Vector3 axis = engine::Normalized(Vector3(turn.x, turn.y, turn.z)) * (turn.w < 0 ? -1.f : 1.f);
  mRigidBody->SetAngularVelocity(axis * (degrees * engine::Deg2Rad));
  mRigidBody->SetVelocity(Place().Forward() * mSpeedEased);
}

void CivilianCar::FollowGround() {
  constexpr float rate = 10, above = 2;  // fraction of the height difference per second; height from which the ground is searched
  Ref<LevelController> level = GameEngine::Instance()->Level();
  const Vector3 place = Place().Position(), way = mRigidBody->Velocity();
  float ground = place.y;
  if (level && !level->TryGetGroundHeightAt(place, ground, above)) mDead = true;
  mRigidBody->SetVelocity({way.x, (ground - place.y) * rate, way.z});
}

void CivilianCar::TurnWheels() {
  if (!IsVisible()) return;
  mWheelAngle = std::fmod(
      mWheelAngle + engine::Magnitude(mPositionDelta) / (m_WheelRadius * Place().LocalScale().y) * engine::Rad2Deg, 360.f);
  for (auto& wheel : m_Wheels)
    if (wheel) wheel->SetLocalRotation(engine::AngleAxis(mWheelAngle, engine::Vector3Right));
}

// ---- along the lane

void CivilianCar::Drive() {
  constexpr float minSpeedToPanic = 5;
  mSpeedAdjust -= mSpeedAdjust * Timers::Frac5();
  if (!mTargetNode) {  // the road ends here
    mState = State::Stationary;
    return;
  }
  KeepDistance();
  const Vector3 place = Place().Position();
  const Quaternion towards = mHasAim && SqrMagnitude(mAim - place) > .1f ? LookRotation(mAim - place) : Place().Rotation();
  const float turn = engine::Angle(Place().Rotation(), towards);
  const float distanceSqr = SqrMagnitude(place - GameEngine::CarPosition());  // the traffic waits for the player
  const float speed = distanceSqr > slowDownDistance * slowDownDistance ? 1 -
          Clamp01((distanceSqr - slowDownDistance * slowDownDistance) /
              (stopDistance * stopDistance - slowDownDistance * slowDownDistance))
                                                                        : mSpeed + mSpeedAdjust;
  const float targetSpeed = speed * (1 - Clamp((turn - freeTurn) / slowdownRange, 0, maxSlowdown));
  if (!mObstructed) mSpeedEased += (targetSpeed - mSpeedEased) * Timers::Frac5();
  TurnAndMove(towards, std::min(turn, maxTurn) * turnRate);
  mCurrentLane = std::min(mCurrentLane, mTargetNode->lanes - 1);
  BrakeForRoadBlock();
  if (mObstructed) {
    AimAhead();
    FollowGround();
  } else AimAlongLane(targetSpeed);
  const engine::Transform& target = *mTargetNode->object->Transform();
  if (Dot(target.Forward(), Place().Position() - target.Position()) > 0) mTargetNode = mTargetNode->nextNode;
  if (mOncoming && !mDead && !mObstructed && mSpeedEased > minSpeedToPanic) WatchForThreats();
  TurnWheels();
}

void CivilianCar::AimAlongLane(float wantedSpeed) {
  const Vector3 place = Place().Position(), lane = mTargetNode->GetLanePosition(mCurrentLane);
  Vector3 way = lane - place;
  const float proximity = 1 - SqrMagnitude(way) / (bendRange * bendRange);
  if (mTargetNode->nextNode && proximity > 0)
    way += Normalized(mTargetNode->nextNode->GetLanePosition(mCurrentLane) - lane) * (bendRange * proximity * bendInfluence);
  AimAt(place + Normalized(Flat(way)) * (aimAhead * (wantedSpeed > 0 ? Clamp(mSpeedEased / wantedSpeed, minAimFraction, 1) : 1)),
      probeHeight);
}

// Rolls back a little if the car has come too close.
void CivilianCar::BrakeForRoadBlock() {
  constexpr float hardBrakingDistance = .5f, rollBackDistance = .33f;  // fractions of the slowdown radius, squared
  constexpr float rollBackSpeed = -5;
  mObstructed = false;
  Ref<CivilianRoadBlock> block = mTargetNode->RoadBlock;
  if (!block) return;
  const float normDistanceSqr =
      SqrMagnitude(PlaceOf(*block) - Place().Position()) / (block->slowdownRadius * block->slowdownRadius);
  if (normDistanceSqr >= 1) return;
  mObstructed = true;
  mSpeedEased -= mSpeedEased * (1 - normDistanceSqr) * Timers::Frac20();
  if (normDistanceSqr < hardBrakingDistance) mSpeedEased -= mSpeedEased * (2 - 2 * normDistanceSqr) * Timers::Frac20();
  if (normDistanceSqr < rollBackDistance) mSpeedEased += (rollBackSpeed - mSpeedEased) * Timers::Frac20();
}

void CivilianCar::KeepDistance() {
  constexpr float lookInterval = .75f, sameLaneRange = 100, range = 60;
  constexpr float braking = 1.75f, brakingAtBlock = 2, pushRate = .1f;  // per frame of 1/60 s; brakingAtBlock: factor on braking
  const Vector3 place = Place().Position(), nose = Place().Forward();
  if ((mNearbyCivilianTimer -= Timers::GameDT()) < 0) {
    mNearbyCivilianTimer = lookInterval;
    mNearbyCivilians.clear();
    if (auto traffic = object->Get<CivilianTrafficManager>(engine::Reach::Above))
      for (const Ref<CivilianCar>& other : traffic->ActiveCars())
        if (other != this && other->mCurrentLane == mCurrentLane && other->mOncoming == mOncoming &&
            engine::Distance(PlaceOf(*other), place) < sameLaneRange)
          mNearbyCivilians.push_back(other);
  }
  for (const Ref<CivilianCar>& other : mNearbyCivilians) {
    const Vector3 between = other ? PlaceOf(*other) - place : engine::Vector3Zero;
    const float closeness = 1 - SqrMagnitude(between) / (range * range);
    if (!other || closeness < 0) continue;
    const float push = pushRate * Timers::GameDP() * closeness;
    if (Dot(nose, between) > 0) {
      mSpeedAdjust -= (mObstructed || other->mObstructed ? brakingAtBlock : 1) * braking * Timers::GameDP() * closeness * closeness;
      if (!other->mObstructed) other->SpeedUp(push);
    } else if (!mObstructed) SpeedUp(push);
  }
}

bool CivilianCar::CheckLaneIsClearAtLocation(int lane) const {
  constexpr float room = 30;  // m
  const auto traffic = object->Get<CivilianTrafficManager>(engine::Reach::Above);
  return !traffic || std::ranges::none_of(traffic->ActiveCars(), [&](const Ref<CivilianCar>& car) {
    return car->mCurrentLane == lane && engine::Distance(PlaceOf(*car), Place().Position()) < room;
  });
}

// ---- reaction to race cars that come straight at it

void CivilianCar::WatchForThreats() {
  constexpr float interval = .15f;
  mThreatCheckTimer += Timers::GameDT();
  if (mThreatCheckTimer <= interval) return;
  mThreatCheckTimer = 0;
  Ref<::CarManager> cars = GameEngine::Instance()->CarManager();
  if (!cars) return;
  for (const Ref<DriftCar>& car : cars->GetAllCarsNonAlloc()) {
    if (!car || !Threatens(*car)) continue;
    mPanicSource = car;
    mState = State::Panicking;
    return;
  }
}

bool CivilianCar::Threatens(const DriftCar& car) const {
  constexpr float maxSideAngle = DzMath::R180 / 32, maxHeightDifference = 7.5f;  // in radians; in m
  const Vector3 place = Place().Position(), there = PlaceOf(car);
  if (car.driverType == DriftCar::DRIVERTYPE::Ghost || Dot(car.Handling()->velocity(), mPositionDelta) > 0) return false;
  return std::abs(GetSideAngle(car, place)) < maxSideAngle && std::abs(there.y - place.y) < maxHeightDifference &&
      engine::Distance(there + car.Handling()->VelocityNormal() * mDcProjectionLength, place) < mDcThreatThreshold;
}

void CivilianCar::Panic() {
  constexpr float swerveOffset = .25f, maxSwerve = 90;  // sideways offset of its target; maximum turn per second
  constexpr float brakingDelay = 1, minBraking = .05f, standstillSpeed = .1f;
  mSpeedAdjust -= mSpeedAdjust * Timers::Frac5();
  if (RunsIntoSomething()) return;
  if (mPanicSource) {  // out of the way, to the side on which it already is
    const Vector3 way = Flat(mPanicSource->Handling()->velocity()), right = Normalized(engine::Cross(engine::Vector3Up, way));
    AimAt(Place().Position() + right * (GetSideAngle(*mPanicSource, Place().Position()) > 0 ? swerveOffset : -swerveOffset),
        probeHeightInPanic);
    const Quaternion towards = LookRotation(mAim - Place().Position());
    mSpeedEased += (mSpeed - mSpeedEased) * Timers::Frac5();
    TurnAndMove(towards, std::min(engine::Angle(Place().Rotation(), towards), maxSwerve));
  } else mState = State::Driving;
  mPanicTimer += Timers::GameDT();
  if (mPanicTimer > brakingDelay) mSpeed -= mSpeed * Clamp01(Clamp01((mPanicTimer - brakingDelay) * Timers::Frac5()) + minBraking);
  if (mSpeed < standstillSpeed) mState = State::Stationary;
  FollowGround();
  TurnWheels();
}

bool CivilianCar::RunsIntoSomething() {
  constexpr int obstacles = LayerMasks::EnginePlayer | LayerMasks::EngineWall | LayerMasks::EngineGround |
      LayerMasks::EngineCivilian | LayerMasks::EngineInvisibleWall;
  constexpr float height = 1.1f, back = 2, radius = .75f, perLength = 1.25f, beyond = 2;  // of a sphere that is cast ahead
  constexpr float steep = .5f;                                                            // ground that is steeper counts as a wall
  const Vector3 nose = Place().Forward(), up = Place().Up() * height;
  const engine::RaycastHit hit = engine::Physics::SphereCast(
      Place().Position() - nose * back + up, radius, nose + up, m_WheelBaseLength * perLength + beyond, obstacles);
  if (!hit || hit.Object() == object) return false;
  Ref<CivilianCar> other = hit.Object()->Get<CivilianCar>(engine::Reach::Above);
  if (other == this || (!other && hit.Object()->layer == Layers::EngineGround && hit.normal.y >= steep)) return false;
  if (other) other->SendFlyingB(1);
  SendFlyingB(1);
  return true;
}

// ---- end of the road

void CivilianCar::Stand() {
  constexpr float minBraking = .1f, standstillSpeed = .25f;
  AimAhead();
  const Quaternion towards = mHasAim ? LookRotation(mAim - Place().Position()) : Place().Rotation();
  const float brakingFraction = Clamp01(Clamp01(Timers::Frac5() * (mPanicTimer - 1)) + minBraking);
  mSpeed -= mSpeed * brakingFraction;
  mSpeedAdjust -= mSpeedAdjust * brakingFraction;
  if (mSpeedEased < standstillSpeed) mSpeedEased = 0;
  mSpeedEased += (mSpeedAdjust - mSpeedEased) * Timers::Frac5();  // cars behind it push it forward
  TurnAndMove(towards, std::min(engine::Angle(Place().Rotation(), towards), maxTurn) * turnRate);
  FollowGround();
  TurnWheels();
}

}  // namespace KovraEngine
