// How the running scripted sequence controls the chase camera.
#include <algorithm>
#include <cmath>
#include "core/Timers.h"
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/framework/DeviceScreen.h"

using engine::Angle, engine::Clamp01, engine::Lerp, engine::Quaternion, engine::Slerp, engine::Transform, engine::Vector3;
using KovraEngine::ScriptedSequence;

// Moves the rendering camera as the sequence specifies. The rig continues to follow the car.
void CarCamera::RunScriptedSequenceOnCamera(ScriptedSequence& sequence) {
  _updateScriptedSeqFrame = false;
  // Children of the sequence's object can serve as camera poses (see cameraDeviationTransformA), so the object follows the car.
  if (sequence.usePositionRelativeToCar) sequence.object->Transform()->SetPosition(SubjectTransform().Position());

  ApplySequenceFieldOfView(sequence);
  MoveToSequencePosition(sequence);
  TurnToSequenceRotation(sequence);
  RestrictToChaseView(sequence);  // no sequence does this yet
  if (sequence.lookAtPlayer) LookAtPlayer(sequence);
  Transform& camera = *_renderCamera->object->Transform();
  camera.SetPosition(camera.Position() + sequence.AdditionalOffset());
  AimBelowDriverNames();
}

// While aimsBelowDriverNames is set, shows the car a little below the centre of the picture: after a crash, a tip or a dialogue
// leaves only a narrow gap below the drivers' names.
void CarCamera::AimBelowDriverNames() {
  constexpr float time = .8f;     // s
  constexpr float offset = .08f;  // share of the distance to the lower edge of the picture
  _belowNamesProgress = engine::MoveTowards(_belowNamesProgress, aimsBelowDriverNames ? 1 : 0, Timers::UIDT() / time);
  // Half the height of what the picture shows at a distance of 1 m.
  const float halfHeight = std::tan(_renderCamera->fieldOfView / 2 * engine::Deg2Rad);
  const float easedOffset = offset * (halfHeight * engine::SmoothStep(0, 1, _belowNamesProgress));
  Transform& camera = *_renderCamera->object->Transform();
  camera.SetRotation(camera.Rotation() * engine::Euler({-std::atan(easedOffset) * engine::Rad2Deg, 0, 0}));
}

void CarCamera::ApplySequenceFieldOfView(ScriptedSequence& sequence) {
  if (sequence.cameraFOVLerp.Enabled) return LerpFieldOfView(sequence);  // not used by any sequence yet
  SetFieldOfView(FieldOfView() + sequence.FieldOfViewWeight() * (sequence.cameraFOVAdjust - FieldOfView()));
}

Vector3 CarCamera::LookPoint(const ScriptedSequence& sequence) {
  constexpr float heightAboveWreck = 1.6f;  // m; wrecks fly up, and the lower half of an upright picture would show only the road
  const bool isWreck = sequence.cameraPlacement == ScriptedSequence::CameraPlacement::BesideTarget;
  const bool looksHigher = isWreck && !Kovra::DeviceScreen::IsLandscape();
  return sequence.customLookTarget->Position() + sequence.LookOffset * sequence.EvaluateCurve(sequence.LookOffsetCurve, 0) +
      engine::Vector3Up * (looksHigher ? heightAboveWreck : 0);
}

// Moves the camera to the position that the sequence specifies with its cameraPlacement.
void CarCamera::MoveToSequencePosition(ScriptedSequence& sequence) {
  const float weight = sequence.PositionOffsetPercentage();
  if (weight <= 0) return;
  if (sequence.SetCameraBehindPlayerForCustomLookTarget && sequence.customLookTarget)
    return MoveBehindCar(sequence);  // not used by any sequence yet

  using enum ScriptedSequence::CameraPlacement;
  Transform& camera = *_renderCamera->object->Transform();
  if (sequence.cameraPlacement == BeforeBoth && sequence.customLookTarget)
    return camera.SetPosition(PositionAheadOfBothCars(sequence));  // a cut, without a transition from the chase view
  if (sequence.cameraPlacement == BesideTarget && sequence.customLookTarget)
    return camera.SetPosition(Lerp(camera.Position(), PositionBesideTarget(sequence), weight));

  const Vector3 pose = sequence.staysOverRoad ? WreckPosition(sequence) : sequence.PositionCurrent();
  if (sequence.cameraPlacement != AroundCar) return camera.SetPosition(Lerp(camera.Position(), pose, weight));
  const Vector3 car = SubjectTransform().Position();
  const Vector3 destination = FindUnobstructedPosition(sequence, SubjectTransform(), pose);
  camera.SetPosition(car + Slerp(camera.Position() - car, destination - car, weight));
}

