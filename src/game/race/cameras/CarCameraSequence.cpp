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
#include "game/race/opponents/AISteering.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/TankTurrets.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/framework/DeviceScreen.h"

using engine::Angle, engine::Clamp01, engine::Lerp, engine::Quaternion, engine::Slerp, engine::Transform, engine::Vector3;
using KovraEngine::ScriptedSequence;

// Moves the rendering camera as the sequence specifies. The rig continues to follow the car.
void CarCamera::RunScriptedSequenceOnCamera(ScriptedSequence& sequence) {
  _updateScriptedSeqFrame = false;
  if (sequence.usePositionRelativeToCar) sequence.object->Transform()->SetPosition(SubjectTransform().Position());
  SequenceFieldOfView(sequence);
  SequencePosition(sequence);
  SequenceRotation(sequence);
  const Vector3 offset = Lerp(sequence.cameraOffsetPositionA, sequence.cameraOffsetPositionB, sequence.SequenceP());
  Transform& camera = *_renderCamera->object->Transform();
  camera.SetPosition(camera.Position() + offset * sequence.PositionOffsetPercentage());
  AimBelowDriverNames();
}

void CarCamera::AimBelowDriverNames() {
  // Time in s, and offset as a fraction of the distance to the lower edge of the picture. After a crash, a tip or a dialogue leaves
  // only a narrow gap below the drivers' names.
  constexpr float time = .8f, offset = .08f;
  _belowNamesProgress = engine::MoveTowards(_belowNamesProgress, aimsBelowDriverNames ? 1 : 0, Timers::UIDT() / time);
  const float halfHeight =
      std::tan(_renderCamera->fieldOfView / 2 * engine::Deg2Rad) * engine::SmoothStep(0, 1, _belowNamesProgress);
  Transform& camera = *_renderCamera->object->Transform();
  camera.SetRotation(camera.Rotation() * engine::Euler({-std::atan(offset * halfHeight) * engine::Rad2Deg, 0, 0}));
}

void CarCamera::SequenceFieldOfView(ScriptedSequence& sequence) {
  const auto& lerp = sequence.cameraFOVLerp;
  if (!lerp.Enabled) {
    const float weight =
        sequence.FOVTransform ? sequence.FOVTransform->LocalPosition().y : sequence.EvaluateCurve(sequence.cameraFOVHijackCurve, 0);
    return SetFieldOfView(FieldOfView() + weight * (sequence.cameraFOVAdjust - FieldOfView()));
  }
  if (!FixFOVJitter && FixFOV) return SetRoundedFieldOfView(Lerp(lerp.Start, lerp.End, lerp.Curve.Evaluate(sequence.SequenceP())));
  const float fieldOfView = ComputeFinalFOV(_finalFOV, Timers::GameDT());
  SetFieldOfView(FixFOVJitter ? engine::Clamp(std::nearbyint(fieldOfView * 10000) / 10000, 10, 107) : fieldOfView);
}

static Vector3 LookPoint(const ScriptedSequence& sequence) {
  constexpr float heightAboveWreck = 1.6f;  // m; wrecks fly up, and the lower half of an upright picture would show only the road
  const bool isWreck = sequence.isBesideTarget && !Kovra::DeviceScreen::IsLandscape();
  return sequence.customLookTarget->Position() + sequence.LookOffset * sequence.EvaluateCurve(sequence.LookOffsetCurve, 0) +
      engine::Vector3Up * (isWreck ? heightAboveWreck : 0);
}

static Vector3 LimitSideDistance(Vector3 linePoint, Vector3 position, float maxDistance) {
  const Vector3 lateral = DzMath::Horizontal(position - linePoint);
  const float distance = engine::Magnitude(lateral);
  return distance > maxDistance ? position - lateral * (1 - maxDistance / distance) : position;
}

// Limits the place to the free space above the road: between trees and walls, above the traffic, below signs and bridges.
static Vector3 ClampToRoad(Vector3 linePoint, Vector3 position) {
  constexpr float maxDistance = 5, minHeight = 3.4f, maxHeight = 4.6f;  // m from the driving line
  position.y = engine::Clamp(position.y, linePoint.y + minHeight, linePoint.y + maxHeight);
  return LimitSideDistance(linePoint, position, maxDistance);
}

