#pragma once
#include <cstdint>
#include <vector>
#include "engine/text/Fonts.h"

namespace engine {

// The picture of a glyph. Lengths are in pixels.
struct GlyphBitmap {
  int width = 0;
  int height = 0;
  int left = 0;                   // distance from the pen position to the picture's left edge
  int top = 0;                    // height of its top edge above the baseline
  std::vector<uint8_t> coverage;  // opacity of each pixel, the top row first
};

// How a glyph is painted. Lengths are in pixels.
struct GlyphStyle {
  float size;     // font size
  float shift;    // to the right, less than a pixel
  float outline;  // by which the glyph grows to each side
};

GlyphBitmap RasterizeGlyph(const Font& font, uint32_t glyph, const GlyphStyle& style);  // glyph: its index in the font

}  // namespace engine
