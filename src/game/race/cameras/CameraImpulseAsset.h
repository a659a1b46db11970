#pragma once
#include <optional>
#include "engine/animation/Impulses.h"

// A camera jolt that several causes share: explosions, track triggers, landings.
class CameraImpulseAsset : public engine::Object {
 public:
  std::optional<engine::ImpulseDefinition> definition;  // without a definition there is no jolt
  bool useCameraOrientation = false;  // the direction is relative to the view: "down" is always down in the picture

  // velocity: in spite of its name, by how many m and in which direction the camera is pushed; by default 1 m down. amplitudeGain
  // multiplies this distance; frequencyGain shortens the jolt.
  void GenerateImpulse(engine::Vector3 position) const { GenerateImpulse(position, -engine::Vector3Up); }
  void GenerateImpulse(engine::Vector3 position, engine::Vector3 velocity) const;
  void GenerateImpulse(engine::Vector3 position, float amplitudeGain, float frequencyGain) const;
  void GenerateImpulse(engine::Vector3 position, engine::Vector3 velocity, float amplitudeGain, float frequencyGain) const;

 private:
  void Emit(const engine::ImpulseDefinition& impulse, engine::Vector3 position, engine::Vector3 velocity) const;
};
