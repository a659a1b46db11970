/*
 * Starts an attack when the player's car enters the trigger volume during a running race, and lets
 * the guns of the group fire in rotation. The group controller aims the guns at the attack's
 * tracking point, while the attack controller picks the firing gun from its count of shots. Both
 * work on the same list of units, which must not be empty once an attack starts.
 */
#include "game/race/setpieces/TurretGroup.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/physics/Collider.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/CarCollider.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(TurretUnit);
REGISTER(TurretMissile);
REGISTER(TurretAttackController);
REGISTER(TurretGroupController);

// ---- guns

void TurretUnit::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_GunTransform);
  FIELD(m_MuzzleTransform);
  FIELD(m_LaunchEffect);
}

// Only sets the goal; EachFrame makes the turn over the following frames.
void TurretUnit::LookAt(Vector3 point) { mRotateTarget = engine::LookRotation(point - m_GunTransform->Position()); }

void TurretUnit::EachFrame() {
  constexpr float turnRate = 1;  // share of the remaining turn per second
  // The step is a share of what remains, so the gun slows down as it nears the target: after 1 s,
  // a bit over a third of the turn is left. The clamp keeps a long frame from overshooting.
  mRotateCurrent = engine::Slerp(mRotateCurrent, mRotateTarget, engine::Clamp01(turnRate * Timers::GameDT()));
  m_GunTransform->SetRotation(mRotateCurrent);
}

void TurretUnit::PlayLaunchEffect() {
  m_LaunchEffect->Play();
  Data_Audio::sounds().HelicopterMissileFire()->Play(object);
}

// ---- missiles

void TurretMissile::PlayExplosionEffects(Ref<Explosion> explosion, Vector3) {
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  if (player || explosion) Data_Audio::sounds().HelicopterMissileExplode()->Play(player ? player->object : explosion->object);
  if (const Ref<CarCamera> camera = CarCamera::OfRace()) camera->WallKnock(m_ShakeMultiplier * shakeAmplitude);
}

// ---- attacks

TurretUnit& TurretAttackController::CurrentUnit() const {
  const std::vector<Ref<TurretUnit>>& units = object->Get<TurretGroupController>()->m_Units;
  // With 3 guns, shots 0 to 4 come from guns 0, 1, 2, 0, 1. The remainder needs at least one gun,
  // which AtTriggerEnter checks before it starts an attack.
  return *units.at(mCurrentFiringUnitIndex % units.size());
}

void TurretAttackController::OnProjectileLaunched(Projectile) {
  // Played before the count goes up, since CurrentUnit would otherwise return the next gun.
  CurrentUnit().PlayLaunchEffect();
  ++mCurrentFiringUnitIndex;
}

// ---- the group

void TurretGroupController::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Units);
}

void TurretGroupController::AtCreation() {
  mAttackController = object->Get<TurretAttackController>();
  GameEvents::EngineStateChanged.Add<&TurretGroupController::OnEngineStateChanged>(this);
}

void TurretGroupController::AtTriggerEnter(Ref<engine::Collider> other) {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || race->EngineState() != ENGINESTATE::running) return;
  if (!GameEngine::PlayerCar() || CarCollider::CarOf(*other) != GameEngine::PlayerCar()) return;
  // Entering the volume again during an attack does not restart the sequence.
  if (!m_Units.empty() && !mAttackController->IsInAttackPhase()) mAttackController->GotoFirstSequence();
}

// Ends the attack whenever a race starts or ends, but not for a pause.
void TurretGroupController::OnEngineStateChanged(const EngineStateEvent& event) {
  using enum ENGINESTATE;
  const auto [from, to] = event;
  const bool startsOrEnds = from == running || to == running;
  const bool isPause = from == paused || to == paused;
  if (startsOrEnds && !isPause) mAttackController->StopSequenceImmediately();
}

// During an attack, turns the guns ahead of the player towards the place at which they fire.
void TurretGroupController::EachFrame() {
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!player || !mAttackController->HasTrackingPoint() || !mAttackController->IsInAttackPhase()) return;
  const Vector3 target = mAttackController->TrackingPointData().Position;
  const Vector3 forward = player->GetPlanarTrackForward();
  for (const Ref<TurretUnit>& unit : m_Units) {
    const Vector3 toUnit = engine::PositionOf(*unit) - engine::PositionOf(*player);
    const bool isAheadOfPlayer = engine::Dot(toUnit, forward) >= 0;
    // Guns that the player has passed keep their last target.
    if (isAheadOfPlayer) unit->LookAt(target);
  }
}

}  // namespace KovraEngine
