/*
 * Fires a missile at a point ahead of the player and passes the trigger on when it hits. Trigger
 * finds the target, launches from the gunship or from a copy of the template, and stores missile
 * and marker together in mShots. The missile's explosion calls OnMissileExploded, which removes
 * the marker and sets off the attached triggerables, so their effects come at the impact and not
 * at the launch. Reset ends the flights still under way without setting them off.
 */
#include "game/race/track/TriggerMissile.h"
#include "core/DzMath.h"
#include "core/Layers.h"
#include "core/RandomNorv.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/render/Camera.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/BlackHawk.h"
#include "game/race/setpieces/BlackHawkAttackController.h"
#include "game/race/setpieces/BlackHawkMissile.h"
#include "game/race/setpieces/FirstSeconds.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::Vector3, KovraEngine::AISteering, KovraEngine::BlackHawk, KovraEngine::BlackHawkMissile,
    KovraEngine::DriftCar, KovraEngine::Gameplay::FormationAttackTargetMarker, KovraEngine::TrackManager;

REGISTER(TriggerMissile);

void TriggerMissile::Declare(engine::Declaration& d) {
  Triggerer::Declare(d);
  OPTIONAL(m_Origin);
  OPTIONAL(m_Destination);
  FIELD(m_AllowSpawnFromChopper);
  OPTIONAL(m_MissileTemplate);
  OPTIONAL(m_MarkerTemplate);
  FIELD(m_LeadDistance);
  FIELD(m_TravelDuration);
  FIELD(m_SpawnExplosion);
  FIELD(m_Damage);
  FIELD(m_DamageRadius);
}

// ---- origin and destination

static Ref<engine::Transform> CameraTransform() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const Ref<engine::Camera> camera = race && race->Camera() ? race->Camera()->Camera() : engine::Camera::Main();
  return camera ? camera->object->Transform() : nullptr;
}

static Vector3 HorizontalForward(const engine::Transform& transform) {
  // Dropping the pitch keeps distances level: a camera that looks downwards would otherwise place
  // the point too near and too low.
  return engine::Normalized(DzMath::Horizontal(transform.Forward()));
}

static std::optional<Vector3> GroundAheadOfCamera(float distance) {
  constexpr int solidLayers = LayerMasks::Default | LayerMasks::EngineWall | LayerMasks::EngineGround;
  constexpr float searchDepth = 100;  // m
  const Ref<engine::Transform> camera = CameraTransform();
  if (!camera) return {};
  const Vector3 pointAhead = camera->Position() + HorizontalForward(*camera) * distance;
  // The ray starts at the camera's height, so ground that rises above the camera at this point
  // isn't found, nor is ground more than 100 m below it.
  const engine::RaycastHit ground = engine::Physics::RaycastDown(pointAhead, searchDepth, solidLayers, engine::Triggers::Ignore);
  if (!ground) return {};
  return ground.point;
}

std::optional<Vector3> TriggerMissile::TryGetDestination() const {
  // A fixed destination comes first, then a point on the player's steering path, and last the
  // ground before the camera, for when there is no car, navigator or path point.
  if (m_Destination) return m_Destination->Position();
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  const Ref<AISteering> navigator = player ? player->Navigator() : nullptr;
  AISteering::AheadPointData pointAhead;
  if (navigator && navigator->TryFindPointAheadOnSteeringPath(m_LeadDistance, pointAhead)) return pointAhead.Position;
  return GroundAheadOfCamera(m_LeadDistance);
}

std::optional<TriggerMissile::Origin> TriggerMissile::TryGetOrigin() const {
  if (m_Origin) return Origin{m_Origin->Position(), m_Origin->Forward()};
  const Ref<engine::Transform> camera = CameraTransform();
  if (!camera) return {};
  constexpr float offset = 50;  // m in each of three directions from the camera: backwards, upwards, and to a random side
  const Vector3 forward = HorizontalForward(*camera);
  const float side = RandomNorv::Value() < .5f ? 1 : -1;
  const Vector3 sideways = engine::Cross(forward, engine::Vector3Up) * side;
  // The start is about 87 m from the camera (50 times the square root of 3) and behind it, so the
  // missile enters the view from the back. It still heads the way the camera faces.
  return Origin{camera->Position() + (sideways - forward + engine::Vector3Up) * offset, forward};
}

// Returns the flight time in s with which a missile hits the target just before the player's car arrives there.
static float FlightTimeTo(Vector3 target) {
  constexpr float leadTime = .5f;       // s; the missile hits this long before the car arrives
  constexpr float minFlightTime = .8f;  // s
  constexpr float maxFlightTime = 3;    // s
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  const float speed = player ? engine::Magnitude(player->Handling()->velocity()) : 0;
  // The speed counts as at least 1 m/s, which avoids a division by zero for a standing car. The
  // distance is a straight line, so on a bend the car arrives later than estimated.
  const float arrivalTime = engine::Distance(GameEngine::CarPosition(), target) / std::max(speed, 1.f);
  // At 30 m/s, a target 60 m away is reached in 2 s, so the missile flies 1.5 s. At 15 m the
  // result would be 0 and is raised to .8 s, so the missile lands after the car's estimated
  // arrival. A standing car gets the full 3 s.
  return engine::Clamp(arrivalTime - leadTime, minFlightTime, maxFlightTime);
}

