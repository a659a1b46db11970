/*
 * Ties a car to the bound look: binding starts a routine that builds it, unbinding stops the
 * routine and destroys the result. A running build is held in mVehicleBuildTask and a finished car
 * in mVehicle, so DestroyVehicle can deal with either.
 */
#include "ui/garage/GarageVehicleLoader.h"
#include "engine/core/Register.h"
#include "game/vehicle/assembly/VehicleVisuals.h"

using namespace engine;
using KovraEngine::Vehicles::VehicleBuilder, KovraEngine::Vehicles::VehicleDescriptor;

REGISTER(GarageVehicleLoader);

void GarageVehicleLoader::SetLayer(int layer) {
  mVehicleLayer = layer;
  if (mVehicle) mVehicle->SetLayer(mVehicleLayer);
}

// Overwrites the bound descriptor too, so that CarData() keeps matching the car on show.
void GarageVehicleLoader::ChangeLook(const VehicleDescriptor& to) {
  if (!mVehicle) return;
  *Data() = to;
  mVehicle->Visuals()->SetFromDescriptor(to).ApplyVisuals();
}

void GarageVehicleLoader::OnBinding(Shared<VehicleDescriptor>) {
  mLoading = true;
  loadRoutine = StartRoutine(Load());
}

void GarageVehicleLoader::OnUnbinding(Shared<VehicleDescriptor>) {
  // Stopped first, because the routine reads the task that DestroyVehicle sets to null.
  if (loadRoutine) loadRoutine->Stop();
  DestroyVehicle();
  mLoading = false;
}

void GarageVehicleLoader::DestroyVehicle() {
  if (mVehicleBuildTask) mVehicleBuildTask->Cancel();
  if (mVehicle) mVehicle->object->Destroy();
  mVehicleBuildTask = nullptr;
  mVehicle = nullptr;
}

Routine GarageVehicleLoader::Load() {
  co_await NextFrame();  // avoids building cars that the player passes quickly
  mVehicleBuildTask = VehicleBuilder::BuildAsync(*Data());
  while (!mVehicleBuildTask->IsCompleted()) co_await NextFrame();
  const VehicleBuilder::Task buildTask = std::exchange(mVehicleBuildTask, nullptr);
  if (buildTask->IsSuccess()) {
    mVehicle = buildTask->Vehicle();
    PlaceVehicle();
  }
  // Cleared before the event, so that listeners who ask IsLoading() get false.
  mLoading = false;
  LoadCompleted(mVehicle);
}

void GarageVehicleLoader::PlaceVehicle() {
  mVehicle->object->SetParent(object, KeptPose::Local);
  mVehicle->object->Transform()->SetLocalPosition(Vector3Zero);
  mVehicle->object->Transform()->SetLocalRotation(Quaternion());
  mVehicle->SetLayer(mVehicleLayer);
}
