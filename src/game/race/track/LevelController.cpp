#include "game/race/track/LevelController.h"
#include "core/DzTools.h"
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
  Ref<engine::SceneObject> track = trackManager->object;
  trackManager->Destroy();
  if (track != object) track->Destroy();
}

// ---- set-up

void LevelController::Setup(Row<DRace> raceData, int seed) {
  _raceData = raceData;
  spawnIds = raceData->SpawnIDs();
  endIds = raceData->EndIDs();
  storyIds = raceData->StoryIDs();
  if (Row<DLevel> level = raceData->Level()) levelID = level->uniqueID;
  if (trackManager) {
    trackManager->SetSeed(seed);
    trackManager->BuildInitialTrack();
  } else {
    ReportStrayPieces();
  }
  GatherNodes();
  FindSun();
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

void LevelController::GatherNodes() {
  _spawnPoints.clear();
  _takedownSpawnPoints.clear();
  for (EventNode node : object->All<GenericEventNode>(Scope::Descendants)) {
    const bool isStartOfRace = _raceData->HasSpawnID(node->nodeID), isFinishOfRace = _raceData->HasEndID(node->nodeID);
    if (node->nodeType == NODE_TYPE::spawnPoint && isStartOfRace) _spawnPoints.push_back(node);
    if (node->nodeType == NODE_TYPE::takedownSpawnPoint && isStartOfRace) _takedownSpawnPoints.push_back(node);
    if (node->nodeType == NODE_TYPE::endpoint) {
      if (isFinishOfRace) endNode = node;
      else node->object->SetActive(false);  // otherwise cars would finish there, too
    }
  }
  _scriptedSequences = object->All<KovraEngine::ScriptedSequence>(Scope::Descendants);
  _triggableSetPieces = object->All<KovraEngine::TriggerableSetPiece>(Scope::Descendants);
  _nodeTriggers = object->All<NodeTriggerer>(Scope::Descendants);
}

void LevelController::FindSun() {
  if (SunLight) return;
  for (const auto& child : object->Children())
    if (const Ref<engine::Light> light = child->Get<engine::Light>()) {
      SunLight = light;
      return;
    }
}

// ---- queries

bool LevelController::IsEndless() const { return trackManager && !trackManager->IsFixed(); }

Ref<TrackPiece> LevelController::FirstPiece() const {
  return trackManager && !trackManager->ActiveTrackPieces().empty() ? trackManager->ActiveTrackPieces().front() : nullptr;
}

static constexpr BIOME biomeWithoutPieces = BIOME::LA_River;  // environment of levels that don't consist of track pieces

BIOME LevelController::StartPieceBiome() const { return FirstPiece() ? FirstPiece()->coreBiome : biomeWithoutPieces; }

BIOME LevelController::LastPieceBiome() const {
  return trackManager && trackManager->LastTrackPiece() ? trackManager->LastTrackPiece()->coreBiome : biomeWithoutPieces;
}

float LevelController::GetCumulativeTrackLength() const {
  if (!IsEndless()) return endNodeDistance;
  Ref<TrackPiece> last = trackManager->LastTrackPiece();
  Ref<AISteeringNode> node = last ? last->finalAINode() : nullptr;
  return node ? node->trackProgressValue : 0;
}

static Ref<AISteeringNode> FindNearestNode(const std::vector<Ref<AISteeringNode>>& nodes, Vector3 position) {
  auto nearest = std::ranges::min_element(
      nodes, {}, [&](Ref<AISteeringNode> node) { return engine::SqrMagnitude(node->Position() - position); });
  return nearest == nodes.end() ? nullptr : *nearest;
}

void LevelController::CalculateTrackDistanceValues(Vector3 playerSpawnLocation) {
  if (IsEndless()) return;
  const auto nodes = object->All<AISteeringNode>(Scope::Descendants);
  // Without a finish, searches near the start. The result is usually the same node for both, which is reported below.
  const Vector3 finish = endNode ? endNode->object->Transform()->Position() : playerSpawnLocation + engine::Vector3Forward;
  raceStart = FindNearestNode(nodes, playerSpawnLocation);
  raceEnd = FindNearestNode(nodes, finish);
  if (raceStart && raceEnd) MeasureRace();
  else ReportMissingLine();
  if (raceStart == raceEnd)  // also true if both are missing
    LogError(
        "LevelController::CalculateTrackDistanceValues ### track has the same tart and end node, this will fail on "
        "progress/distance calculations.");
}

void LevelController::MeasureRace() {
  constexpr float unknownDistance = 10000;  // m; length of a race whose finish can't be reached along the driving line
  doPrevNodeChainLinking(raceStart);
  raceStart->AllowRespawnOnNode = true;
  raceStart->trackProgressValue = 0;
  CalculateNodeChain(raceStart);
  const bool isMeasured = raceEnd->trackProgressValue > 0;
  endNodeDistance = isMeasured ? raceEnd->trackProgressValue : unknownDistance;
  if (!isMeasured)
    LogError(
        "LevelController::CalculateTrackDistanceValues ### Race distance did not calculate correctly -- check the track nodes "
        "aren't set in a circular loop accidentally");
}

// Reports that the level has no driving line, and therefore neither a start nor an end.
void LevelController::ReportMissingLine() const {
  const std::string messagePrefix = "LevelController::CalculateTrackDistanceValues ### ";
  LogError(messagePrefix + "track (" + object->name + ") >> coult not calculate start/end steering nodes.");
  LogWarning(messagePrefix + "attempting to guess the start node.");
  LogError(messagePrefix + "FAILED start node >> track has a zero-count AI node list.");
  if (endNode) return;
  LogWarning(messagePrefix + "attempting to guess the end node.");
  LogError(messagePrefix + "FAILED end node >> track has a zero-count AI node list.");
}

// ---- ground

static engine::RaycastHit FindGround(Vector3 worldPoint, float heightOffset, float rayLength) {
  return engine::Physics::RaycastDown(worldPoint + engine::Vector3Up * heightOffset, rayLength, LayerMasks::EngineGround);
}

static constexpr float groundRay = 1000;  // m

bool LevelController::TryGetGroundHeightAt(Vector3 worldPoint, float& groundY, GroundSearch search) const {
  // The second search begins further up, and also reaches further down: for points far below or above the road. Both numbers were
  // found by trial.
  constexpr float secondOffsetFactor = 4.48f;
  constexpr float secondGroundRay = 1740;  // m
  engine::RaycastHit ground = FindGround(worldPoint, search.heightOffset, groundRay);
  if (!ground) ground = FindGround(worldPoint, search.heightOffset * secondOffsetFactor, secondGroundRay);
  groundY = ground ? ground.point.y : worldPoint.y;
  return bool(ground);
}

std::optional<float> LevelController::getGroundHeightAt(Vector3 worldPoint, float yAddBuffer) const {
  const engine::RaycastHit ground = FindGround(worldPoint, yAddBuffer, groundRay);
  return ground ? std::optional(ground.point.y) : std::nullopt;
}
