#include "game/vehicle/physics/HandlingTuning.h"
#include "engine/core/Declaration.h"

using engine::Curve;

KovraEngine::HandlingTuning KovraEngine::HandlingOfPlayer() {
  HandlingTuning own;
  // From four fifths of the top speed on it turns no faster: so a touch of a key moves it about as far aside there.
  own.SteerSpeedPowerCurve = Curve::Lines({{0, .1f}, {.05f, .2f}, {.15f, 1}, {.35f, .1f}, {.6f, .3f}, {.8f, 1}});
  // While the wheel goes over, the car follows its nose. Held there it slides: the view turns after it, and takes from the steering.
  own.DriftSteeringFrictionCurve = Curve::Lines({{0, 1}, {.8f, 1}, {.93f, 20}, {1, 35}});
  // These end at 80 m/s, for the cars that handle best at .76: what stands there must hold them at any speed, or they would spin.
  // Heavy cars slide furthest, and light ones least.
  own.LowSpeedFrictionFloorHeavy = Curve::Lines({{0, .4f}, {.35f, .05f}, {.5f, .03f}, {.7f, .04f}, {.76f, .2f}, {.875f, .12f}});
  own.LowSpeedFrictionFloor = Curve::Lines({{0, .5f}, {.35f, .1f}, {.6f, .08f}, {.7f, .1f}, {.76f, .28f}, {.875f, .2f}});
  own.LowSpeedFrictionFloorLight = Curve::Lines({{0, .5f}, {.35f, .12f}, {.6f, .1f}, {.7f, .1f}, {.77f, .35f}, {.875f, .25f}});
  // The grip of a drift fades with speed, this one doesn't: a little of it keeps a boosted car from spinning at full lock.
  own.passiveFrictionTolerance = Curve::Lines({{0, .7f}, {.03f, .6f}, {.07f, .05f}, {.5f, .05f}, {.6f, .1f}});
  // Its boost pulls well also where it is slow: most are lit in bends, where a slide takes more than a weak one gives.
  own.rbBoostCurve = Curve::Lines({{0, .8f}, {.7f, .85f}, {1, .5f}});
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
