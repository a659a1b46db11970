#include "game/vehicle/physics/DragMotion.h"

using engine::Clamp01;

namespace KovraEngine::DragMotion {

float Horizontality(engine::Vector2 movement) {
  constexpr float minFraction = .5f;  // steeper movements don't steer
  const float fraction = movement.y == 0 ? 1 : Clamp01(std::abs(movement.x) / std::abs(movement.y));
  return fraction < minFraction ? 0 : fraction;
}

float Soften(float steer) {
  constexpr float softness = .75f;  // 0: linear
  const float amount = std::abs(steer), softSteer = steer * amount * (1 + amount) / 2;
  return steer + (softSteer - steer) * softness;
}

float Engage(float engagement, float horizontality, float frames) {
  constexpr float gain = .1f;
  return engagement + (1 - engagement) * Clamp01(horizontality * horizontality * gain * frames);
}

}  // namespace KovraEngine::DragMotion
