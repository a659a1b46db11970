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

// Returns the camera if it shows this car. Returns null while it shows another car, whose picture must not shake.
static Ref<CarCamera> CameraOn(const Ref<DriftCar>& car) {
  const Ref<CarCamera> camera = CarCamera::OfRace();
  return camera && camera->cameraSubject == car ? camera : nullptr;
}

// ---- boost meter

bool DriftHandling::CanTriggerBoost() const {
  constexpr float minLevel = .1f;
  return _boost.Level() > minLevel && _car->allowBoost;
}

void DriftHandling::AddToBoostMeter(float points, float weight) {
  _boost.FillForFeat({.points = points, .weight = weight, .globalRate = Data_Gameplay::Settings().Globals()->boostRefillRate});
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
  constexpr int minLevelForMid = 3, minLevelForHigh = 7;
  const int level = _car->UpgradeLevel();
  if (level >= minLevelForHigh) return FxNitroStrength::High;
  return level >= minLevelForMid ? FxNitroStrength::Mid : FxNitroStrength::Low;
}

void DriftHandling::TriggerBoost() {
  if (CanTriggerBoost()) TriggerBoost(GetDefaultBoostFXStrength());
}

void DriftHandling::TriggerBoost(FxNitroStrength strength) {
  constexpr float launchShake = .2f;
  constexpr float launchShakeSustain = .2f;  // s
  _boost.Start(Timers::GameTime());
  if (const Ref<CarCamera> camera = CameraOn(_car)) {
    const bool isStreetCarOfPlayer = _carType == eCarType::Street && IsPlayer() && linkHandlingToCamera;
    if (isStreetCarOfPlayer && !camera->IsLimitCameraShake()) camera->ShakeBroad(launchShake, launchShakeSustain);
    camera->BoostStart();
  }
  _boostFxTriggerStrength = strength;  // UpdateBoost lights the flames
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
    _boost.Burn(Timers::GameDT());
    if (IsPlayer()) _car->AddToStatsAndBoost(Data_Gameplay::StatsTracking().BoostTime(), Timers::GameDT());
    if (!wasBoosting) BoostFXStart(_boostFxTriggerStrength);
    if (_boost.TimeLeft() <= 0) EndBoost({.resetMeter = true});
  }
  wasBoosting = IsBoosting();
  if (InfiniteBoost || ultraSuperHyperBoostForever) {  // a new boost in each frame, so that it never ends
    RefillBoost(1);
    TriggerBoost();
  }
}

void DriftHandling::EndBoost(EndBoostOptions options) {
  if (!IsBoosting()) return;
  StopBoostEffects();
  _boost.End(Timers::GameTime());
  if (options.resetMeter) _boost.SetLevel(0);
}

void DriftHandling::DisengageBoost() {
  if (!IsBoosting()) return;
  StopBoostEffects();
  _boost.Pause();
}

// ---- forces

// Applies air resistance above the top speed. It removes the speed that boosts have added, so that each new boost is felt.
void DriftHandling::ApplyDragAboveTopSpeed(float step) {
  constexpr float lossRate = .8f;  // share of the excess speed that is lost each second
  if (IsPlayer() && !IsBoosting()) AddVelocity(VelocityNormal() * (-lossRate * step * std::max(_rbVelMag - TopSpeed(), 0.f)));
}

// Returns the speed in m/s up to which a boost accelerates the car.
float DriftHandling::MaxBoostedSpeed() const {
  const float excessPerForce = boostTuning.excessSpeed + boostTuning.excessSpeedPerTopGear * _topGearLevel;
  const float excessSpeed = _gearSpeedRaw * _boostForce * excessPerForce;
  return _gearSpeedRaw + TopSpeed() + excessSpeed;  // the gear speed itself counts as up to 1 m/s
}

// Returns the thrust of a boost at the current speed, relative to the car's boost force.
float DriftHandling::BoostThrust() const {
  const float curveEnd = boostTuning.curveSpeedPerForce * _boostForce + boostTuning.baseCurveSpeed;  // m/s
  const float thrust = tuning.rbBoostCurve.Evaluate(Clamp01(_rbVelMag / curveEnd));
  if (_rbVelMag >= PARAM_maxTopSpeed) return thrust;
  const float topEndThrust = boostTuning.topEnd * tuning.TopEndBoostIncrease.Evaluate(_boost_statP);
  return thrust + _currentSpeedRatio * _currentSpeedRatio * topEndThrust;
}

