/*
 * Registers the marker components of a track and gives a few of them behaviour: two react when
 * something enters their trigger, and one declares its settings to the engine.
 */
#include "game/race/track/TrackMarkers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/physics/Collider.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref, KovraEngine::CombinableObject;

REGISTER(Waypoint);
REGISTER(EndZoneTrigger);
REGISTER(MeshCombineParent);
REGISTER(CombinableObject);
REGISTER(GroundAlign);
REGISTER(InvisWall);
REGISTER(DeathCollider);

void Waypoint::AtTriggerEnter(Ref<engine::Collider> other) {
  if (other->object->layer == Layers::EnginePlayer) object->SetActive(false);
}

void GroundAlign::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(adoptGroundNormal);
  FIELD(groundNormalPercentage);
  FIELD(grondNormalOffset);
  FIELD(yPaddingOnGroundPin);
  FIELD(liveSnap);
  FIELD(layerMask);
}

// ---- not used by levels yet

void DeathCollider::AtTriggerEnter(Ref<engine::Collider> other) {
  const Ref<KovraEngine::DriftCar> player = GameEngine::PlayerCar();
  // The layer is that of the object that entered, but the car that crashes is the player's;
  // without a player car nothing happens.
  if (player && other->object->layer == Layers::EngineDeath) player->Crash();
}
