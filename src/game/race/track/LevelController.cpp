/*
 * Prepares a level for a race, then answers questions about the road's environment and the ground.
 * Setup stores the race's ids, builds the track if there is a track manager, sorts the nodes below
 * the level by those ids, and passes the sunlight to the LightManager. The order matters:
 * gathering reads the race data, and finds nodes of the track only once they exist. Queries about
 * the road ask the track manager each time, so their answers change with its pieces.
 */
#include "game/race/track/LevelController.h"
#include "core/Layers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/render/Light.h"
#include "game/data/races/DLevel.h"
#include "game/race/cinematics/CinematicCutscene.h"
#include "game/race/effects/LightManager.h"
#include "game/race/setpieces/TriggerableSetPiece.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/LevelTimeline.h"
#include "game/race/track/TrackManager.h"
#include "game/race/track/Triggers.h"

using engine::LogError, engine::LogWarning, engine::Scope, engine::Ref, engine::Vector3;
using KovraEngine::TrackPiece;

REGISTER(LevelController);

void LevelController::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(trackShowCaseTemplate);
  FIELD(startRaceBiomeOverride);
  FIELD(endRaceBiomeOverride);
  FIELD(colorGradeEnvironment);
  OPTIONAL(cinematicIntro);
  FIELD(destroyCinematicIntroOnComplete);
  OPTIONAL(airParticles);
  FIELD(hollywoodEnabled);
  FIELD(hollyWoodChanceMultiplier);
  FIELD(hollyWoodRepetitionBuffer);
  FIELD(SnapSpawnsToGround);
  FIELD(BufferInitialSparks);
  FIELD(initialVelocity);
  FIELD(initialGearSpeed);
  FIELD(IgnoreClassFrictionTraits);
  FIELD(levelEndDelay);
  FIELD(OverrideCarSpeed);
  FIELD(OverrideCarAccel);
  FIELD(OverrideCarHandling);
  FIELD(OverrideCarBoost);
  FIELD(OverrideCarArmour);
  FIELD(OverrideHittingPower);
  FIELD(CPSpeedP);
  FIELD(CPAccelP);
  FIELD(CPHandlingP);
  FIELD(CPBoostSpeedP);
  FIELD(CPBoostDurationP);
  FIELD(CPArmourP);
  FIELD(CPHittingPowerP);
  OPTIONAL(overrideIntroSequence);
  OPTIONAL(trackManager);
  FIELD(endlessSeedOverride);
  OPTIONAL(levelTimeline);
  OPTIONAL(SunLight);
}

void LevelController::AtCreation() {
  _actorManager = object->Get<LevelActorManager>();
  if (!_actorManager) _actorManager = object->Add<LevelActorManager>();
}

// Destroys the track as well, which needn't be a child of the level.
void LevelController::AtDestruction() {
  if (!trackManager) return;
  // Read before the manager is destroyed, since the object is reached through it.
  const Ref<engine::SceneObject> track = trackManager->object;
  trackManager->Destroy();
  // If the manager sits on the level's own object, only the component is destroyed, because that
  // object is the level itself.
  if (track != object) track->Destroy();
}

// ---- set-up

void LevelController::Setup(Row<DRace> raceData, int seed) {
  _raceData = raceData;
  spawnIds = raceData->SpawnIDs();
  endIds = raceData->EndIDs();
  storyIds = raceData->StoryIDs();
  // Without a level row, levelID keeps its previous value, at first 0.
  if (Row<DLevel> level = raceData->Level()) levelID = level->uniqueID;
  if (trackManager) {
    trackManager->SetSeed(seed);
    trackManager->BuildInitialTrack();
  } else {
    ReportStrayPieces();
  }
  GatherNodes();
  if (!SunLight) FindSun();
  if (SunLight) LightManager::Instance()->SetLight(SunLight);
}

// Reports track pieces in a level without a track manager, since nothing would connect these pieces.
void LevelController::ReportStrayPieces() {
  const auto pieces = object->All<TrackPiece>(Scope::Descendants);
  if (pieces.empty()) return;
  LogError("LevelController::Setup ## JUNK DATA FOUND IN LEVEL >> there are " + std::to_string(pieces.size()) +
      " TrackPiece components nested in this level (" + object->name + ").");
  for (Ref<TrackPiece> piece : pieces)
    LogWarning("LevelController::Setup ^ found " + piece->object->name + " in " +
        (piece->object->Parent() ? piece->object->Parent()->name : "none"));
}

