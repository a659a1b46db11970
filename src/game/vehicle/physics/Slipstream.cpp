/*
 * Finds out whose wake the car drives in and how hard that draws it on. Feel lets Behind measure
 * the wake of rivals and civilian cars during a race, keeps the one with the most shelter, and
 * moves the strength towards it step by step. Pull turns that strength into an acceleration, so it
 * depends on what the last Feel left behind.
 */
#include "game/vehicle/physics/Slipstream.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp01, engine::Dot, engine::PlaceOf, engine::Vector3;

namespace KovraEngine {

static constexpr struct {
  float reach = 45, whole = 20;           // m behind
  float halfWidth = 1.7f, widens = .04f;  // m; more for each m behind
  float near = 5;                         // m aside of whoever could pull into it
  float slowest = 40, slowestAhead = 15;  // m/s, of whoever follows, and of the other
  float sameWay = .9f;                    // cosine between their ways
  float grows = .6f, lasts = .9f;         // s, to its whole strength and back
  float pull = 17;                        // m/s²
  float closes = 9, closesAtMost = 14;    // m/s, from which on it pulls less, and not at all
} wakeTuning;

Slipstream::Wake Slipstream::Behind(Vector3 place, Vector3 velocity, const DriftCar& own) {
  const Vector3 ownVelocity = own.Handling()->velocity();
  const float speed = engine::Magnitude(ownVelocity), others = engine::Magnitude(velocity);
  // Past this test, others is at least 15, so the division below can't be by zero.
  if (speed < wakeTuning.slowest || others < wakeTuning.slowestAhead) return {};
  const Vector3 way = velocity / others, between = place - PlaceOf(own);
  const float behind = Dot(between, way), aside = engine::Magnitude(between - way * behind);
  if (behind <= 0 || behind > wakeTuning.reach || Dot(way, ownVelocity) < wakeTuning.sameWay * speed) return {};
  if (aside > wakeTuning.near) return {};
  // Beside the wake but within 5 m of its line, only the distance goes back, without shelter: Feel
  // can still make this rival the leader.
  if (aside > wakeTuning.halfWidth + wakeTuning.widens * behind) return {behind};
  // Whole up to 20 m behind, then fading to 0 at 45 m: at 30 m it is (45 - 30) / 25 = 0.6.
  const float shelter = Clamp01((wakeTuning.reach - behind) / (wakeTuning.reach - wakeTuning.whole));
  return {behind, shelter, Dot(ownVelocity - velocity, way)};
}

void Slipstream::Feel(const DriftCar& car, bool isRacing, float time) {
  Wake best;
  float nearest = engine::Infinity;
  leader = nullptr;
  const auto follow = [&](const engine::Component& other, Vector3 velocity) {
    const Wake wake = Behind(PlaceOf(other), velocity, car);
    if (wake.shelter > best.shelter && car.Handling()->IsTouchingGround()) best = wake;
    return wake.behind;
  };
  if (isRacing) {
    for (const engine::Ref<DriftCar>& rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc()) {
      if (!rival || !rival->object->IsActive() || rival->DidCrash) continue;
      const float behind = follow(*rival, rival->Handling()->velocity());
      if (behind <= 0 || behind > nearest) continue;
      nearest = behind;
      leader = rival;
    }
    for (const CivilianCar* other : CivilianCar::OnRoad)
      if (!other->IsCrashed() && other->RB()) follow(*other, other->RB()->Velocity());
  }
  // Once the wake is lost, its closing speed stays, because Pull still needs it while the strength
  // fades.
  if (best.shelter > 0) in = best;
  else in.shelter = 0;
  strength = engine::MoveTowards(strength, best.shelter, time / (best.shelter > strength ? wakeTuning.grows : wakeTuning.lasts));
}

float Slipstream::Pull() const {
  // Closing in at 11.5 m/s halves the pull: at full strength, 17 becomes 8.5 m/s².
  return wakeTuning.pull * strength *
      (1 - Clamp01((in.closing - wakeTuning.closes) / (wakeTuning.closesAtMost - wakeTuning.closes)));
}

}  // namespace KovraEngine
