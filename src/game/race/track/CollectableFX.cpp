/*
 * Tints an effect in a given colour and plays it over a vehicle. AttachTo has to come before Play
 * for the light to have the vehicle's shape and move with it.
 */
#include "game/race/track/CollectableFX.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "game/vehicle/assembly/Vehicle.h"

using engine::Ref;

REGISTER(CollectableFX);

void CollectableFX::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(particles);
}

void CollectableFX::AttachTo(KovraEngine::Vehicles::Vehicle& vehicle) {
  // Without a mesh collider there is no shape to copy, so the effect stays where it was.
  if (!vehicle.MeshCollider) return;
  object->SetParent(vehicle.MeshCollider->object, engine::KeptPose::Local);
  object->Transform()->SetLocalPosition(engine::Vector3Zero);
  object->Transform()->SetLocalRotation(engine::Quaternion(1, 0, 0, 0));  // no rotation

  for (const Ref<engine::ParticleSystem>& particleSystem : object->All<engine::ParticleSystem>(engine::Scope::Descendants))
    particleSystem->settings.mesh = vehicle.MeshCollider->Mesh();  // uses the car's mesh, so that the whole car lights up
}

void CollectableFX::Play(engine::Color color) {
  // Both colours are set alike, and before playing, so that the effect starts in the new colour.
  for (const Ref<engine::ParticleSystem>& particleSystem : object->All<engine::ParticleSystem>(engine::Scope::Descendants))
    particleSystem->settings.color = particleSystem->settings.otherColor = color;
  particles->Play();
}
