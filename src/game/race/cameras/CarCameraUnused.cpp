// Effects of settings that no camera template and no scripted sequence uses yet.
#include "core/Timers.h"
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Angle, engine::Clamp01, engine::Lerp, engine::Quaternion, engine::Ref, engine::Transform, engine::Vector3;
using KovraEngine::ScriptedSequence;

// ---- sequences that move the camera after the frame or in the physics steps

static bool IsUpdatedIn(ScriptedSequence::UpdateMode phase, const Ref<ScriptedSequence>& sequence) {
  return sequence && sequence->cameraUpdateMode == phase;
}

void CarCamera::ApplySequenceAfterFrame() {
  const Ref<ScriptedSequence> sequence = RunningSequence();
  if (_updateScriptedSeqFrame && IsUpdatedIn(ScriptedSequence::UpdateMode::AfterFrame, sequence))
    RunScriptedSequenceOnCamera(*sequence);
}

void CarCamera::EachStep() {
  const Ref<ScriptedSequence> sequence = RunningSequence();
  if (_updateScriptedSeqFrame && IsUpdatedIn(ScriptedSequence::UpdateMode::EachStep, sequence))
    RunScriptedSequenceOnCamera(*sequence);
}

// ---- field of view that depends on the speed

static float SoftenLimit(float fieldOfView) {
  constexpr float softLimit = 88;  // degrees; only half of what exceeds it takes effect
  return fieldOfView > softLimit ? fieldOfView - (fieldOfView - softLimit) * .5f : fieldOfView;
}

// The field of view follows the speed and the brakes. With FixFOV, it does so only if _fovSubjectSpeed or _fovBrakeBuffer is set.
void CarCamera::UpdateFieldOfViewBySpeed(float delta) {
  constexpr float fovAtRest = 52, fovBySpeed = 38, brakingFov = 50;  // degrees
  constexpr float brakeRate = 1.5f;                                  // per second
  constexpr float brakeWeight = .65f;                                // share of the change to brakingFov at full braking
  const bool followsSpeed = _fovSubjectSpeed || !FixFOV;
  const bool followsBrakes = _fovBrakeBuffer || !FixFOV;
  _finalFOV = followsSpeed ? _subjectSpeedRatioEased * fovBySpeed + fovAtRest : baseFov;
  if (followsBrakes) {
    const float brake = Handling().IsTouchingGround() ? Handling().ManualBrakeBuffer() : 0;
    _manualBrakeBufferEased += (brake - _manualBrakeBufferEased) * Clamp01(brakeRate * delta);
    _finalFOV += (brakingFov - _finalFOV) * Clamp01(_manualBrakeBufferEased) * brakeWeight;
  }
  // After a cut, delta is long enough to end all movements (see Reset). A fixed field of view is eased even then.
  const float easingDelta = FixFOV ? Timers::GameDT() : delta;
  EaseFieldOfViewModifier(easingDelta);
  const float fieldOfView = ComputeFinalFOV(SoftenLimit(_finalFOV), easingDelta);
  if (FixFOV) SetCoarseFieldOfView(fieldOfView);
  else SetFieldOfView(fieldOfView);
}

// Rounds to whole degrees if the change is small, since the picture would tremble otherwise, and to tenths if it is large.
void CarCamera::SetCoarseFieldOfView(float to) {
  constexpr float maxSmallChange = 1.174f;  // degrees; tried out
  const bool isSmallChange = std::abs(FieldOfView() - to) < maxSmallChange;
  SetFieldOfView(isSmallChange ? std::nearbyint(to) : std::nearbyint(to * 10) / 10);
}

// Adds the widening by a boost, which consists of two angles (see _boostFOVEased), at constant rates instead of a fixed duration.
void CarCamera::WidenGradually(float delta) {
  constexpr float easeInRate = 2, easeInRateMini = 15, easeOutRate = .5f;  // per second
  constexpr float negligible = .01f;                                       // degrees
  if (Handling().IsBoosting()) {
    _boostFOVEased += (boostFov - _boostFOVEased) * Clamp01(easeInRate * delta);
    _boostFOVEasedMini += (boostFovMini - _boostFOVEasedMini) * Clamp01(easeInRateMini * delta);
    return;
  }
  for (float* easedFov : {&_boostFOVEased, &_boostFOVEasedMini}) {
    const bool isOver = FixFOV && *easedFov <= negligible;
    *easedFov = isOver ? 0 : *easedFov * (1 - Clamp01(easeOutRate * delta));
  }
}

