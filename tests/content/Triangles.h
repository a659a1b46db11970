#pragma once
#include <array>
#include <vector>
#include "engine/core/Mesh.h"

// The corners of a triangle. They point into its mesh, which has to exist as long as they are used.
using MeshTriangle = std::array<const engine::Vertex*, 3>;

inline std::vector<MeshTriangle> TrianglesOf(const engine::Mesh& mesh) {
  std::vector<MeshTriangle> triangles;
  for (size_t i = 0; i + 2 < mesh.triangles.size(); i += 3) {
    const auto corner = [&](size_t k) { return &mesh.vertices[mesh.triangles[i + k]]; };
    triangles.push_back({corner(0), corner(1), corner(2)});
  }
  return triangles;
}

// Returns twice the area of the triangle between the origin, a and b. It is negative if they follow one another clockwise.
inline float CrossProduct(engine::Vector2 a, engine::Vector2 b) { return a.x * b.y - a.y * b.x; }
