#pragma once

namespace KovraEngine {

class DriftCar;

// How one car stands to another as it hits it.
struct Impacts {
  static bool Rear(const DriftCar& sourceCar, const DriftCar& targetCar);    // behind it, and not past its side
  static bool Side(const DriftCar& sourceCar, const DriftCar& targetCar);    // beside it
  static bool Above(const DriftCar& sourceCar, const DriftCar& targetCar);   // over it, on two wheels at most
  static bool MidAir(const DriftCar& sourceCar, const DriftCar& targetCar);  // neither on the ground
  static bool TBone(const DriftCar& sourceCar, const DriftCar& targetCar);   // beside it, and across
};

}  // namespace KovraEngine
