#include "game/audio/CarAudio.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref;

namespace KovraAudio {

REGISTER(CarAudio);

void CarAudio::Initialize() {
  _car = object->Get<KovraEngine::DriftCar>();
  _handling = object->Get<KovraEngine::DriftHandling>();
  _vehicleObject = _car && _car->vehicle ? _car->vehicle->object : nullptr;
  ResetRaceState();
  GameEvents::EngineHUDEventTriggered.Remove<&CarAudio::OnHUDEvent>(this);  // subscribed if the car has been set up before
  GameEvents::EngineHUDEventTriggered.Add<&CarAudio::OnHUDEvent>(this);
  OnInitialized();
}

// Deletes the state of the previous race, since cars are reused.
void CarAudio::ResetRaceState() {
  if (_stopCoroutine) _stopCoroutine->Stop();
  _raceStarted = false;

  // Driving states
  _state = _previousState = DrivingState::None;
  _speedRatio = _previousSpeedRatio = 0;
  _startingTime = _timeValue = 0;
  _engineStartingDuration = DefaultStartingDuration;
  _startingPaused = _raceStartedJumping = false;

  // Driving sounds
  _areWindAndTiresStarted = _isWallGrinding = false;
  _currentSurface = Kovra::RoadSurfaceType::Asphalt;

  // Revving
  _idleRevUp = false;
  _idleRevRatio = 0;
  _idleRevVolume = 1;

  // Boosts
  _landedBoosting = _isFuryMode = false;
}

void CarAudio::AtDestruction() {
  if (_stopCoroutine) _stopCoroutine->Stop();
  GameEvents::EngineHUDEventTriggered.Remove<&CarAudio::OnHUDEvent>(this);
  OnDestroyed();
}

// ---- the race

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
  SilenceCar();
}

void CarAudio::EachFrame() {
  const bool wasEnabled = std::exchange(_isEnabled, AudioManager::IsAudioEnabled());
  if (_isEnabled) {
    if (_raceStarted) UpdateDrivingState();
    StopRoarOfShortBoost();
    OnUpdate();
  } else if (wasEnabled) {
    OnAudioDisabled();
  }
}

void CarAudio::OnAudioDisabled() {
  engine::LogInfo("CarAudio::AudioManager.IsAudioEnabled is false");
  SilenceCar();
  _state = _previousState = DrivingState::None;  // makes the sounds restart when audio is enabled again
  _areWindAndTiresStarted = false;
}

// ---- playing and stopping

Data_AudioTypes::SheetSounds& CarAudio::Sounds() { return Data_Audio::sounds(); }

void CarAudio::Play(Row<DAudio> sound, std::initializer_list<Parameter> parameters) const {
  if (!_vehicleObject) return;
  sound->Play(_vehicleObject);
  SetParameters(sound, parameters);
}

void CarAudio::SetParameters(Row<DAudio> sound, std::initializer_list<Parameter> parameters) const {
  if (!_vehicleObject) return;
  for (const Parameter& parameter : parameters) sound->SetParameter(parameter.name, parameter.value, _vehicleObject);
}

// Stops all sounds except those that end by themselves: the rev limiter and revving down with the state Idling, and the loop of
// fury mode with StopFuryMode.
void CarAudio::StopDrivingSounds() {
  auto& s = Sounds();
  Stop(s.CarBoost(), s.CarCollision(), s.CarCollisionAI(), s.CarTravelWind(), s.CarAirtimeWind(), s.CarSurfaceSkid(),
      s.CarSurfaceRoll(), s.CarCollisionLand(), s.CarCollisionGrind());
  Stop(s.EngineStart(), s.EngineBoost(), s.EngineAcceleration(), s.EngineOffRamp(), s.EngineLand(), s.EngineDrift(),
      s.EngineCrash(), s.EngineRevUp(), s.EngineIdle());
}

// The routine runs on the audio host, since the car may return to its pool meanwhile.
void CarAudio::SilenceCar() {
  StopDrivingSounds();
  const Ref<engine::AudioHost> host = engine::AudioHost::Find();
  if (host && host->object->IsActive()) _stopCoroutine = host->StartRoutine(StopSoundsCoroutine());
}

engine::Routine CarAudio::StopSoundsCoroutine() {
  co_await engine::Seconds(.5f);
  while (Sounds().CarTravelWind()->IsPlaying(_vehicleObject) || Sounds().CarAirtimeWind()->IsPlaying(_vehicleObject)) {
    co_await engine::Seconds(.1f);
    StopDrivingSounds();
  }
}

}  // namespace KovraAudio
