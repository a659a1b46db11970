#include "game/vehicle/physics/HandlingTuning.h"
#include "engine/core/Declaration.h"

using engine::Curve;

// The curves of the least grip end at 80 m/s, and earlier for cars that handle well: what stands there also holds the fastest ones,
// which would spin with less. Whoever steers far is held a little more than others, since that grip doesn't fade with speed.
KovraEngine::HandlingTuning KovraEngine::HandlingOfPlayer() {
  HandlingTuning own;
  own.LowSpeedFrictionFloor = Curve::Lines({{0, .5f}, {.35f, .05f}, {.6f, 0}, {.7f, 0}, {.77f, .2f}});
  own.LowSpeedFrictionFloorHeavy = own.LowSpeedFrictionFloor;
  own.LowSpeedFrictionFloorLight = Curve::Lines({{0, .5f}, {.35f, .07f}, {.6f, 0}, {.7f, 0}, {.77f, .25f}});
  own.passiveFrictionTolerance = Curve::Lines({{0, .7f}, {.03f, .6f}, {.07f, .08f}});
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