// Moves the place above the road. If it is then too close to the car, it moves along the road to the side where it was before: from
// above a car at the roadside, the camera would see nothing else.
static Vector3 MoveAboveRoad(const KovraEngine::DriftCar& car, Vector3 position, Vector3 previousOffset) {
  constexpr float minDistance = 10;  // m, horizontally
  const auto node = car.Navigator() ? car.Navigator()->NearestNode() : nullptr;
  if (!node) return position;
  position = ClampToRoad(node->NearestPointOnLine(position), position);
  const Vector3 horizontal(1, 0, 1), offset = (position - car.object->Transform()->Position()) * horizontal,
                                     step = node->segmentNormalForward * minDistance;
  const Vector3 roadDirection =
      engine::Normalized((node->NearestPointOnLine(position + step) - node->NearestPointOnLine(position - step)) * horizontal);
  const float ahead = engine::Dot(offset, roadDirection), missing = minDistance * minDistance - engine::SqrMagnitude(offset);
  if (missing <= 0) return position;
  const float side = engine::Dot(previousOffset == engine::Vector3Zero ? offset : previousOffset, roadDirection);
  position += roadDirection * (std::copysign(std::sqrt(ahead * ahead + missing), side) - ahead);
  return ClampToRoad(node->NearestPointOnLine(position), position);
}

Vector3 CarCamera::WreckCameraPosition(const WreckView& view, Vector3 position) const {
  constexpr float distanceFactor = .5f;  // share of the distance; towers and rocks stand close to the road
  const Vector3 car = SubjectTransform().Position(),
                offset = engine::AngleAxis(view.orbitAngle, engine::Vector3Up) * (position - car);
  return view.isOverRoad ? MoveAboveRoad(*cameraSubject, car + offset, view.offsetFromCar) : car + offset * distanceFactor;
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
  constexpr float maxHiddenTime = .5f,  // s
      minDistance = 6;                  // m
  constexpr int terrain = LayerMasks::EngineGround | LayerMasks::IgnoreRaycasts | LayerMasks::Default;
  const Vector3 car = SubjectTransform().Position() + engine::Vector3Up * .7f;
  const auto isSeenFrom = [&](Vector3 position) {
    return SceneryOutline::IsInSight(position, car, terrain) && !IsCarStandingBetween(position, car);
  };
  _wreckView.hiddenTime = isSeenFrom(_renderCamera->object->Transform()->Position()) ? 0 : _wreckView.hiddenTime + Timers::UIDT();
  if (_wreckView.hiddenTime < maxHiddenTime) return;
  _wreckView.hiddenTime = 0;  // if no position is free, the search is repeated after the same time
  for (const bool isOverRoad : {true, false})
    for (const float angle : {60, -60, 120, -120, 180, 0}) {
      const WreckView view{_wreckView.orbitAngle + angle, isOverRoad};
      const Vector3 position = WreckCameraPosition(view, sequence.PositionCurrent());
      if (engine::Distance(position, car) < minDistance || !isSeenFrom(position)) continue;
      _wreckView = view;
      return;
    }
}

static constexpr float maxRiseSpeed = 7;  // m/s, independent of slow motion

// Returns by how many metres the camera must rise so that the car doesn't pass through it; the height grows as the car gets nearer.
// Above a lorry that stands on its nose the camera would look straight down: such a car isn't avoided, but hidden (NearObjectHider).
static float RiseOver(const KovraEngine::DriftCar& car, Vector3 position) {
  constexpr float clearance = .8f, turretHeight = 1.3f, maxHeight = 3;  // m
  const engine::Bounds bounds = car.vehicle->MeshCollider->WorldBounds();
  if (bounds.Min().y > position.y + clearance) return 0;  // the car flies above the camera
  const Vector3 gap = glm::abs(position - bounds.center) - bounds.extents;
  const float rise = bounds.Max().y + clearance - position.y - std::hypot(std::max(gap.x, 0.f), std::max(gap.z, 0.f));
  if (rise > maxHeight) return 0;
  const bool isTank = rise > -turretHeight && car.vehicle->object->Get<KovraEngine::TankTurretBase>(engine::Scope::Descendants);
  return isTank ? rise + turretHeight : rise;
}

