#include "game/vehicle/physics/RoadHold.h"
#include "core/Layers.h"
#include "engine/physics/PhysicsQueries.h"

using engine::RaycastHit, engine::Vector3;

namespace KovraEngine {

static constexpr struct {
  float atRest = .1f;                       // m above the road: no car stands higher
  float flies = 1.2f, thrown = 9;           // m above it, and m/s up from it by a blow: from there on it is free
  float strongest = 50, returns = 5;        // m/s²; m/s for each m that it is too high
  float foreseen = .25f, endOfRamp = 1.8f;  // s; m that the road lies deeper there than where it leads
} holdTuning;

static RaycastHit RoadAt(Vector3 place) {
  constexpr float above = 1.5f, below = 6;
  return engine::Physics::Raycast(place + engine::Vector3Up * above, -engine::Vector3Up, above + below, LayerMasks::EngineGround);
}

float RoadHold::Pull(Vector3 place, Vector3 velocity, bool isOnWheels, float step) {
  constexpr float steep = .8f;  // how far a side's normal points up: that of a ramp leads nowhere
  if (!isHeld && !isOnWheels) return 0;
  const RaycastHit road = RoadAt(place);
  const float high = place.y - road.point.y;
  isHeld = road && road.normal.y > steep && high < holdTuning.flies;
  if (!isHeld || high < holdTuning.atRest) return 0;
  const float rises = -(road.normal.x * velocity.x + road.normal.z * velocity.z) / road.normal.y;  // m/s, of the road below it
  const float tooFast = velocity.y - rises + holdTuning.returns * (high - holdTuning.atRest);
  if (tooFast > holdTuning.thrown) isHeld = false;
  if (tooFast <= 0 || !isHeld) return 0;
  const Vector3 soon = road.point + Vector3(velocity.x, rises, velocity.z) * holdTuning.foreseen;
  const RaycastHit there = RoadAt(soon);
  const bool isOnRamp = there && soon.y - there.point.y > holdTuning.endOfRamp;  // who comes fast leaves it before its end
  return isOnRamp ? 0 : std::min(tooFast, holdTuning.strongest * step);
}

}  // namespace KovraEngine
