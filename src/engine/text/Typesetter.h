#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "engine/text/TagReader.h"

namespace engine {

// Chooses a text's glyphs and finds the places where lines may end. All lengths are for a font size of 1, so the text is shaped only
// once, whatever size it is shown in.
class Typesetter {
 public:
  struct ShapedGlyph {
    const Font* font;  // null for a sprite
    uint32_t index;
    Vector2 offset;  // from the character's pen position
    float size;
    int character;
    Box ink;  // relative to the pen position
  };
  struct Line {
    int begin;  // characters
    int end;
    float width;  // without trailing blanks
  };

  Typesetter(const std::string& source, const TextStyle& style);
  const CharacterFormat& FormatOf(int i) const { return parsed.formats[size_t(parsed.formatIndices[size_t(i)])]; }
  // maxWidth: 0 for no limit; keepsWords: true if no word was split
  std::vector<Line> BreakLines(float maxWidth, bool& keepsWords) const;
  bool IsBlank(int i) const { return text[size_t(i)] == U' ' || text[size_t(i)] == U'\n'; }

  const TextStyle& style;
  const ParsedText parsed;
  const std::u32string& text;
  const std::string language;
  std::vector<ShapedGlyph> shapedGlyphs;
  // of each character
  std::vector<float> advances;
  std::vector<float> leftBearings;   // blank space at its left side
  std::vector<float> rightBearings;  // and at its right side

 private:
  std::string ShapingLanguage() const;
  const Font* FontFor(int i, const Font* previousFont) const;
  void Shape(const Font& font, int begin, int end);
  void AddSprite(int character);
  void FindBreaks();
  std::vector<bool> canBreakAfter;  // for each character
};

}  // namespace engine
