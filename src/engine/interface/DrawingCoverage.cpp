// Computes which pixels of a drawing a shape covers, with FreeType.
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_STROKER_H
#include "engine/interface/Drawing.h"

namespace engine {

// ---- blur

static constexpr int blurPasses = 3;  // so many box blurs in a row approximate a Gaussian blur

// Replaces each value of a line by the average of the values around it, up to the radius. step: distance in memory between two
// successive values
static void BlurLine(const uint8_t* in, uint8_t* out, int length, int step, int radius) {
  int sum = 0;  // of the values from i - radius to i + radius
  for (int i = 0; i < std::min(radius, length); ++i) sum += in[i * step];
  for (int i = 0; i < length; ++i) {
    if (i + radius < length) sum += in[(i + radius) * step];
    if (i - radius - 1 >= 0) sum -= in[(i - radius - 1) * step];
    out[i * step] = uint8_t(sum / (2 * radius + 1));
  }
}

// values: one for each pixel; radius: pixels
static void Blur(std::vector<uint8_t>& values, int width, int height, int radius) {
  for (int pass = 0; pass < blurPasses; ++pass) {
    std::vector<uint8_t> source = values;
    for (int y = 0; y < height; ++y) {
      const size_t start = size_t(y * width);
      BlurLine(&source[start], &values[start], width, /*step=*/1, radius);
    }
    source = values;
    for (int x = 0; x < width; ++x) BlurLine(&source[size_t(x)], &values[size_t(x)], height, /*step=*/width, radius);
  }
}

// ---- outlines in the format of FreeType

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
// flat ends. thickness: pixels
static FT_Outline AreaOfLine(FT_Outline& path, float thickness, bool isClosed) {
  const FT_Library library = ThreadLibrary();
  FT_Stroker stroker;
  FT_Stroker_New(library, &stroker);
  const FT_Fixed halfThickness = FT_Fixed(thickness / 2 * 64);  // in 64ths of a pixel
  FT_Stroker_Set(
      stroker, halfThickness, isClosed ? FT_STROKER_LINECAP_ROUND : FT_STROKER_LINECAP_BUTT, FT_STROKER_LINEJOIN_ROUND, 0);
  TraceContours(stroker, path, isClosed);

  FT_UInt pointCount = 0;
  FT_UInt contourCount = 0;
  FT_Stroker_GetCounts(stroker, &pointCount, &contourCount);
  FT_Outline area;
  FT_Outline_New(library, pointCount, FT_Int(contourCount), &area);
  area.n_points = area.n_contours = 0;  // empties the outline, since FT_Stroker_Export appends to it
  FT_Stroker_Export(stroker, &area);
  area.flags = FT_OUTLINE_OWNER;  // the outline owns its points, and frees them when it is destroyed
  FT_Stroker_Done(stroker);
  return area;
}

// ---- coverage

// Returns the part of the picture around a path, still empty. margin: pixels
Drawing::Coverage Drawing::AreaAround(const Path& path, float margin) const {
  Vector2 min = path.points[0].position;
  Vector2 max = min;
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

// Returns a bitmap of FreeType that writes into existing values, one byte for each pixel.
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

}  // namespace engine
