#pragma once
#include <optional>
#include <string>
#include <vector>
#include "game/data/races/DRace.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/AISteeringNode.h"
#include "game/race/track/LevelActorManager.h"

class GenericEventNode;
class LevelTimeline;
class NodeTriggerer;
struct TriggerData;
namespace engine {
class Light;
class ParticleSystem;
}  // namespace engine
namespace KovraEngine {
class CinematicCutscene;
class TrackManager;
class TrackPiece;
class TriggerableSetPiece;
}  // namespace KovraEngine

// Types of environment. Siberia_holder1 is used for caves, Siberia_holder2 for ice. NA: unknown; X: any place.
ENUM(BIOME, NA = -1, LA_downtown = 1, LA_freeway, LA_tunnel, LA_River, LA_Industrial, LA_Quarry, LA_raised_freeway, Siberia_Snow,
    Siberia_Road, Siberia_Bunker, Siberia_holder1, Siberia_holder2, Siberia_holder3, LA_docks, X = 99999)

struct GroundSearch {
  float heightOffset = 0;  // the search for the ground starts this many m above the given point
};

struct SpawnPointOptions {
  bool removePointFromList = false;
};

// The root of a level. The race controller creates it, calls Setup for a race, and then queries it for positions, ground heights
// and distances; GameEngine::Level returns the current one. It owns the track, collects the marked positions that are active in the
// race, and starts what triggers refer to.
//   LevelController.cpp            set-up, environment, ground
//   LevelControllerPositions.cpp   start positions and finish
//   LevelControllerTriggers.cpp    events triggered by id; the timeline
//   LevelControllerNodes.cpp       links and measures the driving line
class LevelController : public engine::Component {
 public:
  using EventNode = engine::Ref<GenericEventNode>;

  // ---- set by the generators of levels, such as Levels.cpp
  engine::Ref<KovraEngine::TrackManager> trackManager;  // null: a level of one piece
  engine::Ref<engine::Light> SunLight;                  // null: the first light directly below the level
  COLORGRADE_ENVIRONMENT colorGradeEnvironment = COLORGRADE_ENVIRONMENT::None;
  engine::Ref<KovraEngine::CinematicCutscene> cinematicIntro;
  engine::Ref<LevelTimeline> levelTimeline;
  KovraEngine::LevelEndDelay levelEndDelay;

  engine::Ref<engine::ParticleSystem> airParticles;  // set at the start of the race; hidden in tunnels

  // ---- set-up
  void Setup(Row<DRace> raceData, int seed);
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtDestruction() override;

  // The ids of the start positions, finishes and stories that are active in the race.
  const std::vector<NODE_ID>& spawn_designID() const { return spawnIds; }
  const std::vector<NODE_ID>& end_designID() const { return endIds; }
  const std::vector<NODE_ID>& story_designID() const { return storyIds; }

  // ---- start positions and finish. Without one, these functions log an error and return null.
  EventNode getSpawnPointByIndex(int index, SpawnPointOptions options = {});
  EventNode getNextSpawnPoint();          // returns the start positions in order; doesn't change their list
  EventNode getNextTakedownSpawnPoint();  // returns the next start position of a target, and removes it from the list
  engine::Ref<engine::Transform> GetFinishLine() const;
  void SetEndNode(EventNode node) { endNode = node; }
  void ResetFinish(engine::Ref<KovraEngine::DriftCar> car);  // the car will cross the finish line again

  // ---- the road and its environment
  bool IsEndless() const;
  engine::Ref<KovraEngine::TrackPiece> FirstPiece() const;  // the first piece that still exists; null: a level of one piece
  BIOME StartPieceBiome() const;
  BIOME LastPieceBiome() const;
  BIOME StartBiome() const { return startRaceBiomeOverride != BIOME::NA ? startRaceBiomeOverride : StartPieceBiome(); }
  BIOME EndBiome() const { return endRaceBiomeOverride != BIOME::NA ? endRaceBiomeOverride : LastPieceBiome(); }
  engine::Ref<LevelActorManager> ActorManager() const { return _actorManager; }

  // ---- the ground
  // For points that may lie under the road: if the first search finds nothing, a second one starts further up. Without ground,
  // returns false and sets groundY to the height of the point.
  bool TryGetGroundHeightAt(engine::Vector3 worldPoint, float& groundY, GroundSearch search) const;
  // For points above the road: searches only once, from yAddBuffer m above the point.
  std::optional<float> getGroundHeightAt(engine::Vector3 worldPoint, float yAddBuffer) const;

  // ---- the driving line
  float EndNodeDistanceValue() const { return endNodeDistance; }  // length of the race in m
  // Links the nodes of a fixed track's driving line, and measures the length of the race. Endless tracks call the two functions
  // below for each new piece of road instead.
  void CalculateTrackDistanceValues(engine::Vector3 playerSpawnLocation);
  void doPrevNodeChainLinking(engine::Ref<AISteeringNode> baseNode);  // sets links to previous nodes, and directions
  void CalculateNodeChain(engine::Ref<AISteeringNode> baseNode);      // sets trackProgressValue

