#pragma once
#include "engine/core/Transform.h"
#include "engine/render/Camera.h"

namespace KovraEngine::Vehicles {

class Vehicle;

// A rig with one camera that looks at a car from several named places. The car's lights face that camera while it is on.
class VehicleCameras : public engine::Component {
 public:
  struct CameraSetup {
    std::string Name;
    engine::Camera::Clear ClearFlags = engine::Camera::Clear::Sky;
    engine::Colour BackgroundColor;
    int CullingMask = -1;
    engine::Vector3 Position{0}, Rotation{0};  // on the rig; degrees
    void Apply(engine::Camera& camera) const;
    void CopyFrom(const engine::Camera& camera);
    void Declare(engine::Declaration& d);
  };
  std::vector<CameraSetup> m_CameraSetups;
  int m_ActiveSetupIndex = -1;  // -1: none

  engine::Ref<Vehicle> TargetVehicle() const { return mTargetVehicle; }
  void SetTargetVehicle(engine::Ref<Vehicle> to);  // none: the first in the scene
  engine::Ref<engine::Camera> Camera();            // made when there is none
  void SetActiveCameraSetup(int index);            // one that isn't there: the first
  void SaveCameraSetup(int index);                 // as the camera stands now
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;

 private:
  void ApplyActiveSetup();
  engine::Ref<Vehicle> mTargetVehicle;
  engine::Ref<engine::Camera> mCamera;
};

}  // namespace KovraEngine::Vehicles
