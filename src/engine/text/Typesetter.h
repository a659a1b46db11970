#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "engine/text/TagReader.h"

typedef struct hb_glyph_info_t hb_glyph_info_t;
typedef struct hb_glyph_position_t hb_glyph_position_t;

namespace engine {

// Chooses a text's glyphs and finds the places where lines may end. All lengths are for a font size of 1, so the text is shaped
// only once, whatever size it is shown in.
class Typesetter {
 public:
  // style: has to outlive the typesetter
  Typesetter(const std::string& source, const TextStyle& style);
  Typesetter(const Typesetter&) = delete;  // some members refer to others

  struct ShapedGlyph {
    const Font* font;  // null for a sprite
    uint32_t index;    // of the glyph in its font
    Vector2 offset;    // from the character's pen position
    float size;        // factor on the text's font size
    int character;     // index in `text`
    Box ink;           // bounds of the visible glyph, relative to the pen position
  };
  struct Line {
    int begin;    // index of the first character
    int end;      // one past the last character
    float width;  // without trailing blanks
  };

  struct Lines {
    std::vector<Line> lines;
    bool keepsWords = true;  // false if a word was split, since it is too long for a line
  };
  Lines BreakLines(float maxWidth) const;  // 0: no limit

  const CharacterFormat& FormatOf(int character) const { return parsed.formats[size_t(parsed.formatIndices[size_t(character)])]; }
  bool IsBlank(int character) const { return text[size_t(character)] == U' ' || text[size_t(character)] == U'\n'; }

  // ---- the text and its glyphs
  const TextStyle& style;
  const ParsedText parsed;
  const std::u32string& text;  // the characters of `parsed`, without tags
  const std::string language;
  std::vector<ShapedGlyph> shapedGlyphs;
  // Values for each character, at a font size of 1:
  std::vector<float> advances;
  std::vector<float> leftBearings;   // blank space at its left side
  std::vector<float> rightBearings;  // blank space at its right side

 private:
  class LineBreaker;
  std::string ShapingLanguage() const;
  const Font* FontFor(int i, const Font* previousFont) const;
  void ShapeRuns();
  void Shape(const Font& font, int begin, int end);
  void AddGlyph(const Font& font, const ::hb_glyph_info_t& info, const ::hb_glyph_position_t& position);
  void AddSprite(int character);
  void FindBreaks();
  std::vector<bool> canBreakAfter;  // for each character: true if a line can end after it
};

}  // namespace engine
