#pragma once

namespace KovraEngine {

class DriftCar;

// The position of the source car relative to the target when it hits it. None of these functions checks whether the cars touch.
struct Impacts {
  static bool Rear(const DriftCar& sourceCar, const DriftCar& targetCar);    // behind it, within its width
  static bool Side(const DriftCar& sourceCar, const DriftCar& targetCar);    // beside it
  static bool Above(const DriftCar& sourceCar, const DriftCar& targetCar);   // above it, with at most two wheels on the ground
  static bool MidAir(const DriftCar& sourceCar, const DriftCar& targetCar);  // both are in the air
  static bool TBone(const DriftCar& sourceCar, const DriftCar& targetCar);   // beside it, at an angle of 45 to 135 degrees
};

}  // namespace KovraEngine
