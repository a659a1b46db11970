#pragma once
#include <algorithm>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>
#include "core/pooling/PooledObject.h"
#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "engine/core/Transform.h"
#include "game/data/races/DStatsTracking.h"
#include "game/race/takedowns/CarDamage.h"
#include "game/vehicle/physics/CloseCalls.h"
#include "game/vehicle/physics/DriftCarOptions.h"
#include "game/vehicle/physics/StateSnapshot.h"
#include "game/vehicle/physics/TyreMarks.h"

class AISteeringNode;
namespace engine {
class Collider;
class ParticleSystem;
}  // namespace engine
namespace KovraAudio {
class CarAudio;
}

namespace KovraEngine {

class AIEscort;
class AISteering;
class CarCollisionResolver;
class CarInput;
class CarStabiliser;
class CarUpgradeData;
class CivilianCar;
class DriftHandling;
class GhostDriver;
class RaceOpponentLogic;
class TakedownOpponentLogic;
class TrackPiece;
namespace Vehicles {
class Vehicle;
}

// A car in the race: the player's, a rival's or a ghost's. It owns its body, handling, input and collision response, and holds its
// state in the race: position, progress, health and respawn point.
//   DriftCar.cpp          change of drivers, collisions with other cars, reuse from the pool
//   DriftCarSetup.cpp     set-up for a race
//   DriftCarOpponent.cpp  strength and behaviour of opponents
//   DriftCarFrame.cpp     work of each frame: steering, statistics, close calls
//   DriftCarTrack.cpp     progress along the track
//   DriftCarLap.cpp       lap time and finish
//   DriftCarDamage.cpp    health, crashes, takedowns, invincibility
//   DriftCarEffects.cpp   smoke, spray, skid marks, lights, sparks
//   DriftCarOffTrack.cpp  detection of cars that have left the level or drive the wrong way
//   DriftCarRespawn.cpp   respawning
//   DriftCarRewind.cpp    going back to an earlier moment of the race
class DriftCar : public PooledObject {
 public:
  ENUM_IN_CLASS(DRIVERTYPE, Player, AI, Ghost)

  static engine::Static<engine::Event<>> TakenDownEvent;  // raised for any car
  static engine::Static<engine::Event<engine::Vector3>> PlayerRespawned;
  engine::Event<engine::Vector3> DidRespawn;  // argument: respawn position
  engine::Event<engine::Ref<DriftCar>> Crashed;
  engine::Event<engine::Ref<DriftCar>> SetupComplete;

  // ---- set-up
  void Setup(DRIVERTYPE driverType, const CarSetup& setup);
  // carPI: difference from the player's PI; in endless takedown races, the number of opponents so far.
  // difficulty: 0 to 100, by default that of the race.
  void SetOpponentStats(int carPI, int takedownHits, engine::Shared<CarUpgradeData> data);
  void SetOpponentStats(int carPI, int takedownHits, engine::Shared<CarUpgradeData> data, float difficulty);
  void SetupAsTakedownTarget();
  void SetupAsRaceOpponent();
  void Reset() override;  // returns to the start position; called by the pool
  void ResetState();      // repairs the car and resets its progress
  engine::Vector3 InitialSpawnPosition{0};
  engine::Quaternion InitialSpawnRotation{1, 0, 0, 0};
  int GridPosition = 0;  // place at the start, from 0

  // ---- driver
  void SwitchToAiControlled(AiControlOptions options = {});
  void SwitchToPlayerControlled();
  void SetAnimationControlled();  // a scripted animation moves the car until SetPhysicsControlled is called
  void SetPhysicsControlled();
  void SetAllowBoost(bool isAllowed);         // false also ends a boost and empties the meter
  bool IsReplayMode() const;                  // a recording moves the car
  engine::Ref<AISteering> Navigator() const;  // AI driver, whether or not it has control
  void collectInitialSteeringNodes();         // gives the navigator the road that exists so far
  void addNewTrackNodes(const std::vector<engine::Ref<AISteeringNode>>& nodes);
  // Type of the current driver. The player's car keeps the type AI after the AI has driven it.
  DRIVERTYPE driverType = DRIVERTYPE::Player;
  DRIVERTYPE finalDriverType = DRIVERTYPE::Player;  // type of driver that the results show
  bool IsPlayer = false;
  bool isTakedownTarget = false;
  bool allowBoost = true;
  bool allowBrake = true;
  float AIParityValue = 0;       // relative speed of a rival; positive if it is faster than the player
  engine::Shared<DGhost> ghost;  // describes the driver and the car, also the player's
  engine::Shared<RaceOpponent> opponentData;

