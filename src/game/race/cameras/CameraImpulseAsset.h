#pragma once
#include <optional>
#include "engine/animation/Impulses.h"

// A camera jolt that several causes share: explosions, track triggers, landings.
class CameraImpulseAsset : public engine::Object {
 public:
  std::optional<engine::ImpulseDefinition> definition;  // without a definition there is no jolt
  bool useCameraOrientation = false;                    // velocities are relative to the chase camera

  // velocity: direction and size of the jolt in m; without it, the camera is pushed down by 1 m. amplitudeGain multiplies the size;
  // frequencyGain shortens the jolt.
  void GenerateImpulse(engine::Vector3 position) const { GenerateImpulse(position, -engine::Vector3Up); }
  void GenerateImpulse(engine::Vector3 position, engine::Vector3 velocity) const;
  void GenerateImpulse(engine::Vector3 position, float amplitudeGain, float frequencyGain) const;
  void GenerateImpulse(engine::Vector3 position, engine::Vector3 velocity, float amplitudeGain, float frequencyGain) const;

 private:
  void Emit(const engine::ImpulseDefinition& impulse, engine::Vector3 position, engine::Vector3 velocity) const;
};
