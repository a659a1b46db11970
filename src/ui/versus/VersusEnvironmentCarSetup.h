#pragma once
#include <string>
#include "engine/core/Routine.h"
#include "engine/render/Camera.h"

namespace KovraEngine::Vehicles {
class Vehicle;
class VehicleBuildTask;
}  // namespace KovraEngine::Vehicles

// A car's place in the versus hall: builds the car, lets it drive in, and repositions it when the device is rotated.
class VersusEnvironmentCarSetup : public engine::Component {
 public:
  // Builds a car. If that fails, the place stays empty. descriptor: as written by VehicleDescriptor::Serialize.
  // camera: the flares of the car's lamps turn towards it.
  engine::Routine BindAsync(std::string descriptor, engine::Ref<engine::Camera> camera);
  void DestroyVehicle();
  void SetPose(engine::Ref<engine::Transform> pose, bool isPortrait);  // moves the place; has to precede the next two functions
  void PlayReveal(bool isPortrait);                                    // the car drives in, unless it has already done so
  void ResetPosition(bool isPortrait);                                 // moves the car to the end of its drive-in
  void PlayAudioEvent(const std::string& eventName);                   // called by the drive-in animation
  void AtDestruction() override { ReleaseVehicle(); }
  void Declare(engine::Declaration& d) override;

 private:
  static constexpr float OFFSET = .14f;  // m; in portrait, each car stands back by this much plus its own versusOffset
  void PlaceVehicle();
  void ReleaseVehicle();
  engine::Shared<KovraEngine::Vehicles::VehicleBuildTask> mTask;
  engine::Ref<KovraEngine::Vehicles::Vehicle> mVehicle;
  bool isPortrait = true;
  bool isRevealed = false;
};
