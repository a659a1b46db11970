#include "core/DzTools.h"
#include "engine/physics/Collider.h"
#include "engine/storage/Resources.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/TrackManager.h"
#include "game/race/track/TrackPreroll.h"

using engine::LogError, engine::Reach, engine::Ref, engine::SceneObject, engine::Vector3;

namespace KovraEngine {

static constexpr int maxInitialPieces = 102;  // of an endless track at the start of a race
static constexpr int randomPieceCount = 10, maxPostrollCount = 10;
static constexpr float transitionChance = .25f;
static constexpr float endLineDistance = 12.5f;  // m beyond the last node

void TrackManager::BuildInitialTrack() {
  if (!usesSeed) RandomNorv::InitState();
  _checkpointTimerBuffer = 30;
  _checkpointAccumulativeBuffer = 0;
  if (!quicktestTrack.id.empty() && BuildQuickTestTrack()) return;
  if (useFiniteFixedRandomArrangement && !StartingPieceIDList.empty() && finiteFixedRandomPieceCount > 1)
    return BuildFiniteRandomTrack();
  if (useFixedTrackSet) return BuildFixedTrack();
  BuildEndlessTrack();
}

bool TrackManager::BuildQuickTestTrack() {
  for (int i = 0; i < std::max(quicktestTrack.count, 1); ++i) AddTrackPiece(quicktestTrack.id, 0);
  if (!LastTrackPiece()) return false;
  isQuickTest = true;
  AddStartingPlaces(*_activeTrackPieces.front());
  SetFixedTrackEnd(LastTrackPiece());
  return true;
}

// Most pieces have no start positions, since no race starts on them. Creates two side by side at each node of the driving line,
// with the positions of takedown targets further ahead.
void TrackManager::AddStartingPlaces(TrackPiece& on) {
  constexpr float sideOffset = 3.6f;  // m
  constexpr size_t rows = 4, targetRows = 3;
  const Ref<LevelController> level = object->Get<LevelController>(Reach::Above, true);
  const auto isStart = [](const Ref<GenericEventNode>& node) { return node->nodeType == NODE_TYPE::spawnPoint; };
  if (!level || std::ranges::any_of(on.object->All<GenericEventNode>(Reach::Below, true), isStart)) return;
  std::vector<Ref<AISteeringNode>> line;
  for (Ref<AISteeringNode> node = on.firstAINode(); node && line.size() < rows + targetRows; node = node->nextNode)
    line.push_back(node);
  const NODE_ID id = level->spawn_designID().empty() ? NODE_ID::A : level->spawn_designID().front();
  for (size_t i = line.size(); i-- > 0;)  // the best position first
    for (float side : {-sideOffset, sideOffset}) {
      const engine::Transform& road = *line[i]->object->Transform();
      const Ref<GenericEventNode> place = SceneObject::Create("start", on.object)->Add<GenericEventNode>();
      place->object->Transform()->SetPositionAndRotation(road.Position() + road.Right() * side, road.Rotation());
      place->nodeType = i >= rows ? NODE_TYPE::takedownSpawnPoint : NODE_TYPE::spawnPoint;
      place->nodeID = id;
    }
}

void TrackManager::BuildFiniteRandomTrack() {
  if (usesSeed) RandomNorv::InitState(masterSeed);
  Piece last = AddTrackPiece(DzTools::getRandomElementFromList(StartingPieceIDList), 0);
  CreatePreroll(last);
  for (int i = 1; i < randomPieceCount && last; ++i) {
    _currentBiome = last->outroBiome != BIOME::NA ? last->outroBiome : last->coreBiome;
    std::string id;
    if (RandomNorv::Value() < transitionChance && !TransitionRefs.empty()) id = switchBiomeViaTransitionTemplate(last, BIOME::NA);
    const TrackPiece::Ids& followers = last->GetFollowOnPieces(NODE_ID::D, true);
    if (id.empty() && !followers.empty()) id = DzTools::getRandomElementFromList(followers);
    if (Piece next = AddTrackPiece(id, 0)) last = next;
  }
  SetFixedTrackEnd(last);
  if (fixedTrackPostrollID.empty() && last) fixedTrackPostrollID = last->object->name;
  AddPostroll();
}

void TrackManager::BuildFixedTrack() {
  if (!isConfiguredCorrectlyForFixedTrack()) return LogError("TrackManager::BuildInitialTrack### TRACK FAILED, see above.");
  CreatePreroll(AddTrackPiece(fixedTrackPieceIDSequence[0], 0));
  for (size_t i = 1; i < fixedTrackPieceIDSequence.size() && !useFiniteFixedRandomArrangement; ++i) {
    const int own = i < manualDifficultyOverrides.size() ? manualDifficultyOverrides[i] : 0;
    AddTrackPiece(fixedTrackPieceIDSequence[i], std::max(uniformMinimumDifficulty, own));
  }
  SetFixedTrackEnd(LastTrackPiece());
  AddPostroll();
  for (size_t i = 1; i < _activeTrackPieces.size(); ++i)  // cars start only on the first piece
    for (Ref<GenericEventNode> node : _activeTrackPieces[i]->object->All<GenericEventNode>(Reach::Below, true))
      if (node->nodeType == NODE_TYPE::spawnPoint) node->Destroy();
}

bool TrackManager::isConfiguredCorrectlyForFixedTrack() const {
  const std::string failure = "TrackManager::isConfiguredCorrectlyForFixedTrack ### Fixed track configured incorrectly - ";
  const bool isLong = fixedTrackPieceIDSequence.size() >= 2, hasPostroll = !fixedTrackPostrollID.empty();
  if (!isLong) LogError(failure + "not enogub pieces in list (minimum 2)");
  if (!hasPostroll) LogError(failure + "fixedTrackPostroll is missing");
  return isLong && hasPostroll;
}

void TrackManager::AddPostroll() {
  fixedTrackPostrollRepeatCount = std::min(fixedTrackPostrollRepeatCount, maxPostrollCount);
  for (int i = 0; i < fixedTrackPostrollRepeatCount; ++i) AddTrackPiece(fixedTrackPostrollID, 0);
}

void TrackManager::BuildEndlessTrack() {
  if (!BeginEndlessTrack()) return LogError("no piece templates were supplied for the track manager");
  for (int i = 0; NeedToLoadMoreTrack(); ++i) {
    if (i == maxInitialPieces) return LogError("### Something went wrong building the initial track pieces.");
    const std::string id = getNextTrackpieceTemplateID();
    if (id.empty()) return;
    _lastTrackPieceTemplateName = id;
    AddTrackPiece(id, 0);
  }
}

// Returns true if the track exists and can be continued.
bool TrackManager::BeginEndlessTrack() {
  std::vector<std::string> opening = std::exchange(InitialTrackSequenceForEndless, {});
  if (opening.empty()) {
    const std::string start = FirstPiece();
    if (start.empty()) LogError("Starting piece is null");
    else
      opening.assign(GameEngine::IsInstantiated() && GameEngine::Instance()->IsTakedownMode()
              ? size_t(std::max(numInitialPiecesForTDEndless, 1))
              : 1,
          start);
  }
  for (const std::string& id : opening) {
    _lastTrackPieceTemplateName = id;
    const bool isFirst = _activeTrackPieces.empty();
    Piece piece = AddTrackPiece(id, 0);
    if (!piece || !isFirst) continue;
    _currentBiome = piece->coreBiome;
    CreatePreroll(piece);
  }
  return LastTrackPiece() && (!FollowersOfLast().empty() || !overrideTrackPieces.empty());
}

// ---- start and end

void TrackManager::SetFixedTrackEnd(Piece lastPiece) {
  Ref<AISteeringNode> end = lastPiece ? lastPiece->finalAINode() : nullptr;
  if (!end) return LogError("### ERROR Creating Fixed Track, last trackpiece has no final AI node");
  Ref<LevelController> level = object->Get<LevelController>(Reach::Above, true);
  Ref<SceneObject> line = SceneObject::Create("End Line", lastPiece->object);
  line->layer = Layers::EngineCollectable;
  line->Transform()->SetPositionAndRotation(end->Place() + engine::Vector3Forward * endLineDistance, engine::Euler(0, -90, 0));
  Ref<engine::BoxCollider> box = line->Add<engine::BoxCollider>();
  box->SetSize({25, 250, 250});
  box->SetTrigger(true);
  Ref<GenericEventNode> node = line->Add<GenericEventNode>();
  node->nodeType = NODE_TYPE::endpoint;
  node->nodeID = level && !level->end_designID().empty() ? level->end_designID().front() : NODE_ID::A;
  node->TriggerOnAnyCar = true;
  if (level) level->SetEndNode(node);
}

void TrackManager::CreatePreroll(Piece tp) {
  const std::string id = !fixedTrackPrerollID.empty() ? fixedTrackPrerollID : tp ? tp->PrerollPieceID() : "";
  Ref<TrackPreroll> prefab = id.empty() ? nullptr : engine::Resources::Load<TrackPreroll>(getFullPath(id));
  if (!prefab || !tp) return;
  Ref<TrackPreroll> preroll = createObj<TrackPreroll>(prefab);
  preroll->object->SetParent(tp->object);
  for (Ref<GenericEventNode> node : preroll->object->All<GenericEventNode>(Reach::Below, true))
    if (node && node->nodeType != NODE_TYPE::playerRespawn) node->object->Destroy();
  for (Ref<AISteeringNode> node : preroll->object->All<AISteeringNode>(Reach::Below, true))
    if (node) node->object->Destroy();
  engine::Transform& place = *preroll->object->Transform();
  const Vector3 entrance = (tp->Entrance ? tp->Entrance : tp->object->Transform())->Position();
  place.SetPosition(entrance);
  if (preroll->snapAnchor && tp->Entrance) place.SetPosition(place.Position() + entrance - preroll->snapAnchor->Position());
}

}  // namespace KovraEngine
