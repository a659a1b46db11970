/*
 * Turns a charge gathered in a meter into a timed push on the car. Triggering empties the meter
 * into a timer, which UpdateBoost counts down while ApplyBoostForce pushes the car and the
 * exhausts and camera show it. Ending early can give back the unspent part. In a replay the
 * boosting state is taken from the recording instead of the timer.
 */
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "data/sheets/gameplay/Settings.h"
#include "data/sheets/gameplay/StatsTracking.h"
#include "race/cameras/CarCamera.h"
#include "race/replays/GhostDriver.h"
#include "race/session/GameEngine.h"
#include "audio/CarAudio.h"
#include "vehicle/assembly/Vehicle.h"
#include "vehicle/physics/CarCollisionResolver.h"
#include "vehicle/physics/DriftCar.h"
#include "vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Ref, engine::Vector3;

namespace KovraEngine {

engine::Static<bool> DriftHandling::ultraSuperHyperBoostForever;

static Ref<CarCamera> RaceCamera() {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  return race ? race->Camera() : nullptr;
}

// ---- the meter

bool DriftHandling::CanTriggerBoost() const { return _boostMeter > .1f && _car->allowBoost; }

// The refill rate runs from _boostRefilRate at a normalisation of 0 to PARAM_maxBoostRefillRate at
// 1, with .5 halfway. Nothing is added here while a boost runs.
void DriftHandling::AddToBoostMeter(float multiplier, float refillNormalisation) {
  if (_isBoosting) return;
  const float rate = _boostRefilRate + (PARAM_maxBoostRefillRate - _boostRefilRate) * refillNormalisation;
  PassiveBoostGain(rate * multiplier * Data_Gameplay::Settings().Globals()->boostRefillRate * BOOST_GLOBAL_MULTIPLIER);
}

void DriftHandling::UpdateStatMeterDrift(float step) {
  // One failed condition sets the time back to 0, even a drift value that moves by .05 or more
  // since the last one, such as .40 to .46.
  const bool steady = _driftP >= .25f && (_isTouchingGround || _wasTouchingGround) && !(collisionResolver && collisionResolver->GrindTime() > .1f) &&
                      std::abs(_lastDriftP - _driftP) < .05f;
  _currentStatMeterDriftTime = steady ? _currentStatMeterDriftTime + step : 0;
}

// ---- the boost

FxNitroStrength DriftHandling::GetDefaultBoostFXStrength() const {
  const int level = _car->UpgradeLevel();
  return level > 6 ? FxNitroStrength::High : level < 3 ? FxNitroStrength::Low : FxNitroStrength::Mid;
}

// Only this overload checks the meter and allowBoost. The one that takes a strength starts a boost
// unconditionally.
void DriftHandling::TriggerBoost() { if (CanTriggerBoost()) TriggerBoost(GetDefaultBoostFXStrength()); }

void DriftHandling::TriggerBoost(FxNitroStrength strength) {
  Ref<CarCamera> camera = RaceCamera();
  if (_carType == eCarType::Street && IsPlayer() && linkHandlingToCamera && camera && !camera->IsLimitCameraShake()) camera->ShakeBroad(.2f, .2f);
  // Both copies must be taken before the meter is emptied below: one scales the launch kick, the
  // other lets EndBoost work out a refund.
  _boostLaunchMagnitude = _triggeredBoostMeter = _boostMeter;
  _triggeredBoostStartTime = Timers::GameTime();
  _triggeredBoostDuration = _boostDuration * _boostMeter;
  // A half-full meter with a _boostDuration of 2 gives 1 s. Triggering again during a boost never
  // shortens what is left, nor does it add the two times up.
  _boostTimer = std::max(_boostTimer, _triggeredBoostDuration);
  _isBoosting = true;
  if (camera) camera->BoostStart();
  _isMaximumBoost = engine::Approximately(_boostTimer, 1);
  _boostFxTriggerStrength = strength;
  _boostMeter = 0;
  CancelBrakes();
  if (Ref<KovraAudio::CarAudio> audio = _car->Audio()) audio->Boost();
}

void DriftHandling::UpdateBoost() {
  if (!_car->allowBoost) return;
  if (_car->IsReplayMode()) {
    _isBoosting = _car->GhostDriver()->ReplaySystem()->IsBoosting();
    if (wasBoosting && !_isBoosting) BoostFXStop();
    if (!wasBoosting && _isBoosting) BoostFXStart(FxNitroStrength::Mid);
  } else if (_isBoosting) {
    _boostTimer -= Timers::GameDT();
    if (IsPlayer()) _car->AddToStatsAndBoost(Data_Gameplay::StatsTracking().BoostTime(), Timers::GameDT(), false);
    // wasBoosting still holds the state of the previous update, so the effects start once per
    // boost. It must be updated only after both branches.
    if (!wasBoosting) BoostFXStart(_boostFxTriggerStrength);
    if (_boostTimer <= 0) EndBoost(true);
  }
  wasBoosting = _isBoosting;
  if (InfiniteBoost || ultraSuperHyperBoostForever) {
    _boostMeter = 1;
    TriggerBoost();
  }
}

void DriftHandling::EndBoost(bool resetMeter) {
  if (!_isBoosting) return;
  _isBoosting = false;
  _boostTimer = 0;
  if (Ref<CarCamera> camera = RaceCamera()) camera->ResetBoostOutTimer(_isMaximumBoost);
  _isMaximumBoost = false;
  BoostFXStop();
  // Leaving here on a duration of 0 also keeps the division below valid.
  if (resetMeter || _triggeredBoostDuration <= 0) { _boostMeter = 0; return; }
  const float spent = Clamp01((Timers::GameTime() - _triggeredBoostStartTime) / _triggeredBoostDuration);
  // Gives back the unspent share: triggered at .8 and ended after a quarter of its duration, the
  // boost leaves .6. A meter that is already higher stays.
  _boostMeter = std::max(_triggeredBoostMeter * (1 - spent), _boostMeter);
}

void DriftHandling::DisengageBoost() {
  if (!_isBoosting) return;
  _isBoosting = false;
  if (Ref<CarCamera> camera = RaceCamera()) camera->ResetBoostOutTimer(_isMaximumBoost);
  _isMaximumBoost = false;
  BoostFXStop();
  // The refund comes from the time left, not from the time of the trigger: 1 s left of a
  // _boostDuration of 2 gives .5.
  if (_boostTimer > 0 && _boostDuration > 0) _boostMeter = _boostTimer / _boostDuration;
}

void DriftHandling::ApplyManualBrakes() {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || race->EngineState() != ENGINESTATE::running) return;
  if (_isBoosting) {
    // EndBoost(true) empties the meter, so its value is put back afterwards. The rest of the
    // running boost is lost.
    const float meter = _boostMeter;
    EndBoost(true);
    _boostMeter = meter;
  } else if (Ref<KovraAudio::CarAudio> audio = _car->Audio(); audio && IsPlayer()) audio->Brake();
  _manualBrakeBuffer = PARAM_maxBrakeForce;
}

