#pragma once
#include "core/Ranges.h"
#include "engine/core/Curve.h"
#include "game/race/cameras/CameraImpulseAsset.h"

// How the camera reacts to a heavy landing: it lags behind, sinks, and returns. Curves run over the duration (0 to 1).
class CameraSlamSettings : public engine::Object {
 public:
  bool enabled = true;
  float duration = 3;   // s
  float damping = .5f;  // factor by which the movement up and down fades in each frame of 1/60 s; the strongest slam doesn't fade
  float maxAmplitude = 10;          // amplitude at which a slam reaches its full strength
  float maxPositionDeviation = 15;  // m
  engine::Ref<CameraImpulseAsset> shake;

  // Values for the softest and the hardest landing.
  FloatRange shakeAmplitude{1, 10};
  FloatRange shakeFrequency{1, 2};

  engine::Curve weightOverTime = engine::Curve::Linear(0, 1, 1, 0);  // share of all these movements that is shown
  engine::Curve positionOverTime;                                    // movement up or down, as a share of maxPositionDeviation

  void Shake(engine::Vector3 position, float scale) const {
    if (shake) shake->GenerateImpulse(position, shakeAmplitude.Lerp(scale), shakeFrequency.Lerp(scale));
  }

  // ---- not used by the game yet
  float cameraPullBias = .25f;       // share of its distance from the car to which the camera is pulled
  engine::Curve cameraPullOverTime;  // how far it is pulled
};
