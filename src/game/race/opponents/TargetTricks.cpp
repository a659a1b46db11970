/*
 * Runs a target's tricks against the player as a small state machine. Watch measures where the two
 * cars are, carries on with the present trick or ends it, and lets Next choose what follows:
 * coming up leads to swinging out, and that to a shove, whereas letting the player past stands
 * alone. Begin fixes the duration and the lane of each trick. When a trick ends without a
 * successor, a rest follows, and the car may be open to a blow.
 */
#include "game/race/opponents/TargetTricks.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/opponents/TakedownTargetTuning.h"
#include "game/race/opponents/TargetDodge.h"
#include "game/race/opponents/TargetFlight.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Dot, engine::Vector3;

namespace KovraEngine {

static constexpr auto trickTuning = TakedownTargetTuning().tricks;

TargetTricks::Sight TargetTricks::From(const DriftCar& car) {
  const DriftCar& player = *GameEngine::PlayerCar();
  const Vector3 forward = car.GetPlanarTrackForward(), apart = engine::PlaceOf(car) - engine::PlaceOf(player);
  return {Dot(apart, forward), Dot(apart, engine::Cross(engine::Vector3Up, forward)),
      Dot(player.Handling()->velocity() - car.Handling()->velocity(), forward)};
}

TargetTricks::Trick TargetTricks::Next(const Sight& sight, bool isNext) const {
  const auto& letsPast = trickTuning.letsPast;
  const auto& shoves = trickTuning.shoves;
  // Swinging out leads to the shove whatever the player does meanwhile; only a hit, which Watch
  // checks first, prevents it.
  if (_trick == Trick::SwingsOut) return Trick::Shoves;
  // Coming up may be replaced at any time, as it only brings the car into position. The other
  // tricks end in None first.
  const bool isFree = !IsBusy() || _trick == Trick::ComesUp;
  if (!isFree || _rest > 0 || TargetFlight::Resolve() < trickTuning.least) return Trick::None;
  const float aside = std::abs(sight.aside);
  if (isNext && sight.closing > letsPast.slowest && sight.closing < letsPast.fastest && sight.ahead > letsPast.nearest &&
      sight.ahead < sight.closing * letsPast.foresees && aside < letsPast.beside)
    return Trick::LetsPast;
  if (std::abs(sight.closing) < shoves.mostApart && std::abs(sight.ahead) < shoves.level && aside > shoves.nearest &&
      aside < shoves.furthest)
    return Trick::SwingsOut;
  return sight.ahead < shoves.level && sight.ahead > -shoves.comesFrom ? Trick::ComesUp : Trick::None;
}

// m to the right of its line: while it lets him past, away from him where there is room; to swing out, too, and to shove, to where he is
float TargetTricks::LaneFor(const Sight& sight, float here, const AISteeringNode& road) const {
  const float his = here - sight.aside, side = engine::Sign(sight.aside);
  const auto fit = [&](float lane) {
    const float room = trickTuning.fromEdge;
    return engine::Clamp(lane, std::min(room - road.width.left, 0.f), std::max(road.width.right - room, 0.f));
  };
  // Not fitted to the road like the other lanes, since the shove aims at the player himself.
  if (_trick == Trick::Shoves) return his;
  if (_trick == Trick::SwingsOut) return fit(here + side * trickTuning.shoves.swingsBy);
  const float apart = _trick == Trick::ComesUp ? trickTuning.shoves.beside : trickTuning.letsPast.apart;
  const float nearer = fit(his + side * apart), further = fit(his - side * apart);
  // Stays on its own side unless the other one offers at least 1 m more distance. With the player
  // at 2, a wanted distance of 3 and lanes from -5 to 3, a car on his right would get only 1 m
  // there but 3 m on the left, so it changes sides.
  return std::abs(nearer - his) > std::abs(further - his) - 1 ? nearer : further;
}

void TargetTricks::Begin(Trick trick, const Sight& sight, float here, const AISteeringNode& road) {
  // Has to be set before LaneFor, which chooses the lane by it.
  _trick = trick;
  const auto& letsPast = trickTuning.letsPast;
  const auto& shoves = trickTuning.shoves;
  _left = trick == Trick::LetsPast ? letsPast.seconds
      : trick == Trick::ComesUp    ? shoves.comesFor
      : trick == Trick::SwingsOut  ? shoves.swings
                                   : shoves.seconds;
  _lane = LaneFor(sight, here, road);
}

float TargetTricks::MostSpeed(const Sight& sight) const {
  if (!IsBusy()) return engine::Infinity;
  if (_brakes) return 0;
  const float players = GameEngine::PlayerCar()->Handling()->VelocityMagnitude();
  if (_trick == Trick::LetsPast) return players - trickTuning.letsPast.slowest;
  // The further behind it is, the faster it may come up: at 15 m behind, 15 m/s more than the
  // player, plus comesUpBy. Swinging out and shoving keep to his speed.
  return players + (_trick == Trick::ComesUp ? std::max(-sight.ahead, 0.f) + trickTuning.shoves.comesUpBy : 0);
}

void TargetTricks::Watch(const DriftCar& car, bool isNext, float delta) {
  _left -= delta;
  _rest -= delta;
  _open -= delta;
  const engine::Ref<AISteering> driver = car.Navigator();
  if (!driver || !driver->NearestNode() || car.Handling()->isBigVehicle) return;
  const Vector3 right = engine::Cross(engine::Vector3Up, car.GetPlanarTrackForward());
  const float here = Dot(engine::PlaceOf(car) - driver->GetCurrentPositionOnSteeringPath(), right);
  const Sight sight = From(car);
  // Brakes only once it is clear of him sideways, so that he has room to pass. MostSpeed reads
  // this, so it comes first.
  _brakes = _trick == Trick::LetsPast && std::abs(sight.aside) > trickTuning.letsPast.clear;
  const bool isHit = car.HasBeenHitByPlayer(), isPast = _trick == Trick::LetsPast && sight.ahead < -trickTuning.letsPast.past;
  _most = MostSpeed(sight);
  const bool isLevel = _trick == Trick::ComesUp && Next(sight, isNext) != Trick::ComesUp;
  // Follows the player while coming up; the other tricks keep the lane they began with.
  if (_trick == Trick::ComesUp) _lane = LaneFor(sight, here, *driver->NearestNode());
  if (IsBusy() && _left > 0 && !isHit && !isPast && !isLevel) return TargetDodge::PullAside(car, _lane - here, delta);
  // The push goes away from the car: if it is to the right of the player, he is pushed to the
  // left.
  if (_trick == Trick::Shoves && isHit)
    GameEngine::PlayerCar()->Handling()->AddVelocity(right * (-engine::Sign(sight.aside) * trickTuning.shoves.pushes));
  const bool wasBusy = IsBusy(), wasCaughtOut = !isHit && _trick != Trick::ComesUp;
  Begin(isHit ? Trick::None : Next(sight, isNext), sight, here, *driver->NearestNode());
  // Goes on only if a trick has just ended and none follows. If its time runs out while coming up,
  // Next may simply choose the same again.
  if (!wasBusy || IsBusy()) return;
  if (wasCaughtOut) _open = trickTuning.open;
  // Lasts at least as long as the car is open, so that no new trick begins in that time; resolve
  // shortens the remainder.
  _rest = trickTuning.open + trickTuning.rests * (1 - TargetFlight::Resolve());
}

}  // namespace KovraEngine
