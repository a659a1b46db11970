#pragma once
#include <optional>
#include <string>
#include <utility>
#include <vector>
#include "engine/text/RichText.h"

namespace engine {

// The effect of the tags around a character. Sizes and offsets are relative to the text's size.
struct CharacterFormat {
  float size = 1;
  float verticalOffset = 0;
  float lineHeight = 0;  // 0: the text's own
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
  std::vector<CharacterFormat> formats{1};
  std::vector<std::string> links;
};

// Removes the tags from a text, and determines how they change each character. Tags: <b>, <u>, <color=#FFCC00>, <size=120%>, <sub>,
// <sup>, <link=id>, <uppercase>, <lowercase>, <line-height=90%>, <voffset=0.2em>, <nobr>, <br> and <sprite=name>. Sizes are "120%",
// "0.5em" or units. Unknown tags stay in the text.
class TagReader {
 public:
  TagReader(const std::string& source, const TextStyle& style);
  ParsedText parsed;

 private:
  void AddCharacter(char32_t c);
  bool ApplyTag(const std::string& tag);  // false if it is unknown
  void AddSprite(const std::string& name);
  float RelativeSize(const std::string& value, float fontSize) const;
  void ApplyTo(CharacterFormat& format, const std::string& tag, const std::string& value) const;
  void PushFormat();  // begins a format for the tags that are open now

  const TextStyle& style;
  std::vector<std::pair<std::string, std::string>> openTags;  // names and values, the outermost first
};

}  // namespace engine
