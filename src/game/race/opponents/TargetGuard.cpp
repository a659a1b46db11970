/*
 * Works out how much a car is on its guard, as a product of the hunt's progress, its freshness and
 * how little the player has aimed at it, so that any one of them at 0 drops the guard completely.
 */
#include "game/race/opponents/TargetGuard.h"
#include "game/race/opponents/TakedownTargetTuning.h"
#include "game/race/opponents/TargetFlight.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

namespace KovraEngine {

static constexpr auto guardTuning = TakedownTargetTuning().guard;

bool TargetGuard::IsAimedAt(const DriftCar& car) {
  const DriftCar& player = *GameEngine::PlayerCar();
  const engine::Vector3 to = engine::PlaceOf(car) - engine::PlaceOf(player);
  return engine::Magnitude(to) < guardTuning.range && engine::Angle(player.Handling()->velocity(), to) < guardTuning.angle;
}

float TargetGuard::Caught() const { return engine::Clamp01(_aimedAt / guardTuning.caught); }

void TargetGuard::Watch(const DriftCar& car, float hunted, float delta) {
  if (car.Handling()->isBigVehicle) return;
  if (!car.HasBeenHitByPlayer()) {  // what a blow leads to counts like the blow
    _aimedAt += IsAimedAt(car) ? delta : -delta * guardTuning.forgets;
    // The time may exceed what Caught() needs, so that it stays at 1 for a moment after the player
    // looks away: with remembers at 1 and forgets at .5, for up to 2 s.
    _aimedAt = engine::Clamp(_aimedAt, 0, guardTuning.caught + guardTuning.remembers);
  }
  const float alarmed = std::min(TargetFlight::Resistance() * guardTuning.soon, 1.f);
  _share = alarmed * (1 - guardTuning.tires.At(hunted)) * (1 - Caught());
}

}  // namespace KovraEngine
