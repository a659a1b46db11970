#pragma once
#include <initializer_list>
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
//   CarAudio.cpp         the start and the end of all sounds
//   CarAudioStates.cpp   driving states, updated each frame
//   CarAudioDriving.cpp  wind, tyres, and how speed and drifts change the sounds
//   CarAudioEvents.cpp   actions of the driver, and collisions
class CarAudio : public engine::Component {
 public:
  ENUM_IN_CLASS(DrivingState, None, Starting, Accelerating, Boosting, Jumping, Crashing, Idling)

  void Initialize();  // called when the car is set up
  DrivingState State() const { return _state; }
  bool IsCarAudioEnabled() const { return _isEnabled; }  // follows AudioManager::IsAudioEnabled

  // ---- actions of the driver
  virtual void Rev(float revMagnitude, RevOptions options = {});  // revs the engine before the race; revMagnitude: 0 to 1
  virtual void Boost();
  virtual void Brake();
  virtual void StartFuryMode();
  virtual void StopFuryMode();
  virtual void Respawn();

  // ---- collisions. A force of 1 is a hard hit. All sounds come from the vehicle, wherever the impactPoint is.
  virtual void Landing(float force, bool playCollisionSound);
  virtual void WallKnock(float force, engine::Vector3 impactPoint);
  virtual void WallGrind(float, engine::Vector3) {}  // silent, since UpdateWallGrinding plays the sound
  virtual void CarKnock(float force, engine::Vector3 impactPoint, bool isBigVehicle);
  virtual void Takedown(bool isFinalHit, engine::Ref<KovraEngine::DriftCar> targetCar);  // isFinalHit: the target is wrecked
  virtual void CivilianCollision(engine::Ref<engine::SceneObject> target, float force);

  void EachFrame() override;
  void AtDestruction() override;

 protected:
  virtual void OnInitialized() {}
  virtual void OnUpdate() {}  // called in each frame while audio is enabled
  virtual void OnDestroyed() {}
  virtual void OnRaceIntroFinished();
  virtual void OnRaceFinished();

  // ---- Called when the car enters the state of that name. CarAudio's own versions also switch the mixer: they run only for the
  // player's car, since OpponentCarAudio overrides them all.
  virtual void Idling();
  virtual void Starting();
  virtual void Accelerating();
  virtual void Boosting();
  virtual void Crashing();
  virtual void Jumping();

  // ---- wind and tyres
  virtual void PlaySurface();  // starts the sounds of the tyres on the current surface
  virtual void StopSurface();
  virtual void PlayTravelWind();
  virtual void PlayAirtimeWind();

  // ---- updates in each frame, called by PlayerCarAudio
  virtual void UpdateParams();  // adapts the sounds to speed and drifts
  void UpdateIdleVolume();
  void UpdateWallGrinding();
  void SwapSurface(Kovra::RoadSurfaceType surface);  // switches the tyre sounds to this surface

  engine::Ref<KovraEngine::DriftCar> _car;
  engine::Ref<KovraEngine::DriftHandling> _handling;
  bool _raceStarted = false;

 private:
  // ---- playing. These functions do nothing without a vehicle object, since a null object would affect the sounds of all cars.
  struct Parameter {
    const char* name;
    float value;
  };
  static constexpr const char* ParamSpeed = "Speed";
  static constexpr const char* ParamPace = "Pace";  // speed relative to the maximum in a boost
  static constexpr const char* ParamSlipAngle = "SlipAngle";
  static constexpr const char* ParamTime = "time";
  static constexpr const char* ParamForce = "force";

  static Data_AudioTypes::SheetSounds& Sounds();
  void Play(Row<DAudio> sound, std::initializer_list<Parameter> parameters = {}) const;
  void SetParameters(Row<DAudio> sound, std::initializer_list<Parameter> parameters) const;
  template <class... Sounds> void Stop(Sounds... sounds) const {
    if (_vehicleObject) (sounds->Stop(_vehicleObject), ...);
  }
  bool CanPlay() const { return _isEnabled && _vehicleObject; }
  bool IsRacing() const { return CanPlay() && _raceStarted; }

  engine::Ref<engine::SceneObject> _vehicleObject;  // position of all these sounds
  bool _isEnabled = true;

  // ---- start and end
  void ResetRaceState();
  void OnHUDEvent(const EngineHUDEvent& event);
  void OnAudioDisabled();
  void SilenceCar();  // stops the driving sounds, and repeats this until no wind is heard any more
  void StopDrivingSounds();
  engine::Routine StopSoundsCoroutine();

  engine::Ref<engine::RunningRoutine> _stopCoroutine;  // runs StopSoundsCoroutine

  // ---- driving states
  void UpdateDrivingState();
  DrivingState AdvanceState();          // returns the state for this frame
  DrivingState AdvanceWhileStarting();  // the same for a car that is in the state Starting
  void SetState(DrivingState state);
  void PauseStartingSoundWithGame();
  void StopPreviousStateSound();
  void EndAirtimeSounds();

  static constexpr float DefaultStartingDuration = 2.5f;  // s; used if the length of the starting sound is unknown
  DrivingState _state = DrivingState::None;
  DrivingState _previousState = DrivingState::None;
  float _speedRatio = 0;                                    // 0 to 1, which is reached at 65% of the top speed
  float _previousSpeedRatio = 0;                            // in the last frame
  float _startingTime = 0;                                  // real time in s since the car entered the state Starting
  float _engineStartingDuration = DefaultStartingDuration;  // time in s after which the starting state ends
  bool _startingPaused = false;                             // the starting sound is paused together with the game
  bool _raceStartedJumping = false;                         // the car has been in the air since the start
  float _timeValue = 0;                                     // time driven since the last start or crash, 0 to 1

  // ---- driving sounds
  float Drift() const;       // 0 to 1
  float Pace() const;        // see ParamPace
  void StartWindAndTires();  // only the first call after a start or respawn has an effect
  void UpdateTravelWind() const;
  void UpdateTires() const;
  void SelectSurface(Row<DAudio> sound) const;  // chooses the sound's variant for the current surface

  bool _areWindAndTiresStarted = false;
  bool _isWallGrinding = false;
  Kovra::RoadSurfaceType _currentSurface = Kovra::RoadSurfaceType::Asphalt;

  // ---- revving
  void ChangeRevDirection(RevOptions options);

  bool _idleRevUp = false;   // the driver is revving up
  float _idleRevRatio = 0;   // position of the rev counter's needle, 0 to 1
  float _idleRevVolume = 1;  // volume of the idling engine

  // ---- boosts
  void PlayRoar();
  void StopRoarOfShortBoost();

  float _boostingTime = 0;                    // s since the boost began
  bool _landedBoosting = false;               // the car was boosting when it last landed
  bool _isFuryMode = false;                   // the car boosts all the time
  double _lastBoostTime = -engine::Infinity;  // real time in s of the last call of Boost before the race
  double _roarStartedAt = -engine::Infinity;  // real time in s; minus infinity once the boost has ended

  // ---- knocks against walls
  double _lastKnockTime = -engine::Infinity;  // real time in s of the last audible knock
  float _lastKnockForce = 0;                  // its force
};

}  // namespace KovraAudio
