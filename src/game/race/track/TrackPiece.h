#pragma once
#include <memory>
#include <string>
#include <vector>
#include "core/pooling/PooledObject.h"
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

struct FollowOnOptions {
  bool useSafeDefault = true;  // returns FollowonPieceIDs if the story's own list is empty
};

// A position at which cars respawn.
class RespawnNode : public engine::Component {};

// A stretch of road between two matching cross-sections. The track manager places pieces one after another along z. A piece knows
// which ones can follow, collects its nodes, gives its triggers unique ids, and detects when the player passes.
//   TrackPiece.cpp          successors, driving line, resources, culling, checkpoints
//   TrackPieceTriggers.cpp  ids of triggers, and what a respawn resets
//   TrackPieceMeshes.cpp    wet surfaces, and merging of meshes
class TrackPiece : public PooledObject {
 public:
  using Ids = std::vector<std::string>;

  TrackPiece();
  ~TrackPiece() override;

  // ---- set in the piece
  engine::Ref<engine::Transform> Entrance;  // placed at the exit of the previous piece
  engine::Ref<engine::Transform> Exit;
  BIOME coreBiome = BIOME::NA;
  BIOME outroBiome = BIOME::NA;        // the biome to which a transition leads
  std::string prerollPieceIDOverride;  // piece behind the start if a track begins with this piece; empty: that of the biome
  Ids FollowonPieceIDs;                // pieces that can follow
  // Pieces that can follow in levels with one of these stories (see NodeID.h); empty: FollowonPieceIDs applies, as in all other
  // stories.
  Ids FollowonPieceIDs_storyB;
  Ids FollowonPieceIDs_storyC;
  Ids FollowonPieceIDs_storyD;
  Ids FollowonPieceIDs_storyE;
  Ids FollowonPieceIDs_storyJ;
  Ids FollowonPieceIDs_storyR;
  Ids FollowonPieceIDs_storyS;
  Ids FollowonPieceIDs_storyW;
  Ids FollowonPieceIDs_storyX;
  std::vector<engine::Ref<engine::Renderer>> wetSurfaceLookups;  // surfaces that shine in the rain
  engine::Ref<TrackResources> resourceObjects;                   // objects that exist only in some races or at some qualities
  engine::Ref<engine::TimelineDirector> RSDirector;              // timeline that shows a rolling start; null: RSCameraRig shows it
  engine::Ref<KovraEngine::RSCameraRig> RSCameraRig;
  engine::Ref<engine::Transform> respawnNodes;  // parent of the respawn nodes, which every piece needs
  float parTimeSecondsBadCar = 0;               // time of a slow car in s; 0: derived from the length
  float DailyEndlessTrafficDensityP = 1;        // factor on how often traffic cars appear, in all races

  // ---- not used by pieces yet
  COLORGRADE_ENVIRONMENT gradeOverride = COLORGRADE_ENVIRONMENT::None;  // see TrackManagerGrading.cpp
  bool preventBiomeTransition = false;           // true: no transition to another biome follows while the track is in coreBiome
  bool CanConectToBiomeTransition = true;        // false: on an endless track, no transition follows at all
  int difficulty = 0;                            // 0: easy, 1: medium, 2: hard; only for analytics
  EndRaceSequences endRaceSequences;             // cutscenes for races that end on this piece
  bool difficultyModifiersAreCumulative = true;  // each difficulty includes the objects of the lower difficulties
  bool IsMasterCullingGroupEnabled = false;      // deactivates the colliders while the camera is far away
  Ids uncombinerPaths;                           // see KvTrackObjectCombinerArchive.cpp

  // ---- set by the track manager
  int tpIndex = 0;  // number of pieces placed before it
  engine::Ref<TrackPiece> nextTrackPiece;
  engine::Ref<TrackPiece> prevTrackPiece;
  bool isDistanceModeCheckpoint = false;   // has a checkpoint of an endless distance race
  bool isHealthRestoreCheckpoint = false;  // this checkpoint also repairs the car
  bool isReady = false;                    // true once the piece is part of the track, and reacts to the player
  bool trackPieceManaged = false;          // all of the piece's objects are loaded, so they can be culled

