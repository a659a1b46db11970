#include "engine/text/RichText.h"
#include <hb.h>
#include <linebreak.h>
#include <algorithm>
#include <cstdlib>
#include "engine/core/Frame.h"
#include "engine/core/Text.h"
#include "engine/interface/Colors.h"

namespace engine {

std::string RichText::language = "en";

static constexpr char32_t spritePlaceholder = 0xFFFC;

namespace {

// The effect of the tags around a character. Sizes and offsets are relative to the text's size.
struct CharacterFormat {
  float size = 1;
  float verticalOffset = 0;
  float lineHeight = 0;
  bool bold = false;
  bool underline = false;
  bool noBreak = false;
  eLetters letters = eLetters::AsWritten;
  std::optional<Color> color;
  int link = -1;
  std::string sprite;
};

struct ParsedText {
  std::u32string text;
  std::vector<int> formatIndices;  // for each character, its index in `formats`
  std::vector<CharacterFormat> formats{1};
  std::vector<std::string> links;
};

// Removes the tags from a text, and determines how they change each character.
class TagReader {
 public:
  TagReader(const std::string& source, const TextStyle& style) : style(style) {
    PushFormat();
    for (size_t i = 0; i < source.size();) {
      size_t end = style.tags && source[i] == '<' ? source.find('>', i) : source.npos;
      if (end != source.npos && ApplyTag(source.substr(i + 1, end - i - 1))) {
        i = end + 1;
        continue;
      }
      size_t next = style.tags ? std::min(source.find('<', i + 1), source.size()) : source.size();
      std::string segment = source.substr(i, next - i);
      if (parsed.formats.back().letters == eLetters::Upper) segment = ToUpper(segment);
      if (parsed.formats.back().letters == eLetters::Lower) segment = ToLower(segment);
      std::string_view rest = segment;
      while (!rest.empty()) AddCharacter(TakeCharacter(rest));
      i = next;
    }
  }
  ParsedText parsed;

