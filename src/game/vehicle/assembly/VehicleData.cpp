/*
 * Lists the named fields of a car's dimensions for reading, and derives the wheels' middles from
 * them.
 */
#include "game/vehicle/assembly/VehicleData.h"
#include "engine/core/Declaration.h"

using engine::Vector3;

namespace KovraEngine::Vehicles {

void VehicleData::Declare(engine::Declaration& d) {
  FIELD(collisionCorners);
  FIELD(collisionRoof);
  FIELD(wheelDistanceZ);
  FIELD(wheelDistanceX);
  FIELD(wheelDistanceRearOffset);
  FIELD(turnCenterZ);
  FIELD(wheelRadius);
  FIELD(rearWheelScale);
  FIELD(bodyOffsetYGarage);
  FIELD(bodyOffsetYGame);
  FIELD(wingLegPositions);
  FIELD(wingAngle);
  OPTIONAL(wingHeight);
}

std::array<Vector3, 4> VehicleData::WheelPositions() const {
  const float frontX = wheelDistanceX / 2;
  const float rearX = frontX + wheelDistanceRearOffset;
  // With the default wheelbase of 2 and a share of .25, the front axle is at z = 0.5 and the rear
  // axle at 0.5 - 2 = -1.5.
  const float frontZ = turnCenterZ * wheelDistanceZ;
  // Measured from the front axle, so the wheelbase stays the same wherever the pivot is.
  const float rearZ = frontZ - wheelDistanceZ;
  return {
      Vector3(-frontX, wheelRadius, frontZ),
      Vector3(frontX, wheelRadius, frontZ),
      Vector3(-rearX, RearWheelRadius(), rearZ),
      Vector3(rearX, RearWheelRadius(), rearZ),
  };
}

}  // namespace KovraEngine::Vehicles
