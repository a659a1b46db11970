#pragma once
#include "game/vehicle/assembly/Vehicle.h"

class FxGlassParticles;

namespace KovraEngine::Vehicles {

// Stands in a scene for a car as plain scenery: builds the car, takes over what is seen of it, with meshes and materials of
// its own, and lets the rest go. What the scene already holds of it is kept and brought up to date, so that others may refer
// to it.
class VehicleProxy : public engine::Component {
 public:
  // Which car, and for what.
  struct CarDefinition {
    std::string carId, descriptor;  // the second: its look; empty: the usual one
    DPurpose::ePurpose purpose = DPurpose::ePurpose::player;
    DLevel::eEnvironment environment = DLevel::eEnvironment::LosAngeles;
    void SetCar(Row<DCar> to);
    std::string GetDescriptor() const;  // empty: no car
    void Declare(engine::Declaration& d);
  };
  struct PartState {
    DPart::ePartType partType = DPart::ePartType::None;
    engine::Ref<engine::Transform> transform;
    void Declare(engine::Declaration& d);
  };

  CarDefinition car;
  bool shadows = true;
  std::vector<PartState> parts;  // by their slots
  std::vector<engine::Ref<engine::Transform>> wheels;

  // ---- effects that came with the car, for whoever wants to play them
  engine::Ref<engine::Transform> TransformCollider;
  std::vector<engine::Ref<FxSmokeTyre>> TyreFx;
  std::vector<engine::Ref<FxExhaust>> ExhaustFx;
  std::vector<engine::Ref<FxGlassParticles>> GlassFx;
  engine::Ref<FxCrashingSpark> SparkFront;
  engine::Ref<FxLandingSpark> SparkRear;
  engine::Ref<FxSpark> SparkPoint;
  engine::Ref<FxDamageSmoke> DamageSmoke;

  static engine::Ref<VehicleProxy> Create(
      const std::string& name, Row<DCar> carData, DPurpose::ePurpose purpose, DLevel::eEnvironment environment);
  static engine::Ref<VehicleProxy> Create(Row<DCar> carData, DPurpose::ePurpose purpose, DLevel::eEnvironment environment) {
    return Create(carData->id, carData, purpose, environment);
  }
  static engine::Ref<VehicleProxy> Create(const Vehicle& vehicle);  // another of its kind, with the usual look
  void Rebuild(bool keepHierarchy) { Rebuild(InstantiateVehicle(car.GetDescriptor()), keepHierarchy); }
  void Rebuild(const VehicleDescriptor& descriptor, bool keepHierarchy);
  void Rebuild(engine::Ref<Vehicle> vehicle, bool keepHierarchy);  // the vehicle goes
  void SetShadows(bool enabled);

  void Declare(engine::Declaration& d) override;
  void AtCreation() override { Rebuild(true); }

 private:
  using Place = engine::Ref<engine::Transform>;
  engine::Ref<Vehicle> InstantiateVehicle(const std::string& look) const;
  void TakeOver(Vehicle& vehicle, std::vector<PartState> newParts, std::vector<Place> newWheels);
  void Refresh(Vehicle& vehicle, std::vector<PartState> newParts, std::vector<Place> newWheels);
  void MoveIn(Place part, Vehicle& vehicle);
};

}  // namespace KovraEngine::Vehicles
