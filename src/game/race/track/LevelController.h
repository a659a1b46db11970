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

// Types of environment.
ENUM(BIOME, NA = -1, LA_downtown = 1, LA_freeway, LA_tunnel, LA_River, LA_Industrial, LA_Quarry, LA_raised_freeway, Siberia_Snow,
    Siberia_Road, Siberia_Bunker, Siberia_holder1, Siberia_holder2, Siberia_holder3, LA_docks, X = 99999)

// heightOffset: m above the point at which the search for the ground starts.
struct GroundSearch {
  float heightOffset = 0;
};

struct SpawnPointOptions {
  bool removePointFromList = false;
};

// The root of a level. The race controller creates it, calls Setup for a race, and then queries it for positions, ground heights
// and distances. It owns the track, collects the marked positions that are active in the race, and starts what triggers refer to.
//   LevelController.cpp    set-up, the race's distance, ground
//   LevelPositions.cpp     start positions and finish
//   LevelTriggers.cpp      events triggered by id; the timeline
//   NodeChain.cpp          links and measures the driving line
class LevelController : public engine::Component {
 public:
  // ---- set in the level
  std::string trackShowCaseTemplate;         // shown before the race
  BIOME startRaceBiomeOverride = BIOME::NA;  // environment of the intro scene
  BIOME endRaceBiomeOverride = BIOME::NA;    // environment of the outro scene
  COLORGRADE_ENVIRONMENT colorGradeEnvironment = COLORGRADE_ENVIRONMENT::None;
  engine::Ref<KovraEngine::CinematicCutscene> cinematicIntro;
  bool destroyCinematicIntroOnComplete = true;
  engine::Ref<engine::ParticleSystem> airParticles;  // hidden in tunnels
  bool hollywoodEnabled = true;                      // slow motion for spectacular moments
  // Factor on the probability that such a moment is left out; minimum seconds between two of them.
  float hollyWoodChanceMultiplier = 1;
  float hollyWoodRepetitionBuffer = 10;
  bool SnapSpawnsToGround = true;
  float BufferInitialSparks = 2;           // s of driving before landings cause sparks and noise
  engine::Vector3 initialVelocity{0};      // m/s, initially for each car
  float initialGearSpeed = 0;              // 0 to 1; see DriftHandling::GearSpeed
  bool IgnoreClassFrictionTraits = false;  // classic and muscle cars grip like all others
  KovraEngine::LevelEndDelay levelEndDelay;
  // Each flag replaces the cars' stat by the level's value, which is normalised to 0 to 1.
  bool OverrideCarSpeed = false;
  bool OverrideCarAccel = false;
  bool OverrideCarHandling = false;
  bool OverrideCarBoost = false;
  bool OverrideCarArmour = false;
  bool OverrideHittingPower = false;
  float CPSpeedP = 0;
  float CPAccelP = 0;
  float CPHandlingP = 0;
  float CPBoostSpeedP = 0;
  float CPBoostDurationP = 0;
  float CPArmourP = 0;
  float CPHittingPowerP = 0;
  engine::Ref<KovraEngine::ScriptedSequence> overrideIntroSequence;
  engine::Ref<KovraEngine::TrackManager> trackManager;  // null: a level of one piece
  int endlessSeedOverride = -1;                         // below 0: none
  engine::Ref<LevelTimeline> levelTimeline;
  engine::Ref<engine::Light> SunLight;  // null: the first light directly below the level

  // ---- set-up
  void Setup(Row<DRace> raceData, int seed);
  // For a fixed track; measured from the player's start position.
  void CalculateTrackDistanceValues(engine::Vector3 playerSpawnLocation);
  int LevelID() const { return levelID; }
  const std::vector<NODE_ID>& spawn_designID() const { return spawnIds; }
  const std::vector<NODE_ID>& end_designID() const { return endIds; }
  const std::vector<NODE_ID>& story_designID() const { return storyIds; }
  void AddScriptedSequenceFromTrackpiece(engine::Ref<KovraEngine::ScriptedSequence> sequence) {
    _scriptedSequences.push_back(sequence);
  }
  void AddTriggerableSetPieceFromTrackpiece(engine::Ref<KovraEngine::TriggerableSetPiece> setPiece) {
    _triggableSetPieces.push_back(setPiece);
  }
  void AddNodeTriggerFromTrackpiece(engine::Ref<NodeTriggerer> trigger) { _nodeTriggers.push_back(trigger); }

