#include "content/tracks/Brush.h"
#include <algorithm>

namespace content {

uint32_t Shade(uint32_t color, float factor) {
  uint32_t result = 0;
  for (int shift = 0; shift < 24; shift += 8) {
    const float channel = float((color >> shift) & 255) * factor;
    result |= uint32_t(std::clamp(channel, 0.f, 255.f)) << shift;
  }
  return result;
}

uint32_t VertexColor(uint32_t color, float factor) {
  const uint32_t rgb = Shade(color, factor);
  const uint32_t red = rgb >> 16, green = rgb & 0xFF00, blue = (rgb & 255) << 16;  // red is the lowest byte
  constexpr uint32_t opaque = 0xFF000000;
  return red | green | blue | opaque;
}

uint32_t Mix(uint32_t from, uint32_t to, float weight) {
  uint32_t result = 0;
  for (int shift = 0; shift < 24; shift += 8) {
    const float first = float((from >> shift) & 255), last = float((to >> shift) & 255);
    result |= uint32_t(first + (last - first) * weight) << shift;
  }
  return result;
}

Vector3 LinearLight(uint32_t color) {
  return glm::pow(Vector3(color >> 16 & 255, color >> 8 & 255, color & 255) / 255.f, Vector3(2.2f));
}

Brush Brush::Shop(uint32_t color, const ShopLook& look) {
  static constexpr float shaderValues[] = {0, .3f, .6f, .8f, .95f};  // surface.frag gives each trade a range around its value
  return {color, Surface::Shop, look.seed, shaderValues[int(look.trade)]};
}

Vector4 VertexDetail(const Brush& brush, const Vector4& ofCorner) {
  constexpr float coat = .5f, metal = .2f;
  return brush.surface == Surface::Car ? Vector4(coat, metal, brush.detailZ, brush.detailW) : ofCorner;
}

}  // namespace content
