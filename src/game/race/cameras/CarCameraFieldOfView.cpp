#include "core/Timers.h"
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "toolkit/framework/DeviceScreen.h"

using engine::Clamp01, engine::Lerp;

// Vertical angles in degrees.
static constexpr float fovAtRest = 52;
static constexpr float fovBySpeed = 38;    // added at the top speed
static constexpr float fixedFov = 85.06f;  // if the speed has no effect
static constexpr float brakingFov = 50;
static constexpr float boostFov = 33;      // added by a full boost
static constexpr float boostFovMini = 12;  // likewise

// Easing of what a boost adds.
static constexpr float easeInRate = 2;         // per second
static constexpr float easeInRateMini = 15;    // per second
static constexpr float easeOutRate = .5f;      // per second
static constexpr float minEaseInTime = .174f;  // s
static constexpr float maxEaseInTime = .471f;  // s
static constexpr float easeOutTime = .741f;    // s

float CarCamera::FieldOfView() const { return _virtualCamera ? _virtualCamera->lens.fieldOfView : _renderCamera->fieldOfView; }
void CarCamera::SetFieldOfView(float to) {
  if (_virtualCamera) _virtualCamera->lens.fieldOfView = to;
  else if (_renderCamera) _renderCamera->fieldOfView = to;
}
void CarCamera::SetNearClip(float to) {
  if (_renderCamera) _renderCamera->nearPlane = to;
  if (_virtualCamera) _virtualCamera->lens.nearPlane = to;
}

void CarCamera::BoostStart() {
  const float full = Clamp01(Handling().BoostLeftTimer());
  _boostFOVEasedOUT = _boostFOVEased;
  _boostFOVEasedMiniOUT = _boostFOVEasedMini;
  boostFOVEaseInTime = Lerp(minEaseInTime, maxEaseInTime, full);
  boostFOVEaseInTimeCurrentTotal = boostFOVEaseInTime;
  boostTargetFov = Lerp(_boostFOVEasedOUT, boostFov, full);
  boostTargetMiniFov = Lerp(_boostFOVEasedMiniOUT, boostFovMini, full);
}

void CarCamera::ResetBoostOutTimer(bool wasMaximum) {
  constexpr float maximumBoostFactor = 1.174f;
  boostFOVEaseOutTime = easeOutTime * (wasMaximum ? maximumBoostFactor : 1);
  _boostFOVEasedOUT = _boostFOVEased;
  _boostFOVEasedMiniOUT = _boostFOVEasedMini;
}

float CarCamera::BoostIntensity() const {
  constexpr float fullEffect = 20;  // degrees; less than a full boost adds, so that half a boost has almost the full effect
  return Clamp01(_boostFOVEased / fullEffect);
}

void CarCamera::UpdateFieldOfView(float delta) {
  if (FixFOVJitter) {
    _finalFOV = fixedFov;
    return SetFieldOfView(RoundFieldOfView(ComputeFinalFOV(_finalFOV, Timers::GameDT())));
  }
  _finalFOV = _fovSubjectSpeed || !FixFOV ? _subjectSpeedRatioEased * fovBySpeed + fovAtRest : fixedFov;
  if (_fovBrakeBuffer || !FixFOV) {
    const float brake = Handling().IsTouchingGround() ? Handling().ManualBrakeBuffer() : 0;
    _manualBrakeBufferEased += (brake - _manualBrakeBufferEased) * Clamp01(1.5f * delta);
    _finalFOV += (brakingFov - _finalFOV) * Clamp01(_manualBrakeBufferEased) * .65f;
  }
  if (FixFOV) SetRoundedFieldOfView(ComputeFinalFOV(_finalFOV, Timers::GameDT()));
  else SetFieldOfView(ComputeFinalFOV(_finalFOV, delta));
}

float CarCamera::RoundFieldOfView(float degrees) { return std::nearbyint(degrees * 10000) / 10000; }

// Rounds small changes to whole degrees, since the picture would tremble otherwise.
void CarCamera::SetRoundedFieldOfView(float to) {
  constexpr float smallChange = 1.174f;  // degrees
  SetFieldOfView(std::abs(FieldOfView() - to) < smallChange ? std::nearbyint(to) : std::nearbyint(to * 10) / 10);
}

void CarCamera::WidenForBoost(float delta) {
  const bool isLight = Handling().IsLight();
  const bool isBoosting = Handling().IsBoosting();
  if (isLight) {
    const float rate = isBoosting ? easeInRate * Handling().BoostLeftTimer() : easeOutRate;
    _lowCameraBoostCounterEased += (float(isBoosting) - _lowCameraBoostCounterEased) * Clamp01(rate * delta);
  }
  float& timer = isBoosting ? boostFOVEaseInTime : boostFOVEaseOutTime;
  if (timer > 0) timer -= engine::Clock::delta;
  if (FixFOVJitter) {
    const float progress = Clamp01(1 - timer / (isBoosting ? boostFOVEaseInTimeCurrentTotal : easeOutTime));
    _boostFOVEased = Lerp(_boostFOVEasedOUT, isBoosting ? boostTargetFov : 0, progress);
    _boostFOVEasedMini = Lerp(_boostFOVEasedMiniOUT, isBoosting ? boostTargetMiniFov : 0, progress);
  } else if (isBoosting) {
    _boostFOVEased += (boostFov - _boostFOVEased) * Clamp01(easeInRate * delta);
    _boostFOVEasedMini += (boostFovMini - _boostFOVEasedMini) * Clamp01(easeInRateMini * delta);
  } else
    for (float* easedFov : {&_boostFOVEased, &_boostFOVEasedMini})
      *easedFov = *easedFov > .01f || !FixFOV ? *easedFov * (1 - Clamp01(easeOutRate * delta)) : 0;
}

// Returns the field of view after boost, braking and screen format are applied to the base value.
float CarCamera::ComputeFinalFOV(float inFov, float delta) {
  WidenForBoost(delta);
  constexpr float softLimit = 88;  // degrees; only half of what exceeds it takes effect
  if (inFov > softLimit) inFov -= (inFov - softLimit) * .5f;
  const float brake = Handling().IsTouchingGround() ? Handling().ManualBrakeBufferNormalized() : 0;
  _manualBrakeBufferEased += (brake - _manualBrakeBufferEased) * Clamp01(delta * 3);
  const float fieldOfView =
      engine::SmoothStep(_boostFOVEased + _boostFOVEasedMini + inFov, _activeViewModifier.BrakeFov, _manualBrakeBufferEased);
  const Kovra::ScreenDimensions screen = Kovra::ScreenDimensions::Current();
  const float rate = Handling().IsBoosting() ? easeInRate : easeOutRate;
  _easedViewModifierState.Fov +=
      (_activeViewModifier.Fov - _easedViewModifierState.Fov) * Clamp01(rate * (FixFOVJitter ? engine::Clock::delta : delta));
  return fieldOfView * (1 + (screen.IsLandscape() ? screen.InverseAspectRatio() : 1) * _easedViewModifierState.Fov);
}
