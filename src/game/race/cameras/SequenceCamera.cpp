// How the running scripted sequence controls the rendering camera in each frame.
#include "game/race/cameras/SequenceCamera.h"
#include <algorithm>
#include <cmath>
#include "core/Timers.h"
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/framework/DeviceScreen.h"

using engine::Angle, engine::Clamp01, engine::Lerp, engine::LookRotation, engine::Quaternion, engine::Slerp, engine::Transform,
    engine::Vector3;

namespace KovraEngine {

Transform& SequenceCamera::Camera() const { return *chaseCamera.Camera()->object->Transform(); }
Transform& SequenceCamera::Car() const { return *chaseCamera.cameraSubject->object->Transform(); }

void SequenceCamera::Reset() {
  wreckView = {};
  avoidanceAngle = avoidanceSpeed = riseOverTarget = belowNamesProgress = 0;
}

void SequenceCamera::RunScriptedSequenceOnCamera(ScriptedSequence& sequence) {
  // Children of the sequence's object can serve as camera poses (see cameraDeviationTransformA), so the object follows the car.
  if (sequence.usePositionRelativeToCar) sequence.object->Transform()->SetPosition(Car().Position());

  ApplyFieldOfView(sequence);
  MoveToSequencePosition(sequence);
  TurnToSequenceRotation(sequence);
  RestrictToChaseView(sequence);  // no sequence does this yet
  if (sequence.lookAtPlayer) LookAtCar(sequence);
  Camera().SetPosition(Camera().Position() + sequence.AdditionalOffset());  // no sequence has an offset yet
  AimBelowDriverNames();
}

void SequenceCamera::ApplyFieldOfView(const ScriptedSequence& sequence) {
  if (sequence.cameraFOVLerp.Enabled) return chaseCamera.LerpFieldOfView(sequence);  // not used by any sequence yet
  const float current = chaseCamera.FieldOfView();
  chaseCamera.SetFieldOfView(current + sequence.FieldOfViewWeight() * (sequence.cameraFOVAdjust - current));
}

void SequenceCamera::MoveToSequencePosition(const ScriptedSequence& sequence) {
  const float weight = sequence.PositionOffsetPercentage();
  if (weight <= 0) return;
  if (sequence.SetCameraBehindPlayerForCustomLookTarget && sequence.customLookTarget)
    return MoveBehindCar(sequence);  // not used by any sequence yet

  const Vector3 from = Camera().Position();
  const Vector3 to = PositionFor(sequence);
  const Vector3 car = Car().Position();
  const bool goesRoundCar = sequence.cameraPlacement == ScriptedSequence::CameraPlacement::AroundCar;
  Camera().SetPosition(goesRoundCar ? car + Slerp(from - car, to - car, weight) : Lerp(from, to, weight));
}

// ---- direction

// Returns the point at which the camera looks: on or near the sequence's look target.
static Vector3 LookPoint(const ScriptedSequence& sequence) {
  constexpr float heightAboveWreck = 1.6f;  // m; wrecks fly up, and the lower half of an upright picture would show only the road
  const bool isWreck = sequence.cameraPlacement == ScriptedSequence::CameraPlacement::BesideTarget;
  const bool looksHigher = isWreck && !Kovra::DeviceScreen::IsLandscape();
  return sequence.customLookTarget->Position() + sequence.LookOffset * sequence.EvaluateCurve(sequence.LookOffsetCurve, 0) +
      engine::Vector3Up * (looksHigher ? heightAboveWreck : 0);
}

// Turns the camera to its look target or, without one, to the rotation of the sequence's pose.
void SequenceCamera::TurnToSequenceRotation(const ScriptedSequence& sequence) {
  constexpr float carHalfWidth = 2.7f;  // m; includes a margin beside the car
  const float weight = sequence.RotationOffsetPercentage();
  if (weight <= 0) return;
  const Quaternion currentRotation = Camera().Rotation();
  Quaternion to = sequence.RotationCurrent();
  if (sequence.customLookTarget && !sequence.lookAtPlayer) {
    const Vector3 from = Camera().Position();
    Vector3 lookPoint = LookPoint(sequence);
    if (sequence.keepsCarInPicture) lookPoint = chaseCamera.LimitAngleToCar(from, lookPoint, carHalfWidth);
    const float targetWeight = sequence.EvaluateCurve(sequence.customLookAtCurve, 0);  // applies in addition to "weight"
    to = Lerp(currentRotation, LookRotation(lookPoint - from), targetWeight);
  }
  Camera().SetRotation(Lerp(currentRotation, to, weight));
}

// Turns the camera from the rotation of the sequence to the player's car.
void SequenceCamera::LookAtCar(const ScriptedSequence& sequence) {
  Quaternion to = LookRotation(Car().Position() - Camera().Position());
  if (sequence.applyRotationDeviationToLookAt) to = to * sequence.RotationCurrent();
  Camera().SetRotation(Lerp(Camera().Rotation(), to, sequence.RotationOffsetPercentage()));
}

// While aimsBelowDriverNames is set, shows the car a little below the centre of the picture: the results leave only a narrow gap
// below the drivers' names.
void SequenceCamera::AimBelowDriverNames() {
  constexpr float duration = .8f;  // s
  constexpr float offset = .08f;   // share of the distance from the centre to the lower edge of the picture
  const float target = chaseCamera.aimsBelowDriverNames ? 1 : 0;
  belowNamesProgress = engine::MoveTowards(belowNamesProgress, target, Timers::UIDT() / duration);

  // Half the height of what the picture shows at a distance of 1 m.
  const float halfHeight = std::tan(chaseCamera.Camera()->fieldOfView / 2 * engine::Deg2Rad);
  const float easedOffset = offset * (halfHeight * engine::SmoothStep(0, 1, belowNamesProgress));
  Camera().SetRotation(Camera().Rotation() * engine::Euler({-std::atan(easedOffset) * engine::Rad2Deg, 0, 0}));
}

// ---- after walls have moved the camera

void SequenceCamera::KeepTargetInSight(const ScriptedSequence& sequence, Vector3 intendedPosition) {
  if (sequence.lookAtPlayer || sequence.customLookTarget) RiseAndKeepAim(sequence, intendedPosition);
  if (sequence.staysOverRoad) KeepWreckInSight(sequence);
}

// Returns by how many m a camera must rise to be this far from its target. offset: from the target to the camera
static float RiseToDistance(Vector3 offset, float distance) {
  const float squaredHeight = distance * distance - offset.x * offset.x - offset.z * offset.z;  // by Pythagoras
  return squaredHeight > 0 ? std::max(std::sqrt(squaredHeight) - offset.y, 0.f) : 0;
}

// If a wall has moved the camera close to the car that it looks at, the camera rises above the car and keeps looking at it.
void SequenceCamera::RiseAndKeepAim(const ScriptedSequence& sequence, Vector3 intendedPosition) {
  constexpr float minDistance = 3.5f;  // m
  const Vector3 target = sequence.lookAtPlayer ? Car().Position() : LookPoint(sequence);
  const bool isMovedByWall = intendedPosition != Camera().Position();
  const float rise = isMovedByWall ? RiseToDistance(Camera().Position() - target, minDistance) : 0;
  riseOverTarget = engine::MoveTowards(riseOverTarget, rise, CarCamera::maxRiseSpeed * Timers::UIDT());
  if (!isMovedByWall && riseOverTarget <= 0) return;

  // The camera rises only as far as the sequence turns it to the target, since the chase view needs no correction.
  const float targetWeight = sequence.lookAtPlayer ? 1 : sequence.EvaluateCurve(sequence.customLookAtCurve, 0);
  const float weight = Clamp01(sequence.RotationOffsetPercentage() * targetWeight);
  Camera().SetPosition(Camera().Position() + engine::Vector3Up * (riseOverTarget * weight));
  // The rotation by which the direction to the target has changed.
  const Quaternion correction =
      LookRotation(target - Camera().Position()) * engine::Inverse(LookRotation(target - intendedPosition));
  Camera().SetRotation(Slerp(Camera().Rotation(), correction * Camera().Rotation(), weight));
}

// ---- not used by any sequence yet

// Moves the camera behind the car, so that the car and the target beyond it are in the picture.
void SequenceCamera::MoveBehindCar(const ScriptedSequence& sequence) {
  constexpr float height = 1.75f;  // m above the car
  const float weight = sequence.PositionOffsetPercentage();
  const Quaternion currentRotation = Camera().Rotation();
  const Quaternion targetRotation = LookRotation(LookPoint(sequence) - Camera().Position());
  Vector3 behind = Car().Position() - targetRotation * engine::Vector3Forward * sequence.CameraDistanceBehindPlayer;
  behind.y = Car().Position().y + height;
  Camera().SetPosition(Lerp(Camera().Position(), behind, weight) + sequence.cameraDeviationPositionA * weight);
  const float maxTurn = Angle(currentRotation, targetRotation) * sequence.RotationOffsetPercentage();  // degrees
  Camera().SetRotation(engine::RotateTowards(currentRotation, targetRotation, maxTurn));
}

// Up to half of maxDegreesDeviation from the chase view, the camera turns freely. Beyond that it approaches the chase view, which
// it reaches at maxDegreesDeviation.
void SequenceCamera::RestrictToChaseView(const ScriptedSequence& sequence) {
  if (sequence.restrictAngleDeviation) {
    const Transform& rig = *chaseCamera.object->Transform();
    const float angle = Angle(rig.Rotation(), Camera().Rotation());
    const float freeAngle = sequence.maxDegreesDeviation * .5f;
    const float restriction = freeAngle > 0 ? Clamp01((angle - freeAngle) / freeAngle) : 1;
    Camera().SetPosition(Lerp(Camera().Position(), rig.Position(), restriction));
    Camera().SetRotation(Slerp(Camera().Rotation(), rig.Rotation(), restriction));
  }
  if (sequence.usePlayerRotation) Camera().SetRotation(Car().Rotation());
}

}  // namespace KovraEngine