  // ---- car and components
  engine::Ref<CarInput> CInput() const { return _primaryInput; }
  engine::Ref<DriftHandling> Handling() const { return _handling; }
  engine::Ref<KovraAudio::CarAudio> Audio() const { return _audio; }
  engine::Ref<KovraEngine::GhostDriver> GhostDriver() const { return _ghostDriver; }
  const std::vector<engine::Ref<engine::Collider>>& Colliders() const { return _colliders; }
  int PI() const { return pi; }
  int UpgradeLevel() const;               // upgrade level of the player's car; 0 for other cars
  float GetTopSpeed() const;              // m/s
  float GetLocalizedVisualSpeed() const;  // km/h or mph
  bool IsInFuryMode() const;
  engine::Ref<Vehicles::Vehicle> vehicle;
  engine::Ref<CarCollisionResolver> collisionResolver;
  engine::Ref<CarStabiliser> stabiliser;
  // Behaviour of an opponent: only the component for its role is set.
  engine::Ref<TakedownOpponentLogic> TDLogic;
  engine::Ref<RaceOpponentLogic> ROLogic;
  engine::Ref<AIEscort> EscortLogic;
  engine::Shared<CarUpgradeData> carUpgradeData;

  // ---- collisions with other cars
  void SetAllowCollisions(bool allow);
  void SetAllowCollisionsWithPlayer(bool allow);
  float DistanceToPlayer() const { return _distanceToPlayer; }  // m

  // ---- track
  struct TrackPositionSegmentData {
    engine::Ref<AISteeringNode> NodeFrom;
    engine::Ref<AISteeringNode> NodeTo;
    engine::Vector3 Position{0};
  };
  void CalculatePositionOnTrack(TrackProgressOptions options = {});
  static bool TryGetClosestTrackSegment(
      engine::Vector3 inPosition, engine::Ref<AISteeringNode> hintNode, TrackPositionSegmentData& segment);
  static bool TryGetPathSegmentPosition(engine::Vector3 inPosition, engine::Ref<AISteeringNode> prevNode,
      engine::Ref<AISteeringNode> nextNode, engine::Vector3& outPosition);
  // Places the car on the driving line, headStartProgress m along the track, or at the end of the road if the road isn't that long
  // yet. Uses the fallback if the road begins beyond that place.
  void SetCarHeadstart(int headStartProgress, engine::Vector3 fallbackPosition, engine::Quaternion fallbackRotation);
  engine::Vector3 GetPlanarTrackForward() const;                        // horizontal direction of the road beside the car
  float TrackProgress() const { return _trackProgress; }                // m along the driving line
  float TrackProgressP() const { return _trackProgressP; }              // the same as a share of the track
  float TrackProgressVal() const { return _trackProgressMaxThisRace; }  // furthest TrackProgress in this race
  engine::Vector3 ClosestPointOnTrack() const { return _closestPointOnTrack; }
  engine::Ref<TrackPiece> CurrentTrackPiece() const { return _currentTrackPiece; }
  engine::Ref<TrackPiece> NextTrackPiece() const;
  float HeadStartProgress = 0;  // m along the track where the car started; 0 if it started on the grid

  // ---- lap time and place. Times are race times in s.
  float Laptime() const;                                 // so far: runs until the car finishes
  float FinishedLaptime() const;                         // at the finish, for the results; recordings know it from the start
  void OverrideLaptime(float time) { _laptime = time; }  // an estimate for a car that hasn't finished
  bool HasCompletedLap() const;
  void FinishLap(int finishPlacement, float secondsAgo = 0);
  void RevokeFinish();  // undoes the finish when the player rewinds to a moment before it
  void QuitRace() { FinishPosition = -1; }
  void SetRacePosition(int i) { CurrentRacePosition = i; }
  float ElapsedTime = 0;
  static constexpr int NoFinalPlacement = 100;  // more than any race has cars
  // Places. carFinalPlacement counts from 1, the others from 0.
  int carFinalPlacement = NoFinalPlacement;  // of the cars that have crossed the finish line
  int CurrentRacePosition = 0;               // at present
  int FinishPosition = 0;                    // in the results; -1 if the player has given up

