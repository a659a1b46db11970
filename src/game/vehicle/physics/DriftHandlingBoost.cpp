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

using engine::Clamp01, engine::Ref, engine::Vector3;

namespace KovraEngine {

engine::Static<bool> DriftHandling::ultraSuperHyperBoostForever;

// ---- boost meter

bool DriftHandling::CanTriggerBoost() const {
  constexpr float minLevel = .1f;
  return _boost.Level() > minLevel && _car->allowBoost;
}

void DriftHandling::AddToBoostMeter(float points, float weight) {
  _boost.FillForFeat({.points = points, .weight = weight, .globalRate = Data_Gameplay::Settings().Globals()->boostRefillRate});
}

// Street cars fill their boost by themselves, within one to two minutes.
void DriftHandling::FillStreetCarsBoost(float delta) {
  constexpr float gain = .825f, gainByStat = .75f;  // percent of a full meter per second
  PassiveBoostGain((gainByStat * _boost_statP + gain) * delta / 100);
}

// Measures for how long the car has been drifting steadily. After MinDriftStatTime, the drift fills the boost meter and counts in
// the statistics.
void DriftHandling::UpdateStatMeterDrift(float step) {
  constexpr float minDrift = .25f;
  constexpr float maxDriftChange = .05f;  // per step
  constexpr float minGrindTime = .1f;     // GrindTime is 1 at a wall, then counts down: the last contact was less than 0.9 s ago
  const bool isSteady = _driftP >= minDrift && std::abs(_lastDriftP - _driftP) < maxDriftChange;
  const bool isOnGround = _isTouchingGround || _wasTouchingGround;
  const bool hasTouchedWall = collisionResolver && collisionResolver->GrindTime() > minGrindTime;
  const bool counts = isSteady && isOnGround && !hasTouchedWall;
  _currentStatMeterDriftTime = counts ? _currentStatMeterDriftTime + step : 0;
}

// ---- start and end of a boost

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
  _boost.Start(Timers::GameTime());
  _boostFxTriggerStrength = strength;  // UpdateBoost lights the flames
  CancelBrakes();
  if (const Ref<CarCamera> camera = CameraOnCar()) {
    // The boost of street cars begins with a kick, see ApplyBoostForce.
    constexpr float kickShake = .2f;
    constexpr float kickShakeSustain = .2f;  // s
    const bool feelsKick = _carType == eCarType::Street && IsPlayer() && linkHandlingToCamera;
    if (feelsKick && !camera->IsLimitCameraShake()) camera->ShakeBroad(kickShake, kickShakeSustain);
    camera->BoostStart();
  }
  if (Ref<KovraAudio::CarAudio> audio = _car->Audio()) audio->Boost();
}

void DriftHandling::UpdateBoost() {
  if (!_car->allowBoost) return;
  if (_car->IsReplayMode()) FollowBoostOfReplay();
  else if (IsBoosting()) BurnBoost();
  wasBoosting = IsBoosting();

  if (InfiniteBoost || ultraSuperHyperBoostForever) {  // starts a full boost in each frame
    RefillBoost(1);
    TriggerBoost();
  }
}

void DriftHandling::FollowBoostOfReplay() {
  _boost.SetBoosting(_car->GhostDriver()->ReplaySystem()->IsBoosting());
  if (wasBoosting && !IsBoosting()) BoostFXStop();
  if (!wasBoosting && IsBoosting()) BoostFXStart(FxNitroStrength::Mid);
}

void DriftHandling::BurnBoost() {
  _boost.Burn(Timers::GameDT());
  if (IsPlayer()) _car->AddToStatsAndBoost(Data_Gameplay::StatsTracking().BoostTime(), Timers::GameDT());
  if (!wasBoosting) BoostFXStart(_boostFxTriggerStrength);
  if (_boost.TimeLeft() <= 0) EndBoost({.resetMeter = true});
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
  if (!IsPlayer() || IsBoosting()) return;
  const float excessSpeed = std::max(_rbVelMag - TopSpeed(), 0.f);
  AddVelocity(VelocityNormal() * (-lossRate * step * excessSpeed));
}

