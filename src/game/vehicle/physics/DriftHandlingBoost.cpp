#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "game/audio/CarAudio.h"
#include "game/data/sheets/gameplay/Settings.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/replays/GhostDriver.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/CarCollisionResolver.h"
#include "game/vehicle/physics/CarInput.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "game/vehicle/physics/ForceTuning.h"
#include "game/vehicle/physics/HitTuning.h"
#include "game/vehicle/physics/RoadAhead.h"

using engine::Clamp, engine::Clamp01, engine::Ref, engine::Vector3;

namespace KovraEngine {

static constexpr PlayerBoostTuning boostTuning;

engine::Static<bool> DriftHandling::ultraSuperHyperBoostForever;

static Ref<CarCamera> RaceCamera() {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  return race ? race->Camera() : nullptr;
}

// While it looks at somebody else, their view must not jump.
static Ref<CarCamera> CameraOn(const Ref<DriftCar>& car) {
  const Ref<CarCamera> camera = RaceCamera();
  return camera && camera->cameraSubject == car ? camera : nullptr;
}

static bool NearsFinish(const DriftCar& car, float speed) {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const Ref<LevelController> level = race ? race->Level() : nullptr;
  return level && level->HasFinish() && level->EndNodeDistanceValue() - car.TrackProgressVal() < boostTuning.toFinish * speed;
}

// ---- the meter

bool DriftHandling::CanTriggerBoost() const { return _boost.Level() > .1f && _car->allowBoost; }

void DriftHandling::AddToBoostMeter(float multiplier, float refillNormalisation) {
  _boost.FillForFeat(multiplier * _character.fills, refillNormalisation, Data_Gameplay::Settings().Globals()->boostRefillRate);
}

void DriftHandling::UpdateStatMeterDrift(float step) {
  constexpr float flatly = .4f;  // of the deepest: a hyper car hardly drifts further
  const bool drifts = _driftP >= .25f || _slide.Deep() >= flatly;
  const bool steady = drifts && !_spinOut.IsOn() && (_isTouchingGround || _wasTouchingGround) &&
      !(collisionResolver && collisionResolver->GrindTime() > .1f) && std::abs(_lastDriftP - _driftP) < .05f;
  _currentStatMeterDriftTime = steady ? _currentStatMeterDriftTime + step : 0;
}

// ---- the boost

FxNitroStrength DriftHandling::GetDefaultBoostFXStrength() const {
  const int level = _car->UpgradeLevel();
  return level > 6 ? FxNitroStrength::High : level < 3 ? FxNitroStrength::Low : FxNitroStrength::Mid;
}

void DriftHandling::TriggerBoost() {
  if (CanTriggerBoost()) TriggerBoost(GetDefaultBoostFXStrength());
}

float DriftHandling::BoostMoment() const {
  constexpr float fades = .5f;                       // share of the time after a slide
  if (IsComingBack()) return _wasSpunRound ? 0 : 1;  // a head-on crash is the one that everybody fears
  return std::max({Clamp01(_outOfSlide / fades), _car->Wake().Strength(), AboutToLand() * LandsWell()});
}

float DriftHandling::AboutToLand() const {
  constexpr float whole = .35f, begins = .5f;  // s until the wheels touch
  if (_timeInAir < boostTuning.leap || !IsByHand()) return 0;
  const std::optional<float> ground = _car->GroundHeight();
  const float falls = -velocity().y, weight = -engine::Physics::Gravity.y;
  const float high = ground ? std::max(_TransformPosition.y - *ground, 0.f) : engine::Infinity;
  const float left = (std::sqrt(falls * falls + 2 * weight * high) - falls) / weight;
  return Clamp01((begins - left) / (begins - whole));
}

// Straight on, or turned into the bend already.
float DriftHandling::LandsWell() const {
  constexpr float well = .2f, crooked = .7f;  // rad/s that it still has to turn, to go as the road does
  const float nose = std::atan2(_TransformForward.x, _TransformForward.z);
  return 1 - Clamp01((std::abs(TurnOfRoad(*_car, nose).value_or(0)) - well) / (crooked - well));
}

void DriftHandling::TriggerBoost(FxNitroStrength strength) {
  if (IsPlayer() && !IsBoosting()) {
    _wellTimed = InfiniteBoost ? 0 : BoostMoment();
    _boostKick *= 1 + boostTuning.wellTimed * _wellTimed;
  }
  Ref<CarCamera> camera = RaceCamera();
  if (_carType == eCarType::Street && IsPlayer() && linkHandlingToCamera && camera && !camera->IsLimitCameraShake())
    camera->ShakeBroad(.2f, .2f);
  _boost.Start();
  if (const Ref<CarCamera> own = CameraOn(_car)) own->BoostStart();
  _boostFxTriggerStrength = strength;
  CancelBrakes();
  if (Ref<KovraAudio::CarAudio> audio = _car->Audio()) audio->Boost();
}

void DriftHandling::UpdateBoost() {
  if (!_car->allowBoost) return;
  if (_car->IsReplayMode()) {
    _boost.Follow(_car->GhostDriver()->ReplaySystem()->IsBoosting());
    if (wasBoosting && !IsBoosting()) BoostFXStop();
    if (!wasBoosting && IsBoosting()) {
      BoostFXStart(FxNitroStrength::Mid);
      if (Ref<KovraAudio::CarAudio> audio = _car->Audio()) audio->Boost();
    }
  } else if (IsBoosting()) {
    const bool isFelt = _isTouchingGround;  // the rest of it waits for the wheels
    const bool isFree = (IsComingBack() && !_wasSpunRound) || NearsFinish(*_car, _rbVelMag);
    const float burns = isFelt && !isFree ? 1 / (1 + boostTuning.wellTimedLonger * WellTimed()) : 0;
    const bool isLeft = _boost.Burn(burns * (1 - _car->Wake().Strength()) * Timers::GameDT());
    if (IsPlayer()) _car->AddToStatsAndBoost(Data_Gameplay::StatsTracking().BoostTime(), Timers::GameDT(), false);
    if (isFelt && !IsBoostShown()) {
      _landedWith = _timeInAir > boostTuning.leap ? _rbVelMag : 0;
      BoostFXStart(_boostFxTriggerStrength);
    }
    if (!isLeft) EndBoost(true);
  }
  if (IsComingBack() && !_wasSpunRound && !IsBoosting()) RefillBoost(std::max(BoostMeter(), ComebackTuning().spareBoost));
  wasBoosting = IsBoosting();
  if (InfiniteBoost || ultraSuperHyperBoostForever) {
    RefillBoost(1);
    TriggerBoost();
  }
}

void DriftHandling::EndBoost(bool resetMeter) {
  if (!IsBoosting()) return;
  if (Ref<CarCamera> camera = CameraOn(_car)) camera->ResetBoostOutTimer(IsMaximumBoost());
  _boost.End(resetMeter);
  BoostFXStop();
}

void DriftHandling::ApplyManualBrakes() {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || race->EngineState() != ENGINESTATE::running) return;
  if (IsBoosting()) {
    const float meter = BoostMeter();
    EndBoost(true);
    RefillBoost(meter);
  } else if (Ref<KovraAudio::CarAudio> audio = _car->Audio(); audio && IsPlayer()) audio->Brake();
  _manualBrakeBuffer = PARAM_maxBrakeForce;
}

