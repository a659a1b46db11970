#include "game/race/takedowns/Impacts.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Vector3;

namespace KovraEngine {

static const engine::Transform& PoseOf(const DriftCar& car) { return *car.object->Transform(); }
static Vector3 HalfSize(const DriftCar& car, Vector3 scale) { return car.vehicle->MeshCollider->Mesh()->bounds.extents * scale; }
static Vector3 HalfSize(const DriftCar& car) { return HalfSize(car, PoseOf(car).LossyScale()); }
static Vector3 SeenFrom(const DriftCar& targetCar, const DriftCar& sourceCar) {
  return PoseOf(targetCar).InverseTransformPoint(PoseOf(sourceCar).Position());
}

bool Impacts::Rear(const DriftCar& sourceCar, const DriftCar& targetCar) {
  const Vector3 place = SeenFrom(targetCar, sourceCar), size = HalfSize(targetCar);
  return place.z < -size.z && std::abs(place.x) < HalfSize(sourceCar, PoseOf(targetCar).LossyScale()).x + size.x;
}
bool Impacts::Side(const DriftCar& sourceCar, const DriftCar& targetCar) {
  const Vector3 place = SeenFrom(targetCar, sourceCar), size = HalfSize(targetCar);
  return std::abs(place.x) > size.x && std::abs(place.z) < size.z;
}
bool Impacts::Above(const DriftCar& sourceCar, const DriftCar& targetCar) {
  return PoseOf(sourceCar).Position().y >= PoseOf(targetCar).Position().y && sourceCar.Handling()->NumContactWheels() <= 2 &&
      SeenFrom(targetCar, sourceCar).y >= .75f * HalfSize(targetCar).y;
}
bool Impacts::MidAir(const DriftCar& sourceCar, const DriftCar& targetCar) {
  auto flies = [](const DriftCar& car) { return !car.Handling()->IsTouchingGround() && !car.Handling()->WasTouchingGround(); };
  return flies(sourceCar) && flies(targetCar);
}
bool Impacts::TBone(const DriftCar& sourceCar, const DriftCar& targetCar) {
  const float angle = std::acos(engine::Dot(PoseOf(targetCar).Forward(), PoseOf(sourceCar).Forward())) * engine::Rad2Deg;
  return angle >= 45 && angle <= 135 && Side(sourceCar, targetCar);
}

}  // namespace KovraEngine
