// What damages a car, and how it crashes or is taken down.
#include "core/Layers.h"
#include "core/RandomNorv.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/audio/CarAudio.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/TakedownSequenceSelector.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/takedowns/TakedownEventManager.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/services/DAchievements.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/CarCollisionResolver.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {

// ---- damage

static void FilmTargetHit(DriftCar& target) {
  if (const auto sequences = GameEngine::Instance()->TakedownSequences()) sequences->PlayHit(&target);
}
static void PlayTargetHitSound(DriftCar& target, bool isFinalHit) {
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  if (player && player->Audio()) player->Audio()->Takedown(isFinalHit, &target);
}

void DriftCar::ApplyDamage(CarDamage damage) {
  Ref<GameEngine> race = GameEngine::Instance();
  // A sequence that protects the player protects all cars, so that none of them is taken down unseen.
  if (invincible || race->CurrentScriptedSequenceHasInvinciblePlayer() || IsReplayMode() || IsDead()) return;
  if (damage.HasFlag(CarDamageFlags::Instakill)) Crash();  // its amount still counts below, for points and statistics
  const bool isProtected = _damageCooldown > 0 && !damage.HasFlag(CarDamageFlags::IgnoreCooldown);
  if (damage.Amount <= 0 || isProtected) return;

  _timeLastTookDamage = race->TimeElapsed();
  const float amount = damage.Amount * (GameEngine::currentRace.Get() ? GameEngine::currentRace->damageMultiplier : 1);
  if (isTakedownTarget && race->TakedownEventManager()) race->TakedownEventManager()->RegisterDamageInflicted(amount, this);
  healthCurrent -= amount;
  if (healthCurrent <= 0) {
    if (isTakedownTarget) {
      PlayTargetHitSound(*this, /*isFinalHit=*/true);
      FilmTargetHit(*this);
      TakenDown({.playSequence = true});
    } else Crash();
  }
  if (IsPlayer) LevelGoalCheck::AddPlayerDamage(amount);
}

// Applies the damage of a bump. Bumps within half a second of the last bump cause no damage. Bumps within a second cause reduced
// damage, except to takedown targets.
void DriftCar::TakeBumpDamage(CarDamage damage) {
  constexpr float fullDamageDelay = 1, noDamageTime = .5f;  // s since the last bump
  constexpr float secondaryTime = 2.5f;                     // s; see BumpDamageSecondaryBuffer
  const bool isTooSoon = _bumpDamageBuffer > fullDamageDelay - noDamageTime;
  if (IsPlayer || isTooSoon || GameEngine::Instance()->EngineState() != ENGINESTATE::running) return;
  if (!isTakedownTarget) damage.Amount *= engine::Clamp01(1 - _bumpDamageBuffer);
  _bumpDamageBuffer = fullDamageDelay;
  _bumpDamageSecondaryBuffer = secondaryTime;
  ApplyDamage(damage);
  if (isTakedownTarget) TakedownImpact(GameEngine::PlayerCar());
}

void DriftCar::TakedownImpact(Ref<DriftCar> playerCar) {
  if (!DidGetTakenDown) {  // otherwise, ApplyDamage has filmed the final hit
    _takedownHitFlashTimer = GameEngine::Instance()->takedownHitFlashDuration;
    FilmTargetHit(*this);
  }
  constexpr float sparks = 100;
  SparksHitCollision(sparks, playerCar->object->Transform()->Position());
  playerCar->_handling->EndBoost();
  PlayTargetHitSound(*this, /*isFinalHit=*/false);  // adds to the sound of the final hit
  SparksCrash();
  EmitDamageSmoke(takedownHitsRemaining, maxTakedownHits);
}

void DriftCar::registerCivilianHit(Ref<CivilianCar> civ) {
  const float now = GameEngine::Instance()->TimeElapsed();
  if (!_hitCivilianIDs.contains(civ->Id())) _timeOfLastCivilianHit = now;
  _hitCivilianIDs[civ->Id()] = now;
}