  // ---- health
  float Health() const { return healthCurrent; }  // of 100
  float HealthP() const { return engine::Clamp01(healthCurrent / healthBase); }
  float HealthStarting() const { return healthStarting; }  // at the start of the race; below 100 if the car wasn't repaired
  bool IsDead() const { return healthCurrent <= 0 || DidCrash || DidGetTakenDown; }
  void ResetHealth() { healthCurrent = healthStarting; }
  void ResetHealth(float minShare) { healthCurrent = std::max(healthCurrent, healthBase * minShare); }  // repairs, never damages
  void SetFullHealth() { healthCurrent = healthBase; }
  void AddHealth(float inVal) { healthCurrent = std::min(healthCurrent + inVal, healthBase); }
  void SetInvincible(bool on);     // without a time limit. SetInvincible(false) ends it, but not one with a time limit.
  void SetInvincible(float time);  // only for the player's car: lasts for this many seconds, in which the car flashes
  bool invincible = false;

  // ---- damage
  void ApplyDamage(CarDamage damage);
  void TakeBumpDamage(CarDamage damage);  // damages a rival that the player has rammed
  void StartDamageCooldown(float duration) { _damageCooldown = std::max(_damageCooldown, duration); }  // s without further damage
  void HitByPlayer() { _timeAtLastHit = 0; }
  float TimeSinceLastHitByPlayer() const { return _timeAtLastHit; }               // s
  bool HasBeenHitByPlayer() const { return !IsPlayer && _timeAtLastHit < 1.5f; }  // so recently that a crash is the player's merit
  void registerCivilianHit(engine::Ref<CivilianCar> civ);
  bool HasHitCivilianBefore(engine::Ref<CivilianCar> civ, float& hitTime) const;
  void ExplosionHit(float magnitude, engine::Vector3 explosionPt);
  bool CanReceiveExplosionShockwave() const { return _explosionShockwaveCooldown <= 0; }
  static constexpr float ExplosionShockwaveCooldownDuration = .5f;  // s

  // ---- crashes
  // Five ways to become a wreck. The first four also have the consequences of their cause, SetVehicleCrashed has none.
  void Crash();                                   // the car has no health left; ends the player's race
  void CrashFromOutOfBounds();                    // the car fell off the road, and will respawn
  void GhostCrash();                              // a recorded drive ended with a crash
  void TakenDown(TakenDownOptions options = {});  // the player has defeated a target, which leaves the race
  void SetVehicleCrashed();                       // turns the car into a wreck
  // Returns a place with a free view of the wreck, `distance` m away, or one behind it if there is none. The directions say how far
  // to the side, upwards and along the car the place lies, relative to each other.
  engine::Vector3 GetCrashVantagePosition(float xDirection, float yDirection, float zDirection, float distance) const;
  bool DidCrash = false;
  bool DidGetTakenDown = false;
  bool DidFallThroughLevel = false;  // only true while Respawn begins; the car respawns at once
  int CrashCount = 0;

  // ---- takedown targets
  int maxTakedownHits = 5;
  int takedownHitsRemaining = 0;
  // A target speeds up to keep away from the player until its evasion is over.
  float takedownEvasionTimer = 15;                    // s left
  float takedownEvasionTimerDepletionMultiplier = 1;  // pace of this countdown
  float takedownEvasionStrength = 1;

  // ---- respawning and rewinding
  struct Pose {
    engine::Vector3 position{0};
    engine::Quaternion rotation{1, 0, 0, 0};
  };
  void Respawn(RespawnOptions options = {});
  void RespawnAt(engine::Vector3 position, engine::Quaternion rotation, RespawnOptions options = {});
  // Returns where the car would respawn if it left the road at this position. overridingTransform: replaces the road's place; or
  // null.
  Pose RespawnPoseFor(engine::Vector3 position, engine::Ref<engine::Transform> overridingTransform) const;
  // Returns the respawn node of the road that is nearest to this position. Empty if there is none.
  std::optional<Pose> GetRespawnPosition(engine::Vector3 position) const;
  static bool CanRespawnAt(engine::Vector3 position);  // no car is driving within 10 m
  // Waits until the place is free, for at most 2 s.
  engine::Routine WaitForFreeRespawnPose(engine::Vector3 position, engine::Ref<engine::Transform> overridingTransform) const;
  engine::Vector3 RespawnPosition() const { return _respawnPosition; }
  void UpdateRespawnLocation(engine::Vector3 inLocation) { _respawnPosition = inLocation; }
  void Rewind(float rewindSeconds);
  float FindIdealRewindSeconds(float approxTarget, float maxSecondsExtra) const;  // back to a moment of good driving
  float rewindSecondsMultiplier = 1;                                              // factor of the time by which this car is rewound
  void Realign();                                                                 // turns the car along the track
  bool GoingWrongWay() const { return _goingWrongWay; }
  bool IsWrongWayAllowed = false;  // set on the car's template

