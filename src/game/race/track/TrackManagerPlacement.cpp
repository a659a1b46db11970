#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/cameras/RSCameraRig.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/CarManager.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::LogError, engine::Scope, engine::Ref;

namespace KovraEngine {

// ---- loading

std::string TrackManager::getFullPath(const std::string& id) {
  struct Folder {  // contains the track pieces whose ids contain both patterns
    const char* pattern;
    const char* secondPattern;
    const char* path;
  };
  // The first match counts, so transitions come first.
  static constexpr Folder folders[] = {
      {"transition", "LA_", "LA Transitions/"},
      {"transition", "SI_", "SI Transitions/"},
      {"LA_DTN", "", "LA Downtown/"},
      {"LA_FWY", "", "LA Freeway/"},
      {"LA_RFW", "", "LA Freeway/"},
      {"LA_IND", "", "LA Industrial/"},
      {"LA_QRY", "", "LA Industrial/"},
      {"LA_RVR", "", "LA Riverway/"},
      {"LA_TUN", "", "LA Tunnel/"},
      {"LA_DKS", "", "LA Docks/"},
      {"SI_TUN", "", "SI Tundra/"},
      {"SI_MTN", "", "SI Mountain/"},
      {"SI_DNH", "", "SI Downhill/"},
      {"SI_BAS", "", "SI Base/"},
      {"SI_CAV", "", "SI Cave/"},
      {"SI_ICE", "", "SI Iceplains/"},
      {"SI_BNK", "", "SI Bunker/"},
      {"X_", "", "X TestLab/"},
  };
  for (const Folder& folder : folders)
    if (id.find(folder.pattern) != id.npos && id.find(folder.secondPattern) != id.npos)
      return std::string("Development/Trackpieces/") + folder.path + id;
  return "Development/" + id;
}

TrackManager::Piece TrackManager::AddTrackPiece(const std::string& id, int difficultyOverride) {
  Ref<TrackPiece> prefab = engine::Resources::Load<TrackPiece>(getFullPath(id));
  if (!prefab) return nullptr;
  Placement placement = PlacePiece(createObj<TrackPiece>(prefab), difficultyOverride);
  if (placement.difficulty > 0) placement.piece->EnableDifficultyModifier(int(placement.difficulty));
  placement.piece->EnableStoryObjects(GameEngine::currentRace);
  ConnectPiece(placement);
  ProcessCarsForTrackPiece(placement.piece);
  AddCheckpointIfDue(*placement.piece);
  placement.piece->isReady = true;
  placement.piece->EnableQualityModifier(UserSettingsData::Quality());
  placement.piece->EnableCustomObjects();
  FinishPlacement(placement);
  return placement.piece;
}

void TrackManager::AddTrackPieceAsync(const std::string& id, int difficultyOverride) {
  _asyncPending = true;
  StartRoutine(LoadTrackPieceAsync(getFullPath(id), difficultyOverride));
}

// Loads and adds a piece in the same steps as AddTrackPiece, but spread over several frames. The steps must have the same order,
// since they draw random numbers: otherwise, the same seed would give another track. The piece isn't part of the track until it is
// connected.
engine::Routine TrackManager::LoadTrackPieceAsync(std::string path, int difficultyOverride) {
  auto load = engine::Resources::LoadAsync<TrackPiece>(path);
  while (!load->IsDone()) co_await engine::NextFrame();
  if (!load->Result()) {
    _asyncPending = false;  // the next frame chooses another piece
    co_return;
  }
  pieceInPlacing = createObj<TrackPiece>(load->Result());
  // Moves the new piece to its place in the frame in which it was created. Otherwise, its walls would block the start for a frame.
  Placement placement = PlacePiece(pieceInPlacing, difficultyOverride);
  co_await engine::NextFrame();
  if (placement.difficulty > 0) co_await placement.piece->EnableDifficultyModifierAsync(int(placement.difficulty));
  co_await placement.piece->EnableStoryObjectsAsync(GameEngine::currentRace);
  ConnectPiece(placement);
  pieceInPlacing = nullptr;
  co_await engine::NextFrame();
  ProcessCarsForTrackPiece(placement.piece);
  co_await engine::NextFrame();
  AddCheckpointIfDue(*placement.piece);
  placement.piece->isReady = true;
  co_await placement.piece->EnableQualityModifierAsync(UserSettingsData::Quality());
  co_await placement.piece->EnableCustomObjectsAsync();
  FinishPlacement(placement);
  _asyncPending = false;
}

// ---- placing

// Places the piece after the last one, without adding it to the track yet.
TrackManager::Placement TrackManager::PlacePiece(Piece piece, int difficultyOverride) {
  Placement placement{piece, LastTrackPiece()};
  SnapToLastPiece(placement);
  SetDifficulty(placement, difficultyOverride);
  return placement;
}

// Connects the piece's driving line and traffic lines to those of the last piece.
void TrackManager::ConnectPiece(Placement& placement) {
  FindEndsOfLastPiece(placement);
  JoinDrivingLine(placement);
  AppendPiece(placement);
  JoinTraffic(placement);
}

// Moves the piece's entrance to the exit of the last piece, and measures the piece.
void TrackManager::SnapToLastPiece(Placement& placement) {
  const TrackPiece& piece = *placement.piece;
  engine::Transform& transform = *piece.object->Transform();
  if (!piece.Entrance) LogError("TrackManager::processTrackPiece ### Entrance not defined > tp.name: " + piece.object->name);
  const engine::Transform& entrance = piece.Entrance ? *piece.Entrance : transform;
  transform.SetPosition(
      _entraceSnapPosition ? *_entraceSnapPosition + transform.Position() - entrance.Position() : engine::Vector3Zero);
  placement.length = engine::Distance(entrance.Position(), piece.Exit->Position());
}

void TrackManager::SetDifficulty(Placement& placement, int difficultyOverride) {
  placement.difficulty = CanUseAdaptiveDifficulty()
      ? ComputeAdaptiveDifficulty(_trackDistanceCumulative + placement.length, difficultyOverride)
      : float(std::max(difficultyOverride, 0));
}

bool TrackManager::CanUseAdaptiveDifficulty() const {
  const DRace* race = GameEngine::currentRace.Get();
  if (!race || race->IsModeAIRace() || race->IsModeEndlessTakedown()) return false;
  return GameEngine::IsInstantiated() && GameEngine::Instance()->IsDailyDistanceMode() && !_activeTrackPieces.empty();
}

// Returns the difficulty, which rises with the distance. On an endless track, it is at least difficultyOverride, and otherwise at
// most the race's proceduralDifficulty.
float TrackManager::ComputeAdaptiveDifficulty(float distance, int difficultyOverride) const {
  constexpr float easyDistance = 1500, distancePerTier = 4500;  // m
  float tier = std::nearbyint(std::max((distance - easyDistance) / distancePerTier, 0.f)) + 1;
  if (!IsFixed()) {
    tier = std::min(tier, float(GameEngine::currentRace->proceduralDifficulty));
    if (difficultyOverride >= 0) tier = std::max(tier, float(difficultyOverride));
  }
  return std::max(tier, 1.f);
}

// Returns true if the node is the last one of its lane along z. The nodes of a lane are children of the same object, in this order,
// even if the traffic drives the other way.
static bool IsLastChild(Ref<TrafficNode> node) {
  return node->object->Parent() && node->object->Parent()->Children().back().get() == node->object;
}

void TrackManager::FindEndsOfLastPiece(Placement& placement) {
  if (!placement.previous) return;
  placement.previousLastNode = placement.previous->finalAINode();
  for (Ref<TrafficNode> node : placement.previous->trafficNodes()) {
    if (!node || !node->runtimeTrackLinkEnabled || !IsLastChild(node)) continue;
    if (node->IsOncoming) placement.lastOncomingNode = node;
    else placement.lastForwardNode = node;
  }
}

void TrackManager::JoinDrivingLine(Placement& placement) {
  const Ref<AISteeringNode> first = placement.piece->firstAINode();
  if (first) LinkFirstNode(*first, placement);
  else LogError("TrackManager::processTrackPiece ### Trackpiece has no first node");
  if (placement.previousLastNode) {
    placement.previousLastNode->nextNode = first;
    placement.previousLastNode->ComputeSegmentNormals();  // this node was the end of the driving line until now
  } else if (placement.previous) {
    LogError("TrackManager::processTrackPiece ### prevPiece is defined, but not prevFinalAINode.");
  }
}

void TrackManager::LinkFirstNode(AISteeringNode& first, const Placement& placement) {
  first.AllowRespawnOnNode = true;
  first.prevNode = placement.previousLastNode;
  if (!first.prevNode && placement.previous)
    LogError(
        "TrackManager::processTrackPiece ### Added new trackpiece to endless track but the nodes will not calculate correctly -- "
        "tp.firstAINode.prevNode = null.");
  if (IsFixed()) return;  // the whole line is measured once the track is complete
  const Ref<LevelController> level = object->Get<LevelController>(Scope::Ancestors, engine::Inactive::Include);
  if (!level) return;
  level->doPrevNodeChainLinking(&first);
  level->CalculateNodeChain(&first);
}

void TrackManager::AppendPiece(Placement& placement) {
  placement.piece->tpIndex = _tpIndex++;
  isColorGradingLerping |= placement.piece->gradeOverride != COLORGRADE_ENVIRONMENT::None;
  if (placement.previous) {
    if (placement.piece->RSCameraRig) placement.piece->RSCameraRig->object->Destroy();  // only needed at the start
    placement.previous->nextTrackPiece = placement.piece;
    placement.piece->prevTrackPiece = placement.previous;
  }
  _activeTrackPieces.push_back(placement.piece);
  _entraceSnapPosition = placement.piece->Exit->Position();
  _currentZReach = _entraceSnapPosition->z - CurrentOffest.z;
  _trackDistanceCumulative += placement.length;
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (race && race->EngineState() == ENGINESTATE::running) placement.piece->RunMaterialSwapsForActiveGrade();
}

void TrackManager::JoinTraffic(Placement& placement) {
  for (Ref<TrafficNode> node : placement.piece->trafficNodes()) {
    if (!node->runtimeTrackLinkEnabled) continue;
    node->parentDifficultyTier = int(placement.difficulty);
    if (node->object->SiblingIndex() != 0) continue;       // only the first node of each lane is joined
    if (node->IsOncoming && placement.lastOncomingNode) {  // oncoming traffic drives from this piece to the last one
      node->nextNode = placement.lastOncomingNode;
      placement.lastOncomingNode->prevNode = node;
    }
    if (!node->IsOncoming && placement.lastForwardNode) {
      node->prevNode = placement.lastForwardNode;
      placement.lastForwardNode->nextNode = node;
    }
  }
}

void TrackManager::ProcessCarsForTrackPiece(Piece trackPiece) {
  if (!trackPiece) return LogError("TrackManager::ProcessCarsForTrackPiece");
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->CarManager()) return;
  const auto nodes = trackPiece->object->All<AISteeringNode>(Scope::Descendants, engine::Inactive::Include);
  for (const Ref<DriftCar>& car : race->CarManager()->GetAllCarsNonAlloc()) {
    if (!car) continue;
    car->addNewTrackNodes(nodes);
    if (car->Navigator()) car->Navigator()->PreDetermineAltChoicesOnNodeList(nodes);
  }
}

void TrackManager::ProcessCarsForAllTrackPieces() {
  for (Piece piece : _activeTrackPieces) ProcessCarsForTrackPiece(piece);
}

void TrackManager::FinishPlacement(Placement& placement) {
  // m. Further away, positions become imprecise, so the world's origin should move. This isn't done yet.
  constexpr float maxOriginDistance = 4710;
  TrackPiece& piece = *placement.piece;
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (race && race->autoOverrideAllEnviro)  // for developers: one material for everything
    for (const Ref<engine::MeshRenderer>& renderer :
        piece.object->All<engine::MeshRenderer>(Scope::Descendants, engine::Inactive::Include))
      renderer->SetSharedMaterial(race->overrideMaterial);
  if (!IsFixed() && piece.Exit->Position().z > maxOriginDistance) flaggedForMovement = true;

  piece.PostProcess();
  TrackPieceAdded(placement.piece);
  piece.trackPieceManaged = true;
}

}  // namespace KovraEngine
