#pragma once

namespace KovraEngine {

class DriftCar;

// Where the source car, which rams the target, is at that moment. None of these functions checks whether the cars touch.
struct Impacts {
  static bool Side(const DriftCar& sourceCar, const DriftCar& targetCar);    // beside the target
  static bool Above(const DriftCar& sourceCar, const DriftCar& targetCar);   // above the target, at most two wheels on the ground
  static bool MidAir(const DriftCar& sourceCar, const DriftCar& targetCar);  // both cars are in the air
  static bool TBone(const DriftCar& sourceCar, const DriftCar& targetCar);   // beside the target, at 45 to 135 degrees to it

  // ---- not called by the game yet
  static bool Rear(const DriftCar& sourceCar, const DriftCar& targetCar);  // behind the target; their widths overlap
};

}  // namespace KovraEngine
