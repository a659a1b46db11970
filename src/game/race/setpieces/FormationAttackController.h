#pragma once
#include <optional>
#include <string>
#include <vector>
#include "core/ValueBuffers.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEvents.h"
#include "game/race/setpieces/FormationAttackProjectile.h"
#include "game/race/setpieces/FormationAttackSequence.h"
#include "game/race/setpieces/FormationAttackTargetMarker.h"
#include "game/race/setpieces/PlayerCarDonutMonitor.h"

namespace KovraEngine {
class TrackPiece;
}

namespace KovraEngine::Gameplay {

struct SequenceStartOptions {
  bool restart = false;  // starts the sequence again if it is already running
};

// A volume of a track piece in which no target may be placed.
class FormationAttackExclusionVolume : public engine::Component {
 public:
  engine::Bounds m_Bounds = engine::Bounds::Between(engine::Vector3(-.5f), engine::Vector3(.5f));
  void Declare(engine::Declaration& d) override;
  bool ContainsWorldPoint(engine::Vector3 worldPt) const {
    return m_Bounds.Contains(object->Transform()->InverseTransformPoint(worldPt));
  }
};

// Base of all attackers that fire at marked positions on the road around the player. An attack sequence lists formations. Each
// attack places the targets of one formation ahead of the player, with a marker for each. The targets follow the road for a
// while, are locked, and fired at, so that the projectile arrives at about the same time as the player. Subclasses define where
// projectiles are launched.
//   FormationAttackController.cpp             sequences and race states
//   FormationAttackControllerTargets.cpp      placing and moving the targets
//   FormationAttackControllerProjectiles.cpp  firing at them; markers and beeps
class FormationAttackController : public engine::Component {
 public:
  ENUM_IN_CLASS(AttackSequencePhase, NotRunning, Interval, Attacking)
  using Projectile = engine::Ref<FormationAttackProjectile>;
  using Marker = engine::Ref<FormationAttackTargetMarker>;
  struct ProjectileData {
    Projectile ProjectileTemplate;
    float Damage = 300;       // percent
    float DamageRadius = 10;  // m
    float TravelTime = 1.5f;  // s of flight; down to a third of it if the player is already close
    void Declare(engine::Declaration& d);
  };
  struct ProjectileLaunchParams {
    float TravelTimeBuffer = 0;    // time in s by which the projectile arrives before the player: LaunchBufferTime of its target
    float TravelTimeOverride = 0;  // flight time in s; 0: computed from the player's distance, see FlightTimeTo
    float Damage = 0;              // percent
    float DamageRadius = 0;        // m
  };

  FormationAttackSequences AttackSequences;  // a change doesn't restart a running sequence
  Marker m_TargetMarkerTemplate;
  ProjectileData m_ProjectileData;
  // "Idle" players evade attacks: they spin round, or keep facing against the driving direction; see PlayerCarDonutMonitor.
  bool TargetPlayerIfIdle = true;  // fires at the car of an idle player

  // True while a sequence is running, also between its attacks.
  bool IsInAttackPhase() const { return mSequencePhase != AttackSequencePhase::NotRunning; }
  // True if no sequence is running, and no projectile is in the air.
  bool IsOver() const { return !IsInAttackPhase() && mActiveProjectiles.empty(); }
  int AttackSequenceIndex() const { return mSequenceIndex; }               // -1: none
  void PlaySequence(engine::Row<const FormationAttackSequence> sequence);  // the sequence needn't be one of AttackSequences
  void GotoFirstSequence() { GotoSequenceAt(0, {.restart = true}); }
  void GotoSequenceAt(int index, SequenceStartOptions options = {});
  void GotoLastSequence() { GotoSequenceAt(int(AttackSequences.size()) - 1); }
  void GotoNextSequence();
  // Begins no further attack. Targets that are already on the road are still fired at.
  void StopSequence() { mSequencePhase = AttackSequencePhase::NotRunning; }
  void StopSequenceImmediately();  // removes the targets; only projectiles in the air continue
  void LockOnAllCurrentTargets();  // soon fires at all targets on the road, even at discarded targets
  Projectile LaunchProjectile(engine::Vector3 target) {
    return LaunchProjectile(target, {.Damage = m_ProjectileData.Damage, .DamageRadius = m_ProjectileData.DamageRadius});
  }
  Projectile LaunchProjectile(engine::Vector3 target, const ProjectileLaunchParams& launchParams);
  int TargetCount() const { return int(mActiveTargets.size()); }
  bool TryGetNextAttackPosition(engine::Vector3& position) const;  // position of the first target; false if there is none
  // The position ahead of the player to which the formation moves, if there is one.
  bool HasTrackingPoint() const { return mHasTrackingPoint; }
  const AISteering::AheadPointData& TrackingPointData() const { return mTrackingPointData; }

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtFirstFrame() override;
  void EachFrame() override;
  void AtDestruction() override;

  // ---- not used by the game yet
  engine::Event<> AttackPhaseStarted;  // for each attack of a sequence
  engine::Event<> AttackPhaseEnded;    // for each attack of a sequence
  engine::Event<> AllProjectilesDestroyed;

