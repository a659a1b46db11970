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
  for (Vector2 c : corners) path.Add(c.x, c.y, path.points.empty() ? PointKind::Start : PointKind::OnLine);
  return path;
}

// A rectangle with round corners, clockwise from the top right. If `cut` isn't 0, the bottom right corner isn't round: this length
// is cut off both of its sides.
static Path RoundedRectangle(float x, float y, float width, float height, float radius, float cut) {
  Path path;
  // Centres of the round corners, in the same order as the arcs; y points down.
  const Vector2 centers[] = {{x + width - radius, y + radius}, {x + width - radius, y + height - radius},
      {x + radius, y + height - radius}, {x + radius, y + radius}};
  for (int corner = 0; corner < 4; ++corner) {
    const bool isBottomRight = corner == 1;
    if (isBottomRight && cut > 0) {
      path.Line(x + width, y + height - cut).Line(x + width - cut, y + height);
      continue;
    }
    const Path arc = Path::Arc(centers[corner].x, centers[corner].y, radius, 90.f * float(corner), 90.f * float(corner + 1));
    for (auto& p : arc.points) path.Line(p.position.x, p.position.y);
  }
  path.points.front().kind = Path::PointKind::Start;
  return path;
}

Path Path::Rectangle(float x, float y, float w, float h, float r) {
  return r > 0 ? RoundedRectangle(x, y, w, h, r, /*cut=*/0) : Polygon({{x, y}, {x + w, y}, {x + w, y + h}, {x, y + h}});
}

Path Path::CutRectangle(float x, float y, float w, float h, float r, float cut) { return RoundedRectangle(x, y, w, h, r, cut); }

Path Path::Ellipse(float x, float y, float rx, float ry) {
  Path path = Arc(0, 0, 1, 0, 360);
  for (auto& p : path.points) p.position = Vector2(x, y) + p.position * Vector2(rx, ry);
  return path;
}

Path Path::Arc(float x, float y, float radius, float from, float to) {
  Path path;
  constexpr float degreesPerLine = 3.75f;
  constexpr float radiansPerDegree = 0.01745329f;  // not Deg2Rad, whose last digit would change the pictures
  const int steps = std::max(2, int(std::abs(to - from) / degreesPerLine));
  for (int i = 0; i <= steps; ++i) {
    const float angle = (from + (to - from) * float(i) / float(steps)) * radiansPerDegree;
    path.Add(x + std::sin(angle) * radius, y - std::cos(angle) * radius, i ? PointKind::OnLine : PointKind::Start);
  }
  return path;
}

Path Path::Star(float x, float y, float radius, float innerRadius, int points) {
  Path path;
  for (int i = 0; i < points * 2; ++i) {
    const float angle = Pi * float(i) / float(points);
    const float r = i % 2 ? innerRadius : radius;
    path.Add(x + std::sin(angle) * r, y - std::cos(angle) * r, i ? PointKind::OnLine : PointKind::Start);
  }
  return path;
}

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
  clip = isClipped ? CoverageOf(path, Shape::Fill) : Coverage{};
}

void Drawing::EraseOutside(const Path& path) {
  const Coverage coverage = CoverageOf(path, Shape::Fill);
  for (int y = 0; y < pixelHeight; ++y)
    for (int x = 0; x < pixelWidth; ++x) pixels[size_t(y * pixelWidth + x)] *= float(coverage.At(x, y)) / 255;
}

static constexpr int blurPasses = 3;  // so many box blurs in a row approximate a Gaussian blur

