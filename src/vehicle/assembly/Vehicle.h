#pragma once
#include "data/cars/DCar.h"
#include "engine/core/NotBuilt.h"
#include "engine/physics/Collider.h"
#include "engine/render/Material.h"
#include "race/effects/CarEffects.h"
#include "vehicle/assembly/CarWheelsController.h"

namespace KovraEngine::Vehicles {

struct VehicleData {
  float wheelRadius = .33f;                            // m
  float bodyOffsetYGame = 0;                           // m
};

// The built body of a car: what is seen of it, and what others touch.
class Vehicle : public engine::Component {
 public:
  engine::Ref<engine::Transform> TransformBody, TransformCollider;     // rolls and tilts; carries the main collider
  engine::Ref<engine::Collider> MeshCollider;
  engine::Ref<engine::Material> PaintMaterial;
  engine::Ref<CarWheelsController> WheelsController;
  std::vector<engine::Ref<engine::Transform>> WheelTransforms, CosmeticWheels;         // front left, right, rear left, right; others
  VehicleData Data;
  Row<DCar> CarData;
  float WheelbaseLength = 2.6f;                        // m
  std::vector<engine::Vector3> BrakeLightPositions;    // from the body
  std::vector<engine::Ref<FxSmokeTyre>> TyreFx;
  engine::Ref<FxSpark> SparkPoint;
  engine::Ref<FxLandingSpark> SparkRear;
  engine::Ref<FxCrashingSpark> SparkFront;
  engine::Ref<FxDamageSmoke> DamageSmoke;

  void ApplyMaterials() { engine::NotBuilt("Vehicle::ApplyMaterials"); }
  void TriggerCrash() { engine::NotBuilt("Vehicle::TriggerCrash"); }
  void ResetCrash() { engine::NotBuilt("Vehicle::ResetCrash"); }
  void SetFlappyDoors() { engine::NotBuilt("Vehicle::SetFlappyDoors"); }
};

}  // namespace KovraEngine::Vehicles
