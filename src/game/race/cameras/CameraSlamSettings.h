#pragma once
#include "core/RandomNorv.h"
#include "engine/core/Curve.h"
#include "game/race/cameras/CameraImpulseAsset.h"

// How the camera takes a heavy landing: it hangs back, sinks or is pulled in, and comes back. Curves are over its time, 0 to 1.
class CameraSlamSettings : public engine::Object {
 public:
  bool enabled = true;
  float duration = 3;               // s
  float damping = .5f;              // of the height, each frame; less for strong slams
  float maxAmplitude = 10;          // at which a slam has its full strength
  float maxPositionDeviation = 15;  // m
  float cameraPullBias = .25f;      // share of the distance from the car that it is pulled to
  engine::Ref<CameraImpulseAsset> shake;
  FloatRange shakeAmplitude{1, 10}, shakeFrequency{1, 2};  // by strength
  engine::Curve weightOverTime = engine::Curve::Linear(0, 1, 1, 0);
  engine::Curve positionOverTime, cameraPullOverTime;

  void Shake(engine::Vector3 position, float scale) const {
    if (shake) shake->GenerateImpulse(position, shakeAmplitude.Lerp(scale), shakeFrequency.Lerp(scale));
  }
};
