#pragma once
#include <string>
#include <vector>
#include "engine/core/Transform.h"
#include "engine/render/Camera.h"

namespace KovraEngine::Vehicles {

class Vehicle;

// A camera rig for a car, with several named set-ups. While its camera is enabled, the glare of the car's lamps is drawn for it.
// Only the demo of all cars uses it.
class VehicleCameras : public engine::Component {
 public:
  struct CameraSetup {
    std::string Name;  // such as "front"
    engine::Camera::Clear ClearFlags = engine::Camera::Clear::Sky;
    engine::Color BackgroundColor;
    int CullingMask = -1;         // layers; -1: all
    engine::Vector3 Position{0};  // position of the camera relative to the rig that carries it
    engine::Vector3 Rotation{0};  // degrees
    void Apply(engine::Camera& camera) const;
    void CopyFrom(const engine::Camera& camera);
    void Declare(engine::Declaration& d);
  };
  std::vector<CameraSetup> m_CameraSetups;
  int m_ActiveSetupIndex = -1;  // -1 if there are no set-ups

  void SetTargetVehicle(engine::Ref<Vehicle> to);  // null for the first car in the scene
  engine::Ref<engine::Camera> Camera();            // created if necessary
  void SetActiveCameraSetup(int index);            // falls back to the first one
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;

  // ---- not called by the game yet
  engine::Ref<Vehicle> TargetVehicle() const { return mTargetVehicle; }
  void SaveCameraSetup(int index);  // stores the camera's current state

 private:
  void ApplyActiveSetup();
  engine::Ref<engine::Camera> FindOrCreateCamera();
  engine::Ref<Vehicle> mTargetVehicle;
  engine::Ref<engine::Camera> mCamera;
};

}  // namespace KovraEngine::Vehicles
