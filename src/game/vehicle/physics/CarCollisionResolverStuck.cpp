// Respawns a car that is stuck or has overturned, and offers a respawn to a player whose car only crawls.
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/CarCollisionResolver.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

namespace KovraEngine {

static constexpr float helplessTime = 3;  // s after which a stuck or overturned car respawns

// ---- overturned cars

// Returns true if the car lies on its roof, or if it is slow and lies on its side.
bool CarCollisionResolver::IsOverturned() const {
  constexpr float maxUprightnessOnSide = .33f;  // cosine of 71 degrees
  constexpr float slowSpeedRatio = .1f;         // share of the top speed
  const float uprightness = car->object->Transform()->Up().y;
  const bool isOnSide = uprightness < maxUprightnessOnSide && handling->CurrentSpeedRatio() < slowSpeedRatio;
  return !handling->IsTouchingGround() && (uprightness < 0 || isOnSide);
}

void CarCollisionResolver::NoteContactOfOverturnedCar() {
  constexpr float contactMemory = .5f;  // s for which a contact counts after its end, since the car may bounce
  if (IsOverturned()) _flippedScrapeBuffer = contactMemory;
}

// Respawns a car that slides on its roof. For cars that turn over without touching anything, see
// DriftHandling::RespawnIfUpsideDown.
void CarCollisionResolver::RespawnIfOverturned(float delta) {
  _flippedScrapeTimer = _flippedScrapeBuffer > 0 ? _flippedScrapeTimer + delta : 0;
  if (_flippedScrapeTimer <= helplessTime) return;
  _flippedScrapeTimer = 0;
  car->Respawn({.enableCameraSequence = true});
}

// ---- stuck cars. The times of their contacts are added up until they respawn: a car that gets stuck repeatedly needs help, too.

void CarCollisionResolver::NoteContactOfSlowCar() {
  constexpr float standingSpeed = 2, crawlingSpeed = 6;  // m/s
  constexpr float contactMemory = .1f;                   // s for which a contact counts after its end
  const float speed = handling->VelocityMagnitude();
  if (speed < standingSpeed) _stuckBufferInitialImmobile = contactMemory;
  if (car->IsPlayer && speed < crawlingSpeed) _stuckBufferInitialVerySlow = contactMemory;
}

void CarCollisionResolver::RespawnIfStuck(float delta) {
  if (_stuckBufferInitialImmobile <= 0) return;
  _stuckBufferInitialImmobile -= delta;
  _stuckBufferTimerImmobile += delta;
  if (_stuckBufferTimerImmobile > helplessTime) car->Respawn({.enableCameraSequence = true});  // also resets the times
}

// Shows the respawn button when contacts have slowed the player down for a second in all, and hides it when the car has driven fast
// for two seconds. After a respawn, which sets the remaining time to 0, it hides the button as soon as the car is fast.
void CarCollisionResolver::UpdateRespawnButton(float delta) {
  constexpr float buttonDelay = 1, fastTimeUntilHidden = 2;  // s
  constexpr float fastSpeed = 10;                            // m/s
  if (!car->IsPlayer) return;
  const engine::Ref<GameEngine> race = GameEngine::Instance();
  if (_stuckBufferInitialVerySlow > 0) {
    _stuckBufferInitialVerySlow -= delta;
    _stuckBufferTimerVerySlow += delta;
    const bool isButtonShown = _manualRespawnButtonHideBuffer > 0;
    if (isButtonShown || _stuckBufferTimerVerySlow <= buttonDelay) return;
    race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::showManualRespawnButton});
    _manualRespawnButtonHideBuffer = fastTimeUntilHidden;
  } else if (_manualRespawnButtonHideBuffer >= 0 && handling->VelocityMagnitude() > fastSpeed) {
    _manualRespawnButtonHideBuffer -= delta;
    if (_manualRespawnButtonHideBuffer < 0) race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::hideManualRespawnButton});
  }
}

}  // namespace KovraEngine
