#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>

namespace engine {

// Red, green, blue and alpha from 0 to 1, sRGB-encoded (not linear).
struct Color {
  float r = 1;
  float g = 1;
  float b = 1;
  float a = 1;
  static constexpr Color Hex(uint32_t rgb, float alpha = 1) {
    return {float(rgb >> 16 & 255) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255, alpha};
  }
  constexpr Color Mix(Color o, float amount) const {  // 0: this colour; 1: the other one
    return {r + (o.r - r) * amount, g + (o.g - g) * amount, b + (o.b - b) * amount, a + (o.a - a) * amount};
  }
  constexpr Color Alpha(float factor) const { return {r, g, b, a * factor}; }  // multiplies alpha
  constexpr Color Darker(float amount) const { return Mix({0, 0, 0, a}, amount); }
  constexpr Color Lighter(float amount) const { return Mix({1, 1, 1, a}, amount); }
  // Darker and more saturated, like paint on the side away from the light. The factors are chosen by eye.
  Color Shade(float amount) const {
    const float brightest = std::max({r, g, b, .001f});
    const float yellow = std::max(0.f, std::min(r, g) - b);
    const auto channel = [&](float c) { return c * (1 - amount) * std::pow(c / brightest, amount * 1.3f); };
    return {channel(r), channel(g) * (1 - amount * yellow * .8f), channel(b), a};  // yellow turns to amber, not to olive
  }
  constexpr Color operator*(Color o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
  constexpr uint32_t Packed() const {  // as in meshes and textures: red in the lowest byte
    auto channel = [](float c) { return uint32_t(std::clamp(c, 0.f, 1.f) * 255 + .5f); };
    return channel(r) | channel(g) << 8 | channel(b) << 16 | channel(a) << 24;
  }
  bool operator==(const Color&) const = default;
};

}  // namespace engine
