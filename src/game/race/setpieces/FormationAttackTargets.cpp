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

static Vector3 Planar(Vector3 v) { return {v.x, 0, v.z}; }
static Ref<AISteering> Navigator() { return GameEngine::PlayerCar() ? GameEngine::PlayerCar()->Navigator() : nullptr; }

// Returns the ground that is closest in height, since roads can cross each other.
static engine::RaycastHit GroundAt(Vector3 place) {
  auto& hits = PhysicsCache::RaycastHits;
  const int count = engine::Physics::RaycastAll(hits, place + Vector3(0, 10, 0), -engine::Vector3Up, 100, LayerMasks::EngineGround);
  const auto nearest = std::min_element(hits.begin(), hits.begin() + count,
      [&](auto& a, auto& b) { return std::abs(a.point.y - place.y) < std::abs(b.point.y - place.y); });
  return count ? *nearest : engine::RaycastHit();
}

bool FormationAttackController::IsExcluded(Vector3 place) const {
  return std::ranges::any_of(mExclusionVolumes, [&](auto& volume) { return volume && volume->ContainsWorldPoint(place); });
}

// ---- placing a formation

void FormationAttackController::BeginAttackPhase() {
  const Ref<AISteering> navigator = Navigator();
  AISteering::AheadPointData ahead;
  if (mSequence->Formations.empty() || !navigator || !navigator->TryFindPointAheadOnSteeringPath(mSequence->LeadDistance, ahead)) {
    engine::LogWarning(
        mSequence->Formations.empty() ? "an attack without formations is left out" : "no way ahead of the player for an attack");
    mSequenceIntervalTimer = mSequence->AttackInterval.Random();  // tries again later
    return;
  }
  mSequencePhase = AttackSequencePhase::Attacking;
  const FormationAttackFormation& formation = mSequence->Formations[mFormationIndex % mSequence->Formations.size()];
  mFormationIndex = (mFormationIndex + 1) % int(mSequence->Formations.size());
  const int count = formation.ProjectileCount();
  const bool reversed = formation.AllowColumnReversal && RandomNorv::Value() < .5f;
  const bool inverted = formation.AllowColumnInversion && RandomNorv::Value() < .5f;
  int placed = 0;
  float forward = 0;  // m from the first row
  for (std::vector<float> row : formation.Rows) {
    if (reversed) std::ranges::reverse(row);
    for (float position : row) {
      position = engine::Clamp01(position);
      if (inverted) position = 1 - position;
      const float share = float(placed + 1) / float(count), lockTime = mSequence->TargetLockTime.Lerp(share);
      Target target;
      target.SequenceIndex = placed;
      target.NormalizedLateralDistance = (position - .5f) * 2;
      target.FormationOffset = {formation.FormationWidth * (position - .5f), 0, forward};
      target.Damage = mSequence->OverrideDamageValues ? mSequence->DamageOverride : m_ProjectileData.Damage;
      target.DamageRadius = mSequence->OverrideDamageValues ? mSequence->DamageOverrideRadius : m_ProjectileData.DamageRadius;
      target.TrackingLifetime = target.LockedOnLifetime = target.DiscardLifetime = lockTime;
      target.LaunchBufferTime = mSequence->LaunchBufferTime + float(placed + 1) * mSequence->LaunchBufferTimeIncrement;
      target.AllowDiscard = count > 2;
      placed += PlaceTarget(std::move(target), ahead, share);
    }
    forward += formation.RowForwardSpacing.Random();
  }
  if (placed) {
    StartBeeps();
    AttackPhaseStarted();
  } else {
    mSequencePhase = AttackSequencePhase::Interval;
    mSequenceIntervalTimer = mSequence->AttackInterval.Random();
  }
}

