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

using engine::Dot, engine::Quaternion, engine::Ref, engine::Vector3;

namespace KovraEngine {

static constexpr float respawnGrace = 2;           // s
static constexpr float groundCheckInterval = .5f;  // s
static constexpr float outOfBoundsDelay = 1.74f;   // s without any road below the car until it respawns

// ---- respawn position and wrong way

// Remembers the last node that the car has passed. The car respawns there if its piece of road has no respawn nodes.
void DriftCar::FindRespawnLocation() {
  // Height in m above the node at which the search for the road begins, since the node's own height isn't exact.
  constexpr float searchHeight = 17.4f;
  constexpr float heightAboveRoad = .25f;  // m
  const Ref<AISteeringNode> lastNode = Navigator() ? Navigator()->LastNodePassed() : nullptr;
  const Ref<LevelController> level = GameEngine::Instance()->Level();
  if (!lastNode || !level) return;
  const Vector3 nodePosition = lastNode->Position();
  const bool isUnchanged = _respawnPosition.x == nodePosition.x && _respawnPosition.z == nodePosition.z;
  float groundHeight = 0;
  if (isUnchanged || !level->TryGetGroundHeightAt(nodePosition, groundHeight, {.heightOffset = searchHeight})) return;
  _respawnPosition = {nodePosition.x, groundHeight + heightAboveRoad, nodePosition.z};
  _respawnRotation = lastNode->object->Transform()->Rotation();
}

void DriftCar::EndWrongWayWarning() {
  if (!_goingWrongWay) return;
  _goingWrongWay = false;
  GameEngine::Instance()->SendHUDEvent({.eventType = HUD_EVENT_TYPE::wrongWayCorrected});
  GameEngine::Instance()->SendHUDEvent({.eventType = HUD_EVENT_TYPE::hideManualRespawnButton});
}

// Resets the detection of the wrong way. The car's furthest progress is reset to its current position, otherwise the next warning
// would follow at once.
void DriftCar::ClearWrongWay() {
  EndWrongWayWarning();
  _wrongWayTimer = 0;
  _trackProgressMaxThisRace = _wrongWayProgressLowest = _trackProgress;
}

// Measures how long the player has been driving back along the track. Shows a warning at first, and respawns the car in the end.
void DriftCar::CheckWrongWay(float delta) {
  constexpr float margin = 10;           // m that the player may drive back without a warning
  constexpr float warningDelay = 1;      // s
  constexpr float respawnDelay = 7.14f;  // s
  if (DidCrash) return ClearWrongWay();
  const Ref<AISteeringNode> nearest = Navigator() ? Navigator()->NearestNode() : nullptr;
  if (!IsPlayer || !nearest || !nearest->wrongWayCorrectionEnabled || IsWrongWayAllowed) return;

  Ref<GameEngine> race = GameEngine::Instance();
  _wrongWayProgressLowest = std::min(_trackProgress, _wrongWayProgressLowest);
  const bool isBehind = _trackProgress + margin < _trackProgressMaxThisRace;
  const bool isStillGoingBack = _trackProgress <= _wrongWayProgressLowest + margin;
  if (isBehind && isStillGoingBack) {
    _wrongWayTimer += delta;
    if (_wrongWayTimer > warningDelay && !_goingWrongWay) {
      _goingWrongWay = true;
      race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::wrongWay, .eventParam = _wrongWayTimer});
      race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::showManualRespawnButton});
    }
    if (_wrongWayTimer > respawnDelay) {
      Respawn({.enableCameraSequence = true});
      ClearWrongWay();
    }
    return;
  }
  if (Dot(nearest->object->Transform()->Forward(), _handling->VelocityNormal()) > 0) EndWrongWayWarning();
  _wrongWayTimer = 0;
  _wrongWayProgressLowest = _trackProgress;
}

// ---- leaving the level

std::optional<float> DriftCar::GroundHeight() const {
  Ref<LevelController> level = GameEngine::Instance()->Level();
  float height = 0;
  if (!level || !level->TryGetGroundHeightAt(object->Transform()->Position(), height, {.heightOffset = 2})) return {};
  return height;
}

void DriftCar::CheckIfCarLeftLevel(float delta) {
  if (IsReplayMode()) return;
  _groundHeightCheckTimer += delta;
  const bool isDue = _groundHeightCheckTimer > groundCheckInterval;
  if (isDue) _groundHeightCheckTimer = 0;
  if (isDue || _outOfBounds) _outOfBounds = !GroundHeight();
  if (!_outOfBounds) {
    _ghCheckOutOfBoundsTimer = 0;
    return;
  }
  _ghCheckOutOfBoundsTimer += delta;  // s without ground
  if (_ghCheckOutOfBoundsTimer <= outOfBoundsDelay || DidCrash) return;
  _ghCheckOutOfBoundsTimer = 0;
  DidFallThroughLevel = true;  // reset by RespawnAt
  Respawn({.enableCameraSequence = true});
}

// ---- respawning

