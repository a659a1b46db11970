#pragma once
#include <vector>
#include "engine/render/Renderer.h"
#include "game/vehicle/assembly/PartTypeMask.h"

namespace KovraEngine::Vehicles {

class Vehicle;
class VehicleVisuals;

// Reflection of a car in the floor. It shows the car's current parts and pose in each frame, with the car's own meshes and
// materials. Created by Vehicle::CreateReflection.
class VehicleReflection : public engine::Component {
 public:
  static engine::Ref<VehicleReflection> Create(Vehicle& vehicle);

  float lampIntensity = .5f;  // brightness of the reflected lamps; 1: as bright as the car's own

  void AfterFrame() override { SyncPieces(); }

 private:
  struct Piece {
    engine::Ref<engine::MeshRenderer> original;
    engine::Ref<engine::MeshRenderer> image;
    bool isLamp;
  };
  void OnVisualChangesApplied(VehicleVisuals&, PartTypeMask) { RebuildPieces(); }
  void RebuildPieces();
  void SyncPieces();  // copies pose and look of the original pieces
  engine::PropertyBlock DimmedLamp(const engine::MeshRenderer& lamp) const;

  engine::Ref<Vehicle> source;
  std::vector<Piece> pieces;
};

}  // namespace KovraEngine::Vehicles
