// Keeps the rendering camera out of walls and cars.
#include "core/Timers.h"
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cameras/CarCameraAntiClipSolver.h"
#include "game/race/cameras/CarHull.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/TankTurretBase.h"

using engine::Transform, engine::Vector3;
using KovraEngine::ScriptedSequence;

// Moves the camera out of walls. During a sequence, it then rises or turns if its target is too near or hidden.
void CarCamera::ApplyAntiClipping(engine::Ref<ScriptedSequence> sequence) {
  if (!_renderCamera || !GameEngine::IsInstantiated() || !mAntiClipSolver->IsEnabled()) return;
  if (sequence && sequence->disableCameraAntiClipping) return mAntiClipSolver->SkipFrame();
  const bool looksElsewhere = sequence && sequence->customLookTarget && !sequence->lookAtPlayer;
  if (!looksElsewhere && !cameraSubject) return;

  mAntiClipSolver->SetSubjectTransform(looksElsewhere ? sequence->customLookTarget : cameraSubject->object->Transform());
  const Vector3 intendedPosition = _renderCamera->object->Transform()->Position();
  mAntiClipSolver->Run();
  if (sequence) _sequenceCamera.KeepTargetInSight(*sequence, intendedPosition);
}

// Returns by how many metres the camera must rise so that the car doesn't pass through it.
static float RiseOver(const KovraEngine::DriftCar& car, const engine::Bounds& hull, Vector3 position) {
  constexpr float clearance = .8f;      // m between the car's roof and the camera
  constexpr float turretHeight = 1.3f;  // m; a tank's turret isn't part of its hull
  // Above a lorry that stands on its nose, the camera would look straight down. Such a car isn't avoided, but hidden; see
  // NearObjectHider.
  constexpr float maxRise = 3;  // m
  const bool passesAboveCamera = hull.Min().y > position.y + clearance;
  if (passesAboveCamera) return 0;

  // The rise decreases by 1 m for each metre by which the car is away, so that the camera rises gradually.
  const Vector3 gap = glm::abs(position - hull.center) - hull.extents;
  const float distance = std::hypot(std::max(gap.x, 0.f), std::max(gap.z, 0.f));
  const float rise = hull.Max().y + clearance - position.y - distance;
  const bool isOutOfReach = rise <= -turretHeight;  // even of a turret
  if (isOutOfReach || rise > maxRise) return 0;
  const bool isTank = bool(car.vehicle->object->Get<KovraEngine::TankTurretBase>(engine::Scope::Descendants));
  return std::max(isTank ? rise + turretHeight : rise, 0.f);
}

// Raises the camera above cars that would pass through it, and keeps it aimed at the followed car.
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
  for (const engine::Ref<KovraEngine::DriftCar>& car : race->CarManager()->GetAllCarsNonAlloc()) {
    if (car == cameraSubject) continue;
    const std::optional<engine::Bounds> hull = VisibleHullOf(car);
    if (hull) rise = std::max(rise, RiseOver(*car, *hull, camera.Position()));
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
