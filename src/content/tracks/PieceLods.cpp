// Coarser copies of a piece's meshes, for drawing them in the distance.
#include <algorithm>
#include "content/tracks/PieceParts.h"

namespace content {

// ---- the ground: copies with fewer rows of vertices

namespace {
enum class GroundPart { Road, Land };

// What a corner of the ground looks like. Light is scaled: a difference of 1 is as noticeable as a distance of 1 m.
struct CornerAppearance {
  Vector3 position;
  Vector3 lampLight;
  float skyLight;
};
struct RowAppearance {
  float arrowDirection = 0;  // of the arrows on the road, scaled like the light; see Course::ArrowDirection
  std::vector<CornerAppearance> corners;
};
}  // namespace

static CornerAppearance AppearanceOf(
    const Vector3& corner, const Vector3& eye, const Course& course, const std::vector<Lamp>& lamps) {
  constexpr float lightWeight = 5;  // see CornerAppearance
  const Vector3 facing = Normalized(eye - corner);
  const Vector3 storedLight = glm::min(LampLight(lamps, corner, facing) * .5f, 1.f);  // at half strength, as BakeLight stores it
  return {.position = corner, .lampLight = storedLight * lightWeight, .skyLight = SkyVisibility(course, corner) * lightWeight};
}

static RowAppearance AppearanceOfRow(float z, GroundPart part, const Course& course, const std::vector<Lamp>& lamps) {
  constexpr float maxDistance = 100;  // m to the side; land beyond it is too far away to show details
  constexpr float arrowWeight = 2;    // see RowAppearance
  const bool isRoad = part == GroundPart::Road;
  RowAppearance appearance;
  if (isRoad) appearance.arrowDirection = course.ArrowDirection(z) * arrowWeight;

  const Vector3 eye = course.At(z, 0, 4);  // a camera over the road, towards which the faces are roughly turned
  for (float side : {-1.f, 1.f}) {
    const std::vector<SectionPoint>& section = course.style.Section(side);
    const int wall = course.style.WallIndex(side);
    const int first = isRoad ? 0 : wall, end = isRoad ? wall + 1 : int(section.size());
    for (int i = first; i < end && section[i].d < maxDistance; ++i)
      appearance.corners.push_back(AppearanceOf(course.Corner(course.style, side, i, z), eye, course, lamps));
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

// Returns the z of fewer rows. Between these, the ground looks as with all rows, within a tolerance in m.
static std::vector<float> SimplifyRows(
    float tolerance, const std::vector<float>& allRows, const std::vector<RowAppearance>& appearances) {
  const auto canSkipBetween = [&](size_t from, size_t to) {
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
    while (to + 1 < allRows.size() && canSkipBetween(from, to + 1)) ++to;
    kept.push_back(allRows[to]);
    from = to;
  }
  return kept;
}

// Builds the road or the land again, with the rows of another course.
static Owned<Mesh> MakeGround(GroundPart part, const Course& course, const std::vector<Lamp>& lamps) {
  Piece ground = EmptyPiece();
  const Stretch wholePiece{course.style, 0, course.length};
  AddRoadSurface(ground, course, wholePiece);
  for (float side : {-1.f, 1.f}) AddRoadside(ground, course, wholePiece, side);  // adds to both ground.road and ground.land
  Owned<Mesh> mesh = std::move(part == GroundPart::Road ? ground.road : ground.land);
  FinishMesh(*mesh, course, lamps);
  return mesh;
}

// Adds the levels of detail of the road or the land. The rows at both ends stay, so that no gap opens to the next piece.
static void AddLodsTo(Mesh& mesh, GroundPart part, const Course& course, const std::vector<Lamp>& lamps) {
  // A level of detail is only worth its memory if it has at most this share of the previous level's rows.
  constexpr float maxRatio = .7f;
  // The renderer draws a level once its grid is smaller than a few pixels. This factor delays the change, since the ground's edge
  // stands out against the sky.
  constexpr float delay = 1.5f;
  std::vector<RowAppearance> appearances;
  for (float z : course.rows) appearances.push_back(AppearanceOfRow(z, part, course, lamps));

  Mesh* previous = &mesh;
  size_t rowCount = course.rows.size();
  for (float tolerance : {.2f, .5f, 1.2f}) {  // m
    Course coarse = course;
    coarse.rows = SimplifyRows(tolerance, course.rows, appearances);
    if (float(coarse.rows.size()) > float(rowCount) * maxRatio) continue;
    rowCount = coarse.rows.size();

    previous->nextLod = MakeGround(part, coarse, lamps);
    previous = previous->nextLod.get();
    previous->gridSize = tolerance * delay;
  }
}

void AddGroundLods(Piece& piece, const Course& course) {
  if (course.HasRamp()) return;  // a ramp ends between two rows
  AddLodsTo(*piece.road, GroundPart::Road, course, piece.lamps);
  AddLodsTo(*piece.land, GroundPart::Land, course, piece.lamps);
}

// ---- the scenery: copies without thin parts

static bool IsThinnerThan(float thickness, const Vector3& a, const Vector3& b, const Vector3& c) {
  const Vector3 ab = b - a, ac = c - a;
  const float longestSide = std::max({Magnitude(ab), Magnitude(ac), Magnitude(ac - ab)});
  const float doubleArea = Magnitude(Cross(ab, ac));  // the longest side times the triangle's height above it
  return doubleArea < thickness * longestSide;
}

// Returns the triangles that remain without thin parts. Lamps stay, since they are visible from any distance.
static std::vector<uint32_t> TrianglesWithoutThinParts(const Mesh& mesh, float minThickness) {
  std::vector<uint32_t> triangles;
  for (size_t i = 0; i + 2 < mesh.triangles.size(); i += 3) {
    const uint32_t* const corners = &mesh.triangles[i];
    const Vertex &a = mesh.vertices[corners[0]], &b = mesh.vertices[corners[1]], &c = mesh.vertices[corners[2]];
    const bool isLamp = a.surface == float(Surface::Glow);  // all corners of a triangle have the same surface
    if (isLamp || !IsThinnerThan(minThickness, a.position, b.position, c.position))
      triangles.insert(triangles.end(), corners, corners + 3);
  }
  return triangles;
}

void AddSceneryLods(Mesh& scenery) {
  constexpr float maxRatio = .8f;  // skips a level of detail with more than this share of the previous level's triangles
  constexpr float delay = 2.5f;    // delays the switch to the next level until the missing parts are smaller than a pixel
  Mesh* previous = &scenery;
  for (const float minThickness : {.15f, .4f, 1.f}) {  // m
    std::vector<uint32_t> triangles = TrianglesWithoutThinParts(*previous, minThickness);
    if (float(triangles.size()) > float(previous->triangles.size()) * maxRatio) continue;

    Owned<Mesh> copy(new Mesh);
    copy->vertices = previous->vertices;
    copy->triangles = std::move(triangles);
    copy->Weld();  // removes the vertices of the missing triangles
    copy->gridSize = minThickness * delay;
    previous->nextLod = std::move(copy);
    previous = previous->nextLod.get();
  }
}

}  // namespace content
