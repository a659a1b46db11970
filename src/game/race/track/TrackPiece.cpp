/*
 * Runs one stretch of road during a race: it tells which pieces can follow, measures the driving
 * line, loads optional objects and watches the player's car. AtCreation collects the nodes, so it
 * has to run before firstAINode, finalAINode and GetFullLength can give a result. EachFrame waits
 * for a race, a player car and isReady, then updates culling and compares the car's z with Exit
 * and Entrance, which works because pieces follow one another along z. ToggleCullingGroup only
 * drops the culling object and leaves it to a later frame to build a new one.
 */
#include "game/race/track/TrackPiece.h"
#include "engine/animation/Timeline.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "game/boot/DQuality.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cameras/RSCameraRig.h"
#include "game/race/track/DistanceCheckPoint.h"
#include "game/race/track/TrackPieceCulling.h"
#include "game/race/track/TrackResources.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Scope, engine::Ref;

namespace KovraEngine {

REGISTER(TrackPiece);

// Defined here, since the header doesn't include TrackPieceCulling.
TrackPiece::TrackPiece() = default;
TrackPiece::~TrackPiece() = default;

// Covers the values that are set in the piece. What the track manager sets at run time, such as
// tpIndex or isReady, is left out.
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
  // Nodes on inactive objects are collected too, so the driving line doesn't depend on what is
  // switched on at this moment.
  _trafficNodes = object->All<TrafficNode>(Scope::Descendants, engine::Inactive::Include);
  _aiNodes = object->All<AISteeringNode>(Scope::Descendants, engine::Inactive::Include);
  if (RSDirector) RSDirector->object->SetActive(false);
}

// ---- successors

static const TrackPiece::Ids& ListOfStory(const TrackPiece& piece, NODE_ID story) {
  switch (story) {
    case NODE_ID::B: return piece.FollowonPieceIDs_storyB;
    case NODE_ID::C: return piece.FollowonPieceIDs_storyC;
    case NODE_ID::D: return piece.FollowonPieceIDs_storyD;
    case NODE_ID::E: return piece.FollowonPieceIDs_storyE;
    case NODE_ID::J: return piece.FollowonPieceIDs_storyJ;
    case NODE_ID::R: return piece.FollowonPieceIDs_storyR;
    case NODE_ID::S: return piece.FollowonPieceIDs_storyS;
    case NODE_ID::W: return piece.FollowonPieceIDs_storyW;
    case NODE_ID::X: return piece.FollowonPieceIDs_storyX;
    default: return piece.FollowonPieceIDs;
  }
}

// Returns a reference to a list inside this piece, so it must not outlive the piece. If storyB is
// empty, story B gets FollowonPieceIDs, or the empty list if useSafeDefault is false. A story
// without a list of its own gets FollowonPieceIDs in both cases.
const TrackPiece::Ids& TrackPiece::GetFollowOnPieces(NODE_ID inID, FollowOnOptions options) const {
  const Ids& list = ListOfStory(*this, inID);
  return list.empty() && options.useSafeDefault ? FollowonPieceIDs : list;
}

// The override wins over the biome. A biome without a case gives an empty string, which callers
// have to expect.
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

static float ZOf(Ref<AISteeringNode> node) { return node->Position().z; }

Ref<AISteeringNode> TrackPiece::firstAINode() const {
  // Compares z only, not the links between nodes. If several nodes share the lowest z, the first
  // in the list is returned.
  if (!_aiNodes.empty()) return *std::ranges::min_element(_aiNodes, {}, ZOf);
  engine::LogError("TrackPiece::firstAINode.get()-[" + object->name + "] ERROR > cannot get firstAINode, _aiNodes list is empty.");
  return nullptr;
}

Ref<AISteeringNode> TrackPiece::finalAINode() const {
  if (!_aiNodes.empty()) return *std::ranges::max_element(_aiNodes, {}, ZOf);
  engine::LogError("TrackPiece::finalAINode.get()[" + object->name + "] ERROR > cannot get finalAINode, _aiNodes list is empty.");
  return nullptr;
}

// Follows the nextNode links from the node with the lowest z and adds up straight distances. The
// segment that crosses the exit counts in full: with nodes in a straight line at z 0, 60 and 120
// and the exit at 110, the result is 120. Without nodes, or with a single unlinked one, it is 0.
// Exit must be set as soon as the first node has a successor.
float TrackPiece::GetFullLength() const {
  constexpr int maxSegments = 101;  // ends the loop if the nodes form a circle
  float length = 0;
  Ref<AISteeringNode> node = firstAINode();
  for (int i = 0; i < maxSegments && node && node->nextNode; ++i) {
    const bool isOnNextPiece = ZOf(node) > Exit->Position().z;
    if (isOnNextPiece) break;
    length += engine::Distance(node->Position(), node->nextNode->Position());
    node = node->nextNode;
  }
  return length;
}

float TrackPiece::ParTimeBadCar() const {
  constexpr float slowCarSpeed = 69;  // m/s; average speed of a slow car at full throttle
  // A piece of 690 m without a time of its own gets 690 / 69 = 10 s.
  return parTimeSecondsBadCar > 0 ? parTimeSecondsBadCar : GetFullLength() / slowCarSpeed;
}

// ---- optional objects

