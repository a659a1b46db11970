#include "engine/text/Typesetter.h"
#include <hb.h>
#include <linebreak.h>
#include <algorithm>
#include "engine/core/Frame.h"

namespace engine {

static const AtStartup initializeLineBreaks([] { init_linebreak(); });

static constexpr const char* traditionalChinese = "zt";  // see RichText::language

static bool IsKatakana(char32_t c) { return (c >= U'ァ' && c <= U'ヺ') || c == U'ー'; }
static bool IsHangul(char32_t c) { return c >= U'가' && c <= U'힣'; }
static bool IsKana(char32_t c) { return c >= U'ぁ' && c <= U'ヿ'; }  // hiragana and katakana

// Japanese and Korean texts follow their own rules, whatever the game's language is.
static std::string LanguageOf(const std::u32string& text) {
  for (char32_t c : text) {
    if (IsKana(c)) return "ja";
    if (IsHangul(c)) return "ko";
  }
  return RichText::language;
}

Typesetter::Typesetter(const std::string& source, const TextStyle& style)
    : style(style), parsed(ParseTags(source, style)), text(parsed.text), language(LanguageOf(text)) {
  advances.assign(text.size(), 0);
  leftBearings.assign(text.size(), 0);
  rightBearings.assign(text.size(), 0);
  ShapeRuns();
  for (float& advance : advances)
    if (advance) advance += style.spacing;
  FindBreaks();
}

// ---- glyphs

// Returns the language code for HarfBuzz, which also needs the script of Chinese.
std::string Typesetter::ShapingLanguage() const {
  if (language == "zh") return "zh-hans";
  return language == traditionalChinese ? "zh-hant" : language;
}

const Font* Typesetter::FontFor(int i, const Font* previousFont) const {
  constexpr char32_t zeroWidthSpace = 0x200B;
  const char32_t c = text[size_t(i)];
  const bool isNeutral = c == U' ' || c == U'\n' || c == ParsedText::spritePlaceholder || c == zeroWidthSpace;
  return isNeutral && previousFont ? previousFont : &Fonts::For(style.font, FormatOf(i).bold, c);
}

// Shapes runs of characters that have the same font and format.
void Typesetter::ShapeRuns() {
  const int count = int(text.size());
  const Font* font = nullptr;
  int begin = 0;
  for (int i = 0; i <= count; ++i) {  // the end of the text counts as a character with another font
    const Font* next = i < count ? FontFor(i, font) : nullptr;
    const bool isRunEnd = i > begin && (next != font || parsed.formatIndices[size_t(i)] != parsed.formatIndices[size_t(begin)]);
    if (isRunEnd) {
      Shape(*font, begin, i);
      begin = i;
    }
    font = next;
  }
}

// Adds a sprite: a square with a little space around it.
void Typesetter::AddSprite(int character) {
  const float size = FormatOf(character).size;
  constexpr float margin = .05f, advance = 1.02f;  // shares of the font size
  const Box ink{
      {0, RichText::spriteBottom * size}, {RichText::spriteSize * size, (RichText::spriteBottom + RichText::spriteSize) * size}};
  shapedGlyphs.push_back({.font = nullptr, .index = 0, .offset = {margin, 0}, .size = size, .character = character, .ink = ink});
  advances[size_t(character)] = size * advance;
}

// Adds a glyph after those that its character already has, such as an accent.
void Typesetter::AddGlyph(const Font& font, const hb_glyph_info_t& info, const hb_glyph_position_t& position) {
  const size_t character = info.cluster;
  const char32_t c = text[character];
  if (c == U'\n') return;
  const float size = FormatOf(int(character)).size * font.sizeFactor;
  const float scale = size / font.unitsPerEm;
  hb_glyph_extents_t extents{};
  hb_font_get_glyph_extents(font.shaper, info.codepoint, &extents);

  float& advance = advances[character];
  const bool isAccent = position.x_advance == 0;  // an accent lies within the width of the letter before it
  if (!isAccent) {
    const bool isFirst = advance == 0;
    if (isFirst) leftBearings[character] = float(extents.x_bearing) * scale;
    const bool isDigit = c >= U'0' && c <= U'9';  // digits keep their full width, so that they align in columns
    if (!isDigit) rightBearings[character] = float(position.x_advance - extents.x_bearing - extents.width) * scale;
  }
  const Box ink{Vector2(extents.x_bearing, extents.y_bearing + extents.height) * scale,
      Vector2(extents.x_bearing + extents.width, extents.y_bearing) * scale};
  const Vector2 offset(advance + float(position.x_offset) * scale, float(position.y_offset) * scale);
  shapedGlyphs.push_back(
      {.font = &font, .index = info.codepoint, .offset = offset, .size = size, .character = int(character), .ink = ink});
  advance += float(position.x_advance) * scale;
}

// Adds the glyphs of a run: the characters from `begin` to before `end`.
void Typesetter::Shape(const Font& font, int begin, int end) {
  if (!FormatOf(begin).sprite.empty()) return AddSprite(begin);
  hb_buffer_t* buffer = hb_buffer_create();
  hb_buffer_add_utf32(buffer, reinterpret_cast<const uint32_t*>(text.data()), int(text.size()), unsigned(begin), end - begin);
  hb_buffer_guess_segment_properties(buffer);
  hb_buffer_set_language(buffer, hb_language_from_string(ShapingLanguage().c_str(), -1));
  hb_shape(font.shaper, buffer, nullptr, 0);
  unsigned count = 0;
  const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
  const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, nullptr);
  for (unsigned i = 0; i < count; ++i) AddGlyph(font, infos[i], positions[i]);
  hb_buffer_destroy(buffer);
}