void DriftHandling::ApplyBoostForce(Vector3 point, Vector3 direction, float weight, float step) {
  const float v = _rbVelMag, d = _driftP, r = _currentSpeedRatio;
  // Resetting the launch progress here lets the next push begin with the full kick.
  if (!_isBoosting || v >= _gearSpeedRaw + TopSpeed() + _gearSpeedRaw * _boostForce * (.75f + .1f * _topGearLevel)) { _boostLaunchAdditional = 0; return; }
  float share = tuning.rbBoostCurve.Evaluate(Clamp01(v / (2 * _boostForce + 75)));
  if (v < PARAM_maxTopSpeed) share += r * r * .25f * tuning.TopEndBoostIncrease.Evaluate(_boost_statP);
  // Without drift the push is whole; in a full drift only .75 of the handling value remains.
  const float steady = (1 - d) + d * .75f * _handling_statP;
  float push = share;
  if (_carType == eCarType::Street) {                  // a kick at the start
    _boostLaunchAdditional = Clamp01(_boostLaunchAdditional + step);
    // The kick fades over one second: its factor falls from about 1.05 to .55 after half a second,
    // then stays at .05.
    push += .75f * _boostLaunchMagnitude * (1 - _boostLaunchAdditional + .05f) * r;
  }
  carRB->AddForceAtPosition(direction * (carRB->Mass() * weight * _boostForce * push * steady), point);
}

// ---- what is seen of it

void DriftHandling::BoostFXStart(FxNitroStrength strength) {
  if (strength == FxNitroStrength::None) return BoostFXStop();
  // A different strength passes through and replaces the running effect without a stop in between.
  if (_boostFxActive && strength == _boostFxActiveStrength) return;
  _boostFxActive = true;
  _boostFxActiveStrength = strength;
  for (Ref<FxExhaust> exhaust : _car->vehicle->object->All<FxExhaust>(engine::Reach::Below)) exhaust->PlayNitro(strength);
  Ref<CarCamera> camera = RaceCamera();
  if (IsPlayer() && camera && GameEngine::Instance()->EngineState() == ENGINESTATE::running) camera->BoostStartShake(1, true, 1);
}

void DriftHandling::BoostFXStop() {
  // Clears the flag and tests its old value in one step, so repeated stops do nothing.
  if (!std::exchange(_boostFxActive, false)) return;
  _boostFxActiveStrength = FxNitroStrength::None;
  if (_car->vehicle) for (Ref<FxExhaust> exhaust : _car->vehicle->object->All<FxExhaust>(engine::Reach::Below)) exhaust->StopNitro();
}

void DriftHandling::UpdateCameraRumble() {
  Ref<CarCamera> camera = RaceCamera();
  if (!camera || camera->IsLimitCameraShake()) return;
  _cameraRumbleTimer += Timers::GameFixedDP();
  const bool felt = camera->cameraSubject == _car && _isTouchingGround && _cameraRumbleTimer >= 1;
  const float r = _currentSpeedRatio;
  if (_isBoosting) {
    if (felt) {
      // Taking off 1 instead of resetting keeps the remainder, so the rhythm doesn't drift.
      --_cameraRumbleTimer;
      const float first = RandomNorv::Value(), second = RandomNorv::Value();
      // Multiplying two draws makes weak jolts more frequent than strong ones: .3 and .4 give 1.2,
      // while .9 and .6 are capped at 2.5.
      camera->Rumble(Clamp(first * second * 10, 0, 2.5f) * r);
      camera->ShakeBroad(_boostInitialRumble > 0 ? .13f : .08f, 0);
    }
    _boostInitialRumble -= engine::Clock::step;
  } else {
    // Rearmed while no boost runs, so that each boost begins with the stronger shake until this
    // has counted down to 0.
    _boostInitialRumble = 2;
    if (felt && !GameEngine::Instance()->CurrentScriptedSequence()) --_cameraRumbleTimer, camera->Rumble(.2f * r * r * r);
  }
}

}  // namespace KovraEngine
