#pragma once
#include "core/pooling/PooledManager.h"
#include "engine/core/Transform.h"
#include "game/race/session/EndRaceSequences.h"
#include "game/race/track/LevelController.h"
#include "game/race/traffic/TrafficNode.h"

class DistanceCheckPoint;
class DQuality;
namespace engine {
class Renderer;
class TimelineDirector;
}  // namespace engine

namespace KovraEngine {

class RSCameraRig;
class TrackPieceCulling;
class TrackResources;

// A pose at which cars come back.
class RespawnNode : public engine::Component {};

// A stretch of road between two cross-sections that fit each other. The track manager puts one behind the other along z;
// a piece knows which may follow it, gathers its nodes, makes its triggers its own, and watches the player pass.
class TrackPiece : public PooledObject {
 public:
  TrackPiece();
  ~TrackPiece() override;

  // ---- set in the piece
  engine::Ref<engine::Transform> Entrance, Exit;        // the next piece's entrance comes to this one's exit
  BIOME coreBiome = BIOME::NA, outroBiome = BIOME::NA;  // the second: where a transition leads
  bool preventBiomeTransition = false;                  // no transition follows while its biome is the current one
  bool CanConectToBiomeTransition = true;
  COLORGRADE_ENVIRONMENT gradeOverride = COLORGRADE_ENVIRONMENT::None;
  std::string prerollPieceIDOverride;  // stands behind it when a track starts with it
  using Ids = std::vector<std::string>;
  Ids FollowonPieceIDs;
  Ids FollowonPieceIDs_storyB, FollowonPieceIDs_storyC, FollowonPieceIDs_storyD, FollowonPieceIDs_storyE, FollowonPieceIDs_storyJ,
      FollowonPieceIDs_storyR, FollowonPieceIDs_storyS, FollowonPieceIDs_storyW,
      FollowonPieceIDs_storyX;                                   // for levels with such a story
  std::vector<engine::Ref<engine::Renderer>> wetSurfaceLookups;  // shine in the rain
  engine::Ref<TrackResources> resourceObjects;
  engine::Ref<engine::TimelineDirector> RSDirector;  // of rolling starts: a timeline, or a camera's path
  engine::Ref<KovraEngine::RSCameraRig> RSCameraRig;
  engine::Ref<engine::Transform> respawnNodes;  // above its respawn nodes, if it has any
  int difficulty = 0;
  float parTimeSecondsBadCar = 0;  // 0: by its length
  float DailyEndlessTrafficDensityP = 1;
  EndRaceSequences endRaceSequences;  // for races that end on it
  bool difficultyModifiersAreCumulative = true;
  bool IsMasterCullingGroupEnabled = false;  // nothing touches it while the camera is far
  Ids uncombinerPaths;                       // resources: things that were joined, as they were before

  // ---- set by the track manager
  int tpIndex = 0;  // how many were placed before it
  engine::Ref<TrackPiece> nextTrackPiece, prevTrackPiece;
  bool isDistanceModeCheckpoint = false, isHealthRestoreCheckpoint = false;
  bool isReady = false, trackPieceManaged = false;

  const Ids& GetFollowOnPieces(NODE_ID inID, bool useSafeDefault) const;
  // index below 0: of all, in one list
  const Ids& GetFollowOnPieces(const std::vector<NODE_ID>& ids, int index, bool useSafeDefault);
  std::string PrerollPieceID() const;  // empty: none
  const std::vector<engine::Ref<AISteeringNode>>& aiNodes() const { return _aiNodes; }
  const std::vector<engine::Ref<TrafficNode>>& trafficNodes() const { return _trafficNodes; }
  engine::Ref<AISteeringNode> firstAINode() const;  // by z
  engine::Ref<AISteeringNode> finalAINode() const;
  float GetFullLength() const;  // m along its nodes
  float ParTimeBadCar() const;  // s
  engine::Ref<DistanceCheckPoint> DistanceCheckpoint() const { return _distanceCheckpoint; }

  // What its resources hold for a difficulty, a race, a quality, and for all; each at once, or over some frames.
  void EnableDifficultyModifier(int to);
  void EnableStoryObjects(Row<DRace> race);
  void EnableQualityModifier(Row<DQuality> quality);
  void EnableCustomObjects();
  engine::Routine EnableDifficultyModifierAsync(int to);
  engine::Routine EnableStoryObjectsAsync(Row<DRace> race);
  engine::Routine EnableQualityModifierAsync(Row<DQuality> quality);
  engine::Routine EnableCustomObjectsAsync();
  void BindCheckpoint(engine::Ref<DistanceCheckPoint> checkpointInstance);
  void RunMaterialSwapsForActiveGrade(bool forceWetWeather);
  void PostProcess();                                  // once: gives its triggers the piece's number, and makes the level know them
  void ArmRespawnGate() { _respawnGateArmed = true; }  // it is the last one left: nobody drives back beyond it
  void ToggleCullingGroup(bool toggleOn);              // off: all of it is drawn, wherever the camera is
  void BuildStaticBatch();                             // for those who make it: joins what stands still, by material
  void GenerateCullingGroupsAsync() { ToggleCullingGroup(true); }  // anew, since it has moved

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;

 private:
  void LinkResets();
  std::vector<engine::Ref<AISteeringNode>> _aiNodes;
  std::vector<engine::Ref<TrafficNode>> _trafficNodes;
  engine::Ref<DistanceCheckPoint> _distanceCheckpoint;
  void UpdateCulling(GameEngine& race);
  bool IsCullingGroupEnabled = true;
  std::unique_ptr<TrackPieceCulling> culling;
  Ids tempFollowOnPieceIds;
  bool _respawnGateArmed = false, _playerDidCrossEntrance = false;
};

}  // namespace KovraEngine
