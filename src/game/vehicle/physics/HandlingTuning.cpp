#include "game/vehicle/physics/HandlingTuning.h"
#include "engine/core/Declaration.h"

using engine::Curve;

// They were looked for together, by driving some ten thousand cars on flat ground and on the game's own roads. A held key slides
// through a bend at any speed and costs hardly any of it; a touch of one moves the car aside, and it goes on nearly straight.
KovraEngine::HandlingTuning KovraEngine::HandlingOfPlayer() {
  HandlingTuning own;
  // This push also brings back what a slide has cost, so it stays strong until near the top. Beyond that boosts are for.
  own.rbAccelCurve = Curve::Lines({{0, .8f}, {.3f, .7f}, {.6f, .5f}, {.9f, .42f}, {1, .15f}});
  own.gearSpeedCurve = Curve::Lines({{.1f, .9f}, {.5f, 1}});
  // Also a short one is felt at once.
  own.rbBoostCurve = Curve::Lines({{0, .7f}, {.5f, .55f}, {1, .5f}});
  own.TopEndBoostIncrease = Curve::Constant(.02f);
  // Most at a walk, to get clear of walls.
  own.SteerSpeedPowerCurve = Curve::Lines({{0, .1f}, {.05f, .3f}, {.1f, 1.8f}, {.2f, 1.5f}, {.35f, .87f}});
  // Hardly any grip but what every wheel has: it slides as soon as it turns. Where it is slow more holds it, or it would go on aside
  // when it turns off a wall. So it does where it is fastest, or it would follow the wheel too late for the next bend.
  own.passiveFrictionTolerance = Curve::Lines({{0, .17f}, {.1f, 0}});
  own.LowSpeedFrictionFloor = Curve::Lines({{0, 1}, {.15f, .8f}, {.35f, .01f}, {.6f, .01f}, {.76f, .2f}, {1, .35f}});
  own.LowSpeedFrictionFloorHeavy = own.LowSpeedFrictionFloor;
  // For the cars that handle best these end at .76, and light ones spin most easily.
  own.LowSpeedFrictionFloorLight = Curve::Lines({{0, 1}, {.15f, .8f}, {.35f, .01f}, {.6f, .01f}, {.76f, .32f}, {1, .35f}});
  own.HighSpeedFrictionCeiling = Curve::Constant(.28f);
  return own;
}

void KovraEngine::HandlingTuning::Declare(engine::Declaration& d) {
  FIELD(suspensionForce);
  FIELD(springDamp);
  FIELD(suspensionForceCurve);
  FIELD(rbAccelCurve);
  FIELD(gearSpeedCurve);
  FIELD(rbBoostCurve);
  FIELD(TopEndBoostIncrease);
  FIELD(SteerSpeedPowerCurve);
  FIELD(passiveFrictionTolerance);
  FIELD(DriftSteeringFrictionCurve);
  FIELD(LowSpeedFrictionFloor);
  FIELD(LowSpeedFrictionFloorLight);
  FIELD(LowSpeedFrictionFloorHeavy);
  FIELD(HighSpeedFrictionCeiling);
}
