// Detects a car that drives the wrong way or has left the level, and respawns it.
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Dot, engine::Ref;

namespace KovraEngine {

// ---- wrong way

// Measures how long the player has been driving back along the track. Shows a warning at first, and respawns the car in the end.
void DriftCar::CheckWrongWay(float delta) {
  if (DidCrash) return ClearWrongWay();
  const Ref<AISteeringNode> nearest = Navigator() ? Navigator()->NearestNode() : nullptr;
  if (!IsPlayer || !nearest || !nearest->wrongWayCorrectionEnabled || IsWrongWayAllowed) return;

  constexpr float margin = 10;  // m that the player may drive back without a warning
  _wrongWayProgressLowest = std::min(_trackProgress, _wrongWayProgressLowest);
  const bool isBehind = _trackProgress + margin < _trackProgressMaxThisRace;
  const bool isStillGoingBack = _trackProgress <= _wrongWayProgressLowest + margin;
  if (!isBehind || !isStillGoingBack) {
    const bool drivesForwards = Dot(nearest->object->Transform()->Forward(), _handling->VelocityNormal()) > 0;
    if (drivesForwards) EndWrongWayWarning();
    _wrongWayTimer = 0;
    _wrongWayProgressLowest = _trackProgress;
    return;
  }

  constexpr float warningDelay = 1;      // s
  constexpr float respawnDelay = 7.14f;  // s
  _wrongWayTimer += delta;
  if (_wrongWayTimer > warningDelay) StartWrongWayWarning();
  if (_wrongWayTimer > respawnDelay) {
    Respawn({.enableCameraSequence = true});
    ClearWrongWay();
  }
}

void DriftCar::StartWrongWayWarning() {
  if (_goingWrongWay) return;
  _goingWrongWay = true;
  GameEngine::Instance()->SendHUDEvent({.eventType = HUD_EVENT_TYPE::wrongWay, .eventParam = _wrongWayTimer});
  GameEngine::Instance()->SendHUDEvent({.eventType = HUD_EVENT_TYPE::showManualRespawnButton});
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

// ---- leaving the level

std::optional<float> DriftCar::GroundHeight() const {
  Ref<LevelController> level = GameEngine::Instance()->Level();
  float height = 0;
  if (!level || !level->TryGetGroundHeightAt(object->Transform()->Position(), height, {.heightOffset = 2})) return {};
  return height;
}

// Searches for ground below the car twice a second, and in each frame once there is none.
void DriftCar::CheckIfCarLeftLevel(float delta) {
  constexpr float checkInterval = .5f;   // s
  constexpr float respawnDelay = 1.74f;  // s without ground
  if (IsReplayMode()) return;

  _groundHeightCheckTimer += delta;
  const bool isCheckDue = _groundHeightCheckTimer > checkInterval;
  if (isCheckDue) _groundHeightCheckTimer = 0;
  if (isCheckDue || _outOfBounds) _outOfBounds = !GroundHeight();
  if (!_outOfBounds) {
    _ghCheckOutOfBoundsTimer = 0;
    return;
  }

  _ghCheckOutOfBoundsTimer += delta;
  if (_ghCheckOutOfBoundsTimer <= respawnDelay || DidCrash) return;
  _ghCheckOutOfBoundsTimer = 0;
  DidFallThroughLevel = true;  // reset by RespawnAt
  Respawn({.enableCameraSequence = true});
}

}  // namespace KovraEngine
