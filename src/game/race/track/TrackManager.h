#pragma once
#include "core/pooling/PooledManager.h"
#include "engine/core/Event.h"
#include "engine/core/Routine.h"
#include "engine/core/Static.h"
#include "game/race/track/TrackPiece.h"

namespace KovraEngine {

class DriftCar;

// A piece that leads from one kind of surroundings into another.
struct TransitionReference {
  BIOME coreBiome = BIOME::NA, outroBiome = BIOME::NA;  // from, to
  std::string transitionName;
  void Declare(engine::Declaration& d);
};

// Builds a race's track out of pieces. A fixed track stands whole from the start: a listed sequence, ten drawn pieces, or one
// piece repeated for a test. An endless one grows ahead of the player's car, a piece at a time in the background, and
// drops what lies far behind.
//   TrackManager.cpp             frames, what stands where, colours, moving the world's middle
//   TrackManagerBuild.cpp        the track as the race begins: its kind, its end, the road behind the start
//   TrackManagerPlacement.cpp    loads a piece and joins it to the last
//   TrackManagerSelection.cpp    which piece comes next
class TrackManager : public ManagerBase {
 public:
  using Piece = engine::Ref<TrackPiece>;
  struct QuickTestTrack {
    std::string id;
    int count = 0;
  };
  static engine::Static<QuickTestTrack> quicktestTrack;                 // of developer tools: one piece, so many times
  static engine::Static<std::vector<std::string>> overrideTrackPieces;  // of developer tools: these in turn, and no others

  // ---- set in the level
  bool useFixedTrackSet = false;
  std::vector<std::string> fixedTrackPieceIDSequence;  // two at least
  std::string fixedTrackPrerollID;                     // empty: the first piece's own
  std::string fixedTrackPostrollID;                    // repeated beyond the end line
  int fixedTrackPostrollRepeatCount = 2;               // 10 at most
  int uniformMinimumDifficulty = 0;
  std::vector<int> manualDifficultyOverrides;  // by place in the sequence
  bool useFiniteFixedRandomArrangement = false;
  int finiteFixedRandomPieceCount = 10;        // above 1, or none is built; there are always ten
  std::vector<std::string> overridePieceList;  // what an endless track is drawn from; empty: each piece names its followers
  std::string avoidedPieces;                   // part of the names of those that an endless track goes without
  std::vector<std::string> StartingPieceIDList, InitialTrackSequenceForEndless;
  int numInitialPiecesForTDEndless = 1;  // copies of the start piece in a race for takedowns
  std::vector<TransitionReference> TransitionRefs;
  std::vector<BIOME> availableBiomes;
  int minPiecesToSwitchZones = 5, maxPiecesToSwitchZones = 5;
  std::vector<engine::Ref<AISteeringNode>> allAISteeringNodes;  // that belong to the level itself
  engine::Ref<engine::SceneObject> Dynamic;                     // explosions, projectiles and markers stand below it

  // ---- seeds
  void SetSeed(int seed);  // below 0: none, another track each time
  void UnsetSeed() { usesSeed = false; }
  bool UsesSeed() const { return usesSeed; }
  int MasterSeed() const { return masterSeed; }

  // ---- the track
  void BuildInitialTrack();
  void Clear();
  Piece AddTrackPiece(const std::string& id, int difficultyOverride);  // none: there is no such piece
  void AddTrackPieceAsync(const std::string& id, int difficultyOverride);
  bool isConfiguredCorrectlyForFixedTrack() const;  // what is wrong is logged
  static std::string getFullPath(const std::string& id);
  engine::Event<Piece> TrackPieceAdded;

  bool IsFixed() const { return useFixedTrackSet || useFiniteFixedRandomArrangement || isQuickTest; }
  const std::vector<Piece>& ActiveTrackPieces() const { return _activeTrackPieces; }  // in track order
  Piece LastTrackPiece() const { return _activeTrackPieces.empty() ? nullptr : _activeTrackPieces.back(); }
  Piece ActiveCurrentTrackPiece() const { return currentTrackPiece; }  // the player's, and the one after it
  Piece NextActiveTrackPiece() const { return nextTrackPiece; }
  Piece GetTrackPieceUnderObject(engine::Ref<engine::SceneObject> what) const { return PieceAt(what->Transform()->Position().z); }
  Piece GetTrackPieceAheadOfPlayer() const;  // far off, but in view
  bool NeedToLoadMoreTrack() const { return _currentZReach < ZReachRequired(); }
  bool IsColorGradingLerping() const { return isColorGradingLerping; }
  bool IsFlaggedForGlobalMovement() const { return flaggedForMovement; }  // the world's middle is far behind

