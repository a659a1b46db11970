#include "engine/render/Texture.h"

namespace engine {

Owned<Texture> Texture::Create(int width, int height, TextureKind kind, int depth) {
  if (kind == TextureKind::Cube) depth = 6;
  if (std::min({width, height, depth}) < 1 || std::max({width, height, depth}) > maxSize)
    throw std::invalid_argument(
        "invalid texture size: " + std::to_string(width) + " x " + std::to_string(height) + " x " + std::to_string(depth));
  Owned<Texture> made(new Texture(width, height, depth, kind));
  made->pixels.resize(size_t(width) * size_t(height) * size_t(depth));
  return made;
}

// ---- resizing

// Returns the weight of a pixel at this distance from a point: 1 at the point, 0 from the radius on.
static float WeightAt(float distance, float radius) { return std::max(0.f, 1 - std::abs(distance) / radius); }

// Returns the mean colour around a point. Close pixels count most, and transparent ones don't affect the colour. center, radius: in
// pixels along both axes
static uint32_t MeanColor(const Texture& texture, Vector2 center, Vector2 radius) {
  Vector4 sum(0);  // of red, green and blue, each multiplied by alpha, and of alpha
  float weights = 0;
  for (int y = int(std::floor(center.y - radius.y)); y <= int(center.y + radius.y); ++y)
    for (int x = int(std::floor(center.x - radius.x)); x <= int(center.x + radius.x); ++x) {
      // Places beyond the edge have the colour of the edge.
      const uint32_t pixel = texture.At(Clamp(x, 0, texture.Width() - 1), Clamp(y, 0, texture.Height() - 1));
      const float red = float(pixel & 255), green = float(pixel >> 8 & 255), blue = float(pixel >> 16 & 255);
      const float alpha = float(pixel >> 24);
      const float weight = WeightAt(float(x) + .5f - center.x, radius.x) * WeightAt(float(y) + .5f - center.y, radius.y);
      sum += Vector4(red * alpha, green * alpha, blue * alpha, alpha) * weight;
      weights += weight;
    }
  if (sum.w == 0) return 0;  // all pixels are transparent

  const auto channel = [&](float colorSum) { return uint32_t(Clamp(colorSum / sum.w + .5f, 0, 255)); };
  const uint32_t alpha = uint32_t(sum.w / weights + .5f);
  return channel(sum.x) | channel(sum.y) << 8 | channel(sum.z) << 16 | alpha << 24;
}

void Texture::Resize(int newWidth, int newHeight) {
  if (kind != TextureKind::Flat) throw std::logic_error("only 2D textures can be resized");
  if (newWidth == width && newHeight == height) return;
  if (pixels.empty())
    throw std::logic_error("the texture " + name + " can't be resized, since only the graphics card has its pixels");

  // Each new pixel is the mean of the old pixels that it covers. If the picture grows, new pixels are interpolated between the
  // nearest old pixels.
  const Vector2 scale(float(width) / float(newWidth), float(height) / float(newHeight));
  const Vector2 radius = glm::max(scale, Vector2(1));
  Owned<Texture> resized = Create(newWidth, newHeight);
  for (int y = 0; y < newHeight; ++y)
    for (int x = 0; x < newWidth; ++x) {
      const Vector2 newCenter(float(x) + .5f, float(y) + .5f);
      resized->At(x, y) = MeanColor(*this, newCenter * scale, radius);
    }

  width = newWidth;
  height = newHeight;
  pixels = std::move(resized->pixels);
  Changed();
}

}  // namespace engine
