// Keeps cars and scenery from hiding what the camera shows.
#include <algorithm>
#include <array>
#include <cmath>
#include "core/DzMath.h"
#include "core/Layers.h"
#include "core/Timers.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cameras/CarCameraAntiClipSolver.h"
#include "game/race/cameras/SceneryOutline.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/TankTurretBase.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Lerp, engine::Transform, engine::Vector3;
using KovraEngine::ScriptedSequence;

static constexpr float carCenterHeight = .7f;  // m above the road

static bool HasVisibleHull(const engine::Ref<KovraEngine::DriftCar>& car) {
  return car && car->object->IsActive() && car->vehicle && car->vehicle->MeshCollider;
}

// True if a standing car hides the wreck. Moving cars don't count, since they are soon out of the way.
static bool IsCarStandingBetween(Vector3 from, Vector3 wreck) {
  constexpr int otherCars = LayerMasks::EngineCivilian | LayerMasks::EngineRivalCar;
  constexpr float maxSpeed = 2;  // m/s
  const engine::RaycastHit hit = engine::Physics::Linecast(from, wreck, otherCars, engine::Triggers::Ignore);
  return hit && hit.collider->Body() && engine::Magnitude(hit.collider->Body()->Velocity()) < maxSpeed;
}

// Chooses another camera position when a rock, a parked van or a tunnel roof hides the wreck for a while.
void CarCamera::KeepWreckInSight(const ScriptedSequence& sequence) {
  constexpr float maxHiddenTime = .5f;                        // s
  constexpr float minDistance = 6;                            // m
  constexpr int landBesideRoad = LayerMasks::IgnoreRaycasts;  // see LandBeyond
  constexpr int terrain = LayerMasks::EngineGround | landBesideRoad | LayerMasks::Default;
  const Vector3 wreck = SubjectTransform().Position() + engine::Vector3Up * carCenterHeight;
  const auto isSeenFrom = [&](Vector3 position) {
    return SceneryOutline::IsInSight(position, wreck, terrain) && !IsCarStandingBetween(position, wreck);
  };

  const bool isInSight = isSeenFrom(_renderCamera->object->Transform()->Position());
  _wreckView.hiddenTime = isInSight ? 0 : _wreckView.hiddenTime + Timers::UIDT();
  if (_wreckView.hiddenTime < maxHiddenTime) return;
  _wreckView.hiddenTime = 0;  // if no position is free, the search is repeated after the same time

  // Tries the smallest turns first. Without a turn (0), the camera only changes between road and roadside.
  for (const bool isOverRoad : {true, false})
    for (const float angle : {60, -60, 120, -120, 180, 0}) {  // degrees
      const WreckView view{_wreckView.orbitAngle + angle, isOverRoad};
      const Vector3 position = WreckCameraPosition(view, sequence.PositionCurrent());
      if (engine::Distance(position, wreck) < minDistance || !isSeenFrom(position)) continue;
      _wreckView = view;
      return;
    }
}

// Returns by how many metres the camera must rise so that the car doesn't pass through it; 0 or less: no need to rise.
static float RiseOver(const KovraEngine::DriftCar& car, Vector3 position) {
  constexpr float clearance = .8f;      // m between the car's roof and the camera
  constexpr float turretHeight = 1.3f;  // m; a tank's turret isn't part of its hull
  // Above a lorry that stands on its nose, the camera would look straight down. Such a car isn't avoided, but hidden; see
  // NearObjectHider.
  constexpr float maxRise = 3;  // m
  const engine::Bounds hull = car.vehicle->MeshCollider->WorldBounds();
  const bool passesAboveCamera = hull.Min().y > position.y + clearance;
  if (passesAboveCamera) return 0;

  // The rise decreases by 1 m for each metre by which the car is away, so that the camera rises gradually.
  const Vector3 gap = glm::abs(position - hull.center) - hull.extents;
  const float distance = std::hypot(std::max(gap.x, 0.f), std::max(gap.z, 0.f));
  const float rise = hull.Max().y + clearance - position.y - distance;
  if (rise > maxRise) return 0;
  if (rise <= -turretHeight) return rise;  // not even a turret would reach the camera
  const bool isTank = bool(car.vehicle->object->Get<KovraEngine::TankTurretBase>(engine::Scope::Descendants));
  return isTank ? rise + turretHeight : rise;
}

// Raises the camera above cars that would pass through it, and keeps it aimed at the player's car.
void CarCamera::RiseOverOthers() {
  constexpr float cutDistance = 2;  // m of camera movement per frame; after a cut, the camera starts at its intended height
  const engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->CarManager()) return;
  Transform& camera = *_renderCamera->object->Transform();
  const Vector3 offsetFromCar = camera.Position() - SubjectTransform().Position();
  const bool isCut = engine::Distance(_lastOffsetFromCar, offsetFromCar) > cutDistance;
  if (isCut) _riseOverOthers = 0;
  _lastOffsetFromCar = offsetFromCar;

  float rise = 0;
  for (const auto& car : race->CarManager()->GetAllCarsNonAlloc()) {
    if (car != cameraSubject && HasVisibleHull(car)) rise = std::max(rise, RiseOver(*car, camera.Position()));
  }
  _riseOverOthers = engine::MoveTowards(_riseOverOthers, rise, maxRiseSpeed * Timers::UIDT());
  camera.SetPosition(camera.Position() + engine::Vector3Up * _riseOverOthers);

  // Turns the raised camera down to the car, which would otherwise leave the picture. Most sequences aim the camera themselves.
  const engine::Ref<ScriptedSequence> sequence = race->CurrentScriptedSequence();
  if (sequence && !sequence->keepsCarInPicture) return;
  const Vector3 toCar = SubjectTransform().Position() - camera.Position();
  // The rotation by which the direction to the car has changed.
  const engine::Quaternion correction = engine::LookRotation(toCar) * engine::Inverse(engine::LookRotation(-offsetFromCar));
  camera.SetRotation(correction * camera.Rotation());
}

