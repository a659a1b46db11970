#pragma once
#include <string>
#include <vector>
#include "engine/core/Maths.h"
#include "engine/core/Object.h"

namespace engine {

struct Vertex {
  Vector3 position{0}, normal{0, 1, 0};                // metres
  Vector2 uv{0};
  uint32_t colour = 0xFFFFFFFF;                        // sRGB, red in the lowest byte
  uint32_t light = 0xFF000000;                         // of near lamps; highest byte: how much sky is seen
  Vector4 detail{0};                                   // what the shader of its surface makes of it
  float surface = 0;
};

// Triangles, clockwise seen from the front. What is drawn, and what colliders of meshes are made of.
class Mesh : public Object {
 public:
  std::string name;
  std::vector<Vertex> vertices;
  std::vector<uint32_t> triangles;                     // three indices each

  Bounds bounds;                                       // of the vertices, when Changed was last called
  uint32_t version = 0;
  void Changed();                                      // after vertices or triangles were written
};

}  // namespace engine
