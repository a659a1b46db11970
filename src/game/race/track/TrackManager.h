#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>
#include "core/pooling/ManagerBase.h"
#include "engine/core/Event.h"
#include "engine/core/Routine.h"
#include "engine/core/Static.h"
#include "game/race/track/TrackPiece.h"

namespace KovraEngine {

class DriftCar;

// A piece that leads from one biome, a type of environment, to another.
struct TransitionReference {
  BIOME coreBiome = BIOME::NA;   // from
  BIOME outroBiome = BIOME::NA;  // to
  std::string transitionName;
  void Declare(engine::Declaration& d);
};

// Builds a race's track from pieces. A fixed track is complete from the start: a listed sequence, ten random pieces, or one
// repeated piece for a test. An endless track grows ahead of the player's car, one piece at a time in the background, and removes
// pieces far behind.
//   TrackManager.cpp             frame updates, lookups, moving the world's origin
//   TrackManagerBuild.cpp        the track at the start of a race: its type, its end, the road behind the start
//   TrackManagerSelection.cpp    choosing the next piece
//   TrackManagerPlacement.cpp    loading a piece, and joining it to the last one
//   TrackManagerCheckpoints.cpp  checkpoints of endless distance races
//   TrackManagerGrading.cpp      colours of the track, and of single pieces
class TrackManager : public ManagerBase {
 public:
  using Piece = engine::Ref<TrackPiece>;

  static engine::Ref<TrackManager> OfRace();                 // the track of the current race; null without one
  static engine::Ref<engine::SceneObject> DynamicObjects();  // `Dynamic` of the current race; null without one

  // ---- set in levels
  engine::Ref<engine::SceneObject> Dynamic;  // parent of explosions, projectiles and markers; created if the level has none

  // ---- set in levels with a fixed track
  bool useFixedTrackSet = false;
  std::vector<std::string> fixedTrackPieceIDSequence;  // ids of the track's pieces; at least two
  std::string fixedTrackPostrollID;                    // repeated beyond the end line

  // ---- set in levels with an endless track
  std::vector<std::string> StartingPieceIDList;  // one is chosen at random
  int numInitialPiecesForTDEndless = 1;          // number of start pieces in a takedown race
  std::string avoidedPieces;                     // pieces whose names contain this text aren't used; empty: all are used
  std::vector<BIOME> availableBiomes;
  std::vector<TransitionReference> TransitionRefs;

  // ---- set by the race tester
  struct QuickTestTrack {
    std::string id;
    int count = 0;
  };
  static engine::Static<QuickTestTrack> quicktestTrack;                 // the track repeats one piece; empty id: no test
  static engine::Static<std::vector<std::string>> overrideTrackPieces;  // the track has only these pieces, in turn
  bool useFiniteFixedRandomArrangement = false;                         // a fixed track of ten random pieces
  // Each piece of an endless track is drawn from this list. If it is empty, each piece lists its successors.
  std::vector<std::string> overridePieceList;

  // ---- not used by levels yet
  std::string fixedTrackPrerollID;                              // piece behind the start; empty: the first piece's own
  int fixedTrackPostrollRepeatCount = 2;                        // number of pieces beyond the end line; at most 10
  int uniformMinimumDifficulty = 0;                             // lowest difficulty of all pieces of a fixed track
  std::vector<int> manualDifficultyOverrides;                   // lowest difficulty of each piece in fixedTrackPieceIDSequence
  int finiteFixedRandomPieceCount = 10;                         // 1 or less: no random track; above 1: always ten pieces
  std::vector<std::string> InitialTrackSequenceForEndless;      // used instead of StartingPieceIDList
  int minPiecesToSwitchZones = 5;                               // after more pieces than this, the biome can change
  int maxPiecesToSwitchZones = 5;                               // after more pieces than this, it changes at the next opportunity
  std::vector<engine::Ref<AISteeringNode>> allAISteeringNodes;  // nodes of the level itself, not of its pieces

