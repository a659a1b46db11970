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

// Reads "120%", "0.5em" or units, as a share of the text's font size.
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
void ApplyLineHeight(CharacterFormat& format, const std::string& value, const TextStyle& style) {
  const bool isShare = value.ends_with('%');  // the value is a percentage of the text's own line height
  format.lineHeight = ReadSize(value, style) * (isShare ? style.lineHeight : 1);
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
    {"link",
        [](CharacterFormat& format, auto& index, auto&) { format.link = std::atoi(index.c_str()); }},  // see TagReader::ApplyTag
    {"uppercase", [](CharacterFormat& format, auto&, auto&) { format.letters = eLetters::Upper; }},
    {"lowercase", [](CharacterFormat& format, auto&, auto&) { format.letters = eLetters::Lower; }},
    {"line-height", &ApplyLineHeight},
    {"voffset", [](CharacterFormat& format, auto& value, auto& style) { format.verticalOffset += ReadSize(value, style); }},
    {"nobr", [](CharacterFormat& format, auto&, auto&) { format.noBreak = true; }},
};

class TagReader {
 public:
  explicit TagReader(const TextStyle& style) : style(style) { PushFormat(); }

  ParsedText Read(const std::string& source) {
    for (size_t i = 0; i < source.size();) {
      const size_t tagEnd = style.tags && source[i] == '<' ? source.find('>', i) : source.npos;
      const bool isTag = tagEnd != source.npos && ApplyTag(source.substr(i + 1, tagEnd - i - 1));
      if (isTag) {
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
  struct OpenTag {
    const PairedTag* tag;
    std::string value;
  };

  void AddText(std::string text) {
    const eLetters letters = parsed.formats.back().letters;
    if (letters == eLetters::Upper) text = ToUpper(text);
    if (letters == eLetters::Lower) text = ToLower(text);
    std::string_view rest = text;
    while (!rest.empty()) {
      const char32_t character = TakeCharacter(rest);
      if (character == U'ß' && letters == eLetters::Upper) {  // ToUpper leaves it as it is, since the result is longer
        AddCharacter(U'S');
        AddCharacter(U'S');
      } else AddCharacter(character);
    }
  }

  void AddCharacter(char32_t character) {
    parsed.text.push_back(character);
    parsed.formatIndices.push_back(int(parsed.formats.size()) - 1);
  }

  // Returns false for an unknown tag.
  bool ApplyTag(const std::string& tag) {
    const bool isClosing = tag.starts_with('/');
    const size_t nameStart = isClosing ? 1 : 0;
    const std::string name = tag.substr(nameStart, tag.find_first_of("= ", nameStart) - nameStart);
    std::string value;
    if (const size_t separator = tag.find_first_of("= "); separator != tag.npos)
      value = tag.substr(separator + 1);  // <color #FFFFFF> is accepted, too
    std::erase(value, '"');

    if (name == "br") {
      AddCharacter(U'\n');
      return true;
    }
    if (name == "sprite") {
      AddSprite(value.substr(value.starts_with("name=") ? 5 : 0));
      return true;
    }
    const PairedTag* known = std::ranges::find(pairedTags, name, &PairedTag::name);
    if (known == std::end(pairedTags)) return false;
    if (isClosing) {
      const auto last = std::find_if(openTags.rbegin(), openTags.rend(), [&](const OpenTag& open) { return open.tag == known; });
      if (last != openTags.rend()) openTags.erase(std::next(last).base());
    } else {
      if (name == "link") {
        parsed.links.push_back(value);
        value = std::to_string(parsed.links.size() - 1);
      }
      openTags.push_back({known, value});
    }
    PushFormat();
    return true;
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
    for (const OpenTag& open : openTags) open.tag->apply(format, open.value, style);
    parsed.formats.push_back(format);
  }

  const TextStyle& style;
  ParsedText parsed;
  std::vector<OpenTag> openTags;  // the outermost first
};

}  // namespace

ParsedText ParseTags(const std::string& source, const TextStyle& style) { return TagReader(style).Read(source); }

}  // namespace engine