bool DriftHandling::IsThrown() const {
  constexpr float tap = .25f, over = .3f;  // s; share of full lock
  return IsPlayer() && throwTime - _throwsFor < tap && std::abs(_car->CInput()->CurrentSteer()) > over;
}

// The press that has ended a boost brakes, too, if it lasts.
void DriftHandling::HoldBrakes() {
  constexpr float least = .3f;  // s
  const float pressedAgo = throwTime - _throwsFor;
  if (IsBraking() || (!IsBoosting() && _throwsFor > 0 && pressedAgo > least)) _manualBrakeBuffer = PARAM_maxBrakeForce;
}

// It gathers while no boost runs, so that nobody gains by breaking a boost off and lighting it again; and waits for the wheels.
void DriftHandling::MeasureBoostKick(float step) {
  if (IsBoosting()) _boostKick = std::max(_boostKick - (_isTouchingGround ? step / boostTuning.lasts : 0), 0.f);
  else _boostKick = std::min(_boostKick + step / boostTuning.returns, Clamp01(_boost.Level() / boostTuning.fullFrom));
}

void DriftHandling::ApplyBoostForce(Vector3 point, Vector3 direction, float weight, float step) {
  const float v = _rbVelMag, d = _driftP, r = _currentSpeedRatio;
  const auto boost = [&](float by) {
    carRB->AddForceAtPosition(direction * (carRB->Mass() * weight * _character.boosts * by), point);
  };
  const float ends = boostTuning.ends * (1 - _boost.ShareLeft());  // never, if it is filled again and again
  float share = tuning.rbBoostCurve.Evaluate(Clamp01(v / (2 * _boostForce + 75)));
  constexpr float anyway = .7f;  // whose boost is strong, is also kicked for longer
  const float usual = TopSpeed() + boostTuning.until * (anyway + (1 - anyway) * _character.boosts);
  const float until = std::max(usual, _landedWith + boostTuning.gains) + boostTuning.wellTimedUntil * WellTimed();
  const float fades = Clamp01((until - v) / boostTuning.less), kicks = std::max(_boostKick, ends) * fades;
  const float slung = boostTuning.slung * _car->Wake().Strength() * fades;
  if (IsPlayer() && IsBoosting()) boost(kicks * boostTuning.kick * std::min(share, 1.f) + slung);
  const float pullsUntil = TopSpeed() + _gearSpeedRaw * (1 + _boostForce * (.75f + .1f * _topGearLevel));
  if (!IsBoosting() || v >= std::max(pullsUntil, _landedWith + boostTuning.gains)) {
    _boostLaunchAdditional = 0;
    return;
  }
  if (v < PARAM_maxTopSpeed) share += r * r * .25f * tuning.TopEndBoostIncrease.Evaluate(_boost_statP);
  const float steady = (1 - d) + d * .75f * _handling_statP;
  float push = share;
  if (_carType == eCarType::Street) {  // a kick at the start
    _boostLaunchAdditional = Clamp01(_boostLaunchAdditional + step);
    push += .75f * _boost.Burnt() * (1 - _boostLaunchAdditional + .05f) * r;
  }
  boost(_boostForce * push * steady * (InfiniteBoost ? boostTuning.endless : 1));
}

