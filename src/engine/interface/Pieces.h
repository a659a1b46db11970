#pragma once
#include <vector>
#include "engine/interface/Geometry.h"

namespace engine {

// Where and how an element is drawn, in pixels from the bottom left.
struct Place {
  Affine toPixels;
  Box clip;  // in pixels; nothing shows outside
  float alpha = 1;
  float scale = 1;      // pixels per unit, without animations
  bool smooths = true;  // smooths the edges of a rotated element
  bool operator==(const Place&) const = default;
};

// A vertex, as the shader receives it.
struct Corner {
  Vector2 at, texture;  // pixels; share of the texture
  uint32_t colour;      // red in the lowest byte
  Vector4 clip;
  Vector2 share;  // position in the whole element, from its bottom left
  float turned;   // 1: rotated, so its edges need smoothing
};

// The triangles of an element, ready for the graphics card.
struct Pieces {
  std::vector<Corner> corners;
  std::vector<uint32_t> order;  // vertex indices, three per triangle
  bool isPlain = true;          // neither rotated nor clipped, so that a cheaper shader suffices
  uint64_t edition = 0;         // changes each time the pieces are rebuilt
  Box covers;                   // bounds, pixels
  void Clear();
  void Judge();  // sets isPlain and covers
};

}  // namespace engine
