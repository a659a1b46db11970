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

static constexpr float fillDistance = 500;   // m from the player to the first thing
static constexpr float clearDistance = 250;  // m that things stay behind the player, since respawning may move the car back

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
  const bool isPassed = distanceToFirst < -clearDistance;
  const bool isNear = distanceToFirst < fillDistance;
  if (isPassed) DeactivateUpTo(playerZ - clearDistance);
  else if (isNear && !isFilled) CreateObjects();
}

void FilledWhenNear::CreateObjects() {
  isFilled = true;
  for (const Thing& thing : things) {
    const Ref<SceneObject> prefab = engine::Resources::Load<SceneObject>(thing.path);
    if (!prefab) continue;
    engine::Transform& copy = *prefab->Copy(object)->Transform();
    copy.SetLocalPosition(thing.position);
    copy.SetLocalEulerAngles({0, thing.yaw, 0});
  }
}

// ---- after the player has passed

// Returns a visible part of the object that extends beyond z, or null if there is none.
static Ref<SceneObject> PartBeyond(SceneObject& object, float z) {
  for (const Ref<engine::Renderer>& renderer : object.All<engine::Renderer>(engine::Scope::Descendants))
    if (renderer->WorldBounds().Max().z > z) return renderer->object;
  return nullptr;
}

// Deactivates the objects that end before z, and in the end this object, too.
void FilledWhenNear::DeactivateUpTo(float z) {
  Ref<SceneObject> remainingPart;
  for (const auto& child : object->Children()) {
    if (!child->IsSwitchedOn()) continue;
    const Ref<SceneObject> part = PartBeyond(*child, z);
    child->SetActive(bool(part));
    if (part) remainingPart = part;
  }
  if (remainingPart) MoveToPieceOf(*remainingPart);
  else object->SetActive(false);
}

// Moves this object to the piece of road on which the part lies. Otherwise, this object would be removed together with its own
// piece, while the player can still see things that were pushed further along the road.
void FilledWhenNear::MoveToPieceOf(SceneObject& part) {
  const Ref<KovraEngine::TrackManager> track = GameEngine::Instance()->Level()->trackManager;
  const Ref<KovraEngine::TrackPiece> piece = track ? track->GetTrackPieceUnderObject(&part) : nullptr;
  if (piece && piece != object->Get<KovraEngine::TrackPiece>(engine::Scope::Ancestors)) object->SetParent(piece->object);
}
