#include "core/Timers.h"
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "toolkit/framework/DeviceScreen.h"

using engine::Clamp01, engine::Lerp, engine::SmoothStep;

static constexpr float fieldAtRest = 52, fieldWithSpeed = 38, fixedField = 85.06f;          // degrees
static constexpr float boostFov = 33, boostFovMini = 12;                                    // degrees that a full boost adds
static constexpr float drawsIn = 21;                                                        // of them, once its blow is over
static constexpr float easeInRate = 2, easeInRateMini = 15, easeOutRate = .5f;              // a second
static constexpr float easeInShortest = .174f, easeInLongest = .471f, easeOutTime = .741f;  // s

// Of the fixed field: from a good pace on the road seems to come ever faster. Half of what is beyond 88 degrees is taken back below.
static constexpr float fast = 50, fastest = 90, widestBySpeed = 9, widensIn = 1.2f;  // m/s; degrees; s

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
  if (!Handling().IsBoostShown()) return;  // lit in the air, it waits for the wheels: see WidenForBoost
  const float full = Clamp01(Handling().BoostLeftTimer());
  _boostFOVEasedOUT = _boostFOVEased;
  _boostFOVEasedMiniOUT = _boostFOVEasedMini;
  boostFOVEaseInTimeCurrentTotal = boostFOVEaseInTime = Lerp(easeInShortest, easeInLongest, full);
  boostTargetFov = Lerp(_boostFOVEasedOUT, boostFov, full);
  boostTargetMiniFov = Lerp(_boostFOVEasedMiniOUT, boostFovMini, full);
}
void CarCamera::ResetBoostOutTimer(bool wasMaximum) {
  constexpr float thrownForward = 16;  // m/s, as it ends
  if (boostFOVEaseInTime <= 0) _lurch.speed += thrownForward * BoostShown();
  boostFOVEaseOutTime = easeOutTime * (wasMaximum ? 1.174f : 1);
  _boostFOVEasedOUT = _boostFOVEased;
  _boostFOVEasedMiniOUT = _boostFOVEasedMini;
}

float CarCamera::BoostShown() const { return Clamp01(_boostFOVEased / boostFov); }

// It is at its wildest just after it was lit, and again shortly before it ends.
float CarCamera::BoostWildness() const {
  constexpr float left = .3f, pressed = 1;  // share of a full boost; m that the view is behind
  if (!Handling().IsBoostShown()) return 0;
  return std::max(Clamp01(-_lurch.at / pressed), SmoothStep(0, 1, 1 - Handling().BoostLeftTimer() / left) * BoostShown());
}

// A boost throws the view open, and the car leaps away. Then the view draws in again: whoever is chased rushes nearer, and doesn't
// shrink.
void CarCamera::DrawInAfterBlow(float delta) {
  constexpr float takes = .6f;  // s
  const bool isBlown = Handling().IsBoostShown() && boostFOVEaseInTime < boostFOVEaseInTimeCurrentTotal / 2;
  _drawnIn = std::min(engine::MoveTowards(_drawnIn, float(isBlown), delta / takes), BoostShown());
}

void CarCamera::FollowFieldOfView(float delta) {
  if (FixFOVJitter) {
    const float speed = SmoothStep(0, 1, Clamp01((Handling().VelocityMagnitude() - fast) / (fastest - fast)));
    _widenedBySpeed += (speed * widestBySpeed - _widenedBySpeed) * Clamp01(delta / widensIn);
    constexpr float begins = 12, ends = 2.5f, widestByRush = 12;  // shares in a second; degrees
    _rushLeft -= delta;
    _rush = engine::MoveTowards(_rush, _rushLeft > .4f ? 1 : 0, (_rushLeft > .4f ? begins : ends) * delta);
    const float beyond = _widenedBySpeed + SmoothStep(0, widestByRush, _rush);
    constexpr float tight = 7, tightens = 5, frees = 3;  // degrees; shares in a second
    const bool grinds = Handling().IsGrinding();         // whoever gets off a wall breathes out
    _atWall = engine::MoveTowards(_atWall, float(grinds), (grinds ? tightens : frees) * delta);
    DrawInAfterBlow(delta);
    _finalFOV = fixedField + beyond * (1 - BoostShown()) - SmoothStep(0, tight, _atWall) - SmoothStep(0, drawsIn, _drawnIn);
    return SetFieldOfView(std::nearbyint(ComputeFinalFOV(_finalFOV, Timers::GameDT()) * 10000) / 10000);
  }
  _finalFOV = _fovSubjectSpeed || !FixFOV ? _subjectSpeedRatioEased * fieldWithSpeed + fieldAtRest : fixedField;
  if (_fovBrakeBuffer || !FixFOV) {
    const float brake = Handling().IsTouchingGround() ? Handling().ManualBrakeBuffer() : 0;
    _manualBrakeBufferEased += (brake - _manualBrakeBufferEased) * Clamp01(1.5f * delta);
    _finalFOV += (50 - _finalFOV) * Clamp01(_manualBrakeBufferEased) * .65f;
  }
  if (FixFOV) SetRoundedFieldOfView(ComputeFinalFOV(_finalFOV, Timers::GameDT()));
  else SetFieldOfView(ComputeFinalFOV(_finalFOV, delta));
}

