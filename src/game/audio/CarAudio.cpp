#include "game/audio/CarAudio.h"
#include "core/Timers.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp01, engine::Ref, Kovra::RoadSurfaceType;

namespace KovraAudio {

REGISTER(CarAudio);

Data_AudioTypes::SheetSounds& CarAudio::Sounds() { return Data_Audio::sounds(); }

void CarAudio::Initialize() {
  _car = object->Get<KovraEngine::DriftCar>();
  _handling = object->Get<KovraEngine::DriftHandling>();
  _vehicleObject = _car && _car->vehicle ? _car->vehicle->object : nullptr;
  ResetRaceState();
  GameEvents::EngineHUDEventTriggered.Remove<&CarAudio::OnHUDEvent>(this);  // subscribed if the car has been set up before
  GameEvents::EngineHUDEventTriggered.Add<&CarAudio::OnHUDEvent>(this);
  OnInitialized();
}

// Forgets the last race, since the car may come from a pool.
void CarAudio::ResetRaceState() {
  if (_stopCoroutine) _stopCoroutine->Stop();
  _state = _previousState = DrivingState::None;
  _raceStarted = _raceStartedJumping = false;

  // Revving
  _idleRevUp = false;
  _idleRevRatio = 0;
  _idleRevVolume = 1;

  // Driving
  _speedRatio = _previousSpeedRatio = 0;
  _startingTime = _timeValue = 0;
  _startingPaused = false;
  _engineStartingDuration = DefaultStartingDuration;
  _carSurfaceFirstCheck = _isWallGrinding = false;
  _currentSurface = RoadSurfaceType::Asphalt;

  // Boost
  _landedBoosting = _isFuryMode = false;
}

void CarAudio::AtDestruction() {
  if (_stopCoroutine) _stopCoroutine->Stop();
  GameEvents::EngineHUDEventTriggered.Remove<&CarAudio::OnHUDEvent>(this);
  OnDestroyed();
}

void CarAudio::OnHUDEvent(const EngineHUDEvent& event) {
  if (!_isEnabled) return;
  if (event.eventType == HUD_EVENT_TYPE::wonLevel || event.eventType == HUD_EVENT_TYPE::lostLevel) OnRaceFinished();
  else if (event.eventType == HUD_EVENT_TYPE::startCarAudio && !_raceStarted) OnRaceIntroFinished();
}

void CarAudio::OnRaceIntroFinished() {
  _raceStarted = true;
  _idleRevUp = false;  // if it stayed true, idling would be silent throughout the race
  _idleRevVolume = 1;
  _raceStartedJumping = _car && _car->IsJumping();
  SetState(_raceStartedJumping ? DrivingState::Jumping : DrivingState::Starting);
}

void CarAudio::OnRaceFinished() {
  _raceStarted = false;
  StopAllSounds();
  StopSoundsLater();
}

void CarAudio::EachFrame() {
  if (AudioManager::IsAudioEnabled()) {
    _isEnabled = true;
    if (_raceStarted) UpdateDrivingState();
    StopRoarOfShortBoost();
    OnUpdate();
  } else if (_isEnabled) {
    _isEnabled = false;
    engine::LogInfo("CarAudio::AudioManager.IsAudioEnabled is false");
    StopAllSounds();
    StopSoundsLater();
    _state = _previousState = DrivingState::None;  // makes the sounds restart when audio is enabled again
    _carSurfaceFirstCheck = false;
  }
}

// ---- driving states

void CarAudio::UpdateDrivingState() {
  if (!_car || !_handling) return;
  _previousSpeedRatio = _speedRatio;
  _speedRatio = Clamp01(_handling->CurrentSpeedRatio() / FullSpeedRatio);
  _boostingTime += Timers::GameDT();
  SetState(AdvanceState());
}

CarAudio::DrivingState CarAudio::AdvanceState() {
  const bool hasHitObstacle = _car->DidCrash && !_car->DidFallThroughLevel;  // falls off the road have no sound of a crash
  if (hasHitObstacle) return DrivingState::Crashing;
  _timeValue = std::min(_timeValue + Timers::GameDT() / TimeDuration, 1.f);  // reaches 1 after three minutes of driving
  _raceStartedJumping &= !_handling->IsTouchingGround();
  if (_car->IsJumping() || _raceStartedJumping) return DrivingState::Jumping;
  switch (_state) {
    case DrivingState::Starting: return AdvanceWhileStarting();
    case DrivingState::Crashing: return DrivingState::Starting;
    case DrivingState::Idling: return _speedRatio > IdlingRatio ? DrivingState::Starting : DrivingState::Idling;
    default:
      if (_handling->IsBoosting()) return _state;  // the function Boost() has set the state, which lasts until the boost ends
      if (_speedRatio <= IdlingRatio) return DrivingState::Idling;
      return _speedRatio >= AcceleratingRatio ? DrivingState::Accelerating : DrivingState::Starting;
  }
}

CarAudio::DrivingState CarAudio::AdvanceWhileStarting() {
  PauseStartingSoundWithGame();
  const float timeScale = Timers::GameTimeScale();
  if (timeScale > 0) _startingTime += Timers::GameDT() / timeScale;  // real time, since slow motion doesn't slow the sound down
  if (_speedRatio < IdlingRatio || _previousSpeedRatio - _speedRatio > SpeedStartingDiff) return DrivingState::Idling;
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

void CarAudio::TransitionToDriving() const {
  AudioManager::TransitionToSnapshot(
      AudioManager::isInTunnel() ? AudioManager::AudioSnapshot::TunnelGameplay : AudioManager::AudioSnapshot::Gameplay);
}

// ---- the start of each state: SetState calls the function of that name once

void CarAudio::Idling() {
  StopPreviousStateSound();
  if (!CanPlay()) return;
  TransitionToDriving();
  Play(Sounds().EngineIdle());
  if (_previousState == DrivingState::Starting) {  // the driver is on the throttle, about to pull away
    constexpr float pullAwayRevs = .45f;           // position of the rev counter's needle, 0 to 1
    Sounds().EngineRevUp()->SetVolume(1, _vehicleObject);
    PlayWithParameter(Sounds().EngineRevUp(), ParamSpeed, pullAwayRevs);
  }
  UpdateIdleVolume();
}

void CarAudio::Starting() {
  StopPreviousStateSound();
  _startingTime = _timeValue = 0;
  _startingPaused = false;
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const bool isPaused = race && race->EngineState() == ENGINESTATE::paused;
  if (!isPaused) TransitionToDriving();  // the pause menu has a mix of its own
  Play(Sounds().EngineStart());
  const std::string start = AudioManager::EngineGroupPath + "_" + AudioManager::engineGroup() + "_Start";
  if (auto container = AudioManager::GetAudioComponent<engine::AudioContainer>(start))
    _engineStartingDuration = container->length - 1;  // the next sound begins a second before this one ends
  StartWindAndTyres();
}

void CarAudio::Accelerating() {
  StopPreviousStateSound();
  if (!_vehicleObject) return;
  if (!AudioManager::isSlowMotion()) TransitionToDriving();
  _raceStartedJumping = false;
  Play(Sounds().EngineAcceleration());
  UpdateParams();
  StartWindAndTyres();
}

void CarAudio::Boosting() {
  StopPreviousStateSound();
  if (!_vehicleObject) return;
  const bool continuesFuryBoost = _isFuryMode && _landedBoosting;  // avoids repeating the roar after each landing
  if (!continuesFuryBoost) PlayRoar();
  _boostingTime = 0;
  PlayWithParameter(Sounds().EngineBoost(), ParamSlipAngle, Drift());
}

void CarAudio::Crashing() {
  StopPreviousStateSound();
  StopSurface();
  if (!_vehicleObject) return;
  _timeValue = 0;
  Stop(Sounds().CarTravelWind(), Sounds().CarAirtimeWind(), Sounds().CarCollisionGrind());
  PlayWithParameter(Sounds().EngineCrash(), ParamSpeed, _speedRatio);
  SetParameter(Sounds().EngineCrash(), ParamSlipAngle, Drift());
  Play(Sounds().CarCollisionTerminal());
}

void CarAudio::Jumping() {
  StopPreviousStateSound();
  if (!_vehicleObject) return;
  AudioManager::TransitionToSnapshot(
      AudioManager::isInTunnel() ? AudioManager::AudioSnapshot::TunnelAirtime : AudioManager::AudioSnapshot::Airtime);
  Stop(Sounds().CarTravelWind());
  StopSurface();
  PlayAirtimeWind();
}

// ---- sounds while driving

void CarAudio::UpdateParams() {
  constexpr float maxEngineSpeed = .85f;  // share of the range of "Speed" that acceleration uses
  if (!CanPlay()) return;
  if (_state == DrivingState::Jumping) SetParameter(Sounds().CarAirtimeWind(), ParamSpeed, _speedRatio);
  else SetTravelWind();
  SetParameter(Sounds().EngineStart(), ParamPace, Pace());
  SetParameter(Sounds().EngineAcceleration(), ParamPace, Pace());
  SetParameter(Sounds().EngineBoost(), ParamPace, Pace());
  SetParameter(Sounds().EngineAcceleration(), ParamSpeed, Clamp01(_speedRatio * maxEngineSpeed));
  SetParameter(Sounds().EngineAcceleration(), ParamSlipAngle, Drift());
  SetParameter(Sounds().EngineAcceleration(), ParamTime, _timeValue);
  SetParameter(Sounds().EngineBoost(), ParamSlipAngle, Drift());
  SetParameter(Sounds().EngineBoost(), ParamTime, Clamp01(_boostingTime / FullBoostTime));
  SetParameter(Sounds().CarCollisionGrind(), ParamSpeed, _speedRatio);
  UpdateTyreParameters();
}

float CarAudio::Drift() const { return _handling ? _handling->DriftP() : 0; }

float CarAudio::Pace() const {
  return _car && _handling ? _handling->VelocityMagnitude() / (_car->GetTopSpeed() * BoostedTopSpeed) : 0;
}

void CarAudio::SetTravelWind() const {
  SetParameter(Sounds().CarTravelWind(), ParamSpeed, _speedRatio);
  SetParameter(Sounds().CarTravelWind(), ParamPace, Pace());
  SetParameter(Sounds().CarTravelWind(), ParamSlipAngle, Drift());
}

void CarAudio::UpdateTyreParameters() const {
  constexpr float skidSpeedOffset = .5f;  // tyres also skid loudly at low speed
  SetParameter(Sounds().CarSurfaceSkid(), ParamSpeed, _speedRatio + skidSpeedOffset);
  SetParameter(Sounds().CarSurfaceSkid(), ParamSlipAngle, Drift());
  SetParameter(Sounds().CarSurfaceRoll(), ParamSpeed, _speedRatio);
  SetParameter(Sounds().CarSurfaceRoll(), ParamPace, Pace());
  SetParameter(Sounds().CarSurfaceRoll(), ParamSlipAngle, Drift());
}

void CarAudio::UpdateIdleVolume() {
  if (!CanPlay()) return;
  constexpr float fadeOutRate = 20, fadeInRate = 6;  // share of the difference per second
  const float target = _idleRevUp ? 1 - _idleRevRatio : 1;
  _idleRevVolume = engine::Lerp(_idleRevVolume, target, engine::Clock::realDelta * (_idleRevUp ? fadeOutRate : fadeInRate));
  Sounds().EngineIdle()->SetVolume(_idleRevVolume, _vehicleObject);
}

void CarAudio::CheckWallGrinding() {
  if (!CanPlay()) return;
  const bool isGrinding = _handling && _handling->IsGrinding();
  if (isGrinding == _isWallGrinding) return;
  _isWallGrinding = isGrinding;
  if (!isGrinding) return Stop(Sounds().CarCollisionGrind());
  WallKnock(/*force=*/.2f, /*impactPoint=*/{});
  PlayWithParameter(Sounds().CarCollisionGrind(), ParamSpeed, _speedRatio);
}

void CarAudio::StartWindAndTyres() {
  if (!_isEnabled || _carSurfaceFirstCheck) return;
  _carSurfaceFirstCheck = true;
  PlayTravelWind();
  PlaySurface();
}

void CarAudio::PlayTravelWind() {
  if (!_raceStarted) return;
  Play(Sounds().CarTravelWind());
  SetTravelWind();
}

void CarAudio::PlayAirtimeWind() {
  if (!_vehicleObject) return;
  Play(Sounds().CarAirtimeWind());
  if (_state == DrivingState::Jumping) SetParameter(Sounds().CarAirtimeWind(), ParamSpeed, _speedRatio);
}

static const char* GetSurfaceValue(RoadSurfaceType type) {
  switch (type) {
    case RoadSurfaceType::Dirt: return "Dirt";
    case RoadSurfaceType::Water: return "Water";
    case RoadSurfaceType::Ice: return "Snow";
    default: return "Tarmac";
  }
}

void CarAudio::SelectSurface(Row<DAudio> sound) const { sound->Switch(GetSurfaceValue(_currentSurface), _vehicleObject); }

void CarAudio::PlaySurface() {
  SelectSurface(Sounds().CarSurfaceSkid());
  Play(Sounds().CarSurfaceSkid());
  SelectSurface(Sounds().CarSurfaceRoll());
  Play(Sounds().CarSurfaceRoll());
  UpdateTyreParameters();
}

void CarAudio::StopSurface() { Stop(Sounds().CarSurfaceSkid(), Sounds().CarSurfaceRoll()); }

void CarAudio::SwapSurface() {
  const bool areTyresHeard =
      _state == DrivingState::Starting || _state == DrivingState::Accelerating || _state == DrivingState::Boosting;
  if (!_isEnabled || !areTyresHeard) return;
  StopSurface();
  PlaySurface();
}

// ---- stopping

// Doesn't stop the rev limiter and the revving down, which end with the state Idling, nor the loop of fury mode, which StopFuryMode
// ends.
void CarAudio::StopAllSounds() {
  auto& s = Sounds();
  Stop(s.CarBoost(), s.CarCollision(), s.CarCollisionAI(), s.CarTravelWind(), s.CarAirtimeWind(), s.CarSurfaceSkid(),
      s.CarSurfaceRoll(), s.CarCollisionLand(), s.CarCollisionGrind());
  Stop(s.EngineStart(), s.EngineBoost(), s.EngineAcceleration(), s.EngineOffRamp(), s.EngineLand(), s.EngineDrift(),
      s.EngineCrash(), s.EngineRevUp(), s.EngineIdle());
}

// Makes sure that the wind ends, too: repeats StopAllSounds until no wind is heard any more. Runs on the audio host, since the car
// may return to its pool meanwhile.
void CarAudio::StopSoundsLater() {
  if (Ref<engine::AudioHost> host = engine::AudioHost::Find(); host && host->object->IsActive())
    _stopCoroutine = host->StartRoutine(StopSoundsCoroutine());
}

engine::Routine CarAudio::StopSoundsCoroutine() {
  co_await engine::Seconds(.5f);
  while (Sounds().CarTravelWind()->IsPlaying(_vehicleObject) || Sounds().CarAirtimeWind()->IsPlaying(_vehicleObject)) {
    co_await engine::Seconds(.1f);
    StopAllSounds();
  }
}

}  // namespace KovraAudio
