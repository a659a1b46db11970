#pragma once
#include <cstdint>
#include <vector>
#include "engine/core/Geometry.h"
#include "engine/core/Object.h"

namespace engine {

class Texture;

// Where and how an element is drawn, in pixels from the bottom left.
struct DrawContext {
  Affine toPixels;           // from the element's own units to pixels
  Box clip;                  // visible area, in pixels
  float alpha = 1;           // opacity of the groups around the element
  float scale = 1;           // pixels per unit of the canvas; toPixels also contains the scales of the element and its ancestors
  bool smoothsEdges = true;  // false: edges stay hard even if the element is rotated

  // True if the element is neither rotated nor mirrored.
  bool IsUpright() const { return toPixels.IsAxisAligned() && toPixels.x.x >= 0 && toPixels.y.y >= 0; }
  // True if the element isn't scaled either, as it may be during an animation.
  bool IsOnlyMoved() const {
    constexpr float tolerance = 1e-4f;
    return IsUpright() && std::abs(toPixels.x.x - scale) < tolerance && std::abs(toPixels.y.y - scale) < tolerance;
  }
  bool operator==(const DrawContext&) const = default;
};

// A vertex, as interface.vert receives it.
struct ElementVertex {
  Vector2 position;          // pixels
  Vector2 uv;                // texture coordinates
  uint32_t color;            // red in the lowest byte
  Box clip;                  // pixels
  Vector2 relativePosition;  // shares of the element's width and height, from its bottom left
  float needsSmoothing;      // 1: the element is rotated, so the shader smooths its edges; otherwise 0
};

// The triangles of an element, ready for the graphics card.
struct ElementMesh {
  std::vector<ElementVertex> vertices;
  std::vector<uint32_t> indices;  // three per triangle
  Ref<Texture> ownTexture;        // null: the element's pictures are in the atlas
  uint64_t version = 0;           // differs from that of every other mesh, and changes when the mesh is rebuilt

  // Set by UpdateSummary, which has to be called after the last change.
  bool canUsePlainShader = true;  // neither rotated nor clipped, so that a cheaper shader suffices
  Box bounds;                     // box around the visible part, in pixels
  void UpdateSummary();

  void BeginNewVersion();  // removes all triangles
  // Adds a quadrangle as two triangles. The vertices are in the order of its outline.
  void AddQuad(uint32_t a, uint32_t b, uint32_t c, uint32_t d);
};

}  // namespace engine
