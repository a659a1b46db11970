#pragma once
#include <vector>
#include "engine/interface/Geometry.h"

namespace engine {

// Where and how something is drawn. Pixels from the bottom left.
struct Place {
  Affine toPixels;
  Box clip;  // in pixels; nothing shows outside
  float alpha = 1;
  float scale = 1;      // pixels to a unit when nothing is being animated
  bool smooths = true;  // the edges of the element, when it is turned
  bool operator==(const Place&) const = default;
};

// One corner of a drawn piece, as the shader gets it.
struct Corner {
  Vector2 at, texture;  // pixels; share of the texture
  uint32_t colour;      // red in the lowest byte
  Vector4 clip;
  Vector2 share;  // of the whole element, from its low left
  float turned;   // 1: its edges need smoothing
};

// What an element looks like: triangles, ready for the card.
struct Pieces {
  std::vector<Corner> corners;
  std::vector<uint32_t> order;  // three to a triangle
  bool isPlain = true;          // upright and whole: a cheaper shader will do
  uint64_t edition = 0;         // another one each time they are made
  Box covers;                   // at most, pixels
  void Clear();
  void Judge();  // sets isPlain and covers
};

}  // namespace engine
