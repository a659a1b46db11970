#pragma once
#include <cstdint>
#include <vector>
#include "engine/interface/Geometry.h"

namespace engine {

// Where and how an element is drawn, in pixels from the bottom left.
struct DrawContext {
  Affine toPixels;
  Box clip;  // in pixels; nothing shows outside
  float alpha = 1;
  float scale = 1;           // pixels per unit, without animations
  bool smoothsEdges = true;  // smooths the edges if the element is rotated
  bool operator==(const DrawContext&) const = default;
};

// A vertex, as the shader receives it.
struct ElementVertex {
  Vector2 position;          // pixels
  Vector2 uv;                // shares of the texture
  uint32_t color;            // red in the lowest byte
  Vector4 clip;              // left, bottom, right and top in pixels
  Vector2 relativePosition;  // position in the whole element, from its bottom left
  float rotated;             // 1: rotated, so its edges need smoothing
};

// The triangles of an element, ready for the graphics card.
struct ElementMesh {
  std::vector<ElementVertex> vertices;
  std::vector<uint32_t> indices;  // three per triangle
  bool canUsePlainShader = true;  // neither rotated nor clipped, so that a cheaper shader suffices
  uint64_t version = 0;           // changes each time the mesh is rebuilt
  Box bounds;                     // pixels
  void Clear();
  void UpdateBounds();  // sets canUsePlainShader, too
};

}  // namespace engine
