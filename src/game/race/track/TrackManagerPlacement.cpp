#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/cameras/RSCameraRig.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/CarManager.h"
#include "game/race/track/DistanceCheckPoint.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::LogError, engine::Reach, engine::Ref;

namespace KovraEngine {

static constexpr float checkpointInterval = 30;  // s
static constexpr int repairEvery = 3;            // checkpoints
static constexpr float farFromOrigin = 4710;     // m

// ---- loading

std::string TrackManager::getFullPath(const std::string& id) {
  struct Folder {
    const char *part, *other, *name;
  };
  static constexpr Folder folders[] = {{"transition", "LA_", "LA Transitions/"}, {"transition", "SI_", "SI Transitions/"},
      {"LA_DTN", "", "LA Downtown/"}, {"LA_FWY", "", "LA Freeway/"}, {"LA_RFW", "", "LA Freeway/"},
      {"LA_IND", "", "LA Industrial/"}, {"LA_QRY", "", "LA Industrial/"}, {"LA_RVR", "", "LA Riverway/"},
      {"LA_TUN", "", "LA Tunnel/"}, {"LA_DKS", "", "LA Docks/"}, {"SI_TUN", "", "SI Tundra/"}, {"SI_MTN", "", "SI Mountain/"},
      {"SI_DNH", "", "SI Downhill/"}, {"SI_BAS", "", "SI Base/"}, {"SI_CAV", "", "SI Cave/"}, {"SI_ICE", "", "SI Iceplains/"},
      {"SI_BNK", "", "SI Bunker/"}, {"X_", "", "X TestLab/"}};
  for (const Folder& folder : folders)
    if (id.find(folder.part) != id.npos && id.find(folder.other) != id.npos)
      return std::string("Development/Trackpieces/") + folder.name + id;
  return "Development/" + id;
}

TrackManager::Piece TrackManager::AddTrackPiece(const std::string& id, int difficultyOverride) {
  Ref<TrackPiece> prefab = engine::Resources::Load<TrackPiece>(getFullPath(id));
  if (!prefab) return nullptr;
  Placement p = Place(createObj<TrackPiece>(prefab), difficultyOverride);
  if (p.difficulty > 0) p.piece->EnableDifficultyModifier(int(p.difficulty));
  p.piece->EnableStoryObjects(GameEngine::currentRace);
  Join(p);
  ProcessCarsForTrackPiece(p.piece);
  if (NeedsCheckpoint(p)) PlaceCheckpoint(p);
  p.piece->isReady = true;
  p.piece->EnableQualityModifier(UserSettingsData::Quality());
  p.piece->EnableCustomObjects();
  FinishPlacement(p);
  return p.piece;
}

void TrackManager::AddTrackPieceAsync(const std::string& id, int difficultyOverride) {
  _asyncPending = true;
  StartRoutine(LoadTrackPieceAsync(getFullPath(id), difficultyOverride));
}

// Spreads the work over several frames. The piece isn't part of the track until it is joined.
engine::Routine TrackManager::LoadTrackPieceAsync(std::string path, int difficultyOverride) {
  auto load = engine::Resources::LoadAsync<TrackPiece>(path);
  while (!load->IsDone()) co_await engine::NextFrame();
  if (!load->Result()) {
    _asyncPending = false;  // the next frame chooses another piece
    co_return;
  }
  pieceInPlacing = createObj<TrackPiece>(load->Result());
  Placement p = Place(pieceInPlacing, difficultyOverride);  // immediately, or else its walls would block the start for a frame
  co_await engine::NextFrame();
  if (p.difficulty > 0) co_await p.piece->EnableDifficultyModifierAsync(int(p.difficulty));
  co_await p.piece->EnableStoryObjectsAsync(GameEngine::currentRace);
  Join(p);
  pieceInPlacing = nullptr;
  co_await engine::NextFrame();
  ProcessCarsForTrackPiece(p.piece);
  co_await engine::NextFrame();
  if (NeedsCheckpoint(p)) PlaceCheckpoint(p);
  p.piece->isReady = true;
  co_await p.piece->EnableQualityModifierAsync(UserSettingsData::Quality());
  co_await p.piece->EnableCustomObjectsAsync();
  FinishPlacement(p);
  _asyncPending = false;
}

// ---- placing

// Puts the piece behind the last one, without adding it to the track.
TrackManager::Placement TrackManager::Place(Piece piece, int difficultyOverride) {
  Placement p{piece, LastTrackPiece()};
  SnapToEnd(p);
  SetDifficulty(p, difficultyOverride);
  return p;
}

// Connects the piece's driving line and traffic lines to those of the last piece.
void TrackManager::Join(Placement& p) {
  FindEndsOfLast(p);
  JoinDrivingLine(p);
  Append(p);
  JoinTraffic(p);
}

void TrackManager::SnapToEnd(Placement& p) {
  engine::Transform& place = *p.piece->object->Transform();
  if (!p.piece->Entrance) LogError("TrackManager::processTrackPiece ### Entrance not defined > tp.name: " + p.piece->object->name);
  const engine::Vector3 entrance = (p.piece->Entrance ? p.piece->Entrance : p.piece->object->Transform())->Position();
  place.SetPosition(_entraceSnapPosition ? *_entraceSnapPosition + place.Position() - entrance : engine::Vector3Zero);
  p.length = engine::Distance(
      (p.piece->Entrance ? p.piece->Entrance : p.piece->object->Transform())->Position(), p.piece->Exit->Position());
}

void TrackManager::SetDifficulty(Placement& p, int difficultyOverride) {
  p.difficulty = CanUseAdaptiveDifficulty() ? ComputeAdaptiveDifficulty(_trackDistanceCumulative + p.length, difficultyOverride)
                                            : float(std::max(difficultyOverride, 0));
}
bool TrackManager::CanUseAdaptiveDifficulty() const {
  if (const DRace* race = GameEngine::currentRace.Get(); race && (race->IsModeAIRace() || race->IsModeEndlessTakedown()))
    return false;
  return GameEngine::IsInstantiated() && GameEngine::Instance()->IsDailyDistanceMode() && !_activeTrackPieces.empty();
}
float TrackManager::ComputeAdaptiveDifficulty(float distance, int difficultyOverride) const {
  float tier = std::nearbyint(std::max((distance - 1500) / 4500, 0.f)) + 1;
  if (!IsFixed()) {
    tier = std::min(tier, float(GameEngine::currentRace->proceduralDifficulty));
    if (difficultyOverride >= 0) tier = std::max(tier, float(difficultyOverride));
  }
  return tier < 1 && _tpIndex > 0 ? 1 : tier;
}

static bool IsLastChild(Ref<TrafficNode> node) {
  return node->object->Parent() && node->object->Parent()->Children().back().get() == node->object;
}

void TrackManager::FindEndsOfLast(Placement& p) {
  if (!p.previous) return;
  p.previousEnd = p.previous->finalAINode();
  for (Ref<TrafficNode> node : p.previous->trafficNodes())
    if (node && node->runtimeTrackLinkEnabled && IsLastChild(node)) (node->IsOncoming ? p.lastOncoming : p.lastForward) = node;
}

void TrackManager::JoinDrivingLine(Placement& p) {
  p.piece->tpIndex = _tpIndex++;
  isColorGradingLerping |= p.piece->gradeOverride != COLORGRADE_ENVIRONMENT::None;
  Ref<AISteeringNode> first = p.piece->firstAINode();
  if (first) {
    first->AllowRespawnOnNode = true;
    first->prevNode = p.previousEnd;
    if (!first->prevNode && p.previous)
      LogError(
          "TrackManager::processTrackPiece ### Added new trackpiece to endless track but the nodes will not calculate correctly -- "
          "tp.firstAINode.prevNode = null.");
    if (Ref<LevelController> level = object->Get<LevelController>(Reach::Above, true); level && !IsFixed()) {
      level->doPrevNodeChainLinking(first);
      level->CalculateNodeChain(first);
    }
  } else LogError("TrackManager::processTrackPiece ### Trackpiece has no first node");
  if (p.previousEnd) {
    p.previousEnd->nextNode = first;
    p.previousEnd->ComputeSegmentNormals();  // it was the end of the line until now
  } else if (p.previous) LogError("TrackManager::processTrackPiece ### prevPiece is defined, but not prevFinalAINode.");
}

void TrackManager::Append(Placement& p) {
  if (p.previous) {
    if (p.piece->RSCameraRig) p.piece->RSCameraRig->object->Destroy();  // only needed at the start
    p.previous->nextTrackPiece = p.piece;
    p.piece->prevTrackPiece = p.previous;
  }
  _activeTrackPieces.push_back(p.piece);
  _entraceSnapPosition = p.piece->Exit->Position();
  _currentZReach = _entraceSnapPosition->z - CurrentOffest.z;
  _trackDistanceCumulative += p.length;
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (race && race->EngineState() == ENGINESTATE::running) p.piece->RunMaterialSwapsForActiveGrade(false);
}

void TrackManager::JoinTraffic(Placement& p) {
  for (Ref<TrafficNode> node : p.piece->trafficNodes()) {
    if (!node->runtimeTrackLinkEnabled) continue;
    node->parentDifficultyTier = int(p.difficulty);
    if (node->object->SiblingIndex() != 0) continue;
    if (node->IsOncoming && p.lastOncoming) {
      node->nextNode = p.lastOncoming;
      p.lastOncoming->prevNode = node;
    }
    if (!node->IsOncoming && p.lastForward) {
      node->prevNode = p.lastForward;
      p.lastForward->nextNode = node;
    }
  }
}

void TrackManager::ProcessCarsForTrackPiece(Piece trackPiece) {
  if (!trackPiece) return LogError("TrackManager::ProcessCarsForTrackPiece");
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->CarManager()) return;
  const auto nodes = trackPiece->object->All<AISteeringNode>(Reach::Below, true);
  for (Ref<DriftCar> car : ::CarManager::Cars(race->CarManager()->GetAllCarsNonAlloc())) {
    if (!car) continue;
    car->addNewTrackNodes(nodes);
    if (car->Navigator()) car->Navigator()->PreDetermineAltChoicesOnNodeList(nodes);
  }
}
void TrackManager::ProcessCarsForAllTrackPieces() {
  for (Piece piece : _activeTrackPieces) ProcessCarsForTrackPiece(piece);
}

