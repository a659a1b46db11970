#include "game/race/track/TrackMarkers.h"
#include "core/Layers.h"
#include "core/NonGameplayRandom.h"
#include "core/TextHash.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/physics/Collider.h"
#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref;

REGISTER(DeathCollider);
REGISTER(Waypoint);
REGISTER(EndZoneTrigger);
REGISTER(InvisWall);
REGISTER(MeshCombineParent);
REGISTER(GroundAlign);
REGISTER(RandomObjectSelector);
REGISTER(FilledWhenNear);

void DeathCollider::AtTriggerEnter(Ref<engine::Collider> other) {
  if (other->object->layer == Layers::EngineDeath && GameEngine::PlayerCar()) GameEngine::PlayerCar()->Crash();
}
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

void RandomObjectSelector::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(isBesideRoad);
}
void RandomObjectSelector::AtFirstFrame() {
  const auto& possibleObjects = object->Children();
  for (const auto& child : possibleObjects) child->SetActive(false);
  if (!possibleObjects.empty()) possibleObjects[size_t(Draw(int(possibleObjects.size())))]->SetActive(true);
}
// Recorded cars drive around objects on the road, such as a broken-down lorry, and all players on a leaderboard have to get the
// same ones.
int RandomObjectSelector::Draw(int count) const {
  if (!isBesideRoad) return engine::Random::Range(0, count);
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const Ref<KovraEngine::TrackManager> track = race && race->Level() ? race->Level()->trackManager : nullptr;
  if (!track || !track->UsesSeed()) return NonGameplayRandom().Range(0, count);
  const uint32_t positionSeed = uint32_t(int(engine::PositionOf(*this).z));
  return engine::RandomGenerator(int32_t(TextHash(object->name, uint32_t(track->MasterSeed()) + positionSeed))).Range(0, count);
}

void FilledWhenNear::Thing::Declare(engine::Declaration& d) {
  FIELD(path);
  FIELD(place);
  FIELD(yaw);
}
void FilledWhenNear::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(things);
}
static constexpr float fillDistance = 500, clearDistance = 250;  // m from the player, who is never put back further than that

void FilledWhenNear::EachFrame() {
  const Ref<KovraEngine::DriftCar> player = GameEngine::PlayerCar();
  if (!player || things.empty()) return;
  const float z = engine::PositionOf(*player).z, distance = object->Transform()->TransformPoint(things.front().place).z - z;
  if (distance < -clearDistance) return DeactivateBehind(z);
  if (distance >= fillDistance || isFilled) return;
  isFilled = true;
  CreateObjects();
}
void FilledWhenNear::DeactivateBehind(float z) {
  Ref<engine::Renderer> remaining;
  for (const auto& child : object->Children()) {
    if (!child->IsSwitchedOn()) continue;
    const auto renderers = child->All<engine::Renderer>(engine::Scope::Descendants);
    const auto remainingRenderer =
        std::ranges::find_if(renderers, [&](const auto& renderer) { return renderer->WorldBounds().Max().z > z - clearDistance; });
    child->SetActive(remainingRenderer != renderers.end());
    if (remainingRenderer != renderers.end()) remaining = *remainingRenderer;
  }
  if (remaining) MoveToPieceBelow(*remaining->object);
  else object->SetActive(false);
}
// The object's own piece of road is removed before the objects that the player has pushed along, so it is moved to the piece below
// these.
void FilledWhenNear::MoveToPieceBelow(engine::SceneObject& child) {
  const Ref<KovraEngine::TrackManager> track = GameEngine::Instance()->Level()->trackManager;
  const Ref<KovraEngine::TrackPiece> piece = track ? track->GetTrackPieceUnderObject(&child) : nullptr;
  if (piece && piece != object->Get<KovraEngine::TrackPiece>(engine::Scope::Ancestors)) object->SetParent(piece->object);
}
void FilledWhenNear::CreateObjects() {
  for (const Thing& thing : things) {
    const Ref<engine::SceneObject> prefab = engine::Resources::Load<engine::SceneObject>(thing.path);
    if (!prefab) continue;
    engine::Transform& copy = *prefab->Copy(object)->Transform();
    copy.SetLocalPosition(thing.place);
    copy.SetLocalEulerAngles({0, thing.yaw, 0});
  }
}

namespace KovraEngine {

REGISTER(ContextualTrackObject);
REGISTER(CombinableObject);

void ContextualTrackObject::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(disableInModes);
}

int ContextualTrackObject::GetGameModeMaskFromRace(Row<DRace> race) {
  using enum GameMode;
  const std::pair<GameMode, bool> modes[] = {{Takedown, race->IsModeTakedown()}, {Destruction, race->IsModeDestruction()},
      {AirTime, race->IsModeAirtime()}, {Collection, race->IsModeCollection()}, {TimeTrial, race->IsModeTimeTrial()},
      {Catchup, race->IsModeCatchup()}, {EndlessTakedown, race->IsModeEndlessTakedown()},
      {EndlessDistance, race->IsModeEndlessDistance()}, {TutorialRace, race->IsTutorialRace()}, {Survival, race->IsModeSurvival()},
      {AIRace, race->IsModeAIRace()}, {GhostRace, race->IsModeGhostRace()}, {Endless, race->IsModeEndless()},
      {WildcardRace, race->IsModeWildCard()}};
  int mask = 0;
  for (const auto& [mode, isActive] : modes)
    if (isActive) mask |= int(mode);
  return mask;
}

void ContextualTrackObject::EachFrame() {
  if (!GameEngine::currentRace.Get()) return;
  object->SetActive(GetActiveByRace(GameEngine::currentRace));
  SetEnabled(false);
}

}  // namespace KovraEngine
