#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "game/audio/CarAudio.h"
#include "game/data/sheets/gameplay/Settings.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/replays/GhostDriver.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/CarCollisionResolver.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "game/vehicle/physics/ForceTuning.h"

using engine::Clamp, engine::Clamp01, engine::Ref, engine::Vector3;

namespace KovraEngine {

static constexpr BoostTuning boostTuning;
engine::Static<bool> DriftHandling::ultraSuperHyperBoostForever;

static Ref<CarCamera> RaceCamera() {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  return race ? race->Camera() : nullptr;
}

// Returns null while the camera shows another car, whose picture must not shake.
static Ref<CarCamera> CameraOn(const Ref<DriftCar>& car) {
  const Ref<CarCamera> camera = RaceCamera();
  return camera && camera->cameraSubject == car ? camera : nullptr;
}

// ---- boost meter

bool DriftHandling::CanTriggerBoost() const { return _boost.Level() > .1f && _car->allowBoost; }

void DriftHandling::AddToBoostMeter(float multiplier, float refillNormalisation) {
  _boost.FillForFeat({
      .multiplier = multiplier,
      .weight = refillNormalisation,
      .globalRate = Data_Gameplay::Settings().Globals()->boostRefillRate,
  });
}

void DriftHandling::UpdateStatMeterDrift(float step) {
  constexpr float minDrift = .25f, maxDriftChange = .05f;
  constexpr float maxGrindTime = .1f;  // s
  const bool isOnGround = _isTouchingGround || _wasTouchingGround;
  const bool touchesWall = collisionResolver && collisionResolver->GrindTime() > maxGrindTime;
  const bool isSteady = _driftP >= minDrift && isOnGround && !touchesWall && std::abs(_lastDriftP - _driftP) < maxDriftChange;
  _currentStatMeterDriftTime = isSteady ? _currentStatMeterDriftTime + step : 0;
}

// ---- boosting

FxNitroStrength DriftHandling::GetDefaultBoostFXStrength() const {
  const int level = _car->UpgradeLevel();
  if (level > 6) return FxNitroStrength::High;
  return level < 3 ? FxNitroStrength::Low : FxNitroStrength::Mid;
}

void DriftHandling::TriggerBoost() {
  if (CanTriggerBoost()) TriggerBoost(GetDefaultBoostFXStrength());
}

void DriftHandling::TriggerBoost(FxNitroStrength strength) {
  constexpr float launchShake = .2f, launchShakeSustain = .2f;  // the latter in s
  Ref<CarCamera> camera = RaceCamera();
  if (_carType == eCarType::Street && IsPlayer() && linkHandlingToCamera && camera && !camera->IsLimitCameraShake())
    camera->ShakeBroad(launchShake, launchShakeSustain);
  _boost.Start(Timers::GameTime());
  if (const Ref<CarCamera> ownCamera = CameraOn(_car)) ownCamera->BoostStart();
  _boostFxTriggerStrength = strength;
  CancelBrakes();
  if (Ref<KovraAudio::CarAudio> audio = _car->Audio()) audio->Boost();
}

void DriftHandling::UpdateBoost() {
  if (!_car->allowBoost) return;
  if (_car->IsReplayMode()) {
    _boost.SetBoosting(_car->GhostDriver()->ReplaySystem()->IsBoosting());
    if (wasBoosting && !IsBoosting()) BoostFXStop();
    if (!wasBoosting && IsBoosting()) BoostFXStart(FxNitroStrength::Mid);
  } else if (IsBoosting()) {
    const bool hasTimeLeft = _boost.Burn(Timers::GameDT());
    if (IsPlayer()) _car->AddToStatsAndBoost(Data_Gameplay::StatsTracking().BoostTime(), Timers::GameDT());
    if (!wasBoosting) BoostFXStart(_boostFxTriggerStrength);
    if (!hasTimeLeft) EndBoost({.resetMeter = true});
  }
  wasBoosting = IsBoosting();
  if (InfiniteBoost || ultraSuperHyperBoostForever) {
    RefillBoost(1);
    TriggerBoost();
  }
}

void DriftHandling::EndBoost(EndBoostOptions options) {
  if (!IsBoosting()) return;
  if (Ref<CarCamera> camera = CameraOn(_car)) camera->ResetBoostOutTimer(IsMaximumBoost());
  _boost.End(Timers::GameTime());
  if (options.resetMeter) _boost.SetLevel(0);
  BoostFXStop();
}

void DriftHandling::DisengageBoost() {
  if (!IsBoosting()) return;
  if (Ref<CarCamera> camera = CameraOn(_car)) camera->ResetBoostOutTimer(IsMaximumBoost());
  _boost.Pause();
  BoostFXStop();
}

void DriftHandling::ApplyManualBrakes() {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || race->EngineState() != ENGINESTATE::running) return;
  if (IsBoosting()) {
    const float meter = BoostMeter();
    EndBoost({.resetMeter = true});
    RefillBoost(meter);
  } else if (Ref<KovraAudio::CarAudio> audio = _car->Audio(); audio && IsPlayer()) audio->Brake();
  _manualBrakeBuffer = PARAM_maxBrakeForce;
}

