/*
 * Picks a lane by cost. When the timer runs out, Choose has Look list the civilian cars ahead with
 * place and time of meeting, and LookBeside the racers alongside; then it tries lanes across the
 * road and keeps the one for which Danger plus the penalties for changing and for detours is
 * least. Between looks the last result stands, and with nobody listed the caller's wish passes
 * through unchanged.
 */
#include "game/race/opponents/LaneThroughTraffic.h"
#include "core/Timers.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/opponents/DriverTuning.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Dot, engine::Ref, engine::Vector3;

namespace KovraEngine {

static constexpr DriverTrafficTuning trafficTuning;

static Vector3 RightOf(Vector3 forward) { return engine::Cross(engine::Vector3Up, forward); }

std::optional<float> LaneThroughTraffic::Choose(const DriftCar& car, std::optional<float> wish) {
  if ((untilLook -= Timers::GameDT()) > 0) return things.empty() ? wish : chosen;
  untilLook = trafficTuning.interval;
  // Read before Look refills the list. When traffic first appears, chosen may be out of date, so
  // the cost of changing is then measured from where the car is.
  const bool wasFree = things.empty();
  Look(car);
  if (things.empty()) return wish;
  if (wasFree) chosen = own;
  // Without a nearest node, Look leaves the list empty, so the return above has already covered
  // that case.
  const Ref<AISteeringNode> node = car.Navigator()->NearestNode();
  const float from = trafficTuning.fromEdge - node->width.left, to = node->width.right - trafficTuning.fromEdge;
  const float before = chosen;
  float least = engine::Infinity;
  for (float lane = from; lane <= to; lane += trafficTuning.apart) {
    const float cost =
        Danger(lane) + trafficTuning.change * std::abs(lane - before) + trafficTuning.detour * std::abs(lane - wish.value_or(own));
    if (cost >= least) continue;
    least = cost;
    chosen = lane;
  }
  return chosen;
}

void LaneThroughTraffic::Look(const DriftCar& car) {
  constexpr float slow = 15, level = 3;                 // m/s; m that others are behind its middle and still count
  constexpr float halfWidth = 1.1f, halfLonger = 1.4f;  // m: of a car, and what its length adds where it lies across
  const AISteering& road = *car.Navigator();
  const Vector3 place = engine::PlaceOf(car), way = car.Handling()->VelocityNormal();
  const float speed = std::max(car.Handling()->VelocityMagnitude(), slow);
  things.clear();
  beside.clear();
  if (!road.NearestNode()) return;
  own = Dot(place - road.GetCurrentPositionOnSteeringPath(), RightOf(car.GetPlanarTrackForward()));
  for (const CivilianCar* other : CivilianCar::OnRoad) {
    const Vector3 to = engine::PlaceOf(*other) - place;
    const Vector3 pace = other->RB() ? other->RB()->Velocity() : engine::Vector3Zero;
    // The closing speed counts as at least 15 m/s, so that a car that pulls away can't make the
    // divisor zero or negative: at 30 m/s, 60 m behind one doing 25, this gives 4 s, not 12.
    const float ahead = Dot(to, way), time = ahead / std::max(speed - Dot(pace, way), slow);
    AISteering::AheadPointData there;
    if (ahead < -level || time > trafficTuning.sight || !road.TryFindPointAheadOnSteeringPath(engine::Magnitude(to), there))
      continue;
    const Vector3 right = RightOf(there.Forward);
    const float aside = Dot(engine::PlaceOf(*other) - there.Position, right);
    if (std::abs(aside) > trafficTuning.widest || std::abs(to.y - (there.Position.y - place.y)) > trafficTuning.widest) continue;
    const float swerves = other->IsOncoming() ? trafficTuning.swerves / 2 : 0;
    // Moving the middle to the left and widening the reach by the same amount keeps the right edge
    // in place, so an oncoming car gets its extra room on the left only.
    things.push_back({aside - swerves + Dot(pace, right) * std::max(time, 0.f),
        swerves + halfWidth + halfLonger * std::abs(Dot(other->object->Transform()->Forward(), right)), std::max(time, 0.f)});
  }
  if (!things.empty()) LookBeside(car);
}

void LaneThroughTraffic::LookBeside(const DriftCar& car) {
  constexpr float level = 8;  // m before or behind it
  const Vector3 right = RightOf(car.GetPlanarTrackForward());
  for (const Ref<DriftCar>& other : GameEngine::Instance()->CarManager()->GetAllCarsNonAlloc()) {
    if (!other || other.Get() == &car || other->IsDead()) continue;
    const Vector3 to = engine::PlaceOf(*other) - engine::PlaceOf(car);
    if (std::abs(Dot(to, car.Handling()->VelocityNormal())) < level) beside.push_back(Dot(to, right));
  }
}

float LaneThroughTraffic::Danger(float lane) const {
  constexpr float halfCar = 1.2f;  // m, as it slides a little
  float danger = 0;
  const float moves = lane - own;
  // A racer 3 m to the right makes a move of more than .6 m to the right cost extra.
  for (const float racer : beside)
    if (racer * moves > 0 && std::abs(moves) > std::abs(racer) - 2 * halfCar) danger += trafficTuning.pushing;
  for (const Thing& thing : things) {
    // The car can't change lanes at once: it stays put for the first seconds, given by answers,
    // then moves sideways at the rate crosses. So a close obstacle is judged by where the car
    // still is.
    const float crossed = std::max(thing.time - trafficTuning.answers, 0.f) * trafficTuning.crosses;
    const float room = std::abs(own + Clamp(moves, -crossed, crossed) - thing.aside) - halfCar - thing.reach;
    // A deeper overlap costs more, so that lanes still differ when none is free.
    danger += room < 0 ? trafficTuning.hit - room : std::max(trafficTuning.comfort - room, 0.f) * trafficTuning.tight;
  }
  return danger;
}

}  // namespace KovraEngine
