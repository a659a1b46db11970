#pragma once
#include "core/Ranges.h"
#include "engine/core/Curve.h"
#include "game/race/cameras/CameraImpulseAsset.h"

// How the race's camera reacts to a heavy landing (a slam): it drops, and swings up and down. Curves run over the duration.
class CameraSlamSettings : public engine::Object {
 public:
  bool enabled = true;
  float duration = 3;       // s
  float maxAmplitude = 10;  // amplitude of CarCamera::GroundSlam at which a slam has its full strength
  engine::Curve weightOverTime = engine::Curve::Linear(0, 1, 1, 0);  // how far the slam controls the camera's position, 0 to 1

  // ---- the swing up and down
  float maxPositionDeviation = 15;  // m, at full strength
  engine::Curve positionOverTime;   // height, as a share of maxPositionDeviation; negative: down
  // Share of the swing that remains after each 1/60 s of the weakest slam. Stronger slams fade more slowly, and at full strength
  // only positionOverTime ends the swing.
  float damping = .5f;

  // ---- the jolt at its start. Ranges are from the weakest to the strongest slam.
  engine::Ref<CameraImpulseAsset> shake;
  FloatRange shakeAmplitude{1, 10};
  FloatRange shakeFrequency{1, 2};
  void Shake(engine::Vector3 position, float strength) const {  // strength: 0 to 1
    if (shake) shake->GenerateImpulse(position, shakeAmplitude.Lerp(strength), shakeFrequency.Lerp(strength));
  }

  // ---- not used by the game yet: no template sets this curve, so the camera isn't pulled towards the car
  engine::Curve cameraPullOverTime;  // strength of the pull, 0 to 1
  float cameraPullBias = .25f;       // where the pull leads: share of the camera's usual distance from the car
};
