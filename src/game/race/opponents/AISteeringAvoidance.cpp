// How AI drivers avoid other cars and walls. The results are added to the steering towards the target, which AISteeringControl.cpp
// has calculated before. Positive steering turns right.
#include "core/DzMath.h"
#include "core/ExtensionsGizmos.h"
#include "core/Layers.h"
#include "core/Timers.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Dot, engine::Physics, engine::RaycastHit, engine::Ref, engine::Vector3;

namespace KovraEngine {

using Gizmos = Norv::Extensions::ExtensionsGizmos;

// The rays that detect walls start at this height above the car's position, in m.
static constexpr float rayHeight = .75f;

static bool IsObstacle(const RaycastHit& hit) {
  constexpr float minGroundNormalY = .5f;  // steeper ground counts as a wall
  const bool isRoad = hit && hit.Object()->layer == Layers::EngineGround && hit.normal.y > minGroundNormalY;
  return hit && !isRoad;
}

// ---- danger ahead

void AISteering::AnalyseForwardDanger() {
  constexpr float range = 100;  // m
  constexpr int mask = LayerMasks::EngineWall | LayerMasks::EngineGround | LayerMasks::EngineInvisibleWall;
  const Vector3 origin = CarPosition() + object->Transform()->Up() * rayHeight;
  const RaycastHit hit = Physics::Raycast(origin, Car()->Handling()->velocity(), range, mask);
  // The square makes drivers react early: with a wall at half of the distance, only a quarter of the road counts as free.
  velCollisionRayProbeP = IsObstacle(hit) ? Clamp01(hit.distance * hit.distance / (range * range)) : 1;
}

// ---- other cars

// Returns the steering because of one other car: away from a car in front, and into the path of a car behind.
static float SteeringForCar(const DriftCar& self, const DriftCar& other) {
  constexpr float range = 40;               // m
  constexpr float avoidanceInFront = .22f;  // steering away from a car directly in front
  constexpr float blockingBehind = .09f;    // steering into the path of a car directly behind
  const Vector3 toOther = PositionOf(other) - PositionOf(self);
  const float squaredDistance = engine::SqrMagnitude(toOther);
  if (squaredDistance >= range * range) return 0;

  const bool isOtherBehind = Dot(self.object->Transform()->Forward(), toOther) < 0;
  if (isOtherBehind && self.isTakedownTarget && other.IsPlayer) return 0;  // targets don't block the player
  const float closeness = 1 - squaredDistance / (range * range);
  const float strength = closeness * closeness * (isOtherBehind ? blockingBehind : avoidanceInFront);
  const bool isOtherOnLeft = Dot(self.object->Transform()->Right(), toOther) < 0;
  const bool steersRight = isOtherBehind ? !isOtherOnLeft : isOtherOnLeft;
  return steersRight ? strength : -strength;
}

void AISteering::CalculateVehicleAvoidance() {
  constexpr float easeRate = 2.5f;  // share per second
  const CarManager::Cars& cars = GameEngine::Instance()->CarManager()->GetAllCarsNonAlloc();
  if (cars.empty()) engine::LogError("AISteering. GetAllCars is null or empty");
  float sum = 0;
  for (const Ref<DriftCar>& other : cars)
    if (other && other != Car()) sum += SteeringForCar(*Car(), *other);
  _vehicleAvoidanceEased += (sum - _vehicleAvoidanceEased) * Clamp01(Timers::GameDT() * easeRate);
  mCurrentSteerBase += _vehicleAvoidanceEased;
}

// ---- walls beside the road

// Returns how close an obstacle is on one side of the car: 0 if the side is free, up to 1 for a wall directly beside the car. The
// ray ends at endHeight.
float AISteering::ProbeSide(Vector3 origin, float heading, float endHeight) {
  constexpr float range = 50;  // m
  int mask = LayerMasks::EngineWall | LayerMasks::EngineGround | LayerMasks::EngineAIAvoid;
  if (!Car()->Handling()->isBigVehicle) mask |= LayerMasks::EngineCivilian;
  const Vector3 horizontal = DzMath::radiansToXZVector3(heading, range);
  const Vector3 end(origin.x + horizontal.x, endHeight, origin.z + horizontal.z);
  const RaycastHit hit = Physics::Raycast(origin, {horizontal.x, endHeight - origin.y, horizontal.z}, range, mask);
  if (Gizmos::Show) Gizmos::DrawDebugArrow(origin, hit ? hit.point : end, {.4f, .8f}, engine::Vector3Up, {1, .85f, .2f, 1}, 0);
  return IsObstacle(hit) ? 1 - hit.distance * hit.distance / (range * range) : 0;
}

// Sends two rays forwards, 13 degrees to the left and to the right of the direction in which the car moves. While it drifts, both
// turn slightly to where the car points.
void AISteering::ProbeSides() {
  constexpr float sideAngle = .23f;        // radians (13 degrees)
  constexpr float headingWeight = .25f;    // how far the rays turn to where the car points; 1 is fully
  constexpr float groundDistance = 50;     // m ahead, where the ground's height is measured, since the rays follow the slope
  constexpr float groundSearchHeight = 5;  // m above the car's height
  const engine::Transform& transform = *object->Transform();
  const Vector3 origin = CarPosition() + transform.Up() * rayHeight;
  const Vector3 ahead = origin + transform.Forward() * groundDistance;
  const float groundHeight = GameEngine::Instance()->Level()->getGroundHeightAt(ahead, groundSearchHeight).value_or(ahead.y);

  // Unlike yaw angles, headings start at +x and grow to the left.
  const float velocityHeading = DzMath::Heading(Car()->Handling()->velocity());
  const float drift = DzMath::getShortestAngleDiff(DzMath::Heading(transform.Forward()), velocityHeading);
  const float heading = velocityHeading + headingWeight * drift;
  const float rightDanger = ProbeSide(origin, heading - sideAngle, groundHeight);
  const float leftDanger = ProbeSide(origin, heading + sideAngle, groundHeight);
  _probeLeft = std::max(rightDanger - leftDanger, 0.f);
  _probeRight = std::max(leftDanger - rightDanger, 0.f);
}

namespace {
// Strength with which drivers steer away from a wall on one side.
struct WallPush {
  float usual;
  float bigVehicle;
  float airFactor;  // factor on the strength while the car is in the air
  float Evaluate(const DriftHandling& handling, float avoidance, float danger) const {
    constexpr float maxPush = .5f;
    float weight = handling.isBigVehicle ? bigVehicle : usual;
    if (!handling.IsTouchingGround()) weight *= airFactor;
    return Clamp(avoidance * danger * danger * danger * weight, -maxPush, maxPush);
  }
};
}  // namespace

// Steers away from the nearer wall beside the car: at once from a wall on the left, but smoothly and more strongly from one on the
// right. This difference keeps cars from oscillating between two walls.
void AISteering::CalculateCrashPreventionFromSideProbes() {
  constexpr WallPush fromRight{.usual = 1.2f, .bigVehicle = .1f, .airFactor = .25f};
  constexpr WallPush fromLeft{.usual = .75f, .bigVehicle = .08f, .airFactor = .05f};
  ProbeSides();
  const DriftHandling& handling = *Car()->Handling();
  const float avoidance = _nearestNode ? _nearestNode->wallAvoidanceMagnitude : 1;
  // The influence grows while the AI takes control. easeIn stops at easeInDuration: if that is only one second, the influence stays
  // at a quarter.
  constexpr float fullInfluenceTime = 2;  // s
  const float control = easeIn / fullInfluenceTime;
  const float influence = control * control;

  if (DangerOnRight() > 0) {
    const float push = fromRight.Evaluate(handling, avoidance, DangerOnRight());
    _sideAvoidanceEased += (push - _sideAvoidanceEased) * Timers::Frac50();
    mCurrentSteerBase -= influence * _sideAvoidanceEased;
  } else if (DangerOnLeft() > 0) {
    const float push = fromLeft.Evaluate(handling, avoidance, DangerOnLeft()) * Timers::GameDP();
    _sideAvoidanceEased += (push - _sideAvoidanceEased) * Timers::Frac50();
    mCurrentSteerBase += influence * push;
  } else {
    _sideAvoidanceEased -= _sideAvoidanceEased * Timers::Frac10();
    return;
  }
  mCurrentSteerBase = Clamp(mCurrentSteerBase, -maxSteer, maxSteer);
}

}  // namespace KovraEngine
