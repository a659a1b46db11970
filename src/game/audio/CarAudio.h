#pragma once
#include "engine/core/EnumNames.h"
#include "engine/core/Routine.h"
#include "engine/core/Transform.h"
#include "game/audio/DAudio.h"
#include "game/vehicle/physics/RoadSurface.h"

struct EngineHUDEvent;
namespace Data_AudioTypes {
class SheetSounds;
}
namespace KovraEngine {
class DriftCar;
class DriftHandling;
}  // namespace KovraEngine

namespace KovraAudio {

// The sounds of one car, all heard from its vehicle: what it does each frame decides how its engine, wind and tyres sound, and
// the car tells of what happens to it. It begins with the race's message startCarAudio and ends with the race. What of this a
// car has, PlayerCarAudio and OpponentCarAudio say.
//   CarAudio.cpp        from frame to frame: how it drives
//   CarAudioEvents.cpp  what happens to it
class CarAudio : public engine::Component {
 public:
  ENUM_IN_CLASS(DrivingState, None, Starting, Accelerating, Boosting, Jumping, Crashing, Idling)

  bool IsCarAudioEnabled = true;  // follows AudioManager::IsAudioEnabled

  void Initialize();  // as its car is set up
  DrivingState State() const { return _state; }

  virtual void Rev(float revMagnitude, bool revUp, bool isIntro);  // before the race; 0 to 1
  virtual void Boost();
  virtual void Brake();
  virtual void StartFuryMode();
  virtual void StopFuryMode();
  virtual void Landing(float force, bool playCollisionSound);
  virtual void WallKnock(float force, engine::Vector3 impactPoint);
  virtual void CarKnock(float force, engine::Vector3 impactPoint, bool isBigVehicle);
  virtual void Takedown(bool isFinalHit, engine::Ref<KovraEngine::DriftCar> targetCar);
  virtual void WallGrind(float, engine::Vector3) {}  // heard from frame to frame instead
  virtual void CivilianCollision(engine::Ref<engine::SceneObject> target, float force);
  virtual void Respawn();

  void EachFrame() override;
  void AtDestruction() override;

 protected:
  static constexpr const char *ParamSpeed = "Speed", *ParamSlipAngle = "SlipAngle", *ParamTime = "time", *ParamForce = "force";
  static constexpr const char* ParamPace = "Pace";  // share of the speed that the longest boost brings

  static Data_AudioTypes::SheetSounds& Sounds();

  virtual void OnInitialized() {}
  virtual void OnUpdate() {}
  virtual void OnDestroyed() {}
  virtual void OnRaceIntroFinished();
  virtual void OnRaceFinished();

  // Each begins a state.
  virtual void Idling();
  virtual void Starting();
  virtual void Accelerating();
  virtual void Boosting();
  virtual void Crashing();
  virtual void Jumping();

  virtual void UpdateParams();
  virtual void PlaySurface();
  virtual void StopSurface();
  virtual void PlayTravelWind();
  virtual void PlayAirtimeWind();
  void UpdateIdleVolume();
  void CheckWallGrinding();
  void SwapSurface();  // the tyres are on _currentSurface now
  void SetState(DrivingState state);

  bool CanPlay() const { return IsCarAudioEnabled && _vehicleObject; }
  bool IsRacing() const { return CanPlay() && _raceStarted; }
  // Without a vehicle nothing, or it would be for all cars.
  void Play(Row<DAudio> sound) const {
    if (_vehicleObject) sound->Play(_vehicleObject);
  }
  void Stop(Row<DAudio> sound) const {
    if (_vehicleObject) sound->Stop(_vehicleObject);
  }
  void Set(Row<DAudio> sound, const char* parameter, float value) const {
    if (_vehicleObject) sound->SetParameter(parameter, value, _vehicleObject);
  }

  DrivingState _state = DrivingState::None, _previousState = DrivingState::None;
  bool _raceStarted = false;
  bool _raceStartedJumping = false;  // in the air since the start
  bool _isWallGrinding = false;
  Kovra::RoadSurfaceType _currentSurface = Kovra::RoadSurfaceType::Asphalt;
  engine::Ref<KovraEngine::DriftCar> _car;
  engine::Ref<KovraEngine::DriftHandling> _handling;
  engine::Ref<engine::SceneObject> _vehicleObject;  // where all of it is heard from

 private:
  static constexpr float BoostedTop = 1.4f;        // times the top speed
  static constexpr float BoostIsMeant = .25f;      // s until its roar goes on to the end, however it ends
  static constexpr float BlowLasts = .5f;          // s
  static constexpr float BoostSettles = 8;         // s until "time" is 1 in a boost
  static constexpr float TimeDuration = 180;       // s at 60 frames a second until "time" is 1
  static constexpr float SpeedStartingDiff = .2f;  // a fall of the speed ratio that ends the engine's start

  void OnHUDEvent(const EngineHUDEvent& event);
  void UpdateDrivingState();
  DrivingState NextState();
  DrivingState NextWhileStarting();
  void TransitionToDriving() const;  // of the mix
  void StopStateSound();             // of the state before
  void EndFlight();
  void CheckFirstSurface();
  float Pace() const;
  void SetTravelWind() const;
  void SetSurface() const;
  void SwitchSurface(Row<DAudio> sound) const;
  void PlayWith(Row<DAudio> sound, const char* parameter, float value) const {
    Play(sound);
    Set(sound, parameter, value);
  }
  void Roar();
  void SilenceBoostCutShort();
  void StopAllSounds();
  void StopSoundsLater();
  engine::Routine StopSoundsCoroutine();

  float _idleRevRatio = 0, _idleRevVolume = 1;
  bool _idleRevUp = false;
  float _speedRatio = 0, _previousSpeedRatio = 0;           // 1 from 65% of the top speed on
  float _startingTime = 0, _engineStartingDuration = 2.5f;  // s
  bool _startingPaused = false;                             // game time stands still
  float _timeValue = 0;                                     // how long it has driven without a break, 0 to 1
  float _boostingTime = 0;                                  // s since a boost began
  bool _carSurfaceFirstCheck = false;                       // wind and tyres were begun
  bool _landedBoosting = false, _isFuryMode = false;
  double _boostedAt = -1;   // real time of the last boost outside the race
  double _roarsSince = -1;  // real time
  double _knockedAt = -1;   // real time of the last blow of a wall that was heard
  float _lastKnock = 0;     // how hard it was
  engine::Ref<engine::RunningRoutine> _stopCoroutine;
};

}  // namespace KovraAudio