// Small changes in whole degrees, or the picture would tremble.
void CarCamera::SetRoundedFieldOfView(float to) {
  SetFieldOfView(std::abs(FieldOfView() - to) < 1.174f ? std::nearbyint(to) : std::nearbyint(to * 10) / 10);
}

void CarCamera::WidenForBoost(float delta) {
  const bool light = Handling().IsLight(), boosting = Handling().IsBoostShown();
  if (!std::exchange(_wasBoostShown, boosting) && boosting) {
    constexpr float least = 14, most = 30, shakes = .4f;  // m/s; its strength
    const float blow = 1 + .6f * Handling().WellTimed();
    BoostStart();
    if (boostFOVEaseOutTime <= 0) {  // or it would pile up where one breaks it off and lights it again
      _lurch.speed -= blow * Lerp(least, most, Clamp01(Handling().BoostLeftTimer()));  // one is pressed into the seat
      ShakeFine(blow * shakes, .35f);
    }
  }
  if (light) {
    const float rate = boosting ? easeInRate * Handling().BoostLeftTimer() : easeOutRate;
    _lowCameraBoostCounterEased += (float(boosting) - _lowCameraBoostCounterEased) * Clamp01(rate * delta);
  }
  float& timer = boosting ? boostFOVEaseInTime : boostFOVEaseOutTime;
  if (timer > 0) timer -= engine::Clock::delta;
  if (FixFOVJitter) {
    const float share = Clamp01(1 - timer / (boosting ? boostFOVEaseInTimeCurrentTotal : easeOutTime));
    _boostFOVEased = Lerp(_boostFOVEasedOUT, boosting ? boostTargetFov : 0, share);
    _boostFOVEasedMini = Lerp(_boostFOVEasedMiniOUT, boosting ? boostTargetMiniFov : 0, share);
  } else if (boosting) {
    _boostFOVEased += (boostFov - _boostFOVEased) * Clamp01(easeInRate * delta);
    _boostFOVEasedMini += (boostFovMini - _boostFOVEasedMini) * Clamp01(easeInRateMini * delta);
  } else
    for (float* widening : {&_boostFOVEased, &_boostFOVEasedMini})
      *widening = *widening > .01f || !FixFOV ? *widening * (1 - Clamp01(easeOutRate * delta)) : 0;
}

// What a base field of view becomes by boost, brake and screen.
float CarCamera::ComputeFinalFOV(float inFov, float delta) {
  WidenForBoost(delta);
  if (inFov > 88) inFov -= (inFov - 88) * .5f;
  const float brake = Handling().IsTouchingGround() ? Handling().ManualBrakeBufferNormalized() : 0;
  _manualBrakeBufferEased += (brake - _manualBrakeBufferEased) * Clamp01(delta * 3);
  const float field =
      engine::SmoothStep(_boostFOVEased + _boostFOVEasedMini + inFov, _activeViewModifier.BrakeFov, _manualBrakeBufferEased);
  const Kovra::ScreenDimensions screen = Kovra::ScreenDimensions::Current();
  const float rate = Handling().IsBoostShown() ? easeInRate : easeOutRate;
  _easedViewModifierState.Fov +=
      (_activeViewModifier.Fov - _easedViewModifierState.Fov) * Clamp01(rate * (FixFOVJitter ? engine::Clock::delta : delta));
  return field * (1 + (screen.IsLandscape() ? screen.InverseAspectRatio() : 1) * _easedViewModifierState.Fov);
}
