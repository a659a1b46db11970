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

struct RevOptions {
  bool revUp = false;    // the driver is pressing the throttle
  bool isIntro = false;  // during the presentation of the opponents, which is quieter
};

// The sounds of one car, all positioned at its vehicle. Engine, wind and tyres follow the car's state in each frame; the car
// reports boosts, collisions and other events. The driving sounds begin with the race's event startCarAudio and end with the race;
// before it, only the idling engine, revs and boosts are heard. PlayerCarAudio and OpponentCarAudio decide which of them are heard.
//   CarAudio.cpp        driving states, updated each frame
//   CarAudioEvents.cpp  actions of the driver, and collisions
class CarAudio : public engine::Component {
 public:
  ENUM_IN_CLASS(DrivingState, None, Starting, Accelerating, Boosting, Jumping, Crashing, Idling)

  void Initialize();  // called when the car is set up
  DrivingState State() const { return _state; }
  bool IsCarAudioEnabled() const { return _isEnabled; }  // follows AudioManager::IsAudioEnabled

  virtual void Rev(float revMagnitude, RevOptions options = {});  // revs the engine before the race; revMagnitude: 0 to 1
  virtual void Boost();
  virtual void Brake();
  virtual void StartFuryMode();
  virtual void StopFuryMode();
  virtual void Landing(float force, bool playCollisionSound);  // force: 0 to 1
  virtual void WallKnock(float force, engine::Vector3 impactPoint);
  virtual void CarKnock(float force, engine::Vector3 impactPoint, bool isBigVehicle);
  virtual void Takedown(bool isFinalHit, engine::Ref<KovraEngine::DriftCar> targetCar);  // isFinalHit: the target is wrecked
  virtual void CivilianCollision(engine::Ref<engine::SceneObject> target, float force);
  virtual void Respawn();

  void EachFrame() override;
  void AtDestruction() override;

 protected:
  static constexpr const char *ParamSpeed = "Speed", *ParamSlipAngle = "SlipAngle", *ParamTime = "time", *ParamForce = "force";
  static constexpr const char* ParamPace = "Pace";  // speed relative to the maximum in a boost

  static Data_AudioTypes::SheetSounds& Sounds();

  virtual void OnInitialized() {}
  virtual void OnUpdate() {}
  virtual void OnDestroyed() {}
  virtual void OnRaceIntroFinished();
  virtual void OnRaceFinished();

  // Called when the car enters the state of that name. CarAudio's own versions also switch the mixer: they run only for the
  // player's car, since OpponentCarAudio overrides them all.
  virtual void Idling();
  virtual void Starting();
  virtual void Accelerating();
  virtual void Boosting();
  virtual void Crashing();
  virtual void Jumping();

  virtual void UpdateParams();
  virtual void PlaySurface();  // starts the sounds of the tyres on the current surface
  virtual void StopSurface();
  virtual void PlayTravelWind();
  virtual void PlayAirtimeWind();
  void UpdateIdleVolume();
  void CheckWallGrinding();
  void SwapSurface();  // restarts the tyre sounds for _currentSurface
  void SetState(DrivingState state);

  bool CanPlay() const { return _isEnabled && _vehicleObject; }
  bool IsRacing() const { return CanPlay() && _raceStarted; }
  // These do nothing without a vehicle object, since a null object would affect the sounds of all cars.
  void Play(Row<DAudio> sound) const {
    if (_vehicleObject) sound->Play(_vehicleObject);
  }
  template <class... Sounds> void Stop(Sounds... sounds) const {
    if (_vehicleObject) (sounds->Stop(_vehicleObject), ...);
  }
  void SetParameter(Row<DAudio> sound, const char* parameter, float value) const {
    if (_vehicleObject) sound->SetParameter(parameter, value, _vehicleObject);
  }

