#include "core/Layers.h"
#include "core/QuonLog.h"
#include "core/Timers.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/audio/CarAudio.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/replays/GhostDriver.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/CarCollisionResolver.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Dot, engine::Quaternion, engine::Ref, engine::Vector3;

namespace KovraEngine {

static constexpr float snapshotInterval = .2f, respawnGrace = 2, groundCheckInterval = .5f;  // s
static constexpr float wrongWayMargin = 10;                            // m behind the best that don't count yet
static constexpr float untilWrongWayIsTold = 1, untilPutBack = 7.14f;  // s
static constexpr float eventMargin = 10;                               // m that an event can stand before the node that resets it

// ---- where it will come back, and which way it goes

void DriftCar::FindRespawnLocation(float delta) {
  Ref<AISteering> navigator = Navigator();
  if (!navigator) return;
  Ref<LevelController> level = GameEngine::Instance()->Level();
  if (Ref<AISteeringNode> passed = navigator->LastNodePassed(); passed && level) {
    const Vector3 place = passed->Place();
    const bool isKnown = _respawnPosition.x == place.x && _respawnPosition.z == place.z;
    if (float ground = 0; !isKnown && level->TryGetGroundHeightAt(place, ground, 17.4f)) {
      _respawnPosition = {place.x, ground + .25f, place.z};
      _respawnRotation = passed->object->Transform()->Rotation();
    }
  }
  if (DidCrash) return ClearWrongWay();
  Ref<AISteeringNode> nearest = navigator->NearestNode();
  if (IsPlayer && nearest && nearest->wrongWayCorrectionEnabled && !IsWrongWayAllowed) WatchWrongWay(delta);
}

void DriftCar::ClearWrongWay() {
  _goingWrongWay = false;
  _wrongWayTimer = 0;
  _trackProgressMaxThisRace = _wrongWayProgressLowest = _trackProgress;
}

void DriftCar::WatchWrongWay(float delta) {
  Ref<GameEngine> race = GameEngine::Instance();
  _wrongWayProgressLowest = std::min(_trackProgress, _wrongWayProgressLowest);
  if (_trackProgressMaxThisRace > _trackProgress + wrongWayMargin && _trackProgress <= _wrongWayProgressLowest + wrongWayMargin) {
    _wrongWayTimer += delta;
    if (_wrongWayTimer > untilWrongWayIsTold && !std::exchange(_goingWrongWay, true)) {
      race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::wrongWay, .eventParam = _wrongWayTimer});
      race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::showManualRespawnButton});
    }
    if (_wrongWayTimer > untilPutBack) {
      Respawn(true);
      ClearWrongWay();
    }
    return;
  }
  if (_goingWrongWay && Dot(Navigator()->NearestNode()->object->Transform()->Forward(), _handling->VelocityNormal()) > 0) {
    race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::wrongWayCorrected});
    race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::hideManualRespawnButton});
    _goingWrongWay = false;
  }
  _wrongWayTimer = 0;
  _wrongWayProgressLowest = _trackProgress;
}

// ---- falling through

std::optional<float> DriftCar::GroundHeight() const {
  Ref<LevelController> level = GameEngine::Instance()->Level();
  float height = 0;
  if (!level || !level->TryGetGroundHeightAt(object->Transform()->Position(), height, 2)) return {};
  return height;
}

void DriftCar::CheckIfCarLeftLevel(float delta) {
  if (IsReplayMode()) return;
  _groundHeightCheckTimer += delta;
  if (const bool isDue = _groundHeightCheckTimer > groundCheckInterval; isDue || _outOfBounds) {
    if (isDue) _groundHeightCheckTimer = 0;
    _outOfBounds = !GroundHeight();
  }
  if (!_outOfBounds) {
    _ghCheckOutOfBoundsTimer = 0;
    return;
  }
  _ghCheckOutOfBoundsTimer += delta;
  if (_ghCheckOutOfBoundsTimer <= 1.74f || DidCrash) return;
  _ghCheckOutOfBoundsTimer = 0;
  DidFallThroughLevel = true;
  Respawn(true);
}

