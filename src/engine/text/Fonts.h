#pragma once
#include <string>
#include <string_view>
#include <vector>
#include "engine/core/EnumNames.h"

typedef struct FT_LibraryRec_* FT_Library;
typedef struct FT_FaceRec_* FT_Face;
typedef struct hb_font_t hb_font_t;

namespace engine {

ENUM(eFont, Headline, Body);

// One font file. Measures are shares of the font size.
struct Font {
  FT_Face face = nullptr;
  hb_font_t* shaper = nullptr;  // in font units
  float unitsPerEm = 1000, capHeight = 0.7f;
  float fit = 1;  // what the size is multiplied by, to look like the family's first
  int number = 0;
  bool Has(char32_t character) const;
};

// A drawn character; left and top lead from the pen to its top left pixel.
struct GlyphPicture {
  int width = 0, height = 0, left = 0, top = 0;
  std::vector<uint8_t> cover;
};

// The fonts that assets/fonts.txt names, found where the system keeps its fonts. Opened when first asked for.
class Fonts {
 public:
  static FT_Library Library();
  static const Font& For(eFont family, bool bold, char32_t character);
  static bool HaveAll(eFont family, bool bold, std::string_view text);  // a glyph for each character; tags don't count
  static const Font& First(eFont family, bool bold) { return For(family, bold, U'H'); }
  // size in pixels; shift: share of a pixel to the right; outline: pixels around it
  static GlyphPicture Draw(const Font& font, uint32_t glyph, float size, float shift, float outline);
};

}  // namespace engine
