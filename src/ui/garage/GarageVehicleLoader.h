#pragma once
#include "engine/core/Event.h"
#include "engine/core/Routine.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "toolkit/widgets/DataBinderBehaviour.h"

// Holds one car: that of the look which is bound to it. It builds it beside the game, and never holds two.
class GarageVehicleLoader : public DataBinderBehaviour<engine::Shared<KovraEngine::Vehicles::VehicleDescriptor>> {
 public:
  using VehicleRef = engine::Ref<KovraEngine::Vehicles::Vehicle>;
  Row<DCar> CarData() const { return HasBoundData() ? Data()->CarData() : nullptr; }
  VehicleRef Vehicle() const { return mVehicle; }  // none: it is being built, or can't be
  bool IsLoading() const { return mLoading; }
  engine::Vector3 CameraPivotOffset() const { return CarData() ? CarData()->cameraPivotGarage : engine::Vector3Zero; }
  void ChangeLook(const KovraEngine::Vehicles::VehicleDescriptor& to);  // other parts for the car that is there, at once
  void SetLayer(int layer);                                             // of this and later cars
  engine::Event<VehicleRef> LoadCompleted;                              // none: it failed

 protected:
  void OnBinding(engine::Shared<KovraEngine::Vehicles::VehicleDescriptor>) override;
  void OnUnbinding(engine::Shared<KovraEngine::Vehicles::VehicleDescriptor>) override;

 private:
  engine::Routine Load();
  void DestroyVehicle();
  VehicleRef mVehicle;
  KovraEngine::Vehicles::VehicleBuilder::Task mVehicleBuildTask;
  engine::Ref<engine::RunningRoutine> loading;
  int mVehicleLayer = 17;
  bool mLoading = false;
};