bool FormationAttackController::PlaceTarget(Target target, const AISteering::AheadPointData& ahead, float share) {
  target.Position = ComputeTargetPosition(target, ahead);
  const engine::RaycastHit ground = GroundAt(target.Position);
  if (ground) target.Position.y = ground.point.y;
  if (IsExcluded(target.Position)) return false;
  target.HudMarker = AcquireMarker(target.Position, ground ? ground.normal : engine::Vector3Up, target.DamageRadius, false);
  if (target.HudMarker) target.HudMarkerActivateDelay = share * target.TrackingLifetime * .25f;
  mActiveTargets.push_back(std::move(target));
  return true;
}

// Uses the edges of the road, if they are known.
Vector3 FormationAttackController::ComputeTargetPosition(const Target& target, const AISteering::AheadPointData& ahead) const {
  const engine::Quaternion way = engine::LookRotation(ahead.Forward);
  const float aside = target.NormalizedLateralDistance;
  if (aside == 0 || !ahead.NodeA || !ahead.NodeB || (ahead.NodeA->width.totalWidth() == 0 && ahead.NodeB->width.totalWidth() == 0))
    return ahead.Position + way * target.FormationOffset;
  const auto edgeOf = [&](const AISteeringNode& node) {
    const NodeWidth& width = node.width;
    return node.object->Transform()->TransformPoint(
        aside > 0 ? width.leftDirection * width.left : width.rightDirection * width.right);
  };
  const Vector3 centre = ahead.Position + way * Vector3(0, 0, target.FormationOffset.z);
  const Vector3 a = edgeOf(*ahead.NodeA), b = edgeOf(*ahead.NodeB);
  return engine::Lerp(centre, a + engine::Project(centre - a, b - a), std::abs(aside));
}

// Fires at the position of a player who keeps driving in circles.
void FormationAttackController::OnPlayerIdleTimeout() {
  if (!IsInAttackPhase()) return;
  Target target;
  target.TrackingTarget = GameEngine::PlayerCar()->object->Transform();
  target.Position = target.TrackingTarget->Position();
  const engine::RaycastHit ground = GroundAt(target.Position);
  if (ground) target.Position.y = ground.point.y;
  target.Damage = m_ProjectileData.Damage;
  target.DamageRadius = 20;
  target.HudMarker = AcquireMarker(target.Position, ground ? ground.normal : engine::Vector3Up, target.DamageRadius, true);
  mActiveTargets.push_back(std::move(target));
  StartBeeps();
}

bool FormationAttackController::TryGetNextAttackPosition(Vector3& position) const {
  position = mActiveTargets.empty() ? engine::Vector3Zero : mActiveTargets.front().Position;
  return !mActiveTargets.empty();
}

// ---- updating the targets

void FormationAttackController::UpdateTargets(float delta) {
  const Ref<AISteering> navigator = Navigator();
  if (mActiveTargets.empty() || !navigator) return;
  mHasTrackingPoint = mSequence && navigator->TryFindPointAheadOnSteeringPath(mSequence->LeadDistance, mTrackingPointData);
  for (size_t i = mActiveTargets.size(); i-- > 0;) {
    Target target = mActiveTargets[i];
    if (UpdateTarget(target, delta)) mActiveTargets[i] = std::move(target);
    else mActiveTargets.erase(mActiveTargets.begin() + long(i));
  }
  if (mActiveTargets.empty()) EndAttackPhase();
}

