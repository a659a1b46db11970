#pragma once
#include <cmath>
#include <cstdint>
#include "engine/core/Mesh.h"

// Creates a flat surface that extends from one corner, divided into squares. Its front faces the direction along × across:
//   ground:                across in the direction of +x, along in that of +z
//   a wall on the right:   across in the direction of +y, along in that of +z
inline engine::Owned<engine::Mesh> MakeFlatMesh(engine::Vector3 corner, engine::Vector3 across, engine::Vector3 along) {
  constexpr float maxSquare = 50;  // m
  engine::Owned<engine::Mesh> mesh(new engine::Mesh);
  const int columns = int(std::ceil(engine::Magnitude(across) / maxSquare));
  const int rows = int(std::ceil(engine::Magnitude(along) / maxSquare));
  for (int row = 0; row <= rows; ++row)
    for (int column = 0; column <= columns; ++column)
      mesh->vertices.push_back({.position = corner + across * (float(column) / columns) + along * (float(row) / rows)});

  const auto indexOf = [&](int row, int column) { return uint32_t(row * (columns + 1) + column); };
  for (int row = 0; row < rows; ++row)
    for (int column = 0; column < columns; ++column) {
      const uint32_t a = indexOf(row, column), b = indexOf(row + 1, column);  // the corners of the square, clockwise
      const uint32_t c = indexOf(row + 1, column + 1), d = indexOf(row, column + 1);
      mesh->triangles.insert(mesh->triangles.end(), {a, b, c, a, c, d});
    }
  mesh->Changed();
  return mesh;
}
