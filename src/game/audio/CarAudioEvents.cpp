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
  constexpr float introVolume = .4f;
  constexpr float limiterRatio = .98f;  // needle position from which on the rev limiter is heard
  if (!CanPlay()) return;
  _idleRevRatio = Clamp01(revMagnitude);
  if (options.revUp != _idleRevUp) {
    _idleRevUp = options.revUp;
    if (!options.revUp) Stop(Sounds().EngineRevUp(), Sounds().EngineRevLimit());
    const Row<DAudio> sound = options.revUp ? Row<DAudio>(Sounds().EngineRevUp()) : Row<DAudio>(Sounds().EngineRevDown());
    sound->SetVolume(options.isIntro ? introVolume : 1, _vehicleObject);
    Play(sound);
  }
  // At the limit, the sound of the rev limiter replaces that of revving up.
  const bool isAtLimit = !options.isIntro && options.revUp && _idleRevRatio > limiterRatio;
  if (isAtLimit && !Sounds().EngineRevLimit()->IsPlaying(_vehicleObject)) {
    Stop(Sounds().EngineRevUp());
    Play(Sounds().EngineRevLimit());
  }
  // The pitch follows the needle of the rev counter.
  SetParameter(Sounds().EngineRevUp(), ParamSpeed, _idleRevRatio);
  SetParameter(Sounds().EngineRevDown(), ParamSpeed, _idleRevRatio);
  SetState(DrivingState::Idling);
}

void CarAudio::Boost() {
  if (!CanPlay()) return;
  if (_raceStarted) {
    if (_state != DrivingState::Jumping) SetState(DrivingState::Boosting);
    return;
  }
  constexpr double minPause = .3;  // s between two boosts
  const double previousBoostTime = std::exchange(_lastBoostTime, engine::Clock::realTime);
  if (_lastBoostTime - previousBoostTime < minPause) return;  // the same boost continues: the AI calls this each frame
  Stop(Sounds().CarBoost());
  PlayRoar();
}

void CarAudio::PlayRoar() {
  Play(Sounds().CarBoost());
  _roarStartedAt = engine::Clock::realTime;
}

// Ends the sound of a boost that was very short: the AI may abort a boost in the next frame because of a wall ahead.
void CarAudio::StopRoarOfShortBoost() {
  if (_handling && _handling->IsBoosting()) return;
  if (engine::Clock::realTime - _roarStartedAt < MinBoostTime) Stop(Sounds().CarBoost());
  _roarStartedAt = -engine::Infinity;
}

void CarAudio::Brake() {
  if (!IsRacing()) return;
  constexpr float minStrength = .15f;  // so that braking is heard at any speed
  const float strength = std::max(minStrength, _speedRatio);
  SelectSurface(Sounds().CarSurfaceBrake());
  PlayWithParameter(Sounds().CarSurfaceBrake(), ParamSpeed, strength);
  SetParameter(Sounds().CarSurfaceBrake(), ParamSlipAngle, strength);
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
    PlayWithParameter(Sounds().CarCollisionLand(), ParamForce, Clamp01(force / loudestForce));
    PlayWithParameter(Sounds().EngineLand(), ParamSpeed, _speedRatio);
    SetParameter(Sounds().EngineLand(), ParamSlipAngle, Drift());
    SetParameter(Sounds().EngineLand(), ParamTime, _timeValue);
  }
  const bool landsInABoost = _handling->IsBoosting() && _state == DrivingState::Jumping;
  if (!landsInABoost) return;
  _landedBoosting = true;
  if (!_isFuryMode) Play(Sounds().CarBoost());  // in fury mode, cars boost all the time, so the roar would be repeated too often
  SetState(DrivingState::Accelerating);         // the state lasts until Boost() is called again, as the AI does while it boosts
}

// A car that scrapes along a wall reports a knock in each physics step. For half a second after a knock, weaker ones make no sound:
// otherwise, scraping would rattle.
void CarAudio::WallKnock(float force, engine::Vector3) {
  constexpr float minSpeedRatio = .01f, maxScrapeForce = .1f;
  if (!IsRacing() || _speedRatio <= minSpeedRatio) return;
  const double now = engine::Clock::realTime;
  const bool isScraping = _isWallGrinding && force < maxScrapeForce;
  const bool isDrownedOut = now - _lastKnockTime < KnockCooldown && force <= _lastKnockForce;
  if (isScraping || isDrownedOut) return;
  _lastKnockTime = now;
  _lastKnockForce = force;
  PlayWithParameter(Sounds().CarCollision(), ParamForce, Clamp01(force));
}

void CarAudio::CarKnock(float force, engine::Vector3, bool isBigVehicle) {
  constexpr float minForce = .1f, maxForce = .35f;  // audible, but quieter than a takedown
  if (IsRacing()) PlayWithParameter(Sounds().CarCollision(), ParamForce, isBigVehicle ? 1 : Clamp(force, minForce, maxForce));
}

void CarAudio::Takedown(bool isFinalHit, Ref<KovraEngine::DriftCar> targetCar) {
  if (!IsRacing()) return;
  constexpr float earlierHitForce = .9f;  // a hit that the target survives sounds a little weaker than the final hit
  PlayWithParameter(Sounds().CarCollision(), ParamForce, isFinalHit ? 1 : earlierHitForce);
  if (!isFinalHit) return;
  const bool isBig = targetCar && targetCar->Handling() && targetCar->Handling()->isBigVehicle;
  if (isBig) Play(Sounds().TankerExplodes());
  else Play(Sounds().CarCollisionTakedown());
}

// Plays the sound of a collision with traffic, if the player can see it.
void CarAudio::CivilianCollision(Ref<engine::SceneObject>, float force) {
  if (!IsRacing() || !GameEngine::IsInstantiated()) return;
  if (GameEngine::IsWorldPointVisible(_vehicleObject->Transform()->Position()))
    PlayWithParameter(Sounds().CarCollisionAI(), ParamForce, force);
}

void CarAudio::Respawn() {
  if (!CanPlay()) return;
  _timeValue = _startingTime = 0;
  _carSurfaceFirstCheck = false;
  Stop(Sounds().CarCollisionGrind());
}

}  // namespace KovraAudio
