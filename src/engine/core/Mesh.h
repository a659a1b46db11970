#pragma once
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <string>
#include <vector>
#include "engine/core/EnumNames.h"
#include "engine/core/Maths.h"
#include "engine/core/Object.h"

namespace engine {

// Material of a face. The surface shader draws its fine detail, such as lines, windows and ribs, so these needn't be modelled. For
// this, it needs the values in brackets, which are the components of `Vertex::detail`. Lengths are metres on the face.
ENUM(Surface,
    Plain,   // [across, up, width, height of the face] its edges catch the light
    Road,    // [to the right of the centre line, along, half the width, arrows: -1 left, 1 right]
    Kerb,    // [across, along, strength of the two colours from 0 to 1]
    Facade,  // [across, up, seed, share of lit windows]
    Ribbed,  // [across, up]
    Glow,    // [-, -, 2: only in the dark] emissive
    Ground,  // mottled, depending on the position in the world
    Water,
    Strata,  // layered rock
    Snow,
    Concrete,  // [across, along] with joints and stains
    Sign,      // [across, up, width, height of the face] a road sign
    Hazard,    // [across, up, 1: an edge that cars drive along] yellow and black stripes
    Chevron,   // [across, up, width, height] arrows to the right, or to the left if the height is negative
    Track,     // [as Road] gravel, dirt or ice, with ruts instead of lines
    Leaves,    // [-, -, share of the light that shines through] also for cloth
    Bank,      // [up, along] a concrete river bank with water stains
    Car,       // [clear coat, metalness, roughness, height above the ground]
    Shop       // [across, up, seed, trade of the whole house, or 0 for mixed trades] a ground floor
)
inline constexpr int surfaceCount = int(Surface::Shop) + 1;  // Shop has to stay the last one

struct Vertex {
  Vector3 position{0};  // m
  Vector3 normal{0, 1, 0};
  Vector2 uv{0};
  uint32_t color = 0xFFFFFFFF;  // sRGB, red in the lowest byte
  uint32_t light = 0xFF000000;  // lower three bytes: colour of the light of nearby lamps; highest byte: visible share of the sky
  Vector4 detail{0};            // see Surface
  float surface = 0;            // a Surface, as a float for the shaders
};

// Triangles with clockwise front faces, for drawing and for mesh colliders.
class Mesh : public Object {
 public:
  std::string name;

  // ---- shape
  std::vector<Vertex> vertices;
  std::vector<uint32_t> triangles;      // three indices each
  std::vector<uint32_t> submeshStarts;  // offsets in `triangles` at which the second, third ... material begins
  // Updates the two members below. Call this after writing vertices or triangles; otherwise, the old shape is still drawn.
  void Changed();
  Bounds bounds;         // contains all vertices; may be enlarged afterwards
  uint32_t version = 0;  // number of changes
  void Weld();           // merges equal vertices, and removes those that no triangle uses

  // ---- shadows
  Owned<Mesh> shadow;     // casts the shadow instead of this mesh, if set
  bool isGround = false;  // nothing lies below its sunlit faces, so they cast no shadow

  // ---- simpler copies: their vertices are merged in the cells of a grid, whose size is in m
  // Returns a simpler shape, without colours and surfaces. Parts that are thinner than a cell vanish.
  Owned<Mesh> SimplifiedShape(float gridSize) const;
  // Adds levels of detail. Each level owns the next coarser level, and is drawn from the distance at which its grid is too fine to
  // be seen. gridSizes: ascending. The defaults suit cars: the first level keeps the struts of a rear wing.
  void AddLods(std::initializer_list<float> gridSizes = {.025f, .08f, .2f, .5f});
  Owned<Mesh> nextLod;
  float gridSize = 0;  // the size with which this copy was made; 0 for an original

  // ---- for the renderer only
  std::shared_ptr<struct GpuMesh> gpuCopy;  // the copy on the graphics card
};

}  // namespace engine