 protected:
  virtual engine::Ref<engine::Transform> GetProjectileLaunchOrigin() = 0;  // null: projectiles start at this object
  virtual void OnProjectileCreated(Projectile) {}                          // set up, but not launched yet
  virtual void OnProjectileLaunched(Projectile) {}
  virtual void OnPlayerRespawned() {}  // the attacks have been reset after a respawn; see OnPlayerRespawn

 private:
  enum class TargetState { Targeting, LockedOn, Discarded };
  struct Target {
    // State.
    TargetState State = TargetState::Targeting;
    float StateTimer = 0;  // s since the current state began; not reset by LockOnAllCurrentTargets
    float Age = 0;         // s
    engine::Vector3 Position{0};
    Marker HudMarker;

    // Place in the formation.
    int SequenceIndex = 0;                          // number of the target within its attack, from 0
    float NormalizedLateralDistance = 0;            // position across the road, from -1 at the left edge to 1 at the right edge
    engine::Vector3 FormationOffset{0};             // m from the first row's middle; x is only used if the road's width is unknown
    engine::Ref<engine::Transform> TrackingTarget;  // the car of an idle player, which the target follows; null: keeps its place

    // Times.
    float TrackingLifetime = 0;        // time in s for which the target moves along the road, before it is locked
    float LockedOnLifetime = 0;        // longest time in s between locking the target and firing at it
    float DiscardLifetime = 0;         // age in s at which a discarded target disappears
    float LaunchBufferTime = 0;        // time in s by which the projectile arrives before the player
    float HudMarkerActivateDelay = 0;  // age in s at which the target's marker appears

    // The shot.
    float Damage = 0;           // percent
    float DamageRadius = 0;     // m
    bool AllowDiscard = false;  // false: the projectile is fired in any case
  };

  // FormationAttackController.cpp
  static engine::Ref<AISteering> Navigator();  // steering of the player's car, which knows the road ahead; null if there is none
  void OnEngineStateChanged(const EngineStateEvent& event);
  void OnPlayerRespawn(engine::Vector3);  // removes targets and projectiles, and restarts the interrupted sequence
  void WatchExclusionVolumes();
  void AddExclusionVolumes(engine::Ref<TrackPiece> piece);
  void RestartIdleMonitor();
  void EndAttackPhase();  // ends one attack of the sequence, and prepares the next one
  void DestroyAll();

  // FormationAttackControllerTargets.cpp
  void BeginAttackPhase();  // begins the next attack of the sequence
  void PostponeAttack(const std::string& reason);
  // Returns false if there is no room for any target.
  bool PlaceFormation(const FormationAttackFormation& formation, const AISteering::AheadPointData& aheadPoint);
  Target MakeTarget(const FormationAttackFormation& formation, float lateral, float rowOffset, int index) const;
  bool PlaceTarget(Target target, const AISteering::AheadPointData& aheadPoint);
  engine::Vector3 ComputeTargetPosition(const Target& target, const AISteering::AheadPointData& aheadPoint) const;
  bool IsExcluded(engine::Vector3 position) const;
  void OnPlayerIdleTimeout();
  void UpdateTargets(float delta);
  bool UpdateTarget(Target& target, float delta);  // false: the target can be removed
  void TrackTarget(Target& target, float delta);
  bool UpdateTargetPosition(Target& target, float delta);  // false: it must not be fired at there
  bool IsTooFarBehindPlayer(const Target& target) const;

  // FormationAttackControllerProjectiles.cpp
  bool TryFireProjectile(Target& target);
  float SecondsUntilPlayerArrives(engine::Vector3 position) const;
  float FlightTimeTo(engine::Vector3 target, const ProjectileLaunchParams& launchParams) const;  // s
  struct MarkerSettings {
    engine::Vector3 position{0};
    engine::Vector3 up{0, 1, 0};
    float radius = 0;  // m
    bool isActive = false;
  };
  Marker AcquireMarker(const MarkerSettings& settings);
  void ReleaseMarker(Marker marker);
  void ReleaseWaitingMarkers();  // markers without a projectile
  void OnProjectileDespawned(Projectile projectile);
  void OnMarkerLost(Marker marker) { ReleaseMarker(marker); }
  struct Beeps {
    float startTime = 0;  // s
    float lastTime = 0;   // s
    float interval = 0;   // s
  };
  void StartBeeps();
  void PlayTrackingBeeps();

  // ---- the sequence
  AttackSequencePhase mSequencePhase = AttackSequencePhase::NotRunning;
  engine::Row<const FormationAttackSequence> mSequence;
  int mSequenceIndex = -1;  // index of mSequence in AttackSequences; -1: none
  int mSequenceRepeatCount = 0;
  int mFormationIndex = 0;           // formation of the next attack
  float mSequenceIntervalTimer = 0;  // s

  // ---- targets and projectiles
  std::vector<Target> mActiveTargets;
  std::vector<Projectile> mActiveProjectiles;
  std::vector<Marker> mActiveMarkers;
  std::vector<engine::Ref<FormationAttackExclusionVolume>> mExclusionVolumes;
  AISteering::AheadPointData mTrackingPointData;  // keeps its last value while there is no point
  bool mHasTrackingPoint = false;
  std::optional<Beeps> mBeeps;  // while the first target follows the road

  // ---- the player
  CircularBuffer<float> mPlayerSpeedBuffer{10};  // m/s in the last frames
  PlayerCarDonutMonitor mIdleMonitor;
};

}  // namespace KovraEngine::Gameplay