// Returns a free position around the car with a good view. At the given position, a wall might push the camera so close that half
// of the car is cut off, or another car might hide it. The short shot of a wreck keeps its side unless a wall is in the way.
Vector3 CarCamera::FindUnobstructedPosition(const ScriptedSequence& sequence, Transform& car, Vector3 position) {
  constexpr float margin = 1;         // m
  constexpr float step = 5;           // degrees
  constexpr float smoothTime = .25f;  // s
  const Vector3 offset = position - car.Position();
  const auto orbitPosition = [&](float angle) { return car.Position() + engine::AngleAxis(angle, engine::Vector3Up) * offset; };

  using enum ScriptedSequence::CameraPlacement;
  const bool isFirstFrame = sequence.CurrentTime() <= 0;
  const bool keepsSide = sequence.cameraPlacement == BesideTarget && !isFirstFrame;
  // A camera that goes round the player's car but looks at another car must not go far, or it would look sideways or backwards.
  const bool looksAtTarget = sequence.customLookTarget && sequence.cameraPlacement == AroundCar && !sequence.lookAtPlayer;
  const float maxAngle = looksAtTarget ? 60 : 180;  // degrees

  // Chooses the angle with the lowest cost: its difference from the last frame's angle. Unless the shot keeps its side, the
  // deviation from the intended position and cars in the way are added.
  float bestAngle = _avoidanceAngle, minCost = engine::Infinity;
  for (float deviation = 0; deviation <= maxAngle; deviation += step) {
    if (!keepsSide && deviation >= minCost) break;  // all further angles would cost more
    for (const float angle : {deviation, -deviation}) {
      const float turn = std::abs(angle - _avoidanceAngle);
      float cost = keepsSide ? turn : turn + deviation;
      if (cost >= minCost) continue;  // the following checks are slow, and only add to the cost
      if (!mAntiClipSolver->IsFree(car, orbitPosition(angle), margin)) continue;
      if (!keepsSide) cost += ObstructionCost(orbitPosition(angle), car);
      if (cost >= minCost) continue;
      minCost = cost;
      bestAngle = angle;
    }
  }

  if (isFirstFrame) {
    _avoidanceAngle = bestAngle;
    _avoidanceSpeed = 0;
  } else {
    _avoidanceAngle = engine::SmoothDamp(_avoidanceAngle, bestAngle, _avoidanceSpeed, smoothTime, Timers::UIDT());
  }
  return orbitPosition(_avoidanceAngle);
}

static Vector3 VelocityOf(engine::SceneObject& car) {
  const engine::Ref<engine::RigidBody> body = car.Get<engine::RigidBody>();
  return body ? body->Velocity() : engine::Vector3Zero;
}

// Returns true if the hull is within `radius` of the point now, or will be soon. velocity: that of the hull relative to the point
static bool IsSoonNear(const engine::Bounds& hull, Vector3 velocity, Vector3 point, float radius) {
  constexpr float clearance = .3f;                            // m above the hull; higher points are out of the car's way
  constexpr std::array lookAheadTimes{0.f, .15f, .3f, .45f};  // s
  if (point.y >= hull.Max().y + clearance) return false;
  return std::ranges::any_of(lookAheadTimes, [&](float time) {
    const Vector3 offset = glm::abs(point - hull.center - velocity * time);
    const Vector3 distanceFromHull = glm::max(offset - hull.extents, 0.f);
    return engine::Magnitude(DzMath::Horizontal(distanceFromHull)) < radius;
  });
}

// Returns a cost in degrees for cars that are, or will soon be, beside the camera or between the camera and the filmed car.
float CarCamera::ObstructionCost(Vector3 position, const Transform& target) const {
  struct Sample {
    float fraction;  // position of the sample: 0 at the camera, 1 at the target
    float radius;    // m
    float cost;      // degrees
  };
  // Chosen so that cars near the camera, which hide more of the picture, cost more.
  constexpr std::array samples{Sample{0, 2.5f, 120}, Sample{.25f, 1.3f, 90}, Sample{.5f, 1.3f, 60}, Sample{.7f, 1.3f, 30}};
  const engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->CarManager()) return 0;

  const Vector3 targetCenter = target.Position() + engine::Vector3Up * carCenterHeight;
  float cost = 0;
  for (const engine::Ref<KovraEngine::DriftCar>& car : race->CarManager()->GetAllCarsNonAlloc()) {
    if (!HasVisibleHull(car) || car->object == target.object) continue;
    const engine::Bounds hull = car->vehicle->MeshCollider->WorldBounds();
    const Vector3 relativeVelocity = VelocityOf(*car->object) - VelocityOf(*target.object);
    for (const Sample& sample : samples) {
      const Vector3 point = Lerp(position, targetCenter, sample.fraction);
      if (IsSoonNear(hull, relativeVelocity, point, sample.radius)) cost += sample.cost;
    }
  }
  return cost;
}
