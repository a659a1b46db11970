#include "engine/text/TagReader.h"
#include <algorithm>
#include <cstdlib>
#include "engine/core/Text.h"
#include "engine/interface/Colors.h"

namespace engine {

namespace {

// The tags that have an end tag, and what they change in the format of the characters between them.
struct PairedTag {
  std::string_view name;
  void (*apply)(CharacterFormat& format, const std::string& value, const TextStyle& style);
};

// Returns a size as a share of the text's font size: 1.2 for "120%", 0.5 for "0.5em". Other numbers are units of the interface.
float ReadSize(const std::string& value, const TextStyle& style) {
  const float number = std::strtof(value.c_str(), nullptr);
  if (value.ends_with('%')) return number / 100;
  return value.ends_with("em") ? number : number / style.size;
}

void ApplyColor(CharacterFormat& format, const std::string& value, const TextStyle&) {
  if (const auto color = FindColor(value)) format.color = color;
}
void ApplySize(CharacterFormat& format, const std::string& value, const TextStyle& style) {
  const bool isChange = value.starts_with('+') || value.starts_with('-');
  format.size = (isChange ? 1 : 0) + ReadSize(value, style);
}
// A percentage refers to the text's line height, other values to its font size.
void ApplyLineHeight(CharacterFormat& format, const std::string& value, const TextStyle& style) {
  const bool isPercentage = value.ends_with('%');
  format.lineHeight = ReadSize(value, style) * (isPercentage ? style.lineHeight : 1);
}
// offset: from the baseline, a share of the font size
void ApplyScript(CharacterFormat& format, float offset) {
  constexpr float scriptSize = .62f;
  format.verticalOffset += offset * format.size;
  format.size *= scriptSize;
}

constexpr PairedTag pairedTags[] = {
    {"b", [](CharacterFormat& format, auto&, auto&) { format.bold = true; }},
    {"u", [](CharacterFormat& format, auto&, auto&) { format.underline = true; }},
    {"color", &ApplyColor},
    {"size", &ApplySize},
    {"sub", [](CharacterFormat& format, auto&, auto&) { ApplyScript(format, -.12f); }},
    {"sup", [](CharacterFormat& format, auto&, auto&) { ApplyScript(format, .27f); }},
    {"link", [](CharacterFormat&, auto&, auto&) {}},  // PushFormat sets the link's index
    {"uppercase", [](CharacterFormat& format, auto&, auto&) { format.letters = eLetters::Upper; }},
    {"lowercase", [](CharacterFormat& format, auto&, auto&) { format.letters = eLetters::Lower; }},
    {"line-height", &ApplyLineHeight},
    {"voffset", [](CharacterFormat& format, auto& value, auto& style) { format.verticalOffset += ReadSize(value, style); }},
    {"nobr", [](CharacterFormat& format, auto&, auto&) { format.noBreak = true; }},
};

// Reads a text from left to right. Each tag begins a new format, which the following characters refer to.
class TagReader {
 public:
  explicit TagReader(const TextStyle& style) : style(style) { PushFormat(); }

  ParsedText Read(const std::string& source) {
    for (size_t i = 0; i < source.size();) {
      const size_t tagEnd = style.tags && source[i] == '<' ? source.find('>', i) : source.npos;
      const bool isKnownTag = tagEnd != source.npos && ApplyTag(source.substr(i + 1, tagEnd - i - 1));
      if (isKnownTag) {
        i = tagEnd + 1;
        continue;
      }
      const size_t nextTag = style.tags ? std::min(source.find('<', i + 1), source.size()) : source.size();
      AddText(source.substr(i, nextTag - i));
      i = nextTag;
    }
    return std::move(parsed);
  }

 private:
  struct Tag {
    std::string name;
    std::string value;
    bool isClosing;
  };
  struct OpenTag {
    const PairedTag* tag;
    std::string value;
    std::optional<int> link;  // see CharacterFormat::link
  };

  void AddText(std::string text) {
    const eLetters letters = parsed.formats.back().letters;
    if (letters == eLetters::Upper) text = ToUpper(text);
    if (letters == eLetters::Lower) text = ToLower(text);
    std::string_view rest = text;
    while (!rest.empty()) {
      const char32_t character = TakeCharacter(rest);
      if (character == U'ß' && letters == eLetters::Upper) {  // ToUpper doesn't change ß, since "SS" has two characters
        AddCharacter(U'S');
        AddCharacter(U'S');
      } else AddCharacter(character);
    }
  }

  void AddCharacter(char32_t character) {
    parsed.text.push_back(character);
    parsed.formatIndices.push_back(int(parsed.formats.size()) - 1);
  }

  // Reads "color=#FFFFFF", "color #FFFFFF" or "/color".
  static Tag ParseTag(const std::string& text) {
    const bool isClosing = text.starts_with('/');
    const size_t nameStart = isClosing ? 1 : 0;
    const size_t nameEnd = std::min(text.find_first_of("= ", nameStart), text.size());
    std::string value = text.substr(std::min(nameEnd + 1, text.size()));
    std::erase(value, '"');
    return {.name = text.substr(nameStart, nameEnd - nameStart), .value = value, .isClosing = isClosing};
  }

  // Returns false for an unknown tag.
  bool ApplyTag(const std::string& text) {
    const Tag tag = ParseTag(text);
    if (tag.name == "br") {
      AddCharacter(U'\n');
      return true;
    }
    if (tag.name == "sprite") {  // <sprite=gold> or <sprite name=gold>
      constexpr std::string_view prefix = "name=";
      if (!tag.isClosing) AddSprite(tag.value.starts_with(prefix) ? tag.value.substr(prefix.size()) : tag.value);
      return true;
    }
    const PairedTag* known = std::ranges::find(pairedTags, tag.name, &PairedTag::name);
    if (known == std::end(pairedTags)) return false;
    if (tag.isClosing) Close(*known);
    else Open(*known, tag.value);
    PushFormat();
    return true;
  }

  void Open(const PairedTag& tag, const std::string& value) {
    OpenTag& open = openTags.emplace_back(OpenTag{.tag = &tag, .value = value, .link = {}});
    if (tag.name != "link") return;
    open.link = int(parsed.links.size());
    parsed.links.push_back(value);
  }

  void Close(const PairedTag& tag) {  // ends the innermost open tag of this kind
    const auto last = std::find_if(openTags.rbegin(), openTags.rend(), [&](const OpenTag& open) { return open.tag == &tag; });
    if (last != openTags.rend()) openTags.erase(std::next(last).base());
  }

  void AddSprite(const std::string& name) {
    PushFormat();
    parsed.formats.back().sprite = name;
    AddCharacter(ParsedText::spritePlaceholder);
    PushFormat();
  }

  // Stores the combined format of all open tags. It applies to the characters that follow.
  void PushFormat() {
    CharacterFormat format;
    format.bold = style.bold;
    format.letters = style.letters;
    for (const OpenTag& open : openTags) {
      open.tag->apply(format, open.value, style);
      if (open.link) format.link = open.link;
    }
    parsed.formats.push_back(format);
  }

  const TextStyle& style;
  ParsedText parsed;
  std::vector<OpenTag> openTags;  // the outermost first
};

}  // namespace

ParsedText ParseTags(const std::string& source, const TextStyle& style) { return TagReader(style).Read(source); }

}  // namespace engine
