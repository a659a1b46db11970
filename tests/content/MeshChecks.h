#pragma once
#include <algorithm>
#include <cmath>
#include "engine/core/Mesh.h"

inline bool AreSame(const engine::Mesh& a, const engine::Mesh& b) {
  return a.triangles == b.triangles && a.vertices.size() == b.vertices.size() &&
      std::equal(a.vertices.begin(), a.vertices.end(), b.vertices.begin(), [](const engine::Vertex& v, const engine::Vertex& w) {
        return v.position == w.position && v.normal == w.normal && v.uv == w.uv && v.color == w.color && v.light == w.light &&
            v.detail == w.detail && v.surface == w.surface;
      });
}

// Returns whether all positions are finite, and all normals have a length of 1.
inline bool IsValidMesh(const engine::Mesh& mesh) {
  return std::all_of(mesh.vertices.begin(), mesh.vertices.end(),
      [](const engine::Vertex& v) { return engine::IsFinite(v.position) && std::abs(engine::Magnitude(v.normal) - 1) < .01f; });
}