  // ---- events and time
  // Triggers all set pieces and triggers with this id, and one of the camera sequences with it. sourceNode: may be null
  void TriggerEventByID(const std::string& inID, EventNode sourceNode);
  // Called when a car reaches a node for the first time. If the node is a finish, ends the car's lap.
  void GenericNodeTrigger(GenericEventNode& node, const TriggerData& triggerData);
  void PlayLevelTimeline();
  void PauseLevelTimeline();
  void StopLevelTimeline();

  // Called by new pieces of road, so that events with an id find their contents.
  void AddScriptedSequenceFromTrackpiece(engine::Ref<KovraEngine::ScriptedSequence> sequence) {
    _scriptedSequences.push_back(sequence);
  }
  void AddTriggerableSetPieceFromTrackpiece(engine::Ref<KovraEngine::TriggerableSetPiece> setPiece) {
    _triggableSetPieces.push_back(setPiece);
  }
  void AddNodeTriggerFromTrackpiece(engine::Ref<NodeTriggerer> trigger) { _nodeTriggers.push_back(trigger); }

  // ---- set by the race tester
  bool hollywoodEnabled = true;  // slow motion for spectacular moments
  // Each of these flags replaces stats of a car by the values that follow it. P: proportion, from 0 to 1. The function
  // DriftHandling::SetLevelOverrideParams applies them.
  bool OverrideCarSpeed = false;
  float CPSpeedP = 0;
  bool OverrideCarAccel = false;
  float CPAccelP = 0;
  bool OverrideCarHandling = false;
  float CPHandlingP = 0;
  bool OverrideCarBoost = false;
  float CPBoostSpeedP = 0;
  float CPBoostDurationP = 0;
  bool OverrideCarArmour = false;
  float CPArmourP = 0;
  bool OverrideHittingPower = false;
  float CPHittingPowerP = 0;

  // ---- not set by levels yet
  std::string trackShowCaseTemplate;         // shown before the race
  BIOME startRaceBiomeOverride = BIOME::NA;  // environment of the intro scene
  BIOME endRaceBiomeOverride = BIOME::NA;    // environment of the outro scene
  engine::Ref<KovraEngine::ScriptedSequence> overrideIntroSequence;
  bool destroyCinematicIntroOnComplete = true;
  float hollyWoodChanceMultiplier = 1;     // factor on the probability that a spectacular moment isn't shown in slow motion
  float hollyWoodRepetitionBuffer = 10;    // minimum s between two such moments
  bool SnapSpawnsToGround = true;          // cars start on the ground below their start position
  float BufferInitialSparks = 2;           // landings cause no sparks and noise in the first s of driving
  engine::Vector3 initialVelocity{0};      // m/s, initially for each car
  float initialGearSpeed = 0;              // 0 to 1; see DriftHandling::GearSpeed
  bool IgnoreClassFrictionTraits = false;  // classic and muscle cars grip like all others
  int endlessSeedOverride = -1;            // seed of an endless track; below 0: the race's own

  // ---- not called by the game yet
  int LevelID() const { return levelID; }
  // Both functions remove the returned position from its list.
  EventNode getRandomSpawnPoint();
  EventNode getRandomTakedownSpawnPoint();
  int NumFreeSpawnPoints() const { return int(_spawnPoints.size()); }
  void ResetSpawnpointInidex() { _spawnPointIndex = 0; }
  void RemovePlayerSpawnNodes();  // removes the markers of all start positions from the level
  EventNode GetFinishLineNode() const;
  engine::Ref<engine::Transform> GetPositionSpawnJustBeforeFinishLine() const;  // null unless the finish is a start position, too
  float GetCumulativeTrackLength() const;  // length of the track in m; for an endless track, of the part that exists
  void ResetByID(const std::string& inID);
  void SetPositionAtDistance(engine::Ref<engine::Transform> t, float distance) const;  // distance: m along the driving line

 private:
  // ---- set-up
  void ReportStrayPieces();
  void GatherNodes();
  void FindSun();
  Row<DRace> _raceData;
  int levelID = 0;
  std::vector<NODE_ID> spawnIds;
  std::vector<NODE_ID> endIds;
  std::vector<NODE_ID> storyIds;
  engine::Ref<LevelActorManager> _actorManager;

  // ---- start positions and finish
  std::vector<EventNode> _spawnPoints;
  size_t _spawnPointIndex = 0;  // index of the position that getNextSpawnPoint returns next
  std::vector<EventNode> _takedownSpawnPoints;
  EventNode endNode;

  // ---- the driving line
  static void accumulateNodeDistance(AISteeringNode& node);
  void MeasureRace();
  void ReportMissingLine() const;
  engine::Ref<AISteeringNode> raceStart;  // where the race starts on a fixed track
  engine::Ref<AISteeringNode> raceEnd;    // where the race ends on a fixed track
  float endNodeDistance = 1;              // m; a divisor, so it isn't 0 before the race is measured

  // ---- events
  void StartSequence(const std::string& eventId, EventNode sourceNode);
  void DirectHelicopter(const std::string& eventId);
  std::vector<engine::Ref<KovraEngine::ScriptedSequence>> _scriptedSequences;
  std::vector<engine::Ref<KovraEngine::TriggerableSetPiece>> _triggableSetPieces;
  std::vector<engine::Ref<NodeTriggerer>> _nodeTriggers;
};
