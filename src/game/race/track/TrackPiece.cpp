#include "game/race/track/TrackPiece.h"
#include "engine/animation/Timeline.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shader.h"
#include "game/boot/DQuality.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cameras/RSCameraRig.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/race/setpieces/TriggerableSetPiece.h"
#include "game/race/track/DistanceCheckPoint.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/KvTrackObjectCombiner.h"
#include "game/race/track/TrackPieceCulling.h"
#include "game/race/track/TrackResources.h"
#include "game/race/track/Triggers.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Scope, engine::Ref;

namespace KovraEngine {

REGISTER(TrackPiece);

static constexpr float slowCarSpeed = 69;  // m/s
static constexpr float gateMargin = 5;     // m beyond the exit of the rearmost piece, from which on cars can't drive back

void TrackPiece::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(Entrance);
  FIELD(Exit);
  FIELD(coreBiome);
  FIELD(outroBiome);
  FIELD(preventBiomeTransition);
  FIELD(CanConectToBiomeTransition);
  FIELD(gradeOverride);
  FIELD(prerollPieceIDOverride);
  FIELD(FollowonPieceIDs);
  FIELD(FollowonPieceIDs_storyB);
  FIELD(FollowonPieceIDs_storyC);
  FIELD(FollowonPieceIDs_storyD);
  FIELD(FollowonPieceIDs_storyE);
  FIELD(FollowonPieceIDs_storyJ);
  FIELD(FollowonPieceIDs_storyR);
  FIELD(FollowonPieceIDs_storyS);
  FIELD(FollowonPieceIDs_storyW);
  FIELD(FollowonPieceIDs_storyX);
  FIELD(wetSurfaceLookups);
  OPTIONAL(resourceObjects);
  OPTIONAL(RSDirector);
  OPTIONAL(RSCameraRig);
  OPTIONAL(respawnNodes);
  FIELD(difficulty);
  FIELD(parTimeSecondsBadCar);
  FIELD(DailyEndlessTrafficDensityP);
  FIELD(endRaceSequences);
  FIELD(difficultyModifiersAreCumulative);
  FIELD(IsMasterCullingGroupEnabled);
  FIELD(uncombinerPaths);
}

void TrackPiece::AtCreation() {
  _trafficNodes = object->All<TrafficNode>(Scope::Descendants, engine::Inactive::Include);
  _aiNodes = object->All<AISteeringNode>(Scope::Descendants, engine::Inactive::Include);
  if (RSDirector) RSDirector->object->SetActive(false);
}

// ---- successors

const TrackPiece::Ids& TrackPiece::GetFollowOnPieces(NODE_ID inID, FollowOnOptions options) const {
  const Ids* story = nullptr;
  switch (inID) {
    case NODE_ID::B: story = &FollowonPieceIDs_storyB; break;
    case NODE_ID::C: story = &FollowonPieceIDs_storyC; break;
    case NODE_ID::D: story = &FollowonPieceIDs_storyD; break;
    case NODE_ID::E: story = &FollowonPieceIDs_storyE; break;
    case NODE_ID::J: story = &FollowonPieceIDs_storyJ; break;
    case NODE_ID::R: story = &FollowonPieceIDs_storyR; break;
    case NODE_ID::S: story = &FollowonPieceIDs_storyS; break;
    case NODE_ID::W: story = &FollowonPieceIDs_storyW; break;
    case NODE_ID::X: story = &FollowonPieceIDs_storyX; break;
    default: break;
  }
  return !story || (options.useSafeDefault && story->empty()) ? FollowonPieceIDs : *story;
}

const TrackPiece::Ids& TrackPiece::GetFollowOnPieces(const std::vector<NODE_ID>& ids, int index, FollowOnOptions options) {
  if (index >= 0 && index < int(ids.size())) return GetFollowOnPieces(ids[size_t(index)], options);
  tempFollowOnPieceIds.clear();
  if (index < 0)
    for (NODE_ID id : ids) {
      const Ids& storyPieces = GetFollowOnPieces(id, options);
      tempFollowOnPieceIds.insert(tempFollowOnPieceIds.end(), storyPieces.begin(), storyPieces.end());
    }
  return tempFollowOnPieceIds;
}

std::string TrackPiece::PrerollPieceID() const {
  if (!prerollPieceIDOverride.empty()) return prerollPieceIDOverride;
  switch (coreBiome) {
    case BIOME::LA_downtown: return "trackPiece_LA_DTN_xPreroll";
    case BIOME::LA_freeway: return "trackPiece_LA_FWY_banked_xPreroll";
    case BIOME::LA_tunnel: return "trackPiece_LA_TUN_xPreroll";
    case BIOME::LA_River: return "trackPiece_LA_RVR_xPreroll";
    case BIOME::LA_Industrial:
    case BIOME::LA_Quarry: return "trackPiece_LA_QRY_xPreroll";
    case BIOME::LA_raised_freeway: return "trackPiece_LA_RFW_raised_xPreroll";
    case BIOME::LA_docks: return "trackPiece_LA_DKS_xPreroll";
    default: return "";
  }
}

// ---- driving line

