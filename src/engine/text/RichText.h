#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>
#include "engine/core/Color.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Geometry.h"
#include "engine/text/Fonts.h"

namespace engine {

ENUM(eLetters, AsWritten, Upper, Lower);

// The typography of a text. Lengths are in units of the interface.
struct TextStyle {
  eFont font = eFont::Body;
  float size = 32;
  float minSize = 0;         // above 0: the size is reduced down to this until the text fits
  float lineHeight = 1.25f;  // share of the size
  float spacing = 0;         // additional space between characters, share of the size
  bool bold = false;
  eLetters letters = eLetters::AsWritten;
  bool wraps = true;
  bool tags = true;     // evaluates <b>, <color=#FFCC00> and others; see TagReader.h
  Vector2 align{0, 1};  // 0 to 1; left and bottom are 0
  bool operator==(const TextStyle&) const = default;
};

// A text layout: glyphs and lines, after evaluating the tags. The capitals of the first line touch the top edge, and the last
// baseline is the bottom edge, so that margins around texts look as specified. Positions are relative to the top left. Since y
// points up, it is negative within the text.
class RichText {
 public:
  static constexpr int allCharacters = 1 << 30;  // a number of visible characters that means all of them
  // A sprite in a text is a square, centred on the capitals. Both constants are shares of the font size.
  static constexpr float spriteSize = .96f;
  static constexpr float spriteBottom = -.13f;  // relative to the baseline

  struct Glyph {
    const Font* font;            // null for a sprite
    uint32_t index;              // of the glyph in its font
    Vector2 position;            // pen position
    float size;                  // font size, in units
    std::optional<Color> color;  // empty: that of the text
    std::string sprite;          // drawn instead of the glyph; see spriteSize
    int character;               // its index in `characters`
  };
  struct Link {
    std::string id;
    std::vector<Box> boxes;  // one for each line that the link covers
  };
  struct Underline {
    Box box;
    std::optional<Color> color;  // empty: that of the text
  };
  std::vector<Glyph> glyphs;
  std::vector<Box> characters;  // one for each character outside tags; empty for line breaks
  std::vector<Link> links;
  std::vector<Underline> underlines;
  Vector2 size{0};     // between the edges described above
  Box ink;             // bounds of everything drawn, including accents and descenders
  float fontSize = 0;  // the size in use, after shrinking the text if necessary
  int lineCount = 0;
  bool fits = true;  // the whole text fits into the available size, without splitting a word

  static RichText Layout(const std::string& text, const TextStyle& style, Vector2 availableSize);  // 0: unlimited

  static std::string language;  // "en", "ja", "zh" (simplified Chinese), "zt" (traditional) …; affects glyph shapes and line breaks
};

}  // namespace engine
