// How cars return to the road: after a crash, after leaving the level, or if the player drives the wrong way.
#include "core/Layers.h"
#include "core/Timers.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/audio/CarAudio.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/race/track/Tunnels.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/CarCollider.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Quaternion, engine::Ref, engine::Vector3;

namespace KovraEngine {

// ---- free places

static constexpr int otherCarsMask = LayerMasks::EnginePlayer | LayerMasks::EngineCivilian | LayerMasks::EngineRivalCar;

// Returns true if no other car is about to pass this position. Called by cars that can wait for that. Parked cars don't count,
// since they won't leave; nor do wrecks, such as the waiting car itself, which are on another layer.
bool DriftCar::CanRespawnAt(Vector3 position) {
  constexpr float radius = 10;  // m
  return std::ranges::none_of(engine::Physics::OverlapSphere(position, radius, otherCarsMask), [](Ref<engine::Collider> collider) {
    const Ref<CivilianCar> car = collider->object->Get<CivilianCar>();
    return !car || !car->IsAtRest();
  });
}

// Returns true if another car or a wreck stands at this position. Used to choose between the respawn nodes of a piece.
static bool IsOccupiedByOther(Vector3 position, const DriftCar& car) {
  constexpr float radius = 3;  // m
  constexpr int carsAndWrecksMask = otherCarsMask | LayerMasks::Vehicle;
  return std::ranges::any_of(engine::Physics::OverlapSphere(position, radius, carsAndWrecksMask),
      [&](Ref<engine::Collider> collider) { return CarCollider::CarOf(*collider).Get() != &car; });
}

// ---- respawn position

// Remembers the last node that the car has passed. The car respawns there if its piece of road has no respawn nodes.
void DriftCar::FindRespawnLocation() {
  const Ref<AISteeringNode> lastNode = Navigator() ? Navigator()->LastNodePassed() : nullptr;
  const Ref<LevelController> level = GameEngine::Instance()->Level();
  if (!lastNode || !level) return;
  const Vector3 nodePosition = lastNode->Position();
  const bool isKnown = _respawnPosition.x == nodePosition.x && _respawnPosition.z == nodePosition.z;
  if (isKnown) return;

  // The node's own height isn't exact, so the road is searched from above the node.
  constexpr float searchHeight = 17.4f;    // m
  constexpr float heightAboveRoad = .25f;  // m
  float groundHeight = 0;
  if (!level->TryGetGroundHeightAt(nodePosition, groundHeight, {.heightOffset = searchHeight})) return;
  _respawnPosition = {nodePosition.x, groundHeight + heightAboveRoad, nodePosition.z};
  _respawnRotation = lastNode->object->Transform()->Rotation();
}

// Returns the piece's respawn node that is nearest to the position, preferably one that no other car occupies. Null: it has none
static Ref<RespawnNode> NearestRespawnNode(const TrackPiece& piece, Vector3 position, const DriftCar& car) {
  const auto nodes = piece.respawnNodes->object->All<RespawnNode>(engine::Scope::Descendants);
  const auto nearest = std::ranges::min_element(nodes, {}, [&](Ref<RespawnNode> node) {
    const Vector3 nodePosition = node->object->Transform()->Position();
    return std::pair(IsOccupiedByOther(nodePosition, car), engine::SqrMagnitude(nodePosition - position));
  });
  return nearest == nodes.end() ? nullptr : *nearest;
}

std::optional<DriftCar::Pose> DriftCar::GetRespawnPosition(Vector3 position) const {
  Ref<LevelController> level = GameEngine::Instance()->Level();
  if (!level || !level->trackManager) return {};
  // Positions behind the first piece are moved forward to it, since the road there has been removed.
  if (const Ref<TrackPiece> first = level->FirstPiece(); first && first->tpIndex > 0)
    position.z = std::max(position.z, first->Entrance->Position().z + 1);

  for (Ref<TrackPiece> piece : level->trackManager->ActiveTrackPieces()) {
    const bool isOnPiece = piece->Entrance->Position().z < position.z && position.z < piece->Exit->Position().z;
    if (!isOnPiece) continue;
    const std::string& name = piece->object->name;
    if (!piece->respawnNodes) {
      engine::LogError("## Trackpiece had no respawn nodes, fell back to legacy system. tp: " + name);
      continue;
    }
    const Ref<RespawnNode> nearest = NearestRespawnNode(*piece, position, *this);
    if (!nearest) {
      engine::LogError("## Unable to find a respawn node out of 0 nodes. tp: " + name);
      return {};
    }
    const engine::Transform& node = *nearest->object->Transform();
    return Pose{node.Position() + engine::Vector3Up, node.Rotation()};
  }
  return {};
}

DriftCar::Pose DriftCar::RespawnPoseFor(Vector3 position, Ref<engine::Transform> overridingTransform) const {
  if (overridingTransform) return {overridingTransform->Position(), overridingTransform->Rotation()};
  return GetRespawnPosition(position).value_or(Pose{_respawnPosition, _respawnRotation});
}

// Waits until the respawn position is free. If another car stops there meanwhile, RespawnPoseFor returns another position.
engine::Routine DriftCar::WaitForFreeRespawnPose(Vector3 position, Ref<engine::Transform> overridingTransform) const {
  constexpr float maxWait = 2;  // s
  float waited = 0;
  while (waited < maxWait && !CanRespawnAt(RespawnPoseFor(position, overridingTransform).position)) {
    co_await engine::NextFrame();
    waited += Timers::GameDT();
  }
}

// ---- respawning

static void LogMissingRespawnNode(bool isPlayer, bool foundTrackPiece) {
  const std::string subject = isPlayer ? "respawned" : "Car respawned";
  const std::string found = foundTrackPiece ? "True" : "False";
  engine::LogError(
      "DriftCar::Respawn ## " + subject + " but wasn't able to find a respawn node. Found Trackpiece: [" + found + "]");
}

void DriftCar::Respawn(RespawnOptions options) {
  if (const std::optional<Pose> pose = GetRespawnPosition(object->Transform()->Position())) {
    _respawnPosition = pose->position;
    _respawnRotation = pose->rotation;
  } else {  // _respawnPosition is the last node that the car has passed, see FindRespawnLocation
    UpdateCurrentTrackPiece();
    LogMissingRespawnNode(IsPlayer, bool(_currentTrackPiece));
    const Ref<AISteeringNode> lastNode = Navigator() ? Navigator()->LastNodePassed() : nullptr;
    if (lastNode && lastNode->nextNode)
      _respawnRotation = engine::LookRotation(lastNode->nextNode->Position() - lastNode->Position());
  }
  RespawnAt(_respawnPosition, _respawnRotation, options);
}

// Finds the nearest driving line again. The player may now be inside a tunnel, although the car left the road in front of it.
void DriftCar::RestartNavigation(AISteering& driver) const {
  driver.ResetLTP();  // aims straight ahead again
  driver.InitNodes();
  if (const Ref<AISteeringNode> nearest = driver.NearestNode(); nearest && IsPlayer) SetPlayerInTunnel(nearest->isInTunnel);
}

void DriftCar::RepairBody() {
  vehicle->ResetCrash();
  ResetBodyCollider();
  RestorePhysicMaterials();
}

void DriftCar::FilmReturn() {
  Ref<GameEngine> race = GameEngine::Instance();
  race->RemoveCurrentScriptedSequence();
  if (race->Camera()) race->Camera()->Reset(this);
  race->SetScriptedSequence(race->respawnSequence);
}

static bool HasRaceEnded() {
  const ENGINESTATE state = GameEngine::Instance()->EngineState();
  return state == ENGINESTATE::wonLevel || state == ENGINESTATE::lostLevel || state == ENGINESTATE::suspended;
}

void DriftCar::RespawnAt(Vector3 position, Quaternion rotation, RespawnOptions options) {
  constexpr float flashTime = 2;  // s
  DidFallThroughLevel = DidCrash = false;
  _aiDidCrashTimer = 0;
  _respawnGraceTimer = flashTime;
  if (_audio) _audio->Respawn();

  // Resets the set pieces of this place, unless an opponent respawns here while the player can see them.
  Ref<AISteering> navigator = Navigator();
  const Ref<AISteeringNode> lastNode = navigator ? navigator->LastNodePassed() : nullptr;
  if (lastNode && (IsPlayer || !GameEngine::IsWorldPointVisible(lastNode->Position()))) lastNode->executeLinkedResets();

  constexpr float speedRatio = .25f;  // share of the top speed at which the car continues
  object->Transform()->SetPositionAndRotation(position, rotation);
  _handling->SnapToGround();
  _handling->Reset(speedRatio);
  if (navigator) RestartNavigation(*navigator);
  RepairBody();

  // The car keeps its progress, even if it respawns further back. Its furthest progress becomes the same.
  CalculatePositionOnTrack({.resetMax = true, .useHighestProgress = true});

  if (IsPlayer) {
    _tyreMarks.End();
    if (navigator) navigator->ClearSteering();
    if (options.enableCameraSequence && !HasRaceEnded()) FilmReturn();  // after the end, the outro film continues
    PlayerRespawned(_respawnPosition);
    GameEngine::Instance()->SendHUDEvent({.eventType = HUD_EVENT_TYPE::respawn});
  }
  DidRespawn(_respawnPosition);
  engine::Physics::SyncTransforms();
}

}  // namespace KovraEngine