// Sorts the nodes in a single pass, by type and by the race's ids. Example: if the level has
// endpoints a and b, and the race's end ids contain only b, then b becomes endNode and the object
// of a is switched off. Start positions of other races are merely left out of the lists.
void LevelController::GatherNodes() {
  _spawnPoints.clear();
  _takedownSpawnPoints.clear();
  for (const EventNode& node : object->All<GenericEventNode>(Scope::Descendants)) {
    const bool isStartOfRace = _raceData->HasSpawnID(node->nodeID);
    const bool isFinishOfRace = _raceData->HasEndID(node->nodeID);
    if (node->nodeType == NODE_TYPE::spawnPoint && isStartOfRace) _spawnPoints.push_back(node);
    if (node->nodeType == NODE_TYPE::takedownSpawnPoint && isStartOfRace) _takedownSpawnPoints.push_back(node);
    if (node->nodeType != NODE_TYPE::endpoint) continue;
    // If several endpoints match, the last one found is kept, and the others stay active.
    if (isFinishOfRace) endNode = node;
    else node->object->SetActive(false);  // otherwise cars would finish there, too
  }
  // These assignments replace the lists instead of extending them, so entries added earlier remain
  // only if they lie below the level.
  _scriptedSequences = object->All<KovraEngine::ScriptedSequence>(Scope::Descendants);
  _triggableSetPieces = object->All<KovraEngine::TriggerableSetPiece>(Scope::Descendants);
  _nodeTriggers = object->All<NodeTriggerer>(Scope::Descendants);
}

void LevelController::FindSun() {
  for (const auto& child : object->Children()) {
    // Overwritten for each child, so SunLight is still null afterwards if none of them has a
    // light.
    SunLight = child->Get<engine::Light>();
    if (SunLight) return;
  }
}

// ---- the road and its environment

bool LevelController::IsEndless() const { return trackManager && !trackManager->IsFixed(); }

Ref<TrackPiece> LevelController::FirstPiece() const {
  return trackManager && !trackManager->ActiveTrackPieces().empty() ? trackManager->ActiveTrackPieces().front() : nullptr;
}

// piece: null in levels that don't consist of track pieces
static BIOME BiomeOf(Ref<TrackPiece> piece) { return piece ? piece->coreBiome : BIOME::LA_River; }

BIOME LevelController::StartPieceBiome() const { return BiomeOf(FirstPiece()); }

BIOME LevelController::LastPieceBiome() const { return BiomeOf(trackManager ? trackManager->LastTrackPiece() : nullptr); }

// ---- ground

static engine::RaycastHit FindGround(Vector3 worldPoint, float heightOffset, float rayLength) {
  // The length counts from the raised start, so a larger offset shortens the reach below the point
  // by the same amount.
  return engine::Physics::RaycastDown(worldPoint + engine::Vector3Up * heightOffset, rayLength, LayerMasks::EngineGround);
}

static constexpr float groundRay = 1000;  // m

bool LevelController::TryGetGroundHeightAt(Vector3 worldPoint, float& groundY, GroundSearch search) const {
  // The second search begins further up, and also reaches further down: for points far below or above the road. Both numbers were
  // found by trial.
  constexpr float secondOffsetFactor = 4.48f;
  constexpr float secondGroundRay = 1740;  // m
  engine::RaycastHit ground = FindGround(worldPoint, search.heightOffset, groundRay);
  // With a heightOffset of 10, the first ray covers 10 m above to 990 m below the point, this one
  // 44.8 m above to 1695.2 m below. With the default of 0 both start at the point itself, and the
  // second only reaches further down.
  if (!ground) ground = FindGround(worldPoint, search.heightOffset * secondOffsetFactor, secondGroundRay);
  groundY = ground ? ground.point.y : worldPoint.y;
  return bool(ground);
}

// Without ground, the result is empty rather than the height of the point, so callers have to
// handle that case themselves.
std::optional<float> LevelController::getGroundHeightAt(Vector3 worldPoint, float yAddBuffer) const {
  const engine::RaycastHit ground = FindGround(worldPoint, yAddBuffer, groundRay);
  return ground ? std::optional(ground.point.y) : std::nullopt;
}
