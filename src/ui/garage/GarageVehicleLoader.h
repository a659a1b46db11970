#pragma once
#include "core/Layers.h"
#include "engine/core/Event.h"
#include "engine/core/Routine.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "toolkit/widgets/DataBinderBehaviour.h"

// Holds a single car, which is built in the background from the look that is bound.
class GarageVehicleLoader : public DataBinderBehaviour<engine::Shared<KovraEngine::Vehicles::VehicleDescriptor>> {
 public:
  using VehicleRef = engine::Ref<KovraEngine::Vehicles::Vehicle>;

  // ---- the bound look
  Row<DCar> CarData() const { return HasBoundData() ? Data()->CarData() : nullptr; }
  engine::Vector3 CameraPivotOffset() const { return CarData() ? CarData()->cameraPivotGarage : engine::Vector3Zero; }

  // ---- the car
  bool IsLoading() const { return mLoading; }
  VehicleRef Vehicle() const { return mVehicle; }  // null while it is being built, or if that failed
  engine::Event<VehicleRef> LoadCompleted;         // null after a failure
  // Changes the parts of the existing car at once. No-op while it is being built.
  void ChangeLook(const KovraEngine::Vehicles::VehicleDescriptor& to);
  void SetLayer(int layer);  // render layer for this car and all later cars

 protected:
  void OnBinding(engine::Shared<KovraEngine::Vehicles::VehicleDescriptor>) override;
  void OnUnbinding(engine::Shared<KovraEngine::Vehicles::VehicleDescriptor>) override;

 private:
  engine::Routine Load();
  void PlaceVehicle();
  void DestroyVehicle();

  VehicleRef mVehicle;
  int mVehicleLayer = Layers::Vehicle;

  // ---- while the car is being built
  bool mLoading = false;
  engine::Ref<engine::RunningRoutine> loadRoutine;
  KovraEngine::Vehicles::VehicleBuilder::Task mVehicleBuildTask;
};
