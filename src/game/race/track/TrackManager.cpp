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

void TrackManager::CancelPlacement() {
  StopRoutines();
  _asyncPending = false;
  if (pieceInPlacing) pieceInPlacing->object->Destroy();  // the piece isn't connected to the track yet
  pieceInPlacing = nullptr;
}

void TrackManager::AtDestruction() {
  TrackPieceAdded.RemoveAll();
  for (Piece piece : _activeTrackPieces)
    if (piece) piece->object->Destroy();
  GamePlayResourceCache::Clear();
}

// ---- frames

void TrackManager::EachFrame() {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  if (race && player) {
    currentTrackPiece = player->CurrentTrackPiece();
    nextTrackPiece = player->NextTrackPiece();
    const bool isPlayerFilmed = race->Camera() && race->Camera()->cameraSubject == player;
    if (isColorGradingLerping && isPlayerFilmed) ApplyTrackPieceGrading(currentTrackPiece, player);
  }
  if (IsFixed()) return;
  if (race && NeedToLoadMoreTrack() && !_asyncPending) AddPieceAhead();
  RemovePiecesBehind();
}

void TrackManager::AddPieceAhead() {
  if (_activeTrackPieces.empty()) return;
  const bool canContinue = !FollowersOfLastPiece().empty() || !overrideTrackPieces.empty();  // override pieces follow in turn
  if (!canContinue) {
    if (NeedToLoadMoreTrackErrorLogged) return;
    NeedToLoadMoreTrackErrorLogged = true;
    const std::string storyID = GameEngine::currentRace.Get() ? GameEngine::currentRace->StoryID : "";
    return engine::LogError("TrackManager::Update:cannot add trackpiece because the current piece: [" +
        LastTrackPiece()->object->name + "] has no followon pieces with StoryDesignID:[" + storyID + "]");
  }
  _lastTrackPieceTemplateName = getNextTrackpieceTemplateID();
  if (!_lastTrackPieceTemplateName.empty()) AddTrackPieceAsync(_lastTrackPieceTemplateName);
  NeedToLoadMoreTrackErrorLogged = false;
}

void TrackManager::RemovePiecesBehind() {
  constexpr float removalDistance = 1500;  // m behind the player
  if (_activeTrackPieces.empty()) return;
  TrackPiece& rearmost = *_activeTrackPieces.front();
  if (rearmost.Exit->Position().z >= GameEngine::CarPosition().z - removalDistance) return;
  rearmost.object->Destroy();
  _activeTrackPieces.erase(_activeTrackPieces.begin());
  if (!_activeTrackPieces.empty()) _activeTrackPieces.front()->ArmRespawnGate();  // keeps players from driving back off the road
}

// ---- lookups

Ref<engine::SceneObject> TrackManager::DynamicObjects() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  return race && race->Level() && race->Level()->trackManager ? race->Level()->trackManager->Dynamic : nullptr;
}

float TrackManager::ZReachRequired() const {
  constexpr float margin = 250, defaultViewDistance = 500;  // m
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  return GameEngine::CarPosition().z + (race ? race->ViewDistance() : defaultViewDistance) + margin;
}

TrackManager::Piece TrackManager::PieceAt(float z) const {
  for (Piece piece : _activeTrackPieces)
    if (piece && piece->Entrance->Position().z < z && z < piece->Exit->Position().z) return piece;
  return nullptr;
}

void TrackManager::ToggleCullingGroupsForActiveTrackPieces(bool toggleOn) {
  for (Piece piece : _activeTrackPieces) piece->ToggleCullingGroup(toggleOn);
}

// ---- moving the world's origin

// Adjusts stored positions after the world has moved.
void TrackManager::UpdateTracks(Vector3 offset) {
  _currentZReach -= offset.z;
  if (_entraceSnapPosition) *_entraceSnapPosition -= DzMath::Horizontal(offset);
  for (Piece piece : _activeTrackPieces) piece->GenerateCullingGroupsAsync();
}

// ---- not called by the game yet

void TrackManager::Clear() {
  CancelPlacement();
  for (Piece piece : _activeTrackPieces)
    if (piece) piece->object->Destroy();
  _activeTrackPieces.clear();
  _cpNum = _tpIndex = _numPiecesOnCurrentBiome = 0;
  _trackDistanceCumulative = _currentZReach = 0;
  _lastTrackPieceTemplateName.clear();
  _entraceSnapPosition.reset();
  isQuickTest = false;
}

TrackManager::Piece TrackManager::GetTrackPieceAheadOfPlayer() const {
  const float z = GameEngine::CarPosition().z;
  constexpr float viewDistanceShare = .75f;
  const Piece pieceAhead = PieceAt(z + viewDistanceShare * GameEngine::Instance()->ViewDistance());
  return pieceAhead ? pieceAhead : PieceAt(z);
}

void TrackManager::MoveTracks(Vector3 offset) {
  CurrentOffest = offset;
  for (Piece piece : _activeTrackPieces) {
    engine::Transform& transform = *piece->object->Transform();
    transform.SetPosition(transform.Position() - DzMath::Horizontal(offset));
    piece->GenerateCullingGroupsAsync();
  }
}

}  // namespace KovraEngine
