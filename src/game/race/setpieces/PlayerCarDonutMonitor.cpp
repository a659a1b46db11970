#include "game/race/setpieces/PlayerCarDonutMonitor.h"
#include "core/Timers.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"

namespace KovraEngine::Gameplay {

// The monitor reports a donut when the player's car has faced backwards for maxBackwardsTime in total during a measurement. A
// measurement ends after countingTime, as soon as the car faces forwards.
static constexpr float maxBackwardsTime = 2;  // s
static constexpr float countingTime = 4;      // s

void PlayerCarDonutMonitor::StartCooldown(float duration) {
  if (duration < 0) throw std::out_of_range("duration: Value must be positive");
  mCooldownStartTime = Timers::GameTime();
  mCooldownDuration = duration;
}

void PlayerCarDonutMonitor::Monitor() {
  const engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const engine::Ref<DriftCar> car = GameEngine::PlayerCar();
  if (!race || race->EngineState() != ENGINESTATE::running) return;
  if (!car || car->DidCrash || car->DidFallThroughLevel) return;
  if (Timers::GameTime() - mCooldownStartTime < mCooldownDuration) return;
  mResetTimer += Timers::GameDT();
  if (!car->Navigator() || !car->Navigator()->NearestNode()) return;
  const bool isFacingBackwards = engine::Dot(car->object->Transform()->Forward(), car->GetPlanarTrackForward()) < 0;
  mDoingDonuts = isFacingBackwards;
  if (isFacingBackwards) {
    mDonutTimer += Timers::GameDT();
    if (mDonutTimer <= maxBackwardsTime) return;
    mResetTimer = mDonutTimer = 0;
    StartCooldown(DefaultCooldownDuration);
    ReachedDonutThreshold();
  } else if (mResetTimer >= countingTime) {
    mResetTimer = mDonutTimer = 0;
  }
}

}  // namespace KovraEngine::Gameplay