static eLevelQuality LevelQuality(Row<DQuality> quality) { return quality ? quality->levelQuality : eLevelQuality::Low; }

void TrackPiece::EnableDifficultyModifier(int to) {
  if (resourceObjects) resourceObjects->Load(resourceObjects->AssetsForDifficulty(to, difficultyModifiersAreCumulative));
}

void TrackPiece::EnableStoryObjects(Row<DRace> race) {
  if (resourceObjects) resourceObjects->Load(resourceObjects->AssetsForStory(race));
}

// A missing quality row counts as Low, see LevelQuality. Without resourceObjects, this and its
// sibling methods do nothing.
void TrackPiece::EnableQualityModifier(Row<DQuality> quality) {
  if (resourceObjects) resourceObjects->Load(resourceObjects->AssetsForQuality(LevelQuality(quality)));
}

void TrackPiece::EnableCustomObjects() {
  if (resourceObjects) resourceObjects->Load(resourceObjects->CustomAssets());
}

// A piece without resourceObjects returns an empty routine, so callers can treat all pieces alike.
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

// ---- culling

void TrackPiece::ToggleCullingGroup(bool toggleOn) {
  // Switching on while culling is already on has an effect too: the old object is dropped, and its
  // destructor enables all meshes and colliders until new bounds have been measured.
  // GenerateCullingGroupsAsync relies on this.
  IsCullingGroupEnabled = toggleOn;
  culling.reset();  // if culling is on, the next frame creates this object again
}

// Enables culling only while the race's camera is active: cutscenes have their own cameras, for which everything has to be visible.
void TrackPiece::UpdateCulling(GameEngine& race) {
  constexpr float cullingDelay = 1.74f;  // s after the start of the race; everything is drawn until then
  const Ref<engine::Camera> camera = race.Camera() ? race.Camera()->Camera() : nullptr;
  const bool isCameraActive = camera && camera->object->IsActive() && camera->IsEnabled();
  const bool hasRaceBegun = race.SpawnedCars && race.TimeElapsed() >= cullingDelay;
  // All four conditions have to hold, and losing one of them during the race, for instance because
  // a cutscene turns the camera off, makes everything visible again.
  const bool isActive = IsCullingGroupEnabled && trackPieceManaged && hasRaceBegun && isCameraActive;
  // Acts only on a change. Without this line, the culling object would be rebuilt and all meshes
  // measured again in each frame.
  if (isActive == bool(culling)) return;
  culling = isActive ? std::make_unique<TrackPieceCulling>(*object, camera, IsMasterCullingGroupEnabled) : nullptr;
}

// ---- checkpoints and respawning

void TrackPiece::BindCheckpoint(Ref<DistanceCheckPoint> checkpointInstance) {
  _distanceCheckpoint = checkpointInstance;
  // As a child of the piece, the checkpoint moves along when the piece is moved. Both
  // checkpointInstance and Entrance must not be null here.
  checkpointInstance->object->SetParent(object);
  checkpointInstance->object->Transform()->SetPosition(Entrance->Position());
}

void TrackPiece::EachFrame() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!race || !isReady || !player) return;
  // Comes before the check of the engine state, so that culling also reacts while the race isn't
  // running.
  UpdateCulling(*race);
  if (race->EngineState() != ENGINESTATE::running) return;  // a wreck that slides past a checkpoint doesn't count

  constexpr float gateDistance = 5;  // m beyond the exit, so that players respawn before they are on the piece
  const float z = engine::PositionOf(*player).z;
  // With the exit at z 200, the gate is at 205: once it is armed, a player at 204 has to respawn,
  // while one at 205 or beyond is left alone.
  const bool isBehindGate = z < Exit->Position().z + gateDistance;
  if (_respawnGateArmed && isBehindGate) player->Respawn({.enableCameraSequence = true});

  const bool hasCrossedEntrance = Entrance && z > Entrance->Position().z;
  if (!hasCrossedEntrance || _playerDidCrossEntrance) return;
  // Set for pieces without a checkpoint too. It makes sure that driving back and forth over the
  // entrance doesn't trigger the checkpoint again.
  _playerDidCrossEntrance = true;
  if (isDistanceModeCheckpoint) race->TriggerCheckpoint(*this);
}

// ---- not called by the game yet

const TrackPiece::Ids& TrackPiece::GetFollowOnPieces(const std::vector<NODE_ID>& ids, int index, FollowOnOptions options) {
  // A valid index returns the story's own list and leaves tempFollowOnPieceIds untouched.
  if (index >= 0 && index < int(ids.size())) return GetFollowOnPieces(ids[size_t(index)], options);
  // The result is a member, so the next call that gets here overwrites what an earlier caller
  // still refers to. An index beyond the end returns it empty.
  tempFollowOnPieceIds.clear();
  if (index < 0)
    for (NODE_ID id : ids) {
      const Ids& storyPieces = GetFollowOnPieces(id, options);
      // Duplicates are kept: if two stories both fall back to FollowonPieceIDs, its entries appear
      // twice.
      tempFollowOnPieceIds.insert(tempFollowOnPieceIds.end(), storyPieces.begin(), storyPieces.end());
    }
  return tempFollowOnPieceIds;
}

}  // namespace KovraEngine
