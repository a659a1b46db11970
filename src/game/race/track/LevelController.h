#pragma once
#include <optional>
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

// Kinds of surroundings.
ENUM(BIOME, NA = -1, LA_downtown = 1, LA_freeway, LA_tunnel, LA_River, LA_Industrial, LA_Quarry, LA_raised_freeway, Siberia_Snow,
    Siberia_Road, Siberia_Bunker, Siberia_holder1, Siberia_holder2, Siberia_holder3, LA_docks, X = 99999)

// The root of a level. The race controller makes it, lets it set itself up for a race, and then asks it for places, ground
// and distances. It knows the track, gathers the marked places that count in the race, and starts what triggers name.
//   LevelController.cpp    set-up, places, the race's distance, ground
//   LevelTriggers.cpp      what an id sets off; the timeline
//   NodeChain.cpp          links the driving line and measures it
class LevelController : public engine::Component {
 public:
  // ---- set in the level
  std::string trackShowCaseTemplate;                                           // shown before the race
  BIOME startRaceBiomeOverride = BIOME::NA, endRaceBiomeOverride = BIOME::NA;  // of the intro's and the outro's scenes
  COLORGRADE_ENVIRONMENT colorGradeEnvironment = COLORGRADE_ENVIRONMENT::None;
  engine::Ref<KovraEngine::CinematicCutscene> cinematicIntro;
  bool destroyCinematicIntroOnComplete = true;
  engine::Ref<engine::ParticleSystem> airParticles;                     // off in tunnels
  bool hollywoodEnabled = true;                                         // slow motion for great moments
  float hollyWoodChanceMultiplier = 1, hollyWoodRepetitionBuffer = 10;  // share refused; s
  bool SnapSpawnsToGround = true;
  float BufferInitialSparks = 2;       // s of driving before landings make sparks and noise
  engine::Vector3 initialVelocity{0};  // m/s, of cars as they are set up
  float initialGearSpeed = 0;
  bool IgnoreClassFrictionTraits = false;
  KovraEngine::LevelEndDelay levelEndDelay;
  // Each flag puts the level's own share of the range in place of the car's stat.
  bool OverrideCarSpeed = false, OverrideCarAccel = false, OverrideCarHandling = false, OverrideCarBoost = false,
       OverrideCarArmour = false, OverrideHittingPower = false;
  float CPSpeedP = 0, CPAccelP = 0, CPHandlingP = 0, CPBoostSpeedP = 0, CPBoostDurationP = 0, CPArmourP = 0, CPHittingPowerP = 0;
  engine::Ref<KovraEngine::ScriptedSequence> overrideIntroSequence;
  engine::Ref<KovraEngine::TrackManager> trackManager;  // none: a level of one piece
  int endlessSeedOverride = -1;                         // below 0: none
  engine::Ref<LevelTimeline> levelTimeline;
  engine::Ref<engine::Light> SunLight;  // none: the first light right below the level

  // ---- set-up
  void Setup(Row<DRace> raceData, int seed);
  void CalculateTrackDistanceValues(engine::Vector3 playerSpawnLocation);  // of a fixed track, from the player's place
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

  // ---- places; none, and an error in the log, when they have run out
  using Node = engine::Ref<GenericEventNode>;
  Node getNextSpawnPoint();  // in order, the list stays
  Node getSpawnPointByIndex(int index, bool removePointFromList);
  Node getRandomSpawnPoint();  // taken from the list, as the next two
  Node getNextTakedownSpawnPoint();
  Node getRandomTakedownSpawnPoint();
  int NumFreeSpawnPoints() const { return int(_spawnPoints.size()); }
  void ResetSpawnpointInidex() { _spawnPointIndex = 0; }
  void RemovePlayerSpawnNodes();
  Node GetFinishLineNode() const;
  engine::Ref<engine::Transform> GetFinishLine() const;
  void SetEndNode(Node node) { endNode = node; }
  void ForgetFinish(engine::Ref<KovraEngine::DriftCar> car);  // it will come to the line again
  engine::Ref<engine::Transform> GetPositionSpawnJustBeforeFinishLine() const;

  // ---- questions
  bool IsEndless() const;
  engine::Ref<KovraEngine::TrackPiece> FirstPiece() const;  // that stands now; none: a level of one piece
  BIOME StartPieceBiome() const;
  BIOME LastPieceBiome() const;
  BIOME StartBiome() const { return startRaceBiomeOverride != BIOME::NA ? startRaceBiomeOverride : StartPieceBiome(); }
  BIOME EndBiome() const { return endRaceBiomeOverride != BIOME::NA ? endRaceBiomeOverride : LastPieceBiome(); }
  engine::Ref<LevelActorManager> ActorManager() const { return _actorManager; }
  float EndNodeDistanceValue() const { return endNodeDistance; }  // m that the race is long
  float GetCumulativeTrackLength() const;                         // m; of an endless track as far as it stands
  bool TryGetGroundHeightAt(engine::Vector3 worldPoint, float& groundY, float heightOffset) const;
  std::optional<float> getGroundHeightAt(engine::Vector3 worldPoint, float yAddBuffer) const;
  void SetPositionAtDistance(engine::Ref<engine::Transform> t, float distance) const;  // on the driving line

  // ---- triggers and time
  void TriggerEventByID(const std::string& inID, Node sourceNode);
  void ResetByID(const std::string& inID);
  void GenericNodeTrigger(GenericEventNode& node, const TriggerData& triggerData);
  void PlayLevelTimeline();
  void PauseLevelTimeline();
  void StopLevelTimeline();

  // ---- the driving line
  void doPrevNodeChainLinking(engine::Ref<AISteeringNode> baseNode);  // fills in the ways back, and the directions
  void CalculateNodeChain(engine::Ref<AISteeringNode> baseNode);      // measures the line from there on, with its branches
  static void accumulateNodeDistance(AISteeringNode& node);

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtDestruction() override;

 private:
  void ReportStrayPieces();
  void GatherNodes();
  void FindSun();
  void ReportMissingLine() const;
  Node Take(std::vector<Node>& list, size_t index);

  Row<DRace> _raceData;
  int levelID = 0;
  std::vector<NODE_ID> spawnIds, endIds, storyIds;  // that count in the race
  engine::Ref<AISteeringNode> raceStart, raceEnd;   // of a fixed track
  float endNodeDistance = 1;
  std::vector<Node> _spawnPoints, _takedownSpawnPoints;
  size_t _spawnPointIndex = 0;
  Node endNode;
  std::vector<engine::Ref<KovraEngine::ScriptedSequence>> _scriptedSequences;
  std::vector<engine::Ref<KovraEngine::TriggerableSetPiece>> _triggableSetPieces;
  std::vector<engine::Ref<NodeTriggerer>> _nodeTriggers;
  engine::Ref<LevelActorManager> _actorManager;
};