static constexpr int otherCarsMask = LayerMasks::EnginePlayer | LayerMasks::EngineCivilian | LayerMasks::EngineRivalCar;

// Returns true if another car or a wreck occupies this position. CanRespawnAt checks for approaching cars instead.
static bool IsOccupiedByOther(Vector3 position, const DriftCar& car) {
  constexpr float radius = 3;  // m
  constexpr int carsAndWrecksMask = otherCarsMask | LayerMasks::Vehicle;
  return std::ranges::any_of(engine::Physics::OverlapSphere(position, radius, carsAndWrecksMask),
      [&](Ref<engine::Collider> collider) { return CarCollider::CarOf(*collider).Get() != &car; });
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
  for (Ref<TrackPiece> piece : level->trackManager->ActiveTrackPieces()) {  // all roads lead along z
    if (position.z <= piece->Entrance->Position().z || position.z >= piece->Exit->Position().z) continue;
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

void DriftCar::Respawn(RespawnOptions options) {
  if (const std::optional<Pose> pose = GetRespawnPosition(object->Transform()->Position())) {
    _respawnPosition = pose->position;
    _respawnRotation = pose->rotation;
  } else {  // respawns at the last node that it has passed, see FindRespawnLocation
    UpdateCurrentTrackPiece();
    engine::LogError(std::string("DriftCar::Respawn ## ") + (IsPlayer ? "respawned" : "Car respawned") +
        " but wasn't able to find a respawn node. Found Trackpiece: [" + (_currentTrackPiece ? "True" : "False") + "]");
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

void DriftCar::RespawnAt(Vector3 position, Quaternion rotation, RespawnOptions options) {
  Ref<GameEngine> race = GameEngine::Instance();
  DidFallThroughLevel = DidCrash = false;
  _aiDidCrashTimer = 0;
  _respawnGraceTimer = respawnGrace;
  if (_audio) _audio->Respawn();

  Ref<AISteering> navigator = Navigator();
  // Resets the set pieces of this place, unless an opponent respawns here while the player can see them.
  const Ref<AISteeringNode> lastNode = navigator ? navigator->LastNodePassed() : nullptr;
  if (lastNode && (IsPlayer || !GameEngine::IsWorldPointVisible(lastNode->Position()))) lastNode->executeLinkedResets();

  object->Transform()->SetPositionAndRotation(position, rotation);
  _handling->SnapToGround();
  _handling->Reset(/*speedRatio=*/.25f);
  if (navigator) RestartNavigation(*navigator);
  vehicle->ResetCrash();
  ResetBodyCollider();
  RestorePhysicMaterials();
  // The car keeps its progress, even if it respawns further back. Its furthest progress becomes the same.
  CalculatePositionOnTrack({.resetMax = true, .useHighestProgress = true});

  if (IsPlayer) {
    _tyreMarks.End();
    if (navigator) navigator->ClearSteering();
    const ENGINESTATE state = race->EngineState();
    // After the end of the race, the outro film continues.
    const bool isOver = state == ENGINESTATE::wonLevel || state == ENGINESTATE::lostLevel || state == ENGINESTATE::suspended;
    if (options.enableCameraSequence && !isOver) FilmReturn();
    PlayerRespawned(position);
    race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::respawn});
  }
  DidRespawn(position);
  engine::Physics::SyncTransforms();
}

void DriftCar::FilmReturn() {
  Ref<GameEngine> race = GameEngine::Instance();
  race->RemoveCurrentScriptedSequence();
  if (race->Camera()) race->Camera()->Reset(this);
  race->SetScriptedSequence(race->respawnSequence);
}

// Returns true if no other car is about to pass this position. Parked cars don't count, since they won't leave; nor do wrecks, such
// as the waiting car itself, which are on another layer.
bool DriftCar::CanRespawnAt(Vector3 position) {
  constexpr float radius = 10;  // m
  return std::ranges::none_of(engine::Physics::OverlapSphere(position, radius, otherCarsMask), [](Ref<engine::Collider> collider) {
    const Ref<CivilianCar> car = collider->object->Get<CivilianCar>();
    return !car || !car->IsAtRest();
  });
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

void DriftCar::Realign() {
  Ref<AISteering> navigator = Navigator();
  if (!navigator) return;
  RestartNavigation(*navigator);
  Ref<AISteeringNode> node = navigator->NearestNode();
  if (!node || !node->nextNode) return;
  engine::Transform& transform = *object->Transform();
  const Vector3 nodePosition = node->Position();
  const Vector3 direction = engine::Normalized(node->nextNode->Position() - nodePosition);
  constexpr float minAlignment = .5f;     // cosine of 60 degrees
  constexpr float aimDistanceAhead = 25;  // m
  if (Dot(transform.Forward(), direction) >= minAlignment) return;
  transform.LookAt(nodePosition + direction * aimDistanceAhead);
  _handling->SetVelocity(transform.Forward() * _handling->VelocityMagnitude());
}

}  // namespace KovraEngine