  // ---- statistics
  void AddToStatsAndBoost(Row<DStatsTracking> stat, float increaseAmount, StatsOptions options = {});
  void AddDestructionPoints(int points);
  int DestructionPoints() const { return _destructionPoints; }
  bool IsJumping() const;  // true only for the player, well above the ground

  // ---- effects
  void SparksHitCollision(float magnitude, engine::Vector3 impactPoint) { EmitSparks(magnitude, impactPoint, Sparks::Knock); }
  void SparksCollision(float magnitude, engine::Vector3 impactPoint) { EmitSparks(magnitude, impactPoint, Sparks::Scrape); }
  void SparksLanding(float amplitude);
  void GroundReconnect(float landingForce, bool playCollisionSound);  // sound of a landing
  void EmitDamageSmoke(int takedownHitsRemaining, int maxTakedownHits);
  bool IsSkidMarksActive();
  void DisableSkids();
  std::vector<engine::Ref<engine::Transform>> brakeLights;

  // ---- set on the car's template
  engine::Ref<AISteering> auxInput;  // AI that takes control of the player's car when the game asks for it
  engine::Ref<engine::SceneObject> brakeLightTemplate;
  engine::Ref<engine::SceneObject> surfaceSprayTemplate;
  engine::Ref<engine::SceneObject> SkidLineTemplate;

  // ---- called by the engine
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;
  void AfterFrame() override;
  void AtDisable() override;

  // ---- for the race tester
  static engine::Static<bool> DBES_raceDebug;            // shows markers above the cars
  static engine::Static<int> testingRelativePIOverride;  // how much the PI of all opponents exceeds the player's; 0: as in the race

  // ---- not used by the game yet
  std::string customiseData;                                                      // the car and its parts, see CarSetup::carData
  float ForceFinishedLaptime() const;                                             // a recorded time, or else Laptime()
  float BumpDamageSecondaryBuffer() const { return _bumpDamageSecondaryBuffer; }  // above 0 for 2.5 s after a bump
  void SparksTakedownCollision(float magnitude, engine::Vector3 impactPoint) { SparksHitCollision(magnitude, impactPoint); }
  bool AllowCollisions() const { return _allowCollisions; }
  bool AllowCloseCalls() const;
  bool IsGodMode() const { return false; }
  bool IsFacingCorrectDirection() const;

 private:
  // DriftCar.cpp
  void VerifyShadowLayer();       // puts the shadow back on its own layer
  void ResetBodyCollider();       // restores its layer and enables it
  void RestorePhysicMaterials();  // undoes the slippery materials of a crash

  // DriftCarSetup.cpp
  void ClearRaceState();
  void BuildBody(const std::string& carData);
  void SetupPlayer(const CarSetup& setup);
  void SetupOpponent(const CarSetup& setup);
  void SetupGhost(float headstart);
  void ChooseAlternativePaths();
  void SetupBrakeLights();
  void DisableControlsForTutorial();
  void SetupCollisions();

  // DriftCarFrame.cpp
  void UpdateTimers(float delta);
  void UpdateDriving(float delta);
  void InputSteering();
  void UpdateDistanceStats();
  void UpdateTimeStats(float delta);
  void CheckCloseCalls();
  CloseCalls::Times CloseCallTimes() const;
  bool IsTrafficBeside() const;

  // DriftCarTrack.cpp, DriftCarLap.cpp
  void UpdateCurrentTrackPiece();
  void LocateOnDrivingLine();  // updates _trackProgress and _closestPointOnTrack
  void UpdateElapsedTime();
  bool HasRecordedTime() const;

  // DriftCarDamage.cpp
  void TakedownImpact(engine::Ref<DriftCar> playerCar);  // shows that the car was hit, and ends the player's boost
  void HandleAICrash(float delta);
  void UpdateInvincibility(float delta);
  void UpdateHitFlash(float delta);

