// What the handling does in each frame, apart from the physics: boost, speedometer, brake lights, jumps and the body's lean.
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
  if (race->IsCarEngineEnabled()) UpdateNoseLift(delta);
  if (IsPlayer() && delta > 0) UpdateVisualSpeed();
  if (_carType == eCarType::Street) FillStreetCarsBoost(delta);
  UpdateCameraRumble();
  if (IsPlayer()) UpdateHints();
  UpdateAirborneGrip(delta);

  if (state == ENGINESTATE::loading || state == ENGINESTATE::raceIntro || DidCrash()) return;
  if (state == ENGINESTATE::running) UpdateBoost();
  if (_car->IsReplayMode()) return;
  UpdateBrakeLights();
  if (hollywoodJumpFwdLookTarget)
    hollywoodJumpFwdLookTarget->Transform()->SetPosition(object->Transform()->Position() + VelocityNormal() * 5.f);
  if (IsPlayer()) UpdateJump();
  UpdateTimeInAir(delta);
}

// Muscle cars lift their nose only in the first 12 s of a race, and not after a sequence in which the computer drives: see
// LiftNose.
void DriftHandling::UpdateNoseLift(float delta) {
  constexpr float fadeRate = .25f;  // per s
  _tiltBuffer = GameEngine::Instance()->CurrentScriptedSequenceHasAIControl() ? 0 : _tiltBuffer - fadeRate * delta;
}

// Street cars fill their boost by themselves, within one to two minutes.
void DriftHandling::FillStreetCarsBoost(float delta) {
  constexpr float gain = .825f, gainByStat = .75f;  // percent of a full meter per second
  PassiveBoostGain((gainByStat * _boost_statP + gain) * delta / 100);
}

void DriftHandling::UpdateTimeInAir(float delta) {
  constexpr float minFallTime = .5f;  // s
  constexpr float minFallSpeed = 10;  // m/s
  const bool hasLanded = _isTouchingGround && _timeInAir > 0;
  const Ref<CarManager> cars = GameEngine::Instance()->CarManager();
  // Replays interpolate between keyframes, and would round off the moment of the landing.
  if (hasLanded && IsPlayer() && cars) cars->RecordPlayerReplayKeyframe({.force = true});
  _timeInAir = _isTouchingGround ? 0 : _timeInAir + delta;
  // A car that falls fast could end up below the road between two steps, so its whole path is checked until it lands.
  const bool needsContinuousCheck = carRB->IsContinuous() || std::abs(velocity().y) > minFallSpeed;
  carRB->SetContinuous(_timeInAir > minFallTime && needsContinuousCheck);
}

// Reduces the grip in the air, ever faster, and restores it within half a second after the landing.
void DriftHandling::UpdateAirborneGrip(float delta) {
  constexpr float returnRate = 2;          // per s
  constexpr float fadeAcceleration = .1f;  // in the air, the loss of grip per frame (1/60 s) rises by this much each second
  if (_isTouchingGround) {
    _airBourneFrictionState += returnRate * delta;
    _airBourneFrictionStateRate = 0;
  } else {
    _airBourneFrictionState -= _airBourneFrictionStateRate * Timers::GameDP();
    _airBourneFrictionStateRate += fadeAcceleration * delta;
  }
  _airBourneFrictionState = Clamp01(_airBourneFrictionState);
}

// The speedometer shows the mean speed of the last half second, so that its digits don't flicker.
void DriftHandling::UpdateVisualSpeed() {
  const int size = int(_distancePerSecondCache.size());
  const int frames = Clamp(int(std::nearbyint(Timers::GameDP())), 1, size);  // frames of 1/60 s since the last call
  for (int i = 0; i < frames; ++i) {
    _distancePerSecondCache[_dpsIndex] = _rbVelMag;
    _dpsIndex = (_dpsIndex + 1) % size;
  }
  float sum = 0;
  for (float speed : _distancePerSecondCache) sum += speed;
  _kmPerHour = int(std::nearbyint(sum / float(size) * 3600 / 1000));
}

void DriftHandling::UpdateHints() {
  constexpr float fullMeter = .95f;
  const float delta = Timers::GameDT();
  const float crashesPerMinute = collisionResolver ? collisionResolver->AverageWallCrashesPerMinute() : 0;
  if (GameEngine::Instance()->IsCarEngineEnabled()) _hints.RateDriving(_currentSpeedRatio, crashesPerMinute, delta);
  const bool canBoost = _car->allowBoost && !NavigatorHasControl();
  _hints.CheckForgottenBoost(canBoost && BoostP() > fullMeter, delta);
}

