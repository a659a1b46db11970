#pragma once
#include <string>
#include <vector>
#include "game/vehicle/assembly/Vehicle.h"

class FxGlassParticles;

namespace KovraEngine::Vehicles {

// A car as scenery, for levels that place one in a template: it looks like a real car, but needs none of its components. The game
// has no such level yet. The proxy builds the car, takes over its visible objects with copies of their meshes and materials, and
// destroys the rest.
class VehicleProxy : public engine::Component {
 public:
  struct CarDefinition {
    std::string carId;
    std::string descriptor;  // look of the car; empty for the default
    DPurpose::ePurpose purpose = DPurpose::ePurpose::player;
    DLevel::eEnvironment environment = DLevel::eEnvironment::LosAngeles;
    void SetCar(Row<DCar> to);
    std::string GetDescriptor() const;  // descriptor, or the car's default look if that is empty
    void Declare(engine::Declaration& d);
  };
  struct PartState {  // the model in a slot
    DPart::ePartType partType = DPart::ePartType::None;
    engine::Ref<engine::Transform> transform;
    void Declare(engine::Declaration& d);
  };

  CarDefinition car;
  bool shadows = true;
  std::vector<PartState> parts;
  std::vector<engine::Ref<engine::Transform>> wheels;

  // ---- taken over from the car
  engine::Ref<engine::Transform> TransformCollider;
  std::vector<engine::Ref<FxSmokeTyre>> TyreFx;
  std::vector<engine::Ref<FxExhaust>> ExhaustFx;
  std::vector<engine::Ref<FxGlassParticles>> GlassFx;
  engine::Ref<FxCrashingSpark> SparkFront;  // sparks when the front hits something
  engine::Ref<FxLandingSpark> SparkRear;    // sparks when the tail lands on the road
  engine::Ref<FxSpark> SparkPoint;          // sparks when the car scrapes along something
  engine::Ref<FxDamageSmoke> DamageSmoke;

  static engine::Ref<VehicleProxy> Create(
      const std::string& name, Row<DCar> carData, DPurpose::ePurpose purpose, DLevel::eEnvironment environment);
  static engine::Ref<VehicleProxy> Create(Row<DCar> carData, DPurpose::ePurpose purpose, DLevel::eEnvironment environment) {
    return Create(carData->id, carData, purpose, environment);
  }
  // Makes a proxy of the same type of car in its default look, not in that of the vehicle.
  static engine::Ref<VehicleProxy> Create(const Vehicle& vehicle);
  struct RebuildOptions {
    bool keepHierarchy = false;  // updates existing objects instead of replacing them
  };
  // AtCreation keeps the hierarchy, since a template already contains the objects, and other components may refer to them.
  void Rebuild(RebuildOptions options) { Rebuild(InstantiateVehicle(car.GetDescriptor()), options); }
  void Rebuild(const VehicleDescriptor& descriptor, RebuildOptions options);
  void Rebuild(engine::Ref<Vehicle> vehicle, RebuildOptions options);  // takes over the look of this vehicle, and destroys it
  void SetShadows(bool enabled);

  void Declare(engine::Declaration& d) override;
  void AtCreation() override { Rebuild({.keepHierarchy = true}); }

 private:
  using TransformRef = engine::Ref<engine::Transform>;
  engine::Ref<Vehicle> InstantiateVehicle(const std::string& descriptor) const;
  static std::vector<PartState> PartsOf(Vehicle& vehicle);
  static std::vector<TransformRef> WheelsOf(const Vehicle& vehicle);
  void TakeOver(Vehicle& vehicle);  // moves the vehicle's objects here
  // These two functions keep the proxy's objects, and give them the vehicle's look.
  void RefreshParts(Vehicle& vehicle);
  void RefreshWheels(Vehicle& vehicle);
  void CollectEffects();
  void MoveToSamePath(TransformRef part, Vehicle& vehicle);
};

}  // namespace KovraEngine::Vehicles