// ---- lines

void Typesetter::FindBreaks() {
  std::vector<char> breakMarks(text.size() + 1);
  const std::string rules = language == traditionalChinese ? "zh" : language;
  set_linebreaks_utf32(reinterpret_cast<const utf32_t*>(text.data()), text.size(), rules.c_str(), breakMarks.data());
  // The particle を, small kana, and the mark of a long vowel. Older releases of the library allow breaks before them.
  const auto cannotStartLine = [](char32_t c) {
    return std::u32string_view(U"をぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮヵヶー").find(c) != std::u32string_view::npos;
  };
  canBreakAfter.resize(text.size());
  // Korean only breaks at blanks.
  for (size_t i = 0; i + 1 < text.size(); ++i) {
    const bool isInKoreanWord = IsHangul(text[i]) && IsHangul(text[i + 1]);
    const bool isForbidden = FormatOf(int(i)).noBreak && FormatOf(int(i) + 1).noBreak;
    canBreakAfter[i] = breakMarks[i] == LINEBREAK_ALLOWBREAK && !isInKoreanWord && !cannotStartLine(text[i + 1]) && !isForbidden;
  }
}

// Goes through a text and ends a line when the next character doesn't fit any more.
class Typesetter::LineBreaker {
 public:
  LineBreaker(const Typesetter& typesetter, float maxWidth) : typesetter(typesetter), maxWidth(maxWidth) {}

  Lines Break() {
    const std::u32string& text = typesetter.text;
    const int count = int(text.size());
    int i = 0;  // the current character
    while (i < count) {
      if (text[size_t(i)] == U'\n') {
        ++i;
        EndLine({i, visibleWidth});
        continue;
      }
      width += typesetter.advances[size_t(i)];
      if (text[size_t(i)] != U' ') visibleWidth = width;
      constexpr float tolerance = .001f;
      const bool isTooLong = maxWidth > 0 && visibleWidth > maxWidth + tolerance && i > lineBegin;
      if (isTooLong) {
        EndLine(ChooseBreak(/*firstTooFar=*/i));
        i = lineBegin;  // continues with the first character of the new line
        continue;
      }
      if (typesetter.canBreakAfter[size_t(i)]) {
        const bool isInWord = IsKatakana(text[size_t(i)]) && IsKatakana(text[size_t(i) + 1]);
        Place& found = isInWord ? lastBreakInWord : lastBreak;
        found = {i + 1, visibleWidth};
      }
      ++i;
    }
    // The last line. It may be empty: in an empty text, or after a line break at the end.
    if (lineBegin < count || result.lines.empty() || text.back() == U'\n') EndLine({count, visibleWidth});
    return std::move(result);
  }

 private:
  struct Place {      // where a line may end
    int end = -1;     // index of the next line's first character; -1: no such place yet
    float width = 0;  // width of the line if it ends there, without trailing blanks
  };

  // Returns where to end the line. firstTooFar: the first character that doesn't fit
  Place ChooseBreak(int firstTooFar) {
    // A katakana word is only split if the line would otherwise be less than half full.
    const bool endsWithWord = lastBreakInWord.end > lastBreak.end;
    const bool isLessThanHalfFull = lastBreak.width < maxWidth / 2;
    if (endsWithWord && isLessThanHalfFull) return lastBreakInWord;
    if (lastBreak.end > lineBegin) return lastBreak;
    result.keepsWords = false;  // a single word fills the line
    return {firstTooFar, visibleWidth - typesetter.advances[size_t(firstTooFar)]};
  }

  void EndLine(Place at) {
    result.lines.push_back({lineBegin, at.end, at.width});
    lineBegin = at.end;
    width = 0;
    visibleWidth = 0;
    lastBreak = {};
    lastBreakInWord = {};
  }

  const Typesetter& typesetter;
  const float maxWidth;
  int lineBegin = 0;
  float width = 0;         // width of the current line up to the current character
  float visibleWidth = 0;  // the same without trailing blanks
  Place lastBreak;
  Place lastBreakInWord;  // within a katakana word
  Lines result;
};

Typesetter::Lines Typesetter::BreakLines(float maxWidth) const { return LineBreaker(*this, maxWidth).Break(); }

}  // namespace engine
