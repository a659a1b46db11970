#pragma once
#include <cmath>
#include "engine/core/Color.h"
#include "engine/core/Maths.h"

namespace content {

// Converts linear light to a colour as screens and textures have it. linear: each component from 0 to 1
inline engine::Color LinearToSrgb(engine::Vector3 linear) {
  const auto toSrgb = [](float c) { return std::pow(engine::Clamp01(c), 1 / 2.2f); };
  return {toSrgb(linear.x), toSrgb(linear.y), toSrgb(linear.z)};
}

}  // namespace content
