#include "core/Timers.h"
#include "game/race/cinematics/HollywoodTime.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/CarCollisionResolver.h"
#include "game/vehicle/physics/CarInput.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Ref, engine::Vector3;

namespace KovraEngine {

void DriftHandling::EachFrame() {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !_didSetupVehicle) return;
  const float delta = Timers::GameDT();
  const ENGINESTATE state = race->EngineState();
  if (race->IsCarEngineEnabled()) _tiltBuffer = race->CurrentScriptedSequenceHasAIControl() ? 0 : _tiltBuffer - .25f * delta;
  if (IsPlayer() && delta > 0) UpdateVisualSpeed();
  if (_carType == eCarType::Street) PassiveBoostGain((.75f * _boost_statP + .825f) * delta / 100);
  UpdateCameraRumble();
  if (IsPlayer()) UpdateHints();

  if (_isTouchingGround) {
    _airBourneFrictionState += 2 * delta;
    _airBourneFrictionStateRate = 0;
  } else {
    _airBourneFrictionState -= _airBourneFrictionStateRate * Timers::GameDP();
    _airBourneFrictionStateRate += .1f * delta;
  }
  _airBourneFrictionState = Clamp01(_airBourneFrictionState);
  _frameVelocity = _TransformPosition - _fvPositionPrev;
  _fvPositionPrev = _TransformPosition;

  if (state == ENGINESTATE::loading || state == ENGINESTATE::raceIntro || DidCrash()) return;
  if (state == ENGINESTATE::running) UpdateBoost();
  if (_car->IsReplayMode()) return;
  UpdateBrakeLights();
  if (hollywoodJumpFwdLookTarget)
    hollywoodJumpFwdLookTarget->Transform()->SetPosition(object->Transform()->Position() + VelocityNormal() * 5.f);
  if (IsPlayer()) UpdateJump();
  const bool hasLanded = _isTouchingGround && _timeInAir > 0;
  if (hasLanded && IsPlayer() && race->CarManager()) race->CarManager()->RecordPlayerReplayKeyframe(true);
  if (hasLanded && IsByHand() && _timeInAir > PlayerBoostTuning().leap) OfferBoostMoment(LandsWell());
  _timeInAir = _isTouchingGround ? 0 : _timeInAir + delta;
  carRB->SetContinuous(_timeInAir > .5f && (carRB->IsContinuous() || std::abs(velocity().y) > 10));
}

void DriftHandling::UpdateVisualSpeed() {
  const int size = int(_distancePerSecondCache.size());
  constexpr float blow = 10;  // m/s that are gone at once, and seen to be
  const bool isHit = _distancePerSecondCache[(_dpsIndex + size - 1) % size] - _rbVelMag > blow;
  // a slow machine's last as long as so many
  const int frames = isHit ? size : Clamp(int(std::nearbyint(Timers::GameDP())), 1, size);
  for (int i = 0; i < frames; ++i) {
    _distancePerSecondCache[_dpsIndex] = _rbVelMag;
    _dpsIndex = (_dpsIndex + 1) % size;
  }
  float sum = 0;
  for (float speed : _distancePerSecondCache) sum += speed;
  _kmPerHour = int(std::nearbyint(sum / float(size) * 3600 / 1000));
}

void DriftHandling::UpdateHints() {
  const float delta = Timers::GameDT(), crashes = collisionResolver ? collisionResolver->AverageWallCrashesPerMinute() : 0;
  if (GameEngine::Instance()->IsCarEngineEnabled()) _hints.SeeDriving(_currentSpeedRatio, crashes, delta);
  _hints.SeeTank(BoostP() > .95f && _car->allowBoost && !NavigatorHasControl(), delta);
}

void DriftHandling::UpdateBrakeLights() {
  if (!IsPlayer()) return;  // rivals': CarLamps
  const bool on = _manualBrakeBuffer > 0;
  if (on) _brakeLightBuffer = .75f;
  for (Ref<engine::Transform> light : _car->brakeLights)
    if (on || _brakeLightBuffer < 0) light->object->SetActive(on);
  _brakeLightBuffer -= Timers::GameDT();
}

// A great leap is worth slow motion.
void DriftHandling::UpdateJump() {
  Ref<HollywoodTime> hollywood = HollywoodTime::InstanceOrDefault();
  if (_isTouchingGround) {
    _hollywoodJumpBuffer += Timers::GameDT();
    if (hollywood && hollywood->massiveJump) hollywood->massiveJump->overallMagnitude *= 1 - Clamp01(Timers::GameDP() * .05f);
    return;
  }
  const float rising = velocity().y;
  float ground = 0;
  Ref<LevelController> level = GameEngine::Instance()->Level();
  if (!hollywood || !level || !hollywoodJumpFwdLookTarget || rising <= .5f || _hollywoodJumpBuffer <= 5) return;
  if (!level->TryGetGroundHeightAt(_TransformPosition, ground, 1) || _TransformPosition.y - ground <= 10) return;
  if (hollywood->EnterHollywood(
          hollywoodJumpFwdLookTarget->Transform(), HOLLYWOOD_SEQUENCE_TYPE::massiveJump, 1, .09f * rising + 2, .5f, false))
    _hollywoodJumpBuffer = 0;
}