  // ---- other pieces
  const Ids& GetFollowOnPieces(NODE_ID inID, FollowOnOptions options = {}) const;  // pieces that can follow in this story
  std::string PrerollPieceID() const;                                              // piece behind the start; "": none

  // ---- driving line and traffic
  const std::vector<engine::Ref<AISteeringNode>>& aiNodes() const { return _aiNodes; }
  const std::vector<engine::Ref<TrafficNode>>& trafficNodes() const { return _trafficNodes; }
  engine::Ref<AISteeringNode> firstAINode() const;  // the node with the lowest z; null, and an error in the log, if there is none
  engine::Ref<AISteeringNode> finalAINode() const;  // the node with the highest z
  float GetFullLength() const;                      // m along the driving line
  float ParTimeBadCar() const;                      // time of a slow car in s

  // ---- optional objects, see TrackResources
  void EnableDifficultyModifier(int to);              // creates the objects for this difficulty
  void EnableStoryObjects(Row<DRace> race);           // creates the objects for the race's stories
  void EnableQualityModifier(Row<DQuality> quality);  // creates the objects for this graphics quality
  void EnableCustomObjects();                         // creates the objects that exist in all races
  // The same, but over several frames:
  engine::Routine EnableDifficultyModifierAsync(int to);
  engine::Routine EnableStoryObjectsAsync(Row<DRace> race);
  engine::Routine EnableQualityModifierAsync(Row<DQuality> quality);
  engine::Routine EnableCustomObjectsAsync();

  // ---- steps of the track manager
  // Makes the ids of the piece's triggers unique, and registers the triggers with the level. Call it only once.
  void PostProcess();
  void BindCheckpoint(engine::Ref<DistanceCheckPoint> checkpointInstance);  // places the gate at the entrance
  engine::Ref<DistanceCheckPoint> DistanceCheckpoint() const { return _distanceCheckpoint; }
  // Makes players respawn if they drive back onto this piece, because the track behind it has been removed.
  void ArmRespawnGate() { _respawnGateArmed = true; }

  // ---- looks
  void RunMaterialSwapsForActiveGrade();  // makes the road shine if it rains
  // On: hides objects outside of the camera's view, and measures them again in the next frame. Off: draws the whole piece.
  void ToggleCullingGroup(bool toggleOn);
  // Call this after moving the piece, so that the next frame measures its objects again.
  void GenerateCullingGroupsAsync() { ToggleCullingGroup(true); }

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;

  // ---- not called by the game yet
  // Returns the pieces that can follow in one of several stories; index below 0: in any of them.
  const Ids& GetFollowOnPieces(const std::vector<NODE_ID>& ids, int index, FollowOnOptions options);
  void RunMaterialSwapsForActiveGrade(bool forceWetWeather);  // forceWetWeather: also changes the race's weather
  void BuildStaticBatch();                                    // merges static objects by material

 private:
  void LinkResets();  // chooses what is reset when a car respawns on this piece
  void UpdateCulling(GameEngine& race);

  std::vector<engine::Ref<AISteeringNode>> _aiNodes;
  std::vector<engine::Ref<TrafficNode>> _trafficNodes;
  Ids tempFollowOnPieceIds;  // result of GetFollowOnPieces for several stories

  bool IsCullingGroupEnabled = true;           // see ToggleCullingGroup
  std::unique_ptr<TrackPieceCulling> culling;  // null while everything is drawn

  engine::Ref<DistanceCheckPoint> _distanceCheckpoint;
  bool _respawnGateArmed = false;
  bool _playerDidCrossEntrance = false;
};

}  // namespace KovraEngine
