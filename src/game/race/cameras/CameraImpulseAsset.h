#pragma once
#include "engine/animation/VirtualCamera.h"

// A jolt of the camera, shared by whoever causes it: explosions, track triggers, landings.
class CameraImpulseAsset : public engine::Object {
 public:
  std::optional<engine::ImpulseDefinition> definition;  // none: it does nothing
  bool useCameraOrientation = false;                    // velocities count from the chase camera

  void GenerateImpulse(engine::Vector3 position) const { GenerateImpulse(position, -engine::Vector3Up); }
  void GenerateImpulse(engine::Vector3 position, engine::Vector3 velocity) const;
  void GenerateImpulse(engine::Vector3 position, float amplitudeGain, float frequencyGain) const;
  void GenerateImpulse(engine::Vector3 position, engine::Vector3 velocity, float amplitudeGain, float frequencyGain) const;

 private:
  void Emit(const engine::ImpulseDefinition& impulse, engine::Vector3 position, engine::Vector3 velocity) const;
};
