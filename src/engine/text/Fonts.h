#pragma once
#include <compare>
#include <string_view>
#include "engine/core/EnumNames.h"

// Declared here, so that other files needn't include FreeType and HarfBuzz.
typedef struct FT_FaceRec_* FT_Face;
typedef struct hb_font_t hb_font_t;

namespace engine {

ENUM(eFont, Headline, Body);

struct Typeface {
  eFont family = eFont::Body;
  bool bold = false;
  auto operator<=>(const Typeface&) const = default;
};

// A font file. Lengths are relative to the font size.
struct Font {
  FT_Face face = nullptr;
  hb_font_t* shaper = nullptr;  // HarfBuzz's object for the font; it measures in font units
  float unitsPerEm = 1000;      // number of font units that equal the font size
  float capHeight = .7f;        // height of the capitals
  float sizeFactor = 1;         // factor on the font size that makes the font look as large as the first of its typeface
  int number = 0;               // identifies the font: PictureAtlas finds its glyphs by it
  bool Has(char32_t character) const;
};

// The fonts listed in assets/fonts.txt, from the system's font folders. Loaded at the first access.
struct Fonts {
  // Returns the first font of the typeface that has this character. If none has it, returns the first font.
  static const Font& For(Typeface typeface, char32_t character);
  // Returns the font for Latin letters. The height of its capitals counts for texts in any script.
  static const Font& Latin(Typeface typeface) { return For(typeface, U'H'); }
  // Returns true if the typeface has a glyph for every character of the text. Tags such as <b> don't count.
  static bool HaveAll(Typeface typeface, std::string_view text);
};

}  // namespace engine
