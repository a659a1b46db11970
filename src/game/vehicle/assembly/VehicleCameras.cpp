#include "game/vehicle/assembly/VehicleCameras.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/vehicle/assembly/Vehicle.h"

using engine::Scope, engine::Ref;

namespace KovraEngine::Vehicles {

REGISTER(VehicleCameras);

void VehicleCameras::CameraSetup::Declare(engine::Declaration& d) {
  FIELD(Name);
  FIELD(ClearFlags);
  FIELD(BackgroundColor);
  FIELD(CullingMask);
  FIELD(Position);
  FIELD(Rotation);
}
void VehicleCameras::CameraSetup::Apply(engine::Camera& camera) const {
  camera.clear = ClearFlags;
  camera.background = BackgroundColor;
  camera.cullingMask = CullingMask;
  camera.object->Transform()->SetLocalPosition(Position);
  camera.object->Transform()->SetLocalEulerAngles(Rotation);
}
void VehicleCameras::CameraSetup::CopyFrom(const engine::Camera& camera) {
  ClearFlags = camera.clear;
  BackgroundColor = camera.background;
  CullingMask = camera.cullingMask;
  Position = camera.object->Transform()->LocalPosition();
  Rotation = camera.object->Transform()->LocalEulerAngles();
}

void VehicleCameras::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_CameraSetups);
  FIELD(m_ActiveSetupIndex);
}

// Uses the first camera below the rig and removes others, which would show the same car.
Ref<engine::Camera> VehicleCameras::Camera() {
  if (mCamera) return mCamera;
  for (const Ref<engine::Camera>& camera : object->All<engine::Camera>(Scope::Descendants, engine::Inactive::Include)) {
    if (mCamera) camera->object->Destroy();
    else mCamera = camera;
  }
  if (!mCamera) {
    mCamera = engine::SceneObject::Create("Camera", object)->Add<engine::Camera>();
    mCamera->SetEnabled(false);
  }
  mCamera->object->SetParent(object);
  engine::Transform& transform = *mCamera->object->Transform();
  transform.SetLocalPosition(engine::Vector3Zero);
  transform.SetLocalRotation({1, 0, 0, 0});
  transform.SetLocalScale(engine::Vector3One);
  mCamera->ResetAspect();
  mCamera->depth = 10;
  return mCamera;
}

void VehicleCameras::AtCreation() {
  if (!mTargetVehicle) mTargetVehicle = engine::SceneObject::FindInScenes<Vehicle>();
  SetActiveCameraSetup(m_ActiveSetupIndex);
}
void VehicleCameras::SetTargetVehicle(Ref<Vehicle> to) {
  mTargetVehicle = to ? to : engine::SceneObject::FindInScenes<Vehicle>();
  ApplyActiveSetup();
}
void VehicleCameras::SetActiveCameraSetup(int index) {
  const int count = int(m_CameraSetups.size());
  if (index < 0 || index >= count) index = 0;
  m_ActiveSetupIndex = count ? index : -1;
  ApplyActiveSetup();
}
void VehicleCameras::ApplyActiveSetup() {
  const Ref<engine::Camera> camera = Camera();
  if (m_ActiveSetupIndex < 0) return;
  if (mTargetVehicle) object->Transform()->SetPositionAndRotation(engine::PositionOf(*mTargetVehicle), {1, 0, 0, 0});
  m_CameraSetups[size_t(m_ActiveSetupIndex)].Apply(*camera);
}
void VehicleCameras::SaveCameraSetup(int index) { m_CameraSetups.at(size_t(index)).CopyFrom(*Camera()); }

void VehicleCameras::EachFrame() {
  if (mTargetVehicle) mTargetVehicle->SetLightsCamera(mCamera && mCamera->IsEnabled() ? mCamera : nullptr);
}

}  // namespace KovraEngine::Vehicles
