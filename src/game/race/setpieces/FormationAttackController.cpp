/*
 * Runs the attack sequences as a small state machine, and clears the attacks when the race ends or
 * the player respawns. A sequence waits in the phase Interval until EachFrame has counted its
 * timer down to 0; BeginAttackPhase then places targets and switches to Attacking. Once the last
 * target is gone, UpdateTargets calls EndAttackPhase, which returns to Interval for a repeat or
 * moves on to the next sequence. Projectiles in the air don't hold up this cycle.
 */
#include "game/race/setpieces/FormationAttackController.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/race/track/TrackPiece.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, Norv::Pooling::PooledInstance;

namespace KovraEngine::Gameplay {

// Only the volume is registered here. FormationAttackController is abstract because of
// GetProjectileLaunchOrigin, so no object can be made of it directly.
REGISTER(FormationAttackExclusionVolume);

void FormationAttackExclusionVolume::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Bounds);
}

void FormationAttackController::ProjectileData::Declare(engine::Declaration& d) {
  FIELD(ProjectileTemplate);
  FIELD(Damage);
  FIELD(DamageRadius);
  FIELD(TravelTime);
}

void FormationAttackController::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(AttackSequences);
  // Without this template, AcquireMarker returns null, and the targets are fired at without being
  // shown.
  OPTIONAL(m_TargetMarkerTemplate);
  FIELD(m_ProjectileData);
  FIELD(TargetPlayerIfIdle);
}

Ref<AISteering> FormationAttackController::Navigator() {
  return GameEngine::PlayerCar() ? GameEngine::PlayerCar()->Navigator() : nullptr;
}

void FormationAttackController::AtCreation() {
  GameEvents::EngineStateChanged.Add<&FormationAttackController::OnEngineStateChanged>(this);
  DriftCar::PlayerRespawned.Add<&FormationAttackController::OnPlayerRespawn>(this);
  mIdleMonitor.ReachedDonutThreshold.Add<&FormationAttackController::OnPlayerIdleTimeout>(this);
  const Ref<Norv::Pooling::Pool> pool = GameEngine::DynamicObjectPool();
  // Without a pool, SpawnCopy copies the templates directly. Only code that needs the pool may
  // follow this line.
  if (!pool) return;
  constexpr int poolSize = 5;
  if (const Projectile prefab = m_ProjectileData.ProjectileTemplate)
    pool->CreateTemplatePool({.Template = prefab->object->Transform(), .Count = poolSize, .DispatchEvents = true});
  if (m_TargetMarkerTemplate)
    pool->CreateTemplatePool({.Template = m_TargetMarkerTemplate->object->Transform(), .Count = poolSize, .DispatchEvents = false});
}

void FormationAttackController::AtFirstFrame() {
  // Attackers collect the exclusion volumes when the race starts, see OnEngineStateChanged. One that appears later does it here.
  if (mExclusionVolumes.empty()) WatchExclusionVolumes();
}

void FormationAttackController::AtDestruction() { DestroyAll(); }

void FormationAttackController::EachFrame() {
  // The speed is added before the targets are updated, since TryFireProjectile computes the
  // player's arrival from the average.
  if (const Ref<DriftCar> car = GameEngine::PlayerCar()) mPlayerSpeedBuffer.Add(car->Handling()->VelocityMagnitude());
  if (mSequencePhase == AttackSequencePhase::Interval && mSequence) {
    mSequenceIntervalTimer -= Timers::GameDT();
    // If there is no road ahead or no room for a target, this sets the timer again and leaves the
    // phase at Interval, so that another attempt follows.
    if (mSequenceIntervalTimer <= 0) BeginAttackPhase();
  }
  UpdateTargets(Timers::GameDT());
  if (TargetPlayerIfIdle) mIdleMonitor.Monitor();
  PlayTrackingBeeps();
}

// ---- sequences

void FormationAttackController::PlaySequence(engine::Row<const FormationAttackSequence> sequence) {
  if (!sequence) throw std::invalid_argument("the attack sequence is missing");
  // Targets of an earlier sequence stay on the road. mSequenceIndex isn't changed here; callers
  // that take the sequence from the list set it first.
  mSequence = sequence;
  mSequenceRepeatCount = 0;
  mSequencePhase = AttackSequencePhase::Interval;
  mSequenceIntervalTimer = sequence->InitialDelay;
}

void FormationAttackController::GotoSequenceAt(int index, SequenceStartOptions options) {
  // An empty list fails here too: GotoFirstSequence asks for index 0, and GotoLastSequence for -1.
  if (index < 0 || index >= int(AttackSequences.size()))
    throw std::out_of_range(
        "there is no attack sequence " + std::to_string(index) + " among " + std::to_string(AttackSequences.size()));
  if (!options.restart && index == mSequenceIndex) return;
  mSequenceIndex = index;
  mFormationIndex = 0;
  PlaySequence(AttackSequences[index]);
}

// Starts the next attack sequence, or ends the attacks after the last sequence. Unlike GotoSequenceAt, it doesn't return to the
// first formation, so that consecutive sequences don't all begin with the same formation.
void FormationAttackController::GotoNextSequence() {
  if (AttackSequences.empty()) return;
  // With 3 sequences, index 2 becomes 3, which ends the attacks and sets the index to -1. A
  // further call would begin with the first sequence again.
  ++mSequenceIndex;
  if (mSequenceIndex < int(AttackSequences.size())) return PlaySequence(AttackSequences[mSequenceIndex]);
  mSequencePhase = AttackSequencePhase::NotRunning;
  mSequenceIndex = -1;
  mSequence = nullptr;
}

