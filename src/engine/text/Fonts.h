#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>
#include "engine/core/EnumNames.h"

// Declared here, so that other files needn't include FreeType and HarfBuzz.
typedef struct FT_LibraryRec_* FT_Library;
typedef struct FT_FaceRec_* FT_Face;
typedef struct hb_font_t hb_font_t;

namespace engine {

ENUM(eFont, Headline, Body);

// A font file. Lengths are relative to the font size.
struct Font {
  FT_Face face = nullptr;
  hb_font_t* shaper = nullptr;  // HarfBuzz font, which measures in font units
  float unitsPerEm = 1000;
  float capHeight = 0.7f;
  float sizeFactor = 1;  // factor on the font size that makes the font look as large as the first of its family
  int index = 0;         // identifies the font in the keys of PictureAtlas; counts from 1
  bool Has(char32_t character) const;
};

// A rasterized glyph. left and top: offset from the pen position to its top left pixel.
struct GlyphBitmap {
  int width = 0;
  int height = 0;
  int left = 0;
  int top = 0;
  std::vector<uint8_t> coverage;  // opacity of each pixel, the top row first
};

// The fonts listed in assets/fonts.txt, from the system's font folders. Loaded at the first access.
class Fonts {
 public:
  static FT_Library Library();
  // Returns the first font of the family that has this character. If none has it, returns the first font.
  static const Font& For(eFont family, bool bold, char32_t character);
  // Returns true if the family has a glyph for every character of the text. Tags such as <b> don't count.
  static bool HaveAll(eFont family, bool bold, std::string_view text);
  // The font for Latin letters, whose capital height counts for texts in any script.
  static const Font& Latin(eFont family, bool bold) { return For(family, bold, U'H'); }
  // size: in pixels; shift: fraction of a pixel to the right; outline: its width in pixels
  static GlyphBitmap Rasterize(const Font& font, uint32_t glyph, float size, float shift, float outline);
};

}  // namespace engine
