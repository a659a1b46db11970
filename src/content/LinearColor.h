#pragma once
#include <cmath>
#include "engine/core/Color.h"
#include "engine/core/Maths.h"

namespace content {

// Converts linear light, in which colours are mixed, to a colour for textures and vertices.
// linear: red, green and blue from 0 to 1; brighter light is clamped
inline engine::Color LinearToSrgb(engine::Vector3 linear) {
  constexpr float gamma = 2.2f;
  const auto toSrgb = [](float light) { return std::pow(engine::Clamp01(light), 1 / gamma); };
  return {toSrgb(linear.x), toSrgb(linear.y), toSrgb(linear.z)};
}

}  // namespace content
