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

using engine::Ref, engine::Vector3, KovraEngine::BlackHawk, KovraEngine::BlackHawkMissile,
    KovraEngine::Gameplay::FormationAttackTargetMarker;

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

static Vector3 HorizontalForward(const engine::Transform& cameraTransform) {
  return engine::Normalized(DzMath::Horizontal(cameraTransform.Forward()));
}

// Uses the given destination, or else a point of the driving line ahead of the player, or else the ground ahead of the camera.
bool TriggerMissile::TryGetDestination(Vector3& target) const {
  if (m_Destination) {
    target = m_Destination->Position();
    return true;
  }
  const Ref<KovraEngine::DriftCar> player = GameEngine::PlayerCar();
  KovraEngine::AISteering::AheadPointData aheadPoint;
  if (player && player->Navigator() && player->Navigator()->TryFindPointAheadOnSteeringPath(m_LeadDistance, aheadPoint)) {
    target = aheadPoint.Position;
    return true;
  }
  const Ref<engine::Transform> cameraTransform = CameraTransform();
  if (!cameraTransform) return false;
  constexpr int solidLayers = LayerMasks::Default | LayerMasks::EngineWall | LayerMasks::EngineGround;
  constexpr float searchDepth = 100;  // m
  const Vector3 pointAhead = cameraTransform->Position() + HorizontalForward(*cameraTransform) * m_LeadDistance;
  const engine::RaycastHit ground = engine::Physics::RaycastDown(pointAhead, searchDepth, solidLayers, engine::Triggers::Ignore);
  target = ground.point;
  return bool(ground);
}

bool TriggerMissile::TryGetOrigin(Vector3& origin, Vector3& forward) const {
  if (m_Origin) {
    origin = m_Origin->Position();
    forward = m_Origin->Forward();
    return true;
  }
  const Ref<engine::Transform> cameraTransform = CameraTransform();
  if (!cameraTransform) return false;
  constexpr float offset = 50;  // m in each of three directions from the camera: backwards, upwards, and to a random side
  forward = HorizontalForward(*cameraTransform);
  const float side = RandomNorv::Value() < .5f ? 1 : -1;
  const Vector3 sideways = engine::Cross(forward, engine::Vector3Up) * side;
  origin = cameraTransform->Position() + (sideways - forward + engine::Vector3Up) * offset;
  return true;
}

// Returns the missile's flight time in s, so that it hits the target when the car arrives there.
static float FlightTimeTo(Vector3 target) {
  constexpr float leadTime = .5f;                          // s; the missile hits this long before the car arrives
  constexpr float minFlightTime = .8f, maxFlightTime = 3;  // s
  const Ref<KovraEngine::DriftCar> player = GameEngine::PlayerCar();
  const float speed = player ? engine::Magnitude(player->Handling()->velocity()) : 0;
  const float arrivalTime = engine::Distance(GameEngine::CarPosition(), target) / std::max(speed, 1.f);
  return engine::Clamp(arrivalTime - leadTime, minFlightTime, maxFlightTime);
}

// ---- launching

void TriggerMissile::Trigger() {
  Vector3 target;
  if (!TryGetDestination(target)) return;
  const Ref<BlackHawk> chopper = m_AllowSpawnFromChopper && !m_Origin ? BlackHawk::FindInLevel() : nullptr;
  const Missile missile = chopper ? LaunchFromChopper(*chopper, target) : LaunchFromOrigin(target);
  if (!missile) return;
  missile->SpawnExplosion = m_SpawnExplosion;
  missile->Exploded.Add<&TriggerMissile::OnMissileExploded>(this);
  Shot& shot = mShots.emplace_back(Shot{missile, nullptr});
  if (!m_MarkerTemplate) return;

  shot.marker = m_MarkerTemplate->object->Copy(KovraEngine::TrackManager::DynamicObjects())->Get<FormationAttackTargetMarker>();
  shot.marker->object->Transform()->SetPosition(target);
  shot.marker->DamageRadius = m_DamageRadius;
  shot.marker->SetCurrentState(FormationAttackTargetMarker::State::LockedOn);
}

TriggerMissile::Missile TriggerMissile::LaunchFromChopper(BlackHawk& chopper, Vector3 target) const {
  if (!chopper.AttackController()) return nullptr;
  return chopper.AttackController()
      ->LaunchProjectile(target, {.TravelTimeOverride = m_TravelDuration, .Damage = m_Damage, .DamageRadius = m_DamageRadius})
      .As<BlackHawkMissile>();
}

TriggerMissile::Missile TriggerMissile::LaunchFromOrigin(Vector3 target) const {
  Vector3 origin, forward;
  if (!m_MissileTemplate || !TryGetOrigin(origin, forward)) return nullptr;
  const Missile missile = m_MissileTemplate->object->Copy(KovraEngine::TrackManager::DynamicObjects())->Get<BlackHawkMissile>();
  missile->SetTrajectory(origin, target, forward);
  const float flightTime = m_TravelDuration > 0 ? m_TravelDuration : FlightTimeTo(target);
  missile->SetTravelDuration(flightTime);
  const bool isDriving = GameEngine::IsInstantiated() && GameEngine::Instance()->EngineState() == ENGINESTATE::running;
  const bool isHarmful = isDriving && !KovraEngine::IsInFirstSeconds(flightTime);  // the player can't react at the start
  const float radius = m_DamageRadius * GameEngine::gameplayOverrides.missileDamageRadiusMultiplier;
  missile->SetDamage(isHarmful ? m_Damage : 0, radius);
  missile->Launch();
  Data_Audio::sounds().HelicopterMissileFire()->Play(missile->object);
  return missile;
}

void TriggerMissile::OnMissileExploded(Missile missile, Vector3) {
  missile->Exploded.Remove<&TriggerMissile::OnMissileExploded>(this);
  const auto shot = std::ranges::find(mShots, missile, &Shot::missile);
  if (shot == mShots.end()) return;
  if (shot->marker) shot->marker->object->Destroy();
  mShots.erase(shot);
  TriggerTriggerables();
}

void TriggerMissile::Reset() {
  ResetTriggerables();
  for (const Shot& shot : std::exchange(mShots, {})) {
    if (shot.missile) {
      shot.missile->Exploded.Remove<&TriggerMissile::OnMissileExploded>(this);
      Norv::Pooling::PooledInstance::TryDespawn(shot.missile);
    }
    if (shot.marker) shot.marker->object->Destroy();
  }
}
