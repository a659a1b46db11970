#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>

namespace engine {

// Red, green, blue and alpha from 0 to 1, sRGB-encoded (not linear).
struct Colour {
  float r = 1, g = 1, b = 1, a = 1;
  static constexpr Colour Hex(uint32_t rgb, float alpha = 1) {
    return {float(rgb >> 16 & 255) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255, alpha};
  }
  constexpr Colour Mix(Colour o, float share) const {
    return {r + (o.r - r) * share, g + (o.g - g) * share, b + (o.b - b) * share, a + (o.a - a) * share};
  }
  constexpr Colour Alpha(float share) const { return {r, g, b, a * share}; }
  constexpr Colour Darker(float share) const { return Mix({0, 0, 0, a}, share); }
  constexpr Colour Lighter(float share) const { return Mix({1, 1, 1, a}, share); }
  Colour Shade(float share) const {  // darker and more saturated, like paint on the side away from the light
    float most = std::max({r, g, b, .001f}), yellow = std::max(0.f, std::min(r, g) - b);
    auto part = [&](float c) { return c * (1 - share) * std::pow(c / most, share * 1.3f); };
    return {part(r), part(g) * (1 - share * yellow * .8f), part(b), a};  // yellow turns to amber, not to olive
  }
  constexpr Colour operator*(Colour o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
  constexpr uint32_t Packed() const {  // as in meshes and textures: red in the lowest byte
    auto part = [](float c) { return uint32_t(std::clamp(c, 0.f, 1.f) * 255 + .5f); };
    return part(r) | part(g) << 8 | part(b) << 16 | part(a) << 24;
  }
  bool operator==(const Colour&) const = default;
};

}  // namespace engine
