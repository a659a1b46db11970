/*
 * Shows a car through one camera below this object, using stored set-ups. A change of set-up or
 * target leads to ApplyActiveSetup, which places this object at the car without rotation and
 * copies the set-up into the camera. Positions and angles in a set-up thus don't depend on the
 * car's heading. The camera is found or created on first use.
 */
#include "game/vehicle/assembly/VehicleCameras.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/vehicle/assembly/Vehicle.h"

using engine::Scope, engine::Ref;

namespace KovraEngine::Vehicles {

REGISTER(VehicleCameras);

static constexpr engine::Quaternion notRotated{1, 0, 0, 0};

void VehicleCameras::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_CameraSetups);
  FIELD(m_ActiveSetupIndex);
}

void VehicleCameras::AtCreation() {
  if (!mTargetVehicle) mTargetVehicle = engine::SceneObject::FindInScenes<Vehicle>();
  SetActiveCameraSetup(m_ActiveSetupIndex);
}

// Sets the lights' camera in each frame, since screens may have set another camera.
void VehicleCameras::EachFrame() {
  // A disabled camera counts as none, so the lens flares then face the main one.
  if (mTargetVehicle) mTargetVehicle->SetLightsCamera(mCamera && mCamera->IsEnabled() ? mCamera : nullptr);
}

void VehicleCameras::SetTargetVehicle(Ref<Vehicle> to) {
  mTargetVehicle = to;
  ApplyActiveSetup();
}

// ---- the camera

Ref<engine::Camera> VehicleCameras::Camera() {
  if (!mCamera) mCamera = FindOrCreateCamera();
  return mCamera;
}

// Uses the first camera below this object and removes others, which would show the same car.
Ref<engine::Camera> VehicleCameras::FindOrCreateCamera() {
  Ref<engine::Camera> found;
  // Inactive cameras are included, so that one that is switched off is reused.
  for (const Ref<engine::Camera>& camera : object->All<engine::Camera>(Scope::Descendants, engine::Inactive::Include)) {
    if (found) camera->object->Destroy();
    else found = camera;
  }
  if (!found) {
    found = engine::SceneObject::Create("Camera", object)->Add<engine::Camera>();
    // A new camera draws nothing until other code enables it.
    found->SetEnabled(false);
  }
  found->object->SetParent(object);  // the camera may have been attached to a descendant
  engine::Transform& transform = *found->object->Transform();
  transform.SetLocalPosition(engine::Vector3Zero);
  transform.SetLocalRotation(notRotated);
  transform.SetLocalScale(engine::Vector3One);
  found->ResetAspect();
  found->depth = 10;  // drawn after the scene's own cameras
  return found;
}

// ---- set-ups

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
// Reads the values that Apply writes, in the same local space, and leaves Name alone.
void VehicleCameras::CameraSetup::CopyFrom(const engine::Camera& camera) {
  ClearFlags = camera.clear;
  BackgroundColor = camera.background;
  CullingMask = camera.cullingMask;
  Position = camera.object->Transform()->LocalPosition();
  Rotation = camera.object->Transform()->LocalEulerAngles();
}

void VehicleCameras::SetActiveCameraSetup(int index) {
  const int count = int(m_CameraSetups.size());
  const bool isValid = index >= 0 && index < count;
  // With three set-ups, index 5 or -1 becomes 0. With none, the result is -1, and ApplyActiveSetup
  // then applies nothing.
  const int first = count > 0 ? 0 : -1;
  m_ActiveSetupIndex = isValid ? index : first;
  ApplyActiveSetup();
}

void VehicleCameras::ApplyActiveSetup() {
  // Comes before the check, so that the camera exists even without set-ups.
  const Ref<engine::Camera> camera = Camera();
  if (m_ActiveSetupIndex < 0) return;
  // Takes the car's position at this moment; a car that moves later isn't followed until the next
  // call.
  if (mTargetVehicle) object->Transform()->SetPositionAndRotation(engine::PositionOf(*mTargetVehicle), notRotated);
  m_CameraSetups[size_t(m_ActiveSetupIndex)].Apply(*camera);
}

void VehicleCameras::SaveCameraSetup(int index) { m_CameraSetups.at(size_t(index)).CopyFrom(*Camera()); }

}  // namespace KovraEngine::Vehicles
