/*
 * Places the targets of an attack on the road ahead of the player, moves them along until they are
 * locked, and fires at them. BeginAttackPhase fills mActiveTargets and requests the markers;
 * UpdateTargets then takes each target from tracking to locked or discarded, and ends the attack
 * phase when the list has run empty. A locked target waits until the flight time fits the player's
 * arrival and leaves the list when it is fired at, while its marker stays with the projectile.
 * Targets, markers and projectiles therefore have separate lists and lifetimes.
 */
#include "core/DzMath.h"
#include "core/Layers.h"
#include "core/Timers.h"
#include "engine/core/Log.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/FormationAttackController.h"
#include "game/race/setpieces/PhysicsCache.h"
#include "game/race/track/AISteeringNode.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref, engine::Vector3, Norv::Pooling::PooledInstance;

namespace KovraEngine::Gameplay {

using MarkerState = FormationAttackTargetMarker::State;

// In s. The beeps get faster until the target is locked.
static constexpr float firstBeepInterval = .2f;
static constexpr float lastBeepInterval = .15f;

static Ref<AISteering> Navigator() { return GameEngine::PlayerCar() ? GameEngine::PlayerCar()->Navigator() : nullptr; }

// Returns the ground that is closest in height, since roads can cross each other.
static engine::RaycastHit FindGround(Vector3 position) {
  // The ray reaches from 10 m above the position to 90 m below it, so ground slightly above an
  // estimated position is found too.
  constexpr float rayStart = 10, rayLength = 100;  // m above the position; m
  auto& hits = PhysicsCache::RaycastHits;
  const int count = engine::Physics::RaycastAll(
      hits, position + Vector3(0, rayStart, 0), -engine::Vector3Up, rayLength, LayerMasks::EngineGround);
  const auto nearest = std::min_element(hits.begin(), hits.begin() + count,
      [&](auto& a, auto& b) { return std::abs(a.point.y - position.y) < std::abs(b.point.y - position.y); });
  // Only the first `count` entries belong to this cast. Without a hit the result is an empty
  // RaycastHit, which callers must test before they use its point or normal.
  return count ? *nearest : engine::RaycastHit();
}

bool FormationAttackController::IsExcluded(Vector3 position) const {
  return std::ranges::any_of(mExclusionVolumes, [&](auto& volume) { return volume && volume->ContainsWorldPoint(position); });
}

// ---- placing a formation

// position: across the road, from 0 to 1. rowOffset: m from the first row. index: number of targets placed before.
FormationAttackController::Target FormationAttackController::MakeTarget(
    const FormationAttackFormation& formation, float position, float rowOffset, int index) const {
  const int count = formation.ProjectileCount();
  // With four targets and a lock time range of 3 to 4 s, the first target gets a progress of .25
  // and thus 3.25 s, the last one 1 and 4 s. Positions that turn out to be excluded still count in
  // the total, so the last target placed can stay below 1.
  const float sequenceProgress = float(index + 1) / float(count), lockTime = mSequence->TargetLockTime.Lerp(sequenceProgress);
  Target target;
  target.SequenceIndex = index;
  // From -1 at the left edge to 1 at the right edge: a position of .75 becomes .5. With a
  // FormationWidth of 50 m, the offset in the next line is 12.5 m to the right.
  target.NormalizedLateralDistance = (position - .5f) * 2;
  target.FormationOffset = {formation.FormationWidth * (position - .5f), 0, rowOffset};
  target.Damage = mSequence->OverrideDamageValues ? mSequence->DamageOverride : m_ProjectileData.Damage;
  target.DamageRadius = mSequence->OverrideDamageValues ? mSequence->DamageOverrideRadius : m_ProjectileData.DamageRadius;
  target.TrackingLifetime = target.LockedOnLifetime = target.DiscardLifetime = lockTime;
  target.LaunchBufferTime = mSequence->LaunchBufferTime + float(index + 1) * mSequence->LaunchBufferTimeIncrement;
  // The markers appear one after another, during the first quarter of the time for which they follow the road.
  target.HudMarkerActivateDelay = sequenceProgress * target.TrackingLifetime * .25f;
  target.AllowDiscard = count > 2;
  return target;
}

void FormationAttackController::BeginAttackPhase() {
  const Ref<AISteering> navigator = Navigator();
  AISteering::AheadPointData aheadPoint;
  // This exit doesn't advance the formation index, so a postponed attack uses the same formation
  // when it is tried again.
  if (mSequence->Formations.empty() || !navigator ||
      !navigator->TryFindPointAheadOnSteeringPath(mSequence->LeadDistance, aheadPoint)) {
    engine::LogWarning(mSequence->Formations.empty() ? "an attack is skipped: it has no formations"
                                                     : "an attack is postponed: no road found ahead of the player");
    mSequenceIntervalTimer = mSequence->AttackInterval.Random();  // tries again later
    return;
  }
  mSequencePhase = AttackSequencePhase::Attacking;
  // The modulo keeps the index valid even if it was left behind by a sequence with more
  // formations.
  const FormationAttackFormation& formation = mSequence->Formations[mFormationIndex % mSequence->Formations.size()];
  mFormationIndex = (mFormationIndex + 1) % int(mSequence->Formations.size());
  const bool reversed = formation.AllowColumnReversal && RandomNorv::Value() < .5f;
  const bool inverted = formation.AllowColumnInversion && RandomNorv::Value() < .5f;
  int placed = 0;
  float rowOffset = 0;  // m from the first row
  // Each row is a copy, since reversing it mustn't change the formation itself. Reversal changes
  // only the order: the targets at .2, .5 and .9 are then locked from .9 to .2. Inversion keeps
  // the order but moves them to .8, .5 and .1.
  for (std::vector<float> row : formation.Rows) {
    if (reversed) std::ranges::reverse(row);
    for (float position : row) {
      position = engine::Clamp01(position);
      if (inverted) position = 1 - position;
      // An excluded position uses up no index, so the indices have no gaps and DiscardEveryNth
      // counts only targets that were really placed.
      if (PlaceTarget(MakeTarget(formation, position, rowOffset, placed), aheadPoint)) ++placed;
    }
    rowOffset += formation.RowForwardSpacing.Random();
  }
  if (placed) {
    StartBeeps();
    AttackPhaseStarted();
  } else {
    // UpdateTargets returns early while there are no targets, so it would not end this phase. The
    // next attack moves on to the next formation all the same.
    mSequencePhase = AttackSequencePhase::Interval;
    mSequenceIntervalTimer = mSequence->AttackInterval.Random();
  }
}

bool FormationAttackController::PlaceTarget(Target target, const AISteering::AheadPointData& aheadPoint) {
  target.Position = ComputeTargetPosition(target, aheadPoint);
  const engine::RaycastHit ground = FindGround(target.Position);
  // The height is corrected first, because both the exclusion test and the marker use the final
  // position.
  if (ground) target.Position.y = ground.point.y;
  if (IsExcluded(target.Position)) return false;
  // The marker is acquired last, so that a rejected target leaves none behind.
  target.HudMarker =
      AcquireMarker({.position = target.Position, .up = ground ? ground.normal : engine::Vector3Up, .radius = target.DamageRadius});
  mActiveTargets.push_back(std::move(target));
  return true;
}

// Uses the edges of the road, if they are known.
Vector3 FormationAttackController::ComputeTargetPosition(const Target& target, const AISteering::AheadPointData& aheadPoint) const {
  const engine::Quaternion rotation = engine::LookRotation(aheadPoint.Forward);
  const float lateralPosition = target.NormalizedLateralDistance;
  // In the centre of the road both calculations give the same point. Where the edges are unknown,
  // the offset derived from FormationWidth has to do.
  if (lateralPosition == 0 || !aheadPoint.NodeA || !aheadPoint.NodeB ||
      (aheadPoint.NodeA->width.totalWidth() == 0 && aheadPoint.NodeB->width.totalWidth() == 0))
    return aheadPoint.Position + rotation * target.FormationOffset;
  // A position above 0 is on the driver's right, which the nodes call `left`.
  const auto roadEdge = [&](const AISteeringNode& node) {
    const NodeWidth& width = node.width;
    return node.object->Transform()->TransformPoint(
        lateralPosition > 0 ? width.leftDirection * width.left : width.rightDirection * width.right);
  };
  const Vector3 centre = aheadPoint.Position + rotation * Vector3(0, 0, target.FormationOffset.z);
  const Vector3 edgeA = roadEdge(*aheadPoint.NodeA), edgeB = roadEdge(*aheadPoint.NodeB);
  // The projection onto the line through the edges of both nodes finds the point of the edge
  // beside the row's centre. If that point is 8 m away, a lateral position of -.5 ends up 4 m to
  // the left of the centre.
  return engine::Lerp(centre, edgeA + engine::Project(centre - edgeA, edgeB - edgeA), std::abs(lateralPosition));
}

// Fires at the position of a player who keeps driving in circles.
void FormationAttackController::OnPlayerIdleTimeout() {
  constexpr float idlePlayerDamageRadius = 20;  // m
  if (!IsInAttackPhase()) return;
  Target target;
  // With a TrackingTarget, the target follows the car itself instead of a point on the road ahead.
  target.TrackingTarget = GameEngine::PlayerCar()->object->Transform();
  target.Position = target.TrackingTarget->Position();
  const engine::RaycastHit ground = FindGround(target.Position);
  if (ground) target.Position.y = ground.point.y;
  target.Damage = m_ProjectileData.Damage;
  target.DamageRadius = idlePlayerDamageRadius;
  target.HudMarker = AcquireMarker({.position = target.Position,
      .up = ground ? ground.normal : engine::Vector3Up,
      .radius = target.DamageRadius,
      .isActive = true});
  mActiveTargets.push_back(std::move(target));
  StartBeeps();
}

bool FormationAttackController::TryGetNextAttackPosition(Vector3& position) const {
  // Targets are appended as they are placed, so the front one is the earliest that is still
  // waiting. If the result is false, the zero vector is only a filler and no place to aim at.
  position = mActiveTargets.empty() ? engine::Vector3Zero : mActiveTargets.front().Position;
  return !mActiveTargets.empty();
}

// ---- updating the targets

void FormationAttackController::UpdateTargets(float delta) {
  const Ref<AISteering> navigator = Navigator();
  if (mActiveTargets.empty() || !navigator) return;
  // The point ahead is looked up once per frame and shared by all targets. If there is none, they
  // keep their positions for this frame, but their timers go on.
  mHasTrackingPoint = mSequence && navigator->TryFindPointAheadOnSteeringPath(mSequence->LeadDistance, mTrackingPointData);
  // The loop runs backwards, so that erasing a target doesn't shift those that are still to be
  // visited.
  for (size_t i = mActiveTargets.size(); i-- > 0;) {
    Target target = mActiveTargets[i];
    if (UpdateTarget(target, delta)) mActiveTargets[i] = std::move(target);
    else mActiveTargets.erase(mActiveTargets.begin() + long(i));
  }
  if (mActiveTargets.empty()) EndAttackPhase();
}

bool FormationAttackController::UpdateTarget(Target& target, float delta) {
  constexpr float warningTime = .5f;  // s
  target.Age += delta;
  target.StateTimer += delta;
  const auto setMarkerState = [&](MarkerState state) {
    if (target.HudMarker) target.HudMarker->SetCurrentState(state);
  };
  // A marker whose target is discarded before the delay is over stays hidden.
  if (target.HudMarker && target.Age > target.HudMarkerActivateDelay && target.HudMarker->CurrentState() != MarkerState::Discarded)
    target.HudMarker->object->SetActive(true);
  if (IsTooFarBehindPlayer(target) || (target.State == TargetState::Discarded && target.Age > target.DiscardLifetime)) {
    ReleaseMarker(target.HudMarker);
    return false;
  }
  if (target.State == TargetState::Discarded) return true;
  // A locked target no longer moves. It stays in the list and is tried again each frame until a
  // projectile has been launched.
  if (target.State == TargetState::LockedOn) {
    // One locked target silences the beeps for those that are still tracking as well.
    mIsBeeping = false;
    return !TryFireProjectile(target);
  }
  if (mHasTrackingPoint) UpdateTargetPosition(target, delta);
  // UpdateTargetPosition may just have discarded the target. This has to be checked before the
  // timer, which could otherwise lock it after all.
  if (target.State == TargetState::Discarded) {
    setMarkerState(MarkerState::Discarded);
  } else if (target.StateTimer > target.TrackingLifetime) {
    const int discardInterval = mSequence ? mSequence->DiscardEveryNth : 0;
    // With an interval of 2, the targets with the indices 0, 2 and 4 fire, while 1 and 3 are
    // discarded.
    const bool willFire = !target.AllowDiscard || discardInterval <= 0 || target.SequenceIndex % discardInterval == 0;
    target.StateTimer = 0;
    target.State = willFire ? TargetState::LockedOn : TargetState::Discarded;
    setMarkerState(willFire ? MarkerState::LockedOn : MarkerState::Discarded);
  } else if (target.StateTimer > target.TrackingLifetime - warningTime) {
    setMarkerState(MarkerState::LockedOn);  // slightly early, as a warning
  }
  return true;
}

void FormationAttackController::UpdateTargetPosition(Target& target, float delta) {
  const Vector3 desiredPosition =
      target.TrackingTarget ? target.TrackingTarget->Position() : ComputeTargetPosition(target, mTrackingPointData);
  // Each frame covers a share of the remaining distance, at 60 frames per second about a
  // thirtieth, so the target glides after its goal instead of jumping. The height is adjusted five
  // times as fast, to keep the marker close to the ground.
  Vector3 position = engine::Lerp(target.Position, desiredPosition, 2 * delta);
  const engine::RaycastHit ground = FindGround(position);
  if (ground) position.y = engine::Lerp(position.y, ground.point.y, 10 * delta);
  if (IsExcluded(position)) {
    target.State = TargetState::Discarded;
    // The target stays at its last place on the map instead of entering the excluded volume; only
    // its height may still change.
    position.x = target.Position.x;
    position.z = target.Position.z;
  }
  target.Position = position;
  if (!target.HudMarker) return;
  engine::Transform& marker = *target.HudMarker->object->Transform();
  marker.SetPosition(position);
  if (ground) marker.SetRotation(engine::FromToRotation(engine::Vector3Up, engine::Lerp(marker.Up(), ground.normal, 10 * delta)));
}

bool FormationAttackController::IsTooFarBehindPlayer(const Target& target) const {
  constexpr float maxDistance = 30;  // m
  const Ref<AISteering> navigator = Navigator();
  if (!target.TrackingTarget || !navigator || !navigator->NearestNode()) return false;
  const Vector3 fromPlayer = DzMath::Horizontal(target.Position - navigator->GetCurrentPositionOnSteeringPath());
  // Distance alone doesn't tell ahead from behind. The sign of the dot product does, and it is
  // measured against the direction of the nearest node, so it doesn't matter which way the car is
  // pointing.
  return engine::Magnitude(fromPlayer) > maxDistance &&
      engine::Dot(fromPlayer, navigator->NearestNode()->object->Transform()->Forward()) < 0;
}

// ---- firing

float FormationAttackController::SecondsUntilPlayerArrives(Vector3 position) const {
  // This takes the straight horizontal distance at the average speed: 90 m at 30 m/s are 3 s. For
  // a standing player the result is infinite, so callers must be able to cope with that.
  const float speed = mPlayerSpeedBuffer.Average();
  return speed > 0 && Navigator()
      ? engine::Magnitude(DzMath::Horizontal(position - Navigator()->GetCurrentPositionOnSteeringPath())) / speed
      : engine::Infinity;
}

bool FormationAttackController::TryFireProjectile(Target& target) {
  // Waits until the player is so close that a flight of full length ends just before the arrival.
  // With a travel time of 2 s, a buffer of .2 s and 30 m/s, that is at 66 m. The lifetime limits
  // the wait, since a player who stands still would never get there.
  if (target.StateTimer < target.LockedOnLifetime &&
      SecondsUntilPlayerArrives(target.Position) > m_ProjectileData.TravelTime + target.LaunchBufferTime)
    return false;
  const bool harmsPlayer = !mSequence || mSequence->CanHarmPlayer;
  const Projectile projectile = LaunchProjectile(target.Position,
      {.TravelTimeBuffer = target.LaunchBufferTime,
          .Damage = harmsPlayer ? target.Damage : 0,
          .DamageRadius = target.DamageRadius});
  // The target stays locked, and the launch is tried again in the next frame.
  if (!projectile) return false;
  if (target.HudMarker) {
    target.HudMarker->SetTrackedObject(projectile->object);
    target.HudMarker->SetCurrentState(MarkerState::Launched);
  }
  return true;
}

float FormationAttackController::FlightTimeTo(Vector3 target, const ProjectileLaunchParams& launchParams) const {
  if (launchParams.TravelTimeOverride > 0) return launchParams.TravelTimeOverride;
  constexpr float minTimeRatio = .33f;
  const float maxTime = m_ProjectileData.TravelTime;
  const float timeLeft = SecondsUntilPlayerArrives(target) - launchParams.TravelTimeBuffer - engine::Clock::delta;
  // The flight is shortened if the player arrives early, but to no less than a third of the usual
  // time. With a TravelTime of 2 s, 1 s left gives 1 s, .3 s left gives .66 s, and an infinite
  // time gives 2 s.
  return engine::Clamp(timeLeft, minTimeRatio * maxTime, maxTime);
}

FormationAttackController::Projectile FormationAttackController::LaunchProjectile(
    Vector3 target, const ProjectileLaunchParams& launchParams) {
  Ref<engine::Transform> origin = GetProjectileLaunchOrigin();
  if (!origin) origin = object->Transform();
  const Projectile prefab = m_ProjectileData.ProjectileTemplate;
  if (!prefab) return nullptr;
  const Ref<Norv::Pooling::Pool> pool = GameEngine::DynamicObjectPool();
  const Projectile projectile = pool ? pool->Spawn(prefab) : prefab->object->Copy()->Get<FormationAttackProjectile>();
  if (!projectile) return nullptr;
  projectile->object->Transform()->SetPositionAndRotation(origin->Position(), origin->Rotation());
  projectile->Despawned.Add<&FormationAttackController::OnProjectileDespawned>(this);
  // All settings must come before Launch(), because the setters throw afterwards.
  // OnProjectileCreated is the last chance to change them.
  projectile->SetTrajectory(origin->Position(), target, origin->Forward());
  projectile->SetTravelDuration(FlightTimeTo(target, launchParams));
  projectile->SetDamage(
      launchParams.Damage, launchParams.DamageRadius * GameEngine::gameplayOverrides.missileDamageRadiusMultiplier);
  OnProjectileCreated(projectile);
  projectile->Launch();
  mActiveProjectiles.push_back(projectile);
  OnProjectileLaunched(projectile);
  return projectile;
}

void FormationAttackController::OnProjectileDespawned(Projectile projectile) {
  // A pooled projectile can be launched again, which adds the handler anew. If it stayed attached,
  // one despawn would call it twice.
  projectile->Despawned.Remove<&FormationAttackController::OnProjectileDespawned>(this);
  // std::erase returns the number of removed entries, so the event is raised only when a listed
  // projectile was the last one, not for one that is unknown to the list.
  if (std::erase(mActiveProjectiles, projectile) && mActiveProjectiles.empty()) AllProjectilesDestroyed();
}

// ---- markers and beeps

FormationAttackController::Marker FormationAttackController::AcquireMarker(const MarkerSettings& settings) {
  if (!m_TargetMarkerTemplate) return nullptr;
  const Ref<Norv::Pooling::Pool> pool = GameEngine::DynamicObjectPool();
  const Marker marker =
      pool ? pool->Spawn(m_TargetMarkerTemplate) : m_TargetMarkerTemplate->object->Copy()->Get<FormationAttackTargetMarker>();
  if (!marker) return nullptr;
  // A pooled marker may still be in the state in which its last use ended.
  marker->SetCurrentState(MarkerState::Tracking);
  marker->DamageRadius = settings.radius;
  marker->object->Transform()->SetPositionAndRotation(settings.position, engine::FromToRotation(engine::Vector3Up, settings.up));
  marker->object->SetActive(settings.isActive);
  marker->TrackedObjectLost.Add<&FormationAttackController::OnMarkerLost>(this);
  mActiveMarkers.push_back(marker);
  return marker;
}
void FormationAttackController::ReleaseMarker(Marker marker) {
  // This comes before the null check, so that null entries leave the list too.
  std::erase(mActiveMarkers, marker);
  if (!marker) return;
  marker->TrackedObjectLost.Remove<&FormationAttackController::OnMarkerLost>(this);
  PooledInstance::TryDespawn(marker);
}
void FormationAttackController::ReleaseWaitingMarkers() {
  // The loop needs a copy, since ReleaseMarker removes entries from the list. Markers whose
  // projectile still exists are kept, because they have to show the place of impact until it is
  // gone.
  for (const Marker& marker : std::vector(mActiveMarkers))
    if (!marker || !marker->TrackedObject()) ReleaseMarker(marker);
}

void FormationAttackController::StartBeeps() {
  mIsBeeping = true;
  mBeepInterval = firstBeepInterval;
  mBeepStartTime = Timers::GameTime();
  // Makes the first beep due at once, provided that the game time is already past the first
  // interval.
  mLastBeepTime = 0;
}

void FormationAttackController::PlayTrackingBeeps() {
  if (mActiveTargets.empty()) mIsBeeping = false;
  if (!mIsBeeping) return;
  const Target& first = mActiveTargets.front();
  if (!first.HudMarker || Timers::GameTime() - mLastBeepTime < mBeepInterval) return;
  Data_Audio::sounds().HelicopterMissileTracking()->Play(first.HudMarker->object);
  mLastBeepTime = Timers::GameTime();
  // Halfway through the first target's lifetime, for example after 1.5 of 3 s, the progress is .5
  // and the interval .175 s. A lifetime of 0 counts as complete, which avoids a division by zero.
  const float progress = first.TrackingLifetime > 0 ? (mLastBeepTime - mBeepStartTime) / first.TrackingLifetime : 1;
  mBeepInterval = engine::Lerp(firstBeepInterval, lastBeepInterval, progress);
}

}  // namespace KovraEngine::Gameplay