// Air resistance above the top speed. It removes what boosts have added, so that each new boost is felt.
void DriftHandling::ApplyDragAboveTopSpeed(float step) {
  constexpr float lossRate = .8f;  // share of the excess speed that is lost each second
  if (IsPlayer() && !IsBoosting()) AddVelocity(VelocityNormal() * (-lossRate * step * std::max(_rbVelMag - TopSpeed(), 0.f)));
}

void DriftHandling::ApplyBoostForce(Vector3 point, Vector3 direction, float weight, float step) {
  const float speed = _rbVelMag, drift = _driftP, speedRatio = _currentSpeedRatio;
  const float excessSpeed =
      _gearSpeedRaw * _boostForce * (boostTuning.excessSpeed + boostTuning.excessSpeedPerTopGear * _topGearLevel);
  if (!IsBoosting() || speed >= _gearSpeedRaw + TopSpeed() + excessSpeed) {
    _boostLaunchAdditional = 0;
    return;
  }
  float baseThrust =
      tuning.rbBoostCurve.Evaluate(Clamp01(speed / (boostTuning.curveSpeedPerForce * _boostForce + boostTuning.baseCurveSpeed)));
  if (speed < PARAM_maxTopSpeed)
    baseThrust += speedRatio * speedRatio * boostTuning.topEnd * tuning.TopEndBoostIncrease.Evaluate(_boost_statP);
  const float driftFactor = (1 - drift) + drift * boostTuning.retainedInDrift * _handling_statP;
  float thrust = baseThrust;
  if (_carType == eCarType::Street) {  // extra thrust in the first second
    _boostLaunchAdditional = Clamp01(_boostLaunchAdditional + step);
    thrust += boostTuning.kick * _boost.StartLevel() * (1 - _boostLaunchAdditional + boostTuning.kickRemainder) * speedRatio;
  }
  carRB->AddForceAtPosition(direction * (carRB->Mass() * weight * _boostForce * thrust * driftFactor), point);
}

// ---- flames and camera shake

void DriftHandling::BoostFXStart(FxNitroStrength strength) {
  if (strength == FxNitroStrength::None) return BoostFXStop();
  if (strength == _boostFxActiveStrength) return;
  _boostFxActiveStrength = strength;
  for (Ref<FxExhaust> exhaust : _car->vehicle->object->All<FxExhaust>(engine::Scope::Descendants)) exhaust->PlayNitro(strength);
  Ref<CarCamera> camera = RaceCamera();
  if (IsPlayer() && camera && GameEngine::Instance()->EngineState() == ENGINESTATE::running) camera->BoostStartShake();
}

void DriftHandling::BoostFXStop() {
  if (_boostFxActiveStrength == FxNitroStrength::None) return;
  _boostFxActiveStrength = FxNitroStrength::None;
  if (_car->vehicle)
    for (Ref<FxExhaust> exhaust : _car->vehicle->object->All<FxExhaust>(engine::Scope::Descendants)) exhaust->StopNitro();
}

// Shakes the camera in each frame of a boost, and slightly at high speed.
void DriftHandling::UpdateCameraRumble() {
  constexpr float maxBoostRumble = 2.5f, speedRumble = .2f;
  constexpr float initialShake = .13f, boostShake = .08f;
  Ref<CarCamera> camera = RaceCamera();
  if (!camera || camera->IsLimitCameraShake() || Timers::GameDT() <= 0) return;  // while paused, rumble would accumulate
  _cameraRumbleTimer += Timers::GameFixedDP();
  const bool isFelt = camera->cameraSubject == _car && _isTouchingGround && _cameraRumbleTimer >= 1;
  const float speedRatio = _currentSpeedRatio;
  if (IsBoosting()) {
    if (isFelt) {
      --_cameraRumbleTimer;
      const float random1 = RandomNorv::Value(), random2 = RandomNorv::Value();
      camera->Rumble(Clamp(random1 * random2 * 10, 0, maxBoostRumble) * speedRatio);
      camera->ShakeBroad(_boostInitialRumble > 0 ? initialShake : boostShake);
    }
    _boostInitialRumble -= engine::Clock::step;
  } else {
    _boostInitialRumble = 2;
    if (isFelt && !GameEngine::Instance()->CurrentScriptedSequence()) {
      --_cameraRumbleTimer;
      camera->Rumble(speedRumble * speedRatio * speedRatio * speedRatio);
    }
  }
}

}  // namespace KovraEngine