  // DriftCarEffects.cpp
  enum class Sparks { Knock, Scrape };
  void CreateSurfaceSpray();
  void EmitSmoke();
  void EmitSpray(float delta);
  void DrawSkidMarks();
  void AlignBrakeLights();
  void SetGlow(float amount);
  void SparksCrash();
  void EmitSparks(float magnitude, engine::Vector3 point, Sparks kind);

  // DriftCarOffTrack.cpp
  std::optional<float> GroundHeight() const;  // m; empty if there is no road below the car
  void CheckIfCarLeftLevel(float delta);
  void CheckWrongWay(float delta);
  void ClearWrongWay();
  void StartWrongWayWarning();
  void EndWrongWayWarning();

  // DriftCarRespawn.cpp
  void FindRespawnLocation();
  void RestartNavigation(AISteering& driver) const;
  void RepairBody();  // undoes the effects of a crash on the vehicle
  void FilmReturn();  // shows the car's return to the road, after a respawn or a rewind

  // DriftCarRewind.cpp
  void SnapshotState(float delta);
  float RespawnViability(const AISteering& navigator) const;
  void Restore(const StateSnapshot& snapshot);

  engine::Ref<CarInput> _primaryInput;
  engine::Ref<DriftHandling> _handling;
  engine::Ref<KovraAudio::CarAudio> _audio;
  engine::Ref<KovraEngine::GhostDriver> _ghostDriver;
  engine::Ref<engine::Collider> _carCollider;  // of the body
  std::vector<engine::Ref<engine::Collider>> _colliders;
  int pi = 0;
  bool _isAnimated = false;  // a scripted animation moves the car
  bool _allowCollisions = true;

  // track
  engine::Ref<TrackPiece> _currentTrackPiece;
  engine::Vector3 _closestPointOnTrack{0};
  float _trackProgress = 0;                      // m along the driving line
  float _trackProgressP = 0;                     // share of the track
  float _trackProgressMaxThisRace = 0;           // m
  float _trackProgressPrevDistanceTracking = 0;  // m driven that the statistics already include
  float _distanceToPlayer = 0;                   // m
  float _laptime = 0;                            // s
  float _theFinalLaptime = 0;                    // s
  bool _hasCompletedLap = false;

  // health
  static constexpr float healthBase = 100;
  float healthStarting = healthBase;
  float healthCurrent = healthBase;

  // countdowns in s
  float invincibleTime = 0;
  float _respawnGraceTimer = 0;  // flashes after a respawn
  float _takedownHitFlashTimer = 0;
  float _damageCooldown = 0;
  float _bumpDamageBuffer = 0;           // time until another bump does its full damage
  float _bumpDamageSecondaryBuffer = 0;  // see BumpDamageSecondaryBuffer
  float _explosionShockwaveCooldown = 0;

  // collisions and crashes; times in s
  float _timeAtLastHit = engine::Infinity;         // time since the player last hit the car
  float _aiDidCrashTimer = 0;                      // for rivals: time since the crash
  float _timeLastTookDamage = 0;                   // race time
  float _timeOfLastCivilianHit = 0;                // race time; repeated hits of the same traffic car don't count
  std::unordered_map<int, float> _hitCivilianIDs;  // race time of the last hit on each traffic car, by its id

  // respawning and rewinding
  engine::Vector3 _respawnPosition{0};
  engine::Quaternion _respawnRotation{1, 0, 0, 0};
  std::vector<StateSnapshot> _snapshots;
  float _snapshotTimer = 0;  // s since the last snapshot

  // leaving the track
  float _groundHeightCheckTimer = 0;                 // s since the last check for ground below the car
  float _ghCheckOutOfBoundsTimer = 0;                // s without ground
  bool _outOfBounds = false;                         // no ground was found
  float _wrongWayTimer = 0;                          // s of driving the wrong way
  float _wrongWayProgressLowest = engine::Infinity;  // m; lowest progress meanwhile
  bool _goingWrongWay = false;                       // the player is being warned

  // statistics and effects
  CloseCalls _closeCalls;
  int _destructionPoints = 0;
  float _fxQualityModifier = 1;  // share of the tyre smoke; less for opponents
  engine::Ref<engine::ParticleSystem> _surfaceSpray;
  float _sprayTimer = 0;                  // s
  std::optional<bool> isSkidMarksActive;  // empty until IsSkidMarksActive reads the quality setting
  TyreMarks _tyreMarks;
};

}  // namespace KovraEngine