// ---- coming back

static constexpr int inTheWay = LayerMasks::EnginePlayer | LayerMasks::EngineCivilian | LayerMasks::EngineRivalCar;

static bool IsTakenByOther(Vector3 place, const DriftCar& car) {
  constexpr float reach = 3;  // m
  constexpr int withWrecks = inTheWay | LayerMasks::Vehicle;
  return std::ranges::any_of(engine::Physics::OverlapSphere(place, reach, withWrecks),
      [&](Ref<engine::Collider> there) { return CarCollider::CarOf(*there).Get() != &car; });
}

bool DriftCar::GetRespawnPosition(
    Vector3 position, Vector3& respawnPosition, Quaternion& respawnRotation, bool& foundTrackPiece) const {
  foundTrackPiece = false;
  respawnPosition = _respawnPosition;
  respawnRotation = _respawnRotation;
  Ref<LevelController> level = GameEngine::Instance()->Level();
  if (!level || !level->trackManager) return false;
  if (const Ref<TrackPiece> first = level->FirstPiece(); first && first->tpIndex > 0)  // the road behind it has gone
    position.z = std::max(position.z, first->Entrance->Position().z + 1);
  for (Ref<TrackPiece> piece : level->trackManager->ActiveTrackPieces()) {
    if (position.z <= piece->Entrance->Position().z || position.z >= piece->Exit->Position().z) continue;
    foundTrackPiece = true;
    const std::string& name = piece->object->name;
    if (!piece->respawnNodes) {
      engine::LogError("## Trackpiece had no respawn nodes, fell back to legacy system. tp: " + name);
      continue;
    }
    auto nodes = piece->respawnNodes->object->All<RespawnNode>(engine::Reach::Below);
    auto nearest = std::ranges::min_element(nodes, {}, [&](Ref<RespawnNode> node) {  // where nobody stands, if there is one
      const Vector3 place = node->object->Transform()->Position();
      return std::pair(IsTakenByOther(place, *this), engine::SqrMagnitude(place - position));
    });
    if (nearest == nodes.end()) {
      engine::LogError("## Unable to find a respawn node out of " + std::to_string(nodes.size()) + " nodes. tp: " + name);
      return false;
    }
    respawnPosition = (*nearest)->object->Transform()->Position() + engine::Vector3Up;
    respawnRotation = (*nearest)->object->Transform()->Rotation();
    return true;
  }
  return false;
}

void DriftCar::Respawn(bool enableCameraSequence) {
  const Vector3 place = object->Transform()->Position();
  bool foundTrackPiece = false;
  if (!GetRespawnPosition(place, _respawnPosition, _respawnRotation, foundTrackPiece)) {
    engine::LogError(std::string("DriftCar::Respawn ## ") + (IsPlayer ? "respawned" : "Car respawned") +
        " but wasn't able to find a respawn node. Found Trackpiece: [" + (foundTrackPiece ? "True" : "False") + "]");
    Ref<AISteeringNode> passed = Navigator() ? Navigator()->LastNodePassed() : nullptr;
    // along the line where it stands, rather than along the world's z
    if (passed && passed->nextNode) _respawnRotation = engine::LookRotation(passed->nextNode->Place() - passed->Place());
  }
  RespawnAt(_respawnPosition, _respawnRotation, enableCameraSequence);
}

// Whoever left the road before a tunnel may be back inside it.
static void FindLineAnew(AISteering& driver, bool isPlayer) {
  driver.ResetLTP();
  driver.InitNodes();
  if (const Ref<AISteeringNode> here = driver.NearestNode(); here && isPlayer) GenericEventNode::SetInTunnel(here->isInTunnel);
}

