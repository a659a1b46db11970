#include "game/race/setpieces/PlayerCarDonutMonitor.h"
#include "core/Timers.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref;

namespace KovraEngine::Gameplay {

// The monitor adds up the time in which the car faces backwards. It starts again at 0 when the car faces forwards and the
// measurement has taken minMeasuringTime, so two short spins within this time count as one donut.
static constexpr float maxBackwardsTime = 2;  // s; a longer time counts as a donut
static constexpr float minMeasuringTime = 4;  // s

void PlayerCarDonutMonitor::Reset() {
  StartMeasurement();
  mCooldownStartTime = mCooldownDuration = 0;
  mDoingDonuts = false;
}

void PlayerCarDonutMonitor::StartCooldown(float duration) {
  if (duration < 0) throw std::out_of_range("duration: Value must be positive");
  mCooldownStartTime = Timers::GameTime();
  mCooldownDuration = duration;
}

// Returns the player's car, or null if nobody drives it at the moment.
static Ref<DriftCar> FindDrivenCar() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const Ref<DriftCar> car = GameEngine::PlayerCar();
  const bool isRunning = race && race->EngineState() == ENGINESTATE::running;
  return isRunning && car && !car->DidCrash && !car->DidFallThroughLevel ? car : nullptr;
}

void PlayerCarDonutMonitor::Monitor() {
  const Ref<DriftCar> car = FindDrivenCar();
  const bool isCoolingDown = Timers::GameTime() - mCooldownStartTime < mCooldownDuration;
  if (!car || isCoolingDown) return;

  mResetTimer += Timers::GameDT();
  if (!car->Navigator() || !car->Navigator()->NearestNode()) return;  // there is no road, and so no driving direction
  mDoingDonuts = engine::Dot(car->object->Transform()->Forward(), car->GetPlanarTrackForward()) < 0;
  if (mDoingDonuts) mDonutTimer += Timers::GameDT();

  if (mDonutTimer > maxBackwardsTime) {
    StartMeasurement();
    StartCooldown(DefaultCooldownDuration);
    ReachedDonutThreshold();
  } else if (!mDoingDonuts && mResetTimer >= minMeasuringTime) {
    StartMeasurement();
  }
}

}  // namespace KovraEngine::Gameplay