void CarCamera::TurnToSequenceRotation(ScriptedSequence& sequence) {
  const float weight = sequence.RotationOffsetPercentage();
  if (weight <= 0) return;
  Transform& camera = *_renderCamera->object->Transform();
  const Quaternion currentRotation = camera.Rotation();
  Quaternion to = sequence.RotationCurrent();
  if (sequence.customLookTarget && !sequence.lookAtPlayer) {
    const Vector3 from = camera.Position();
    const Vector3 lookPoint = LookPoint(sequence);
    const Vector3 direction = (sequence.keepsCarInPicture ? LimitAngleToCar(from, lookPoint) : lookPoint) - from;
    const float targetWeight = sequence.EvaluateCurve(sequence.customLookAtCurve, 0);  // applies in addition to "weight"
    to = Lerp(currentRotation, engine::LookRotation(direction), targetWeight);
  }
  camera.SetRotation(Lerp(currentRotation, to, weight));
}

// Turns the camera from the rotation of the sequence to the player's car.
void CarCamera::LookAtPlayer(const ScriptedSequence& sequence) {
  Transform& camera = *_renderCamera->object->Transform();
  Quaternion to = engine::LookRotation(SubjectTransform().Position() - camera.Position());
  if (sequence.applyRotationDeviationToLookAt) to = to * sequence.RotationCurrent();
  camera.SetRotation(Lerp(camera.Rotation(), to, sequence.RotationOffsetPercentage()));
}

// If a wall has moved the camera close to the car that it looks at, the camera rises above the car and keeps looking at it.
void CarCamera::RiseAndKeepAim(const ScriptedSequence& sequence, Vector3 intendedPosition) {
  constexpr float minDistance = 3.5f;  // m
  const bool atPlayer = sequence.lookAtPlayer;
  Transform& camera = *_renderCamera->object->Transform();
  if (!atPlayer && !sequence.customLookTarget) return;
  const Vector3 target = atPlayer ? SubjectTransform().Position() : LookPoint(sequence);
  const Vector3 offset = camera.Position() - target;
  const bool isMovedByWall = intendedPosition != camera.Position();

  // By Pythagoras: the height at which the camera is far enough from the target.
  const float squaredHeight = minDistance * minDistance - offset.x * offset.x - offset.z * offset.z;
  const bool isTooNear = isMovedByWall && squaredHeight > 0;
  const float rise = isTooNear ? std::max(std::sqrt(squaredHeight) - offset.y, 0.f) : 0;
  _riseOverTarget = engine::MoveTowards(_riseOverTarget, rise, maxRiseSpeed * Timers::UIDT());
  if (!isMovedByWall && _riseOverTarget <= 0) return;

  // The camera rises only as far as the sequence turns it to the target, since the chase view needs no correction.
  const float weight =
      Clamp01(sequence.RotationOffsetPercentage() * (atPlayer ? 1 : sequence.EvaluateCurve(sequence.customLookAtCurve, 0)));
  camera.SetPosition(camera.Position() + engine::Vector3Up * (_riseOverTarget * weight));
  const Quaternion correction =
      engine::LookRotation(target - camera.Position()) * engine::Inverse(engine::LookRotation(target - intendedPosition));
  camera.SetRotation(Slerp(camera.Rotation(), correction * camera.Rotation(), weight));
}
