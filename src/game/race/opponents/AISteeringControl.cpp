// How AI drivers steer in each frame: towards the driving line, around other cars, and away from walls. These steps add up in
// mCurrentSteerBase, which is negative to the left. DriverTuning.h explains the constants.
#include "core/DzMath.h"
#include "core/ExtensionsGizmos.h"
#include "core/Layers.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/opponents/DriverTuning.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Dot, engine::Normalized, engine::Physics, engine::RaycastHit, engine::Ref,
    engine::Vector3;

namespace KovraEngine {

using Gizmos = Norv::Extensions::ExtensionsGizmos;

static constexpr DriverSteeringTuning steerTuning;

// Returns the angle clockwise from +z in radians. For a zero direction it returns the fallback.
static float YawOfDirection(Vector3 direction, float fallback) {
  return direction.x == 0 && direction.z == 0 ? fallback : std::atan2(direction.x, direction.z);
}

// Returns the equivalent angle between -π and π.
static float WrapAngle(float angle) { return DzMath::getShortestAngleDiff(angle, 0); }

// Returns the angle in radians by which the road turns at a node; positive to the right.
static float TurnAngle(const AISteeringNode& previous, const AISteeringNode& node, const AISteeringNode& next) {
  return WrapAngle(DzMath::getXZVec3DiffRadians(previous.Position(), node.Position()) -
      DzMath::getXZVec3DiffRadians(node.Position(), next.Position()));
}

static bool IsObstacle(const RaycastHit& hit) {
  constexpr float minGroundNormalY = .5f;  // steeper ground counts as a wall
  return hit && !(hit.Object()->layer == Layers::EngineGround && hit.normal.y > minGroundNormalY);
}

// ---- danger ahead

void AISteering::AnalyseForwardDanger() {
  constexpr float forwardRayLength = steerTuning.forwardRayLength;
  constexpr int obstacles = LayerMasks::EngineWall | LayerMasks::EngineGround | LayerMasks::EngineInvisibleWall;
  const Vector3 origin = CarPosition() + object->Transform()->Up() * steerTuning.rayHeight;
  const RaycastHit hit = Physics::Raycast(origin, Car()->Handling()->velocity(), forwardRayLength, obstacles);
  // The square makes drivers react early: with a wall at half of the distance, only a quarter of the road counts as free.
  velCollisionRayProbeP = IsObstacle(hit) ? Clamp01(hit.distance * hit.distance / (forwardRayLength * forwardRayLength)) : 1;
}

// ---- steering

// Returns how sharp the next bend is, and how far the driver swings out before it.
AISteering::Bend AISteering::AnticipateBend() const {
  const Node& node = _nearestNodeInFront;
  if (!node || !node->prevNode || !node->nextNode) return {};
  const float angle = TurnAngle(*node->prevNode, *node, *node->nextNode);
  Bend bend{.sharpness = Clamp01(std::abs(angle) / DzMath::R90)};
  const float squaredDistance = engine::SqrMagnitude(node->Position() - CarPosition());
  constexpr float nearSquared = steerTuning.swingNearSquared, farSquared = steerTuning.swingFarSquared;
  if (squaredDistance <= nearSquared || squaredDistance >= farSquared) return bend;

  const float swing = bend.sharpness * (squaredDistance - nearSquared) / (farSquared - nearSquared) * steerTuning.swing;
  // Before a left bend, the car first swings to the right, and the other way round. A close wall on the right counts like a bend of
  // 90 degrees to the right, so that the car doesn't swing towards it. The swing is smaller if the car already steers that way to
  // avoid a wall on the other side.
  const bool swingsRight = angle + DangerOnRight() * DzMath::R90 < 0;
  if (swingsRight) bend.counterSteer = std::max(0.f, swing - steerTuning.swingReductionByWall * DangerOnLeft());
  else bend.counterSteer = std::min(0.f, steerTuning.swingReductionByWall * DangerOnRight() - swing);
  return bend;
}

// Moves the random deviation from the driving line on by a frame, and returns it in radians. No driver keeps a perfectly straight
// line. The deviation decreases near walls.
float AISteering::UpdateWander() {
  const float clearance = velCollisionRayProbeP;
  _wanderSine += _wanderSineF;
  _wanderStrengthSine += _wanderSineF * steerTuning.secondWaveRateRatio;
  _easedWanderStrength += (clearance * clearance * clearance - _easedWanderStrength) * Timers::Frac5();
  if (Happens(steerTuning.wanderRateChangeProbability))
    _wanderSineF = RandomNorv::Value() * steerTuning.wanderRateRange * Timers::GameDP() + steerTuning.minWanderRate;
  // _currentSwerveRadius is the swerve radius of the nearest node. Each metre of it gives one degree.
  const float amplitude = DzMath::degreesToRadians(clearance * clearance * _currentSwerveRadius * std::sin(_wanderStrengthSine));
  return amplitude * std::sin(_wanderSine) * _easedWanderStrength * steerTuning.wanderStrength;
}

// Returns how far the chosen branch turns off the road, in relation to 45 degrees. A sharp turn-off needs stronger steering.
float AISteering::SharpnessOfFork() const {
  const Node& fork = _nearestNode;
  if (!_isOnAltPath || !fork || !fork->altNextNode || !fork->prevNode) return 0;
  return std::abs(TurnAngle(*fork->prevNode, *fork, *fork->altNextNode)) / DzMath::R45;
}

void AISteering::CalculatePrimarySteeringAngle() {
  DriftHandling& handling = *Car()->Handling();
  const Bend bend = AnticipateBend();
  const Vector3 direction = handling.VelocityNormal();
  const float carYaw = YawOfDirection(object->Transform()->Forward(), /*fallback=*/0);
  const float velocityYaw = YawOfDirection(direction, carYaw);
  const Vector3 lookAheadPosition = CarPosition() + direction * (bend.sharpness * steerTuning.bendLookAhead);
  const float aimYaw = YawOfDirection(_lerpedTargetPosition - lookAheadPosition, carYaw);
  _velocityYaw = velocityYaw < 0 ? velocityYaw + DzMath::R360 : velocityYaw;

  // Turns the car's velocity towards the target. While the car drifts, its heading differs from the velocity: part of this
  // difference is added on a clear road; near walls, only the velocity counts.
  const float wander = UpdateWander();
  const float velocityError = WrapAngle(aimYaw - (velocityYaw + wander)) * (1 + SharpnessOfFork());
  const float headingError = WrapAngle(aimYaw - carYaw);
  const float headingCorrection = steerTuning.headingWeight * (1 - VelProbeDanger()) * WrapAngle(headingError - velocityError);
  const float steerToTarget = Clamp((velocityError + headingCorrection) / DzMath::R45 * steerTuning.gain, -1, 1);
  const float wantedSteer = Clamp(steerToTarget + bend.counterSteer, -1, 1);

  // The steering follows smoothly; faster if the car is far off the right direction, but not just after the AI has taken control.
  const float errorRatio = Clamp01(std::abs(velocityError) / DzMath::R45);
  const float easeRate = steerTuning.easeRate + easeIn * errorRatio * steerTuning.errorEaseRate;
  _outputEased += (wantedSteer - _outputEased) * Timers::Frac10() * easeRate;
  float steer = Clamp(Clamp(_outputEased, -1, 1) * steerTuning.outputGain, -1, 1);

  // In the air, drivers steer less, unless there is an obstacle ahead.
  const bool hasReducedSteering = !handling.IsTouchingGround() && !(_nearestNode && _nearestNode->allowAirSteer);
  if (hasReducedSteering && VelProbeDanger() < steerTuning.airSteeringMaxDanger) steer *= steerTuning.airSteeringFactor;

  if (easeIn < easeInDuration) easeIn += Timers::GameDT();
  mCurrentSteerBase = easeInDuration > 0 ? steer * Clamp01(easeIn / easeInDuration) : steer;
}

// Steers away from cars in front, and into the path of cars behind.
void AISteering::CalculateVehicleAvoidance() {
  const DriftCar& self = *Car();
  const engine::Transform& transform = *object->Transform();
  const CarManager::Cars& cars = GameEngine::Instance()->CarManager()->GetAllCarsNonAlloc();
  if (cars.empty()) engine::LogError("AISteering. GetAllCars is null or empty");
  constexpr float squaredRange = steerTuning.carAvoidanceRange * steerTuning.carAvoidanceRange;  // m²
  float sum = 0;
  for (const Ref<DriftCar>& other : cars) {
    if (!other || other.Get() == &self) continue;
    const Vector3 toOther = other->object->Transform()->Position() - transform.Position();
    const float squaredDistance = engine::SqrMagnitude(toOther);
    if (squaredDistance >= squaredRange) continue;
    const bool isOtherBehind = Dot(transform.Forward(), toOther) < 0;
    if (isOtherBehind && self.isTakedownTarget && other->IsPlayer) continue;  // targets don't block the player
    const float closeness = 1 - squaredDistance / squaredRange;
    const float weight = closeness * closeness * (isOtherBehind ? steerTuning.rearCarBlocking : steerTuning.frontCarAvoidance);
    const bool isOtherOnLeft = Dot(transform.Right(), toOther) < 0;
    const bool steersRight = isOtherBehind ? !isOtherOnLeft : isOtherOnLeft;
    sum += steersRight ? weight : -weight;
  }
  _vehicleAvoidanceEased += (sum - _vehicleAvoidanceEased) * Clamp01(Timers::GameDT() * steerTuning.carAvoidanceEaseRate);
  mCurrentSteerBase += _vehicleAvoidanceEased;
}

// Returns how close an obstacle is on one side of the car: 0 if the side is free, up to 1 for a wall directly beside the car.
float AISteering::ProbeSide(Vector3 origin, float heading, float endHeight) {
  constexpr float range = steerTuning.sideRayLength;
  const Vector3 direction = DzMath::radiansToXZVector3(heading, range);
  int mask = LayerMasks::EngineWall | LayerMasks::EngineGround | LayerMasks::EngineAIAvoid;
  if (!Car()->Handling()->isBigVehicle) mask |= LayerMasks::EngineCivilian;
  const RaycastHit hit = Physics::Raycast(origin, {direction.x, endHeight - origin.y, direction.z}, range, mask);
  if (Gizmos::Show) {
    const Vector3 end = hit ? hit.point : Vector3(origin.x + direction.x, endHeight, origin.z + direction.z);
    Gizmos::DrawDebugArrow(origin, end, {.4f, .8f}, engine::Vector3Up, {1, .85f, .2f, 1}, 0);
  }
  return IsObstacle(hit) ? 1 - hit.distance * hit.distance / (range * range) : 0;
}

void AISteering::ProbeSides() {
  const engine::Transform& transform = *object->Transform();
  const Vector3 origin = transform.Position() + transform.Up() * steerTuning.rayHeight;
  const Vector3 ahead = origin + transform.Forward() * steerTuning.sideRayLength;
  // Unlike yaw angles, headings start at +x and grow to the left.
  const float velocityHeading = DzMath::Heading(Car()->Handling()->velocity());
  const float deviation = WrapAngle(DzMath::Heading(transform.Forward()) - velocityHeading);
  const float heading = velocityHeading + steerTuning.sideRayHeadingWeight * deviation;
  const float groundHeight =
      GameEngine::Instance()->Level()->getGroundHeightAt(ahead, steerTuning.groundProbeHeight).value_or(ahead.y);
  const float rightDanger = ProbeSide(origin, heading - steerTuning.sideRayAngle, groundHeight);
  const float leftDanger = ProbeSide(origin, heading + steerTuning.sideRayAngle, groundHeight);
  _probeLeft = std::max(rightDanger - leftDanger, 0.f);
  _probeRight = std::max(leftDanger - rightDanger, 0.f);
}

// Steers away from the nearer wall beside the car: at once from a wall on the left, but smoothly and more strongly from one on the
// right. This difference keeps cars from oscillating between two walls.
void AISteering::CalculateCrashPreventionFromSideProbes() {
  ProbeSides();
  const DriftHandling& handling = *Car()->Handling();
  const float avoidance = _nearestNode ? _nearestNode->wallAvoidanceMagnitude : 1;
  // The influence grows while the AI takes control. easeIn stops at easeInDuration: if that is only one second, the influence stays
  // at a quarter.
  constexpr float fullInfluenceTime = 2;  // s
  const float control = easeIn / fullInfluenceTime;
  const float influence = control * control;
  const auto pushFrom = [&](const DriverSteeringTuning::Wall& wall, float danger) {
    float weight = handling.isBigVehicle ? wall.bigVehiclePush : wall.push;
    if (!handling.IsTouchingGround()) weight *= wall.airFactor;
    return Clamp(avoidance * danger * danger * danger * weight, -steerTuning.maxWallPush, steerTuning.maxWallPush);
  };

  if (DangerOnRight() > 0) {
    _sideAvoidanceEased += (pushFrom(steerTuning.wallOnRight, DangerOnRight()) - _sideAvoidanceEased) * Timers::Frac50();
    mCurrentSteerBase -= influence * _sideAvoidanceEased;
  } else if (DangerOnLeft() > 0) {
    const float push = pushFrom(steerTuning.wallOnLeft, DangerOnLeft()) * Timers::GameDP();
    _sideAvoidanceEased += (push - _sideAvoidanceEased) * Timers::Frac50();
    mCurrentSteerBase += influence * push;
  } else {
    _sideAvoidanceEased -= _sideAvoidanceEased * Timers::Frac10();
    return;
  }
  mCurrentSteerBase = Clamp(mCurrentSteerBase, -maxSteer, maxSteer);
}

}  // namespace KovraEngine
