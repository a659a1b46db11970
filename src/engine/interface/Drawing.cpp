#include "engine/interface/Drawing.h"
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_STROKER_H

namespace engine {

Path Path::Moved(float x, float y, float scale) const {
  Path moved = *this;
  for (auto& p : moved.points) p.position = p.position * scale + Vector2(x, y);
  return moved;
}

Path Path::Polygon(std::initializer_list<Vector2> corners) {
  Path path;
  for (Vector2 c : corners) path.Add(c.x, c.y, path.points.empty() ? 'M' : 'L');
  return path;
}

// A rectangle with round corners, clockwise from the top right; `cut` bevels the bottom right one.
static Path Corners(float x, float y, float w, float h, float r, float cut) {
  Path path;
  const Vector2 centres[] = {{x + w - r, y + r}, {x + w - r, y + h - r}, {x + r, y + h - r}, {x + r, y + r}};
  for (int corner = 0; corner < 4; ++corner) {
    if (corner == 1 && cut > 0) {
      path.Line(x + w, y + h - cut).Line(x + w - cut, y + h);
      continue;
    }
    const Path arc = Path::Arc(centres[corner].x, centres[corner].y, r, 90.f * float(corner), 90.f * float(corner + 1));
    for (auto& p : arc.points) path.Line(p.position.x, p.position.y);
  }
  path.points.front().kind = 'M';
  return path;
}

Path Path::Rectangle(float x, float y, float w, float h, float r) {
  return r > 0 ? Corners(x, y, w, h, r, /*cut=*/0) : Polygon({{x, y}, {x + w, y}, {x + w, y + h}, {x, y + h}});
}
Path Path::Cut(float x, float y, float w, float h, float r, float cut) { return Corners(x, y, w, h, r, cut); }

Path Path::Ellipse(float x, float y, float rx, float ry) {
  Path path = Arc(0, 0, 1, 0, 360);
  for (auto& p : path.points) p.position = Vector2(x, y) + p.position * Vector2(rx, ry);
  return path;
}

Path Path::Arc(float x, float y, float radius, float from, float to) {
  Path path;
  int steps = std::max(2, int(std::abs(to - from) / 3.75f));  // a line for every 3.75 degrees
  for (int i = 0; i <= steps; ++i) {
    float angle = (from + (to - from) * float(i) / float(steps)) * 0.01745329f;  // in radians
    path.Add(x + std::sin(angle) * radius, y - std::cos(angle) * radius, i ? 'L' : 'M');
  }
  return path;
}

Path Path::Star(float x, float y, float radius, float inner, int points) {
  Path path;
  for (int i = 0; i < points * 2; ++i) {
    float angle = 3.14159265f * float(i) / float(points), r = i % 2 ? inner : radius;
    path.Add(x + std::sin(angle) * r, y - std::cos(angle) * r, i ? 'L' : 'M');
  }
  return path;
}

Color Paint::At(Vector2 p) const {
  Vector2 direction = end - start, offset = p - start;
  float length = direction.x * direction.x + direction.y * direction.y;
  if (!length) return from;
  float fraction = radial ? std::sqrt((offset.x * offset.x + offset.y * offset.y) / length)
                          : (offset.x * direction.x + offset.y * direction.y) / length;
  fraction = std::clamp(fraction, 0.f, 1.f);
  return from.Mix(to, radial ? 1 - (1 - fraction) * (1 - fraction) : fraction);  // softens the rim of a radial gradient
}

Drawing::Drawing(int pixelWidth, int pixelHeight, float scale)
    : pixelWidth(pixelWidth),
      pixelHeight(pixelHeight),
      scale(scale),
      width(float(pixelWidth) / scale),
      height(float(pixelHeight) / scale),
      pixels(size_t(pixelWidth * pixelHeight), Vector4(0)) {}

void Drawing::Fill(const Path& path, const Paint& paint, float blur) {
  Blend(CoverageOf(path, /*thickness=*/0, /*closed=*/true, blur), paint);
}
void Drawing::Stroke(const Path& path, float thickness, const Paint& paint, float blur, bool closed) {
  Blend(CoverageOf(path, thickness, closed, blur), paint);
}

void Drawing::Clip(const Path& path) {
  isClipped = !path.points.empty();
  clip = isClipped ? CoverageOf(path, /*thickness=*/0, /*closed=*/true, /*blur=*/0) : Coverage{};
}

void Drawing::Trim(const Path& path) {
  Coverage coverage = CoverageOf(path, /*thickness=*/0, /*closed=*/true, /*blur=*/0);
  for (int y = 0; y < pixelHeight; ++y)
    for (int x = 0; x < pixelWidth; ++x) pixels[size_t(y * pixelWidth + x)] *= float(coverage.At(x, y)) / 255;
}

// Three box blurs in a row approximate a Gaussian blur.
static void Blur(std::vector<uint8_t>& coverage, int width, int height, int radius) {
  std::vector<uint8_t> source;
  auto pass = [&](int lineCount, int length, int lineStep, int step) {
    source = coverage;
    for (int line = 0; line < lineCount; ++line) {
      const uint8_t* in = &source[size_t(line * lineStep)];
      uint8_t* out = &coverage[size_t(line * lineStep)];
      int sum = 0;
      for (int i = 0; i < std::min(radius, length); ++i) sum += in[i * step];
      for (int i = 0; i < length; ++i) {
        if (i + radius < length) sum += in[(i + radius) * step];
        if (i - radius - 1 >= 0) sum -= in[(i - radius - 1) * step];
        out[i * step] = uint8_t(sum / (2 * radius + 1));
      }
    }
  };
  for (int i = 0; i < 3; ++i) {
    pass(height, width, width, 1);
    pass(width, height, 1, width);
  }
}

// One library for each thread, as FreeType requires.
static FT_Library ThreadLibrary() {
  struct LibraryOwner {
    LibraryOwner() { FT_Init_FreeType(&library); }
    ~LibraryOwner() { FT_Done_FreeType(library); }
    FT_Library library = nullptr;
  };
  static thread_local LibraryOwner owner;
  return owner.library;
}

// The outline of a stroke along a path.
static FT_Outline StrokeOutline(FT_Outline& path, float thickness, bool closed) {
  FT_Library library = ThreadLibrary();
  FT_Stroker stroker;
  // The library expects half the thickness, in its unit: a 64th of a pixel.
  FT_Stroker_New(library, &stroker);
  FT_Stroker_Set(
      stroker, FT_Fixed(thickness * 32), closed ? FT_STROKER_LINECAP_ROUND : FT_STROKER_LINECAP_BUTT, FT_STROKER_LINEJOIN_ROUND, 0);
  int first = 0;
  for (int i = 0; i < path.n_contours; ++i) {
    const int last = path.contours[i];
    FT_Stroker_BeginSubPath(stroker, &path.points[first], !closed);
    for (int p = first + 1; p <= last; ++p)
      if (path.tags[p] == FT_CURVE_TAG_CONIC && p < last) {
        FT_Stroker_ConicTo(stroker, &path.points[p], &path.points[p + 1]);
        ++p;
      } else FT_Stroker_LineTo(stroker, &path.points[p]);
    if (closed) FT_Stroker_LineTo(stroker, &path.points[first]);
    FT_Stroker_EndSubPath(stroker);
    first = last + 1;
  }
  FT_UInt pointCount = 0, contourCount = 0;
  FT_Stroker_GetCounts(stroker, &pointCount, &contourCount);
  FT_Outline line;
  FT_Outline_New(library, pointCount, FT_Int(contourCount), &line);
  line.n_points = line.n_contours = 0;
  FT_Stroker_Export(stroker, &line);
  line.flags = FT_OUTLINE_OWNER;  // frees its points with it
  FT_Stroker_Done(stroker);
  return line;
}

Drawing::Coverage Drawing::CoverageOf(Path path, float thickness, bool closed, float blur) const {
  Coverage coverage;
  if (path.points.empty()) return coverage;
  for (auto& p : path.points) p.position = transform(p.position);
  thickness *= glm::length(transform.x);
  const int radius = int(std::lround(blur * scale / 2));
  Vector2 min = path.points[0].position, max = min;
  for (auto& p : path.points) {
    min = {std::min(min.x, p.position.x), std::min(min.y, p.position.y)};
    max = {std::max(max.x, p.position.x), std::max(max.y, p.position.y)};
  }
  const float margin = thickness * scale / 2 + float(3 * radius) + 2;
  coverage.x = std::clamp(int(min.x * scale - margin), 0, pixelWidth);
  coverage.y = std::clamp(int(min.y * scale - margin), 0, pixelHeight);
  coverage.width = std::clamp(int(max.x * scale + margin) + 1, coverage.x, pixelWidth) - coverage.x;
  coverage.height = std::clamp(int(max.y * scale + margin) + 1, coverage.y, pixelHeight) - coverage.y;
  if (!coverage.width || !coverage.height) return coverage;
  coverage.values.resize(size_t(coverage.width * coverage.height));

  // Signed or unsigned, depending on FreeType's version; the same holds for the tags.
  using Number = decltype(FT_Outline::n_points);
  std::vector<FT_Vector> points;
  std::vector<std::remove_pointer_t<decltype(FT_Outline::tags)>> tags;
  std::vector<Number> ends;
  // The library's unit is a 64th of a pixel, and its y axis points up.
  for (auto& p : path.points) {
    if (p.kind == 'M' && !points.empty()) ends.push_back(Number(points.size() - 1));
    points.push_back({std::lround((p.position.x * scale - float(coverage.x)) * 64),
        std::lround((float(coverage.y + coverage.height) - p.position.y * scale) * 64)});
    tags.push_back(p.kind == 'Q' ? FT_CURVE_TAG_CONIC : FT_CURVE_TAG_ON);
  }
  ends.push_back(Number(points.size() - 1));
  FT_Outline outline{Number(ends.size()), Number(points.size()), points.data(), tags.data(), ends.data(), FT_OUTLINE_EVEN_ODD_FILL};
  FT_Bitmap bitmap{};
  bitmap.rows = unsigned(coverage.height);
  bitmap.width = unsigned(coverage.width);
  bitmap.pitch = coverage.width;
  bitmap.buffer = coverage.values.data();
  bitmap.num_grays = 256;
  bitmap.pixel_mode = FT_PIXEL_MODE_GRAY;
  if (thickness > 0) {
    FT_Outline line = StrokeOutline(outline, thickness * scale, closed);
    FT_Outline_Get_Bitmap(ThreadLibrary(), &line, &bitmap);
    FT_Outline_Done(ThreadLibrary(), &line);
  } else FT_Outline_Get_Bitmap(ThreadLibrary(), &outline, &bitmap);
  if (radius > 0) Blur(coverage.values, coverage.width, coverage.height, radius);
  return coverage;
}

void Drawing::Blend(const Coverage& coverage, const Paint& paint) {
  const Vector2 origin = transform.InverseOf({0, 0});
  const Affine toUnits{transform.InverseOf({1 / scale, 0}) - origin, transform.InverseOf({0, 1 / scale}) - origin, origin};
  size_t index = 0;  // into the coverage
  for (int y = coverage.y; y < coverage.y + coverage.height; ++y)
    for (int x = coverage.x; x < coverage.x + coverage.width; ++x) {
      int pixelCoverage = coverage.values[index];
      ++index;
      if (pixelCoverage && isClipped) pixelCoverage = pixelCoverage * clip.At(x, y) / 255;
      if (!pixelCoverage) continue;
      Color c = paint.At(toUnits({float(x) + .5f, float(y) + .5f}));
      float alpha = c.a * float(pixelCoverage) / 255;
      Vector4& pixel = pixels[size_t(y * pixelWidth + x)];
      pixel = pixel * (1 - alpha) + Vector4(c.r, c.g, c.b, 1) * alpha;
    }
}

}  // namespace engine