// ---- launching

float TriggerMissile::DamageAfter(float flightTime) const {
  const bool isDriving = GameEngine::IsInstantiated() && GameEngine::Instance()->EngineState() == ENGINESTATE::running;
  // The damage is fixed at launch but takes effect at the impact, so the check is given the flight
  // time.
  const bool isHarmful = isDriving && !KovraEngine::IsInFirstSeconds(flightTime);  // the player can't react at the start
  return isHarmful ? m_Damage : 0;
}

void TriggerMissile::Trigger() {
  const std::optional<Vector3> target = TryGetDestination();
  // Without a target there is no missile, and thus no explosion that would set off the
  // triggerables.
  if (!target) return;
  // No level has a trigger for which the gunship fires yet.
  const Ref<BlackHawk> chopper = m_AllowSpawnFromChopper && !m_Origin ? BlackHawk::FindInLevel() : nullptr;
  // If a gunship is found but can't launch, the shot is dropped; it isn't fired from the other
  // origin instead.
  const Missile missile = chopper ? LaunchFromChopper(*chopper, *target) : LaunchFromOrigin(*target);
  if (!missile) return;
  missile->SpawnExplosion = m_SpawnExplosion;
  // Missiles can return to a pool and fly again, so OnMissileExploded and Reset must both remove
  // this handler, or a later flight would report here.
  missile->Exploded.Add<&TriggerMissile::OnMissileExploded>(this);
  mShots.push_back({missile, CreateMarker(*target)});
}

TriggerMissile::Missile TriggerMissile::LaunchFromChopper(BlackHawk& chopper, Vector3 target) const {
  if (!chopper.AttackController()) return nullptr;
  return chopper.AttackController()
      ->LaunchProjectile(
          target, {.TravelTimeOverride = m_TravelDuration, .Damage = DamageAfter(m_TravelDuration), .DamageRadius = m_DamageRadius})
      .As<BlackHawkMissile>();
}

TriggerMissile::Missile TriggerMissile::LaunchFromOrigin(Vector3 target) const {
  const std::optional<Origin> origin = m_MissileTemplate ? TryGetOrigin() : std::nullopt;
  if (!origin) return nullptr;
  const Missile missile = m_MissileTemplate->object->Copy(TrackManager::DynamicObjects())->Get<BlackHawkMissile>();
  missile->SetTrajectory(origin->position, target, origin->forward);
  // A positive m_TravelDuration wins; zero or less means that the time is worked out from the
  // car's speed.
  const float flightTime = m_TravelDuration > 0 ? m_TravelDuration : FlightTimeTo(target);
  missile->SetTravelDuration(flightTime);
  missile->SetDamage(DamageAfter(flightTime), m_DamageRadius * GameEngine::gameplayOverrides.missileDamageRadiusMultiplier);
  // Path, duration and damage are all set by now, since the flight begins here.
  missile->Launch();
  Data_Audio::sounds().HelicopterMissileFire()->Play(missile->object);
  return missile;
}

TriggerMissile::Marker TriggerMissile::CreateMarker(Vector3 target) const {
  if (!m_MarkerTemplate) return nullptr;
  const Marker marker = m_MarkerTemplate->object->Copy(TrackManager::DynamicObjects())->Get<FormationAttackTargetMarker>();
  // The marker stays at the point chosen at launch, even if the car turns away.
  marker->object->Transform()->SetPosition(target);
  marker->DamageRadius = m_DamageRadius;
  marker->SetCurrentState(FormationAttackTargetMarker::State::LockedOn);
  return marker;
}

// ---- the end of the flight

void TriggerMissile::OnMissileExploded(Missile missile, Vector3) {
  missile->Exploded.Remove<&TriggerMissile::OnMissileExploded>(this);
  // Several shots can be in the air at once, so the missile itself tells which entry and marker
  // are meant.
  const auto shot = std::ranges::find(mShots, missile, &Shot::missile);
  if (shot == mShots.end()) return;
  if (shot->marker) shot->marker->object->Destroy();
  mShots.erase(shot);
  // Comes last because a triggerable may lead back to Trigger or Reset, which change mShots; by
  // now the entry is gone and the iterator is no longer needed.
  TriggerTriggerables();
}

void TriggerMissile::Reset() {
  ResetTriggerables();
  // The list is emptied first, so anything called from the loop finds no shots left.
  for (const Shot& shot : std::exchange(mShots, {})) {
    if (shot.missile) {
      // Removed before the missile is despawned, so that ending a flight early can't count as a
      // hit and set off the triggerables that were just reset.
      shot.missile->Exploded.Remove<&TriggerMissile::OnMissileExploded>(this);
      Norv::Pooling::PooledInstance::TryDespawn(shot.missile);  // a missile of the gunship returns to its pool
    }
    if (shot.marker) shot.marker->object->Destroy();
  }
}