static float Z(Ref<AISteeringNode> node) { return node->Position().z; }

Ref<AISteeringNode> TrackPiece::firstAINode() const {
  if (!_aiNodes.empty()) return *std::ranges::min_element(_aiNodes, {}, Z);
  engine::LogError("TrackPiece::firstAINode.get()-[" + object->name + "] ERROR > cannot get firstAINode, _aiNodes list is empty.");
  return nullptr;
}
Ref<AISteeringNode> TrackPiece::finalAINode() const {
  if (!_aiNodes.empty()) return *std::ranges::max_element(_aiNodes, {}, Z);
  engine::LogError("TrackPiece::finalAINode.get()[" + object->name + "] ERROR > cannot get finalAINode, _aiNodes list is empty.");
  return nullptr;
}

float TrackPiece::GetFullLength() const {
  float length = 0;
  Ref<AISteeringNode> node = firstAINode();
  for (int steps = 0; steps <= 100 && node && node->nextNode && Z(node) <= Exit->Position().z; ++steps) {
    length += engine::Distance(node->Position(), node->nextNode->Position());
    node = node->nextNode;
  }
  return length;
}
float TrackPiece::ParTimeBadCar() const { return parTimeSecondsBadCar > 0 ? parTimeSecondsBadCar : GetFullLength() / slowCarSpeed; }

// ---- resources

static eLevelQuality LevelQuality(Row<DQuality> quality) { return quality ? quality->levelQuality : eLevelQuality::Low; }
void TrackPiece::EnableDifficultyModifier(int to) {
  if (resourceObjects) resourceObjects->Load(resourceObjects->AssetsForDifficulty(to, difficultyModifiersAreCumulative));
}
void TrackPiece::EnableStoryObjects(Row<DRace> race) {
  if (resourceObjects) resourceObjects->Load(resourceObjects->AssetsForStory(race));
}
void TrackPiece::EnableQualityModifier(Row<DQuality> quality) {
  if (resourceObjects) resourceObjects->Load(resourceObjects->AssetsForQuality(LevelQuality(quality)));
}
void TrackPiece::EnableCustomObjects() {
  if (resourceObjects) resourceObjects->Load(resourceObjects->CustomAssets());
}
engine::Routine TrackPiece::EnableDifficultyModifierAsync(int to) {
  return resourceObjects ? resourceObjects->LoadAsync(resourceObjects->AssetsForDifficulty(to, difficultyModifiersAreCumulative))
                         : engine::Routine();
}
engine::Routine TrackPiece::EnableStoryObjectsAsync(Row<DRace> race) {
  return resourceObjects ? resourceObjects->LoadAsync(resourceObjects->AssetsForStory(race)) : engine::Routine();
}
engine::Routine TrackPiece::EnableQualityModifierAsync(Row<DQuality> quality) {
  return resourceObjects ? resourceObjects->LoadAsync(resourceObjects->AssetsForQuality(LevelQuality(quality))) : engine::Routine();
}
engine::Routine TrackPiece::EnableCustomObjectsAsync() {
  return resourceObjects ? resourceObjects->LoadAsync(resourceObjects->CustomAssets()) : engine::Routine();
}

void TrackPiece::BindCheckpoint(Ref<DistanceCheckPoint> checkpointInstance) {
  _distanceCheckpoint = checkpointInstance;
  checkpointInstance->object->SetParent(object);
  checkpointInstance->object->Transform()->SetPosition(Entrance->Position());
}

void TrackPiece::PostProcess() {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->Level()) return;
  LevelController& level = *race->Level();
  const std::string suffix = std::to_string(tpIndex);
  for (Ref<GenericEventNode> node : object->All<GenericEventNode>(Scope::Descendants)) {
    if (!node->targetID.empty() && node->GetUniqueTriggerIDAtRuntime) node->targetID += suffix;
    if ((node->nodeType == NODE_TYPE::eventTrigger || node->nodeType == NODE_TYPE::container) && GameEngine::currentRace.Get())
      node->object->SetActive(GameEngine::currentRace->HasStoryID(node->nodeID) != node->disableWhenMatchingStoryID);
  }
  for (Ref<ScriptedSequence> sequence : object->All<ScriptedSequence>(Scope::Descendants)) {
    sequence->triggerID += suffix;
    level.AddScriptedSequenceFromTrackpiece(sequence);
  }
  for (Ref<TriggerableSetPiece> setPiece : object->All<TriggerableSetPiece>(Scope::Descendants)) {
    setPiece->triggerID += suffix;
    level.AddTriggerableSetPieceFromTrackpiece(setPiece);
  }
  for (Ref<NodeTriggerer> trigger : object->All<NodeTriggerer>(Scope::Descendants)) {
    trigger->m_NodeId += suffix;
    level.AddNodeTriggerFromTrackpiece(trigger);
  }
  LinkResets();
}