bool FormationAttackController::UpdateTarget(Target& target, float delta) {
  target.Age += delta;
  target.StateTimer += delta;
  const auto mark = [&](MarkerState state) {
    if (target.HudMarker) target.HudMarker->SetCurrentState(state);
  };
  if (target.HudMarker && target.Age > target.HudMarkerActivateDelay && target.HudMarker->CurrentState() != MarkerState::Discarded)
    target.HudMarker->object->SetActive(true);
  if (IsTooFarBehindPlayer(target) || (target.State == TargetState::Discarded && target.Age > target.DiscardLifetime)) {
    ReleaseMarker(target.HudMarker);
    return false;
  }
  if (target.State == TargetState::Discarded) return true;
  if (target.State == TargetState::LockedOn) {
    mBeeps = false;
    return !TryFireProjectile(target);
  }
  if (mHasTrackingPoint) Follow(target, delta);
  if (target.State == TargetState::Discarded) {
    mark(MarkerState::Discarded);
  } else if (target.StateTimer > target.TrackingLifetime) {
    const int nth = mSequence ? mSequence->DiscardEveryNth : 0;
    const bool fires = !target.AllowDiscard || nth <= 0 || target.SequenceIndex % nth == 0;
    target.StateTimer = 0;
    target.State = fires ? TargetState::LockedOn : TargetState::Discarded;
    mark(fires ? MarkerState::LockedOn : MarkerState::Discarded);
  } else if (target.StateTimer > target.TrackingLifetime - .5f) {
    mark(MarkerState::LockedOn);  // slightly early, as a warning
  }
  return true;
}

void FormationAttackController::Follow(Target& target, float delta) {
  const Vector3 desired =
      target.TrackingTarget ? target.TrackingTarget->Position() : ComputeTargetPosition(target, mTrackingPointData);
  Vector3 place = engine::Lerp(target.Position, desired, 2 * delta);
  const engine::RaycastHit ground = GroundAt(place);
  if (ground) place.y = engine::Lerp(place.y, ground.point.y, 10 * delta);
  if (IsExcluded(place)) {
    target.State = TargetState::Discarded;
    place.x = target.Position.x;
    place.z = target.Position.z;
  }
  target.Position = place;
  if (!target.HudMarker) return;
  engine::Transform& marker = *target.HudMarker->object->Transform();
  marker.SetPosition(place);
  if (ground) marker.SetRotation(engine::FromToRotation(engine::Vector3Up, engine::Lerp(marker.Up(), ground.normal, 10 * delta)));
}

bool FormationAttackController::IsTooFarBehindPlayer(const Target& target) const {
  const Ref<AISteering> navigator = Navigator();
  if (!target.TrackingTarget || !navigator || !navigator->NearestNode()) return false;
  const Vector3 away = Planar(target.Position - navigator->GetCurrentPositionOnSteeringPath());
  return engine::Magnitude(away) > 30 && engine::Dot(away, navigator->NearestNode()->object->Transform()->Forward()) < 0;
}

// ---- firing

float FormationAttackController::SecondsAway(Vector3 place) const {
  const float speed = mPlayerSpeedBuffer.Average();
  return speed > 0 && Navigator() ? engine::Magnitude(Planar(place - Navigator()->GetCurrentPositionOnSteeringPath())) / speed
                                  : engine::Infinity;
}

bool FormationAttackController::TryFireProjectile(Target& target) {
  if (target.StateTimer < target.LockedOnLifetime &&
      SecondsAway(target.Position) > m_ProjectileData.TravelTime + target.LaunchBufferTime)
    return false;
  const bool harms = !mSequence || mSequence->CanHarmPlayer;
  const Projectile projectile =
      LaunchProjectile(target.Position, {target.LaunchBufferTime, 0, harms ? target.Damage : 0, target.DamageRadius});
  if (!projectile) return false;
  if (target.HudMarker) {
    target.HudMarker->SetTrackedObject(projectile->object);
    target.HudMarker->SetCurrentState(MarkerState::Launched);
  }
  return true;
}

