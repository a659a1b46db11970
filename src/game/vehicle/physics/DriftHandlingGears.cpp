// The gear speed and the top gear, which reward fast and straight driving with more thrust.
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01;

namespace KovraEngine {

struct GearTraits {
  float maxDrift;      // largest drift at which the gear speed still rises; full handling doubles it
  float buildUpTime;   // s to the full gear speed while driving straight, without the gain by acceleration
  float topGearDrift;  // drift from which the top gear engages within a few steps
};
static GearTraits GearTraitsOf(const HandlingParameters& car) {
  if (car.IsLight()) return {.maxDrift = .35f, .buildUpTime = 7, .topGearDrift = .65f};
  if (car.IsHeavy()) return {.maxDrift = .25f, .buildUpTime = 5.75f, .topGearDrift = .25f};
  return {.maxDrift = .25f, .buildUpTime = 8, .topGearDrift = .35f};
}

// The gear speed, from 0.1 to 1, rises while a car drives fast and straight. HandlingTuning::gearSpeedCurve maps it to thrust.
void DriftHandling::UpdateGearSpeed(float step) {
  constexpr float gainByAcceleration = .25f;  // per s, for a full acceleration stat
  const GearTraits traits = GearTraitsOf(*this);
  const float maxDrift = _handling_statP * traits.maxDrift + traits.maxDrift;
  if (_driftP < maxDrift) {
    const float straightness = 1 - _driftP / maxDrift;
    _gearSpeedRaw += (gainByAcceleration * _accel_statP + straightness / traits.buildUpTime) * step;
  }

  const float maxGearSpeed = _currentSpeedRatio * _currentSpeedRatio;
  _gearSpeedRaw = std::min(_gearSpeedRaw, maxGearSpeed);
  if (GameEngine::Instance()->EngineState() == ENGINESTATE::raceIntro) _gearSpeedRaw = 0;
  _gearSpeedRaw = Clamp(_gearSpeedRaw, .1f, 1);
}

// The top gear lets a car exceed its top speed: see PushInTopGear. It engages while the gear speed is high, and in deep drifts, so
// that the car leaves the bend fast.
void DriftHandling::UpdateTopGear(float step) {
  constexpr float gainByAcceleration = .5f;  // additional share of the gain for a full acceleration stat
  constexpr float neutralGearSpeed = .75f;   // from here on, the level rises; between _topGearThreshold and this value, it falls
  constexpr float fadeTime = 2.5f;           // s
  if (_gearSpeedRaw > _topGearThreshold) {
    const float gain = (_gearSpeedRaw - neutralGearSpeed) / (1 - neutralGearSpeed);  // 1 at the full gear speed
    _topGearLevel += step / _topGearPeakTime * (gainByAcceleration * _accel_statP + 1) * gain;
  } else _topGearLevel -= step / fadeTime;

  const float minDrift = GearTraitsOf(*this).topGearDrift;
  const float gainPerStep = minDrift - 2 * step * _driftP;  // slightly less than minDrift
  if (_driftP > minDrift) _topGearLevel += gainPerStep;

  _topGearLevel = Clamp01(std::min(_topGearLevel, _currentSpeedRatio));
}

}  // namespace KovraEngine
