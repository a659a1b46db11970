#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/cameras/RSCameraRig.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/CarManager.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Inactive, engine::LogError, engine::Ref, engine::SceneObject, engine::Scope;

namespace KovraEngine {

// ---- loading

// id: such as "trackPiece_LA_DTN_bendLeft_A"
std::string TrackManager::getFullPath(const std::string& id) {
  struct Folder {
    const char* area;
    const char* name;
  };
  static constexpr Folder folders[] = {
      {"LA_DTN", "LA Downtown"},
      {"LA_FWY", "LA Freeway"},
      {"LA_RFW", "LA Freeway"},
      {"LA_IND", "LA Industrial"},
      {"LA_QRY", "LA Industrial"},
      {"LA_RVR", "LA Riverway"},
      {"LA_TUN", "LA Tunnel"},
      {"LA_DKS", "LA Docks"},
      {"SI_TUN", "SI Tundra"},
      {"SI_MTN", "SI Mountain"},
      {"SI_DNH", "SI Downhill"},
      {"SI_BAS", "SI Base"},
      {"SI_CAV", "SI Cave"},
      {"SI_ICE", "SI Iceplains"},
      {"SI_BNK", "SI Bunker"},
      {"X_", "X TestLab"},
  };
  const std::string root = "Development/Trackpieces/";
  const auto contains = [&](const char* part) { return id.find(part) != id.npos; };
  if (contains("transition") && contains("LA_")) return root + "LA Transitions/" + id;
  if (contains("transition") && contains("SI_")) return root + "SI Transitions/" + id;
  for (const Folder& folder : folders)
    if (contains(folder.area)) return root + folder.name + '/' + id;
  return "Development/" + id;
}

TrackManager::Piece TrackManager::AddTrackPiece(const std::string& id, int difficultyOverride) {
  const Ref<TrackPiece> prefab = engine::Resources::Load<TrackPiece>(getFullPath(id));
  if (!prefab) return nullptr;
  const Piece piece = createObj<TrackPiece>(prefab);
  SnapToLastPiece(*piece);

  const int difficulty = DifficultyOf(*piece, difficultyOverride);
  if (difficulty > 0) piece->EnableDifficultyModifier(difficulty);
  piece->EnableStoryObjects(GameEngine::currentRace);

  ConnectPiece(piece, difficulty);
  ProcessCarsForTrackPiece(piece);
  AddCheckpointIfDue(*piece);
  piece->isReady = true;

  piece->EnableQualityModifier(UserSettingsData::Quality());
  piece->EnableCustomObjects();
  FinishPlacement(piece);
  return piece;
}

void TrackManager::AddTrackPieceAsync(const std::string& id, int difficultyOverride) {
  _asyncPending = true;
  StartRoutine(LoadTrackPieceAsync(getFullPath(id), difficultyOverride));
}

// Loads and adds a piece in the same steps as AddTrackPiece, but spread over several frames. The steps must have the same order,
// since they draw random numbers: otherwise, the same seed would give another track.
engine::Routine TrackManager::LoadTrackPieceAsync(std::string path, int difficultyOverride) {
  auto load = engine::Resources::LoadAsync<TrackPiece>(path);
  while (!load->IsDone()) co_await engine::NextFrame();
  if (!load->Result()) {
    _asyncPending = false;  // the next frame chooses another piece
    co_return;
  }
  const Piece piece = createObj<TrackPiece>(load->Result());
  pieceInPlacing = piece;
  SnapToLastPiece(*piece);  // in the same frame, or else the piece's walls would block the start for a frame

  const int difficulty = DifficultyOf(*piece, difficultyOverride);
  co_await engine::NextFrame();
  if (difficulty > 0) co_await piece->EnableDifficultyModifierAsync(difficulty);
  co_await piece->EnableStoryObjectsAsync(GameEngine::currentRace);

  ConnectPiece(piece, difficulty);
  pieceInPlacing = nullptr;
  co_await engine::NextFrame();
  ProcessCarsForTrackPiece(piece);
  co_await engine::NextFrame();
  AddCheckpointIfDue(*piece);
  piece->isReady = true;

  co_await piece->EnableQualityModifierAsync(UserSettingsData::Quality());
  co_await piece->EnableCustomObjectsAsync();
  FinishPlacement(piece);
  _asyncPending = false;
}

// ---- place and difficulty

// Moves the piece's entrance to the exit of the last piece. The first piece is placed at the origin.
void TrackManager::SnapToLastPiece(TrackPiece& piece) const {
  engine::Transform& transform = *piece.object->Transform();
  if (!piece.Entrance) {
    LogError("TrackManager::processTrackPiece ### Entrance not defined > tp.name: " + piece.object->name);
    piece.Entrance = piece.object->Transform();
  }
  engine::Vector3 position(0);
  if (_entraceSnapPosition) position = *_entraceSnapPosition + transform.Position() - piece.Entrance->Position();
  transform.SetPosition(position);
}

// Returns the distance in m from the piece's entrance to its exit.
static float LengthOf(const TrackPiece& piece) { return engine::Distance(piece.Entrance->Position(), piece.Exit->Position()); }

int TrackManager::DifficultyOf(const TrackPiece& piece, int difficultyOverride) const {
  if (!CanUseAdaptiveDifficulty()) return std::max(difficultyOverride, 0);
  return ComputeAdaptiveDifficulty(_trackDistanceCumulative + LengthOf(piece), difficultyOverride);
}

bool TrackManager::CanUseAdaptiveDifficulty() const {
  const DRace* race = GameEngine::currentRace.Get();
  if (!race || race->IsModeAIRace() || race->IsModeEndlessTakedown()) return false;
  return GameEngine::IsInstantiated() && GameEngine::Instance()->IsDailyDistanceMode() && !_activeTrackPieces.empty();
}

// Returns the difficulty, which rises with the distance, from 1 on. On an endless track, it is at least difficultyOverride, and
// otherwise at most the race's proceduralDifficulty.
int TrackManager::ComputeAdaptiveDifficulty(float distance, int difficultyOverride) const {
  constexpr float easyDistance = 1500;     // m
  constexpr float distancePerTier = 4500;  // m
  const int tier = 1 + int(std::nearbyint(std::max((distance - easyDistance) / distancePerTier, 0.f)));
  if (IsFixed()) return tier;
  const int limitedTier = std::min(tier, GameEngine::currentRace->proceduralDifficulty);
  return std::max({limitedTier, difficultyOverride, 1});
}

// ---- connecting neighbouring pieces

static void LinkTraffic(Ref<TrafficNode> from, Ref<TrafficNode> to) {
  if (!from || !to) return;
  from->nextNode = to;
  to->prevNode = from;
}

// Connects the traffic lanes of two pieces. The nodes of a lane are children of the same object, ordered by z. So oncoming cars
// drive from the first node of a piece to the last node of the previous one.
static void JoinTraffic(const TrackPiece& previous, const TrackPiece& piece) {
  Ref<TrafficNode> lastForward;
  Ref<TrafficNode> lastOncoming;
  for (const Ref<TrafficNode>& node : previous.trafficNodes()) {
    if (!node || !node->runtimeTrackLinkEnabled) continue;  // null: the node has been destroyed
    const Ref<SceneObject> lane = node->object->Parent();
    const bool isLast = lane && lane->Children().back().get() == node->object;
    if (!isLast) continue;
    if (node->IsOncoming) lastOncoming = node;
    else lastForward = node;
  }
  for (const Ref<TrafficNode>& node : piece.trafficNodes()) {
    const bool isFirst = node->object->SiblingIndex() == 0;
    if (!isFirst || !node->runtimeTrackLinkEnabled) continue;
    if (node->IsOncoming) LinkTraffic(node, lastOncoming);
    else LinkTraffic(lastForward, node);
  }
}

// Appends the piece to the track, and connects its driving line and its traffic lanes to those of the last piece.
void TrackManager::ConnectPiece(Piece piece, int difficulty) {
  const Piece previous = LastTrackPiece();  // null for the first piece
  JoinDrivingLine(*piece, previous);
  if (previous) JoinTraffic(*previous, *piece);
  for (const Ref<TrafficNode>& node : piece->trafficNodes())
    if (node->runtimeTrackLinkEnabled) node->parentDifficultyTier = difficulty;
  AppendPiece(piece);
}

void TrackManager::JoinDrivingLine(const TrackPiece& piece, Piece previous) const {
  const Ref<AISteeringNode> first = piece.firstAINode();
  const Ref<AISteeringNode> last = previous ? previous->finalAINode() : nullptr;  // of the track so far
  const bool isInterrupted = previous && !last;
  if (!first) LogError("TrackManager::processTrackPiece ### Trackpiece has no first node");
  if (first && isInterrupted)
    LogError(
        "TrackManager::processTrackPiece ### Added new trackpiece to endless track but the nodes will not calculate correctly -- "
        "tp.firstAINode.prevNode = null.");
  if (isInterrupted) LogError("TrackManager::processTrackPiece ### prevPiece is defined, but not prevFinalAINode.");

  if (first) {
    first->AllowRespawnOnNode = true;
    first->prevNode = last;
    const Ref<LevelController> level = Level();
    if (level && !IsFixed()) {  // the line of a fixed track is measured once the track is complete
      level->doPrevNodeChainLinking(first);
      level->CalculateNodeChain(first);
    }
  }
  if (last) {
    last->nextNode = first;
    last->ComputeSegmentNormals();  // this node was the end of the driving line until now
  }
}

void TrackManager::AppendPiece(Piece piece) {
  if (const Piece previous = LastTrackPiece()) {
    if (piece->RSCameraRig) piece->RSCameraRig->object->Destroy();  // only needed at the start
    previous->nextTrackPiece = piece;
    piece->prevTrackPiece = previous;
  }
  piece->tpIndex = _tpIndex++;
  _activeTrackPieces.push_back(piece);
  _entraceSnapPosition = piece->Exit->Position();
  _currentZReach = _entraceSnapPosition->z - CurrentOffest.z;
  _trackDistanceCumulative += LengthOf(*piece);

  isColorGradingLerping |= piece->gradeOverride != COLORGRADE_ENVIRONMENT::None;
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (race && race->EngineState() == ENGINESTATE::running) piece->RunMaterialSwapsForActiveGrade();
}

// ---- cars

void TrackManager::ProcessCarsForTrackPiece(Piece trackPiece) {
  if (!trackPiece) return LogError("TrackManager::ProcessCarsForTrackPiece");
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->CarManager()) return;
  const auto nodes = trackPiece->object->All<AISteeringNode>(Scope::Descendants, Inactive::Include);
  for (const Ref<DriftCar>& car : race->CarManager()->GetAllCarsNonAlloc()) {
    if (!car) continue;
    car->addNewTrackNodes(nodes);
    if (car->Navigator()) car->Navigator()->PreDetermineAltChoicesOnNodeList(nodes);
  }
}

void TrackManager::ProcessCarsForAllTrackPieces() {
  for (const Piece& piece : _activeTrackPieces) ProcessCarsForTrackPiece(piece);
}

// ---- the last step

// For road designers: shows the whole piece in one material if GameEngine::autoOverrideAllEnviro is set.
static void ApplyOverrideMaterial(const TrackPiece& piece) {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->autoOverrideAllEnviro) return;
  for (const Ref<engine::MeshRenderer>& renderer : piece.object->All<engine::MeshRenderer>(Scope::Descendants, Inactive::Include))
    renderer->SetSharedMaterial(race->overrideMaterial);
}

void TrackManager::FinishPlacement(Piece piece) {
  constexpr float maxOriginDistance = 4710;  // m; further away, positions become imprecise
  if (!IsFixed() && piece->Exit->Position().z > maxOriginDistance) flaggedForMovement = true;
  ApplyOverrideMaterial(*piece);
  piece->PostProcess();
  TrackPieceAdded(piece);
  piece->trackPieceManaged = true;
}

}  // namespace KovraEngine
