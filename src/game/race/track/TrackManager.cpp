/*
 * Keeps an endless track in step with the player's car: each frame, it requests another piece when
 * the built road ends too close ahead, and removes the rearmost piece once it is far behind. Fixed
 * tracks skip both steps. Pieces are kept in driving order, so growth happens at the back of the
 * list and removal at the front. A single piece at a time is added in the background, guarded by a
 * pending flag that cancelling must clear. The lookups compare z positions, because the track runs
 * towards positive z.
 */
#include "game/race/track/TrackManager.h"
#include "core/DzMath.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/boot/GamePlayResourceCache.h"
#include "game/race/cameras/CarCamera.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(TrackManager);

engine::Static<TrackManager::QuickTestTrack> TrackManager::quicktestTrack;
engine::Static<std::vector<std::string>> TrackManager::overrideTrackPieces;

void TransitionReference::Declare(engine::Declaration& d) {
  FIELD(coreBiome);
  FIELD(outroBiome);
  FIELD(transitionName);
}

void TrackManager::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(useFixedTrackSet);
  FIELD(fixedTrackPieceIDSequence);
  FIELD(fixedTrackPrerollID);
  FIELD(fixedTrackPostrollID);
  FIELD(fixedTrackPostrollRepeatCount);
  FIELD(uniformMinimumDifficulty);
  FIELD(manualDifficultyOverrides);
  FIELD(useFiniteFixedRandomArrangement);
  FIELD(finiteFixedRandomPieceCount);
  FIELD(overridePieceList);
  FIELD(avoidedPieces);
  FIELD(StartingPieceIDList);
  FIELD(InitialTrackSequenceForEndless);
  FIELD(numInitialPiecesForTDEndless);
  FIELD(TransitionRefs);
  FIELD(availableBiomes);
  FIELD(minPiecesToSwitchZones);
  FIELD(maxPiecesToSwitchZones);
  FIELD(allAISteeringNodes);
  OPTIONAL(Dynamic);
}

void TrackManager::AtCreation() {
  if (!Dynamic) Dynamic = engine::SceneObject::Create("Dynamic", object);
}

void TrackManager::AtDisable() { CancelPlacement(); }

// The routine stops first, so that it can't go on working with a piece that is destroyed below.
// The pending flag must be cleared too, or EachFrame would never request another piece.
void TrackManager::CancelPlacement() {
  StopRoutines();
  _asyncPending = false;
  if (pieceInPlacing) pieceInPlacing->object->Destroy();  // the piece isn't connected to the track yet
  pieceInPlacing = nullptr;
}

void TrackManager::AtDestruction() {
  TrackPieceAdded.RemoveAll();
  for (const Piece& piece : _activeTrackPieces)
    if (piece) piece->object->Destroy();
  GamePlayResourceCache::Clear();
}

// ---- frames

void TrackManager::EachFrame() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  if (race && player) {
    currentTrackPiece = player->CurrentTrackPiece();
    nextTrackPiece = player->NextTrackPiece();
    const bool isPlayerFilmed = race->Camera() && race->Camera()->cameraSubject == player;
    if (isColorGradingLerping && isPlayerFilmed) ApplyTrackPieceGrading(currentTrackPiece, player);
  }

  // A fixed track is complete from the start, so it neither grows nor loses pieces here.
  if (IsFixed()) return;
  if (race && NeedToLoadMoreTrack() && !_asyncPending) AddPieceAhead();
  RemovePiecesBehind();
}

void TrackManager::AddPieceAhead() {
  // Without a piece there is nothing to continue from, and the error report below reads the last
  // piece's name.
  if (_activeTrackPieces.empty()) return;
  if (!CanContinue()) return ReportMissingFollowers();
  NeedToLoadMoreTrackErrorLogged = false;
  _lastTrackPieceTemplateName = getNextTrackpieceTemplateID();
  // An empty name means that no piece could be chosen. Nothing becomes pending then, so the next
  // frame tries again.
  if (!_lastTrackPieceTemplateName.empty()) AddTrackPieceAsync(_lastTrackPieceTemplateName);
}

void TrackManager::ReportMissingFollowers() {
  // Sets the flag and reads its old value in one step, so only the first of several failing frames
  // logs.
  const bool isReported = std::exchange(NeedToLoadMoreTrackErrorLogged, true);
  if (isReported) return;
  const std::string storyID = GameEngine::currentRace.Get() ? GameEngine::currentRace->StoryID : "";
  engine::LogError("TrackManager::Update:cannot add trackpiece because the current piece: [" + LastTrackPiece()->object->name +
      "] has no followon pieces with StoryDesignID:[" + storyID + "]");
}

