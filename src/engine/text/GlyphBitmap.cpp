#include "engine/text/GlyphBitmap.h"
#include <ft2build.h>
#include <algorithm>
#include <cmath>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_STROKER_H

namespace engine {

static long ToFreeType(float pixels) { return std::lround(pixels * 64); }  // FreeType's lengths are 1/64 pixel

// Makes a glyph grow by this width to each side, with round corners.
static void AddOutline(FT_Glyph& glyph, float width) {
  FT_Stroker stroker;
  FT_Stroker_New(glyph->library, &stroker);
  FT_Stroker_Set(stroker, ToFreeType(width), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
  FT_Glyph_StrokeBorder(&glyph, stroker, /*inside=*/false, /*destroy=*/true);
  FT_Stroker_Done(stroker);
}

// Copies a picture, and adds a transparent border. It keeps the edges smooth if the picture is scaled.
static GlyphBitmap CopyWithBorder(const FT_BitmapGlyphRec& rendered) {
  constexpr int border = 1;
  const FT_Bitmap& bitmap = rendered.bitmap;
  GlyphBitmap copy;
  copy.width = int(bitmap.width) + 2 * border;
  copy.height = int(bitmap.rows) + 2 * border;
  copy.left = rendered.left - border;
  copy.top = rendered.top + border;
  copy.coverage.resize(size_t(copy.width * copy.height));
  for (int row = 0; row < int(bitmap.rows); ++row) {
    const int target = (row + border) * copy.width + border;
    std::copy_n(bitmap.buffer + row * bitmap.pitch, bitmap.width, &copy.coverage[size_t(target)]);
  }
  return copy;
}

GlyphBitmap RasterizeGlyph(const Font& font, uint32_t glyph, const GlyphStyle& style) {
  constexpr int resolution = 72;  // dots per inch, at which a point is a pixel
  FT_Set_Char_Size(font.face, 0, ToFreeType(style.size), resolution, resolution);
  FT_Glyph image;
  const bool isLoaded =
      FT_Load_Glyph(font.face, glyph, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT) == 0 && FT_Get_Glyph(font.face->glyph, &image) == 0;
  if (!isLoaded) return {};

  if (style.outline > 0) AddOutline(image, style.outline);
  FT_Vector offset{ToFreeType(style.shift), 0};
  const bool isRendered = FT_Glyph_To_Bitmap(&image, FT_RENDER_MODE_NORMAL, &offset, /*destroy=*/true) == 0;
  GlyphBitmap result;
  if (isRendered) result = CopyWithBorder(*reinterpret_cast<FT_BitmapGlyph>(image));
  FT_Done_Glyph(image);
  return result;
}

}  // namespace engine
