#include "engine/interface/Drawing.h"

namespace engine {

Color Paint::At(Vector2 p) const {
  const Vector2 direction = end - start;
  const Vector2 offset = p - start;
  const float squareLength = direction.x * direction.x + direction.y * direction.y;
  if (!squareLength) return from;
  if (radial) {
    const float squareDistance = offset.x * offset.x + offset.y * offset.y;
    const float fraction = std::clamp(std::sqrt(squareDistance / squareLength), 0.f, 1.f);
    // The colour changes ever more slowly towards the rim, which looks soft.
    return from.Mix(to, 1 - (1 - fraction) * (1 - fraction));
  }
  const float fraction = (offset.x * direction.x + offset.y * direction.y) / squareLength;
  return from.Mix(to, std::clamp(fraction, 0.f, 1.f));
}

Drawing::Drawing(int pixelWidth, int pixelHeight, float scale)
    : pixelWidth(pixelWidth),
      pixelHeight(pixelHeight),
      scale(scale),
      width(float(pixelWidth) / scale),
      height(float(pixelHeight) / scale),
      pixels(size_t(pixelWidth * pixelHeight), Vector4(0)) {}

void Drawing::Fill(const Path& path, const Paint& paint, float blur) {
  Blend(CoverageOf(path, Shape::Fill, {.blur = blur}), paint);
}

void Drawing::Outline(const Path& path, float thickness, const Paint& paint, float blur) {
  Blend(CoverageOf(path, Shape::Outline, {.thickness = thickness, .blur = blur}), paint);
}

void Drawing::Stroke(const Path& path, float thickness, const Paint& paint, float blur) {
  Blend(CoverageOf(path, Shape::Stroke, {.thickness = thickness, .blur = blur}), paint);
}

void Drawing::Clip(const Path& path) {
  isClipped = !path.points.empty();
  clip = isClipped ? CoverageOf(path, Shape::Fill, {}) : Coverage{};
}

void Drawing::EraseOutside(const Path& path) {
  const Coverage coverage = CoverageOf(path, Shape::Fill, {});
  for (int y = 0; y < pixelHeight; ++y)
    for (int x = 0; x < pixelWidth; ++x) pixels[size_t(y * pixelWidth + x)] *= float(coverage.At(x, y)) / 255;
}

void Drawing::Blend(const Coverage& coverage, const Paint& paint) {
  // The paint is defined in units before `transform`, so each pixel is converted back to these.
  const Vector2 origin = transform.InverseOf({0, 0});
  const Vector2 right = transform.InverseOf({1 / scale, 0}) - origin;
  const Vector2 down = transform.InverseOf({0, 1 / scale}) - origin;
  const Affine pixelToUnits{right, down, origin};

  size_t index = 0;  // index of the pixel in coverage.values
  for (int y = coverage.y; y < coverage.y + coverage.height; ++y)
    for (int x = coverage.x; x < coverage.x + coverage.width; ++x) {
      int pixelCoverage = coverage.values[index];
      ++index;
      if (pixelCoverage && isClipped) pixelCoverage = pixelCoverage * clip.At(x, y) / 255;
      if (!pixelCoverage) continue;
      const Color c = paint.At(pixelToUnits({float(x) + .5f, float(y) + .5f}));
      const float alpha = c.a * float(pixelCoverage) / 255;
      Vector4& pixel = pixels[size_t(y * pixelWidth + x)];
      pixel = pixel * (1 - alpha) + Vector4(c.r, c.g, c.b, 1) * alpha;
    }
}

}  // namespace engine