// ---- heavy landings

// Pulls the camera towards the car, as CameraSlamSettings::cameraPullOverTime describes. slamProgress: 0 to 1
Vector3 CarCamera::PullTowardsCar(Vector3 position, float slamProgress) const {
  const CameraSlamSettings& settings = *_cameraSlamSettings;
  const Vector3 nearCar = SubjectTransform().Position() + _easedCameraDirection * (_camDistCurrent * settings.cameraPullBias);
  return engine::LerpUnclamped(position, nearCar, settings.cameraPullOverTime.Evaluate(slamProgress) * _slamScale);
}

// ---- settings of sequences

void CarCamera::AdaptDistanceToSequence() {
  if (const Ref<ScriptedSequence> sequence = RunningSequence())
    _camDistCurrent += (sequence->gameplayCameraDistanceOverride - _camDistCurrent) *
        sequence->EvaluateCurve(sequence->cameraDistanceAffectCurve, 0);
}

// Changes the field of view during a sequence, as its cameraFOVLerp describes. This requires FixFOV without FixFOVJitter. With
// other settings, the field of view is that of the chase camera.
void CarCamera::LerpFieldOfView(const ScriptedSequence& sequence) {
  const auto& lerp = sequence.cameraFOVLerp;
  const bool isInterpolated = FixFOV && !FixFOVJitter;
  if (isInterpolated) {
    const float fieldOfView = Lerp(lerp.Start, lerp.End, lerp.Curve.Evaluate(sequence.SequenceP()));
    return SetCoarseFieldOfView(fieldOfView);
  }
  EaseFieldOfViewModifier(FixFOVJitter ? engine::Clock::delta : Timers::GameDT());
  const float fieldOfView = ComputeFinalFOV(SoftenLimit(_finalFOV), Timers::GameDT());
  constexpr float minFov = 10, maxFov = 107;  // degrees
  SetFieldOfView(FixFOVJitter ? engine::Clamp(RoundFieldOfView(fieldOfView), minFov, maxFov) : fieldOfView);
}

// Moves the camera behind the car, so that the car and the target beyond it are in the picture.
void CarCamera::MoveBehindCar(const ScriptedSequence& sequence) {
  constexpr float height = 1.75f;  // m above the car
  const float weight = sequence.PositionOffsetPercentage();
  const Vector3 car = SubjectTransform().Position();
  Transform& camera = *_renderCamera->object->Transform();
  const Quaternion currentRotation = camera.Rotation();
  const Quaternion targetRotation = engine::LookRotation(LookPoint(sequence) - camera.Position());
  Vector3 behind = car - targetRotation * engine::Vector3Forward * sequence.CameraDistanceBehindPlayer;
  behind.y = car.y + height;
  camera.SetPosition(Lerp(camera.Position(), behind, weight) + sequence.cameraDeviationPositionA * weight);
  camera.SetRotation(engine::RotateTowards(
      currentRotation, targetRotation, Angle(currentRotation, targetRotation) * sequence.RotationOffsetPercentage()));
}

// Up to half of maxDegreesDeviation from the chase view, the camera turns freely. Beyond that it approaches the chase view, which
// it reaches at maxDegreesDeviation.
void CarCamera::RestrictToChaseView(const ScriptedSequence& sequence) {
  Transform& camera = *_renderCamera->object->Transform();
  if (sequence.restrictAngleDeviation) {
    const float angle = Angle(Rig().Rotation(), camera.Rotation());
    const float freeAngle = sequence.maxDegreesDeviation * .5f;
    const float restriction = freeAngle > 0 ? Clamp01((angle - freeAngle) / freeAngle) : 1;
    camera.SetPosition(Lerp(camera.Position(), Rig().Position(), restriction));
    camera.SetRotation(engine::Slerp(camera.Rotation(), Rig().Rotation(), restriction));
  }
  if (sequence.usePlayerRotation) camera.SetRotation(SubjectTransform().Rotation());
}