  // ---- positions; null, and an error in the log, if none is left
  using Node = engine::Ref<GenericEventNode>;
  Node getNextSpawnPoint();  // in order; doesn't change the list
  Node getSpawnPointByIndex(int index, SpawnPointOptions options = {});
  Node getNextTakedownSpawnPoint();
  engine::Ref<engine::Transform> GetFinishLine() const;
  void SetEndNode(Node node) { endNode = node; }
  void ResetFinish(engine::Ref<KovraEngine::DriftCar> car);  // the car will cross the finish line again

  // ---- queries
  bool IsEndless() const;
  engine::Ref<KovraEngine::TrackPiece> FirstPiece() const;  // the first piece that still exists; null: a level of one piece
  BIOME StartPieceBiome() const;
  BIOME LastPieceBiome() const;
  BIOME StartBiome() const { return startRaceBiomeOverride != BIOME::NA ? startRaceBiomeOverride : StartPieceBiome(); }
  BIOME EndBiome() const { return endRaceBiomeOverride != BIOME::NA ? endRaceBiomeOverride : LastPieceBiome(); }
  engine::Ref<LevelActorManager> ActorManager() const { return _actorManager; }
  float EndNodeDistanceValue() const { return endNodeDistance; }  // length of the race in m
  // If there is no ground below the starting point, also searches from further up: the point may lie under the road.
  bool TryGetGroundHeightAt(engine::Vector3 worldPoint, float& groundY, GroundSearch search) const;
  // Searches only once, from yAddBuffer m above the point.
  std::optional<float> getGroundHeightAt(engine::Vector3 worldPoint, float yAddBuffer) const;
  void SetPositionAtDistance(engine::Ref<engine::Transform> t, float distance) const;  // on the driving line

  // ---- triggers and time
  void TriggerEventByID(const std::string& inID, Node sourceNode);
  void GenericNodeTrigger(GenericEventNode& node, const TriggerData& triggerData);
  void PlayLevelTimeline();
  void PauseLevelTimeline();
  void StopLevelTimeline();

  // ---- the driving line
  void doPrevNodeChainLinking(engine::Ref<AISteeringNode> baseNode);  // sets the links to previous nodes, and the directions
  void CalculateNodeChain(engine::Ref<AISteeringNode> baseNode);      // measures the line from that node on, including branches
  static void accumulateNodeDistance(AISteeringNode& node);

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtDestruction() override;

  // ---- not called by the game yet
  Node getRandomSpawnPoint();  // removed from the list, as in the next two functions
  Node getRandomTakedownSpawnPoint();
  int NumFreeSpawnPoints() const { return int(_spawnPoints.size()); }
  void ResetSpawnpointInidex() { _spawnPointIndex = 0; }
  void RemovePlayerSpawnNodes();
  Node GetFinishLineNode() const;
  engine::Ref<engine::Transform> GetPositionSpawnJustBeforeFinishLine() const;  // null unless the finish is a start position, too
  float GetCumulativeTrackLength() const;                                       // in m; for an endless track, the part that exists
  void ResetByID(const std::string& inID);

 private:
  void ReportStrayPieces();
  void GatherNodes();
  void FindSun();
  void MeasureRace();
  void ReportMissingLine() const;
  Node RemoveNode(std::vector<Node>& list, size_t index);

  Row<DRace> _raceData;
  int levelID = 0;
  std::vector<NODE_ID> spawnIds;  // active in the race, like the next two
  std::vector<NODE_ID> endIds;
  std::vector<NODE_ID> storyIds;
  engine::Ref<AISteeringNode> raceStart;  // of a fixed track
  engine::Ref<AISteeringNode> raceEnd;    // of a fixed track
  float endNodeDistance = 1;
  std::vector<Node> _spawnPoints;
  std::vector<Node> _takedownSpawnPoints;
  size_t _spawnPointIndex = 0;
  Node endNode;
  std::vector<engine::Ref<KovraEngine::ScriptedSequence>> _scriptedSequences;
  std::vector<engine::Ref<KovraEngine::TriggerableSetPiece>> _triggableSetPieces;
  std::vector<engine::Ref<NodeTriggerer>> _nodeTriggers;
  engine::Ref<LevelActorManager> _actorManager;
};