  // ---- set-up, called by the level
  void SetSeed(int seed);  // below 0: no seed, so that each track is different
  bool UsesSeed() const { return usesSeed; }
  int MasterSeed() const { return masterSeed; }
  void BuildInitialTrack();
  bool isConfiguredCorrectlyForFixedTrack() const;  // logs what is wrong

  // ---- adding pieces
  static std::string getFullPath(const std::string& id);  // path of the piece's template
  // difficultyOverride: on a fixed track, the piece's difficulty; on an endless one, where the difficulty rises with the distance,
  // its minimum.
  Piece AddTrackPiece(const std::string& id, int difficultyOverride = 0);  // null if there is no such piece
  void AddTrackPieceAsync(const std::string& id, int difficultyOverride = 0);
  engine::Event<Piece> TrackPieceAdded;  // sent when a piece is complete

  // ---- queries
  bool IsFixed() const { return useFixedTrackSet || useFiniteFixedRandomArrangement || isQuickTest; }
  const std::vector<Piece>& ActiveTrackPieces() const { return _activeTrackPieces; }  // in driving order
  Piece LastTrackPiece() const { return _activeTrackPieces.empty() ? nullptr : _activeTrackPieces.back(); }
  Piece ActiveCurrentTrackPiece() const { return currentTrackPiece; }  // under the player
  Piece GetTrackPieceUnderObject(engine::Ref<engine::SceneObject> sceneObject) const {
    return PieceAt(sceneObject->Transform()->Position().z);
  }
  bool NeedToLoadMoreTrack() const { return _currentZReach < ZReachRequired(); }

  // ---- changes of existing pieces
  void ProcessCarsForTrackPiece(Piece trackPiece);  // gives the piece's driving line to every car
  void ProcessCarsForAllTrackPieces();
  void ToggleCullingGroupsForActiveTrackPieces(bool toggleOn);
  // Adjusts stored positions after the world has moved. offset: the position that has become its origin.
  void UpdateTracks(engine::Vector3 offset);

  // ---- colours, see TrackManagerGrading.cpp
  // Returns true once a piece with colours of its own has been placed: the colours then blend along the track.
  bool IsColorGradingLerping() const { return isColorGradingLerping; }
  void ApplyColorGrading();
  void ApplyTrackPieceGrading(Piece trackPiece, float progress);             // progress: 0 at the entrance, 1 at the exit
  void ApplyTrackPieceGrading(Piece trackPiece, engine::Ref<DriftCar> car);  // by the car's position on the piece

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;
  void AtDisable() override;
  void AtDestruction() override;

  // ---- not called by the game yet
  void Clear();  // removes all pieces; recent pieces are still avoided afterwards
  void UnsetSeed() { usesSeed = false; }
  Piece NextActiveTrackPiece() const { return nextTrackPiece; }           // the piece after the one under the player
  Piece GetTrackPieceAheadOfPlayer() const;                               // far ahead, but visible
  bool IsFlaggedForGlobalMovement() const { return flaggedForMovement; }  // the track is far from the world's origin
  void MoveTracks(engine::Vector3 offset);                                // moves the pieces themselves

 private:
  // ---- TrackManager.cpp
  engine::Ref<LevelController> Level() const;  // the level that the track belongs to
  float ZReachRequired() const;
  Piece PieceAt(float z) const;
  void AddPieceAhead();
  void ReportMissingFollowers();  // logs the error only once, until another piece is added
  void RemovePiecesBehind();
  void CancelPlacement();  // destroys the piece that is being added in the background

  // ---- TrackManagerBuild.cpp
  bool BuildQuickTestTrack();  // false if there is no such test, or no such piece
  void BuildFiniteRandomTrack();
  void BuildFixedTrack();
  void BuildEndlessTrack();
  void AddOpeningPieces();
  void CreatePreroll(Piece firstPiece);
  void SetFixedTrackEnd(Piece lastPiece);
  void AddPostroll(const std::string& id);

