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
static constexpr float waitsBeyond = 400, waitsWithin = 427;  // from the player

// The more it still has to turn, the slower it drives and the quicker it turns
static constexpr float harmlessTurn = 6, slowedOver = 35, mostSlowed = .9f;
static constexpr float mostTurn = 45, turnRate = 5;  // of what it has to turn, in a second

static constexpr float aimAhead = 8, leastAimAhead = .1f;  // the second as a share, for whoever drives slower than it wants to
static constexpr float bendRange = 40, bend = .25f;        // from where the next stretch draws it, and how much
static constexpr float aimAheadAtRest = 2;
static constexpr float probeHeight = 5, probeHeightInPanic = 10;  // from where it looks for the ground

static Vector3 Flat(Vector3 v) { return {v.x, 0, v.z}; }
// How far to the side of a car's way a place lies, in radians.
static float Aside(const DriftCar& car, Vector3 place) {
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

// By the speeds of its body: whoever rams it from behind meets a car that drives, not one that jumps ahead in each frame.
void CivilianCar::TurnAndMove(Quaternion towards, float degrees) {
  const Quaternion turn = towards * engine::Inverse(Place().Rotation());
  const Vector3 axis = engine::Normalized(Vector3(turn.x, turn.y, turn.z)) * (turn.w < 0 ? -1.f : 1.f);
  mRigidBody->SetAngularVelocity(axis * (degrees * engine::Deg2Rad));
  mRigidBody->SetVelocity(Place().Forward() * mSpeedEased);
}

void CivilianCar::FollowGround() {
  constexpr float rate = 10, above = 2;  // shares of the difference in a second; from where it looks down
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
  constexpr float leastSpeedToPanic = 5;
  mSpeedAdjust -= mSpeedAdjust * Timers::Frac5();
  if (!mTargetNode) {  // the road ends here
    mState = State::Stationary;
    return;
  }
  KeepDistance();
  const Vector3 place = Place().Position();
  const Quaternion towards = mHasAim && SqrMagnitude(mAim - place) > .1f ? LookRotation(mAim - place) : Place().Rotation();
  const float turn = engine::Angle(Place().Rotation(), towards);
  const float far = SqrMagnitude(place - GameEngine::CarPosition());  // it waits for the player
  const float speed = far > waitsBeyond * waitsBeyond
      ? 1 - Clamp01((far - waitsBeyond * waitsBeyond) / (waitsWithin * waitsWithin - waitsBeyond * waitsBeyond))
      : mSpeed + mSpeedAdjust;
  const float wanted = speed * (1 - Clamp((turn - harmlessTurn) / slowedOver, 0, mostSlowed));
  if (!mObstructed) mSpeedEased += (wanted - mSpeedEased) * Timers::Frac5();
  TurnAndMove(towards, std::min(turn, mostTurn) * turnRate);
  mCurrentLane = std::min(mCurrentLane, mTargetNode->lanes - 1);
  BrakeForRoadBlock();
  if (mObstructed) {
    AimAhead();
    FollowGround();
  } else AimAlongLane(wanted);
  const engine::Transform& target = *mTargetNode->object->Transform();
  if (Dot(target.Forward(), Place().Position() - target.Position()) > 0) mTargetNode = mTargetNode->nextNode;
  if (mOncoming && !mDead && !mObstructed && mSpeedEased > leastSpeedToPanic) WatchForThreats();
  TurnWheels();
}

void CivilianCar::AimAlongLane(float wantedSpeed) {
  const Vector3 place = Place().Position(), lane = mTargetNode->GetLanePosition(mCurrentLane);
  Vector3 way = lane - place;
  const float near = 1 - SqrMagnitude(way) / (bendRange * bendRange);
  if (mTargetNode->nextNode && near > 0)
    way += Normalized(mTargetNode->nextNode->GetLanePosition(mCurrentLane) - lane) * (bendRange * near * bend);
  AimAt(place + Normalized(Flat(way)) * (aimAhead * (wantedSpeed > 0 ? Clamp(mSpeedEased / wantedSpeed, leastAimAhead, 1) : 1)),
      probeHeight);
}

// Rolls back a little when it came too close.
void CivilianCar::BrakeForRoadBlock() {
  constexpr float brakesHarder = .5f, tooClose = .33f;  // shares of the way there, squared
  constexpr float rollsBack = -5;
  mObstructed = false;
  Ref<CivilianRoadBlock> block = mTargetNode->RoadBlock;
  if (!block) return;
  const float far = SqrMagnitude(PlaceOf(*block) - Place().Position()) / (block->slowdownRadius * block->slowdownRadius);
  if (far >= 1) return;
  mObstructed = true;
  mSpeedEased -= mSpeedEased * (1 - far) * Timers::Frac20();
  if (far < brakesHarder) mSpeedEased -= mSpeedEased * (2 - 2 * far) * Timers::Frac20();
  if (far < tooClose) mSpeedEased += (rollsBack - mSpeedEased) * Timers::Frac20();
}

void CivilianCar::KeepDistance() {
  constexpr float lookInterval = .75f, sameLaneRange = 100, range = 60;
  constexpr float braking = 1.75f, brakingAtBlock = 2, pushing = .1f;  // in a frame of 1/60 s; the second times as much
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
    const float push = pushing * Timers::GameDP() * closeness;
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

// ---- when a race car comes straight at it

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
  constexpr float mostAside = DzMath::R180 / 32, mostAbove = 7.5f;  // the first in radians
  const Vector3 place = Place().Position(), there = PlaceOf(car);
  if (car.driverType == DriftCar::DRIVERTYPE::Ghost || Dot(car.Handling()->velocity(), mPositionDelta) > 0) return false;
  return std::abs(Aside(car, place)) < mostAside && std::abs(there.y - place.y) < mostAbove &&
      engine::Distance(there + car.Handling()->VelocityNormal() * mDcProjectionLength, place) < mDcThreatThreshold;
}

void CivilianCar::Panic() {
  constexpr float swerve = .25f, mostSwerve = 90;  // where it aims beside itself; how fast it turns there
  constexpr float untilSlower = 1, leastSlowing = .05f, standing = .1f;
  mSpeedAdjust -= mSpeedAdjust * Timers::Frac5();
  if (RunsIntoSomething()) return;
  if (mPanicSource) {  // out of its way, to the side on which it already is
    const Vector3 way = Flat(mPanicSource->Handling()->velocity()), right = Normalized(engine::Cross(engine::Vector3Up, way));
    AimAt(Place().Position() + right * (Aside(*mPanicSource, Place().Position()) > 0 ? swerve : -swerve), probeHeightInPanic);
    const Quaternion towards = LookRotation(mAim - Place().Position());
    mSpeedEased += (mSpeed - mSpeedEased) * Timers::Frac5();
    TurnAndMove(towards, std::min(engine::Angle(Place().Rotation(), towards), mostSwerve));
  } else mState = State::Driving;
  mPanicTimer += Timers::GameDT();
  if (mPanicTimer > untilSlower) mSpeed -= mSpeed * Clamp01(Clamp01((mPanicTimer - untilSlower) * Timers::Frac5()) + leastSlowing);
  if (mSpeed < standing) mState = State::Stationary;
  FollowGround();
  TurnWheels();
}

bool CivilianCar::RunsIntoSomething() {
  constexpr int obstacles = LayerMasks::EnginePlayer | LayerMasks::EngineWall | LayerMasks::EngineGround |
      LayerMasks::EngineCivilian | LayerMasks::EngineInvisibleWall;
  constexpr float height = 1.1f, back = 2, radius = .75f, perLength = 1.25f, beyond = 2;  // of a ball that it sends ahead
  constexpr float steep = .5f;                                                            // ground that counts as a wall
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

// ---- where the road ends

void CivilianCar::Stand() {
  constexpr float leastSlowing = .1f, standing = .25f;
  AimAhead();
  const Quaternion towards = mHasAim ? LookRotation(mAim - Place().Position()) : Place().Rotation();
  const float rest = Clamp01(Clamp01(Timers::Frac5() * (mPanicTimer - 1)) + leastSlowing);
  mSpeed -= mSpeed * rest;
  mSpeedAdjust -= mSpeedAdjust * rest;
  if (mSpeedEased < standing) mSpeedEased = 0;
  mSpeedEased += (mSpeedAdjust - mSpeedEased) * Timers::Frac5();  // who comes behind pushes it on
  TurnAndMove(towards, std::min(engine::Angle(Place().Rotation(), towards), mostTurn) * turnRate);
  FollowGround();
  TurnWheels();
}

}  // namespace KovraEngine
