/*
 * Turns locked targets into projectiles, and manages the markers and warning beeps that go with
 * them. UpdateTarget calls TryFireProjectile in each frame for a locked target, until the player's
 * estimated arrival or the end of the target's time triggers LaunchProjectile. The marker then
 * passes from the target to the projectile, and is released when it loses this object. A
 * projectile stays in mActiveProjectiles until it despawns, which IsOver relies on.
 */
#include "core/DzMath.h"
#include "core/Timers.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/FormationAttackController.h"

using engine::Ref, engine::Vector3, Norv::Pooling::PooledInstance;

namespace KovraEngine::Gameplay {

using MarkerState = FormationAttackTargetMarker::State;

// Returns a copy of the template, from the race's object pool if there is one.
template <class T> static Ref<T> SpawnCopy(const Ref<T>& prefab) {
  const Ref<Norv::Pooling::Pool> pool = GameEngine::DynamicObjectPool();
  return pool ? pool->Spawn(prefab) : prefab->object->Copy()->template Get<T>();
}

// Divides the straight horizontal distance by the average speed: 60 m at 30 m/s gives 2 s. Bends
// of the road aren't considered. Infinity for a standing player makes a target wait until its time
// is over.
float FormationAttackController::SecondsUntilPlayerArrives(Vector3 position) const {
  const float speed = mPlayerSpeedBuffer.Average();
  const Ref<AISteering> navigator = Navigator();
  if (speed <= 0 || !navigator) return engine::Infinity;
  return engine::Magnitude(DzMath::Horizontal(position - navigator->GetCurrentPositionOnSteeringPath())) / speed;
}

// Fires as soon as the player is so close that the projectile arrives first, and at the latest when the target's time is over.
bool FormationAttackController::TryFireProjectile(Target& target) {
  const float secondsSinceLock = target.StateTimer;
  const bool hasTimeLeft = secondsSinceLock < target.LockedOnLifetime;
  // With 1.5 s of travel and a buffer of .5 s, the shot is fired once the player is 2 s away. A
  // target with a LockedOnLifetime of 0 doesn't wait for this.
  const float flightTime = m_ProjectileData.TravelTime + target.LaunchBufferTime;
  if (hasTimeLeft && SecondsUntilPlayerArrives(target.Position) > flightTime) return false;

  // A shot outside any sequence does harm. A harmless one only loses its damage and keeps its
  // radius.
  const bool harmsPlayer = !mSequence || mSequence->CanHarmPlayer;
  const Projectile projectile = LaunchProjectile(target.Position,
      {.TravelTimeBuffer = target.LaunchBufferTime,
          .Damage = harmsPlayer ? target.Damage : 0,
          .DamageRadius = target.DamageRadius});
  // The target then stays in the list, and the next frame tries again.
  if (!projectile) return false;
  if (target.HudMarker) {
    // From here on, ReleaseWaitingMarkers spares the marker, as it now has a tracked object. The
    // target itself is about to be removed.
    target.HudMarker->SetTrackedObject(projectile->object);
    target.HudMarker->SetCurrentState(MarkerState::Launched);
  }
  return true;
}

float FormationAttackController::FlightTimeTo(Vector3 target, const ProjectileLaunchParams& launchParams) const {
  constexpr float minTimeRatio = .33f;  // shortest flight time, as a share of the longest
  if (launchParams.TravelTimeOverride > 0) return launchParams.TravelTimeOverride;
  const float maxTime = m_ProjectileData.TravelTime;
  const float launchDelay = engine::Clock::delta;  // projectiles set off in the next frame
  const float timeLeft = SecondsUntilPlayerArrives(target) - launchParams.TravelTimeBuffer - launchDelay;
  // With a travel time of 1.5 s, the result lies between .495 and 1.5 s. A player 2 s away, with a
  // buffer of .5 s and a frame of .02 s, gives 1.48 s; an infinite arrival time gives 1.5 s. At
  // the lower limit, the projectile may arrive after the player.
  return engine::Clamp(timeLeft, minTimeRatio * maxTime, maxTime);
}

FormationAttackController::Projectile FormationAttackController::LaunchProjectile(
    Vector3 target, const ProjectileLaunchParams& launchParams) {
  Ref<engine::Transform> origin = GetProjectileLaunchOrigin();
  if (!origin) origin = object->Transform();
  const Projectile prefab = m_ProjectileData.ProjectileTemplate;
  if (!prefab) return nullptr;
  const Projectile projectile = SpawnCopy(prefab);
  if (!projectile) return nullptr;

  projectile->object->Transform()->SetPositionAndRotation(origin->Position(), origin->Rotation());
  projectile->Despawned.Add<&FormationAttackController::OnProjectileDespawned>(this);
  projectile->SetTrajectory(origin->Position(), target, origin->Forward());
  projectile->SetTravelDuration(FlightTimeTo(target, launchParams));
  projectile->SetDamage(
      launchParams.Damage, launchParams.DamageRadius * GameEngine::gameplayOverrides.missileDamageRadiusMultiplier);
  // Subclasses can still change the settings here, as the flight begins with the next call.
  OnProjectileCreated(projectile);
  projectile->Launch();
  mActiveProjectiles.push_back(projectile);
  // Called after the projectile is in the list, so IsOver is already false for subclasses.
  OnProjectileLaunched(projectile);
  return projectile;
}

void FormationAttackController::OnProjectileDespawned(Projectile projectile) {
  // A pooled projectile can be spawned again, and LaunchProjectile would then subscribe a second
  // time.
  projectile->Despawned.Remove<&FormationAttackController::OnProjectileDespawned>(this);
  if (std::erase(mActiveProjectiles, projectile) && mActiveProjectiles.empty()) AllProjectilesDestroyed();
}

// ---- markers

FormationAttackController::Marker FormationAttackController::AcquireMarker(const MarkerSettings& settings) {
  if (!m_TargetMarkerTemplate) return nullptr;
  const Marker marker = SpawnCopy(m_TargetMarkerTemplate);
  if (!marker) return nullptr;
  // A marker from the pool may still have the state of its last use.
  marker->SetCurrentState(MarkerState::Tracking);
  marker->DamageRadius = settings.radius;
  marker->object->Transform()->SetPositionAndRotation(settings.position, engine::FromToRotation(engine::Vector3Up, settings.up));
  // Markers of a formation start hidden; UpdateTarget shows them after their
  // HudMarkerActivateDelay.
  marker->object->SetActive(settings.isActive);
  marker->TrackedObjectLost.Add<&FormationAttackController::OnMarkerLost>(this);
  mActiveMarkers.push_back(marker);
  return marker;
}

// Takes the marker by value, so that it outlasts its entry in the list. Null is allowed, and
// removes null entries.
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

// ---- beeps

// The beeps get faster until the first target is locked.
static constexpr float firstBeepInterval = .2f;  // s
static constexpr float lastBeepInterval = .15f;  // s

// lastTime starts at 0, so the first beep doesn't wait for an interval once the game time has
// passed .2 s.
void FormationAttackController::StartBeeps() { mBeeps = {.startTime = Timers::GameTime(), .interval = firstBeepInterval}; }

void FormationAttackController::PlayTrackingBeeps() {
  // Also ensures that front() below is never called on an empty list.
  if (mActiveTargets.empty()) mBeeps.reset();
  if (!mBeeps) return;
  const Target& first = mActiveTargets.front();
  const float now = Timers::GameTime();
  if (!first.HudMarker || now - mBeeps->lastTime < mBeeps->interval) return;
  Data_Audio::sounds().HelicopterMissileTracking()->Play(first.HudMarker->object);
  mBeeps->lastTime = now;
  // The target of an idle player has a TrackingLifetime of 0, which must not be divided by.
  // Halfway through a lifetime of 3 s, progress is .5 and the interval .175 s.
  const float progress = first.TrackingLifetime > 0 ? (now - mBeeps->startTime) / first.TrackingLifetime : 1;
  mBeeps->interval = engine::Lerp(firstBeepInterval, lastBeepInterval, progress);
}

}  // namespace KovraEngine::Gameplay