void DriftHandling::ApplyBoostForce(Vector3 point, Vector3 direction, float weight, float step) {
  if (!IsBoosting() || _rbVelMag >= MaxBoostedSpeed()) {
    _boostLaunchAdditional = 0;
    return;
  }
  float thrust = BoostThrust();
  if (_carType == eCarType::Street) {  // a kick, which fades within the first second
    _boostLaunchAdditional = Clamp01(_boostLaunchAdditional + step);
    const float kickLeft = 1 - _boostLaunchAdditional + boostTuning.kickRemainder;
    thrust += boostTuning.kick * _boost.StartLevel() * kickLeft * _currentSpeedRatio;
  }
  const float driftFactor = (1 - _driftP) + _driftP * boostTuning.retainedInDrift * _handling_statP;
  carRB->AddForceAtPosition(direction * (carRB->Mass() * weight * _boostForce * thrust * driftFactor), point);
}

// ---- flames and camera shake

void DriftHandling::BoostFXStart(FxNitroStrength strength) {
  if (strength == FxNitroStrength::None) return BoostFXStop();
  if (strength == _boostFxActiveStrength) return;
  _boostFxActiveStrength = strength;
  for (Ref<FxExhaust> exhaust : _car->vehicle->object->All<FxExhaust>(engine::Scope::Descendants)) exhaust->PlayNitro(strength);
  const Ref<CarCamera> camera = CameraOn(_car);
  if (IsPlayer() && camera && GameEngine::Instance()->EngineState() == ENGINESTATE::running) camera->BoostStartShake();
}

void DriftHandling::BoostFXStop() {
  if (_boostFxActiveStrength == FxNitroStrength::None) return;
  _boostFxActiveStrength = FxNitroStrength::None;
  if (_car->vehicle)
    for (Ref<FxExhaust> exhaust : _car->vehicle->object->All<FxExhaust>(engine::Scope::Descendants)) exhaust->StopNitro();
}

void DriftHandling::StopBoostEffects() {
  if (const Ref<CarCamera> camera = CameraOn(_car)) camera->ResetBoostOutTimer(IsMaximumBoost());
  BoostFXStop();
}

// Shakes the camera up to 60 times a second while the car is on the ground: strongly during a boost, slightly at high speed.
void DriftHandling::UpdateCameraRumble() {
  constexpr float interval = .9999f;         // frames of 1/60 s; one, with room for rounding
  constexpr float initialShakeTime = 1.67f;  // s
  const Ref<CarCamera> camera = CameraOn(_car);
  if (!camera || camera->IsLimitCameraShake() || Timers::GameDT() <= 0) return;
  _boostInitialRumble = IsBoosting() ? _boostInitialRumble - Timers::GameDT() : initialShakeTime;
  const float frames = std::min(Timers::UIDP(), 1.f);    // less than 1 on fast displays
  _cameraRumbleTimer += Timers::GameFixedDP() * frames;  // GameFixedDP is 1, or less in slow motion
  if (!_isTouchingGround || _cameraRumbleTimer < interval) return;
  const float speedRatio = _currentSpeedRatio;
  if (IsBoosting()) {
    --_cameraRumbleTimer;
    constexpr float rumble = 10, maxRumble = 2.5f, initialShake = .13f, shake = .08f;
    const float random1 = RandomNorv::Value(), random2 = RandomNorv::Value();
    camera->Rumble(Clamp(random1 * random2 * rumble, 0, maxRumble) * speedRatio);
    camera->ShakeBroad(_boostInitialRumble > 0 ? initialShake : shake);
  } else if (!GameEngine::Instance()->CurrentScriptedSequence()) {
    --_cameraRumbleTimer;
    constexpr float rumble = .2f;
    camera->Rumble(rumble * speedRatio * speedRatio * speedRatio);
  }
}

}  // namespace KovraEngine
