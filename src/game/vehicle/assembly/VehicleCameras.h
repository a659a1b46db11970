#pragma once
#include <string>
#include <vector>
#include "engine/core/Transform.h"
#include "engine/render/Camera.h"

namespace KovraEngine::Vehicles {

class Vehicle;

// A camera that looks at a car from one of several stored positions. While it is enabled, the glare of the car's lamps faces it.
// Only the demo of single cars uses it.
class VehicleCameras : public engine::Component {
 public:
  struct CameraSetup {
    std::string Name;  // such as "front"
    engine::Camera::Clear ClearFlags = engine::Camera::Clear::Sky;
    engine::Color BackgroundColor;
    int CullingMask = -1;         // layers; -1: all
    engine::Vector3 Position{0};  // relative to the car, along the world's axes
    engine::Vector3 Rotation{0};  // degrees
    void Apply(engine::Camera& camera) const;
    void CopyFrom(const engine::Camera& camera);
    void Declare(engine::Declaration& d);
  };
  std::vector<CameraSetup> m_CameraSetups;
  int m_ActiveSetupIndex = -1;  // -1 if there are no set-ups

  void SetTargetVehicle(engine::Ref<Vehicle> to);  // by default, the first car in the scene
  void SetActiveCameraSetup(int index);            // chooses the first one if the index is invalid
  engine::Ref<engine::Camera> Camera();            // created if necessary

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
