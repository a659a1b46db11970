#include "engine/physics/ScaledMesh.h"
#include <algorithm>
#include "engine/core/Log.h"
#include "engine/physics/Conversions.h"

namespace engine::physics {

std::array<btVector3, 3> ScaledMesh::Corners(int triangle) const {
  const int* corners = &triangles[size_t(3 * triangle)];
  return {vertices[size_t(corners[0])], vertices[size_t(corners[1])], vertices[size_t(corners[2])]};
}

btVector3 ScaledMesh::AreaNormal(int triangle) const {
  const auto [a, b, c] = Corners(triangle);
  return (b - a).cross(c - a);
}

// Returns what a mesh has that prevents it from being a collider, or null.
static const char* FindFault(const ScaledMesh& mesh) {
  const int vertexCount = int(mesh.vertices.size());
  for (int index : mesh.triangles)
    if (index < 0 || index >= vertexCount) return "triangles with invalid vertex indices";
  for (const btVector3& vertex : mesh.vertices)
    if (!IsFinite(FromBt(vertex))) return "vertex positions that are not numbers";

  constexpr float minAreaNormal = 1e-6f;  // m²; shorter normals are rounding errors
  for (int i = 0; i < mesh.TriangleCount(); ++i)
    if (mesh.AreaNormal(i).length2() > minAreaNormal * minAreaNormal) return nullptr;
  return "no triangles with an area";
}

std::optional<ScaledMesh> ScaledMesh::Make(const Mesh& mesh, Vector3 scale) {
  ScaledMesh scaled;
  for (const Vertex& v : mesh.vertices) scaled.vertices.push_back(ToBt(v.position * scale));
  scaled.triangles.assign(mesh.triangles.begin(), mesh.triangles.end());
  scaled.triangles.resize(size_t(3 * scaled.TriangleCount()));  // drops an incomplete triangle at the end

  // A negative scale mirrors the triangles. Reversing them keeps their front outside.
  if (scale.x * scale.y * scale.z < 0)
    for (size_t i = 0; i < scaled.triangles.size(); i += 3) std::swap(scaled.triangles[i + 1], scaled.triangles[i + 2]);

  if (const char* fault = FindFault(scaled)) {
    LogError("no collider: mesh \"" + mesh.name + "\" has " + fault, &mesh);
    return std::nullopt;
  }
  return scaled;
}

}  // namespace engine::physics