void CarCamera::RiseOverOthers() {
  constexpr float cutDistance = 2;  // m of camera movement per frame; after a cut, the camera starts at its intended height
  const engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->CarManager()) return;
  Transform& camera = *_renderCamera->object->Transform();
  const Vector3 offsetFromCar = camera.Position() - SubjectTransform().Position();
  if (engine::Distance(_lastOffsetFromCar, offsetFromCar) > cutDistance) _riseOverOthers = 0;
  _lastOffsetFromCar = offsetFromCar;
  const engine::Ref<ScriptedSequence> sequence = race->CurrentScriptedSequence();
  float rise = 0;
  for (const auto& car : race->CarManager()->GetAllCarsNonAlloc()) {
    if (!car || car == cameraSubject || !car->object->IsActive() || !car->vehicle || !car->vehicle->MeshCollider) continue;
    rise = std::max(rise, RiseOver(*car, camera.Position()));
  }
  _riseOverOthers = engine::MoveTowards(_riseOverOthers, rise, maxRiseSpeed * Timers::UIDT());
  camera.SetPosition(camera.Position() + engine::Vector3Up * _riseOverOthers);
  if (sequence && !sequence->keepsCarInPicture) return;
  const Vector3 toCar = SubjectTransform().Position() - camera.Position();  // otherwise the car would sink out of the picture
  camera.SetRotation(engine::LookRotation(toCar) * engine::Inverse(engine::LookRotation(-offsetFromCar)) * camera.Rotation());
}

// Returns a position in line with both cars and in front of them.
Vector3 CarCamera::PositionAheadOfBothCars(const ScriptedSequence& sequence) {
  constexpr float sideBySideDistance = 4;                                                // m
  const Vector3 forward = engine::Normalized(DzMath::Horizontal(_easedSubjectForward));  // smoothed, since either car may spin
  const Vector3 toTarget = DzMath::Horizontal(sequence.customLookTarget->Position() - SubjectTransform().Position());
  const float ahead = engine::Dot(toTarget, forward);
  const Vector3 direction =
      engine::Normalized(forward * sideBySideDistance + toTarget * engine::Clamp(ahead / sideBySideDistance, -1, 1));
  const Vector3 offset = Lerp(sequence.cameraDeviationPositionA, sequence.cameraDeviationPositionB, sequence.SequenceP());
  if (sequence.CurrentTime() <= 0) _isTargetBehind = ahead < 0;
  Transform& frontCar = _isTargetBehind ? SubjectTransform() : *sequence.customLookTarget;
  const Vector3 position = frontCar.Position() + direction * offset.z + engine::Vector3Up * offset.y +
      engine::Cross(engine::Vector3Up, direction) * offset.x;
  return FindUnobstructedPosition(sequence, frontCar, position);
}

// Returns the size of the wreck compared with a car. At the usual distance a lorry would show nothing but its bonnet.
static float SizeFactor(const Transform& wreck) {
  constexpr float halfLength = 2.5f, halfHeight = .8f, maxFactor = 2;  // m, of a car
  const auto car = wreck.object->Get<KovraEngine::DriftCar>(engine::Scope::Ancestors);
  if (!car || !car->vehicle || !car->vehicle->MeshCollider || !car->vehicle->MeshCollider->Mesh()) return 1;
  const Vector3 halfExtents = car->vehicle->MeshCollider->Mesh()->bounds.extents;
  return engine::Clamp(std::max(halfExtents.z / halfLength, halfExtents.y / halfHeight), 1, maxFactor);
}

// Returns a position beside the target. If a wreck is thrown high, the camera rises just far enough to see more than its
// underside. The camera stays above the road, since signs and trunks beside it would fill the picture.
Vector3 CarCamera::PositionBesideTarget(const ScriptedSequence& sequence) {
  constexpr float heightFactor = .6f;      // fraction of the target's height
  constexpr float maxSideDistance = 6.5f;  // m from the driving line
  Transform& target = *sequence.customLookTarget;
  const Vector3 offset =
      Lerp(sequence.cameraDeviationPositionA, sequence.cameraDeviationPositionB, sequence.SequenceP()) * SizeFactor(target);
  const Vector3 forward = engine::Normalized(DzMath::Horizontal(_easedSubjectForward));
  Vector3 position = target.Position() + forward * offset.z + engine::Cross(engine::Vector3Up, forward) * offset.x;
  if (const auto node = cameraSubject->Navigator() ? cameraSubject->Navigator()->NearestNode() : nullptr)
    position = LimitSideDistance(node->NearestPointOnLine(position), position, maxSideDistance);
  const auto level = GameEngine::Instance()->Level();
  const std::optional<float> foundHeight = level ? level->getGroundHeightAt(position, offset.y) : std::nullopt;
  const float groundHeight = foundHeight.value_or(target.Position().y);
  position.y = std::max(groundHeight + offset.y, Lerp(groundHeight, target.Position().y, heightFactor));
  return FindUnobstructedPosition(sequence, target, position);
}

