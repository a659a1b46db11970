#include "game/race/takedowns/Impacts.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Vector3;

namespace KovraEngine {

static const engine::Transform& CarTransform(const DriftCar& car) { return *car.object->Transform(); }

// All cars have scale 1, so sizes and positions in the space of either car can be compared.
static Vector3 HalfSize(const DriftCar& car) { return car.vehicle->MeshCollider->Mesh()->bounds.extents; }

// Returns the source car's position in the target car's space: x to the right, y up, z forwards.
static Vector3 RelativePosition(const DriftCar& sourceCar, const DriftCar& targetCar) {
  return CarTransform(targetCar).InverseTransformPoint(CarTransform(sourceCar).Position());
}

bool Impacts::Side(const DriftCar& sourceCar, const DriftCar& targetCar) {
  const Vector3 relativePosition = RelativePosition(sourceCar, targetCar);
  const Vector3 halfSize = HalfSize(targetCar);
  return std::abs(relativePosition.x) > halfSize.x && std::abs(relativePosition.z) < halfSize.z;
}

bool Impacts::Above(const DriftCar& sourceCar, const DriftCar& targetCar) {
  constexpr float minHeight = .75f;  // height of the source car's origin above the target's, in halves of the target's height
  constexpr int maxContactWheels = 2;
  // RelativePosition alone would also be positive below an overturned target.
  const bool isHigher = CarTransform(sourceCar).Position().y >= CarTransform(targetCar).Position().y;
  return isHigher && sourceCar.Handling()->NumContactWheels() <= maxContactWheels &&
      RelativePosition(sourceCar, targetCar).y >= minHeight * HalfSize(targetCar).y;
}

// Returns whether no wheel touches the ground, neither now nor in the previous physics step.
static bool IsAirborne(const DriftCar& car) { return !car.Handling()->IsTouchingGround() && !car.Handling()->WasTouchingGround(); }

bool Impacts::MidAir(const DriftCar& sourceCar, const DriftCar& targetCar) {
  return IsAirborne(sourceCar) && IsAirborne(targetCar);
}

bool Impacts::TBone(const DriftCar& sourceCar, const DriftCar& targetCar) {
  constexpr float minAngle = 45, maxAngle = 135;  // degrees
  const float angle = engine::Angle(CarTransform(targetCar).Forward(), CarTransform(sourceCar).Forward());
  return angle >= minAngle && angle <= maxAngle && Side(sourceCar, targetCar);
}

// ---- not called by the game yet

bool Impacts::Rear(const DriftCar& sourceCar, const DriftCar& targetCar) {
  const Vector3 relativePosition = RelativePosition(sourceCar, targetCar);
  const Vector3 halfSize = HalfSize(targetCar);
  return relativePosition.z < -halfSize.z && std::abs(relativePosition.x) < HalfSize(sourceCar).x + halfSize.x;
}

}  // namespace KovraEngine
