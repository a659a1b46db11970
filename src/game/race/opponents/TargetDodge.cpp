/*
 * Chooses a lane, in m to the right of the car's steering path, that keeps it out of the player's
 * way. Watch runs down both timers and then takes one of two ways: a car on its guard with the
 * player near holds a lane apart from his and is pushed there by PullAside, while one that is only
 * threatened gets a lane for a while, without the push. Both share _rest, which has to run out
 * before another side is chosen.
 */
#include "game/race/opponents/TargetDodge.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/opponents/TakedownTargetTuning.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Dot, engine::Vector3;

namespace KovraEngine {

static constexpr auto dodging = TakedownTargetTuning().dodging;

static Vector3 RightOf(const DriftCar& car) { return engine::Cross(engine::Vector3Up, car.GetPlanarTrackForward()); }

bool TargetDodge::IsThreatened(const DriftCar& car) {
  const DriftCar& player = *GameEngine::PlayerCar();
  const Vector3 forward = car.GetPlanarTrackForward(), apart = engine::PlaceOf(car) - engine::PlaceOf(player);
  const float way = Dot(apart, forward), closing = Dot(player.Handling()->velocity() - car.Handling()->velocity(), forward);
  // Dividing the distance by the closing speed gives the time to contact: 12 m at 10 m/s are 1.2
  // s, so this counts as a threat only if foresees is longer.
  return way > dodging.least && closing > dodging.slowest && way < closing * dodging.foresees &&
      std::abs(Dot(apart, RightOf(car))) < dodging.beside;
}

bool TargetDodge::IsNear(const DriftCar& car, float guard) {
  const float way = Dot(engine::PlaceOf(car) - engine::PlaceOf(*GameEngine::PlayerCar()), car.GetPlanarTrackForward());
  return guard > 0 && way > -dodging.behind && way < dodging.before * guard;
}

// Its wheel alone would take it there too late.
void TargetDodge::PullAside(const DriftCar& car, float way, float delta) {
  DriftHandling& own = *car.Handling();
  if (!own.IsTouchingGround() || car.HasBeenHitByPlayer()) return;
  const Vector3 right = RightOf(car);
  const float wanted = engine::Clamp(way * dodging.pull, -dodging.quickest, dodging.quickest);
  // Closes only a share of the gap to the wanted sideways speed per call; the cap of 1 keeps a
  // long frame from overshooting it.
  own.AddVelocity(right * ((wanted - Dot(own.velocity(), right)) * std::min(delta / dodging.answers, 1.f)));
}

void TargetDodge::Watch(const DriftCar& car, float guard, float delta) {
  _dodges -= delta;
  _rest -= delta;
  const engine::Ref<AISteering> driver = car.Navigator();
  const bool isNear = IsNear(car, guard);
  if (!driver || !driver->NearestNode() || car.Handling()->isBigVehicle || !(isNear || (_rest <= 0 && IsThreatened(car)))) return;
  const Vector3 right = RightOf(car), place = engine::PlaceOf(car);
  const float here = Dot(place - driver->GetCurrentPositionOnSteeringPath(), right);
  const float apart = Dot(place - engine::PlaceOf(*GameEngine::PlayerCar()), right), his = here - apart;
  const auto& width = driver->NearestNode()->width;
  const auto fit = [&](float lane, float room) {
    // With 6 m of road to the left, 4 to the right and a room of 1, lanes from -5 to 3 are
    // allowed. The zeros keep the bounds in order where the road is narrower than the room.
    return engine::Clamp(lane, std::min(room - width.left, 0.f), std::max(width.right - room, 0.f));
  };
  const auto rest = [&] { _rest = dodging.seconds + dodging.rest * (1 - guard); };
  if (!isNear) {
    _lane = fit(here + (apart > 0 ? dodging.aside : -dodging.aside), dodging.fromEdge);
    _dodges = dodging.seconds;
    return rest();
  }
  if (_dodges <= 0) _lane = here;
  if (_rest <= 0 && std::abs(_lane - his) < dodging.apart) {  // where there is more room, if he is right behind it
    const bool goesRight = std::abs(apart) > dodging.beside ? apart > 0 : width.right - his > his + width.left;
    _lane = fit(his + (goesRight ? dodging.apart : -dodging.apart), dodging.room);
    rest();
  }
  // Renewed on each call, so the lane is kept for this long after the player is no longer near.
  _dodges = dodging.stays;
  PullAside(car, _lane - here, delta);
}

}  // namespace KovraEngine