// Returns a free position around the car with a good view. At the given position, a wall might push the camera so close that half
// of the car is cut off, or another car might hide it. The short shot of a wreck keeps its side unless a wall is in the way.
Vector3 CarCamera::FindUnobstructedPosition(const ScriptedSequence& sequence, Transform& car, Vector3 position) {
  constexpr float margin = 1,  // m
      step = 5,                // degrees
      smoothTime = .25f;       // s
  const Vector3 offset = position - car.Position();
  const auto orbitPosition = [&](float angle) { return car.Position() + engine::AngleAxis(angle, engine::Vector3Up) * offset; };
  mAntiClipSolver->SetSubjectTransform(&car);
  const bool isCut = sequence.CurrentTime() <= 0, keepsSide = sequence.isBesideTarget && !isCut;
  const bool looksAtTarget = sequence.customLookTarget && sequence.goesRoundCar && !sequence.lookAtPlayer;
  const float maxAngle = looksAtTarget ? 60 : 180;  // degrees; otherwise the camera would look sideways or back
  float bestAngle = _avoidanceAngle, minCost = engine::Infinity;
  for (float deviation = 0; deviation <= maxAngle; deviation += step) {
    if (!keepsSide && deviation >= minCost) break;  // all that follow would cost more
    for (const float angle : {deviation, -deviation}) {
      float cost = std::abs(angle - _avoidanceAngle) + (keepsSide ? 0 : deviation);
      if (cost >= minCost || !mAntiClipSolver->IsFree(orbitPosition(angle), margin)) continue;
      if (!keepsSide) cost += ObstructionCost(orbitPosition(angle), car);
      if (cost >= minCost) continue;
      minCost = cost;
      bestAngle = angle;
    }
  }
  if (isCut) _avoidanceSpeed = 0;
  _avoidanceAngle = isCut ? bestAngle : engine::SmoothDamp(_avoidanceAngle, bestAngle, _avoidanceSpeed, smoothTime, Timers::UIDT());
  return orbitPosition(_avoidanceAngle);
}

// Returns a cost in degrees for cars that stand, or will soon stand, beside the camera or between the camera and the seen car.
float CarCamera::ObstructionCost(Vector3 position, const Transform& target) const {
  struct Sample {
    float fraction,  // of the distance to the target
        radius,      // m
        cost;        // degrees
  };
  constexpr std::array samples{Sample{0, 2.5f, 120}, Sample{.25f, 1.3f, 90}, Sample{.5f, 1.3f, 60}, Sample{.7f, 1.3f, 30}};
  constexpr float clearance = .3f;                            // m
  constexpr std::array lookAheadTimes{0.f, .15f, .3f, .45f};  // s
  const engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->CarManager()) return 0;
  const auto velocityOf = [](engine::SceneObject& car) {
    const engine::Ref<engine::RigidBody> body = car.Get<engine::RigidBody>();
    return body ? body->Velocity() : engine::Vector3Zero;
  };
  float cost = 0;
  for (const engine::Ref<KovraEngine::DriftCar>& car : race->CarManager()->GetAllCarsNonAlloc()) {
    if (!car || car->object == target.object || !car->object->IsActive() || !car->vehicle || !car->vehicle->MeshCollider) continue;
    const engine::Bounds bounds = car->vehicle->MeshCollider->WorldBounds();
    const Vector3 relativeVelocity = velocityOf(*car->object) - velocityOf(*target.object);
    for (const auto& [fraction, radius, sampleCost] : samples) {
      const Vector3 point = Lerp(position, target.Position() + engine::Vector3Up * .7f, fraction);
      if (point.y >= bounds.Max().y + clearance) continue;
      const auto isNearCarAt = [&](float time) {
        const Vector3 offset = glm::abs(point - bounds.center - relativeVelocity * time);
        const Vector3 distanceFromHull = glm::max(offset - bounds.extents, 0.f);
        return engine::Magnitude(DzMath::Horizontal(distanceFromHull)) < radius;
      };
      if (std::ranges::any_of(lookAheadTimes, isNearCarAt)) cost += sampleCost;
    }
  }
  return cost;
}

