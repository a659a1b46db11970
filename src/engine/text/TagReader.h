#pragma once
#include <optional>
#include <string>
#include <vector>
#include "engine/text/RichText.h"

namespace engine {

// The effect of the tags around a character. Sizes and offsets are relative to the text's size.
struct CharacterFormat {
  float size = 1;
  float verticalOffset = 0;
  float lineHeight = 0;  // 0: that of the style; otherwise a share of the text's size
  bool bold = false;
  bool underline = false;
  bool noBreak = false;
  eLetters letters = eLetters::AsWritten;
  std::optional<Color> color;
  std::optional<int> link;  // index in ParsedText::links
  std::string sprite;       // shown instead of the character
};

// A text without its tags.
struct ParsedText {
  static constexpr char32_t spritePlaceholder = 0xFFFC;
  std::u32string text;
  std::vector<int> formatIndices;  // for each character, its index in `formats`
  std::vector<CharacterFormat> formats;
  std::vector<std::string> links;
};

// Removes the tags from a text, and determines how they change each character:
//   <b>, <u>, <color=#FFCC00>, <uppercase>, <lowercase>
//   <size=120%>, <sub>, <sup>, <voffset=0.2em>, <line-height=90%>
//   <br>, <nobr>, <link=id>, <sprite=name>
// Sizes are "120%", "0.5em" or units; with a sign, as in <size=+20%>, they are added to the text's size: 120 %. Unknown tags stay
// in the text.
// style: for the size of units, and whether tags are evaluated at all
ParsedText ParseTags(const std::string& source, const TextStyle& style);

}  // namespace engine