  DrivingState _state = DrivingState::None;
  DrivingState _previousState = DrivingState::None;
  bool _raceStarted = false;
  bool _raceStartedJumping = false;  // the car has been in the air since the start
  bool _isWallGrinding = false;
  Kovra::RoadSurfaceType _currentSurface = Kovra::RoadSurfaceType::Asphalt;
  engine::Ref<KovraEngine::DriftCar> _car;
  engine::Ref<KovraEngine::DriftHandling> _handling;
  engine::Ref<engine::SceneObject> _vehicleObject;  // position of all these sounds

 private:
  static constexpr float BoostedTopSpeed = 1.4f;          // times the top speed
  static constexpr float MinBoostTime = .25f;             // s; the roar of a shorter boost is cut off
  static constexpr float KnockCooldown = .5f;             // s after a knock in which weaker knocks make no sound
  static constexpr float FullBoostTime = 8;               // s of boost until the parameter "time" reaches 1
  static constexpr float TimeDuration = 180;              // s of driving until the parameter "time" reaches 1
  static constexpr float SpeedStartingDiff = .2f;         // drop of the speed ratio within a frame that ends the starting state
  static constexpr float DefaultStartingDuration = 2.5f;  // s; used if the length of the starting sound is unknown
  // Ratios of speed
  static constexpr float FullSpeedRatio = .65f;    // share of the top speed that counts as full speed: _speedRatio is 1
  static constexpr float IdlingRatio = .1f;        // share of full speed below which a car idles
  static constexpr float AcceleratingRatio = .3f;  // share of full speed below which a car is still starting

  void ResetRaceState();
  void OnHUDEvent(const EngineHUDEvent& event);
  void UpdateDrivingState();
  DrivingState AdvanceState();          // returns the state for this frame
  DrivingState AdvanceWhileStarting();  // the same for a car that is in the state Starting
  void PauseStartingSoundWithGame();
  void TransitionToDriving() const;  // switches the mixer to the driving snapshot
  void StopPreviousStateSound();
  void EndAirtimeSounds();
  void StartWindAndTyres();  // only the first call after a start or respawn has an effect
  float Drift() const;       // 0 to 1
  float Pace() const;        // see ParamPace
  void SetTravelWind() const;
  void UpdateTyreParameters() const;
  void SelectSurface(Row<DAudio> sound) const;  // chooses the sound's variant for the current surface
  void PlayWithParameter(Row<DAudio> sound, const char* parameter, float value) const {
    Play(sound);
    SetParameter(sound, parameter, value);
  }
  void PlayRoar();
  void StopRoarOfShortBoost();
  void StopAllSounds();
  void StopSoundsLater();  // repeats StopAllSounds until no wind is heard any more
  engine::Routine StopSoundsCoroutine();

  bool _isEnabled = true;

  // Revving
  float _idleRevRatio = 0;   // position of the rev counter's needle, 0 to 1
  float _idleRevVolume = 1;  // volume of the idling engine
  bool _idleRevUp = false;   // the driver is revving up

  // Driving
  float _speedRatio = 0;                                    // 0 to 1, see FullSpeedRatio
  float _previousSpeedRatio = 0;                            // in the last frame
  float _startingTime = 0;                                  // real time in s since the car entered the state Starting
  float _engineStartingDuration = DefaultStartingDuration;  // time in s after which the starting state ends
  bool _startingPaused = false;                             // the starting sound is paused together with the game
  float _timeValue = 0;                                     // time driven since the last start or crash, 0 to 1
  bool _carSurfaceFirstCheck = false;                       // the sounds of wind and tyres have been started

  // Boost
  float _boostingTime = 0;       // s since the boost began
  bool _landedBoosting = false;  // the car was boosting when it last landed
  bool _isFuryMode = false;
  // Real times in s, minus infinity if there is none. The first recognises a boost before the race that continues, the second cuts
  // off the roar of a short boost.
  double _lastBoostTime = -engine::Infinity;
  double _roarStartedAt = -engine::Infinity;

  // Knocks against walls
  double _lastKnockTime = -engine::Infinity;  // real time in s of the last audible knock
  float _lastKnockForce = 0;                  // its force

  engine::Ref<engine::RunningRoutine> _stopCoroutine;  // runs StopSoundsCoroutine
};

}  // namespace KovraAudio
