#pragma once
#include <array>
#include <optional>
#include <vector>
#include "engine/core/Mesh.h"
#include "engine/physics/Bullet.h"

namespace engine::physics {

// The triangles of a mesh, in the size of the collider that uses them.
struct ScaledMesh {
  std::vector<btVector3> vertices;
  std::vector<int> triangles;  // three indices of vertices for each triangle

  // Returns nothing and logs an error if the mesh is invalid.
  static std::optional<ScaledMesh> Make(const Mesh& mesh, Vector3 scale);

  int TriangleCount() const { return int(triangles.size() / 3); }
  std::array<btVector3, 3> Corners(int triangle) const;
  btVector3 AreaNormal(int triangle) const;  // points where the triangle faces; its length is twice the area
};

}  // namespace engine::physics
