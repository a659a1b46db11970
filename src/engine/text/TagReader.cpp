#include "engine/text/TagReader.h"
#include <algorithm>
#include <charconv>
#include "engine/core/Text.h"
#include "engine/interface/Colors.h"

namespace engine {

namespace {

// ---- the tags that have an end tag, and what they change in the format of the characters between them

struct PairedTag;

struct OpenTag {
  const PairedTag* kind;
  std::string value;        // "#FFCC00" in <color=#FFCC00>
  std::optional<int> link;  // only for <link>: its index in ParsedText::links
};

struct PairedTag {
  std::string_view name;
  void (*apply)(CharacterFormat& format, const OpenTag& tag, const TextStyle& style);
};

bool HasSign(std::string_view value) { return value.starts_with('+') || value.starts_with('-'); }

// Returns a length as a share of the text's font size: 1.2 for "120%", 0.5 for "0.5em". Other numbers are units of the interface.
float ReadLength(std::string_view value, const TextStyle& style) {
  const size_t numberStart = value.starts_with('+') ? 1 : 0;
  float number = 0;
  std::from_chars(value.data() + numberStart, value.data() + value.size(), number);
  if (value.ends_with('%')) return number / 100;
  return value.ends_with("em") ? number : number / style.size;
}

void ApplyColor(CharacterFormat& format, const OpenTag& tag, const TextStyle&) {
  if (const auto color = FindColor(tag.value)) format.color = color;
}

void ApplySize(CharacterFormat& format, const OpenTag& tag, const TextStyle& style) {
  const float length = ReadLength(tag.value, style);
  format.size = HasSign(tag.value) ? 1 + length : length;
}

// A percentage refers to the text's line height, other values to its font size.
void ApplyLineHeight(CharacterFormat& format, const OpenTag& tag, const TextStyle& style) {
  const bool isPercentage = tag.value.ends_with('%');
  format.lineHeight = ReadLength(tag.value, style) * (isPercentage ? style.lineHeight : 1);
}

// Makes the characters smaller, and moves them up by this share of their size before.
void ApplyScript(CharacterFormat& format, float offset) {
  constexpr float scriptSize = .62f;
  format.verticalOffset += offset * format.size;
  format.size *= scriptSize;
}

constexpr PairedTag pairedTags[] = {
    {"b", [](auto& format, auto&, auto&) { format.bold = true; }},
    {"u", [](auto& format, auto&, auto&) { format.underline = true; }},
    {"color", &ApplyColor},
    {"size", &ApplySize},
    {"sub", [](auto& format, auto&, auto&) { ApplyScript(format, -.12f); }},
    {"sup", [](auto& format, auto&, auto&) { ApplyScript(format, .27f); }},
    {"link", [](auto& format, auto& tag, auto&) { format.link = tag.link; }},
    {"uppercase", [](auto& format, auto&, auto&) { format.letters = eLetters::Upper; }},
    {"lowercase", [](auto& format, auto&, auto&) { format.letters = eLetters::Lower; }},
    {"line-height", &ApplyLineHeight},
    {"voffset", [](auto& format, auto& tag, auto& style) { format.verticalOffset += ReadLength(tag.value, style); }},
    {"nobr", [](auto& format, auto&, auto&) { format.noBreak = true; }},
};

// ---- the reader

// Reads a text from left to right. Each tag begins a new format, which the following characters refer to.
class TagReader {
 public:
  explicit TagReader(const TextStyle& style) : style(style) { BeginFormat(); }

  ParsedText Read(const std::string& source) {
    if (!style.tags) {
      AddText(source);
      return std::move(parsed);
    }
    for (size_t i = 0; i < source.size();) {
      const size_t tagEnd = source[i] == '<' ? source.find('>', i) : source.npos;
      const bool isKnownTag = tagEnd != source.npos && ApplyTag(source.substr(i + 1, tagEnd - i - 1));
      if (isKnownTag) {
        i = tagEnd + 1;
        continue;
      }
      const size_t nextTag = std::min(source.find('<', i + 1), source.size());
      AddText(source.substr(i, nextTag - i));
      i = nextTag;
    }
    return std::move(parsed);
  }

 private:
  // ---- characters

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
    parsed.formatIndices.push_back(parsed.formats.size() - 1);
  }

  void AddSprite(const std::string& name) {
    BeginFormat();
    parsed.formats.back().sprite = name;
    AddCharacter(ParsedText::spritePlaceholder);
    BeginFormat();
  }

  // ---- tags

  struct Tag {
    std::string name;
    std::string value;
    bool isClosing;
  };

  // Reads "color=#FFFFFF", "color #FFFFFF" or "/color".
  static Tag ParseTag(const std::string& text) {
    const bool isClosing = text.starts_with('/');
    const size_t nameStart = isClosing ? 1 : 0;
    const size_t nameEnd = std::min(text.find_first_of("= ", nameStart), text.size());
    std::string value = text.substr(std::min(nameEnd + 1, text.size()));
    std::erase(value, '"');
    return {.name = text.substr(nameStart, nameEnd - nameStart), .value = value, .isClosing = isClosing};
  }

  // text: the tag without its brackets. Returns false for an unknown tag.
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
    const PairedTag* kind = std::ranges::find(pairedTags, tag.name, &PairedTag::name);
    if (kind == std::end(pairedTags)) return false;
    if (tag.isClosing) Close(*kind);
    else Open(*kind, tag.value);
    BeginFormat();
    return true;
  }

  void Open(const PairedTag& kind, const std::string& value) {
    OpenTag tag{.kind = &kind, .value = value};
    if (kind.name == "link") {
      tag.link = int(parsed.links.size());
      parsed.links.push_back(value);
    }
    openTags.push_back(tag);
  }

  void Close(const PairedTag& kind) {  // ends the innermost open tag of this kind
    const auto innermost = std::find_if(openTags.rbegin(), openTags.rend(), [&](const OpenTag& tag) { return tag.kind == &kind; });
    if (innermost != openTags.rend()) openTags.erase(std::next(innermost).base());
  }

  // Adds the format for the following characters: the style, changed by all open tags.
  void BeginFormat() {
    CharacterFormat format;
    format.bold = style.bold;
    format.letters = style.letters;
    for (const OpenTag& tag : openTags) tag.kind->apply(format, tag, style);
    parsed.formats.push_back(format);
  }

  const TextStyle& style;
  ParsedText parsed;
  std::vector<OpenTag> openTags;  // the outermost first
};

}  // namespace

ParsedText ParseTags(const std::string& source, const TextStyle& style) { return TagReader(style).Read(source); }

}  // namespace engine
