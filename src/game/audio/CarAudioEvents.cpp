// The events that a car reports to its sounds: see CarAudio.h.
#include "engine/core/Frame.h"
#include "game/audio/AudioManager.h"
#include "game/audio/CarAudio.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Ref;

namespace KovraAudio {

// ---- actions of the driver

void CarAudio::Rev(float revMagnitude, RevOptions options) {
  constexpr float limiterRatio = .98f;  // needle position from which on the rev limiter is heard
  if (!CanPlay()) return;
  _idleRevRatio = Clamp01(revMagnitude);
  if (options.revUp != _idleRevUp) ChangeRevDirection(options);

  // At the limit, the sound of the rev limiter replaces that of revving up.
  const bool isAtLimit = !options.isIntro && options.revUp && _idleRevRatio > limiterRatio;
  if (isAtLimit && !Sounds().EngineRevLimit()->IsPlaying(_vehicleObject)) {
    Stop(Sounds().EngineRevUp());
    Play(Sounds().EngineRevLimit());
  }

  // The pitch follows the needle of the rev counter.
  SetParameters(Sounds().EngineRevUp(), {{ParamSpeed, _idleRevRatio}});
  SetParameters(Sounds().EngineRevDown(), {{ParamSpeed, _idleRevRatio}});
  SetState(DrivingState::Idling);
}

void CarAudio::ChangeRevDirection(RevOptions options) {
  constexpr float introVolume = .4f;
  _idleRevUp = options.revUp;
  if (!options.revUp) Stop(Sounds().EngineRevUp(), Sounds().EngineRevLimit());
  const Row<DAudio> sound = options.revUp ? Sounds().EngineRevUp() : Sounds().EngineRevDown();
  sound->SetVolume(options.isIntro ? introVolume : 1, _vehicleObject);
  Play(sound);
}

void CarAudio::Boost() {
  if (!CanPlay()) return;
  if (_raceStarted) {
    if (_state != DrivingState::Jumping) SetState(DrivingState::Boosting);
    return;
  }

  // Before the race, the AI calls this function in each frame of a boost. Calls without a pause belong to the same boost.
  constexpr double minPause = .3;  // s between two boosts
  const double previousCallTime = std::exchange(_lastBoostTime, engine::Clock::realTime);
  const bool isSameBoost = _lastBoostTime - previousCallTime < minPause;
  if (isSameBoost) return;
  Stop(Sounds().CarBoost());
  PlayRoar();
}

void CarAudio::PlayRoar() {
  Play(Sounds().CarBoost());
  _roarStartedAt = engine::Clock::realTime;
}

// Ends the sound of a boost that was very short: the AI may abort a boost in the next frame because of a wall ahead.
void CarAudio::StopRoarOfShortBoost() {
  constexpr double minBoostTime = .25;  // s
  if (_handling && _handling->IsBoosting()) return;
  if (engine::Clock::realTime - _roarStartedAt < minBoostTime) Stop(Sounds().CarBoost());
  _roarStartedAt = -engine::Infinity;
}

void CarAudio::Brake() {
  if (!IsRacing()) return;
  constexpr float minStrength = .15f;  // so that braking is heard at any speed
  const float strength = std::max(minStrength, _speedRatio);
  SelectSurface(Sounds().CarSurfaceBrake());
  Play(Sounds().CarSurfaceBrake(), {{ParamSpeed, strength}, {ParamSlipAngle, strength}});
}

void CarAudio::StartFuryMode() {
  if (!IsRacing()) return;
  _isFuryMode = true;
  Play(Sounds().CarFuryStart());
  Play(Sounds().CarFuryLoop());
}

void CarAudio::StopFuryMode() {
  if (!CanPlay()) return;
  _isFuryMode = false;
  Stop(Sounds().CarFuryLoop());
  Play(Sounds().CarFuryEnd());
}

// ---- collisions

void CarAudio::Landing(float force, bool playCollisionSound) {
  if (!IsRacing()) return;
  _raceStartedJumping = _landedBoosting = false;
  Stop(Sounds().CarAirtimeWind());
  PlayTravelWind();
  PlaySurface();

  if (playCollisionSound) {
    constexpr float loudestForce = 2.2f;  // the hardest landing has a force of 1, so landings stay in the lower half of the range
    Play(Sounds().CarCollisionLand(), {{ParamForce, Clamp01(force / loudestForce)}});
    Play(Sounds().EngineLand(), {{ParamSpeed, _speedRatio}, {ParamSlipAngle, Drift()}, {ParamTime, _timeValue}});
  }

  const bool landsInABoost = _handling->IsBoosting() && _state == DrivingState::Jumping;
  if (!landsInABoost) return;
  _landedBoosting = true;
  if (!_isFuryMode) Play(Sounds().CarBoost());  // in fury mode, cars boost all the time, so the roar would be repeated too often
  SetState(DrivingState::Accelerating);         // the state lasts until Boost() is called again, as the AI does while it boosts
}

// A car that scrapes along a wall reports a knock in each physics step. To keep this from rattling, weaker knocks are silent for a
// while after a strong one.
void CarAudio::WallKnock(float force, engine::Vector3) {
  constexpr float minSpeedRatio = .01f;
  constexpr float maxScrapeForce = .1f;
  constexpr double cooldown = .5;  // s
  if (!IsRacing() || _speedRatio <= minSpeedRatio) return;
  const double now = engine::Clock::realTime;
  const bool isScraping = _isWallGrinding && force < maxScrapeForce;
  const bool isDrownedOut = now - _lastKnockTime < cooldown && force <= _lastKnockForce;
  if (isScraping || isDrownedOut) return;
  _lastKnockTime = now;
  _lastKnockForce = force;
  Play(Sounds().CarCollision(), {{ParamForce, Clamp01(force)}});
}

void CarAudio::CarKnock(float force, engine::Vector3, bool isBigVehicle) {
  constexpr float minForce = .1f, maxForce = .35f;  // audible, but quieter than a takedown
  if (!IsRacing()) return;
  Play(Sounds().CarCollision(), {{ParamForce, isBigVehicle ? 1 : Clamp(force, minForce, maxForce)}});
}

void CarAudio::Takedown(bool isFinalHit, Ref<KovraEngine::DriftCar> targetCar) {
  if (!IsRacing()) return;
  constexpr float earlierHitForce = .9f;  // a hit that the target survives sounds a little weaker than the final hit
  Play(Sounds().CarCollision(), {{ParamForce, isFinalHit ? 1 : earlierHitForce}});
  if (!isFinalHit) return;
  const bool isBig = targetCar && targetCar->Handling() && targetCar->Handling()->isBigVehicle;
  if (isBig) Play(Sounds().TankerExplodes());
  else Play(Sounds().CarCollisionTakedown());
}

// A collision with traffic is only heard if the player can see the car.
void CarAudio::CivilianCollision(Ref<engine::SceneObject>, float force) {
  if (!IsRacing() || !GameEngine::IsInstantiated()) return;
  if (GameEngine::IsWorldPointVisible(_vehicleObject->Transform()->Position()))
    Play(Sounds().CarCollisionAI(), {{ParamForce, force}});
}

void CarAudio::Respawn() {
  if (!CanPlay()) return;
  _timeValue = _startingTime = 0;
  _areWindAndTiresStarted = false;
  Stop(Sounds().CarCollisionGrind());
}

}  // namespace KovraAudio
