#include "game/race/track/TrackManager.h"
#include "core/DzMath.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/boot/GamePlayResourceCache.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(TrackManager);

engine::Static<TrackManager::QuickTestTrack> TrackManager::quicktestTrack;
engine::Static<std::vector<std::string>> TrackManager::overrideTrackPieces;

static constexpr float lookAheadMargin = 250, removalDistance = 1500;  // m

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

void TrackManager::AtDisable() {
  StopRoutines();
  _asyncPending = false;
  if (pieceInPlacing) pieceInPlacing->object->Destroy();  // not connected to anything yet
  pieceInPlacing = nullptr;
}

void TrackManager::AtDestruction() {
  TrackPieceAdded.RemoveAll();
  for (Piece piece : _activeTrackPieces)
    if (piece) piece->object->Destroy();
  GamePlayResourceCache::Clear();
}

void TrackManager::Clear() {
  StopRoutines();
  if (pieceInPlacing) pieceInPlacing->object->Destroy();
  for (Piece piece : _activeTrackPieces)
    if (piece) piece->object->Destroy();
  _activeTrackPieces.clear();
  _cpNum = _tpIndex = _numPiecesOnCurrentBiome = 0;
  _trackDistanceCumulative = _currentZReach = 0;
  _lastTrackPieceTemplateName.clear();
  _entraceSnapPosition.reset();
  _asyncPending = isQuickTest = false;
}

// ---- frames

void TrackManager::EachFrame() {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  if (race && player) {
    currentTrackPiece = player->CurrentTrackPiece();
    nextTrackPiece = player->NextTrackPiece();
    if (isColorGradingLerping && race->Camera() && race->Camera()->cameraSubject == player)
      ApplyTrackPieceGrading(currentTrackPiece, player);
  }
  if (IsFixed()) return;
  if (race && NeedToLoadMoreTrack() && !_asyncPending) AddPieceAhead();
  RemovePiecesBehind();
}

void TrackManager::AddPieceAhead() {
  if (_activeTrackPieces.empty()) return;
  if (FollowersOfLastPiece().empty() && overrideTrackPieces.empty()) {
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
  if (_activeTrackPieces.empty() || _activeTrackPieces.front()->Exit->Position().z >= GameEngine::CarPosition().z - removalDistance)
    return;
  _activeTrackPieces.front()->object->Destroy();
  _activeTrackPieces.erase(_activeTrackPieces.begin());
  if (!_activeTrackPieces.empty()) _activeTrackPieces.front()->ArmRespawnGate();
}

// ---- lookups

Ref<engine::SceneObject> TrackManager::DynamicObjects() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  return race && race->Level() && race->Level()->trackManager ? race->Level()->trackManager->Dynamic : nullptr;
}

float TrackManager::ZReachRequired() const {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  return GameEngine::CarPosition().z + (race ? race->ViewDistance() : 500) + lookAheadMargin;
}

TrackManager::Piece TrackManager::PieceAt(float z) const {
  for (Piece piece : _activeTrackPieces)
    if (piece && piece->Entrance->Position().z < z && z < piece->Exit->Position().z) return piece;
  return nullptr;
}

TrackManager::Piece TrackManager::GetTrackPieceAheadOfPlayer() const {
  const float z = GameEngine::CarPosition().z;
  constexpr float share = .75f;  // of the view distance
  Piece pieceAhead = PieceAt(z + share * GameEngine::Instance()->ViewDistance());
  return pieceAhead ? pieceAhead : PieceAt(z);
}

void TrackManager::ToggleCullingGroupsForActiveTrackPieces(bool toggleOn) {
  for (Piece piece : _activeTrackPieces) piece->ToggleCullingGroup(toggleOn);
}

// ---- colour grading

void TrackManager::ApplyColorGrading() {
  for (Piece piece : _activeTrackPieces) piece->RunMaterialSwapsForActiveGrade();
}

void TrackManager::ApplyTrackPieceGrading(Piece trackPiece, Ref<DriftCar> car) {
  if (!trackPiece || !car) return;
  const float entrance = trackPiece->Entrance->Position().z, exit = trackPiece->Exit->Position().z;
  ApplyTrackPieceGrading(trackPiece, engine::Clamp01((car->object->Transform()->Position().z - entrance) / (exit - entrance)));
}

// The level's own scheme remains the current one throughout. Pieces with their own scheme are blended in and out.
void TrackManager::ApplyTrackPieceGrading(Piece trackPiece, float progress) {
  if (!trackPiece || !ColorGradeManager::IsInstantiated()) return;
  constexpr COLORGRADE_ENVIRONMENT none = COLORGRADE_ENVIRONMENT::None;
  ColorGradeManager& gradeManager = *ColorGradeManager::Instance();
  const COLORGRADE_ENVIRONMENT levelScheme = gradeManager.CurrentEnvironment(), ownScheme = trackPiece->gradeOverride;
  const bool hasNext = bool(trackPiece->nextTrackPiece);
  const COLORGRADE_ENVIRONMENT nextScheme = hasNext ? trackPiece->nextTrackPiece->gradeOverride : none;
  auto applyOwnScheme = [&](bool force) {
    gradeManager.ApplyScheme(ownScheme, {.forceUpdate = force});
    gradeManager.SetEnvironment(levelScheme);
  };
  if (ownScheme == none) {
    if (nextScheme != none) {
      gradeManager.ApplyScheme(levelScheme, {.forceUpdate = true});
      gradeManager.LerpScheme(nextScheme, progress);
    }
  } else if (!hasNext || nextScheme == ownScheme) applyOwnScheme(/*force=*/false);
  else if (nextScheme != none) {
    applyOwnScheme(/*force=*/true);
    gradeManager.LerpScheme(nextScheme, progress);
  } else {
    // A scheme that only this piece has is blended in up to the middle of the piece, and then out again.
    const bool isIsolated = trackPiece->prevTrackPiece && trackPiece->prevTrackPiece->gradeOverride == none;
    gradeManager.ApplyScheme(levelScheme, {.forceUpdate = true});
    gradeManager.LerpScheme(ownScheme, isIsolated && progress < .5f ? progress : 1 - progress);
  }
}

// ---- moving the world's origin

void TrackManager::UpdateTracks(Vector3 offset) {
  if (_entraceSnapPosition) *_entraceSnapPosition -= DzMath::Horizontal(offset);
  for (Piece piece : _activeTrackPieces) piece->ToggleCullingGroup(/*toggleOn=*/false);
  for (Piece piece : _activeTrackPieces) piece->GenerateCullingGroupsAsync();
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