  // ---- TrackManagerSelection.cpp. The functions that choose also remember their choice; "": none is possible.
  std::vector<std::string> ChooseOpeningPieces();
  std::string getNextTrackpieceTemplateID();
  std::string ChooseNextPiece();
  std::string ChooseNextPieceOfRandomTrack();
  std::string switchBiomeViaTransitionTemplate();  // returns a piece that leads to another biome
  BIOME ChooseNextBiome();                         // NA: there is no transition
  bool DrawBiomeSwitch() const;
  std::vector<std::string> TransitionsTo(BIOME biome) const;
  const TrackPiece::Ids& FollowersOfLastPiece() const;
  bool CanContinue() const;
  void RemoveRecentPieces(TrackPiece::Ids& candidates) const;
  int NextPieceSeed();
  template <class T> const T& ChooseRandom(const std::vector<T>& list);  // uses the next piece seed, if there is a seed

  // ---- TrackManagerPlacement.cpp
  engine::Routine LoadTrackPieceAsync(std::string path, int difficultyOverride);
  void SnapToLastPiece(TrackPiece& piece) const;
  int DifficultyOf(const TrackPiece& piece, int difficultyOverride) const;
  bool CanUseAdaptiveDifficulty() const;
  int ComputeAdaptiveDifficulty(float distance, int difficultyOverride) const;  // distance: m of track so far
  void ConnectPiece(Piece piece, int difficulty);
  void JoinDrivingLine(const TrackPiece& piece, Piece previous) const;
  void AppendPiece(Piece piece);
  void FinishPlacement(Piece piece);

  // ---- TrackManagerCheckpoints.cpp
  void AddCheckpointIfDue(TrackPiece& piece);
  void PlaceCheckpoint(TrackPiece& piece);

  // ---- the pieces that exist
  std::vector<Piece> _activeTrackPieces;
  Piece currentTrackPiece;  // under the player
  Piece nextTrackPiece;
  bool isQuickTest = false;
  bool isColorGradingLerping = false;  // see IsColorGradingLerping

  // ---- the place of the next piece
  std::optional<engine::Vector3> _entraceSnapPosition;  // position of its entrance; empty before the first piece
  float _currentZReach = 0;                             // z in m up to which the track exists
  float _trackDistanceCumulative = 0;                   // m, of all pieces placed
  int _tpIndex = 0;                                     // number of pieces placed so far
  bool flaggedForMovement = false;                      // requests a move of the world's origin; not implemented yet
  engine::Vector3 CurrentOffest{0};                     // distance by which MoveTracks last moved the pieces; 0 so far

  // ---- a piece that is being added in the background
  bool _asyncPending = false;  // a piece is being loaded or placed
  Piece pieceInPlacing;        // null while it is being loaded, and once it is connected to the track

  // ---- the choice of pieces
  bool usesSeed = false;
  int masterSeed = 0;
  int trackSeedIndex = 0;
  std::string _lastTrackPieceTemplateName;
  std::map<std::string, int> _repetitionTracker;  // number of choices since each piece was chosen
  BIOME _currentBiome = BIOME::LA_downtown;
  int _numPiecesOnCurrentBiome = 0;
  size_t nextPieceIndexOverride = 0;            // next index in overrideTrackPieces
  bool NeedToLoadMoreTrackErrorLogged = false;  // it has been reported that no piece can follow

  // ---- checkpoints; see TrackManagerCheckpoints.cpp for the times that are counted
  static constexpr float checkpointInterval = 30;     // s
  float _checkpointTimerBuffer = checkpointInterval;  // s until the next checkpoint
  float _checkpointAccumulativeBuffer = 0;            // sum of the times counted for all pieces, in s
  int _cpNum = 0;                                     // number of checkpoints since the last one that repairs the car
};

}  // namespace KovraEngine
