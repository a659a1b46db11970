#include "core/DzTools.h"
#include "core/Layers.h"
#include "engine/physics/Collider.h"
#include "engine/storage/Resources.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/TrackManager.h"
#include "game/race/track/TrackPreroll.h"

using engine::LogError, engine::Scope, engine::Ref, engine::SceneObject, engine::Vector3;

namespace KovraEngine {

void TrackManager::BuildInitialTrack() {
  if (!usesSeed) RandomNorv::InitState();  // otherwise, NextPieceSeed sets a seed before each piece is chosen
  _checkpointTimerBuffer = checkpointInterval;
  _checkpointAccumulativeBuffer = 0;
  if (!quicktestTrack.id.empty() && BuildQuickTestTrack()) return;
  const bool canBeRandom = !StartingPieceIDList.empty() && finiteFixedRandomPieceCount > 1;
  if (useFiniteFixedRandomArrangement && canBeRandom) return BuildFiniteRandomTrack();
  if (useFixedTrackSet) return BuildFixedTrack();
  BuildEndlessTrack();
}

bool TrackManager::BuildQuickTestTrack() {
  for (int i = 0; i < std::max(quicktestTrack.count, 1); ++i) AddTrackPiece(quicktestTrack.id);
  if (!LastTrackPiece()) return false;
  isQuickTest = true;
  AddStartPositions(*_activeTrackPieces.front());
  SetFixedTrackEnd(LastTrackPiece());
  return true;
}

// Most pieces have no start positions, since no race starts on them. Creates two side by side at each node of the driving line,
// with the positions of takedown targets further ahead.
void TrackManager::AddStartPositions(TrackPiece& piece) {
  constexpr float sideOffset = 3.6f;  // m
  constexpr size_t rows = 4, targetRows = 3;
  const Ref<LevelController> level = object->Get<LevelController>(Scope::Ancestors, engine::Inactive::Include);
  const auto isStart = [](const Ref<GenericEventNode>& node) { return node->nodeType == NODE_TYPE::spawnPoint; };
  if (!level || std::ranges::any_of(piece.object->All<GenericEventNode>(Scope::Descendants, engine::Inactive::Include), isStart))
    return;
  std::vector<Ref<AISteeringNode>> nodes;
  for (Ref<AISteeringNode> node = piece.firstAINode(); node && nodes.size() < rows + targetRows; node = node->nextNode)
    nodes.push_back(node);
  const NODE_ID id = level->spawn_designID().empty() ? NODE_ID::A : level->spawn_designID().front();
  for (size_t i = nodes.size(); i-- > 0;)  // from the front backwards, since cars take the positions in this order
    for (float side : {-sideOffset, sideOffset}) {
      const engine::Transform& nodeTransform = *nodes[i]->object->Transform();
      const Ref<GenericEventNode> startNode = SceneObject::Create("start", piece.object)->Add<GenericEventNode>();
      startNode->object->Transform()->SetPositionAndRotation(
          nodeTransform.Position() + nodeTransform.Right() * side, nodeTransform.Rotation());
      startNode->nodeType = i >= rows ? NODE_TYPE::takedownSpawnPoint : NODE_TYPE::spawnPoint;
      startNode->nodeID = id;
    }
}

// Builds a track of ten random pieces. Only the race tester uses such tracks.
void TrackManager::BuildFiniteRandomTrack() {
  constexpr int pieceCount = 10;
  constexpr float transitionChance = .25f;
  if (usesSeed) RandomNorv::InitState(masterSeed);
  Piece last = AddTrackPiece(DzTools::getRandomElementFromList(StartingPieceIDList));
  CreatePreroll(last);
  for (int i = 1; i < pieceCount && last; ++i) {
    _currentBiome = last->outroBiome != BIOME::NA ? last->outroBiome : last->coreBiome;
    std::string id;
    if (RandomNorv::Value() < transitionChance && !TransitionRefs.empty()) id = switchBiomeViaTransitionTemplate(last, BIOME::NA);
    constexpr NODE_ID story = NODE_ID::D;  // whatever the race's story is, so that a seed always gives the same track
    const TrackPiece::Ids& followers = last->GetFollowOnPieces(story, {.useSafeDefault = true});
    if (id.empty() && !followers.empty()) id = DzTools::getRandomElementFromList(followers);
    if (Piece next = AddTrackPiece(id)) last = next;
  }
  SetFixedTrackEnd(last);
  AddPostroll(fixedTrackPostrollID.empty() && last ? last->object->name : fixedTrackPostrollID);
}

// Removes the start positions of a later piece, since cars start only on the first piece.
static void RemoveStartPositions(const TrackPiece& piece) {
  for (const Ref<GenericEventNode>& node : piece.object->All<GenericEventNode>(Scope::Descendants, engine::Inactive::Include))
    if (node->nodeType == NODE_TYPE::spawnPoint) node->Destroy();
}

void TrackManager::BuildFixedTrack() {
  if (!isConfiguredCorrectlyForFixedTrack()) return LogError("TrackManager::BuildInitialTrack### TRACK FAILED, see above.");
  CreatePreroll(AddTrackPiece(fixedTrackPieceIDSequence[0]));
  // A random track without start pieces can't be built: it consists only of the first piece of the fixed list.
  const size_t pieceCount = useFiniteFixedRandomArrangement ? 1 : fixedTrackPieceIDSequence.size();
  for (size_t i = 1; i < pieceCount; ++i) {
    const int difficultyOverride = i < manualDifficultyOverrides.size() ? manualDifficultyOverrides[i] : 0;
    AddTrackPiece(fixedTrackPieceIDSequence[i], std::max(uniformMinimumDifficulty, difficultyOverride));
  }
  SetFixedTrackEnd(LastTrackPiece());
  AddPostroll(fixedTrackPostrollID);
  for (size_t i = 1; i < _activeTrackPieces.size(); ++i) RemoveStartPositions(*_activeTrackPieces[i]);
}

bool TrackManager::isConfiguredCorrectlyForFixedTrack() const {
  // The texts of these messages are fixed, including the misspelt word.
  const std::string failure = "TrackManager::isConfiguredCorrectlyForFixedTrack ### Fixed track configured incorrectly - ";
  const bool hasEnoughPieces = fixedTrackPieceIDSequence.size() >= 2, hasPostroll = !fixedTrackPostrollID.empty();
  if (!hasEnoughPieces) LogError(failure + "not enogub pieces in list (minimum 2)");
  if (!hasPostroll) LogError(failure + "fixedTrackPostroll is missing");
  return hasEnoughPieces && hasPostroll;
}

// Adds road beyond the end line.
void TrackManager::AddPostroll(const std::string& id) {
  constexpr int maxCount = 10;
  const int count = std::min(fixedTrackPostrollRepeatCount, maxCount);
  for (int i = 0; i < count; ++i) AddTrackPiece(id);
}

void TrackManager::BuildEndlessTrack() {
  constexpr int maxInitialPieces = 102;  // enough for any view distance; more pieces are only needed if they have no length
  if (!StartEndlessTrack()) return LogError("no piece templates were supplied for the track manager");
  for (int i = 0; NeedToLoadMoreTrack(); ++i) {
    if (i == maxInitialPieces) return LogError("### Something went wrong building the initial track pieces.");
    const std::string id = getNextTrackpieceTemplateID();
    if (id.empty()) return;
    _lastTrackPieceTemplateName = id;
    AddTrackPiece(id);
  }
}

// Returns true if the track exists and can be continued.
bool TrackManager::StartEndlessTrack() {
  std::vector<std::string> openingPieces = std::exchange(InitialTrackSequenceForEndless, {});  // each id is used once
  if (openingPieces.empty()) {
    const std::string startPiece = ChooseFirstPiece();
    const bool isTakedownMode = GameEngine::IsInstantiated() && GameEngine::Instance()->IsTakedownMode();
    const int count = isTakedownMode ? std::max(numInitialPiecesForTDEndless, 1) : 1;
    if (startPiece.empty()) LogError("Starting piece is null");
    else openingPieces.assign(size_t(count), startPiece);
  }
  for (const std::string& id : openingPieces) {
    _lastTrackPieceTemplateName = id;
    const bool isFirst = _activeTrackPieces.empty();
    Piece piece = AddTrackPiece(id);
    if (!piece || !isFirst) continue;
    _currentBiome = piece->coreBiome;
    CreatePreroll(piece);
  }
  return LastTrackPiece() && (!FollowersOfLastPiece().empty() || !overrideTrackPieces.empty());
}

// ---- start and end

void TrackManager::SetFixedTrackEnd(Piece lastPiece) {
  constexpr float endLineDistance = 12.5f;  // m beyond the last node
  // Size in m along the road, upwards, and across the road; in this order, since the finish line is turned by 90°. It is so large
  // because cars may fly, or drive beside the road.
  const Vector3 endLineSize(25, 250, 250);
  Ref<AISteeringNode> lastNode = lastPiece ? lastPiece->finalAINode() : nullptr;
  if (!lastNode) return LogError("### ERROR Creating Fixed Track, last trackpiece has no final AI node");
  Ref<LevelController> level = object->Get<LevelController>(Scope::Ancestors, engine::Inactive::Include);
  Ref<SceneObject> endLine = SceneObject::Create("End Line", lastPiece->object);
  endLine->layer = Layers::EngineCollectable;
  endLine->Transform()->SetPositionAndRotation(
      lastNode->Position() + engine::Vector3Forward * endLineDistance, engine::Euler(0, -90, 0));
  Ref<engine::BoxCollider> box = endLine->Add<engine::BoxCollider>();
  box->SetSize(endLineSize);
  box->SetTrigger(true);

  Ref<GenericEventNode> node = endLine->Add<GenericEventNode>();
  node->nodeType = NODE_TYPE::endpoint;
  node->nodeID = level && !level->end_designID().empty() ? level->end_designID().front() : NODE_ID::A;
  node->TriggerOnAnyCar = true;
  if (level) level->SetEndNode(node);
}

// Creates the road behind the start. Of its nodes, only the positions for respawning remain: driving line and events would count as
// part of the race's track.
void TrackManager::CreatePreroll(Piece piece) {
  std::string id = fixedTrackPrerollID;
  if (id.empty() && piece) id = piece->PrerollPieceID();
  // The template of the road behind the start is stored in the same folders as those of the track pieces.
  Ref<TrackPreroll> prefab = id.empty() ? nullptr : engine::Resources::Load<TrackPreroll>(getFullPath(id));
  if (!prefab || !piece) return;
  Ref<TrackPreroll> preroll = createObj<TrackPreroll>(prefab);
  preroll->object->SetParent(piece->object);
  // TrackPreroll has already removed its active event nodes, but not the inactive ones.
  for (Ref<GenericEventNode> node : preroll->object->All<GenericEventNode>(Scope::Descendants, engine::Inactive::Include))
    if (node && node->nodeType != NODE_TYPE::playerRespawn) node->object->Destroy();
  for (Ref<AISteeringNode> node : preroll->object->All<AISteeringNode>(Scope::Descendants, engine::Inactive::Include))
    if (node) node->object->Destroy();

  engine::Transform& transform = *preroll->object->Transform();
  const Vector3 entrance = piece->Entrance ? piece->Entrance->Position() : piece->object->Transform()->Position();
  transform.SetPosition(entrance);
  // Joins the end of this road, where its anchor is, to the first piece's entrance.
  if (preroll->snapAnchor && piece->Entrance)
    transform.SetPosition(transform.Position() + entrance - preroll->snapAnchor->Position());
}

}  // namespace KovraEngine