bool DriftCar::HasHitCivilianBefore(Ref<CivilianCar> civ, float& hitTime) const {
  auto found = _hitCivilianIDs.find(civ->Id());
  hitTime = found == _hitCivilianIDs.end() ? 0 : found->second;
  return found != _hitCivilianIDs.end();
}

// ---- crash and takedown: DriftCar.h lists the differences between these functions

void DriftCar::Crash() {
  Ref<GameEngine> race = GameEngine::Instance();
  if (DidCrash || invincible || race->CurrentScriptedSequenceHasInvinciblePlayer() || !_handling) return;
  for (Ref<engine::Collider> collider : _colliders)
    if (collider) collider->SetMaterial(_handling->crashedPhysicsMaterial);
  SetVehicleCrashed();
  ++CrashCount;
  _handling->carRB->SetAngularDrag(0);
  if (!IsPlayer) return;
  DAchievements::Unlock("crash1");
  DAchievements::Increment("crash10", 1);
  race->PlayerDied();
}

void DriftCar::SetVehicleCrashed() {
  if (DidCrash) return;
  DidCrash = true;
  if (_handling) _handling->EndBoost({.resetMeter = true});  // otherwise the exhausts of the wreck would go on burning
  if (_carCollider && driverType != DRIVERTYPE::Ghost && _allowCollisions) _carCollider->object->layer = Layers::Vehicle;
  if (vehicle) {
    vehicle->TriggerCrash();
    // Throws the car straight up, since the push comes from its own position.
    if (!isTakedownTarget) collisionResolver->RigidFlip(object->Transform()->Position());
    SparksCrash();
  }
  Crashed(this);
}

void DriftCar::CrashFromOutOfBounds() {
  SetVehicleCrashed();
  _handling->carRB->SetAngularDrag(0);
}

void DriftCar::GhostCrash() {
  constexpr float distanceBack = 2, height = .25f;  // m; moves the car away from the obstacle into which the recording leads
  constexpr float speed = .1f;                      // m/s
  engine::Transform& transform = *object->Transform();
  transform.SetPosition(transform.Position() - transform.Forward() * distanceBack + transform.Up() * height);
  _handling->SetVelocity(transform.Forward() * speed + transform.Up() * speed);
  if (invincibleTime <= 0) invincible = false;  // invincible cars can't crash
  Crash();
}

void DriftCar::TakenDown(TakenDownOptions options) {
  if (DidGetTakenDown) return;
  Ref<GameEngine> race = GameEngine::Instance();
  // Takedowns beyond the race's goal give no more time.
  if (LevelGoalCheck::TakedownTargetsRemaining() > 0) race->AddTakedownTime();
  DidGetTakenDown = true;
  SetVehicleCrashed();
  TakenDownEvent();
  if (race->TakedownEventManager())
    race->TakedownEventManager()->RegisterTakedown(GameEngine::PlayerCar(), this, options.playSequence);
  collisionResolver->TakedownFlip();
  if (race->CarManager()) race->CarManager()->RemoveRival(this);
  SetEnabled(false);
}

// Called in each frame while a rival is a wreck. Respawns takedown targets that crashed on their own, so that the player can still
// take them down.
void DriftCar::HandleAICrash(float delta) {
  constexpr float respawnDelay = 2;  // s
  _aiDidCrashTimer += delta;
  _takedownHitFlashTimer = 0;  // ends a flash that the hit has caused
  SetGlow(0);
  const bool canRespawn = isTakedownTarget && driverType != DRIVERTYPE::Ghost && !GameEngine::Instance()->IsEndlessTakedownMode();
  if (canRespawn && _aiDidCrashTimer > respawnDelay) Respawn({.enableCameraSequence = true});
}

// ---- film of the crash