FormationAttackController::Projectile FormationAttackController::LaunchProjectile(
    Vector3 target, const ProjectileLaunchParams& launchParams) {
  const float maxFlightTime = m_ProjectileData.TravelTime;
  const float flight = launchParams.TravelTimeOverride > 0 ? launchParams.TravelTimeOverride
      : !Navigator()                                       ? maxFlightTime
                     : engine::Clamp(SecondsAway(target) - launchParams.TravelTimeBuffer - engine::Clock::delta,
                           .33f * maxFlightTime, maxFlightTime);
  Ref<engine::Transform> origin = GetProjectileLaunchOrigin();
  if (!origin) origin = object->Transform();
  const Projectile prefab = m_ProjectileData.ProjectileTemplate;
  if (!prefab) return nullptr;
  const Ref<Norv::Pooling::Pool> pool = GameEngine::DynamicObjectPool();
  const Projectile projectile = pool ? pool->Spawn(prefab) : prefab->object->Copy()->Get<FormationAttackProjectile>();
  if (!projectile) return nullptr;
  projectile->object->Transform()->SetPositionAndRotation(origin->Position(), origin->Rotation());
  projectile->Despawned.Add<&FormationAttackController::OnProjectileDespawned>(this);
  projectile->SetTrajectory(origin->Position(), target, origin->Forward());
  projectile->SetTravelDuration(flight);
  projectile->SetDamage(
      launchParams.Damage, launchParams.DamageRadius * GameEngine::gameplayOverrides.missileDamageRadiusMultiplier);
  OnProjectileCreated(projectile);
  projectile->Launch();
  mActiveProjectiles.push_back(projectile);
  OnProjectileLaunched(projectile);
  return projectile;
}

void FormationAttackController::OnProjectileDespawned(Projectile projectile) {
  projectile->Despawned.Remove<&FormationAttackController::OnProjectileDespawned>(this);
  if (std::erase(mActiveProjectiles, projectile) && mActiveProjectiles.empty()) AllProjectilesDestroyed();
}

// ---- markers and beeps

FormationAttackController::Marker FormationAttackController::AcquireMarker(Vector3 place, Vector3 up, float radius, bool isActive) {
  if (!m_TargetMarkerTemplate) return nullptr;
  const Ref<Norv::Pooling::Pool> pool = GameEngine::DynamicObjectPool();
  const Marker marker =
      pool ? pool->Spawn(m_TargetMarkerTemplate) : m_TargetMarkerTemplate->object->Copy()->Get<FormationAttackTargetMarker>();
  if (!marker) return nullptr;
  marker->SetCurrentState(MarkerState::Tracking);
  marker->DamageRadius = radius;
  marker->object->Transform()->SetPositionAndRotation(place, engine::FromToRotation(engine::Vector3Up, up));
  marker->object->SetActive(isActive);
  marker->TrackedObjectLost.Add<&FormationAttackController::OnMarkerLost>(this);
  mActiveMarkers.push_back(marker);
  return marker;
}
void FormationAttackController::ReleaseMarker(Marker marker) {
  std::erase(mActiveMarkers, marker);
  if (!marker) return;
  marker->TrackedObjectLost.Remove<&FormationAttackController::OnMarkerLost>(this);
  PooledInstance::TryDespawn(marker);
}
void FormationAttackController::ReleaseWaitingMarkers() {
  for (const Marker& marker : std::vector(mActiveMarkers))
    if (!marker || !marker->TrackedObject()) ReleaseMarker(marker);
}

void FormationAttackController::StartBeeps() {
  mBeeps = true;
  mBeepInterval = .2f;
  mBeepsSince = Timers::GameTime();
  mLastBeep = 0;
}

// The beeps get faster until the target is locked.
void FormationAttackController::PlayTrackingBeeps() {
  if (!mBeeps || (mBeeps = !mActiveTargets.empty(), !mBeeps)) return;
  const Target& first = mActiveTargets.front();
  if (!first.HudMarker || Timers::GameTime() - mLastBeep < mBeepInterval) return;
  Data_Audio::sounds().HelicopterMissileTracking()->Play(first.HudMarker->object);
  mLastBeep = Timers::GameTime();
  mBeepInterval = engine::Lerp(.2f, .15f, first.TrackingLifetime > 0 ? (mLastBeep - mBeepsSince) / first.TrackingLifetime : 1);
}

}  // namespace KovraEngine::Gameplay
