#pragma once
#include "core/Ranges.h"
#include "engine/core/Curve.h"
#include "game/race/cameras/CameraImpulseAsset.h"

// How the camera reacts to a heavy landing (a slam): it swings up and down. Curves run over the duration (0 to 1).
class CameraSlamSettings : public engine::Object {
 public:
  bool enabled = true;
  float duration = 3;   // s
  float damping = .5f;  // share of the movement up and down that remains after 1/60 s for a weak slam; the strongest doesn't fade
  float maxAmplitude = 10;          // amplitude of CarCamera::GroundSlam at which a slam has its full strength
  float maxPositionDeviation = 15;  // m
  engine::Ref<CameraImpulseAsset> shake;

  // Of the shake, for the softest and the hardest landing.
  FloatRange shakeAmplitude{1, 10};
  FloatRange shakeFrequency{1, 2};

  engine::Curve positionOverTime;                                    // movement up or down, as a share of maxPositionDeviation
  engine::Curve weightOverTime = engine::Curve::Linear(0, 1, 1, 0);  // how far the slam controls the camera's position, 0 to 1

  // Shakes the cameras near this position. strength: of the landing, 0 to 1
  void Shake(engine::Vector3 position, float strength) const {
    if (shake) shake->GenerateImpulse(position, shakeAmplitude.Lerp(strength), shakeFrequency.Lerp(strength));
  }

  // ---- no template sets this curve yet, so the camera isn't pulled towards the car
  engine::Curve cameraPullOverTime;  // strength of the pull, 0 to 1
  float cameraPullBias = .25f;       // where the pull leads: share of the camera's usual distance from the car
};
