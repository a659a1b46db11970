// The field of view of the chase camera, by boost, braking and the format of the screen.
#include "core/Timers.h"
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "toolkit/framework/DeviceScreen.h"

using engine::Clamp01, engine::Lerp;

static constexpr float baseFov = 85.06f;  // degrees

float CarCamera::FieldOfView() const { return _virtualCamera ? _virtualCamera->lens.fieldOfView : _renderCamera->fieldOfView; }
void CarCamera::SetFieldOfView(float to) {
  if (_virtualCamera) _virtualCamera->lens.fieldOfView = to;
  else if (_renderCamera) _renderCamera->fieldOfView = to;
}
void CarCamera::SetNearClip(float to) {
  if (_renderCamera) _renderCamera->nearPlane = to;
  if (_virtualCamera) _virtualCamera->lens.nearPlane = to;
}

void CarCamera::BoostStart() { _boostWidening.Start(Clamp01(Handling().BoostLeftTimer())); }
void CarCamera::ResetBoostOutTimer(bool wasMaximum) { _boostWidening.End(wasMaximum); }

float CarCamera::ModifierScale() {
  const auto screen = Kovra::ScreenDimensions::Current();
  return screen.IsLandscape() ? screen.InverseAspectRatio() : 1;
}

// ---- each frame

// Rounds to 1/10000 of a degree, so that tiny changes don't make the picture tremble.
static float RoundFieldOfView(float degrees) { return std::nearbyint(degrees * 10000) / 10000; }

void CarCamera::UpdateFieldOfView(float delta) {
  if (!FixFOVJitter) return UpdateFieldOfViewBySpeed(delta);  // not used by the game yet
  _finalFOV = baseFov;
  // Boosts and the view modifier follow engine::Clock, so that their changes end in time even after long frames. Braking follows
  // game time, which is shorter then (see Timers).
  _boostWidening.Update(Handling().IsBoosting());
  EaseFovModifier(engine::Clock::delta);
  EaseBraking(Timers::GameDT());
  SetFieldOfView(RoundFieldOfView(ComputeFinalFOV(_finalFOV)));
}

void CarCamera::EaseFovModifier(float delta) {
  const float rate = Handling().IsBoosting() ? 2 : .5f;  // per second
  Ease(_easedViewModifierState.Fov, _activeViewModifier.Fov, rate * delta);
}

void CarCamera::EaseBraking(float delta) {
  constexpr float rate = 3;  // per second
  const float brake = Handling().IsTouchingGround() ? Handling().ManualBrakeBufferNormalized() : 0;
  Ease(_manualBrakeBufferEased, brake, delta * rate);
}

// Applies boost, braking and the view modifier to inFov.
float CarCamera::ComputeFinalFOV(float inFov) const {
  const float boosted = _boostWidening.Degrees() + inFov;
  const float braked = engine::SmoothStep(boosted, _activeViewModifier.BrakeFov, _manualBrakeBufferEased);
  return braked * (1 + ModifierScale() * _easedViewModifierState.Fov);
}

// ---- not used by the game yet: a field of view that depends on the speed (see FixFOVJitter), or on the progress of a sequence

static float SoftenLimit(float fieldOfView) {
  constexpr float softLimit = 88;  // degrees; only half of what exceeds it takes effect
  return fieldOfView > softLimit ? fieldOfView - (fieldOfView - softLimit) * .5f : fieldOfView;
}

void CarCamera::UpdateFieldOfViewBySpeed(float delta) {
  constexpr float fovAtRest = 52, fovBySpeed = 38, brakingFov = 50;  // degrees
  constexpr float brakeRate = 1.5f;                                  // per second
  constexpr float brakeWeight = .65f;                                // share of the change to brakingFov at full braking
  const bool followsSpeed = _fovSubjectSpeed || !FixFOV;
  const bool followsBrakes = _fovBrakeBuffer || !FixFOV;
  _finalFOV = followsSpeed ? _subjectSpeedRatioEased * fovBySpeed + fovAtRest : baseFov;
  if (followsBrakes) {
    const float brake = Handling().IsTouchingGround() ? Handling().ManualBrakeBuffer() : 0;
    Ease(_manualBrakeBufferEased, brake, brakeRate * delta);
    _finalFOV += (brakingFov - _finalFOV) * Clamp01(_manualBrakeBufferEased) * brakeWeight;
  }

  // After a cut, delta is long enough to end all changes (see PlaceBehindCar). A fixed field of view changes gradually even then.
  EaseAtConstantRates(FixFOV ? Timers::GameDT() : delta);
  const float fieldOfView = ComputeFinalFOV(SoftenLimit(_finalFOV));
  if (FixFOV) SetCoarseFieldOfView(fieldOfView);
  else SetFieldOfView(fieldOfView);
}

void CarCamera::EaseAtConstantRates(float delta) {
  const float negligible = FixFOV ? .01f : 0;  // degrees
  _boostWidening.UpdateAtConstantRates(Handling().IsBoosting(), delta, negligible);
  EaseFovModifier(delta);
  EaseBraking(delta);
}

// Rounds to whole degrees if the change is small, since the picture would tremble otherwise, and to tenths if it is large.
void CarCamera::SetCoarseFieldOfView(float to) {
  constexpr float maxSmallChange = 1.174f;  // degrees; tried out
  const bool isSmallChange = std::abs(FieldOfView() - to) < maxSmallChange;
  SetFieldOfView(isSmallChange ? std::nearbyint(to) : std::nearbyint(to * 10) / 10);
}

// Changes the field of view as the sequence's cameraFOVLerp describes. This requires FixFOV without FixFOVJitter. With other
// settings, the field of view is that of the chase camera.
void CarCamera::LerpFieldOfView(const KovraEngine::ScriptedSequence& sequence) {
  if (FixFOVJitter) {
    constexpr float minFov = 10, maxFov = 107;  // degrees
    UpdateFieldOfView(Timers::GameDT());
    return SetFieldOfView(engine::Clamp(FieldOfView(), minFov, maxFov));
  }
  if (FixFOV) {
    const auto& lerp = sequence.cameraFOVLerp;
    return SetCoarseFieldOfView(Lerp(lerp.Start, lerp.End, lerp.Curve.Evaluate(sequence.SequenceP())));
  }
  EaseAtConstantRates(Timers::GameDT());
  SetFieldOfView(ComputeFinalFOV(SoftenLimit(_finalFOV)));
}
