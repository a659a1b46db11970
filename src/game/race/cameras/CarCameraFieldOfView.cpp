// The field of view of the chase camera, by boost, braking and the format of the screen.
#include "core/Timers.h"
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "toolkit/framework/DeviceScreen.h"

using engine::Clamp01, engine::Lerp;

// Durations in s, chosen for their look.
static constexpr float minEaseInTime = .174f;  // the shortest boost widens the view
static constexpr float maxEaseInTime = .471f;  // a full boost widens the view
static constexpr float easeOutTime = .741f;    // the view narrows after a boost

float CarCamera::FieldOfView() const { return _virtualCamera ? _virtualCamera->lens.fieldOfView : _renderCamera->fieldOfView; }
void CarCamera::SetFieldOfView(float to) {
  if (_virtualCamera) _virtualCamera->lens.fieldOfView = to;
  else if (_renderCamera) _renderCamera->fieldOfView = to;
}
void CarCamera::SetNearClip(float to) {
  if (_renderCamera) _renderCamera->nearPlane = to;
  if (_virtualCamera) _virtualCamera->lens.nearPlane = to;
}

// ---- widening by a boost

void CarCamera::BoostStart() {
  _boostFOVEasedOUT = _boostFOVEased;  // the widening begins here
  _boostFOVEasedMiniOUT = _boostFOVEasedMini;

  const float fullness = Clamp01(Handling().BoostLeftTimer());  // share of a full boost; a short boost widens the view less
  boostFOVEaseInTime = Lerp(minEaseInTime, maxEaseInTime, fullness);
  boostFOVEaseInTimeCurrentTotal = boostFOVEaseInTime;
  boostTargetFov = Lerp(_boostFOVEasedOUT, boostFov, fullness);
  boostTargetMiniFov = Lerp(_boostFOVEasedMiniOUT, boostFovMini, fullness);
}

void CarCamera::ResetBoostOutTimer(bool wasMaximum) {
  constexpr float holdShare = .174f;  // share of easeOutTime for which the view stays wide after a maximum boost
  boostFOVEaseOutTime = easeOutTime * (wasMaximum ? 1 + holdShare : 1);
  _boostFOVEasedOUT = _boostFOVEased;
  _boostFOVEasedMiniOUT = _boostFOVEasedMini;
}

float CarCamera::BoostIntensity() const {
  constexpr float fullEffect = 20;  // degrees; less than a full boost adds, so that half a boost has almost the full effect
  return Clamp01(_boostFOVEased / fullEffect);
}

// Widens the view at the start of a boost, and narrows it again after its end.
void CarCamera::WidenForBoost(float delta) {
  const bool isBoosting = Handling().IsBoosting();
  float& timeLeft = isBoosting ? boostFOVEaseInTime : boostFOVEaseOutTime;
  if (timeLeft > 0) timeLeft -= engine::Clock::delta;
  if (!FixFOVJitter) return WidenGradually(delta);  // not used by the game yet

  const float progress = Clamp01(1 - timeLeft / (isBoosting ? boostFOVEaseInTimeCurrentTotal : easeOutTime));
  _boostFOVEased = Lerp(_boostFOVEasedOUT, isBoosting ? boostTargetFov : 0, progress);
  _boostFOVEasedMini = Lerp(_boostFOVEasedMiniOUT, isBoosting ? boostTargetMiniFov : 0, progress);
}

// ---- each frame

// Boosts and the view modifier are timed with engine::Clock, so that their changes end in time even after long frames. Braking
// follows game time, which is shorter then (see Timers).
void CarCamera::UpdateFieldOfView(float delta) {
  if (!FixFOVJitter) return UpdateFieldOfViewBySpeed(delta);  // not used by the game yet
  _finalFOV = baseFov;
  EaseFieldOfViewModifier(engine::Clock::delta);
  SetFieldOfView(RoundFieldOfView(ComputeFinalFOV(_finalFOV, Timers::GameDT())));
}

float CarCamera::RoundFieldOfView(float degrees) { return std::nearbyint(degrees * 10000) / 10000; }

void CarCamera::EaseFieldOfViewModifier(float delta) {
  const float rate = Handling().IsBoosting() ? 2 : .5f;  // per second
  _easedViewModifierState.Fov += (_activeViewModifier.Fov - _easedViewModifierState.Fov) * Clamp01(rate * delta);
}

// Continues the changes by boosts and brakes, and applies them and the view modifier to inFov. Call it once in each frame.
float CarCamera::ComputeFinalFOV(float inFov, float delta) {
  WidenForBoost(delta);
  const float boosted = _boostFOVEased + _boostFOVEasedMini + inFov;

  constexpr float brakeRate = 3;  // per second
  const float brake = Handling().IsTouchingGround() ? Handling().ManualBrakeBufferNormalized() : 0;
  _manualBrakeBufferEased += (brake - _manualBrakeBufferEased) * Clamp01(delta * brakeRate);
  const float braked = engine::SmoothStep(boosted, _activeViewModifier.BrakeFov, _manualBrakeBufferEased);

  return braked * (1 + ModifierScale() * _easedViewModifierState.Fov);
}
