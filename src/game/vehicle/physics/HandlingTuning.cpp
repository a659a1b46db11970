#include "game/vehicle/physics/HandlingTuning.h"
#include "engine/core/Declaration.h"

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