// ---- what is seen of it

void DriftHandling::BoostFXStart(FxNitroStrength strength) {
  if (strength == FxNitroStrength::None) return BoostFXStop();
  if (strength == _boostFxActiveStrength) return;
  _boostFxActiveStrength = strength;
  for (Ref<FxExhaust> exhaust : _car->vehicle->object->All<FxExhaust>(engine::Reach::Below)) exhaust->PlayNitro(strength);
  Ref<CarCamera> camera = RaceCamera();
  if (IsPlayer() && camera && GameEngine::Instance()->EngineState() == ENGINESTATE::running) camera->BoostStartShake(1, true, 1);
}

void DriftHandling::BoostFXStop() {
  if (std::exchange(_boostFxActiveStrength, FxNitroStrength::None) == FxNitroStrength::None) return;
  if (_car->vehicle)
    for (Ref<FxExhaust> exhaust : _car->vehicle->object->All<FxExhaust>(engine::Reach::Below)) exhaust->StopNitro();
}

void DriftHandling::UpdateCameraRumble() {
  Ref<CarCamera> camera = RaceCamera();
  if (!camera || camera->IsLimitCameraShake() || Timers::GameDT() <= 0) return;  // a pause would gather it for its end
  _cameraRumbleTimer += Timers::GameFixedDP();
  const bool felt = camera->cameraSubject == _car && _isTouchingGround && _cameraRumbleTimer >= 1;
  const float r = _currentSpeedRatio;
  if (IsBoosting()) {
    if (felt) {
      --_cameraRumbleTimer;
      const float first = RandomNorv::Value(), second = RandomNorv::Value();
      camera->Rumble(Clamp(first * second * 10, 0, 2.5f) * r);
      camera->ShakeBroad(_boostInitialRumble > 0 ? .13f : .08f, 0);
    }
    _boostInitialRumble -= engine::Clock::step;
  } else {
    _boostInitialRumble = 2;
    if (felt && !GameEngine::Instance()->CurrentScriptedSequence()) {
      --_cameraRumbleTimer;
      camera->Rumble(.2f * r * r * r);
    }
  }
}

}  // namespace KovraEngine
