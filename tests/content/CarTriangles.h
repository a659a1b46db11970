#pragma once
#include <array>
#include <vector>
#include "engine/core/Mesh.h"

// The corners of a triangle, as pointers into its mesh.
using CarTriangle = std::array<const engine::Vertex*, 3>;

inline std::vector<CarTriangle> TrianglesOf(const engine::Mesh& mesh) {
  std::vector<CarTriangle> triangles;
  for (size_t i = 0; i + 2 < mesh.triangles.size(); i += 3) {
    const auto corner = [&](size_t k) { return &mesh.vertices[mesh.triangles[i + k]]; };
    triangles.push_back({corner(0), corner(1), corner(2)});
  }
  return triangles;
}
