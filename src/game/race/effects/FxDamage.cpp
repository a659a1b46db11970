/*
 * Shows damage to a car: smoke after a hit, glass and parts thrown off in a crash, an object
 * switched on by a crash, and particles whose spin drops with each impact. The first three respond
 * to TriggerCrash and Clear, while FxCarParticles responds to being enabled and to particle hits.
 * FxGlassParticles needs Setup before TriggerCrash, because Setup supplies the window to hide and
 * the meshes for the particles; AtControlStart makes both calls in that order.
 */
#include "game/race/effects/FxDamage.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref;

REGISTER(FxDamageSmoke);
REGISTER(FxGlassParticles);
REGISTER(FxBurst);
REGISTER(FxCarParticles);

static constexpr int particlesPerCrash = 300;  // number of splinters, and also of car parts

void FxDamageSmoke::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(particles);
}
void FxDamageSmoke::EmitSmoke(int hitsRemaining, int /*maxHits*/, float scale) {
  if (hitsRemaining <= 0 || !particles) return;
  // Clear leaves the object inactive, so it is activated again before the system plays.
  particles->object->SetActive(true);
  particles->Play();
  particles->object->Transform()->SetLocalScale(engine::Vector3(scale));
}
void FxDamageSmoke::Clear() {
  if (!particles) return;
  particles->Stop();
  particles->object->SetActive(false);
}

void FxGlassParticles::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(particleSystemGlass);
  FIELD(particleSystemCarParts);
}
void FxGlassParticles::Setup(KovraEngine::Vehicles::Vehicle& vehicle, Ref<engine::MeshRenderer> window) {
  // Stored before the check below, so that TriggerCrash can hide the window even if a particle
  // system is missing.
  meshFilterGlass = window;
  if (!particleSystemGlass || !particleSystemCarParts) return;
  if (window)
    for (auto& system : {particleSystemGlass, particleSystemCarParts})
      system->object->Transform()->SetPosition(window->object->Transform()->Position());
  // Splinters fly off the window, other parts off the whole surface of the car.
  particleSystemGlass->settings.mesh = window ? window->mesh : nullptr;
  // The collision mesh stands in for the car's surface. It is used only for a race vehicle that
  // has a collider; otherwise the mesh is null.
  particleSystemCarParts->settings.mesh = vehicle.IsForRace() && vehicle.MeshCollider ? vehicle.MeshCollider->Mesh() : nullptr;
}
void FxGlassParticles::TriggerCrash() {
  if (meshFilterGlass) meshFilterGlass->object->SetActive(false);
  for (auto& system : {particleSystemGlass, particleSystemCarParts}) {
    if (!system) continue;
    // Done in every crash, since the plane has to lie on the ground where the car is now.
    SetCollisionPlane(system, CollisionPlane::Add);
    system->Emit(particlesPerCrash);
  }
}
void FxGlassParticles::Clear() {
  // Also works without a crash before it: SetCollisionPlane ignores a null system and destroys
  // nothing if there is no plane.
  if (meshFilterGlass) meshFilterGlass->object->SetActive(true);
  SetCollisionPlane(particleSystemGlass, CollisionPlane::Remove);
  SetCollisionPlane(particleSystemCarParts, CollisionPlane::Remove);
}

void FxGlassParticles::AtControlStart() {
  // A timeline may show the effect on a car that hasn't called Setup.
  const Ref<KovraEngine::Vehicles::Vehicle> vehicle =
      object->Get<KovraEngine::Vehicles::Vehicle>(engine::Scope::Ancestors, engine::Inactive::Include);
  if (!vehicle) return;
  // A window from an earlier Setup takes precedence. If none is found either way, Setup gets null
  // and TriggerCrash has no window to hide.
  Ref<engine::MeshRenderer> window = meshFilterGlass;
  if (!window && vehicle->Visuals())
    if (const Ref<engine::Transform> transform = vehicle->Visuals()->WindowTransform())
      window = transform->object->Get<engine::MeshRenderer>();
  Setup(*vehicle, window);
  TriggerCrash();
}

void FxBurst::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(burst);
  FIELD(onlyTakenDown);
}
void FxBurst::TriggerCrash() {
  // Without a DriftCar above this object, the crash doesn't count as a takedown, so a burst with
  // onlyTakenDown stays off.
  const Ref<KovraEngine::DriftCar> car = object->Get<KovraEngine::DriftCar>(engine::Scope::Ancestors);
  const bool isTakenDown = car && car->DidGetTakenDown;
  if (onlyTakenDown && !isTakenDown) return;
  burst->SetActive(false);  // restarts effects that are still active
  burst->SetActive(true);
}
void FxBurst::Clear() { burst->SetActive(false); }

void FxCarParticles::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(collisionRotationDecay);
}
void FxCarParticles::AtCreation() {
  // Has to be read before the first impact scales it, as AtEnable writes this value back.
  if (Ref<engine::ParticleSystem> system = object->Get<engine::ParticleSystem>()) originalSpin = system->settings.spinBySpeed;
}
// Restores the spin, which AtParticleHit has reduced in the last crash.
void FxCarParticles::AtEnable() {
  if (Ref<engine::ParticleSystem> system = object->Get<engine::ParticleSystem>()) system->settings.spinBySpeed = originalSpin;
}
void FxCarParticles::AtParticleHit(engine::ParticleSystem& system) {
  engine::MinMax& spin = system.settings.spinBySpeed;
  // Scales the current values, so impacts multiply: with a decay of 0.7, a spin of 100 becomes 70,
  // then 49.
  spin = {spin.low * collisionRotationDecay, spin.high * collisionRotationDecay};
}
