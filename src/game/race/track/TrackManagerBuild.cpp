#include "core/DzTools.h"
#include "core/Layers.h"
#include "engine/physics/Collider.h"
#include "engine/storage/Resources.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/TrackManager.h"
#include "game/race/track/TrackPreroll.h"

using engine::Inactive, engine::LogError, engine::Ref, engine::SceneObject, engine::Scope, engine::Vector3;

namespace KovraEngine {

void TrackManager::BuildInitialTrack() {
  if (!usesSeed) RandomNorv::InitState();  // otherwise, NextPieceSeed sets a seed before each piece is chosen
  _checkpointTimerBuffer = checkpointInterval;
  _checkpointAccumulativeBuffer = 0;
  if (BuildQuickTestTrack()) return;
  const bool canBeRandom = !StartingPieceIDList.empty() && finiteFixedRandomPieceCount > 1;
  if (useFiniteFixedRandomArrangement && canBeRandom) return BuildFiniteRandomTrack();
  if (useFixedTrackSet) return BuildFixedTrack();
  BuildEndlessTrack();
}

static std::vector<Ref<GenericEventNode>> EventNodesOf(const TrackPiece& piece) {
  return piece.object->All<GenericEventNode>(Scope::Descendants, Inactive::Include);
}

static bool IsStartPosition(const Ref<GenericEventNode>& node) { return node->nodeType == NODE_TYPE::spawnPoint; }

// ---- a test track

// Creates start positions on a piece that has none, since normally no race starts on it: two side by side at each node of the
// driving line. The positions of takedown targets are further ahead.
static void AddStartPositions(const TrackPiece& piece, NODE_ID id) {
  constexpr int startRows = 4;
  constexpr int targetRows = 3;
  constexpr float sideOffset = 3.6f;  // m from the driving line
  std::vector<Ref<AISteeringNode>> rows;
  for (Ref<AISteeringNode> node = piece.firstAINode(); node && rows.size() < startRows + targetRows; node = node->nextNode)
    rows.push_back(node);

  // Cars take the positions in the order of their creation, so the front row comes first.
  for (int row = int(rows.size()) - 1; row >= 0; --row) {
    const engine::Transform& lineNode = *rows[size_t(row)]->object->Transform();
    for (float offset : {-sideOffset, sideOffset}) {
      const Ref<GenericEventNode> start = SceneObject::Create("start", piece.object)->Add<GenericEventNode>();
      start->object->Transform()->SetPositionAndRotation(lineNode.Position() + lineNode.Right() * offset, lineNode.Rotation());
      start->nodeType = row < startRows ? NODE_TYPE::spawnPoint : NODE_TYPE::takedownSpawnPoint;
      start->nodeID = id;
    }
  }
}

// Start positions and finishes have ids, and a race lists those that are active. Without a list, A is active.
static NODE_ID FirstId(const std::vector<NODE_ID>& ids) { return ids.empty() ? NODE_ID::A : ids.front(); }

bool TrackManager::BuildQuickTestTrack() {
  if (quicktestTrack.id.empty()) return false;
  for (int i = 0; i < std::max(quicktestTrack.count, 1); ++i) AddTrackPiece(quicktestTrack.id);
  if (_activeTrackPieces.empty()) return false;
  isQuickTest = true;
  const TrackPiece& first = *_activeTrackPieces.front();
  const Ref<LevelController> level = Level();
  if (level && std::ranges::none_of(EventNodesOf(first), IsStartPosition))
    AddStartPositions(first, FirstId(level->spawn_designID()));
  SetFixedTrackEnd(LastTrackPiece());
  return true;
}

// ---- fixed tracks

// Builds a track of ten random pieces. Only the race tester uses such tracks.
void TrackManager::BuildFiniteRandomTrack() {
  constexpr int pieceCount = 10;
  if (usesSeed) RandomNorv::InitState(masterSeed);
  CreatePreroll(AddTrackPiece(DzTools::getRandomElementFromList(StartingPieceIDList)));
  for (int i = 1; i < pieceCount && LastTrackPiece(); ++i) AddTrackPiece(ChooseNextPieceOfRandomTrack());

  const Piece last = LastTrackPiece();
  SetFixedTrackEnd(last);
  const bool repeatsLastPiece = fixedTrackPostrollID.empty() && last;
  AddPostroll(repeatsLastPiece ? last->object->name : fixedTrackPostrollID);
}

void TrackManager::BuildFixedTrack() {
  if (!isConfiguredCorrectlyForFixedTrack()) return LogError("TrackManager::BuildInitialTrack### TRACK FAILED, see above.");
  CreatePreroll(AddTrackPiece(fixedTrackPieceIDSequence[0]));
  // If the race needs a random track, but none could be built for lack of start pieces, only the first piece is used.
  const size_t pieceCount = useFiniteFixedRandomArrangement ? 1 : fixedTrackPieceIDSequence.size();
  for (size_t i = 1; i < pieceCount; ++i) {
    const int difficultyOverride = i < manualDifficultyOverrides.size() ? manualDifficultyOverrides[i] : 0;
    AddTrackPiece(fixedTrackPieceIDSequence[i], std::max(uniformMinimumDifficulty, difficultyOverride));
  }
  SetFixedTrackEnd(LastTrackPiece());
  AddPostroll(fixedTrackPostrollID);

  // Cars start only on the first piece.
  for (size_t i = 1; i < _activeTrackPieces.size(); ++i)
    for (const Ref<GenericEventNode>& node : EventNodesOf(*_activeTrackPieces[i]))
      if (IsStartPosition(node)) node->Destroy();
}

bool TrackManager::isConfiguredCorrectlyForFixedTrack() const {
  // The texts of these messages are fixed, including the misspelt word.
  const std::string failure = "TrackManager::isConfiguredCorrectlyForFixedTrack ### Fixed track configured incorrectly - ";
  const bool hasEnoughPieces = fixedTrackPieceIDSequence.size() >= 2;
  const bool hasPostroll = !fixedTrackPostrollID.empty();
  if (!hasEnoughPieces) LogError(failure + "not enogub pieces in list (minimum 2)");
  if (!hasPostroll) LogError(failure + "fixedTrackPostroll is missing");
  return hasEnoughPieces && hasPostroll;
}

// ---- endless tracks

void TrackManager::BuildEndlessTrack() {
  constexpr int maxInitialPieces = 102;  // enough for any view distance; more pieces are only needed if they have no length
  AddOpeningPieces();
  if (!CanContinue()) return LogError("no piece templates were supplied for the track manager");
  for (int i = 0; NeedToLoadMoreTrack(); ++i) {
    if (i == maxInitialPieces) return LogError("### Something went wrong building the initial track pieces.");
    const std::string id = getNextTrackpieceTemplateID();
    if (id.empty()) return;
    _lastTrackPieceTemplateName = id;
    AddTrackPiece(id);
  }
}

void TrackManager::AddOpeningPieces() {
  for (const std::string& id : ChooseOpeningPieces()) {
    _lastTrackPieceTemplateName = id;
    const Piece piece = AddTrackPiece(id);
    const bool isFirst = piece && _activeTrackPieces.size() == 1;
    if (!isFirst) continue;
    _currentBiome = piece->coreBiome;
    CreatePreroll(piece);
  }
}

// ---- start and end

// Removes all nodes except the positions for respawning: driving line and events would count as part of the race's track.
static void RemoveNodesFromPreroll(SceneObject& preroll) {
  for (const Ref<GenericEventNode>& node : preroll.All<GenericEventNode>(Scope::Descendants, Inactive::Include))
    if (node && node->nodeType != NODE_TYPE::playerRespawn) node->object->Destroy();
  for (const Ref<AISteeringNode>& node : preroll.All<AISteeringNode>(Scope::Descendants, Inactive::Include))
    if (node) node->object->Destroy();
}

// Creates the road behind the start, which ends at the first piece's entrance.
void TrackManager::CreatePreroll(Piece firstPiece) {
  if (!firstPiece) return;
  const std::string id = fixedTrackPrerollID.empty() ? firstPiece->PrerollPieceID() : fixedTrackPrerollID;
  const Ref<TrackPreroll> prefab = id.empty() ? nullptr : engine::Resources::Load<TrackPreroll>(getFullPath(id));
  if (!prefab) return;
  const Ref<TrackPreroll> preroll = createObj<TrackPreroll>(prefab);
  preroll->object->SetParent(firstPiece->object);
  RemoveNodesFromPreroll(*preroll->object);

  engine::Transform& transform = *preroll->object->Transform();
  const Vector3 entrance = firstPiece->Entrance->Position();
  transform.SetPosition(entrance);
  if (preroll->snapAnchor) transform.SetPosition(transform.Position() + entrance - preroll->snapAnchor->Position());
}

void TrackManager::SetFixedTrackEnd(Piece lastPiece) {
  constexpr float endLineDistance = 12.5f;  // m beyond the last node
  // Size in m along the road, upwards, and across the road; in this order, since the finish line is turned by 90°. It is so large
  // because cars may fly, or drive beside the road.
  const Vector3 endLineSize(25, 250, 250);
  const Ref<AISteeringNode> lastNode = lastPiece ? lastPiece->finalAINode() : nullptr;
  if (!lastNode) return LogError("### ERROR Creating Fixed Track, last trackpiece has no final AI node");

  const Ref<SceneObject> endLine = SceneObject::Create("End Line", lastPiece->object);
  endLine->layer = Layers::EngineCollectable;
  endLine->Transform()->SetPositionAndRotation(
      lastNode->Position() + engine::Vector3Forward * endLineDistance, engine::Euler(0, -90, 0));
  const Ref<engine::BoxCollider> box = endLine->Add<engine::BoxCollider>();
  box->SetSize(endLineSize);
  box->SetTrigger(true);

  const Ref<LevelController> level = Level();
  const Ref<GenericEventNode> node = endLine->Add<GenericEventNode>();
  node->nodeType = NODE_TYPE::endpoint;
  node->nodeID = level ? FirstId(level->end_designID()) : NODE_ID::A;
  node->TriggerOnAnyCar = true;
  if (level) level->SetEndNode(node);
}

// Adds road beyond the end line.
void TrackManager::AddPostroll(const std::string& id) {
  constexpr int maxCount = 10;
  const int count = std::min(fixedTrackPostrollRepeatCount, maxCount);
  for (int i = 0; i < count; ++i) AddTrackPiece(id);
}

}  // namespace KovraEngine