void DriftCar::RespawnAt(Vector3 position, Quaternion rotation, bool enableCameraSequence) {
  Ref<GameEngine> race = GameEngine::Instance();
  DidFallThroughLevel = DidCrash = false;
  _aiDidCrashTimer = 0;
  _respawnGraceTimer = respawnGrace;
  if (_audio) _audio->Respawn();
  Ref<AISteering> navigator = Navigator();
  // what the player has set off stays so before his eyes, whoever else comes back there
  if (Ref<AISteeringNode> passed = navigator ? navigator->LastNodePassed() : nullptr;
      passed && (IsPlayer || !GameEngine::IsWorldPointVisible(passed->Place())))
    passed->executeLinkedResets();
  object->Transform()->SetPositionAndRotation(position, rotation);
  _handling->SnapToGround(25);
  _handling->Reset(1);
  if (navigator) FindLineAnew(*navigator, IsPlayer);
  vehicle->ResetCrash();
  ResetBodyCollider();
  RestorePhysicMaterials();
  CalculatePositionOnTrack(true, true);
  if (IsPlayer) {
    _tyreMarks.End();
    if (navigator) navigator->ClearSteering();
    const ENGINESTATE state = race->EngineState();
    // its last film goes on
    const bool isOver = state == ENGINESTATE::wonLevel || state == ENGINESTATE::lostLevel || state == ENGINESTATE::suspended;
    if (enableCameraSequence && !isOver) {
      race->RemoveCurrentScriptedSequence();
      if (race->Camera()) race->Camera()->Reset(this);
      race->SetScriptedSequence(race->respawnSequence, false);
    }
    PlayerRespawned(_respawnPosition);
    race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::respawn});
  }
  DidRespawn(_respawnPosition);
  engine::Physics::SyncTransforms();
}

// Parked cars and wrecks at rest stay: nobody waits for them.
bool DriftCar::CanRespawnAt(Vector3 position) {
  constexpr float room = 10;  // m
  return std::ranges::none_of(engine::Physics::OverlapSphere(position, room, inTheWay), [](Ref<engine::Collider> there) {
    const Ref<CivilianCar> car = there->object->Get<CivilianCar>();
    return !car || !car->IsAtRest();
  });
}

DriftCar::Pose DriftCar::WayBack(Vector3 left, Ref<engine::Transform> given) const {
  if (given) return {given->Position(), given->Rotation()};
  Pose pose;
  bool foundPiece = false;
  GetRespawnPosition(left, pose.position, pose.rotation, foundPiece);
  return pose;
}

// Meanwhile others may come to stand where it was to be, and it is sent to another place.
engine::Routine DriftCar::WaitForWayBack(Vector3 left, Ref<engine::Transform> given) const {
  constexpr float longest = 2;  // s
  for (float waited = 0; waited < longest && !CanRespawnAt(WayBack(left, given).position); waited += Timers::GameDT())
    co_await engine::NextFrame();
}

// ---- back in time

void DriftCar::SnapshotState(float delta) {
  Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!player || !_handling || !_handling->carRB || player->DidCrash) return;
  _snapshotTimer += delta;
  if (_snapshotTimer <= snapshotInterval) return;
  _snapshotTimer = 0;
  const engine::Transform& place = *object->Transform();
  StateSnapshot now{
      place.Position(), place.Rotation(), _handling->velocity(), _handling->carRB->Velocity(), _handling->carRB->AngularVelocity()};
  now.gearSpeed = _handling->GearSpeed();
  if (Ref<AISteering> navigator = Navigator(); IsPlayer && navigator)
    now.respawnViabilityScore = float(_handling->IsTouchingGround()) - navigator->VelProbeDanger() - _handling->DriftP() -
        (1 - Dot(place.Forward(), engine::Normalized(navigator->TargetPosition() - place.Position())));
  _snapshots.push_back(now);
}

