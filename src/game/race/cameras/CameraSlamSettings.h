#pragma once
#include "core/Ranges.h"
#include "engine/core/Curve.h"
#include "game/race/cameras/CameraImpulseAsset.h"

// How the camera reacts to a heavy landing: it lags behind, sinks or is pulled in, and returns. Curves run over the duration, 0 to
// 1.
class CameraSlamSettings : public engine::Object {
 public:
  bool enabled = true;
  float duration = 3;               // s
  float damping = .5f;              // factor of the height in each frame; weaker for strong slams
  float maxAmplitude = 10;          // amplitude at which a slam reaches its full strength
  float maxPositionDeviation = 15;  // m
  float cameraPullBias = .25f;      // the camera is pulled to this share of its distance from the car
  engine::Ref<CameraImpulseAsset> shake;

  // Values for the softest and the hardest landing.
  FloatRange shakeAmplitude{1, 10};
  FloatRange shakeFrequency{1, 2};

  engine::Curve weightOverTime = engine::Curve::Linear(0, 1, 1, 0);
  engine::Curve positionOverTime;
  engine::Curve cameraPullOverTime;

  void Shake(engine::Vector3 position, float scale) const {
    if (shake) shake->GenerateImpulse(position, shakeAmplitude.Lerp(scale), shakeFrequency.Lerp(scale));
  }
};
