#pragma once
#include <optional>
#include "engine/animation/Impulses.h"

// A camera jolt that several causes share: explosions, track triggers, landings.
class CameraImpulseAsset : public engine::Object {
 public:
  std::optional<engine::ImpulseDefinition> definition;  // without a definition there is no jolt
  bool useCameraOrientation = false;  // the direction is relative to the view: "down" is always down in the picture

  // Shakes all cameras near the position.
  //   velocity        in spite of its name, the direction and the distance in m by which cameras are pushed; by default 1 m down
  //   amplitudeGain   factor of this distance
  //   frequencyGain   factor of the speed: 2 halves the duration
  void GenerateImpulse(engine::Vector3 position) const { GenerateImpulse(position, -engine::Vector3Up); }
  void GenerateImpulse(engine::Vector3 position, engine::Vector3 velocity) const { GenerateImpulse(position, velocity, 1, 1); }
  void GenerateImpulse(engine::Vector3 position, float amplitudeGain, float frequencyGain) const {
    GenerateImpulse(position, -engine::Vector3Up, amplitudeGain, frequencyGain);
  }
  void GenerateImpulse(engine::Vector3 position, engine::Vector3 velocity, float amplitudeGain, float frequencyGain) const;
};