// Blurs an area. radius: pixels
static void Blur(std::vector<uint8_t>& coverage, int width, int height, int radius) {
  std::vector<uint8_t> source;
  // Blurs all rows or all columns. The steps are distances in `coverage`: from line to line, and from pixel to pixel in a line.
  const auto pass = [&](int lineCount, int length, int lineStep, int step) {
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
  for (int i = 0; i < blurPasses; ++i) {
    pass(height, width, width, 1);
    pass(width, height, 1, width);
  }
}

// Returns this thread's own instance of the library, as FreeType requires.
static FT_Library ThreadLibrary() {
  struct LibraryOwner {
    LibraryOwner() { FT_Init_FreeType(&library); }
    ~LibraryOwner() { FT_Done_FreeType(library); }
    FT_Library library = nullptr;
  };
  static thread_local LibraryOwner owner;
  return owner.library;
}

// A path in the format of FreeType: in 64ths of a pixel, with the y axis pointing up.
struct FreeTypePath {
  // FreeType's version determines whether indices and tags are signed, so their types are taken from its header.
  using Number = decltype(FT_Outline::n_points);
  std::vector<FT_Vector> points;
  std::vector<std::remove_pointer_t<decltype(FT_Outline::tags)>> tags;
  std::vector<Number> ends;  // index of the last point of each contour

  // scale: pixels per unit; left, bottom: pixels
  FreeTypePath(const Path& path, float scale, int left, int bottom) {
    for (const Path::Point& p : path.points) {
      if (p.kind == Path::PointKind::Start && !points.empty()) ends.push_back(Number(points.size() - 1));
      points.push_back(
          {std::lround((p.position.x * scale - float(left)) * 64), std::lround((float(bottom) - p.position.y * scale) * 64)});
      tags.push_back(p.kind == Path::PointKind::Control ? FT_CURVE_TAG_CONIC : FT_CURVE_TAG_ON);
    }
    ends.push_back(Number(points.size() - 1));
  }
  FT_Outline Outline() {
    return {Number(ends.size()), Number(points.size()), points.data(), tags.data(), ends.data(), FT_OUTLINE_EVEN_ODD_FILL};
  }
};

// Traces the contours of a path with a stroker.
static void TraceContours(FT_Stroker stroker, FT_Outline& path, bool isClosed) {
  int first = 0;
  for (int contour = 0; contour < path.n_contours; ++contour) {
    const int last = path.contours[contour];
    FT_Stroker_BeginSubPath(stroker, &path.points[first], !isClosed);
    for (int p = first + 1; p <= last; ++p) {
      const bool isCurve = path.tags[p] == FT_CURVE_TAG_CONIC && p < last;
      if (!isCurve) {
        FT_Stroker_LineTo(stroker, &path.points[p]);
        continue;
      }
      FT_Stroker_ConicTo(stroker, &path.points[p], &path.points[p + 1]);
      ++p;  // skips the curve's end point, which was just used
    }
    if (isClosed) FT_Stroker_LineTo(stroker, &path.points[first]);
    FT_Stroker_EndSubPath(stroker);
    first = last + 1;
  }
}

// Returns the area that a line along the path covers. A closed path gets round ends, which hide where it begins; an open one gets
// flat ends.
// thickness: pixels
static FT_Outline AreaOfLine(FT_Outline& path, float thickness, bool isClosed) {
  const FT_Library library = ThreadLibrary();
  FT_Stroker stroker;
  FT_Stroker_New(library, &stroker);
  const FT_Fixed halfThickness = FT_Fixed(thickness / 2 * 64);  // in 64ths of a pixel
  FT_Stroker_Set(
      stroker, halfThickness, isClosed ? FT_STROKER_LINECAP_ROUND : FT_STROKER_LINECAP_BUTT, FT_STROKER_LINEJOIN_ROUND, 0);
  TraceContours(stroker, path, isClosed);

  FT_UInt pointCount = 0, contourCount = 0;
  FT_Stroker_GetCounts(stroker, &pointCount, &contourCount);
  FT_Outline area;
  FT_Outline_New(library, pointCount, FT_Int(contourCount), &area);
  area.n_points = area.n_contours = 0;  // empties the outline, since FT_Stroker_Export appends to it
  FT_Stroker_Export(stroker, &area);
  area.flags = FT_OUTLINE_OWNER;  // the outline owns its points, and frees them when it is destroyed
  FT_Stroker_Done(stroker);
  return area;
}

// Returns the part of the picture around a path, still empty. margin: pixels
Drawing::Coverage Drawing::AreaAround(const Path& path, float margin) const {
  Vector2 min = path.points[0].position, max = min;
  for (const Path::Point& p : path.points) {
    min = glm::min(min, p.position);
    max = glm::max(max, p.position);
  }

  Coverage area;
  area.x = std::clamp(int(min.x * scale - margin), 0, pixelWidth);
  area.y = std::clamp(int(min.y * scale - margin), 0, pixelHeight);
  area.width = std::clamp(int(max.x * scale + margin) + 1, area.x, pixelWidth) - area.x;
  area.height = std::clamp(int(max.y * scale + margin) + 1, area.y, pixelHeight) - area.y;
  area.values.resize(size_t(area.width * area.height));
  return area;
}

// A bitmap of FreeType that writes into existing values, one byte for each pixel.
static FT_Bitmap BitmapOf(std::vector<uint8_t>& values, int width, int height) {
  FT_Bitmap bitmap{};
  bitmap.rows = unsigned(height);
  bitmap.width = unsigned(width);
  bitmap.pitch = width;
  bitmap.buffer = values.data();
  bitmap.num_grays = 256;
  bitmap.pixel_mode = FT_PIXEL_MODE_GRAY;
  return bitmap;
}

Drawing::Coverage Drawing::CoverageOf(Path path, Shape shape, const Edge& edge) const {
  const bool isEmptyLine = shape != Shape::Fill && edge.thickness <= 0;
  if (path.points.empty() || isEmptyLine) return {};
  for (Path::Point& p : path.points) p.position = transform(p.position);
  const float lineScale = glm::length(transform.x);                // the scale along x counts, even if y has another
  const float thickness = edge.thickness * lineScale * scale;      // pixels
  const int blurRadius = int(std::lround(edge.blur * scale / 2));  // pixels
  constexpr float roundingMargin = 2;                              // pixels
  Coverage coverage = AreaAround(path, thickness / 2 + float(blurPasses * blurRadius) + roundingMargin);
  if (coverage.values.empty()) return coverage;

  FreeTypePath freeTypePath(path, scale, coverage.x, coverage.y + coverage.height);
  FT_Outline outline = freeTypePath.Outline();
  const FT_Bitmap bitmap = BitmapOf(coverage.values, coverage.width, coverage.height);
  if (shape == Shape::Fill) FT_Outline_Get_Bitmap(ThreadLibrary(), &outline, &bitmap);
  else {
    FT_Outline line = AreaOfLine(outline, thickness, shape == Shape::Outline);
    FT_Outline_Get_Bitmap(ThreadLibrary(), &line, &bitmap);
    FT_Outline_Done(ThreadLibrary(), &line);
  }
  if (blurRadius > 0) Blur(coverage.values, coverage.width, coverage.height, blurRadius);
  return coverage;
}

void Drawing::Blend(const Coverage& coverage, const Paint& paint) {
  // toUnits: from a pixel of the picture to the coordinates of the paint, which are units before `transform`
  const Vector2 origin = transform.InverseOf({0, 0});
  const Vector2 right = transform.InverseOf({1 / scale, 0}) - origin;
  const Vector2 down = transform.InverseOf({0, 1 / scale}) - origin;
  const Affine toUnits{right, down, origin};

  size_t index = 0;  // index of the pixel in coverage.values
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
