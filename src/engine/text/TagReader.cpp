#include "engine/text/TagReader.h"
#include <algorithm>
#include <cstdlib>
#include "engine/core/Text.h"
#include "engine/interface/Colors.h"

namespace engine {

TagReader::TagReader(const std::string& source, const TextStyle& style) : style(style) {
  PushFormat();
  for (size_t i = 0; i < source.size();) {
    const size_t end = style.tags && source[i] == '<' ? source.find('>', i) : source.npos;
    if (end != source.npos && ApplyTag(source.substr(i + 1, end - i - 1))) {
      i = end + 1;
      continue;
    }
    const size_t next = style.tags ? std::min(source.find('<', i + 1), source.size()) : source.size();
    std::string segment = source.substr(i, next - i);
    if (parsed.formats.back().letters == eLetters::Upper) segment = ToUpper(segment);
    if (parsed.formats.back().letters == eLetters::Lower) segment = ToLower(segment);
    std::string_view rest = segment;
    while (!rest.empty()) AddCharacter(TakeCharacter(rest));
    i = next;
  }
}

void TagReader::AddCharacter(char32_t c) {
  if (c == U'ß' && parsed.formats.back().letters == eLetters::Upper) {
    AddCharacter(U'S');
    c = U'S';
  }
  parsed.text.push_back(c);
  parsed.formatIndices.push_back(int(parsed.formats.size()) - 1);
}

bool TagReader::ApplyTag(const std::string& tag) {
  static const std::string_view pairedTags[] = {
      "b", "u", "color", "size", "sub", "sup", "link", "uppercase", "lowercase", "line-height", "voffset", "nobr"};
  const bool isClosing = tag.starts_with('/');
  const std::string name = tag.substr(isClosing, tag.find_first_of("= ", isClosing) - isClosing);
  std::string value;
  if (size_t separator = tag.find_first_of("= "); separator != tag.npos)
    value = tag.substr(separator + 1);  // <color #FFFFFF> is accepted, too
  std::erase(value, '"');

  if (name == "br") {
    AddCharacter(U'\n');
    return true;
  }
  if (name == "sprite") {
    AddSprite(value);
    return true;
  }
  if (std::ranges::find(pairedTags, name) == std::end(pairedTags)) return false;
  if (isClosing) {
    const auto last = std::find_if(openTags.rbegin(), openTags.rend(), [&](auto& open) { return open.first == name; });
    if (last != openTags.rend()) openTags.erase(std::next(last).base());
  } else {
    if (name == "link") {
      parsed.links.push_back(value);
      value = std::to_string(parsed.links.size() - 1);
    }
    openTags.push_back({name, value});
  }
  PushFormat();
  return true;
}

void TagReader::AddSprite(const std::string& name) {
  openTags.push_back({"sprite", name});
  PushFormat();
  AddCharacter(ParsedText::spritePlaceholder);
  openTags.pop_back();
  PushFormat();
}

float TagReader::RelativeSize(const std::string& value, float fontSize) const {
  const float number = std::strtof(value.c_str(), nullptr);
  if (value.ends_with('%')) return number / 100;
  return value.ends_with("em") ? number : number / fontSize;
}

void TagReader::ApplyTo(CharacterFormat& format, const std::string& tag, const std::string& value) const {
  constexpr float scriptSize = .62f;  // of subscripts and superscripts
  if (tag == "b") format.bold = true;
  else if (tag == "u") format.underline = true;
  else if (tag == "color") {
    if (auto color = FindColor(value)) format.color = color;
  } else if (tag == "size") {
    const bool isChange = value.starts_with('+') || value.starts_with('-');
    format.size = isChange ? 1 + RelativeSize(value, style.size) : RelativeSize(value, style.size);
  } else if (tag == "sub") {
    format.verticalOffset -= .12f * format.size;
    format.size *= scriptSize;
  } else if (tag == "sup") {
    format.verticalOffset += .27f * format.size;
    format.size *= scriptSize;
  } else if (tag == "link") format.link = std::atoi(value.c_str());
  else if (tag == "uppercase") format.letters = eLetters::Upper;
  else if (tag == "lowercase") format.letters = eLetters::Lower;
  else if (tag == "line-height") {
    const bool isShare = value.ends_with('%');  // of the text's own line height
    format.lineHeight = RelativeSize(value, style.size) * (isShare ? style.lineHeight : 1);
  } else if (tag == "voffset") format.verticalOffset += RelativeSize(value, style.size);
  else if (tag == "nobr") format.noBreak = true;
  else if (tag == "sprite") format.sprite = value.substr(value.starts_with("name=") ? 5 : 0);
}

void TagReader::PushFormat() {
  CharacterFormat format;
  format.bold = style.bold;
  format.letters = style.letters;
  for (auto& [tag, value] : openTags) ApplyTo(format, tag, value);
  parsed.formats.push_back(format);
}

}  // namespace engine
