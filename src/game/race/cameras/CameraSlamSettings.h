#pragma once
#include "core/Ranges.h"
#include "engine/core/Curve.h"
#include "game/race/cameras/CameraImpulseAsset.h"

// How the camera reacts to a heavy landing (a slam): it swings up and down. Curves run over the duration (0 to 1).
class CameraSlamSettings : public engine::Object {
 public:
  bool enabled = true;
  float duration = 3;   // s
  float damping = .5f;  // factor by which the movement up and down fades in each frame of 1/60 s; the strongest slam doesn't fade
  float maxAmplitude = 10;          // amplitude of CarCamera::GroundSlam at which a slam has its full strength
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

  // ---- no template sets this curve yet, so the camera isn't pulled towards the car
  engine::Curve cameraPullOverTime;  // strength of the pull, 0 to 1
  float cameraPullBias = .25f;       // where the pull leads: share of the camera's usual distance from the car
};