// Clears the targets itself instead of letting UpdateTargets remove them, so EndAttackPhase isn't
// called and the repeat count stays as it is.
void FormationAttackController::StopSequenceImmediately() {
  StopSequence();
  ReleaseWaitingMarkers();
  mActiveTargets.clear();
}

void FormationAttackController::LockOnAllCurrentTargets() {
  for (Target& target : mActiveTargets) {
    // StateTimer runs on, so the time spent tracking counts as time since the lock. A target with
    // 3 s for either state that is locked here after 1 s has at most 2 s left until it is fired
    // at.
    if (target.State == TargetState::LockedOn) continue;
    target.State = TargetState::LockedOn;
    if (target.HudMarker) target.HudMarker->SetCurrentState(FormationAttackTargetMarker::State::LockedOn);
  }
}

void FormationAttackController::EndAttackPhase() {
  // After StopSequence, the remaining targets still run out and lead here. The sequence must not
  // go on then.
  if (mSequencePhase == AttackSequencePhase::NotRunning) return;
  AttackPhaseEnded();
  // Repeats counts the attacks after the first: with 2, the count goes from 0 to 1 to 2, and the
  // third attack is the last. A negative value repeats without end.
  const bool willRepeat = mSequence && (mSequence->Repeats < 0 || mSequenceRepeatCount < mSequence->Repeats);
  if (!willRepeat) {
    StopSequence();  // GotoNextSequence wouldn't end a sequence that PlaySequence has started without a list
    return GotoNextSequence();
  }
  mSequencePhase = AttackSequencePhase::Interval;
  mSequenceIntervalTimer = mSequence->AttackInterval.Random();
  ++mSequenceRepeatCount;
}

// ---- race states

// Collects the exclusion volumes of the road, now and whenever a piece is added.
void FormationAttackController::WatchExclusionVolumes() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const Ref<LevelController> level = race ? race->Level() : nullptr;
  if (!level || !level->trackManager) return;
  TrackManager& track = *level->trackManager;
  mExclusionVolumes.clear();
  for (const Ref<TrackPiece>& piece : track.ActiveTrackPieces())
    if (piece) AddExclusionVolumes(piece);
  track.TrackPieceAdded.Remove<&FormationAttackController::AddExclusionVolumes>(this);  // avoids subscribing twice after a restart
  track.TrackPieceAdded.Add<&FormationAttackController::AddExclusionVolumes>(this);
}

void FormationAttackController::AddExclusionVolumes(Ref<TrackPiece> piece) {
  // Entries stay in the list until WatchExclusionVolumes clears it; IsExcluded skips null ones.
  for (auto& volume : piece->object->All<FormationAttackExclusionVolume>(engine::Scope::Descendants, engine::Inactive::Include))
    mExclusionVolumes.push_back(volume);
}

void FormationAttackController::OnEngineStateChanged(const EngineStateEvent& event) {
  using enum ENGINESTATE;
  if (event.newState == wonLevel || event.newState == lostLevel) {
    // This spares projectiles in the air, which DestroyAll then removes. In this order, IsOver is
    // already true when AllProjectilesDestroyed is raised.
    StopSequenceImmediately();
    DestroyAll();
  } else if (event.newState == running) {
    RestartIdleMonitor();
  } else if (event.newState == starting) {
    WatchExclusionVolumes();
  }
}

void FormationAttackController::OnPlayerRespawn(engine::Vector3) {
  // Must be read first, since stopping sets the phase to NotRunning.
  const bool wasRunning = IsInAttackPhase();
  StopSequenceImmediately();  // keeps mSequence, so that the sequence can continue
  DestroyAll();
  if (mSequence && wasRunning) {
    mSequencePhase = AttackSequencePhase::Interval;
    // A count of 0 means that the first attack hasn't been completed, so the initial delay applies
    // again. The interrupted attack isn't counted as a repeat.
    mSequenceIntervalTimer = mSequenceRepeatCount == 0 ? mSequence->InitialDelay : mSequence->AttackInterval.Random();
  }
  // Speeds from before the respawn would distort the estimate of when the player arrives at a
  // target.
  mPlayerSpeedBuffer.Clear();
  RestartIdleMonitor();
  OnPlayerRespawned();
}

// Restarts the detection of players who spin round to evade attacks. It begins after a delay, since a player who has just started
// needs some time to turn.
void FormationAttackController::RestartIdleMonitor() {
  mIdleMonitor.Reset();
  mIdleMonitor.StartCooldown(PlayerCarDonutMonitor::DefaultCooldownDuration);
}

// Removes all markers and projectiles immediately.
void FormationAttackController::DestroyAll() {
  mBeeps.reset();
  for (const Marker& marker : std::vector(mActiveMarkers)) ReleaseMarker(marker);  // a copy, since this removes it from the list
  mActiveMarkers.clear();
  if (mActiveProjectiles.empty()) return;
  // The list is emptied before the first despawn and each subscription is removed, so
  // OnProjectileDespawned doesn't interfere, and the event below is raised once for all of them.
  for (const Projectile& projectile : std::exchange(mActiveProjectiles, {})) {
    if (!projectile) continue;
    projectile->Despawned.Remove<&FormationAttackController::OnProjectileDespawned>(this);
    PooledInstance::TryDespawn(projectile);
  }
  AllProjectilesDestroyed();
}

}  // namespace KovraEngine::Gameplay
