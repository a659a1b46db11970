#include "game/race/takedowns/Impacts.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Vector3;

namespace KovraEngine {

static const engine::Transform& CarTransform(const DriftCar& car) { return *car.object->Transform(); }
static Vector3 HalfSize(const DriftCar& car, Vector3 scale) { return car.vehicle->MeshCollider->Mesh()->bounds.extents * scale; }
static Vector3 HalfSize(const DriftCar& car) { return HalfSize(car, CarTransform(car).LossyScale()); }

// Returns the source car's position in the target car's space.
static Vector3 PositionRelativeTo(const DriftCar& targetCar, const DriftCar& sourceCar) {
  return CarTransform(targetCar).InverseTransformPoint(CarTransform(sourceCar).Position());
}

bool Impacts::Rear(const DriftCar& sourceCar, const DriftCar& targetCar) {
  const Vector3 relativePosition = PositionRelativeTo(targetCar, sourceCar);
  const Vector3 halfSize = HalfSize(targetCar);
  const float sourceHalfWidth = HalfSize(sourceCar, CarTransform(targetCar).LossyScale()).x;
  return relativePosition.z < -halfSize.z && std::abs(relativePosition.x) < sourceHalfWidth + halfSize.x;
}
bool Impacts::Side(const DriftCar& sourceCar, const DriftCar& targetCar) {
  const Vector3 relativePosition = PositionRelativeTo(targetCar, sourceCar);
  const Vector3 halfSize = HalfSize(targetCar);
  return std::abs(relativePosition.x) > halfSize.x && std::abs(relativePosition.z) < halfSize.z;
}
bool Impacts::Above(const DriftCar& sourceCar, const DriftCar& targetCar) {
  constexpr float minHeight = .75f;  // of the target's half height
  constexpr int maxContactWheels = 2;
  const bool isHigher = CarTransform(sourceCar).Position().y >= CarTransform(targetCar).Position().y;
  return isHigher && sourceCar.Handling()->NumContactWheels() <= maxContactWheels &&
      PositionRelativeTo(targetCar, sourceCar).y >= minHeight * HalfSize(targetCar).y;
}
bool Impacts::MidAir(const DriftCar& sourceCar, const DriftCar& targetCar) {
  auto isAirborne = [](const DriftCar& car) { return !car.Handling()->IsTouchingGround() && !car.Handling()->WasTouchingGround(); };
  return isAirborne(sourceCar) && isAirborne(targetCar);
}
bool Impacts::TBone(const DriftCar& sourceCar, const DriftCar& targetCar) {
  const float angle =
      std::acos(engine::Dot(CarTransform(targetCar).Forward(), CarTransform(sourceCar).Forward())) * engine::Rad2Deg;
  constexpr float minAngle = 45, maxAngle = 135;  // degrees
  return angle >= minAngle && angle <= maxAngle && Side(sourceCar, targetCar);
}

}  // namespace KovraEngine