void CarCamera::SequencePosition(ScriptedSequence& sequence) {
  const float weight = sequence.PositionOffsetPercentage();
  if (weight <= 0) return;
  Transform& camera = *_renderCamera->object->Transform();
  if (!sequence.SetCameraBehindPlayerForCustomLookTarget || !sequence.customLookTarget) {
    Vector3 to = sequence.PositionCurrent();
    if (sequence.staysOverRoad) {
      to = WreckCameraPosition(_wreckView, to);
      _wreckView.offsetFromCar = to - SubjectTransform().Position();
    }
    if (sequence.isBeforeBoth) return camera.SetPosition(PositionAheadOfBothCars(sequence));
    if (sequence.isBesideTarget && sequence.customLookTarget)
      return camera.SetPosition(Lerp(camera.Position(), PositionBesideTarget(sequence), weight));
    if (!sequence.goesRoundCar) return camera.SetPosition(Lerp(camera.Position(), to, weight));
    const Vector3 car = SubjectTransform().Position();
    to = FindUnobstructedPosition(sequence, SubjectTransform(), to);
    return camera.SetPosition(car + Slerp(camera.Position() - car, to - car, weight));
  }
  const Quaternion currentRotation = camera.Rotation(),
                   targetRotation = engine::LookRotation(LookPoint(sequence) - camera.Position());
  const Vector3 car = SubjectTransform().Position();
  Vector3 behind = car - targetRotation * engine::Vector3Forward * sequence.CameraDistanceBehindPlayer;
  behind.y = car.y + 1.75f;
  camera.SetPosition(Lerp(camera.Position(), behind, weight) + sequence.cameraDeviationPositionA * weight);
  camera.SetRotation(engine::RotateTowards(
      currentRotation, targetRotation, Angle(currentRotation, targetRotation) * sequence.RotationOffsetPercentage()));
}

void CarCamera::SequenceRotation(ScriptedSequence& sequence) {
  Transform& camera = *_renderCamera->object->Transform();
  const float weight = sequence.RotationOffsetPercentage();
  if (weight > 0) {
    const Quaternion currentRotation = camera.Rotation();
    Quaternion to = sequence.RotationCurrent();
    if (sequence.customLookTarget && !sequence.lookAtPlayer) {
      const Vector3 from = camera.Position(), lookPoint = LookPoint(sequence);
      const Vector3 direction = (sequence.keepsCarInPicture ? KeepCarInPicture(from, lookPoint) : lookPoint) - from;
      to = Lerp(currentRotation, engine::LookRotation(direction), sequence.EvaluateCurve(sequence.customLookAtCurve, 0));
    }
    camera.SetRotation(Lerp(currentRotation, to, weight));
  }
  if (sequence.restrictAngleDeviation) {
    const float angle = Angle(Rig().Rotation(), camera.Rotation()), freeAngle = sequence.maxDegreesDeviation * .5f;
    const float restriction = freeAngle > 0 ? Clamp01((angle - freeAngle) / freeAngle) : 1;
    camera.SetPosition(Slerp(camera.Position(), Rig().Position(), restriction));
    camera.SetRotation(Slerp(camera.Rotation(), Rig().Rotation(), restriction));
  }
  if (sequence.usePlayerRotation) camera.SetRotation(SubjectTransform().Rotation());
  if (!sequence.lookAtPlayer) return;
  Quaternion to = engine::LookRotation(SubjectTransform().Position() - camera.Position());
  if (sequence.applyRotationDeviationToLookAt) to = to * sequence.RotationCurrent();
  camera.SetRotation(Lerp(camera.Rotation(), to, weight));
}

// If a wall has moved the camera close to the car that it looks at, the camera rises above the car and keeps looking at it.
void CarCamera::KeepAim(const ScriptedSequence& sequence, Vector3 positionBefore) {
  constexpr float minDistance = 3.5f;  // m
  const bool atPlayer = sequence.lookAtPlayer;
  Transform& camera = *_renderCamera->object->Transform();
  if (!atPlayer && !sequence.customLookTarget) return;
  const Vector3 target = atPlayer ? SubjectTransform().Position() : LookPoint(sequence), offset = camera.Position() - target;
  const bool isMoved = positionBefore != camera.Position();
  const float requiredHeight =
      isMoved ? std::sqrt(std::max(minDistance * minDistance - offset.x * offset.x - offset.z * offset.z, 0.f)) : 0;
  _riseOverTarget = engine::MoveTowards(
      _riseOverTarget, requiredHeight > 0 ? std::max(requiredHeight - offset.y, 0.f) : 0, maxRiseSpeed * Timers::UIDT());
  if (!isMoved && _riseOverTarget <= 0) return;
  const float weight =
      Clamp01(sequence.RotationOffsetPercentage() * (atPlayer ? 1 : sequence.EvaluateCurve(sequence.customLookAtCurve, 0)));
  camera.SetPosition(camera.Position() + engine::Vector3Up * (_riseOverTarget * weight));
  const Quaternion correction =
      engine::LookRotation(target - camera.Position()) * engine::Inverse(engine::LookRotation(target - positionBefore));
  camera.SetRotation(Slerp(camera.Rotation(), correction * camera.Rotation(), weight));
}
