/*
 * Works out how a computer-driven car steers and when it boosts. CalculatePrimarySteeringAngle
 * overwrites mCurrentSteerBase, while the vehicle avoidance and the side probes add to it, so the
 * primary angle must come first. The steps also feed each other through fields: the forward ray
 * decides how much the car wanders, and the side probes limit the swing before a bend. Both are
 * read as last written, so a change of order means older values.
 */
#include "core/DzMath.h"
#include "core/ExtensionsGizmos.h"
#include "core/Layers.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/physics/PhysicsQueries.h"
#include "race/opponents/AIEscort.h"
#include "race/opponents/AISteering.h"
#include "race/opponents/RaceOpponentLogic.h"
#include "race/opponents/TakedownOpponentLogic.h"
#include "race/session/CarManager.h"
#include "race/session/GameEngine.h"
#include "race/track/LevelController.h"
#include "vehicle/physics/DriftCar.h"
#include "vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Dot, engine::Normalized, engine::Physics, engine::RaycastHit, engine::Ref,
    engine::Vector3;

namespace KovraEngine {

using Marks = Norv::Extensions::ExtensionsGizmos;

static constexpr float probeLength = 100, sideProbeLength = 50;  // m

// Clockwise from +z, in radians; of a direction without length, the other's.
static float YawOf(Vector3 direction, float otherwise) {
  return direction.x == 0 && direction.z == 0 ? otherwise : std::atan2(direction.x, direction.z);
}
// Keeps a difference taken across the half-turn seam small: headings of 175 and -175 degrees are
// 10 apart, not 350.
static float Wrap(float angle) { return DzMath::getShortestAngleDiff(angle, 0); }
// above 0: to the right
static float TurnAt(const AISteeringNode& before, const AISteeringNode& node, const AISteeringNode& after) {
  return Wrap(
      DzMath::getXZVec3DiffRadians(before.Place(), node.Place()) - DzMath::getXZVec3DiffRadians(node.Place(), after.Place()));
}
static bool IsObstacle(const RaycastHit& hit) {
  // Ground counts as road while its normal is less than 60 degrees from upright. A 45 degree slope
  // has a normal.y of .71 and passes; one of 70 degrees has .34 and is treated like a wall.
  return hit && !(hit.Object()->layer == Layers::EngineGround && hit.normal.y > .5f);
}

// ---- danger ahead, and boost

void AISteering::AnalyseForwardDanger() {
  DriftHandling& handling = *Car()->Handling();
  const RaycastHit hit = Physics::Raycast(Place() + object->Transform()->Up() * .75f, handling.velocity(), probeLength,
      LayerMasks::EngineWall | LayerMasks::EngineGround | LayerMasks::EngineInvisibleWall);
  // 1 is a free way and 0 a wall right ahead. The square makes it fall early: a hit at 50 of 100 m
  // already gives .25.
  velCollisionRayProbeP = IsObstacle(hit) ? Clamp01(hit.distance * hit.distance / (probeLength * probeLength)) : 1;
  if (VelProbeDanger() > .5f && HasControl() && handling.IsBoosting()) handling.DisengageBoost();
}

// A car without rival or takedown logic isn't held back by it, while having escort logic is enough
// to forbid boosting.
bool AISteering::MayBoost() {
  const DriftCar& car = *Car();
  return !(car.ROLogic && !car.ROLogic->CanBoost()) && !(car.TDLogic && !car.TDLogic->CanBoost()) && !car.EscortLogic;
}

void AISteering::UseBoost() {
  const DriftCar& car = *Car();
  DriftHandling& handling = *car.Handling();
  // Counts on even while the checks below fail, so a car kept from boosting for a while may do so
  // as soon as they pass.
  _timeSinceBoost += Timers::GameDT();
  if (_timeSinceBoost <= 5 || !_hasControl || car.TrackProgressP() <= .08f || !handling.IsTouchingGround() ||
      handling.DriftP() >= .5f || !MayBoost())
    return;
  // Read once, before the rules below, so a boost triggered by one rule doesn't change the drift,
  // meter and speed that the next ones see.
  const float drift = handling.DriftP(), meter = handling.BoostMeter(), speed = handling.CurrentSpeedRatio();
  const bool isFree = VelProbeDanger() < .75f;
  const auto boost = [&] {
    handling.TriggerBoost();
    _timeSinceBoost = 0;
  };
  if (engine::SqrMagnitude(_lerpedTargetPosition - Place()) * handling.BoostP() > 2025 && _velocityYaw < .29452431f &&
      handling.BoostP() > .5f && !handling.IsBoosting() && drift < .3f && RandomNorv::Value() > .991f)
    boost();
  if (isFree && speed < .7f && drift < .3f && meter > .4f && RandomNorv::Value() > .95f) boost();
  if (isFree && speed < .5f && drift < .1f && meter > .15f && meter < .33f && RandomNorv::Value() > .995f &&
      RandomNorv::Value() > .92f)
    boost();
  // Where a node recommends it, no random draw is needed and the danger ahead isn't asked about.
  if (_nearestNode && _nearestNode->recommendAIBoost && drift < .1f && meter > .8f) boost();
}

// ---- the wheel

// Before a bend it looks past it, and swings out a little.
AISteering::Bend AISteering::AnticipateBend() const {
  const Node& node = _nearestNodeInFront;
  if (!node || !node->prevNode || !node->nextNode) return {};
  const float turn = TurnAt(*node->prevNode, *node, *node->nextNode);
  // A turn of 45 degrees gives a share of .5; a right angle or sharper gives 1.
  Bend bend{.share = Clamp01(std::abs(turn) / DzMath::R90)};
  // In square metres: the swing happens between about 5.9 and 8.9 m from the node.
  const float distance = engine::SqrMagnitude(node->Place() - Place());
  if (distance <= 35 || distance >= 80) return bend;
  float adjusted = 0;  // a wall on the inside takes away from it
  if (turn > 0) adjusted = std::max(turn - _probeRight * DzMath::R90, 0.f);
  if (turn < 0) adjusted = std::min(turn + _probeLeft * DzMath::R90, 0.f);
  // Grows with the distance, up to .15. For a right angle to the right, level side probes and a
  // distance of 57.5, it is 1 * .5 * .15 = .075, and the countersteer is -.075, a touch to the
  // left. The min and max below let a side probe cancel the swing but not turn it round.
  const float swing = bend.share * (distance - 35) / 45 * .15f * (adjusted < 0 ? -1 : 1);
  if (swing > 0) bend.counterSteer = std::min(0.f, .5f * _probeLeft - swing);
  if (swing < 0) bend.counterSteer = std::max(0.f, -swing - .5f * _probeRight);
  return bend;
}

// Nobody drives quite straight; the less, the nearer a wall. In radians.
float AISteering::Wander(float swerveRadius) {
  // Two sines at different rates, one for the angle and one for its size, keep the weave from
  // repeating evenly. With free at .5, the amplitude falls to a quarter and the eased strength
  // heads for an eighth, so a wall ahead soon makes the car drive almost straight.
  const float free = velCollisionRayProbeP;
  _wanderSine += _wanderSineF;
  _wanderStrengthSine += _wanderSineF * 1.33f;
  _easedWanderStrength += (free * free * free - _easedWanderStrength) * Timers::Frac5();
  if (RandomNorv::Value() > .995f) _wanderSineF = RandomNorv::Value() * .004f * Timers::GameDP() + .004f;
  const float amplitude = DzMath::degreesToRadians(free * free * swerveRadius * std::sin(_wanderStrengthSine));
  return amplitude * std::sin(_wanderSine) * _easedWanderStrength * .05f;
}

void AISteering::CalculatePrimarySteeringAngle(float swerveRadius) {
  DriftHandling& handling = *Car()->Handling();
  const Bend bend = AnticipateBend();
  const Vector3 way = handling.VelocityNormal();
  const float carYaw = YawOf(object->Transform()->Forward(), 0), velocityYaw = YawOf(way, carYaw);
  // Aims as if the car were already up to 25 m further along its way, by the sharpness of the
  // bend, so the angle to the target opens earlier.
  const float aimYaw = YawOf(_lerpedTargetPosition - (Place() + way * (bend.share * 25)), carYaw);
  _velocityYaw = velocityYaw < 0 ? velocityYaw + DzMath::R360 : velocityYaw;

  float fork = 0;  // a branch asks for more
  if (_isOnAltPath && _nearestNode && _nearestNode->altNextNode && _nearestNode->prevNode)
    fork = std::abs(TurnAt(*_nearestNode->prevNode, *_nearestNode, *_nearestNode->altNextNode)) / DzMath::R45;
  const float error = Wrap(aimYaw - (velocityYaw + Wander(swerveRadius))) * (1 + fork), facing = Wrap(aimYaw - carYaw);
  // Steers by where the car moves, drawn up to halfway towards where its nose points when there is
  // no danger. With an error of 20 degrees, a facing of 30, no danger and no fork, that is 25
  // degrees, and 25 / 45 * 1.1 = .61. Full lock is reached at about 41 degrees.
  const float wanted = Clamp((error + .5f * (1 - VelProbeDanger()) * Wrap(facing - error)) / DzMath::R45 * 1.1f, -1, 1);
  const float target = Clamp(wanted + bend.counterSteer, -1, 1), effort = Clamp01(std::abs(error) / DzMath::R45);
  // Large errors are followed faster: with easeIn at 1 the factor runs from .77 to 1.27.
  _outputEased += (target - _outputEased) * Timers::Frac10() * (.77f + easeIn * effort * .5f);
  float steer = Clamp(Clamp(_outputEased, -1, 1) * 1.25f, -1, 1);
  // In the air only a tenth of the steering is left, unless the node allows more or the danger is
  // .8 or higher.
  if (VelProbeDanger() < .8f && !handling.IsTouchingGround() && !(_nearestNode && _nearestNode->allowAirSteer)) steer *= .1f;
  if (easeIn < easeInDuration) easeIn += Timers::GameDT();
  // The check avoids dividing by a duration of zero, and the clamp catches easeIn stepping past
  // the duration in its last frame.
  mCurrentSteerBase = easeInDuration > 0 ? steer * Clamp01(easeIn / easeInDuration) : steer;
}

// Away from cars in front; across the way of those behind.
void AISteering::CalculateVehicleAvoidance() {
  const DriftCar& self = *Car();
  const engine::Transform& place = *object->Transform();
  const CarManager::Cars& cars = GameEngine::Instance()->CarManager()->GetAllCarsNonAlloc();
  if (cars.empty()) engine::LogError("AISteering. GetAllCars is null or empty");
  float sum = 0;
  for (const Ref<DriftCar>& other : cars) {
    if (!other || other.Get() == &self) continue;
    // Points from the other car to this one, so a positive product with forward means that the
    // other is behind.
    const Vector3 apart = place.Position() - other->object->Transform()->Position();
    const float distance = engine::SqrMagnitude(apart);
    if (distance >= 1600) continue;
    const bool isBehind = Dot(place.Forward(), apart) > 0;
    // A takedown target doesn't block the player who comes up from behind.
    if (isBehind && self.isTakedownTarget && other->IsPlayer) continue;
    // Fades to 0 at 40 m. A car 20 m in front weighs .75 * .75 * .22 = .12, one behind .05.
    const float closeness = 1 - distance / 1600, weight = closeness * closeness * (isBehind ? .09f : .22f);
    // With the other car on the left, apart points right: if it is in front, the car steers right
    // and away; if it is behind, it steers left, into its way.
    sum += (Dot(place.Right(), apart) > 0) != isBehind ? weight : -weight;
  }
  _vehicleAvoidanceEased += (sum - _vehicleAvoidanceEased) * Clamp01(Timers::GameDT() * 2.5f);
  mCurrentSteerBase += _vehicleAvoidanceEased;
}

// 0: free; 1: a wall right here.
float AISteering::ProbeSide(Vector3 origin, float heading, float endHeight) {
  const Vector3 way = DzMath::radiansToXZVector3(heading, sideProbeLength);
  // Big vehicles don't probe for traffic, so they don't steer away from it.
  int mask = LayerMasks::EngineWall | LayerMasks::EngineGround | LayerMasks::EngineAIAvoid;
  if (!Car()->Handling()->isBigVehicle) mask |= LayerMasks::EngineCivilian;
  // The ray slopes towards the given height, so on a hill it follows the road instead of running
  // into it or far above it.
  const RaycastHit hit = Physics::Raycast(origin, {way.x, endHeight - origin.y, way.z}, sideProbeLength, mask);
  if (Marks::Show)
    Marks::DrawDebugArrow(origin, hit ? hit.point : Vector3(origin.x + way.x, endHeight, origin.z + way.z), {.4f, .8f},
        engine::Vector3Up, {1, .85f, .2f, 1}, 0);
  // A hit at 25 of 50 m gives .75, and one at full length 0.
  return IsObstacle(hit) ? 1 - hit.distance * hit.distance / (sideProbeLength * sideProbeLength) : 0;
}

// The two sides differ a little, which keeps cars from swinging between two walls.
void AISteering::CalculateCrashPreventionFromSideProbes() {
  const DriftHandling& handling = *Car()->Handling();
  const engine::Transform& place = *object->Transform();
  const Vector3 origin = place.Position() + place.Up() * .75f, ahead = origin + place.Forward() * sideProbeLength;
  const Vector3 way = handling.velocity(), nose = place.Forward();
  // Measured from +x towards +z, unlike YawOf, so the smaller angle is the right side. The probes
  // go out about 13 degrees to each side of the direction of travel, which is first turned a
  // quarter of the way to the nose.
  const float moves = std::atan2(way.z, way.x), heading = moves + .25f * Wrap(std::atan2(nose.z, nose.x) - moves);
  const float height = GameEngine::Instance()->Level()->getGroundHeightAt(ahead, 5).value_or(ahead.y);
  const float right = ProbeSide(origin, heading - .23f, height), left = ProbeSide(origin, heading + .23f, height);

  const float care = _nearestNode ? _nearestNode->wallAvoidanceMagnitude : 1, grip = easeIn * .5f * easeIn * .5f;
  const bool big = handling.isBigVehicle, lands = handling.IsTouchingGround();
  const auto push = [&](float danger, float weight) { return Clamp(care * danger * danger * danger * weight, -.5f, .5f); };
  // Only the difference counts, so between two equally near walls neither side pushes. _probeLeft
  // is the push to the left, away from a nearer wall on the right.
  _probeLeft = std::max(right - left, 0.f);
  _probeRight = std::max(left - right, 0.f);
  if (_probeLeft > 0) {
    // With .75 on the right and .25 on the left, a care of 1 and a small car on the ground, the
    // push is .5 cubed * 1.2 = .15. Once that is eased in, a grip of .25 makes it .0375 to the
    // left.
    _sideAvoidanceEased += (push(_probeLeft, (big ? .1f : 1.2f) * (lands ? 1 : .25f)) - _sideAvoidanceEased) * Timers::Frac50();
    mCurrentSteerBase -= grip * _sideAvoidanceEased;
  } else if (_probeRight > 0) {
    const float pushed = push(_probeRight, (big ? .08f : .75f) * (lands ? 1 : .05f)) * Timers::GameDP();
    _sideAvoidanceEased += (pushed - _sideAvoidanceEased) * Timers::Frac50();
    mCurrentSteerBase += grip * pushed;
  } else {
    // Lets the old push die down, so that the next wall doesn't start with all of it.
    _sideAvoidanceEased -= _sideAvoidanceEased * Timers::Frac10();
    return;
  }
  mCurrentSteerBase = Clamp(mCurrentSteerBase, -maxSteer, maxSteer);
}

}  // namespace KovraEngine
