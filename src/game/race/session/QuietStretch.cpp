/*
 * Judges whether the player has a calm moment. The car's own state is tested first, then the
 * rivals, and the steering path is searched only if both tests pass.
 */
#include "game/race/session/QuietStretch.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

namespace KovraEngine {

bool IsBeforeBend(DriftCar& car) {
  constexpr float soon = 1.6f, looks = .2f, most = 16;  // s; s between two looks; degrees that the road may turn
  // Multiplying by this drops the height, so that a climb or a dip doesn't count as a bend.
  constexpr engine::Vector3 level(1, 0, 1);
  AISteering::AheadPointData here, there;
  const float speed = car.Handling()->VelocityMagnitude();
  if (!car.Navigator() || !car.Navigator()->TryFindPointAheadOnSteeringPath(1, here)) return false;
  // Each look goes to where the car will be at its present speed: at 50 m/s, the first is 11 m
  // ahead. A standing car looks at the same point each time and finds no bend.
  for (float later = looks; later <= soon; later += looks)
    if (car.Navigator()->TryFindPointAheadOnSteeringPath(1 + speed * later, there) &&
        engine::Angle(here.Forward * level, there.Forward * level) > most)
      return true;
  return false;
}

bool HasTimeToRead(DriftCar& player) {
  constexpr float near = 25;  // m
  const DriftHandling& handling = *player.Handling();
  if (!handling.IsTouchingGround() || handling.IsStatMeterDrifting() || handling.IsGrinding()) return false;
  const auto isNear = [&](const engine::Ref<DriftCar>& rival) {
    return rival && !rival->IsDead() && engine::Distance(engine::PlaceOf(*rival), engine::PlaceOf(player)) < near;
  };
  const engine::Ref<CarManager> cars = GameEngine::Instance()->CarManager();
  return !(cars && std::ranges::any_of(cars->GetRivalCarsNonAlloc(), isNear)) && !IsBeforeBend(player);
}

}  // namespace KovraEngine
