#include "engine/text/Typesetter.h"
#include <hb.h>
#include <linebreak.h>
#include "engine/core/Frame.h"
#include "engine/text/RichText.h"

namespace engine {

static const AtStartup initializeLineBreaks([] { init_linebreak(); });

// ---- languages

static constexpr const char* traditionalChinese = "zt";  // see RichText::language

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

// Returns the language code for HarfBuzz, which also needs the script of Chinese.
static std::string ShapingLanguage(const std::string& language) {
  if (language == "zh") return "zh-hans";
  return language == traditionalChinese ? "zh-hant" : language;
}

// ---- glyphs

// Returns the font for a character. Blanks and sprites take the font of the previous character, so that fewer runs are needed.
static const Font* FontFor(char32_t c, Typeface typeface, const Font* previousFont) {
  constexpr char32_t zeroWidthSpace = 0x200B;
  const bool isNeutral = c == U' ' || c == U'\n' || c == ParsedText::spritePlaceholder || c == zeroWidthSpace;
  return isNeutral && previousFont ? previousFont : &Fonts::For(typeface, c);
}

Typesetter::Typesetter(const std::string& source, const TextStyle& style)
    : style(style),
      parsed(ParseTags(source, style)),
      language(LanguageOf(parsed.text)),
      capHeight(Fonts::Latin({.family = style.font, .bold = style.bold}).capHeight) {
  const Font* font = nullptr;
  for (size_t i = 0; i < parsed.text.size(); ++i) {
    const CharacterFormat& format = parsed.FormatOf(i);
    font = FontFor(parsed.text[i], {.family = style.font, .bold = format.bold}, font);
    characters.push_back({.code = parsed.text[i], .format = &format, .font = font});
  }
  ShapeRuns();
  for (Character& character : characters)
    if (character.advance) character.advance += style.spacing;
  FindBreaks();
}

// Shapes runs of characters that have the same font and format.
void Typesetter::ShapeRuns() {
  size_t begin = 0;
  while (begin < characters.size()) {
    const Character& first = characters[begin];
    size_t end = begin + 1;
    while (end < characters.size() && characters[end].font == first.font && characters[end].format == first.format) ++end;
    if (first.format->sprite.empty()) Shape(begin, end);
    else AddSprite(begin);
    begin = end;
  }
}

// Adds a sprite: a square with a little space around it.
void Typesetter::AddSprite(size_t index) {
  constexpr float margin = .05f, advance = 1.02f;  // shares of the font size
  const float size = characters[index].format->size;
  const float bottom = RichText::spriteBottom * size;
  const float top = (RichText::spriteBottom + RichText::spriteSize) * size;
  glyphs.push_back({.font = nullptr,
      .index = 0,
      .character = index,
      .size = size,
      .offset = {margin, 0},
      .ink = {{0, bottom}, {RichText::spriteSize * size, top}}});
  characters[index].advance = size * advance;
}

// Adds the glyphs of a run: the characters from `begin` to before `end`.
void Typesetter::Shape(size_t begin, size_t end) {
  hb_buffer_t* buffer = hb_buffer_create();
  const auto* text = reinterpret_cast<const uint32_t*>(parsed.text.data());
  hb_buffer_add_utf32(buffer, text, int(parsed.text.size()), unsigned(begin), int(end - begin));
  hb_buffer_guess_segment_properties(buffer);
  // A run without letters has no script, and would ignore the language: the full stop is centred in traditional Chinese only.
  const bool hasScript = hb_buffer_get_script(buffer) != HB_SCRIPT_INVALID;
  if (!hasScript && language.starts_with('z')) hb_buffer_set_script(buffer, HB_SCRIPT_HAN);
  hb_buffer_set_language(buffer, hb_language_from_string(ShapingLanguage(language).c_str(), -1));
  hb_shape(characters[begin].font->shaper, buffer, nullptr, 0);

  unsigned count = 0;
  const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
  const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, nullptr);
  for (unsigned i = 0; i < count; ++i) AddGlyph(infos[i], positions[i]);
  hb_buffer_destroy(buffer);
}

// Adds a glyph to its character, which may have others already: a letter and its accent.
void Typesetter::AddGlyph(const hb_glyph_info_t& info, const hb_glyph_position_t& position) {
  Character& character = characters[info.cluster];
  if (character.code == U'\n') return;
  const Font& font = *character.font;
  const float size = character.format->size * font.sizeFactor;
  const float scale = size / font.unitsPerEm;  // length of a font unit
  hb_glyph_extents_t extents{};                // from the top left of the glyph; its height is negative, since y points up
  hb_font_get_glyph_extents(font.shaper, info.codepoint, &extents);

  const Vector2 bottomLeft(extents.x_bearing, extents.y_bearing + extents.height);
  const Vector2 topRight(extents.x_bearing + extents.width, extents.y_bearing);
  glyphs.push_back({.font = &font,
      .index = info.codepoint,
      .character = info.cluster,
      .size = size,
      .offset = {character.advance + float(position.x_offset) * scale, float(position.y_offset) * scale},
      .ink = {bottomLeft * scale, topRight * scale}});

  const bool isAccent = position.x_advance == 0;  // accents don't add to the width of their letter
  if (isAccent) return;
  const bool isFirst = character.advance == 0;
  if (isFirst) character.leftBearing = float(extents.x_bearing) * scale;
  const bool isDigit = character.code >= U'0' && character.code <= U'9';  // digits keep their full width, to align in columns
  if (!isDigit) character.rightBearing = float(position.x_advance - extents.x_bearing - extents.width) * scale;
  character.advance += float(position.x_advance) * scale;
}

// ---- line breaks

// Returns true for the particle を, small kana, and the mark of a long vowel. Older releases of the library allow breaks before
// them.
static bool CannotStartLine(char32_t c) {
  constexpr std::u32string_view characters = U"をぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮヵヶー";
  return characters.find(c) != characters.npos;
}

void Typesetter::FindBreaks() {
  const std::string rules = language == traditionalChinese ? "zh" : language;
  std::vector<char> breakMarks(characters.size() + 1);
  set_linebreaks_utf32(reinterpret_cast<const utf32_t*>(parsed.text.data()), parsed.text.size(), rules.c_str(), breakMarks.data());
  for (size_t i = 0; i + 1 < characters.size(); ++i) {
    const Character& next = characters[i + 1];
    // Korean only breaks at blanks and hyphens, also between a name, number or icon and the particle that follows it.
    const bool isInKoreanWord = IsHangul(next.code) && !characters[i].IsBlank() && characters[i].code != U'-';
    const bool isForbidden = characters[i].format->noBreak && next.format->noBreak;
    characters[i].canBreakAfter =
        breakMarks[i] == LINEBREAK_ALLOWBREAK && !isInKoreanWord && !isForbidden && !CannotStartLine(next.code);
  }
}

}  // namespace engine
