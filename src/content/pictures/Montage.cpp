#include "content/pictures/Montage.h"
#include <algorithm>
#include <cmath>

using namespace engine;

namespace content {

namespace {
struct Pixel {  // not multiplied by alpha
  float r, g, b, a;
};
Pixel PixelAt(const Texture& texture, int x, int y) {
  const uint32_t pixel = texture.At(std::clamp(x, 0, texture.Width() - 1), std::clamp(y, 0, texture.Height() - 1));
  return {float(pixel & 255), float(pixel >> 8 & 255), float(pixel >> 16 & 255), float(pixel >> 24)};
}

// The part of a picture that falls into one pixel of a scaled copy.
struct Sample {
  Pixel average;       // its alpha is always 255
  float coverage = 0;  // fraction of the pixel that isn't transparent
};

// Returns the part of the source that falls into a pixel of the scaled copy. x, y: that pixel; scale: size of a copy's pixel, in
// pixels of the source
Sample SampleAt(const Texture& source, float x, float y, float scale, int samplesPerSide) {
  Pixel sum{0, 0, 0, 0};
  const auto sourcePosition = [&](float position, int step) {
    return int((position + (float(step) + .5f) / float(samplesPerSide)) * scale);
  };
  for (int i = 0; i < samplesPerSide * samplesPerSide; ++i) {
    const Pixel pixel = PixelAt(source, sourcePosition(x, i % samplesPerSide), sourcePosition(y, i / samplesPerSide));
    sum.r += pixel.r * pixel.a;
    sum.g += pixel.g * pixel.a;
    sum.b += pixel.b * pixel.a;
    sum.a += pixel.a;
  }
  if (sum.a <= 0) return {};
  return {{sum.r / sum.a, sum.g / sum.a, sum.b / sum.a, 255}, sum.a / float(samplesPerSide * samplesPerSide * 255)};
}

// Returns the colour of a pixel with a sample over it.
uint32_t Blend(const Sample& sample, const Pixel& below) {
  const float visibleBelow = below.a / 255 * (1 - sample.coverage), alpha = sample.coverage + visibleBelow;
  const auto mix = [&](float upper, float lower) {
    const float sum = upper * sample.coverage + lower * below.a / 255 * (1 - sample.coverage);
    return uint32_t(std::lround(std::min(sum / alpha, 255.f)));
  };
  const uint32_t red = mix(sample.average.r, below.r), green = mix(sample.average.g, below.g),
                 blue = mix(sample.average.b, below.b);
  return red | green << 8 | blue << 16 | uint32_t(std::lround(alpha * 255)) << 24;
}

}  // namespace

Owned<Texture> CropToContent(const Texture& texture) {
  constexpr int empty = 20;  // pixels up to this alpha count as empty
  int left = texture.Width(), right = 0, bottom = texture.Height(), top = 0;
  for (int y = 0; y < texture.Height(); ++y)
    for (int x = 0; x < texture.Width(); ++x) {
      if (PixelAt(texture, x, y).a <= empty) continue;
      left = std::min(left, x);
      right = std::max(right, x);
      bottom = std::min(bottom, y);
      top = std::max(top, y);
    }
  Owned<Texture> cropped = Texture::Create(std::max(right - left + 1, 1), std::max(top - bottom + 1, 1));
  if (right < left) return cropped;
  for (int y = 0; y < cropped->Height(); ++y)
    for (int x = 0; x < cropped->Width(); ++x) {
      const uint32_t pixel = texture.At(left + x, bottom + y);
      // Alphas above the limit are stretched to the full range, so that soft edges still fade out to 0.
      const uint32_t alpha = uint32_t(std::max(int(pixel >> 24) - empty, 0) * 255 / (255 - empty));
      cropped->At(x, y) = (pixel & 0xFFFFFF) | alpha << 24;
    }
  return cropped;
}

void DrawScaled(Texture& target, const Texture& source, const MontagePlace& place) {
  const auto& [x, y, width] = place;
  const float scale = float(source.Width()) / width;
  const int samplesPerSide = std::clamp(int(std::lround(scale)), 1, 4);
  const int endX = std::min(int(x + width), target.Width()),
            endY = std::min(int(y + float(source.Height()) / scale), target.Height());
  for (int py = std::max(int(y), 0); py < endY; ++py)
    for (int px = std::max(int(x), 0); px < endX; ++px) {
      const Sample sample = SampleAt(source, float(px) - x, float(py) - y, scale, samplesPerSide);
      if (sample.coverage > 0) target.At(px, py) = Blend(sample, PixelAt(target, px, py));
    }
}

}  // namespace content