// If a car respawns before an event of this piece, the event and everything that it triggers are reset.
void TrackPiece::LinkResets() {
  for (Ref<GenericEventNode> event : object->All<GenericEventNode>(Scope::Descendants)) {
    if (event->nodeType != NODE_TYPE::eventTrigger || _aiNodes.empty()) continue;
    const auto distance = [&](Ref<AISteeringNode> node) {
      return node->isAltPath ? engine::Infinity : engine::SqrMagnitude(node->Position() - PositionOf(*event));
    };
    AISteeringNode& nearestNode = **std::ranges::min_element(_aiNodes, {}, distance);
    nearestNode.resetNodesOnRespawn.push_back(event);
    const auto addMatching = [&](auto& list, auto candidates) {
      for (const auto& candidate : candidates)
        if (candidate->triggerID == event->targetID) list.push_back(candidate);
    };
    addMatching(nearestNode.resetSequencesOnRespawn, object->All<ScriptedSequence>(Scope::Descendants));
    addMatching(nearestNode.resetAnimationsOnRespawn, object->All<TriggerableSetPiece>(Scope::Descendants));
  }
}

// Roads that shine in the rain use a special shader.
void TrackPiece::RunMaterialSwapsForActiveGrade(bool forceWetWeather) {
  struct WetShader {
    const char* name;
    bool reflectsSky;
  };
  static constexpr WetShader wetShaders[] = {
      {"Kovra/VF_Shadows_Dual_Spec", true}, {"Kovra/VF_Shadows_ReflectionMap", false}, {"Kovra/VF_Shadows_Ground", true}};
  Ref<GameEngine> race = GameEngine::Instance();
  if (forceWetWeather) race->SetCGEnvironment(COLORGRADE_ENVIRONMENT::cgScheme_LAOvercast);
  const Ref<ColorGradeScheme> scheme =
      ColorGradeManager::IsInstantiated() ? ColorGradeManager::Instance()->ActiveScheme() : nullptr;
  if (!race->IsWet() || !scheme) return;
  for (Ref<engine::Renderer> renderer : wetSurfaceLookups) {
    if (!renderer) continue;
    for (size_t i = 0; i < renderer->materials.size(); ++i) {
      Ref<engine::Material> material = renderer->OwnMaterial(i);
      if (!material || !material->GetShader()) continue;
      for (const WetShader& wetShader : wetShaders) {
        if (material->GetShader()->name != wetShader.name) continue;
        material->SetShader(engine::Shader::Find(std::string(wetShader.name) + "_Wet"));
        if (scheme->puddleTexture) material->SetTexture("_PatchTex", scheme->puddleTexture);
        if (scheme->texCube && wetShader.reflectsSky) material->SetTexture("_Cube", scheme->texCube);
        break;
      }
    }
  }
}

// True if nothing between the object and the piece moves or switches the object.
static bool IsStatic(const engine::SceneObject& object, const engine::SceneObject& piece) {
  const auto isPassive = [](const auto& component) {
    return dynamic_cast<const engine::Transform*>(component.get()) || dynamic_cast<const engine::Renderer*>(component.get()) ||
        dynamic_cast<const engine::Collider*>(component.get());
  };
  for (const engine::SceneObject* current = &object; current != &piece; current = current->Parent().Get())
    if (!std::ranges::all_of(current->Components(), isPassive)) return false;
  return true;
}
void TrackPiece::BuildStaticBatch() {
  std::vector<Ref<engine::SceneObject>> staticObjects;
  for (const Ref<engine::MeshRenderer>& renderer : object->All<engine::MeshRenderer>(Scope::Descendants))
    if (IsStatic(*renderer->object, *object)) staticObjects.push_back(renderer->object);
  KvTrackObjectCombiner::CombineMembers(*object, staticObjects);
}

// ---- culling

TrackPiece::TrackPiece() = default;
TrackPiece::~TrackPiece() = default;
void TrackPiece::ToggleCullingGroup(bool toggleOn) {
  IsCullingGroupEnabled = toggleOn;
  culling.reset();
}
// Cutscenes have their own cameras, for which everything has to be visible.
void TrackPiece::UpdateCulling(GameEngine& race) {
  constexpr float cullingDelay = 1.74f;  // s at the start during which nothing is culled
  const Ref<engine::Camera> camera = race.Camera() ? race.Camera()->Camera() : nullptr;
  const bool isActive = IsCullingGroupEnabled && trackPieceManaged && race.SpawnedCars && race.TimeElapsed() >= cullingDelay &&
      camera && camera->object->IsActive() && camera->IsEnabled();
  if (isActive == bool(culling)) return;
  culling = isActive ? std::make_unique<TrackPieceCulling>(*object, camera, IsMasterCullingGroupEnabled) : nullptr;
}

// ---- the player passes

void TrackPiece::EachFrame() {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!race || !isReady || !player) return;
  UpdateCulling(*race);
  const float z = player->object->Transform()->Position().z;
  if (race->EngineState() != ENGINESTATE::running) return;  // a wreck that slides past a checkpoint doesn't count
  if (_respawnGateArmed && z < Exit->Position().z + gateMargin) player->Respawn({.enableCameraSequence = true});
  if (!Entrance || z <= Entrance->Position().z || _playerDidCrossEntrance) return;
  _playerDidCrossEntrance = true;
  if (isDistanceModeCheckpoint) race->TriggerCheckpoint(*this);
}

}  // namespace KovraEngine