void DriftCar::Rewind(float rewindSeconds) {
  if (DidGetTakenDown) return;
  if (isTakedownTarget) takedownEvasionTimer = std::max(takedownEvasionTimer, 7.5f);
  Ref<GameEngine> race = GameEngine::Instance();
  if (IsReplayMode()) return _ghostDriver->SetReplayTime(race->TimeElapsed() - 5);
  if (_snapshots.empty()) return QuonLog::LogError("### can't rewind, no data");
  if (_hasCompletedLap && _theFinalLaptime > race->TimeElapsed() - rewindSeconds) TakeBackFinish();
  const int index = std::max(0, int(_snapshots.size()) - 1 - int(rewindSecondsMultiplier * rewindSeconds / snapshotInterval));
  const StateSnapshot then = _snapshots[index];
  _snapshots.resize(index);

  engine::Transform& place = *object->Transform();
  const float cameTo = _trackProgress + engine::Distance(place.Position(), _closestPointOnTrack);  // wrecks slide on uncounted
  place.SetPosition(then.position);
  const Vector3 way = engine::Normalized(then.velocity);
  place.SetRotation(way == engine::Vector3Zero ? then.rotation : engine::Slerp(then.rotation, engine::LookRotation(way), .5f));
  _handling->SetGearSpeed(then.gearSpeed);
  vehicle->ResetCrash();
  DidCrash = false;
  ResetBodyCollider();
  RestorePhysicMaterials();
  _handling->carRB->SetKinematic(false);  // it may have been parked behind the finish
  _handling->SetVelocity(then.rbVelocity);
  _handling->SetAngularVelocity(then.rbAngularVelocity);
  _handling->ResetCachedVelocity();
  _handling->ResetCachedAngularVelocity();
  _handling->BoostFXStop();
  if (Ref<AISteering> navigator = Navigator()) {
    FindLineAnew(*navigator, IsPlayer);
    const Ref<AISteeringNode> here = IsPlayer ? navigator->NearestNode() : nullptr;
    for (Ref<AISteeringNode> node = here; node && node->trackProgressValue <= cameTo + eventMargin; node = node->nextNode)
      node->executeLinkedResets();  // he comes by there again
  }
  CalculatePositionOnTrack(true, false);
  _tyreMarks.End();
  if (!IsPlayer) return;
  race->RemoveCurrentScriptedSequence();
  if (race->Camera()) race->Camera()->Reset(this);
  race->SetScriptedSequence(race->respawnSequence, false);
}

float DriftCar::FindIdealRewindSeconds(float approxTarget, float maxSecondsExtra) const {
  const int count = int(_snapshots.size()), steps = int(std::floor(approxTarget / snapshotInterval));
  if (count - 1 - steps < 1) {
    engine::LogError("### could not find a viable target rewind time for respawn, returning unmodified input param");
    return approxTarget;
  }
  float best = 0, extra = 0;
  int bestStep = 0;
  for (int i = count - steps - 1, step = 0; i > 0 && extra <= maxSecondsExtra; --i, ++step, extra += snapshotInterval) {
    const float score = _snapshots[i].respawnViabilityScore;
    if (score >= .9f) return snapshotInterval * float(count - i - 1);
    if (score > best) {
      best = score;
      bestStep = step;
    }
  }
  return approxTarget + snapshotInterval * float(bestStep);
}

void DriftCar::Realign() {
  Ref<AISteering> navigator = Navigator();
  if (!navigator) return;
  navigator->ResetLTP();
  navigator->InitNodes();
  Ref<AISteeringNode> node = navigator->NearestNode();
  if (!node || !node->nextNode) return;
  engine::Transform& place = *object->Transform();
  const Vector3 from = node->Place();
  const Vector3 way = engine::Normalized(node->nextNode->Place() - from);
  if (Dot(place.Forward(), way) >= .5f) return;
  place.LookAt(from + way * 25.f);
  _handling->SetVelocity(place.Forward() * _handling->VelocityMagnitude());
}

}  // namespace KovraEngine