// Switches the brake lights. They stay on for a moment, so that short braking is seen.
void DriftHandling::UpdateBrakeLights() {
  constexpr float afterglow = .75f;  // s
  const bool isBraking = _manualBrakeBuffer > 0 && IsPlayer();
  if (isBraking) _brakeLightBuffer = afterglow;
  for (Ref<engine::Transform> light : _car->brakeLights)
    if (isBraking || _brakeLightBuffer < 0) light->object->SetActive(isBraking);
  _brakeLightBuffer -= Timers::GameDT();
}

// Starts slow motion during very high jumps: while the car rises, 10 m above the road, and if it has been on the ground for 5 s in
// all since the last slow motion. Even then, half of the jumps have none.
void DriftHandling::UpdateJump() {
  constexpr float minVerticalSpeed = .5f;  // m/s
  constexpr float minHeight = 10;          // m
  constexpr float minTimeOnGround = 5;     // s
  Ref<HollywoodTime> hollywood = HollywoodTime::InstanceOrDefault();
  if (_isTouchingGround) {
    constexpr float fade = .05f;  // share per frame of 1/60 s by which the slow motion ends after the landing
    _hollywoodJumpBuffer += Timers::GameDT();
    if (hollywood && hollywood->massiveJump) hollywood->massiveJump->overallMagnitude *= 1 - Clamp01(Timers::GameDP() * fade);
    return;
  }

  const Ref<LevelController> level = GameEngine::Instance()->Level();
  if (!hollywood || !level || !hollywoodJumpFwdLookTarget) return;
  if (velocity().y <= minVerticalSpeed || _hollywoodJumpBuffer <= minTimeOnGround) return;
  float groundHeight = 0;
  if (!level->TryGetGroundHeightAt(_TransformPosition, groundHeight, {.heightOffset = 1})) return;
  if (_TransformPosition.y - groundHeight <= minHeight) return;

  constexpr float refusalChance = .5f;
  if (hollywood->EnterHollywood(
          hollywoodJumpFwdLookTarget->Transform(), HOLLYWOOD_SEQUENCE_TYPE::massiveJump, {.inBaseChance = refusalChance}))
    _hollywoodJumpBuffer = 0;
}

// ---- body lean, updated in each physics step

void DriftHandling::ReloadBodyDynamicsSettings() {
  Ref<ICarBodyDynamicsProvider> provider;
  if (!IsPlayer() && _car->vehicle) provider = _car->vehicle->object->Get<ICarBodyDynamicsProvider>();
  if (!provider) provider = object->Get<ICarBodyDynamicsProvider>();
  if (provider) _bodyDynamicsSettings = provider->GetSettings();
}

// The nose dips under braking, and then returns to its place.
void DriftHandling::UpdateBodyPitch(float step) {
  constexpr float pitchPerVelocityChange = 5, maxPitch = 3;  // degrees
  constexpr float returnRate = 2;                            // per s
  if (_numContactWheels < 4) {
    _carBodyPitch = 0;
    return;
  }
  const Vector3 velocityChange = velocity() - _cachedVelocity;
  const float alignment = engine::Dot(engine::Normalized(velocityChange), _TransformForward);
  if (alignment < 0) {
    const float dip = -alignment * engine::Magnitude(velocityChange) * pitchPerVelocityChange;
    _carBodyPitch = Clamp(_carBodyPitch + dip, -maxPitch, maxPitch);
  }
  _carBodyPitch -= returnRate * step * _carBodyPitch;
}

void DriftHandling::UpdateBodyDynamics(float step) {
  constexpr float maxSidewaysOffset = .05f;  // m, at full steering
  constexpr float minSteer = .05f;
  constexpr float easeOffGround = 60;  // per s; if a wheel has no contact, the body returns to its place at once
  engine::Transform& body = *_car->vehicle->TransformBody;
  if (DidCrash()) {
    body.SetLocalPosition(engine::Vector3Zero);
    return body.SetLocalRotation({1, 0, 0, 0});
  }
  Vector3 angles{0};  // degrees
  Vector3 offset{0};  // m
  float ease = easeOffGround;
  UpdateBodyPitch(step);
  if (_numContactWheels == 4) {
    const float turn = Clamp(SteeringTimeScale() * _clampedTurnAngle, -1, 1);
    angles = {_carBodyPitch + std::abs(turn) * _bodyDynamicsSettings.bodyPitchAngleMax, 0,
        -turn * _bodyDynamicsSettings.bodyRollAngleMax};
    offset.x = turn * maxSidewaysOffset;
    const bool isSteering = std::abs(_car->CInput()->CurrentSteer()) > minSteer;
    ease = isSteering ? _bodyDynamicsSettings.bodyRollSteeringEase : _bodyDynamicsSettings.bodyRollReturnEase;
  }
  body.SetLocalPosition(engine::Lerp(body.LocalPosition(), offset, ease * step));
  body.SetLocalRotation(engine::Slerp(body.LocalRotation(), engine::Euler(angles), ease * step));
}

}  // namespace KovraEngine
