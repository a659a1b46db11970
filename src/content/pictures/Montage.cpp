#include "content/pictures/Montage.h"
#include <algorithm>
#include <cmath>

using namespace engine;

namespace content {

namespace {

struct Pixel {  // from 0 to 255, not multiplied by alpha
  float r, g, b, a;
};

// Returns a pixel. Positions outside of the texture give the nearest pixel at its edge.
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
  const auto sourcePosition = [&](float position, int step) {
    return int((position + (float(step) + .5f) / float(samplesPerSide)) * scale);
  };

  Pixel sum{0, 0, 0, 0};  // colours are weighted by their alpha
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
  const float uncovered = 1 - sample.coverage;
  const float alpha = sample.coverage + below.a / 255 * uncovered;
  const auto mix = [&](float upper, float lower) {
    const float sum = upper * sample.coverage + lower * below.a / 255 * uncovered;
    return uint32_t(std::lround(std::min(sum / alpha, 255.f)));
  };
  const uint32_t red = mix(sample.average.r, below.r), green = mix(sample.average.g, below.g),
                 blue = mix(sample.average.b, below.b);
  return red | green << 8 | blue << 16 | uint32_t(std::lround(alpha * 255)) << 24;
}

constexpr int emptyAlpha = 20;  // pixels up to this alpha count as empty

// The part of a texture that isn't empty, in pixels; y is 0 in the bottom row. All borders belong to it.
struct ContentArea {
  int left, right, bottom, top;
};

// If all pixels are empty, `left` is greater than `right`.
ContentArea ContentOf(const Texture& texture) {
  ContentArea content{.left = texture.Width(), .right = 0, .bottom = texture.Height(), .top = 0};
  for (int y = 0; y < texture.Height(); ++y)
    for (int x = 0; x < texture.Width(); ++x) {
      if (PixelAt(texture, x, y).a <= emptyAlpha) continue;
      content.left = std::min(content.left, x);
      content.right = std::max(content.right, x);
      content.bottom = std::min(content.bottom, y);
      content.top = std::max(content.top, y);
    }
  return content;
}

}  // namespace

Owned<Texture> CropToContent(const Texture& texture) {
  const ContentArea content = ContentOf(texture);
  if (content.left > content.right) return Texture::Create(1, 1);

  Owned<Texture> cropped = Texture::Create(content.right - content.left + 1, content.top - content.bottom + 1);
  for (int y = 0; y < cropped->Height(); ++y)
    for (int x = 0; x < cropped->Width(); ++x) {
      const uint32_t pixel = texture.At(content.left + x, content.bottom + y);
      // Alphas above the limit are stretched to the full range, so that soft edges still fade out to 0.
      const uint32_t alpha = uint32_t(std::max(int(pixel >> 24) - emptyAlpha, 0) * 255 / (255 - emptyAlpha));
      cropped->At(x, y) = (pixel & 0xFFFFFF) | alpha << 24;
    }
  return cropped;
}

void DrawScaled(Texture& target, const Texture& source, const MontagePlace& place) {
  const auto& [x, y, width] = place;
  const float scale = float(source.Width()) / width;  // pixels of the source for each pixel of the target
  const float height = float(source.Height()) / scale;
  const int samplesPerSide = std::clamp(int(std::lround(scale)), 1, 4);

  const int endColumn = std::min(int(x + width), target.Width()), endRow = std::min(int(y + height), target.Height());
  for (int row = std::max(int(y), 0); row < endRow; ++row)
    for (int column = std::max(int(x), 0); column < endColumn; ++column) {
      const Sample sample = SampleAt(source, float(column) - x, float(row) - y, scale, samplesPerSide);
      if (sample.coverage > 0) target.At(column, row) = Blend(sample, PixelAt(target, column, row));
    }
}

}  // namespace content
