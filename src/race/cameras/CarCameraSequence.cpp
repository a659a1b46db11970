/*
 * Lays a scripted sequence over the chase camera for one frame. Field of view comes first, then
 * position, then rotation, and last a positional offset; each step starts from what the one before
 * left in the rendering camera's transform. The sequence's percentages weigh each blend, so at a
 * share of 0 the blended steps leave the camera where it was.
 */
#include "core/Timers.h"
#include "engine/render/Camera.h"
#include "race/cameras/CarCamera.h"
#include "race/cinematics/ScriptedSequence.h"
#include "vehicle/physics/DriftCar.h"

using engine::Angle, engine::Clamp01, engine::Lerp, engine::Quaternion, engine::Slerp, engine::Transform, engine::Vector3;
using KovraEngine::ScriptedSequence;

// The rig goes on following; the running sequence moves the rendering camera away from it.
void CarCamera::RunScriptedSequenceOnCamera(ScriptedSequence& sequence) {
  _updateScriptedSeqFrame = false;
  if (sequence.usePositionRelativeToCar) sequence.object->Transform()->SetPosition(SubjectPlace().Position());
  SequenceFieldOfView(sequence);
  // Must precede SequenceRotation, which aims from the camera's new position.
  SequencePosition(sequence);
  SequenceRotation(sequence);
  const Vector3 offset = Lerp(sequence.cameraOffsetPositionA, sequence.cameraOffsetPositionB, sequence.SequenceP());
  Transform& camera = *_renderCamera->object->Transform();
  // Added after aiming, so this offset shifts the picture without turning the camera back to its
  // target.
  camera.SetPosition(camera.Position() + offset * sequence.PositionOffsetPercentage());
}

void CarCamera::SequenceFieldOfView(ScriptedSequence& sequence) {
  const auto& lerp = sequence.cameraFOVLerp;
  if (!lerp.Enabled) {
    const float share =
        sequence.FOVTransform ? sequence.FOVTransform->LocalPosition().y : sequence.At(sequence.cameraFOVHijackCurve, 0);
    // Moves by a share of the gap: from 60 towards 40 with a share of .5 gives 50.
    return SetFieldOfView(FieldOfView() + share * (sequence.cameraFOVAdjust - FieldOfView()));
  }
  if (!FixFOVJitter && FixFOV) return SetRoundedFieldOfView(Lerp(lerp.Start, lerp.End, lerp.Curve.Evaluate(sequence.SequenceP())));
  const float field = ComputeFinalFOV(_finalFOV, Timers::GameDT());
  // With the jitter fix on, the value is rounded to four decimals and kept within 10 to 107.
  SetFieldOfView(FixFOVJitter ? engine::Clamp(std::nearbyint(field * 10000) / 10000, 10, 107) : field);
}

static Vector3 LookPoint(const ScriptedSequence& sequence) {
  return sequence.customLookTarget->Position() + sequence.LookOffset * sequence.At(sequence.LookOffsetCurve, 0);
}

void CarCamera::SequencePosition(ScriptedSequence& sequence) {
  const float share = sequence.PositionOffsetPercentage();
  if (share <= 0) return;
  Transform& camera = *_renderCamera->object->Transform();
  if (!sequence.SetCameraBehindPlayerForCustomLookTarget || !sequence.customLookTarget)
    return camera.SetPosition(Lerp(camera.Position(), sequence.PositionCurrent(), share));
  // Both rotations are taken before the camera moves, so the aim here is from its old place.
  const Quaternion before = camera.Rotation(), there = engine::LookRotation(LookPoint(sequence) - camera.Position());
  const Vector3 car = SubjectPlace().Position();
  Vector3 behind = car - there * engine::Vector3Forward * sequence.CameraDistanceBehindPlayer;
  // Height is fixed relative to the car, however steeply the camera looks at the target.
  behind.y = car.y + 1.75f;
  camera.SetPosition(Lerp(camera.Position(), behind, share) + sequence.cameraDeviationPositionA * share);
  camera.SetRotation(engine::RotateTowards(before, there, Angle(before, there) * sequence.RotationOffsetPercentage()));
}

void CarCamera::SequenceRotation(ScriptedSequence& sequence) {
  Transform& camera = *_renderCamera->object->Transform();
  const float share = sequence.RotationOffsetPercentage();
  if (share > 0) {
    const Quaternion before = camera.Rotation();
    Quaternion to = sequence.RotationCurrent();
    // Two weights apply on this path: the curve sets how far the goal lies towards the target,
    // then share sets how far to go to it. With .5 for both, about a quarter of the turn remains
    // in effect.
    if (sequence.customLookTarget && !sequence.lookAtPlayer)
      to = Lerp(before, engine::LookRotation(LookPoint(sequence) - camera.Position()), sequence.At(sequence.customLookAtCurve, 0));
    camera.SetRotation(Lerp(before, to, share));
  }
  if (sequence.restrictAngleDeviation) {
    const float angle = Angle(Rig().Rotation(), camera.Rotation()), half = sequence.maxDegreesDeviation * .5f;
    // Free up to half the limit, then drawn back to the rig: with a limit of 40 degrees, 30 gives
    // .5 and 40 or more gives 1. A limit of 0 or less holds the camera on the rig.
    const float back = half > 0 ? Clamp01((angle - half) / half) : 1;
    camera.SetPosition(Slerp(camera.Position(), Rig().Position(), back));
    camera.SetRotation(Slerp(camera.Rotation(), Rig().Rotation(), back));
  }
  // Replaces the rotation blended or restricted above, whatever the share.
  if (sequence.usePlayerRotation) camera.SetRotation(SubjectPlace().Rotation());
  if (!sequence.lookAtPlayer) return;
  Quaternion to = engine::LookRotation(SubjectPlace().Position() - camera.Position());
  if (sequence.applyRotationDeviationToLookAt) to = to * sequence.RotationCurrent();
  camera.SetRotation(Lerp(camera.Rotation(), to, share));
}