void TrackManager::FinishPlacement(Placement& p) {
  if (const Ref<GameEngine> race = GameEngine::InstanceOrDefault(); race && race->autoOverrideAllEnviro)
    for (const Ref<engine::MeshRenderer>& part : p.piece->object->All<engine::MeshRenderer>(Reach::Below, true))
      part->SetSharedMaterial(race->overrideMaterial);
  if (!IsFixed() && p.piece->Exit->Position().z > farFromOrigin) flaggedForMovement = true;
  p.piece->PostProcess();
  TrackPieceAdded(p.piece);
  p.piece->trackPieceManaged = true;
}

// ---- checkpoints of endless distance races, spaced by the time that a slow car needs, at increasing distances

bool TrackManager::NeedsCheckpoint(Placement& p) {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->IsDailyDistanceMode() || race->IsEndlessTakedownMode()) return false;
  const float cost = std::max(3 - .01f * _checkpointAccumulativeBuffer, -5.f) + p.piece->ParTimeBadCar();
  _checkpointAccumulativeBuffer += cost;
  _checkpointTimerBuffer -= cost;
  return _checkpointTimerBuffer <= 0;
}

void TrackManager::PlaceCheckpoint(Placement& p) {
  p.piece->isDistanceModeCheckpoint = true;
  _checkpointTimerBuffer += checkpointInterval;
  const bool repairs = ++_cpNum >= repairEvery;
  if (repairs) _cpNum = 0;
  p.piece->isHealthRestoreCheckpoint = repairs;
  Ref<DistanceCheckPoint> gate = engine::Resources::Load<DistanceCheckPoint>("Race/CheckPoint");
  if (!gate) return;
  gate = gate->object->Copy()->Get<DistanceCheckPoint>();
  p.piece->BindCheckpoint(gate);
  gate->SetMode(repairs ? DistanceCheckPoint::Mode::TimeRepair : DistanceCheckPoint::Mode::TimeOnly);
}

}  // namespace KovraEngine