// Removes at most one piece per call. With the player at z = 4000, the front piece goes once its
// exit lies below 2500.
void TrackManager::RemovePiecesBehind() {
  constexpr float removalDistance = 1500;  // m behind the player
  if (_activeTrackPieces.empty()) return;
  TrackPiece& rearmost = *_activeTrackPieces.front();
  const bool isFarBehind = rearmost.Exit->Position().z < GameEngine::CarPosition().z - removalDistance;
  if (!isFarBehind) return;
  rearmost.object->Destroy();
  _activeTrackPieces.erase(_activeTrackPieces.begin());
  if (!_activeTrackPieces.empty()) _activeTrackPieces.front()->ArmRespawnGate();  // keeps players from driving back off the road
}

// ---- lookups

Ref<TrackManager> TrackManager::OfRace() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  return race && race->Level() ? race->Level()->trackManager : nullptr;
}

Ref<engine::SceneObject> TrackManager::DynamicObjects() {
  const Ref<TrackManager> track = OfRace();
  return track ? track->Dynamic : nullptr;
}

Ref<LevelController> TrackManager::Level() const {
  return object->Get<LevelController>(engine::Scope::Ancestors, engine::Inactive::Include);
}

// Without a race, a car at z = 1000 needs road up to 1000 + 500 + 250 = 1750.
float TrackManager::ZReachRequired() const {
  constexpr float defaultViewDistance = 500;  // m
  constexpr float margin = 250;               // m beyond what is visible
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const float viewDistance = race ? race->ViewDistance() : defaultViewDistance;
  return GameEngine::CarPosition().z + viewDistance + margin;
}

// Both bounds are exclusive, and z may lie beyond the track, so callers must expect null.
TrackManager::Piece TrackManager::PieceAt(float z) const {
  for (const Piece& piece : _activeTrackPieces)
    if (piece && piece->Entrance->Position().z < z && z < piece->Exit->Position().z) return piece;
  return nullptr;
}

void TrackManager::ToggleCullingGroupsForActiveTrackPieces(bool toggleOn) {
  for (const Piece& piece : _activeTrackPieces) piece->ToggleCullingGroup(toggleOn);
}

// ---- moving the world's origin

void TrackManager::UpdateTracks(Vector3 offset) {
  // If the world's origin moves 1000 m ahead, a reach of 1800 becomes 800. The pieces' own
  // transforms aren't changed here.
  _currentZReach -= offset.z;
  if (_entraceSnapPosition) *_entraceSnapPosition -= DzMath::Horizontal(offset);
  for (const Piece& piece : _activeTrackPieces) piece->GenerateCullingGroupsAsync();
}

// ---- not called by the game yet

void TrackManager::Clear() {
  // Must come before the loop, which misses a piece that isn't in the list yet.
  CancelPlacement();
  for (const Piece& piece : _activeTrackPieces)
    if (piece) piece->object->Destroy();
  _activeTrackPieces.clear();
  _cpNum = _tpIndex = _numPiecesOnCurrentBiome = 0;
  _trackDistanceCumulative = _currentZReach = 0;
  _lastTrackPieceTemplateName.clear();
  _entraceSnapPosition.reset();
  isQuickTest = false;
}

TrackManager::Piece TrackManager::GetTrackPieceAheadOfPlayer() const {
  constexpr float viewDistanceShare = .75f;
  const float z = GameEngine::CarPosition().z;
  // With a view distance of 800 m, this looks 600 m ahead. If no piece is there, the one at the
  // car's position is returned.
  const Piece pieceAhead = PieceAt(z + viewDistanceShare * GameEngine::Instance()->ViewDistance());
  return pieceAhead ? pieceAhead : PieceAt(z);
}

// Shifts only the pieces. The stored reach and entrance position are adjusted by UpdateTracks.
void TrackManager::MoveTracks(Vector3 offset) {
  CurrentOffest = offset;
  for (const Piece& piece : _activeTrackPieces) {
    engine::Transform& transform = *piece->object->Transform();
    transform.SetPosition(transform.Position() - DzMath::Horizontal(offset));
    piece->GenerateCullingGroupsAsync();
  }
}

}  // namespace KovraEngine
