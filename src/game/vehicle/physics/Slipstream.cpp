#include "game/vehicle/physics/Slipstream.h"

using engine::Clamp01, engine::Dot, engine::Vector3;

namespace KovraEngine {

static constexpr struct {
  float reach = 45, whole = 20;           // m behind
  float halfWidth = 1.7f, widens = .04f;  // m; more for each m behind
  float slowest = 40, slowestAhead = 15;  // m/s, of whoever follows, and of the other
  float sameWay = .9f;                    // cosine between their ways
  float grows = 1.2f, lasts = .9f;        // s, to its whole strength and back
  float pull = 9;                         // m/s²
  float closes = 5, closesAtMost = 10;    // m/s, from which on it pulls less, and not at all
} wakeTuning;

Slipstream::Wake Slipstream::Behind(const Mover& other, const Mover& own) {
  const float speed = engine::Magnitude(own.velocity), others = engine::Magnitude(other.velocity);
  if (speed < wakeTuning.slowest || others < wakeTuning.slowestAhead) return {};
  const Vector3 way = other.velocity / others, between = other.place - own.place;
  const float behind = Dot(between, way);
  if (behind <= 0 || behind > wakeTuning.reach || Dot(way, own.velocity) < wakeTuning.sameWay * speed) return {};
  if (engine::Magnitude(between - way * behind) > wakeTuning.halfWidth + wakeTuning.widens * behind) return {};
  return {Clamp01((wakeTuning.reach - behind) / (wakeTuning.reach - wakeTuning.whole)), Dot(own.velocity - other.velocity, way)};
}

void Slipstream::Feel(const Wake& best, float time) {
  if (best.shelter > 0) in = best;
  else in.shelter = 0;
  strength = engine::MoveTowards(strength, best.shelter, time / (best.shelter > strength ? wakeTuning.grows : wakeTuning.lasts));
}

float Slipstream::Pull() const {
  return wakeTuning.pull * strength *
      (1 - Clamp01((in.closing - wakeTuning.closes) / (wakeTuning.closesAtMost - wakeTuning.closes)));
}

}  // namespace KovraEngine
