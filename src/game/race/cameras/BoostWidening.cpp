#include "game/race/cameras/BoostWidening.h"
#include "engine/core/Frame.h"
#include "engine/core/Maths.h"

using engine::Clamp01, engine::Lerp;

// The widening by a full boost, in degrees.
static constexpr float boostFov = 33;
static constexpr float boostFovMini = 12;

// Durations in s, chosen for their look.
static constexpr float minEaseInTime = .174f;  // the shortest boost widens the view
static constexpr float maxEaseInTime = .471f;  // a full boost widens the view
static constexpr float easeOutTime = .741f;    // the view narrows after a boost

// Lets both angles change from their current values, which differ from 0 if a boost begins soon after another.
void BoostWidening::BeginChange() {
  _boostFOVEasedOUT = _boostFOVEased;
  _boostFOVEasedMiniOUT = _boostFOVEasedMini;
}

void BoostWidening::Start(float fullness) {
  BeginChange();
  boostFOVEaseInTime = boostFOVEaseInTimeCurrentTotal = Lerp(minEaseInTime, maxEaseInTime, fullness);
  boostTargetFov = Lerp(_boostFOVEasedOUT, boostFov, fullness);
  boostTargetMiniFov = Lerp(_boostFOVEasedMiniOUT, boostFovMini, fullness);
}

void BoostWidening::End(bool wasMaximum) {
  constexpr float holdShare = .174f;  // share of easeOutTime for which the view stays wide after a maximum boost
  BeginChange();
  boostFOVEaseOutTime = easeOutTime * (wasMaximum ? 1 + holdShare : 1);
}

void BoostWidening::Update(bool isBoosting) {
  float& timeLeft = isBoosting ? boostFOVEaseInTime : boostFOVEaseOutTime;
  if (timeLeft > 0) timeLeft -= engine::Clock::delta;

  const float duration = isBoosting ? boostFOVEaseInTimeCurrentTotal : easeOutTime;
  const float progress = Clamp01(1 - timeLeft / duration);
  _boostFOVEased = Lerp(_boostFOVEasedOUT, isBoosting ? boostTargetFov : 0, progress);
  _boostFOVEasedMini = Lerp(_boostFOVEasedMiniOUT, isBoosting ? boostTargetMiniFov : 0, progress);
}

float BoostWidening::Intensity() const {
  constexpr float fullEffect = 20;  // degrees; less than boostFov, so that half a boost has almost the full effect
  return Clamp01(_boostFOVEased / fullEffect);
}

// ---- not used by the game yet

void BoostWidening::UpdateAtConstantRates(bool isBoosting, float delta, float negligible) {
  constexpr float easeInRate = 2, easeInRateMini = 15, easeOutRate = .5f;  // per second
  if (isBoosting) {
    _boostFOVEased += (boostFov - _boostFOVEased) * Clamp01(easeInRate * delta);
    _boostFOVEasedMini += (boostFovMini - _boostFOVEasedMini) * Clamp01(easeInRateMini * delta);
    return;
  }
  for (float* angle : {&_boostFOVEased, &_boostFOVEasedMini}) {
    *angle *= 1 - Clamp01(easeOutRate * delta);
    if (*angle <= negligible) *angle = 0;
  }
}
