#include "engine/text/Typesetter.h"
#include <hb.h>
#include <linebreak.h>
#include <algorithm>
#include "engine/core/Frame.h"

namespace engine {

static const AtStartup initialiseLineBreaks([] { init_linebreak(); });

static bool IsKatakana(char32_t c) { return (c > 0x30A0 && c < 0x30FB) || c == U'ー'; }
static bool IsHangul(char32_t c) { return c >= 0xAC00 && c < 0xD7A4; }
static bool IsKana(char32_t c) { return c >= 0x3041 && c < 0x3100; }

// Japanese and Korean texts follow their own rules, whatever the game's language is.
static std::string LanguageOf(const std::u32string& text) {
  for (char32_t c : text) {
    if (IsKana(c)) return "ja";
    if (IsHangul(c)) return "ko";
  }
  return RichText::language;
}

Typesetter::Typesetter(const std::string& source, const TextStyle& style)
    : style(style), parsed(TagReader(source, style).parsed), text(parsed.text), language(LanguageOf(text)) {
  advances.assign(text.size(), 0);
  leftBearings.assign(text.size(), 0);
  rightBearings.assign(text.size(), 0);
  // Shapes runs of characters that have the same font and format.
  const int count = int(text.size());
  const Font* font = nullptr;
  int begin = 0;
  for (int i = 0; i <= count; ++i) {
    const Font* next = i < count ? FontFor(i, font) : nullptr;
    const bool isRunEnd = i > begin && (next != font || parsed.formatIndices[size_t(i)] != parsed.formatIndices[size_t(begin)]);
    if (isRunEnd) {
      Shape(*font, begin, i);
      begin = i;
    }
    font = next;
  }
  for (float& advance : advances)
    if (advance) advance += style.spacing;
  FindBreaks();
}

// ---- glyphs

std::string Typesetter::ShapingLanguage() const {  // with the script, since Chinese has two
  if (language == "zh") return "zh-hans";
  return language == "zt" ? "zh-hant" : language;
}

const Font* Typesetter::FontFor(int i, const Font* previousFont) const {
  constexpr char32_t zeroWidthSpace = 0x200B;
  const char32_t c = text[size_t(i)];
  const bool isNeutral = c == U' ' || c == U'\n' || c == ParsedText::spritePlaceholder || c == zeroWidthSpace;
  return isNeutral && previousFont ? previousFont : &Fonts::For(style.font, FormatOf(i).bold, c);
}

// Adds a square on the baseline, with a little space around it.
void Typesetter::AddSprite(int character) {
  const float size = FormatOf(character).size;
  const Box ink{{0, -.1f * size}, {size, .85f * size}};
  shapedGlyphs.push_back({nullptr, 0, {0.05f, 0}, size, character, ink});
  advances[size_t(character)] = size * 1.02f;
}

void Typesetter::Shape(const Font& font, int begin, int end) {
  const CharacterFormat& format = FormatOf(begin);
  if (!format.sprite.empty()) return AddSprite(begin);
  const float scale = format.size * font.sizeFactor / font.unitsPerEm;
  hb_buffer_t* buffer = hb_buffer_create();
  hb_buffer_add_utf32(buffer, reinterpret_cast<const uint32_t*>(text.data()), int(text.size()), unsigned(begin), end - begin);
  hb_buffer_guess_segment_properties(buffer);
  hb_buffer_set_language(buffer, hb_language_from_string(ShapingLanguage().c_str(), -1));
  hb_shape(font.shaper, buffer, nullptr, 0);
  unsigned count = 0;
  const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
  const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, nullptr);
  for (unsigned i = 0; i < count; ++i) {
    const int character = int(infos[i].cluster);
    const char32_t c = text[size_t(character)];
    if (c == U'\n') continue;
    float& advance = advances[size_t(character)];
    hb_glyph_extents_t extents{};
    hb_font_get_glyph_extents(font.shaper, infos[i].codepoint, &extents);
    leftBearings[size_t(character)] = float(extents.x_bearing) * scale;
    const bool isDigit = c >= U'0' && c <= U'9';  // digits keep their full width, so that they align in columns
    if (!isDigit) rightBearings[size_t(character)] = float(positions[i].x_advance - extents.x_bearing - extents.width) * scale;
    const Box ink{Vector2(extents.x_bearing, extents.y_bearing + extents.height) * scale,
        Vector2(extents.x_bearing + extents.width, extents.y_bearing) * scale};
    const Vector2 offset(advance + float(positions[i].x_offset) * scale, float(positions[i].y_offset) * scale);
    shapedGlyphs.push_back({&font, infos[i].codepoint, offset, format.size * font.sizeFactor, character, ink});
    advance += float(positions[i].x_advance) * scale;
  }
  hb_buffer_destroy(buffer);
}

// ---- lines

void Typesetter::FindBreaks() {
  std::vector<char> breakMarks(text.size() + 1);
  const std::string rules = language == "zt" ? "zh" : language;
  set_linebreaks_utf32(reinterpret_cast<const utf32_t*>(text.data()), text.size(), rules.c_str(), breakMarks.data());
  const auto cannotStartLine = [](char32_t c) {
    return std::u32string_view(U"をぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮヵヶー").find(c) != std::u32string_view::npos;
  };
  canBreakAfter.resize(text.size());
  // Korean only breaks at blanks. Older releases of the library allow breaks before particles and small kana.
  for (size_t i = 0; i + 1 < text.size(); ++i) {
    const bool isInKoreanWord = IsHangul(text[i]) && IsHangul(text[i + 1]);
    const bool isForbidden = FormatOf(int(i)).noBreak && FormatOf(int(i) + 1).noBreak;
    canBreakAfter[i] = breakMarks[i] == LINEBREAK_ALLOWBREAK && !isInKoreanWord && !cannotStartLine(text[i + 1]) && !isForbidden;
  }
}

std::vector<Typesetter::Line> Typesetter::BreakLines(float maxWidth, bool& keepsWords) const {
  struct Break {  // a place where a line may end
    int end = -1;
    float width = 0;  // of the line up to there, without trailing blanks
  };
  std::vector<Line> lines;
  const int count = int(text.size());
  int begin = 0;           // of the current line
  float width = 0;         // of the current line up to here
  float visibleWidth = 0;  // the same without trailing blanks
  Break lastBreak;
  Break lastBreakInWord;  // within a katakana word
  keepsWords = true;
  const auto endLine = [&](Break at) {
    lines.push_back({begin, at.end, at.width});
    begin = at.end;
    width = 0;
    visibleWidth = 0;
    lastBreak = {};
    lastBreakInWord = {};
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

}  // namespace engine
