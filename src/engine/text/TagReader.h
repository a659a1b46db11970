#pragma once
#include <optional>
#include <string>
#include <vector>
#include "engine/core/Color.h"
#include "engine/text/TextStyle.h"

namespace engine {

// The effect of the tags around a character. Lengths are shares of the text's font size.
struct CharacterFormat {
  float size = 1;
  float verticalOffset = 0;         // from the baseline; up is positive
  std::optional<float> lineHeight;  // empty: the line height of the style
  bool bold = false;
  bool underline = false;
  bool noBreak = false;  // no line ends between two such characters
  eLetters letters = eLetters::AsWritten;
  std::optional<Color> color;  // empty: that of the text
  std::optional<int> link;     // index in ParsedText::links
  std::string sprite;          // shown instead of the character; "" if there is none
};

// A text without its tags.
struct ParsedText {
  static constexpr char32_t spritePlaceholder = 0xFFFC;
  std::u32string text;
  std::vector<CharacterFormat> formats;
  std::vector<size_t> formatIndices;  // for each character, its index in `formats`
  std::vector<std::string> links;     // "terms" for <link=terms>

  const CharacterFormat& FormatOf(size_t character) const { return formats[formatIndices[character]]; }
};

// Removes the tags from a text, and determines how they change each character:
//   <b>, <u>, <color=#FFCC00>, <uppercase>, <lowercase>
//   <size=120%>, <sub>, <sup>, <voffset=0.2em>, <line-height=90%>
//   <br>, <nobr>, <link=id>, <sprite=name>
// Lengths are "120%", "0.5em" or a number in units of the interface. A size with a sign is added to that of the text: <size=+20%>
// gives 120 %. Unknown tags stay in the text, and so do all tags if TextStyle::tags is false.
ParsedText ParseTags(const std::string& source, const TextStyle& style);

}  // namespace engine
