#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>
#include "engine/core/Color.h"
#include "engine/core/Geometry.h"
#include "engine/text/TextStyle.h"

namespace engine {

// A text layout: the glyphs of a text at their places. Lengths are in units of the interface.
//
// The text reaches from the top of the capitals in the first line to the last baseline, so that margins around texts look as
// specified. Positions are relative to the top left of the available space. Since y points up, it is negative within the text.
class RichText {
 public:
  // availableSize: 0 for an unlimited width or height
  static RichText Layout(const std::string& text, const TextStyle& style, Vector2 availableSize);
  // "en", "ja", "zh" (simplified Chinese), "zt" (traditional Chinese) …; affects the shapes of glyphs and the line breaks.
  static std::string language;

  // ---- what is drawn
  struct Glyph {
    const Font* font;            // null for a sprite
    uint32_t index;              // of the glyph in its font
    Vector2 position;            // pen position: the left end of its baseline
    float size;                  // font size
    std::optional<Color> color;  // empty: that of the text
    std::string sprite;          // drawn instead of the glyph; see spriteSize
    int character;               // its index in `characters`
  };
  struct Underline {
    Box box;
    std::optional<Color> color;  // empty: that of the text
  };
  std::vector<Glyph> glyphs;
  std::vector<Underline> underlines;
  Box ink;  // bounds of all glyphs, including accents and descenders

  // A sprite in a text is a square, centred on the capitals. Both constants are shares of the font size.
  static constexpr float spriteSize = .96f;
  static constexpr float spriteBottom = -.13f;  // relative to the baseline

  // ---- areas for touches and selections
  struct Link {
    std::string id;          // "terms" in <link=terms>
    std::vector<Box> boxes;  // one for each line that the link covers
  };
  std::vector<Link> links;
  std::vector<Box> characters;                   // one for each character outside tags; empty for line breaks
  static constexpr int allCharacters = 1 << 30;  // as the number of visible characters: shows the whole text

  // ---- measures
  Vector2 size{0};
  float fontSize = 0;  // smaller than that of the style if the text was shrunk to fit
  int lineCount = 0;
  bool fits = true;  // the whole text fits into the available space, without splitting a word
};

}  // namespace engine
