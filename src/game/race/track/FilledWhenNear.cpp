#include "game/race/track/FilledWhenNear.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"
#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref, engine::SceneObject;

REGISTER(FilledWhenNear);

static constexpr float fillDistance = 500;   // m ahead of the player
static constexpr float clearDistance = 250;  // m behind the player; more than the distance by which respawning moves the car back

void FilledWhenNear::Thing::Declare(engine::Declaration& d) {
  FIELD(path);
  FIELD(position);
  FIELD(yaw);
}

void FilledWhenNear::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(things);
}

void FilledWhenNear::EachFrame() {
  const Ref<KovraEngine::DriftCar> player = GameEngine::PlayerCar();
  if (!player || things.empty()) return;
  const float playerZ = engine::PositionOf(*player).z;
  const float distanceToFirst = object->Transform()->TransformPoint(things.front().position).z - playerZ;
  if (distanceToFirst < -clearDistance) return DeactivateBehind(playerZ - clearDistance);
  if (isFilled || distanceToFirst >= fillDistance) return;
  isFilled = true;
  CreateObjects();
}

// Deactivates all objects that end before z, and this object, too, once none is left ahead.
void FilledWhenNear::DeactivateBehind(float z) {
  Ref<SceneObject> objectAhead;
  for (const auto& child : object->Children()) {
    if (!child->IsSwitchedOn()) continue;
    const auto renderers = child->All<engine::Renderer>(engine::Scope::Descendants);
    const auto isAhead = [&](const auto& renderer) { return renderer->WorldBounds().Max().z > z; };
    const auto rendererAhead = std::ranges::find_if(renderers, isAhead);
    child->SetActive(rendererAhead != renderers.end());
    if (rendererAhead != renderers.end()) objectAhead = (*rendererAhead)->object;
  }
  if (objectAhead) FollowToPieceOf(*objectAhead);
  else object->SetActive(false);
}

// Moves this object to the piece of road on which objectAhead lies. Otherwise, this object would be removed together with its own
// piece, while the player can still see things that were pushed further along the road.
void FilledWhenNear::FollowToPieceOf(SceneObject& objectAhead) {
  const Ref<KovraEngine::TrackManager> track = GameEngine::Instance()->Level()->trackManager;
  const Ref<KovraEngine::TrackPiece> piece = track ? track->GetTrackPieceUnderObject(&objectAhead) : nullptr;
  if (piece && piece != object->Get<KovraEngine::TrackPiece>(engine::Scope::Ancestors)) object->SetParent(piece->object);
}

void FilledWhenNear::CreateObjects() {
  for (const Thing& thing : things) {
    const Ref<SceneObject> prefab = engine::Resources::Load<SceneObject>(thing.path);
    if (!prefab) continue;
    engine::Transform& copy = *prefab->Copy(object)->Transform();
    copy.SetLocalPosition(thing.position);
    copy.SetLocalEulerAngles({0, thing.yaw, 0});
  }
}
