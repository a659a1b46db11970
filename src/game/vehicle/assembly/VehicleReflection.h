#pragma once
#include <vector>
#include "engine/render/Renderer.h"
#include "game/vehicle/assembly/PartTypeMask.h"

namespace KovraEngine::Vehicles {

class Vehicle;
class VehicleVisuals;

// Reflection of a car in the floor. It always shows the car's current parts and pose. It uses the same meshes and materials, so it
// needs no additional memory for them. Created by Vehicle::CreateReflection.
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
  void RebuildPieces();  // called after the car has been rebuilt
  void SyncPieces();     // copies pose, mesh and materials of the original pieces
  void OnVisualChangesApplied(VehicleVisuals&, PartTypeMask) { RebuildPieces(); }

  engine::Ref<Vehicle> source;
  std::vector<Piece> pieces;
};

}  // namespace KovraEngine::Vehicles
