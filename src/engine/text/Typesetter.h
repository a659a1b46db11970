#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "engine/core/Geometry.h"
#include "engine/text/TagReader.h"

typedef struct hb_glyph_info_t hb_glyph_info_t;
typedef struct hb_glyph_position_t hb_glyph_position_t;

namespace engine {

// Chooses the glyphs of a text, measures its characters, and finds the places where lines may end. All lengths are relative to the
// font size, so a text is shaped only once, whatever size it is shown in.
class Typesetter {
 public:
  Typesetter(const std::string& source, const TextStyle& style);  // style: has to outlive the typesetter
  Typesetter(const Typesetter&) = delete;                         // `characters` refer to `parsed`

  struct Character {
    char32_t code;
    const CharacterFormat* format;
    const Font* font;
    float advance = 0;           // distance to the next character
    float leftBearing = 0;       // blank space at the left side of the glyph, part of `advance`
    float rightBearing = 0;      // blank space at the right side of the glyph, part of `advance`
    bool canBreakAfter = false;  // a line may end after the character
    bool IsBlank() const { return code == U' ' || code == U'\n'; }
  };
  struct Glyph {
    const Font* font;  // null for a sprite
    uint32_t index;    // of the glyph in its font
    size_t character;  // index in `characters`
    float size;        // factor on the text's font size
    Vector2 offset;    // from the character's pen position
    Box ink;           // bounds of the visible glyph, relative to its own pen position
  };

  const TextStyle& style;
  const ParsedText parsed;
  const std::string language;  // affects glyphs and line breaks: see RichText::language
  const float capHeight;       // height of the capitals
  std::vector<Character> characters;
  std::vector<Glyph> glyphs;

 private:
  void ShapeRuns();
  void Shape(size_t begin, size_t end);
  void AddGlyph(const ::hb_glyph_info_t& info, const ::hb_glyph_position_t& position);
  void AddSprite(size_t index);
  void FindBreaks();
};

}  // namespace engine
