#pragma once
#include <algorithm>
#include <cmath>
#include "engine/core/Mesh.h"

// Returns whether two meshes have the same triangles and vertices, down to the last digit.
inline bool AreSame(const engine::Mesh& a, const engine::Mesh& b) {
  const auto areSameVertices = [](const engine::Vertex& v, const engine::Vertex& w) {
    return v.position == w.position && v.normal == w.normal && v.uv == w.uv && v.color == w.color && v.light == w.light &&
        v.detail == w.detail && v.surface == w.surface;
  };
  return a.triangles == b.triangles && std::ranges::equal(a.vertices, b.vertices, areSameVertices);
}

// Returns whether all positions are finite, and all normals have a length of 1.
inline bool IsValidMesh(const engine::Mesh& mesh) {
  constexpr float tolerance = .01f;
  return std::ranges::all_of(mesh.vertices, [](const engine::Vertex& vertex) {
    return engine::IsFinite(vertex.position) && std::abs(engine::Magnitude(vertex.normal) - 1) < tolerance;
  });
}
