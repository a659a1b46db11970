#include "game/race/opponents/TargetDodge.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/opponents/TakedownTargetTuning.h"
#include "game/race/opponents/TargetFlight.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Dot, engine::Vector3;

namespace KovraEngine {

static constexpr auto dodging = TakedownTargetTuning().dodging;

static Vector3 RightOf(const DriftCar& car) { return engine::Cross(engine::Vector3Up, car.GetPlanarTrackForward()); }

bool TargetDodge::IsThreatened(const DriftCar& car) const {
  const DriftCar& player = *GameEngine::PlayerCar();
  const Vector3 forward = car.GetPlanarTrackForward(), apart = engine::PlaceOf(car) - engine::PlaceOf(player);
  const float way = Dot(apart, forward), closing = Dot(player.Handling()->velocity() - car.Handling()->velocity(), forward);
  return way > dodging.least && closing > dodging.slowest && way < closing * dodging.foresees &&
      std::abs(Dot(apart, RightOf(car))) < dodging.beside;
}

void TargetDodge::Watch(const DriftCar& car, float delta) {
  _dodges -= delta;
  _rest -= delta;
  const engine::Ref<AISteering> driver = car.Navigator();
  if (_rest > 0 || !driver || !driver->NearestNode() || car.Handling()->isBigVehicle || !IsThreatened(car)) return;
  const Vector3 right = RightOf(car), place = engine::PlaceOf(car);
  const float here = Dot(place - driver->GetCurrentPositionOnSteeringPath(), right);
  const float side = Dot(place - engine::PlaceOf(*GameEngine::PlayerCar()), right) > 0 ? 1 : -1;
  const auto& width = driver->NearestNode()->width;
  _lane = engine::Clamp(here + side * dodging.aside, dodging.fromEdge - width.left, width.right - dodging.fromEdge);
  _dodges = dodging.seconds;
  _rest = dodging.seconds + dodging.rest * (1 - TargetFlight::Resistance());
}

}  // namespace KovraEngine
