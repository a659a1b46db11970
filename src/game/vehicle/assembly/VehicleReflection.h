#pragma once
#include "engine/render/Renderer.h"
#include "game/vehicle/assembly/PartTypeMask.h"

namespace KovraEngine::Vehicles {

class Vehicle;
class VehicleVisuals;

// A car's image in the floor that it stands on: whatever the car wears and does, it shows too. It borrows the car's meshes and
// materials, so that it costs no more than its drawing. Vehicle::CreateReflection makes it.
class VehicleReflection : public engine::Component {
 public:
  static engine::Ref<VehicleReflection> Create(Vehicle& of);

  float lampIntensity = .5f;  // share of the car's own lamps

  void AfterFrame() override { Follow(); }

 private:
  struct Piece {
    engine::Ref<engine::MeshRenderer> of, image;
    bool isLamp;
  };
  void Collect();  // the car is put together anew
  void Follow();
  void OnVisualChangesApplied(VehicleVisuals&, PartTypeMask) { Collect(); }

  engine::Ref<Vehicle> source;
  std::vector<Piece> pieces;
};

}  // namespace KovraEngine::Vehicles