// Returns the speed in m/s up to which a boost accelerates the car. The higher the gear speed, the more this exceeds the top speed.
float DriftHandling::MaxBoostedSpeed() const {
  constexpr float excessPerForce = .75f, additionalExcessInTopGear = .1f;  // m/s for each unit of boost force
  const float excessSpeed = _gearSpeedRaw * _boostForce * (excessPerForce + additionalExcessInTopGear * _topGearLevel);
  // Adding the gear speed itself raises the limit by up to 1 m/s. Races are tuned for that.
  return _gearSpeedRaw + TopSpeed() + excessSpeed;
}

// Returns the thrust of a boost at the current speed, relative to the car's boost force.
float DriftHandling::BoostThrust() const {
  constexpr float baseSpeed = 75, speedPerForce = 2;               // m/s
  const float curveEnd = speedPerForce * _boostForce + baseSpeed;  // 145 m/s with the strongest boost
  const float thrust = tuning.rbBoostCurve.Evaluate(Clamp01(_rbVelMag / curveEnd));

  // Additional thrust near the top speed, but only up to the highest top speed of all cars
  constexpr float topEndWeight = .25f;
  if (_rbVelMag >= PARAM_maxTopSpeed) return thrust;
  const float topEndThrust = topEndWeight * tuning.TopEndBoostIncrease.Evaluate(_boost_statP);
  return thrust + _currentSpeedRatio * _currentSpeedRatio * topEndThrust;
}

// weight: 0.5 for each rear wheel on the ground
void DriftHandling::ApplyBoostForce(Vector3 point, Vector3 direction, float weight, float step) {
  if (!IsBoosting() || _rbVelMag >= MaxBoostedSpeed()) {
    _boostLaunchAdditional = 0;
    return;
  }

  float thrust = BoostThrust();
  if (_carType == eCarType::Street) {  // a kick, which fades to a small rest within the first second
    constexpr float kick = .75f, rest = .05f;
    _boostLaunchAdditional = Clamp01(_boostLaunchAdditional + step);
    const float kickLeft = 1 - _boostLaunchAdditional + rest;
    thrust += kick * _boost.StartLevel() * kickLeft * _currentSpeedRatio;
  }

  constexpr float retainedInDrift = .75f;  // share of the boost that a drifting car with full handling keeps
  const float driftFactor = (1 - _driftP) + _driftP * retainedInDrift * _handling_statP;
  carRB->AddForceAtPosition(direction * (carRB->Mass() * weight * _boostForce * thrust * driftFactor), point);
}

// ---- flames and camera

Ref<CarCamera> DriftHandling::CameraOnCar() const {
  const Ref<CarCamera> camera = CarCamera::OfRace();
  return camera && camera->cameraSubject == _car ? camera : nullptr;
}

void DriftHandling::BoostFXStart(FxNitroStrength strength) {
  if (strength == FxNitroStrength::None) return BoostFXStop();
  if (strength == _boostFxActiveStrength) return;
  _boostFxActiveStrength = strength;
  for (Ref<FxExhaust> exhaust : _car->vehicle->object->All<FxExhaust>(engine::Scope::Descendants)) exhaust->PlayNitro(strength);
  const Ref<CarCamera> camera = CameraOnCar();
  if (IsPlayer() && camera && GameEngine::Instance()->EngineState() == ENGINESTATE::running) camera->BoostStartShake();
}

void DriftHandling::BoostFXStop() {
  if (_boostFxActiveStrength == FxNitroStrength::None) return;
  _boostFxActiveStrength = FxNitroStrength::None;
  if (!_car->vehicle) return;
  for (Ref<FxExhaust> exhaust : _car->vehicle->object->All<FxExhaust>(engine::Scope::Descendants)) exhaust->StopNitro();
}

void DriftHandling::StopBoostEffects() {
  if (const Ref<CarCamera> camera = CameraOnCar()) camera->ResetBoostOutTimer(IsMaximumBoost());
  BoostFXStop();
}

}  // namespace KovraEngine
