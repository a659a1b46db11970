#include "game/race/track/TrackMarkers.h"
#include "core/Layers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/physics/Collider.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref, KovraEngine::CombinableObject;

REGISTER(Waypoint);
REGISTER(EndZoneTrigger);
REGISTER(InvisWall);
REGISTER(MeshCombineParent);
REGISTER(GroundAlign);
REGISTER(DeathCollider);
REGISTER(CombinableObject);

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
  if (other->object->layer == Layers::EngineDeath && GameEngine::PlayerCar()) GameEngine::PlayerCar()->Crash();
}
