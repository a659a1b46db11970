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
  constexpr Color Mix(Color other, float amount) const {  // amount: 0 for this colour, 1 for the other
    return {r + (other.r - r) * amount, g + (other.g - g) * amount, b + (other.b - b) * amount, a + (other.a - a) * amount};
  }
  constexpr Color TimesAlpha(float factor) const { return {r, g, b, a * factor}; }
  constexpr Color Darker(float amount) const { return Mix({0, 0, 0, a}, amount); }   // amount: 1 for black
  constexpr Color Lighter(float amount) const { return Mix({1, 1, 1, a}, amount); }  // amount: 1 for white
  // Darker and more saturated, like paint on the side away from the light. amount: 0 for this colour, 1 for black
  Color Shade(float amount) const {
    constexpr float saturation = 1.3f, greenLoss = .8f;  // chosen by eye
    const float brightest = std::max({r, g, b, .001f});  // not 0, since it is a divisor
    const auto shade = [&](float channel) {
      // The power is 1 for the brightest channel, and less for the others, which makes the colour more saturated.
      return channel * (1 - amount) * std::pow(channel / brightest, amount * saturation);
    };
    const float yellow = std::max(0.f, std::min(r, g) - b);
    const float greenFactor = 1 - amount * yellow * greenLoss;  // turns yellow into amber instead of olive
    return {shade(r), shade(g) * greenFactor, shade(b), a};
  }
  constexpr Color operator*(Color other) const { return {r * other.r, g * other.g, b * other.b, a * other.a}; }
  constexpr uint32_t Packed() const {  // as in meshes and textures: red in the lowest byte, unlike in Hex
    auto channel = [](float c) { return uint32_t(std::clamp(c, 0.f, 1.f) * 255 + .5f); };
    return channel(r) | channel(g) << 8 | channel(b) << 16 | channel(a) << 24;
  }
  bool operator==(const Color&) const = default;
};

}  // namespace engine