// Searches for a position with a free view of the wreck. Tries four diagonal directions, beginning with a random one.
Vector3 DriftCar::GetCrashVantagePosition(float xDirection, float yDirection, float zDirection, float distance) const {
  constexpr int solidMask = LayerMasks::Default | LayerMasks::EngineWall | LayerMasks::EngineGround | LayerMasks::EngineCivilian |
      LayerMasks::EngineRivalCar | LayerMasks::EngineInvisibleWall;
  constexpr float xWeight = .6f, yWeight = .5f, zWeight = .7f;  // the best view is a little more along the car than from its side
  const engine::Transform& body = *vehicle->TransformBody;
  const engine::Transform& car = *vehicle->object->Transform();
  const Vector3 sideways = car.Right() * (xWeight * xDirection);
  const Vector3 up = car.Up() * (yWeight * yDirection);
  const Vector3 forward = body.Forward() * (zWeight * zDirection);
  const Vector3 directions[] = {
      forward - sideways + up, forward + sideways + up, -forward - sideways + up, -forward + sideways + up};
  const int first = RandomNorv::Range(0, 4);
  for (int i = 0; i < 4; ++i) {
    const Vector3 direction = engine::Normalized(directions[(first + i) % 4]);
    const bool isFree = !engine::Physics::Raycast(body.Position(), direction, distance, solidMask, engine::Triggers::Ignore);
    if (isFree) return body.Position() + direction * distance;
  }

  // Something is in the way everywhere, so the wreck is shown from behind.
  constexpr float distanceBehind = 10, height = 3;  // m
  return body.Position() - body.Forward() * distanceBehind + Vector3(0, height, 0);
}

// ---- invincibility and flashes

void DriftCar::SetInvincible(bool on) {
  const bool isTimed = invincible && invincibleTime > 0;
  if (on || !isTimed) invincible = on;  // a timed invincibility runs until its end
  if (!on) return;
  invincibleTime = _respawnGraceTimer = 0;  // ends the flashing
  SetGlow(0);
}

void DriftCar::SetInvincible(float time) {
  invincible = time > 0;
  invincibleTime = time;
}

// Makes the player's car flash while it is invincible for a time, and after a respawn.
void DriftCar::UpdateInvincibility(float delta) {
  if (!IsPlayer) return;
  const bool isTimed = invincible && invincibleTime > 0;
  float& timeLeft = isTimed ? invincibleTime : _respawnGraceTimer;
  if (timeLeft <= 0) return;
  timeLeft -= delta;
  if (isTimed) invincible = timeLeft > 0;

  constexpr float phasesPerSecond = 25, glow = .5f;
  const int phase = int(std::max(timeLeft, 0.f) * phasesPerSecond) % 3;
  SetGlow(phase == 2 ? glow : 0);  // the car glows for a third of the time, so it flashes
}

void DriftCar::UpdateHitFlash(float delta) {
  if (_takedownHitFlashTimer <= 0) return;
  _takedownHitFlashTimer -= delta;
  Ref<GameEngine> race = GameEngine::Instance();
  const float duration = race->takedownHitFlashDuration;
  if (duration > 0) SetGlow(race->takedownFlashCurve.Evaluate(engine::Clamp01((duration - _takedownHitFlashTimer) / duration)));
}

// ---- explosions

void DriftCar::ExplosionHit(float magnitude, Vector3 explosionPt) {
  Ref<GameEngine> race = GameEngine::Instance();
  if (CanReceiveExplosionShockwave()) {
    constexpr float impulseAway = 15, impulseUp = .5f;  // kN·s at a magnitude of 1
    const Vector3 away = engine::Normalized(object->Transform()->Position() - explosionPt);
    const Vector3 impulse = away * (impulseAway * magnitude) + Vector3(0, impulseUp * magnitude, 0);
    _handling->carRB->AddForceAtPosition(impulse, explosionPt, engine::ForceMode::Impulse);
    _explosionShockwaveCooldown = ExplosionShockwaveCooldownDuration;
  }
  if (Ref<CarCamera> camera = race->Camera(); camera && camera->cameraSubject == this) camera->WallKnock(magnitude);
  if (IsPlayer) race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::explosionHit, .eventParam = 2 * magnitude});
}

}  // namespace KovraEngine