 private:
  void AddCharacter(char32_t c) {
    if (c == U'ß' && parsed.formats.back().letters == eLetters::Upper) {
      AddCharacter(U'S');
      c = U'S';
    }
    parsed.text.push_back(c);
    parsed.formatIndices.push_back(int(parsed.formats.size()) - 1);
  }
  bool ApplyTag(const std::string& tag) {
    static const std::string_view supportedTags[] = {
        "b", "u", "color", "size", "sub", "sup", "link", "uppercase", "lowercase", "line-height", "voffset", "nobr"};
    bool isClosing = tag.starts_with('/');
    std::string name = tag.substr(isClosing, tag.find_first_of("= ", isClosing) - isClosing), value;
    if (size_t equals = tag.find_first_of("= "); equals != tag.npos)
      value = tag.substr(equals + 1);  // <color #FFFFFF> is accepted, too
    std::erase(value, '"');
    if (name == "br") {
      AddCharacter(U'\n');
      return true;
    }
    if (name == "sprite") {
      openTags.push_back({name, value});
      PushFormat();
      AddCharacter(spritePlaceholder);
      openTags.pop_back();
      PushFormat();
      return true;
    }
    if (std::find(std::begin(supportedTags), std::end(supportedTags), name) == std::end(supportedTags)) return false;
    if (isClosing) {
      auto last = std::find_if(openTags.rbegin(), openTags.rend(), [&](auto& o) { return o.first == name; });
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
  float RelativeSize(const std::string& value, float fontSize) const {  // converts "120%", "0.5em" or units
    const float number = std::strtof(value.c_str(), nullptr);
    if (value.ends_with('%')) return number / 100;
    return value.ends_with("em") ? number : number / fontSize;
  }
  void PushFormat() {
    CharacterFormat format;
    format.bold = style.bold;
    format.letters = style.letters;
    for (auto& [name, value] : openTags) {
      if (name == "b") format.bold = true;
      else if (name == "u") format.underline = true;
      else if (name == "color") {
        if (auto color = FindColor(value)) format.color = color;
      } else if (name == "size")
        format.size = value.starts_with('+') || value.starts_with('-') ? 1 + RelativeSize(value, style.size)
                                                                       : RelativeSize(value, style.size);
      else if (name == "sub") {
        format.verticalOffset -= 0.12f * format.size;
        format.size *= 0.62f;
      } else if (name == "sup") {
        format.verticalOffset += 0.27f * format.size;
        format.size *= 0.62f;
      } else if (name == "link") format.link = std::atoi(value.c_str());
      else if (name == "uppercase") format.letters = eLetters::Upper;
      else if (name == "lowercase") format.letters = eLetters::Lower;
      else if (name == "line-height")
        format.lineHeight = RelativeSize(value, style.size) * (value.ends_with('%') ? style.lineHeight : 1);
      else if (name == "voffset") format.verticalOffset += RelativeSize(value, style.size);
      else if (name == "nobr") format.noBreak = true;
      else if (name == "sprite") format.sprite = value.substr(value.starts_with("name=") ? 5 : 0);
    }
    parsed.formats.push_back(format);
  }
  const TextStyle& style;
  std::vector<std::pair<std::string, std::string>> openTags;
};

struct ShapedGlyph {
  const Font* font;
  uint32_t index;
  Vector2 offset;
  float size;
  int character;
  Box ink;  // relative to the pen position
};
struct Line {
  int begin, end;
  float width;
};

const AtStartup initialiseLineBreaks([] { init_linebreak(); });

// Shapes the text once, at size 1; other sizes only scale the result.
class Typesetter {
 public:
  Typesetter(const std::string& source, const TextStyle& style)
      : style(style), parsed(TagReader(source, style).parsed), text(parsed.text), language(LanguageOf(text)) {
    advances.assign(text.size(), 0);
    leftBearings.assign(text.size(), 0);
    rightBearings = leftBearings;
    const Font* font = nullptr;
    for (int begin = 0, i = 0; i <= int(text.size()); ++i) {
      const Font* next = i < int(text.size()) ? FontFor(i, font) : nullptr;
      if (i > begin && (next != font || parsed.formatIndices[size_t(i)] != parsed.formatIndices[size_t(begin)])) {
        Shape(*font, begin, i);
        begin = i;
      }
      font = next;
    }
    if (style.spacing)
      for (auto& a : advances)
        if (a) a += style.spacing;
    FindBreaks();
  }
  const CharacterFormat& FormatOf(int i) const { return parsed.formats[size_t(parsed.formatIndices[size_t(i)])]; }

  // maxWidth: 0 for no limit; keepsWords: true if no word was split
  struct Break {  // a place where a line may end
    int end = -1;
    float width = 0;  // of the line up to there, without trailing blanks
  };
  std::vector<Line> BreakLines(float maxWidth, bool& keepsWords) const {
    std::vector<Line> lines;
    const int count = int(text.size());
    int begin = 0;
    float width = 0, visibleWidth = 0;  // visibleWidth: without trailing blanks
    Break lastBreak, lastBreakInWord;   // lastBreakInWord: within a katakana word
    keepsWords = true;
    const auto endLine = [&](Break at) {
      lines.push_back({begin, at.end, at.width});
      begin = at.end;
      width = visibleWidth = 0;
      lastBreak = lastBreakInWord = {};
    };
    for (int i = 0; i < count; ++i) {
      const char32_t character = text[size_t(i)];
      if (character == U'\n') {
        endLine({i + 1, visibleWidth});
        continue;
      }
      width += advances[size_t(i)];
      if (character != U' ') visibleWidth = width;
      const bool isTooLong = maxWidth > 0 && visibleWidth > maxWidth + 0.001f && i > begin;
      if (isTooLong) {
        // A katakana word is only split if the line would otherwise be less than half full.
        if (lastBreakInWord.end > lastBreak.end && lastBreak.width < maxWidth / 2) lastBreak = lastBreakInWord;
        if (lastBreak.end <= begin) {  // a single word fills the line
          keepsWords = false;
          lastBreak = {i, visibleWidth - advances[size_t(i)]};
        }
        i = lastBreak.end - 1;  // the next line begins after the break
        endLine(lastBreak);
        continue;
      }
      if (!canBreakAfter[size_t(i)]) continue;
      const bool isInWord = IsKatakana(character) && IsKatakana(text[size_t(i) + 1]);
      (isInWord ? lastBreakInWord : lastBreak) = {i + 1, visibleWidth};
    }
    if (begin < count || lines.empty() || text.back() == U'\n') endLine({count, visibleWidth});
    return lines;
  }

  const TextStyle& style;
  ParsedText parsed;
  const std::u32string& text;
  const std::string language;
  std::vector<ShapedGlyph> shapedGlyphs;
  // of each character
  std::vector<float> advances;
  std::vector<float> leftBearings;   // blank space at its left side
  std::vector<float> rightBearings;  // and at its right side

 private:
  static bool IsKatakana(char32_t c) { return (c > 0x30A0 && c < 0x30FB) || c == U'ー'; }
  // Japanese and Korean texts follow their own rules, whatever the game's language is.
  static std::string LanguageOf(const std::u32string& text) {
    for (char32_t c : text) {
      if (c >= 0x3041 && c < 0x3100) return "ja";
      if (c >= 0xAC00 && c < 0xD7A4) return "ko";
    }
    return RichText::language;
  }
  std::string ShapingLanguage() const {  // with the script, since Chinese has two
    if (language == "zh") return "zh-hans";
    return language == "zt" ? "zh-hant" : language;
  }
  const Font* FontFor(int i, const Font* previousFont) const {
    char32_t c = text[size_t(i)];
    bool isNeutral = c == U' ' || c == U'\n' || c == spritePlaceholder || c == 0x200B;  // 0x200B: a blank without width
    return isNeutral && previousFont ? previousFont : &Fonts::For(style.font, FormatOf(i).bold, c);
  }
  void Shape(const Font& font, int begin, int end) {
    const CharacterFormat& format = FormatOf(begin);
    const float scale = format.size * font.sizeFactor / font.unitsPerEm;
    if (!format.sprite.empty()) {  // a square on the baseline, with a little space around it
      shapedGlyphs.push_back(
          {nullptr, 0, {0.05f, 0}, format.size, begin, {{0, -.1f * format.size}, {format.size, .85f * format.size}}});
      advances[size_t(begin)] = format.size * 1.02f;
      return;
    }
    hb_buffer_t* buffer = hb_buffer_create();
    hb_buffer_add_utf32(buffer, reinterpret_cast<const uint32_t*>(text.data()), int(text.size()), unsigned(begin), end - begin);
    hb_buffer_guess_segment_properties(buffer);
    hb_buffer_set_language(buffer, hb_language_from_string(ShapingLanguage().c_str(), -1));
    hb_shape(font.shaper, buffer, nullptr, 0);
    unsigned count = 0;
    auto* infos = hb_buffer_get_glyph_infos(buffer, &count);
    auto* positions = hb_buffer_get_glyph_positions(buffer, nullptr);
    for (unsigned i = 0; i < count; ++i) {
      const int character = int(infos[i].cluster);
      const char32_t c = text[size_t(character)];
      if (c == U'\n') continue;
      float& advance = advances[size_t(character)];
      hb_glyph_extents_t extents{};
      hb_font_get_glyph_extents(font.shaper, infos[i].codepoint, &extents);
      leftBearings[size_t(character)] = float(extents.x_bearing) * scale;
      // Digits keep their full width, so that they align in columns.
      if (c < U'0' || c > U'9')
        rightBearings[size_t(character)] = float(positions[i].x_advance - extents.x_bearing - extents.width) * scale;
      const Box ink{Vector2(extents.x_bearing, extents.y_bearing + extents.height) * scale,
          Vector2(extents.x_bearing + extents.width, extents.y_bearing) * scale};
      const Vector2 offset(advance + float(positions[i].x_offset) * scale, float(positions[i].y_offset) * scale);
      shapedGlyphs.push_back({&font, infos[i].codepoint, offset, format.size * font.sizeFactor, character, ink});
      advance += float(positions[i].x_advance) * scale;
    }
    hb_buffer_destroy(buffer);
  }
  void FindBreaks() {
    std::vector<char> breakMarks(text.size() + 1);
    const std::string rules = language == "zt" ? "zh" : language;
    set_linebreaks_utf32(reinterpret_cast<const utf32_t*>(text.data()), text.size(), rules.c_str(), breakMarks.data());
    auto hangul = [](char32_t c) { return c >= 0xAC00 && c < 0xD7A4; };
    auto cannotStartLine = [](char32_t c) {
      return std::u32string_view(U"をぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮヵヶー").find(c) != std::u32string_view::npos;
    };
    canBreakAfter.resize(text.size());
    // Korean only breaks at blanks. Older releases of the library allow breaks before particles and small kana.
    for (size_t i = 0; i + 1 < text.size(); ++i)
      canBreakAfter[i] = breakMarks[i] == LINEBREAK_ALLOWBREAK && !(hangul(text[i]) && hangul(text[i + 1])) &&
          !cannotStartLine(text[i + 1]) && !(FormatOf(int(i)).noBreak && FormatOf(int(i) + 1).noBreak);
  }
  std::vector<bool> canBreakAfter;  // for each character
};

// Returns the offset that aligns the visible edge of a line: glyphs have blank space at their sides, particularly large ones.
float Overhang(const Typesetter& typesetter, const Line& line, float align) {
  int first = line.begin, last = line.end - 1;
  while (last > first && (typesetter.text[size_t(last)] == U' ' || typesetter.text[size_t(last)] == U'\n')) --last;
  return last < first ? 0 : typesetter.rightBearings[size_t(last)] * align - typesetter.leftBearings[size_t(first)] * (1 - align);
}

float MaxCharacterSize(const Typesetter& typesetter, const Line& line) {
  float maxSize = 0;
  for (int i = line.begin; i < line.end; ++i) maxSize = std::max(maxSize, typesetter.FormatOf(i).size);
  return maxSize ? maxSize : 1;
}

float LineDistance(const Typesetter& typesetter, const Line& line) {  // distance from the previous baseline, relative to the size
  const int previous = line.begin - 1;                                // the line break before the line may define the distance
  if (previous >= 0 && typesetter.text[size_t(previous)] == U'\n' && typesetter.FormatOf(previous).lineHeight)
    return typesetter.FormatOf(previous).lineHeight;
  float distance = 0;
  for (int i = line.begin; i < line.end; ++i) {
    const CharacterFormat& format = typesetter.FormatOf(i);
    distance = std::max(distance, format.lineHeight ? format.lineHeight : typesetter.style.lineHeight * format.size);
  }
  return distance ? distance : typesetter.style.lineHeight;
}

// Determines the font size and the lines, then positions the glyphs line by line.
class Composer {
 public:
  Composer(const std::string& source, const TextStyle& style, Vector2 availableSize)
      : style(style),
        availableSize(availableSize),
        typesetter(source, style),
        capHeight(Fonts::First(style.font, style.bold).capHeight) {}

  RichText Compose() {
    if (typesetter.text.empty()) return {};
    size = style.size;
    result.fits = Fits(size);
    if (!result.fits && style.minSize > 0 && style.minSize < size) Shrink();
    if (style.wraps && HasShortLastLine()) Balance();
    result.fontSize = size;
    result.lines = int(lines.size());
    result.size = Vector2(width, height) * size;

    penPositions.resize(typesetter.text.size());
    result.characters.resize(typesetter.text.size());
    for (auto& name : typesetter.parsed.links) result.links.push_back({name, {}});
    float baseline = availableSize.y > 0 ? -(availableSize.y - result.size.y) * (1 - style.align.y) : 0;
    for (auto& line : lines) {
      const bool isFirst = &line == &lines[0];
      baseline -= (isFirst ? capHeight * MaxCharacterSize(typesetter, line) : LineDistance(typesetter, line)) * size;
      PositionLine(line, baseline);
    }
    AddGlyphs();
    return std::move(result);
  }

 private:
  bool Fits(float fontSize) {  // breaks the text into lines for this size; true if they fit
    bool keepsWords;
    lines = typesetter.BreakLines(style.wraps ? availableSize.x / fontSize : 0, keepsWords);
    height = capHeight * MaxCharacterSize(typesetter, lines[0]);
    width = 0;
    for (size_t i = 1; i < lines.size(); ++i) height += LineDistance(typesetter, lines[i]);
    for (auto& line : lines) width = std::max(width, line.width);
    return keepsWords && (availableSize.x <= 0 || width * fontSize <= availableSize.x + 0.01f) &&
        (availableSize.y <= 0 || height * fontSize <= availableSize.y + 0.01f);
  }

  void Shrink() {
    float low = style.minSize, high = size;
    for (int i = 0; i < 7; ++i) {
      const float middle = (low + high) / 2;
      if (Fits(middle)) low = middle;
      else high = middle;
    }
    size = low;
    result.fits = Fits(size);
  }

  // True if the last line is much shorter than the others, as with a single word. Japanese has no blanks, so half a word may be
  // left.
  bool HasShortLastLine() const {
    constexpr size_t maxLines = 5;  // in longer texts, a short last line looks normal
    float minRatio = .3f;
    if (lines.size() <= 2) minRatio = typesetter.language == "ja" ? .6f : .4f;
    return lines.size() > 1 && lines.size() <= maxLines && lines.back().width < minRatio * width &&
        (lines.size() == 2 || typesetter.text.find(U'\n') == typesetter.text.npos);
  }
  // Makes the lines as equal as possible without adding one. Keeps the old ones if a break would move from a blank into a word.
  void Balance() {
    bool keepsWords;
    float low = width / 2, high = width;
    for (int i = 0; i < 8; ++i) {
      const float middle = (low + high) / 2;
      const size_t lineCount = typesetter.BreakLines(middle, keepsWords).size();
      if (lineCount == lines.size() && keepsWords) high = middle;
      else low = middle;
    }
    const auto isAtBlank = [this](const Line& line) { return typesetter.text[size_t(line.end - 1)] <= U' '; };
    std::vector<Line> balanced = typesetter.BreakLines(high, keepsWords);
    for (size_t i = 0; i + 1 < lines.size(); ++i)
      if (!isAtBlank(balanced[i]) && isAtBlank(lines[i])) return;
    lines = std::move(balanced);
  }

  void PositionLine(const Line& line, float baseline) {
    float x = ((availableSize.x > 0 ? availableSize.x : result.size.x) - line.width * size) * style.align.x +
        Overhang(typesetter, line, style.align.x) * size;
    int end = line.end, link = -1;  // end: without trailing blanks
    while (end > line.begin && (typesetter.text[size_t(end - 1)] == U' ' || typesetter.text[size_t(end - 1)] == U'\n')) --end;
    bool isUnderlined = false;
    for (int i = line.begin; i < line.end; ++i) {
      const CharacterFormat& format = typesetter.FormatOf(i);
      const float advance = typesetter.advances[size_t(i)] * size, shiftedBaseline = baseline + format.verticalOffset * size;
      // The box reaches from the descenders to a little above the capitals.
      const Box box{{x, shiftedBaseline - 0.24f * format.size * size},
          {x + advance, shiftedBaseline + (capHeight + 0.14f) * format.size * size}};
      const Box underline{{x, shiftedBaseline - 0.15f * size}, {x + advance, shiftedBaseline - 0.08f * size}};
      penPositions[size_t(i)] = {x, shiftedBaseline};
      if (typesetter.text[size_t(i)] != U'\n') result.characters[size_t(i)] = box;
      if (format.link >= 0 && i < end) Extend(result.links[size_t(format.link)].boxes, box, link == format.link);
      if (format.underline && i < end) {
        if (isUnderlined) result.underlines.back().first = result.underlines.back().first.Union(underline);
        else result.underlines.push_back({underline, format.color});
      }
      link = format.link;
      isUnderlined = format.underline;
      x += advance;
    }
  }
  static void Extend(std::vector<Box>& boxes, const Box& box, bool last) {
    if (last) boxes.back() = boxes.back().Union(box);
    else boxes.push_back(box);
  }

  void AddGlyphs() {
    for (auto& shaped : typesetter.shapedGlyphs) {
      const CharacterFormat& format = typesetter.FormatOf(shaped.character);
      const Vector2 position = penPositions[size_t(shaped.character)] + shaped.offset * size;
      const Box ink{position + shaped.ink.min * size, position + shaped.ink.max * size};
      result.ink = result.glyphs.empty() ? ink : result.ink.Union(ink);
      result.glyphs.push_back(
          {shaped.font, shaped.index, position, shaped.size * size, format.color, format.sprite, shaped.character});
    }
  }

  const TextStyle& style;
  const Vector2 availableSize;
  const Typesetter typesetter;
  const float capHeight;
  std::vector<Line> lines;
  float size = 0, width = 0, height = 0;  // size of the font; width and height of the text relative to it
  std::vector<Vector2> penPositions;
  RichText result;
};

}  // namespace

RichText RichText::Layout(const std::string& source, const TextStyle& style, Vector2 availableSize) {
  return Composer(source, style, availableSize).Compose();
}

}  // namespace engine
