#include "core/DzMath.h"
#include "core/ExtensionsGizmos.h"
#include "core/Layers.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/race/opponents/AIEscort.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/opponents/DriverTuning.h"
#include "game/race/opponents/RaceOpponentLogic.h"
#include "game/race/opponents/TakedownOpponentLogic.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Dot, engine::Normalized, engine::Physics, engine::RaycastHit, engine::Ref,
    engine::Vector3;

namespace KovraEngine {

using Marks = Norv::Extensions::ExtensionsGizmos;

static constexpr DriverBoostTuning boostTuning;
static constexpr DriverSteeringTuning steerTuning;

// Returns the angle clockwise from +z in radians. For a zero direction it returns the fallback.
static float YawOf(Vector3 direction, float fallback) {
  return direction.x == 0 && direction.z == 0 ? fallback : std::atan2(direction.x, direction.z);
}
static float Wrap(float angle) { return DzMath::getShortestAngleDiff(angle, 0); }
// Returns a positive angle for a right turn.
static float TurnAt(const AISteeringNode& before, const AISteeringNode& node, const AISteeringNode& after) {
  return Wrap(
      DzMath::getXZVec3DiffRadians(before.Place(), node.Place()) - DzMath::getXZVec3DiffRadians(node.Place(), after.Place()));
}
static bool IsObstacle(const RaycastHit& hit) {
  return hit && !(hit.Object()->layer == Layers::EngineGround && hit.normal.y > .5f);
}

// ---- danger detection and boost

static bool DrawExceeds(float above) { return RandomNorv::Value() > above; }

void AISteering::AnalyseForwardDanger() {
  constexpr float sight = steerTuning.sight;
  DriftHandling& handling = *Car()->Handling();
  const RaycastHit hit = Physics::Raycast(Place() + object->Transform()->Up() * steerTuning.eyeHeight, handling.velocity(), sight,
      LayerMasks::EngineWall | LayerMasks::EngineGround | LayerMasks::EngineInvisibleWall);
  velCollisionRayProbeP = IsObstacle(hit) ? Clamp01(hit.distance * hit.distance / (sight * sight)) : 1;
  if (VelProbeDanger() > boostTuning.dangerThatEndsBoost && HasControl() && handling.IsBoosting()) handling.DisengageBoost();
}

// All rules use the tank level from before the first rule, since boosting empties the tank.
void AISteering::UseBoost() {
  _timeSinceBoost += Timers::GameDT();
  if (!MayBoost()) return;
  DriftHandling& handling = *Car()->Handling();
  const float tank = handling.BoostMeter();
  const auto boostIf = [&](bool wants) {
    if (!wants) return;
    handling.TriggerBoost();
    _timeSinceBoost = 0;
  };
  boostIf(HasLongWayAhead(handling));
  boostIf(IsSlow(handling, tank));
  boostIf(IsSlowWithLowTank(handling, tank));
  boostIf(IsBoostRecommended(handling, tank));
}

bool AISteering::MayBoost() {
  const DriftCar& car = *Car();
  const DriftHandling& handling = *car.Handling();
  const auto allows = [](const auto& logic) { return !logic || logic->CanBoost(); };
  return _hasControl && _timeSinceBoost > boostTuning.minPause && car.TrackProgressP() > boostTuning.minProgress &&
      handling.IsTouchingGround() && handling.DriftP() < boostTuning.maxDrift && allows(car.ROLogic) && allows(car.TDLogic) &&
      allows(car.EscortLogic);
}

bool AISteering::HasLongWayAhead(const DriftHandling& handling) const {
  const float tank = handling.BoostP(), way = engine::SqrMagnitude(_lerpedTargetPosition - Place());
  return way * tank > boostTuning.sprintWay && _velocityYaw < boostTuning.sprintMaxYaw && tank > boostTuning.sprintMinTank &&
      !handling.IsBoosting() && handling.DriftP() < boostTuning.sprintMaxDrift && DrawExceeds(boostTuning.sprintDraw);
}
bool AISteering::IsSlow(const DriftHandling& handling, float tank) const {
  return VelProbeDanger() < boostTuning.slowMaxDanger && handling.CurrentSpeedRatio() < boostTuning.slowMaxSpeed &&
      handling.DriftP() < boostTuning.slowMaxDrift && tank > boostTuning.slowMinTank && DrawExceeds(boostTuning.slowDraw);
}
bool AISteering::IsSlowWithLowTank(const DriftHandling& handling, float tank) const {
  return VelProbeDanger() < boostTuning.crawlMaxDanger && handling.CurrentSpeedRatio() < boostTuning.crawlMaxSpeed &&
      handling.DriftP() < boostTuning.crawlMaxDrift && tank > boostTuning.crawlMinTank && tank < boostTuning.crawlMaxTank &&
      DrawExceeds(boostTuning.crawlDraw) && DrawExceeds(boostTuning.crawlSecondDraw);
}
bool AISteering::IsBoostRecommended(const DriftHandling& handling, float tank) const {
  return _nearestNode && _nearestNode->recommendAIBoost && handling.DriftP() < boostTuning.recommendedMaxDrift &&
      tank > boostTuning.recommendedMinTank;
}

// ---- steering

// Before a bend, the driver aims beyond it and swings out slightly.
AISteering::Bend AISteering::AnticipateBend() const {
  const Node& node = _nearestNodeInFront;
  if (!node || !node->prevNode || !node->nextNode) return {};
  const float turn = TurnAt(*node->prevNode, *node, *node->nextNode);
  Bend bend{.share = Clamp01(std::abs(turn) / DzMath::R90)};
  const float distance = engine::SqrMagnitude(node->Place() - Place());
  if (distance <= steerTuning.swingNear || distance >= steerTuning.swingFar) return bend;
  float adjusted = 0;  // reduced by a wall on the inside of the bend
  if (turn > 0) adjusted = std::max(turn - _probeRight * DzMath::R90, 0.f);
  if (turn < 0) adjusted = std::min(turn + _probeLeft * DzMath::R90, 0.f);
  const float swing = bend.share * (distance - steerTuning.swingNear) / (steerTuning.swingFar - steerTuning.swingNear) *
      steerTuning.swing * (adjusted < 0 ? -1 : 1);
  if (swing > 0) bend.counterSteer = std::min(0.f, steerTuning.wallTakesFromSwing * _probeLeft - swing);
  if (swing < 0) bend.counterSteer = std::max(0.f, -swing - steerTuning.wallTakesFromSwing * _probeRight);
  return bend;
}

// Returns a random deviation in radians, since no driver keeps a perfectly straight line. It decreases near walls.
float AISteering::Wander(float swerveRadius) {
  const float free = velCollisionRayProbeP;
  _wanderSine += _wanderSineF;
  _wanderStrengthSine += _wanderSineF * steerTuning.slowWavePace;
  _easedWanderStrength += (free * free * free - _easedWanderStrength) * Timers::Frac5();
  if (DrawExceeds(steerTuning.paceDraw))
    _wanderSineF = RandomNorv::Value() * steerTuning.paceRange * Timers::GameDP() + steerTuning.minPace;
  const float amplitude = DzMath::degreesToRadians(free * free * swerveRadius * std::sin(_wanderStrengthSine));
  return amplitude * std::sin(_wanderSine) * _easedWanderStrength * steerTuning.wander;
}

void AISteering::CalculatePrimarySteeringAngle(float swerveRadius) {
  DriftHandling& handling = *Car()->Handling();
  const Bend bend = AnticipateBend();
  const Vector3 way = handling.VelocityNormal();
  const float carYaw = YawOf(object->Transform()->Forward(), 0), velocityYaw = YawOf(way, carYaw);
  const float aimYaw = YawOf(_lerpedTargetPosition - (Place() + way * (bend.share * steerTuning.bendLookAhead)), carYaw);
  _velocityYaw = velocityYaw < 0 ? velocityYaw + DzMath::R360 : velocityYaw;

  float fork = 0;  // a branch needs stronger steering
  if (_isOnAltPath && _nearestNode && _nearestNode->altNextNode && _nearestNode->prevNode)
    fork = std::abs(TurnAt(*_nearestNode->prevNode, *_nearestNode, *_nearestNode->altNextNode)) / DzMath::R45;
  const float error = Wrap(aimYaw - (velocityYaw + Wander(swerveRadius))) * (1 + fork), facing = Wrap(aimYaw - carYaw);
  const float byNose = steerTuning.noseShare * (1 - VelProbeDanger()) * Wrap(facing - error);
  const float wanted = Clamp((error + byNose) / DzMath::R45 * steerTuning.gain, -1, 1);
  const float target = Clamp(wanted + bend.counterSteer, -1, 1), effort = Clamp01(std::abs(error) / DzMath::R45);
  _outputEased += (target - _outputEased) * Timers::Frac10() * (steerTuning.ease + easeIn * effort * steerTuning.easeWhenOff);
  float steer = Clamp(Clamp(_outputEased, -1, 1) * steerTuning.outputGain, -1, 1);
  const bool isInAir = !handling.IsTouchingGround() && !(_nearestNode && _nearestNode->allowAirSteer);
  if (isInAir && VelProbeDanger() < steerTuning.inAirMaxDanger) steer *= steerTuning.inAir;
  if (easeIn < easeInDuration) easeIn += Timers::GameDT();
  mCurrentSteerBase = easeInDuration > 0 ? steer * Clamp01(easeIn / easeInDuration) : steer;
}

// Steers away from cars in front, and into the path of cars behind.
void AISteering::CalculateVehicleAvoidance() {
  const DriftCar& self = *Car();
  const engine::Transform& place = *object->Transform();
  const CarManager::Cars& cars = GameEngine::Instance()->CarManager()->GetAllCarsNonAlloc();
  if (cars.empty()) engine::LogError("AISteering. GetAllCars is null or empty");
  constexpr float sight = steerTuning.carSight * steerTuning.carSight;  // m²
  float sum = 0;
  for (const Ref<DriftCar>& other : cars) {
    if (!other || other.Get() == &self) continue;
    const Vector3 apart = place.Position() - other->object->Transform()->Position();
    const float distance = engine::SqrMagnitude(apart);
    if (distance >= sight) continue;
    const bool isBehind = Dot(place.Forward(), apart) > 0;
    if (isBehind && self.isTakedownTarget && other->IsPlayer) continue;
    const float closeness = 1 - distance / sight;
    const float weight = closeness * closeness * (isBehind ? steerTuning.towardsBehind : steerTuning.awayFromFront);
    sum += (Dot(place.Right(), apart) > 0) != isBehind ? weight : -weight;
  }
  _vehicleAvoidanceEased += (sum - _vehicleAvoidanceEased) * Clamp01(Timers::GameDT() * steerTuning.carEase);
  mCurrentSteerBase += _vehicleAvoidanceEased;
}

// Returns 0 if the side is free, and up to 1 for a wall directly beside the car.
float AISteering::ProbeSide(Vector3 origin, float heading, float endHeight) {
  constexpr float sight = steerTuning.sideSight;
  const Vector3 way = DzMath::radiansToXZVector3(heading, sight);
  int mask = LayerMasks::EngineWall | LayerMasks::EngineGround | LayerMasks::EngineAIAvoid;
  if (!Car()->Handling()->isBigVehicle) mask |= LayerMasks::EngineCivilian;
  const RaycastHit hit = Physics::Raycast(origin, {way.x, endHeight - origin.y, way.z}, sight, mask);
  if (Marks::Show)
    Marks::DrawDebugArrow(origin, hit ? hit.point : Vector3(origin.x + way.x, endHeight, origin.z + way.z), {.4f, .8f},
        engine::Vector3Up, {1, .85f, .2f, 1}, 0);
  return IsObstacle(hit) ? 1 - hit.distance * hit.distance / (sight * sight) : 0;
}

// Both sides use slightly different values, which keeps cars from oscillating between two walls.
void AISteering::CalculateCrashPreventionFromSideProbes() {
  const DriftHandling& handling = *Car()->Handling();
  const engine::Transform& place = *object->Transform();
  const Vector3 origin = place.Position() + place.Up() * steerTuning.eyeHeight;
  const Vector3 ahead = origin + place.Forward() * steerTuning.sideSight;
  const Vector3 way = handling.velocity(), nose = place.Forward();
  const float moves = std::atan2(way.z, way.x), heading = moves + steerTuning.noseTurn * Wrap(std::atan2(nose.z, nose.x) - moves);
  const float height = GameEngine::Instance()->Level()->getGroundHeightAt(ahead, steerTuning.groundLift).value_or(ahead.y);
  const float right = ProbeSide(origin, heading - steerTuning.sideAngle, height);
  const float left = ProbeSide(origin, heading + steerTuning.sideAngle, height);
  _probeLeft = std::max(right - left, 0.f);
  _probeRight = std::max(left - right, 0.f);

  const float care = _nearestNode ? _nearestNode->wallAvoidanceMagnitude : 1, grip = easeIn * .5f * easeIn * .5f;
  const auto pushFrom = [&](const DriverSteeringTuning::Wall& wall, float danger) {
    const float weight =
        (handling.isBigVehicle ? wall.pushOfBigVehicle : wall.push) * (handling.IsTouchingGround() ? 1 : wall.inAir);
    return Clamp(care * danger * danger * danger * weight, -steerTuning.maxPush, steerTuning.maxPush);
  };
  if (_probeLeft > 0) {
    _sideAvoidanceEased += (pushFrom(steerTuning.onRight, _probeLeft) - _sideAvoidanceEased) * Timers::Frac50();
    mCurrentSteerBase -= grip * _sideAvoidanceEased;
  } else if (_probeRight > 0) {
    const float push = pushFrom(steerTuning.onLeft, _probeRight) * Timers::GameDP();
    _sideAvoidanceEased += (push - _sideAvoidanceEased) * Timers::Frac50();
    mCurrentSteerBase += grip * push;
  } else {
    _sideAvoidanceEased -= _sideAvoidanceEased * Timers::Frac10();
    return;
  }
  mCurrentSteerBase = Clamp(mCurrentSteerBase, -maxSteer, maxSteer);
}

}  // namespace KovraEngine