// ---- how the body leans

void DriftHandling::ReloadBodyDynamicsSettings() {
  Ref<ICarBodyDynamicsProvider> provider;
  if (!IsPlayer() && _car->vehicle) provider = _car->vehicle->object->Get<ICarBodyDynamicsProvider>();
  if (!provider) provider = object->Get<ICarBodyDynamicsProvider>();
  if (provider) _bodyDynamicsSettings = provider->GetSettings();
}

void DriftHandling::Squat(float share) {
  constexpr float hardest = 3.4f;  // m/s
  _body.speed = -hardest * share;
}

// Its nose leads up off the ramp, tips over, and comes down first: only drawn so, wheels and all, since a hull that tips would land on
// its nose. On the road its tail sinks as it leaps off.
void DriftHandling::TipInFlight(float step) {
  constexpr float steeper = 3.4f, most = 24;              // than the way that it flies; degrees
  constexpr float follows = 9, comesDown = 14;            // shares in a second
  constexpr float rolls = 10, squats = .25f, lowest = 4;  // m/s² that it gathers anyway; degrees for each more; degrees
  const Vector3 way = velocity();
  const bool flies = !_numContactWheels && !isBigVehicle;
  const float up = std::atan2(way.y, std::hypot(way.x, way.z)) * steeper - std::asin(Clamp(_TransformForward.y, -1, 1));
  const float gains = engine::Dot(way - _cachedVelocity, _TransformForward) / step;
  const float wanted =
      flies ? Clamp(up * engine::Rad2Deg, -most, most) : _character.leans * Clamp((gains - rolls) * squats, 0, lowest);
  _tipped += (wanted - _tipped) * Clamp01((flies ? follows : comesDown) * step);
}

// Its body answers the wheel at once, and the car a little later: so it seems to hang on the player's hands.
void DriftHandling::TurnIn(float step) {
  constexpr float most = 2, from = .25f;       // degrees; share of full lock, as a key steers at first
  constexpr float turned = .25f;               // drift, at which the car itself has followed
  constexpr float follows = 35, returns = 12;  // shares in a second
  const bool answers = IsByHand() && _numContactWheels == 4 && !_spinOut.IsOn();
  const float wheel = answers ? Clamp(_car->CInput()->CurrentSteer() / from, -1, 1) : 0;
  const float wanted = most * wheel * (1 - Clamp01(_driftP / turned));
  _turnedIn += (wanted - _turnedIn) * Clamp01((std::abs(wanted) > std::abs(_turnedIn) ? follows : returns) * step);
}

void DriftHandling::UpdateBodyDynamics(float step) {
  engine::Transform& body = *_car->vehicle->TransformBody;
  if (DidCrash()) {
    _turnedIn = _pitched = _leant = 0;
    _sways = {};
    body.SetLocalPosition(engine::Vector3Zero);
    return body.SetLocalRotation({1, 0, 0, 0});
  }
  float pitch = 0, leans = 0, aside = 0;  // degrees; m
  float ease = 60;
  TipInFlight(step);
  if (!_numContactWheels && !isBigVehicle) {  // it leans with the wheel also as it flies
    constexpr float most = 9;                 // degrees
    leans = most * Clamp(_car->CInput()->CurrentSteer(), -1, 1);
    ease = 5;
  }
  if (_numContactWheels < 4) _carBodyPitch = 0;
  else {
    const Vector3 change = velocity() - _cachedVelocity;
    if (const float ahead = engine::Dot(engine::Normalized(change), _TransformForward); ahead < 0)
      _carBodyPitch = Clamp(_carBodyPitch - ahead * engine::Magnitude(change) * 5, -3, 3);  // its nose dips
    _carBodyPitch -= 2 * step * _carBodyPitch;
    const float turn = Clamp(SteeringPace() * _clampedTurnAngle, -1, 1);
    pitch = _character.leans * (_carBodyPitch + std::abs(turn) * _bodyDynamicsSettings.bodyPitchAngleMax);
    leans = _character.leans * turn * _bodyDynamicsSettings.bodyRollAngleMax;
    aside = turn * .05f;
    const bool steering = std::abs(_car->CInput()->CurrentSteer()) > .05f;
    ease = steering ? _bodyDynamicsSettings.bodyRollSteeringEase : _bodyDynamicsSettings.bodyRollReturnEase;
  }
  _pitched += (pitch - _tipped - _pitched) * Clamp01(ease * step);
  _body.Swing(13, .5f, step);
  body.SetLocalPosition({engine::Lerp(body.LocalPosition().x, aside, ease * step), _body.at, 0});
  TurnIn(step);
  Lean(leans, ease, step);
  body.SetLocalRotation(engine::Euler(_pitched, _turnedIn, -_turnedIn * _character.leans / 2 - _leant - _sways.at));
}

// A light car has taken its set at once, a heavy one sways first, and rocks as it comes straight again.
void DriftHandling::Lean(float to, float ease, float step) {
  constexpr float soonest = 30;  // a second
  _sways.at += _leant - to;
  _leant = to;
  _sways.Swing(std::min(2 * ease * std::max(_character.sets, 1.f), soonest), std::min(_character.sets, 1.f), step);
}

}  // namespace KovraEngine
