#include "content/tracks/Facets.h"
#include <algorithm>
#include <span>

namespace content {

using namespace engine;

// Returns true for a long, narrow triangle. With a light of its own, it would show as a streak.
static bool IsSliver(const Vertex (&corners)[3], float doubleArea) {
  constexpr float minFlatness = .14f;  // twice the area, divided by the square of the longest side; .87 if all sides are equal
  float longest = 0;
  for (int i = 0; i < 3; ++i) longest = std::max(longest, Distance(corners[i].position, corners[(i + 1) % 3].position));
  return doubleArea < minFlatness * longest * longest;
}

// Gives a triangle three vertices of its own, with the normal of its face.
static void Flatten(Mesh& mesh, std::span<uint32_t, 3> triangle, Surface surface) {
  Vertex corners[3];
  for (size_t i = 0; i < 3; ++i) corners[i] = mesh.vertices[triangle[i]];
  const Vector3 perpendicular = Cross(corners[1].position - corners[0].position, corners[2].position - corners[0].position);
  if (IsSliver(corners, Magnitude(perpendicular))) return;

  const Vector3 faceNormal = Normalized(perpendicular);
  for (size_t i = 0; i < 3; ++i) {
    // Snow is softer than stone: its normals are only turned half of the way.
    corners[i].normal = surface == Surface::Snow ? Normalized(faceNormal + corners[i].normal) : faceNormal;
    triangle[i] = uint32_t(mesh.vertices.size());
    mesh.vertices.push_back(corners[i]);
  }
}

void BreakFacets(Mesh& mesh) {
  for (size_t first = 0; first < mesh.triangles.size(); first += 3) {
    const std::span<uint32_t, 3> triangle(&mesh.triangles[first], 3);
    const Surface surface = Surface(int(mesh.vertices[triangle[0]].surface));
    if (surface == Surface::Strata || surface == Surface::Snow) Flatten(mesh, triangle, surface);
  }
}

}  // namespace content
