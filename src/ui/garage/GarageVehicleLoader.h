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
  Row<DCar> CarData() const { return HasBoundData() ? Data()->CarData() : nullptr; }
  VehicleRef Vehicle() const { return mVehicle; }  // null while it is being built, or if that failed
  bool IsLoading() const { return mLoading; }
  engine::Vector3 CameraPivotOffset() const { return CarData() ? CarData()->cameraPivotGarage : engine::Vector3Zero; }
  // Changes the parts of the existing car at once. No-op while it is being built.
  void ChangeLook(const KovraEngine::Vehicles::VehicleDescriptor& to);
  void SetLayer(int layer);                 // render layer for this car and all later ones
  engine::Event<VehicleRef> LoadCompleted;  // null after a failure

 protected:
  void OnBinding(engine::Shared<KovraEngine::Vehicles::VehicleDescriptor>) override;
  void OnUnbinding(engine::Shared<KovraEngine::Vehicles::VehicleDescriptor>) override;

 private:
  engine::Routine Load();
  void DestroyVehicle();
  VehicleRef mVehicle;
  KovraEngine::Vehicles::VehicleBuilder::Task mVehicleBuildTask;
  engine::Ref<engine::RunningRoutine> loadRoutine;
  int mVehicleLayer = Layers::Vehicle;
  bool mLoading = false;
};
