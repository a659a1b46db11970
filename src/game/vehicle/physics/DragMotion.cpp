#include "game/vehicle/physics/DragMotion.h"

using engine::Clamp01;

namespace KovraEngine::DragMotion {

float Horizontality(engine::Vector2 movement) {
  constexpr float minRatio = .5f;  // of width to height; steeper movements don't steer
  if (movement.y == 0) return 1;
  const float ratio = Clamp01(std::abs(movement.x) / std::abs(movement.y));
  return ratio < minRatio ? 0 : ratio;
}

float Soften(float steer) {
  constexpr float softness = .75f;  // 0: linear
  const float amount = std::abs(steer);
  const float softSteer = steer * amount * (1 + amount) / 2;  // flat in the middle, and the same as `steer` at full lock
  return steer + (softSteer - steer) * softness;
}

float Engage(float engagement, float horizontality, float frames) {
  constexpr float gain = .1f;  // share of what is missing to full engagement that a horizontal movement adds in 1/60 s
  return engagement + (1 - engagement) * Clamp01(horizontality * horizontality * gain * frames);
}

}  // namespace KovraEngine::DragMotion
