#pragma once
#include <string>
#include <vector>
#include "game/vehicle/assembly/Vehicle.h"

class FxGlassParticles;

namespace KovraEngine::Vehicles {

// A car as scenery, for levels that place one in a template: it looks like a real car, but needs none of its components. The game
// has no such level yet. The proxy builds the car, takes over its visible objects with copies of their meshes and materials, and
// destroys the rest.
//   VehicleProxy.cpp           building a car and taking it over
//   VehicleProxyRefresh.cpp    updating the proxy's existing objects
class VehicleProxy : public engine::Component {
 public:
  // ---- set in the template
  struct CarDefinition {
    std::string carId;
    std::string descriptor;  // look of the car; empty for the default
    DPurpose::ePurpose purpose = DPurpose::ePurpose::player;
    DLevel::eEnvironment environment = DLevel::eEnvironment::LosAngeles;
    void SetCar(Row<DCar> to);
    std::string GetDescriptor() const;  // descriptor, or the car's default look if that is empty
    void Declare(engine::Declaration& d);
  };
  struct PartState {
    DPart::ePartType partType = DPart::ePartType::None;
    engine::Ref<engine::Transform> transform;  // the part's model
    void Declare(engine::Declaration& d);
  };
  CarDefinition car;
  bool shadows = true;
  std::vector<PartState> parts;
  std::vector<engine::Ref<engine::Transform>> wheels;

  // ---- found in the car that was taken over
  engine::Ref<engine::Transform> TransformCollider;
  std::vector<engine::Ref<FxSmokeTyre>> TyreFx;
  std::vector<engine::Ref<FxExhaust>> ExhaustFx;
  std::vector<engine::Ref<FxGlassParticles>> GlassFx;
  engine::Ref<FxCrashingSpark> SparkFront;  // sparks when the front hits something
  engine::Ref<FxLandingSpark> SparkRear;    // sparks when the tail lands on the road
  engine::Ref<FxSpark> SparkPoint;          // sparks when the car scrapes along something
  engine::Ref<FxDamageSmoke> DamageSmoke;

  // ---- creation
  static engine::Ref<VehicleProxy> Create(
      const std::string& name, Row<DCar> carData, DPurpose::ePurpose purpose, DLevel::eEnvironment environment);
  static engine::Ref<VehicleProxy> Create(Row<DCar> carData, DPurpose::ePurpose purpose, DLevel::eEnvironment environment) {
    return Create(carData->id, carData, purpose, environment);
  }
  // Makes a proxy of the same type of car in its default look, not in that of the vehicle.
  static engine::Ref<VehicleProxy> Create(const Vehicle& vehicle);

  // ---- changes
  struct RebuildOptions {
    bool keepHierarchy = false;  // updates existing objects instead of replacing them, since other components may refer to them
  };
  void Rebuild(RebuildOptions options) { Rebuild(InstantiateVehicle(car.GetDescriptor()), options); }
  void Rebuild(const VehicleDescriptor& descriptor, RebuildOptions options);
  void Rebuild(engine::Ref<Vehicle> vehicle, RebuildOptions options);  // takes over the look of this vehicle, and destroys it
  void SetShadows(bool enabled);

  // ---- called by the engine
  void Declare(engine::Declaration& d) override;
  void AtCreation() override { Rebuild({.keepHierarchy = true}); }

 private:
  using TransformRef = engine::Ref<engine::Transform>;

  // ---- VehicleProxy.cpp
  engine::Ref<Vehicle> InstantiateVehicle(const std::string& descriptor) const;
  static std::vector<PartState> PartsOf(Vehicle& vehicle);
  static std::vector<TransformRef> WheelsOf(const Vehicle& vehicle);
  void TakeOver(Vehicle& vehicle);  // moves the vehicle's objects here
  void CollectEffects();
  // Gives the target copies of the source's mesh and materials, which outlive the car.
  static void CopyAppearance(engine::SceneObject& target, engine::SceneObject& source);
  // Does the same for an object and all its descendants, which keep their appearance.
  static void DetachFromVehicle(engine::SceneObject& object);

  // ---- VehicleProxyRefresh.cpp
  void RefreshParts(Vehicle& vehicle);
  void RefreshWheels(Vehicle& vehicle);
  static void RefreshPart(engine::SceneObject& part, engine::SceneObject& newPart);
  static void RefreshWheelPieces(engine::SceneObject& wheel, engine::SceneObject& newWheel);
  static void RefreshObject(engine::SceneObject& object, engine::SceneObject& newObject);
  static void Adopt(engine::Ref<engine::SceneObject> newObject, engine::Ref<engine::SceneObject> parent);
  void AdoptAtSamePath(TransformRef newObject, const Vehicle& vehicle);
};

}  // namespace KovraEngine::Vehicles
