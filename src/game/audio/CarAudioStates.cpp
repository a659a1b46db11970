// The driving states of a car, and the sounds that begin with each: see CarAudio.h.
#include "core/Timers.h"
#include "game/audio/AudioManager.h"
#include "game/audio/CarAudio.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp01, engine::Ref;

namespace KovraAudio {

// ---- the current state

static constexpr float idlingRatio = .1f;  // speed ratio below which a car idles

void CarAudio::UpdateDrivingState() {
  constexpr float fullSpeedRatio = .65f;  // share of the top speed at which the speed ratio reaches 1
  if (!_car || !_handling) return;
  _previousSpeedRatio = _speedRatio;
  _speedRatio = Clamp01(_handling->CurrentSpeedRatio() / fullSpeedRatio);
  _boostingTime += Timers::GameDT();
  SetState(AdvanceState());
}

CarAudio::DrivingState CarAudio::AdvanceState() {
  constexpr float TimeDuration = 180;       // s of driving until _timeValue reaches 1
  constexpr float acceleratingRatio = .3f;  // speed ratio below which a car is still starting

  const bool hasHitObstacle = _car->DidCrash && !_car->DidFallThroughLevel;  // falls off the road have no sound of a crash
  if (hasHitObstacle) return DrivingState::Crashing;

  _timeValue = std::min(_timeValue + Timers::GameDT() / TimeDuration, 1.f);
  if (_handling->IsTouchingGround()) _raceStartedJumping = false;
  if (_car->IsJumping() || _raceStartedJumping) return DrivingState::Jumping;

  switch (_state) {
    case DrivingState::Starting: return AdvanceWhileStarting();
    case DrivingState::Crashing: return DrivingState::Starting;
    case DrivingState::Idling: return _speedRatio > idlingRatio ? DrivingState::Starting : DrivingState::Idling;
    default:
      if (_handling->IsBoosting()) return _state;  // the function Boost() has set the state, which lasts until the boost ends
      if (_speedRatio <= idlingRatio) return DrivingState::Idling;
      return _speedRatio >= acceleratingRatio ? DrivingState::Accelerating : DrivingState::Starting;
  }
}

CarAudio::DrivingState CarAudio::AdvanceWhileStarting() {
  constexpr float SpeedStartingDiff = .2f;  // drop of the speed ratio within a frame that ends the starting state
  PauseStartingSoundWithGame();
  const float timeScale = Timers::GameTimeScale();
  if (timeScale > 0) _startingTime += Timers::GameDT() / timeScale;  // real time, since slow motion doesn't slow the sound down

  const bool hasLostSpeed = _previousSpeedRatio - _speedRatio > SpeedStartingDiff;
  if (_speedRatio < idlingRatio || hasLostSpeed) return DrivingState::Idling;
  return _startingTime > _engineStartingDuration ? DrivingState::Accelerating : DrivingState::Starting;
}

void CarAudio::PauseStartingSoundWithGame() {
  const Row<DAudio> sound = Sounds().EngineStart();
  const bool isGamePaused = Timers::GameTimeScale() <= 0;
  if (!isGamePaused && _startingPaused) {
    sound->Resume(_vehicleObject);
    _startingPaused = false;
  } else if (isGamePaused && !_startingPaused && sound->IsPlaying(_vehicleObject)) {
    sound->Pause(_vehicleObject);
    _startingPaused = true;
  }
}

// ---- changes of the state

void CarAudio::SetState(DrivingState state) {
  if (state == _state) return;
  _previousState = std::exchange(_state, state);
  if (_previousState == DrivingState::Idling) Stop(Sounds().EngineRevUp(), Sounds().EngineRevLimit(), Sounds().EngineRevDown());
  if (!_isEnabled) return;
  switch (state) {
    case DrivingState::None: break;
    case DrivingState::Starting: Starting(); break;
    case DrivingState::Accelerating: Accelerating(); break;
    case DrivingState::Boosting: Boosting(); break;
    case DrivingState::Jumping: Jumping(); break;
    case DrivingState::Crashing: Crashing(); break;
    case DrivingState::Idling: Idling(); break;
  }
}

void CarAudio::StopPreviousStateSound() {
  switch (_previousState) {
    case DrivingState::Starting: return Stop(Sounds().EngineStart());
    case DrivingState::Accelerating: return Stop(Sounds().EngineAcceleration());
    case DrivingState::Boosting: return Stop(Sounds().EngineBoost());
    case DrivingState::Idling: return Stop(Sounds().EngineIdle());
    case DrivingState::Jumping: return EndAirtimeSounds();
    default: return;
  }
}

// Ends the airtime sounds if the landing was too soft for a call of Landing.
void CarAudio::EndAirtimeSounds() {
  if (_state == DrivingState::Crashing || !Sounds().CarAirtimeWind()->IsPlaying(_vehicleObject)) return;
  Stop(Sounds().CarAirtimeWind());
  PlayTravelWind();
  PlaySurface();
}

// ---- the start of each state: SetState calls the function of that name once

static void TransitionToDrivingMix() {
  using enum AudioManager::AudioSnapshot;
  AudioManager::TransitionToSnapshot(AudioManager::isInTunnel() ? TunnelGameplay : Gameplay);
}

void CarAudio::Idling() {
  StopPreviousStateSound();
  if (!CanPlay()) return;
  TransitionToDrivingMix();
  Play(Sounds().EngineIdle());

  if (_previousState == DrivingState::Starting) {  // the driver is on the throttle, about to pull away
    constexpr float pullAwayRevs = .45f;           // position of the rev counter's needle, 0 to 1
    Sounds().EngineRevUp()->SetVolume(1, _vehicleObject);
    Play(Sounds().EngineRevUp(), {{ParamSpeed, pullAwayRevs}});
  }
  UpdateIdleVolume();
}

// Returns the starting sound of the player's engine; null if it isn't loaded.
static Ref<engine::AudioContainer> FindStartingSound() {
  return AudioManager::GetAudioComponent<engine::AudioContainer>(
      AudioManager::EngineGroupPath + "_" + AudioManager::engineGroup() + "_Start");
}

void CarAudio::Starting() {
  StopPreviousStateSound();
  _startingTime = _timeValue = 0;
  _startingPaused = false;
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const bool isPaused = race && race->EngineState() == ENGINESTATE::paused;
  if (!isPaused) TransitionToDrivingMix();  // the pause menu has a mix of its own

  Play(Sounds().EngineStart());
  constexpr float overlap = 1;  // s before the end of this sound at which the next one begins
  if (const auto sound = FindStartingSound()) _engineStartingDuration = sound->length - overlap;
  StartWindAndTires();
}

void CarAudio::Accelerating() {
  StopPreviousStateSound();
  if (!_vehicleObject) return;
  if (!AudioManager::isSlowMotion()) TransitionToDrivingMix();
  _raceStartedJumping = false;
  Play(Sounds().EngineAcceleration());
  UpdateParams();
  StartWindAndTires();
}

void CarAudio::Boosting() {
  StopPreviousStateSound();
  if (!_vehicleObject) return;
  const bool continuesFuryBoost = _isFuryMode && _landedBoosting;  // avoids repeating the roar after each landing
  if (!continuesFuryBoost) PlayRoar();
  _boostingTime = 0;
  Play(Sounds().EngineBoost(), {{ParamSlipAngle, Drift()}});
}

void CarAudio::Crashing() {
  StopPreviousStateSound();
  StopSurface();
  if (!_vehicleObject) return;
  _timeValue = 0;
  Stop(Sounds().CarTravelWind(), Sounds().CarAirtimeWind(), Sounds().CarCollisionGrind());
  Play(Sounds().EngineCrash(), {{ParamSpeed, _speedRatio}, {ParamSlipAngle, Drift()}});
  Play(Sounds().CarCollisionTerminal());
}

void CarAudio::Jumping() {
  StopPreviousStateSound();
  if (!_vehicleObject) return;
  using enum AudioManager::AudioSnapshot;
  AudioManager::TransitionToSnapshot(AudioManager::isInTunnel() ? TunnelAirtime : Airtime);
  Stop(Sounds().CarTravelWind());
  StopSurface();
  PlayAirtimeWind();
}

}  // namespace KovraAudio
