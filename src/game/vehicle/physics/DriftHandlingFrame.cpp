// What the handling does in each frame: boost, speed display, hints, brake lights and jumps.
#include "core/Timers.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/HollywoodTime.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/CarCollisionResolver.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp01, engine::Ref, engine::Vector3;

namespace KovraEngine {

void DriftHandling::EachFrame() {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !_didSetupVehicle) return;
  const float delta = Timers::GameDT();
  const bool isWaitingForStart = IsWaitingForStart();
  const bool isRunning = race->EngineState() == ENGINESTATE::running;

  if (race->IsCarEngineEnabled()) UpdateNoseLift(delta);
  if (IsPlayer() && delta > 0) _speedometer.Record(_rbVelMag, Timers::GameDP());
  if (_carType == eCarType::Street) FillStreetCarsBoost(delta);
  if (const Ref<CarCamera> camera = CameraOnCar()) _rumble.Update(*camera, *this);
  if (IsPlayer()) UpdateHints(delta);
  UpdateAirborneGrip(delta);

  if (isWaitingForStart || DidCrash()) return;
  if (isRunning) UpdateBoost();
  if (_car->IsReplayMode()) return;
  UpdateBrakeLights(delta);
  if (IsPlayer()) UpdateJump(delta);
  UpdateTimeInAir(delta);
}

void DriftHandling::UpdateHints(float delta) {
  const float crashesPerMinute = collisionResolver ? collisionResolver->AverageWallCrashesPerMinute() : 0;
  if (GameEngine::Instance()->IsCarEngineEnabled()) _hints.RateDriving(_currentSpeedRatio, crashesPerMinute, delta);

  constexpr float fullMeter = .95f;
  const bool canBoost = _car->allowBoost && !NavigatorHasControl();
  _hints.CheckForgottenBoost(canBoost && BoostP() > fullMeter, delta);
}

// Switches the brake lights. They stay on for a moment, so that short braking is seen.
void DriftHandling::UpdateBrakeLights(float delta) {
  constexpr float afterglow = .75f;  // s
  const bool isBraking = IsBraking() && IsPlayer();
  if (isBraking) _brakeLightBuffer = afterglow;
  for (Ref<engine::Transform> light : _car->brakeLights)
    if (isBraking || _brakeLightBuffer < 0) light->object->SetActive(isBraking);
  _brakeLightBuffer -= delta;
}

static bool IsHighAboveRoad(Vector3 position) {
  constexpr float minHeight = 10;  // m
  const Ref<LevelController> level = GameEngine::Instance()->Level();
  float groundHeight = 0;
  const bool hasGround = level && level->TryGetGroundHeightAt(position, groundHeight, {.heightOffset = 1});
  return hasGround && position.y - groundHeight > minHeight;
}

// Plays slow motion while the car rises in a very high jump, and fades it out after the landing.
void DriftHandling::UpdateJump(float delta) {
  constexpr float distanceAhead = 5;  // m
  const Ref<engine::Transform> lookTarget = hollywoodJumpFwdLookTarget->Transform();
  lookTarget->SetPosition(object->Transform()->Position() + VelocityNormal() * distanceAhead);

  const Ref<HollywoodTime> hollywood = HollywoodTime::InstanceOrDefault();
  if (_isTouchingGround) {
    constexpr float fade = .05f;  // share of the slow motion that ends in each frame of 1/60 s
    _hollywoodJumpBuffer += delta;
    if (hollywood && hollywood->massiveJump) hollywood->massiveJump->overallMagnitude *= 1 - Clamp01(Timers::GameDP() * fade);
    return;
  }

  constexpr float minTimeOnGround = 5;     // s in all since the last slow motion
  constexpr float minVerticalSpeed = .5f;  // m/s
  constexpr float refusalChance = .5f;     // even then, half of the jumps have no slow motion
  if (!hollywood || _hollywoodJumpBuffer <= minTimeOnGround) return;
  if (velocity().y <= minVerticalSpeed || !IsHighAboveRoad(_TransformPosition)) return;
  const bool hasStarted =
      hollywood->EnterHollywood(lookTarget, HOLLYWOOD_SEQUENCE_TYPE::massiveJump, {.inBaseChance = refusalChance});
  if (hasStarted) _hollywoodJumpBuffer = 0;
}

void DriftHandling::UpdateTimeInAir(float delta) {
  // Replays interpolate between keyframes, and would round off the moment of the landing.
  const bool hasLanded = _isTouchingGround && _timeInAir > 0;
  const Ref<CarManager> cars = GameEngine::Instance()->CarManager();
  if (hasLanded && IsPlayer() && cars) cars->RecordPlayerReplayKeyframe({.force = true});
  _timeInAir = _isTouchingGround ? 0 : _timeInAir + delta;

  // A car that falls fast could end up below the road between two steps, so its whole path is checked until it lands.
  constexpr float minFallTime = .5f;  // s
  constexpr float minFallSpeed = 10;  // m/s
  const bool needsContinuousCheck = carRB->IsContinuous() || std::abs(velocity().y) > minFallSpeed;
  carRB->SetContinuous(_timeInAir > minFallTime && needsContinuousCheck);
}

}  // namespace KovraEngine
