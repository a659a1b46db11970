#pragma once
#include "engine/core/Routine.h"
#include "engine/render/Camera.h"

namespace KovraEngine::Vehicles {
class Vehicle;
class VehicleBuildTask;
}  // namespace KovraEngine::Vehicles

// A car's place in the hall of a versus race: has it built, lets it drive in, and keeps it where it belongs when the device turns.
class VersusEnvironmentCarSetup : public engine::Component {
 public:
  engine::Routine BindAsync(std::string descriptor, engine::Ref<engine::Camera> camera);  // what can't be built leaves it empty
  void DestroyVehicle();
  void PlayReveal(bool isPortrait);                                    // it drives in, unless it stands there already
  void ResetPosition(bool isPortrait);                                 // it stands where it would have come to
  void SetPose(engine::Ref<engine::Transform> pose, bool isPortrait);  // before it drives in
  void PlayAudioEvent(const std::string& eventName);                   // while it does
  void AtDestruction() override { GiveUpVehicle(); }
  void Declare(engine::Declaration& d) override;

 private:
  static constexpr float OFFSET = .14f;  // m that every car stands further back on an upright screen, beside its own measure
  void PlaceVehicle();
  void GiveUpVehicle();
  engine::Shared<KovraEngine::Vehicles::VehicleBuildTask> mTask;
  engine::Ref<KovraEngine::Vehicles::Vehicle> mVehicle;
  bool isPortrait = true, isRevealed = false;
};