  void ProcessCarsForTrackPiece(Piece trackPiece);  // tells every car of its driving line
  void ProcessCarsForAllTrackPieces();
  void ToggleCullingGroupsForActiveTrackPieces(bool toggleOn);
  void ApplyColorGrading();
  void ApplyTrackPieceGrading(Piece trackPiece, float progress);  // 0 at its entrance, 1 at its exit
  void ApplyTrackPieceGrading(Piece trackPiece, engine::Ref<DriftCar> car);
  void UpdateTracks(engine::Vector3 offset);                 // the world has moved by that much
  void MoveTracks(engine::Vector3 offset);                   // moves the pieces themselves
  static engine::Ref<engine::SceneObject> DynamicObjects();  // `Dynamic` of the race that runs; none without one

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;
  void AtDisable() override;
  void AtDestruction() override;

 private:
  // What is known of a piece while it is being placed.
  struct Placement {
    Piece piece, previous;
    float difficulty = 0, length = 0;  // length: m from its entrance to its exit
    engine::Ref<AISteeringNode> previousEnd;
    engine::Ref<TrafficNode> lastForward, lastOncoming;
  };

  // TrackManagerBuild.cpp
  bool BuildQuickTestTrack();
  void AddStartingPlaces(TrackPiece& on);
  void BuildFiniteRandomTrack();
  void BuildFixedTrack();
  void BuildEndlessTrack();
  bool BeginEndlessTrack();
  void AddPostroll();
  void SetFixedTrackEnd(Piece lastPiece);
  void CreatePreroll(Piece tp);

  // TrackManagerPlacement.cpp
  engine::Routine LoadTrackPieceAsync(std::string path, int difficultyOverride);
  Placement Place(Piece piece, int difficultyOverride);
  void Join(Placement& p);
  void SnapToEnd(Placement& p);
  void SetDifficulty(Placement& p, int difficultyOverride);
  void FindEndsOfLast(Placement& p);
  void JoinDrivingLine(Placement& p);
  void Append(Placement& p);
  void JoinTraffic(Placement& p);
  bool NeedsCheckpoint(Placement& p);
  void PlaceCheckpoint(Placement& p);
  void FinishPlacement(Placement& p);
  bool CanUseAdaptiveDifficulty() const;
  float ComputeAdaptiveDifficulty(float distance, int difficultyOverride) const;  // m of track so far

  // TrackManagerSelection.cpp
  std::string getNextTrackpieceTemplateID();                                      // empty: none
  std::string switchBiomeViaTransitionTemplate(Piece fromPiece, BIOME newBiome);  // empty: none
  std::string FirstPiece();
  std::string ChooseFollower();
  const TrackPiece::Ids& FollowersOfLast() const;
  int PieceSeed();
  template <class T> const T& Draw(const std::vector<T>& list);  // by the next piece seed, if there is a seed

  // TrackManager.cpp
  float ZReachRequired() const;
  Piece PieceAt(float z) const;
  void GrowAhead();
  void DropBehind();

  std::vector<Piece> _activeTrackPieces;
  std::optional<engine::Vector3> _entraceSnapPosition;  // where the next entrance goes
  float _currentZReach = 0;                             // m
  float _trackDistanceCumulative = 0;                   // m, of all pieces placed
  int _tpIndex = 0;
  Piece currentTrackPiece, nextTrackPiece;
  Piece pieceInPlacing;  // in the background
  bool _asyncPending = false, isQuickTest = false, NeedToLoadMoreTrackErrorLogged = false, isColorGradingLerping = false,
       flaggedForMovement = false;
  engine::Vector3 CurrentOffest{0};

  std::string _lastTrackPieceTemplateName;
  std::map<std::string, int> _repetitionTracker;  // how many choices ago each piece was chosen
  BIOME _currentBiome = BIOME::LA_downtown;
  int _numPiecesOnCurrentBiome = 0;
  bool usesSeed = false;
  int masterSeed = 0, trackSeedIndex = 0;
  size_t nextPieceIndexOverride = 0;

  float _checkpointTimerBuffer = 30, _checkpointAccumulativeBuffer = 0;  // s to the next gate, and spent so far
  int _cpNum = 0;                                                        // gates since the last one that repairs
};

}  // namespace KovraEngine
