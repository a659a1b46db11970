#pragma once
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

// A volume of a track piece in which no target may be placed.
class FormationAttackExclusionVolume : public engine::Component {
 public:
  engine::Bounds m_Bounds = engine::Bounds::Between(engine::Vector3(-.5f), engine::Vector3(.5f));
  void Declare(engine::Declaration& d) override;
  bool ContainsWorldPoint(engine::Vector3 worldPt) const {
    return m_Bounds.Contains(object->Transform()->InverseTransformPoint(worldPt));
  }
};

// Base of all attackers that fire at marked positions on the road around the player. Places the targets of a formation ahead, lets
// each follow the road for a while, locks it and fires, so that the projectile arrives at about the same time as the player.
// Subclasses define where projectiles are launched.
//   FormationAttackController.cpp  sequences and race states
//   FormationAttackTargets.cpp     targets, from their placement to the shot
class FormationAttackController : public engine::Component {
 public:
  ENUM_IN_CLASS(AttackSequencePhase, NotRunning, Interval, Attacking)
  using Projectile = engine::Ref<FormationAttackProjectile>;
  using Marker = engine::Ref<FormationAttackTargetMarker>;
  struct ProjectileData {
    Projectile ProjectileTemplate;
    float Damage = 300, DamageRadius = 10;  // damage in percent, radius in m
    float TravelTime = 1.5f;                // maximum, in s
    void Declare(engine::Declaration& d);
  };
  struct ProjectileLaunchParams {
    // TravelTimeBuffer: s by which the projectile arrives before the player. TravelTimeOverride: if above 0, its flight time in s.
    float TravelTimeBuffer = 0, TravelTimeOverride = 0, Damage = 0, DamageRadius = 0;
  };

  engine::Event<> AttackPhaseStarted, AttackPhaseEnded, AllProjectilesDestroyed;
  FormationAttackSequences AttackSequences;  // a change doesn't restart anything
  Marker m_TargetMarkerTemplate;
  ProjectileData m_ProjectileData;
  bool TargetPlayerIfIdle = true;  // fires at the car itself if the player keeps driving in circles

  bool IsInAttackPhase() const { return mSequencePhase != AttackSequencePhase::NotRunning; }
  // True if no attack is running, and no projectile is in the air.
  bool IsOver() const { return !IsInAttackPhase() && mActiveProjectiles.empty(); }
  int AttackSequenceIndex() const { return mSequenceIndex; }  // -1: none
  void PlaySequence(engine::Row<const FormationAttackSequence> sequence);
  void GotoFirstSequence() { GotoSequenceAt(0, /*restart=*/true); }
  void GotoSequenceAt(int index, bool restart);  // restart: begins anew even if this sequence is already running
  void GotoLastSequence() { GotoSequenceAt(int(AttackSequences.size()) - 1, /*restart=*/false); }
  void GotoNextSequence();
  void StopSequence() { mSequencePhase = AttackSequencePhase::NotRunning; }  // current targets and projectiles continue
  void StopSequenceImmediately();
  void LockOnAllCurrentTargets();
  Projectile LaunchProjectile(engine::Vector3 target) {
    return LaunchProjectile(
        target, {/*TravelTimeBuffer=*/0, /*TravelTimeOverride=*/0, m_ProjectileData.Damage, m_ProjectileData.DamageRadius});
  }
  Projectile LaunchProjectile(engine::Vector3 target, const ProjectileLaunchParams& launchParams);
  int TargetCount() const { return int(mActiveTargets.size()); }
  bool TryGetNextAttackPosition(engine::Vector3& position) const;  // of the first target
  bool HasTrackingPoint() const { return mHasTrackingPoint; }      // the formation's current position ahead of the player is known
  const AISteering::AheadPointData& TrackingPointData() const { return mTrackingPointData; }

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;
  void AtDestruction() override;

 protected:
  virtual engine::Ref<engine::Transform> GetProjectileLaunchOrigin() = 0;
  virtual void OnProjectileCreated(Projectile) {}  // set up, but not launched yet
  virtual void OnProjectileLaunched(Projectile) {}
  virtual void OnPlayerRespawned() {}

 private:
  enum class TargetState { Targeting, LockedOn, Discarded };
  struct Target {
    TargetState State = TargetState::Targeting;
    int SequenceIndex = 0;                // within the attack
    float NormalizedLateralDistance = 0;  // across the road, from -1 to 1
    engine::Vector3 FormationOffset{0}, Position{0};
    float Damage = 0, DamageRadius = 0;
    float TrackingLifetime = 0, LockedOnLifetime = 0, DiscardLifetime = 0;  // s
    // Time in s by which the projectile arrives before the player, and after which the marker appears.
    float LaunchBufferTime = 0, HudMarkerActivateDelay = 0;
    bool AllowDiscard = false;
    Marker HudMarker;
    engine::Ref<engine::Transform> TrackingTarget;  // followed instead of the formation
    float Age = 0, StateTimer = 0;                  // s
  };

  void OnEngineStateChanged(const EngineStateEvent& event);
  void OnPlayerRespawn(engine::Vector3);
  void AddExclusionVolumes(engine::Ref<TrackPiece> piece);
  void EndAttackPhase();
  void DestroyAll();

  void BeginAttackPhase();
  bool PlaceTarget(Target target, const AISteering::AheadPointData& aheadPoint, float sequenceProgress);
  engine::Vector3 ComputeTargetPosition(const Target& target, const AISteering::AheadPointData& aheadPoint) const;
  bool IsExcluded(engine::Vector3 position) const;
  void OnPlayerIdleTimeout();
  void UpdateTargets(float delta);
  bool UpdateTarget(Target& target, float delta);  // false: the target can be removed
  void UpdateTargetPosition(Target& target, float delta);
  bool IsTooFarBehindPlayer(const Target& target) const;
  bool TryFireProjectile(Target& target);
  float SecondsUntilPlayerArrives(engine::Vector3 position) const;
  float FlightTimeTo(engine::Vector3 target, const ProjectileLaunchParams& launchParams) const;  // s
  void StartBeeps();
  void PlayTrackingBeeps();
  Marker AcquireMarker(engine::Vector3 position, engine::Vector3 up, float radius, bool isActive);
  void ReleaseMarker(Marker marker);
  void ReleaseWaitingMarkers();  // markers without a projectile
  void OnProjectileDespawned(Projectile projectile);
  void OnMarkerLost(Marker marker) { ReleaseMarker(marker); }

  CircularBuffer<float> mPlayerSpeedBuffer{10};  // m/s
  std::vector<Target> mActiveTargets;
  std::vector<Projectile> mActiveProjectiles;
  std::vector<Marker> mActiveMarkers;
  std::vector<engine::Ref<FormationAttackExclusionVolume>> mExclusionVolumes;
  PlayerCarDonutMonitor mIdleMonitor;
  AttackSequencePhase mSequencePhase = AttackSequencePhase::NotRunning;
  engine::Row<const FormationAttackSequence> mSequence;
  AISteering::AheadPointData mTrackingPointData;
  bool mHasTrackingPoint = false;
  int mSequenceIndex = -1, mSequenceRepeatCount = 0, mFormationIndex = 0;
  float mSequenceIntervalTimer = 0;  // s
  bool mIsBeeping = false;
  float mBeepStartTime = 0, mLastBeepTime = 0, mBeepInterval = 0;  // s
};

}  // namespace KovraEngine::Gameplay
