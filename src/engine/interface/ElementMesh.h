#pragma once
#include <cstdint>
#include <vector>
#include "engine/core/Geometry.h"
#include "engine/core/Object.h"

namespace engine {

class Texture;

// Where and how an element is drawn, in pixels from the bottom left.
struct DrawContext {
  Affine toPixels;  // from the element's own units to pixels
  Box clip;         // visible area in pixels
  float alpha = 1;
  float scale = 1;           // pixels per unit; unlike toPixels, it stays the same while an animation changes the size
  bool smoothsEdges = true;  // false: edges stay hard even if the element is rotated
  // True if a unit has `scale` pixels: the element is neither rotated nor scaled by an animation.
  bool IsUnscaled() const {
    constexpr float tolerance = 1e-4f;
    return toPixels.IsAxisAligned() && std::abs(std::abs(toPixels.x.x) - scale) < tolerance &&
        std::abs(std::abs(toPixels.y.y) - scale) < tolerance;
  }
  bool operator==(const DrawContext&) const = default;
};

// A vertex, as the shader receives it.
struct ElementVertex {
  Vector2 position;          // pixels
  Vector2 uv;                // shares of the texture
  uint32_t color;            // red in the lowest byte
  Box clip;                  // pixels
  Vector2 relativePosition;  // shares of the element's width and height, from its bottom left
  float needsSmoothing;      // 1: the element is rotated, so the shader smooths its edges; otherwise 0
};

// The triangles of an element, ready for the graphics card.
struct ElementMesh {
  std::vector<ElementVertex> vertices;
  std::vector<uint32_t> indices;  // three per triangle
  bool canUsePlainShader = true;  // neither rotated nor clipped, so that a cheaper shader suffices
  uint64_t version = 0;           // changes each time the mesh is rebuilt
  Box bounds;                     // box around the visible part, in pixels
  Ref<Texture> ownTexture;        // texture of a large picture; null: the picture is in the painter's atlas

  void Clear();
  // Adds a quadrangle as two triangles. The vertices are in the order of its outline.
  void AddQuad(uint32_t a, uint32_t b, uint32_t c, uint32_t d);
  void UpdateSummary();  // computes canUsePlainShader and bounds
};

}  // namespace engine
