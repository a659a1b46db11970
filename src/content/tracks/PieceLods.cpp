// Coarser copies of a piece's meshes, for drawing them in the distance.
#include <algorithm>
#include "content/tracks/PieceParts.h"

namespace content {

// ---- the ground: copies with fewer rows of vertices

namespace {
enum class GroundPart { Road, Land };

// What a corner of the ground looks like. Light and paint are scaled: a difference of 1 is as noticeable as a distance of 1 m.
struct CornerAppearance {
  Vector3 position;
  Vector3 lampLight;
  float skyLight;
};
struct RowAppearance {
  float arrowDirection;  // direction of the arrows on the road (see Course::ArrowDirection), times its weight
  std::vector<CornerAppearance> corners;
};
}  // namespace

static RowAppearance AppearanceAt(float z, GroundPart part, const Course& course, const std::vector<Lamp>& lamps) {
  constexpr float maxDistance = 100;                 // m to the side; land beyond it is too far away to show details
  constexpr float lightWeight = 5, paintWeight = 2;  // see CornerAppearance
  const bool isRoad = part == GroundPart::Road;
  RowAppearance appearance{.arrowDirection = isRoad ? course.ArrowDirection(z) * paintWeight : 0};
  const Vector3 eye = course.At(z, 0, 4);  // faces are turned roughly towards a camera over the road
  for (float side : {-1.f, 1.f}) {
    const std::vector<SectionPoint>& section = course.style.Section(side);
    const int wall = course.style.WallIndex(side);
    const int first = isRoad ? 0 : wall, end = isRoad ? wall + 1 : int(section.size());
    for (int i = first; i < end && section[i].d < maxDistance; ++i) {
      const Vector3 corner = course.Corner(course.style, side, i, z);
      const Vector3 light = LampLight(lamps, corner, Normalized(eye - corner));
      appearance.corners.push_back({.position = corner,
          .lampLight = glm::min(light * .5f, 1.f) * lightWeight,  // at half strength, as BakeLight stores it
          .skyLight = SkyVisibility(course, corner) * lightWeight});
    }
  }
  return appearance;
}

// Returns true if a row looks like a mixture of two others, within a tolerance in m.
static bool IsBetween(
    const RowAppearance& row, const RowAppearance& from, const RowAppearance& to, float fraction, float tolerance) {
  if (std::abs(row.arrowDirection - Lerp(from.arrowDirection, to.arrowDirection, fraction)) > tolerance) return false;
  for (size_t i = 0; i < row.corners.size(); ++i) {
    const CornerAppearance &corner = row.corners[i], &a = from.corners[i], &b = to.corners[i];
    if (Distance(corner.position, Lerp(a.position, b.position, fraction)) > tolerance) return false;
    if (Distance(corner.lampLight, Lerp(a.lampLight, b.lampLight, fraction)) > tolerance) return false;
    if (std::abs(corner.skyLight - Lerp(a.skyLight, b.skyLight, fraction)) > tolerance) return false;
  }
  return true;
}

// Returns fewer rows, which still show the ground within `tolerance` metres of all rows.
static std::vector<float> SimplifyRows(
    float tolerance, const std::vector<float>& allRows, const std::vector<RowAppearance>& appearances) {
  const auto isStraight = [&](size_t from, size_t to) {
    for (size_t row = from + 1; row < to; ++row) {
      const float fraction = (allRows[row] - allRows[from]) / (allRows[to] - allRows[from]);
      if (!IsBetween(appearances[row], appearances[from], appearances[to], fraction, tolerance)) return false;
    }
    return true;
  };
  std::vector<float> kept{allRows.front()};
  size_t from = 0;
  while (from + 1 < allRows.size()) {
    size_t to = from + 1;
    while (to + 1 < allRows.size() && isStraight(from, to + 1)) ++to;
    kept.push_back(allRows[to]);
    from = to;
  }
  return kept;
}

// Adds the levels of detail of the road or the land. The rows at both ends stay, so that no gap opens to the next piece.
static void AddLodsTo(Mesh& mesh, GroundPart part, const Course& course, const std::vector<Lamp>& lamps) {
  // A level of detail is only kept if it has at most this share of the previous level's rows. Otherwise it isn't worth its memory.
  constexpr float maxRatio = .7f;
  std::vector<RowAppearance> appearances;
  for (float z : course.rows) appearances.push_back(AppearanceAt(z, part, course, lamps));
  Mesh* previous = &mesh;
  size_t rowCount = course.rows.size();
  for (float tolerance : {.2f, .5f, 1.2f}) {
    Course coarse = course;
    coarse.rows = SimplifyRows(tolerance, course.rows, appearances);
    if (float(coarse.rows.size()) > float(rowCount) * maxRatio) continue;
    rowCount = coarse.rows.size();

    // The following functions create both the road and the land. Only the part that `part` selects is kept.
    Piece ground = EmptyPiece();
    AddRoadSurface(ground, coarse, coarse.style.road, 0, coarse.length);
    for (float side : {-1.f, 1.f}) AddRoadside(ground, coarse, coarse.style, side, 0, coarse.length);
    Owned<Mesh>& copy = part == GroundPart::Road ? ground.road : ground.land;
    FinishMesh(*copy, coarse, lamps);
    // The renderer draws a copy once its grid is smaller than a few pixels. The factor delays this, since the ground's edge stands
    // out against the sky.
    copy->gridSize = tolerance * 1.5f;
    previous->nextLod = std::move(copy);
    previous = previous->nextLod.get();
  }
}

void AddGroundLods(Piece& piece, const Course& course) {
  if (course.HasRamp()) return;  // a ramp ends between two rows
  AddLodsTo(*piece.road, GroundPart::Road, course, piece.lamps);
  AddLodsTo(*piece.land, GroundPart::Land, course, piece.lamps);
}

// ---- the scenery: copies without thin parts

void AddSceneryLods(Mesh& scenery) {
  constexpr float maxRatio = .8f;  // a copy is only kept if it has at most this share of the previous one's triangles
  // Cameras draw a copy once its grid is smaller than a few pixels. This delays that until the missing parts are below a pixel.
  constexpr float delay = 2.5f;
  Mesh* previous = &scenery;
  for (const float minThickness : {.15f, .4f, 1.f}) {  // m
    const auto isVisible = [&](const Vertex& a, const Vertex& b, const Vertex& c) {
      const bool isLamp = a.surface == float(Surface::Glow);  // all corners of a triangle have the same surface
      if (isLamp) return true;                                // lamps are visible from any distance
      const Vector3 ab = b.position - a.position, ac = c.position - a.position;
      const float longest = std::max({Magnitude(ab), Magnitude(ac), Magnitude(ac - ab)});
      const float doubleArea = Magnitude(Cross(ab, ac));  // twice the triangle's area: its longest side times its height
      return doubleArea >= minThickness * longest;
    };
    Owned<Mesh> next(new Mesh);
    for (size_t i = 0; i + 2 < previous->triangles.size(); i += 3) {
      const uint32_t* const corners = &previous->triangles[i];
      if (isVisible(previous->vertices[corners[0]], previous->vertices[corners[1]], previous->vertices[corners[2]]))
        next->triangles.insert(next->triangles.end(), corners, corners + 3);
    }
    if (float(next->triangles.size()) > float(previous->triangles.size()) * maxRatio) continue;
    next->vertices = previous->vertices;
    next->Weld();
    next->gridSize = minThickness * delay;
    previous->nextLod = std::move(next);
    previous = previous->nextLod.get();
  }
}

}  // namespace content
