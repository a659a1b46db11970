#include "engine/text/RichText.h"
#include <hb.h>
#include <linebreak.h>
#include <algorithm>
#include <cstdlib>
#include "engine/core/Text.h"
#include "engine/interface/Colours.h"

namespace engine {

std::string RichText::language = "en";

static constexpr char32_t spritePlaceholder = 0xFFFC;

namespace {

// The effect of the tags around a character. Sizes and offsets are relative to the text's size.
struct Look {
  float size = 1, rise = 0, lineHeight = 0;
  bool bold = false, underline = false, unbroken = false;
  eLetters letters = eLetters::AsWritten;
  std::optional<Colour> colour;
  int link = -1;
  std::string sprite;
};

struct ParsedText {
  std::u32string text;
  std::vector<int> looks;  // for each character, its index in `all`
  std::vector<Look> all{1};
  std::vector<std::string> links;
};

class TagReader {
 public:
  TagReader(const std::string& source, const TextStyle& style) : style(style) {
    Restyle();
    for (size_t i = 0; i < source.size();) {
      size_t end = style.tags && source[i] == '<' ? source.find('>', i) : source.npos;
      if (end != source.npos && Tag(source.substr(i + 1, end - i - 1))) {
        i = end + 1;
        continue;
      }
      size_t next = style.tags ? std::min(source.find('<', i + 1), source.size()) : source.size();
      std::string part = source.substr(i, next - i);
      if (parsed.all.back().letters == eLetters::Upper) part = ToUpper(part);
      if (parsed.all.back().letters == eLetters::Lower) part = ToLower(part);
      for (std::string_view rest = part; !rest.empty();) Add(TakeCharacter(rest));
      i = next;
    }
  }
  ParsedText parsed;

 private:
  void Add(char32_t c) {
    if (c == U'ß' && parsed.all.back().letters == eLetters::Upper) {
      Add(U'S');
      c = U'S';
    }
    parsed.text.push_back(c);
    parsed.looks.push_back(int(parsed.all.size()) - 1);
  }
  bool Tag(const std::string& tag) {
    static const std::string_view known[] = {
        "b", "u", "color", "size", "sub", "sup", "link", "uppercase", "lowercase", "line-height", "voffset", "nobr"};
    bool closes = tag.starts_with('/');
    std::string name = tag.substr(closes, tag.find_first_of("= ", closes) - closes), value;
    if (size_t equals = tag.find_first_of("= "); equals != tag.npos)
      value = tag.substr(equals + 1);  // <color #FFFFFF> is accepted, too
    std::erase(value, '"');
    if (name == "br") {
      Add(U'\n');
      return true;
    }
    if (name == "sprite") {
      open.push_back({name, value});
      Restyle();
      Add(spritePlaceholder);
      open.pop_back();
      Restyle();
      return true;
    }
    if (std::find(std::begin(known), std::end(known), name) == std::end(known)) return false;
    if (closes) {
      auto last = std::find_if(open.rbegin(), open.rend(), [&](auto& o) { return o.first == name; });
      if (last != open.rend()) open.erase(std::next(last).base());
    } else {
      if (name == "link") {
        parsed.links.push_back(value);
        value = std::to_string(parsed.links.size() - 1);
      }
      open.push_back({name, value});
    }
    Restyle();
    return true;
  }
  float Share(const std::string& value, float of) const {  // converts "120%", "0.5em" or units
    float number = std::strtof(value.c_str(), nullptr);
    return value.ends_with('%') ? number / 100 : value.ends_with("em") ? number : number / of;
  }
  void Restyle() {
    Look look;
    look.bold = style.bold;
    look.letters = style.letters;
    for (auto& [name, value] : open) {
      if (name == "b") look.bold = true;
      else if (name == "u") look.underline = true;
      else if (name == "color") {
        if (auto colour = FindColour(value)) look.colour = colour;
      } else if (name == "size")
        look.size = value.starts_with('+') || value.starts_with('-') ? 1 + Share(value, style.size) : Share(value, style.size);
      else if (name == "sub") {
        look.rise -= 0.12f * look.size;
        look.size *= 0.62f;
      } else if (name == "sup") {
        look.rise += 0.27f * look.size;
        look.size *= 0.62f;
      } else if (name == "link") look.link = std::atoi(value.c_str());
      else if (name == "uppercase") look.letters = eLetters::Upper;
      else if (name == "lowercase") look.letters = eLetters::Lower;
      else if (name == "line-height") look.lineHeight = Share(value, style.size) * (value.ends_with('%') ? style.lineHeight : 1);
      else if (name == "voffset") look.rise += Share(value, style.size);
      else if (name == "nobr") look.unbroken = true;
      else if (name == "sprite") look.sprite = value.substr(value.starts_with("name=") ? 5 : 0);
    }
    parsed.all.push_back(look);
  }
  const TextStyle& style;
  std::vector<std::pair<std::string, std::string>> open;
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

// Shapes the text once, at size 1; other sizes only scale the result.
class Typesetter {
 public:
  Typesetter(const std::string& source, const TextStyle& style)
      : style(style), parsed(TagReader(source, style).parsed), text(parsed.text), language(LanguageOf(text)) {
    advances.assign(text.size(), 0);
    before.assign(text.size(), 0);
    after = before;
    const Font* font = nullptr;
    for (int begin = 0, i = 0; i <= int(text.size()); ++i) {
      const Font* next = i < int(text.size()) ? FontFor(i, font) : nullptr;
      if (i > begin && (next != font || parsed.looks[size_t(i)] != parsed.looks[size_t(begin)])) {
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
  const Look& LookOf(int i) const { return parsed.all[size_t(parsed.looks[size_t(i)])]; }

  std::vector<Line> Break(float room, bool& whole) const {  // room: 0 for no limit; whole: true if no word was split
    std::vector<Line> lines;
    int count = int(text.size()), begin = 0, lastBreak = -1, lastBreakInWord = -1;  // lastBreakInWord: within a katakana word
    float width = 0, widthAtBreak = 0, widthAtBreakInWord = 0, solidWidth = 0;      // solidWidth: without trailing blanks
    whole = true;
    auto end = [&](int at, float w) {
      lines.push_back({begin, at, w});
      begin = at;
      width = solidWidth = widthAtBreak = 0;
      lastBreak = lastBreakInWord = -1;
    };
    for (int i = 0; i < count; ++i) {
      if (text[size_t(i)] == U'\n') {
        end(i + 1, solidWidth);
        continue;
      }
      width += advances[size_t(i)];
      if (text[size_t(i)] != U' ') solidWidth = width;
      if (room > 0 && solidWidth > room + 0.001f && i > begin) {
        if (lastBreakInWord > lastBreak && widthAtBreak < room / 2) {  // otherwise the line would be too short
          lastBreak = lastBreakInWord;
          widthAtBreak = widthAtBreakInWord;
        }
        if (lastBreak > begin) {
          i = lastBreak - 1;
          end(lastBreak, widthAtBreak);
          continue;
        }
        whole = false;
        end(i, solidWidth - advances[size_t(i)]);
        --i;
        continue;
      }
      if (!breaks[size_t(i)]) continue;
      const bool isInWord = IsKatakana(text[size_t(i)]) && IsKatakana(text[size_t(i) + 1]);
      (isInWord ? lastBreakInWord : lastBreak) = i + 1;
      (isInWord ? widthAtBreakInWord : widthAtBreak) = solidWidth;
    }
    if (begin < count || lines.empty() || text.back() == U'\n') end(count, solidWidth);
    return lines;
  }

  const TextStyle& style;
  ParsedText parsed;
  const std::u32string& text;
  const std::string language;
  std::vector<ShapedGlyph> shapedGlyphs;
  std::vector<float> advances, before, after;  // of each character; before and after: blank space at its sides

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
  const Font* FontFor(int i, const Font* before) const {
    char32_t c = text[size_t(i)];
    bool neutral = c == U' ' || c == U'\n' || c == spritePlaceholder || c == 0x200B;
    return neutral && before ? before : &Fonts::For(style.font, LookOf(i).bold, c);
  }
  void Shape(const Font& font, int begin, int end) {
    const Look& look = LookOf(begin);
    const float scale = look.size * font.fit / font.unitsPerEm;
    if (!look.sprite.empty()) {
      shapedGlyphs.push_back({nullptr, 0, {0.05f, 0}, look.size, begin, {{0, -.1f * look.size}, {look.size, .85f * look.size}}});
      advances[size_t(begin)] = look.size * 1.02f;
      return;
    }
    hb_buffer_t* buffer = hb_buffer_create();
    hb_buffer_add_utf32(buffer, reinterpret_cast<const uint32_t*>(text.data()), int(text.size()), unsigned(begin), end - begin);
    hb_buffer_guess_segment_properties(buffer);
    hb_buffer_set_language(buffer,
        hb_language_from_string(language == "zh" ? "zh-hans"
                : language == "zt"               ? "zh-hant"
                                                 : language.c_str(),
            -1));
    hb_shape(font.shaper, buffer, nullptr, 0);
    unsigned count = 0;
    auto* infos = hb_buffer_get_glyph_infos(buffer, &count);
    auto* places = hb_buffer_get_glyph_positions(buffer, nullptr);
    for (unsigned i = 0; i < count; ++i) {
      const int character = int(infos[i].cluster);
      const char32_t c = text[size_t(character)];
      if (c == U'\n') continue;
      float& advance = advances[size_t(character)];
      hb_glyph_extents_t shape{};
      hb_font_get_glyph_extents(font.shaper, infos[i].codepoint, &shape);
      before[size_t(character)] = float(shape.x_bearing) * scale;
      // Digits keep their full width, so that they align in columns.
      if (c < U'0' || c > U'9') after[size_t(character)] = float(places[i].x_advance - shape.x_bearing - shape.width) * scale;
      const Box ink{Vector2(shape.x_bearing, shape.y_bearing + shape.height) * scale,
          Vector2(shape.x_bearing + shape.width, shape.y_bearing) * scale};
      const Vector2 offset(advance + float(places[i].x_offset) * scale, float(places[i].y_offset) * scale);
      shapedGlyphs.push_back({&font, infos[i].codepoint, offset, look.size * font.fit, character, ink});
      advance += float(places[i].x_advance) * scale;
    }
    hb_buffer_destroy(buffer);
  }
  void FindBreaks() {
    static const bool ready = (init_linebreak(), true);
    std::vector<char> marks(text.size() + 1);
    const std::string rules = language == "zt" ? "zh" : language;
    if (ready) set_linebreaks_utf32(reinterpret_cast<const utf32_t*>(text.data()), text.size(), rules.c_str(), marks.data());
    auto hangul = [](char32_t c) { return c >= 0xAC00 && c < 0xD7A4; };
    auto belongsToLast = [](char32_t c) {
      return std::u32string_view(U"をぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮヵヶー").find(c) != std::u32string_view::npos;
    };
    breaks.resize(text.size());
    for (size_t i = 0; i + 1 < text.size(); ++i)
      breaks[i] = marks[i] == LINEBREAK_ALLOWBREAK && !(hangul(text[i]) && hangul(text[i + 1])) &&  // Korean only breaks at blanks
          !belongsToLast(text[i + 1]) &&  // particles and small kana; older releases of the library allow breaks before them
          !(LookOf(int(i)).unbroken && LookOf(int(i) + 1).unbroken);
  }
  std::vector<bool> breaks;  // whether a line may end after the character
};

// Returns the offset that aligns the visible edge of a line: glyphs have blank space at their sides, particularly large ones.
float Overhang(const Typesetter& typesetter, const Line& line, float align) {
  int first = line.begin, last = line.end - 1;
  while (last > first && (typesetter.text[size_t(last)] == U' ' || typesetter.text[size_t(last)] == U'\n')) --last;
  return last < first ? 0 : typesetter.after[size_t(last)] * align - typesetter.before[size_t(first)] * (1 - align);
}

float MaxCharacterSize(const Typesetter& typesetter, const Line& line) {
  float tallest = 0;
  for (int i = line.begin; i < line.end; ++i) tallest = std::max(tallest, typesetter.LookOf(i).size);
  return tallest ? tallest : 1;
}

float LineDistance(const Typesetter& typesetter, const Line& line) {  // distance from the previous baseline, relative to the size
  const int above = line.begin - 1;                                   // the line break before the line may define the distance
  if (above >= 0 && typesetter.text[size_t(above)] == U'\n' && typesetter.LookOf(above).lineHeight)
    return typesetter.LookOf(above).lineHeight;
  float distance = 0;
  for (int i = line.begin; i < line.end; ++i) {
    const Look& look = typesetter.LookOf(i);
    distance = std::max(distance, look.lineHeight ? look.lineHeight : typesetter.style.lineHeight * look.size);
  }
  return distance ? distance : typesetter.style.lineHeight;
}

// Determines the font size and the lines, then positions the glyphs line by line.
class Composer {
 public:
  Composer(const std::string& source, const TextStyle& style, Vector2 room)
      : style(style), room(room), typesetter(source, style), cap(Fonts::First(style.font, style.bold).capHeight) {}

  RichText Compose() {
    if (typesetter.text.empty()) return {};
    result.fits = Fits(size = style.size);
    if (!result.fits && style.smallest > 0 && style.smallest < size) Shrink();
    if (style.wraps && HasLonelyEnd()) Balance();
    result.fontSize = size;
    result.lines = int(lines.size());
    result.size = Vector2(width, height) * size;

    pens.resize(typesetter.text.size());
    result.characters.resize(typesetter.text.size());
    for (auto& name : typesetter.parsed.links) result.links.push_back({name, {}});
    float baseline = room.y > 0 ? -(room.y - result.size.y) * (1 - style.align.y) : 0;
    for (auto& line : lines) {
      baseline -= (&line == &lines[0] ? cap * MaxCharacterSize(typesetter, line) : LineDistance(typesetter, line)) * size;
      SetLine(line, baseline);
    }
    AddGlyphs();
    return std::move(result);
  }

 private:
  bool Fits(float at) {  // breaks the text into lines for this size; true if they fit
    bool whole;
    lines = typesetter.Break(style.wraps ? room.x / at : 0, whole);
    height = cap * MaxCharacterSize(typesetter, lines[0]);
    width = 0;
    for (size_t i = 1; i < lines.size(); ++i) height += LineDistance(typesetter, lines[i]);
    for (auto& line : lines) width = std::max(width, line.width);
    return whole && (room.x <= 0 || width * at <= room.x + 0.01f) && (room.y <= 0 || height * at <= room.y + 0.01f);
  }

  void Shrink() {
    float low = style.smallest, high = size;
    for (int i = 0; i < 7; ++i) (Fits((low + high) / 2) ? low : high) = (low + high) / 2;
    result.fits = Fits(size = low);
  }

  // True if the last line is much shorter than the others, as with a single word. Japanese has no blanks, so half a word may be
  // left.
  bool HasLonelyEnd() const {
    constexpr size_t maxLines = 5;  // in longer texts, a short last line looks normal
    const float minShare = lines.size() > 2 ? .3f : typesetter.language == "ja" ? .6f : .4f;
    return lines.size() > 1 && lines.size() <= maxLines && lines.back().width < minShare * width &&
        (lines.size() == 2 || typesetter.text.find(U'\n') == typesetter.text.npos);
  }
  // Makes the lines as equal as possible without adding one. Keeps the old ones if a break would move from a blank into a word.
  void Balance() {
    bool whole;
    float low = width / 2, high = width;
    for (int i = 0; i < 8; ++i) {
      float middle = (low + high) / 2;
      (typesetter.Break(middle, whole).size() == lines.size() && whole ? high : low) = middle;
    }
    const auto isAtBlank = [this](const Line& line) { return typesetter.text[size_t(line.end - 1)] <= U' '; };
    std::vector<Line> even = typesetter.Break(high, whole);
    for (size_t i = 0; i + 1 < lines.size(); ++i)
      if (!isAtBlank(even[i]) && isAtBlank(lines[i])) return;
    lines = std::move(even);
  }

  void SetLine(const Line& line, float baseline) {
    float x = ((room.x > 0 ? room.x : result.size.x) - line.width * size) * style.align.x +
        Overhang(typesetter, line, style.align.x) * size;
    int end = line.end, link = -1;  // end: without trailing blanks
    while (end > line.begin && (typesetter.text[size_t(end - 1)] == U' ' || typesetter.text[size_t(end - 1)] == U'\n')) --end;
    bool underlined = false;
    for (int i = line.begin; i < line.end; ++i) {
      const Look& look = typesetter.LookOf(i);
      const float advance = typesetter.advances[size_t(i)] * size, base = baseline + look.rise * size;
      const Box box{{x, base - 0.24f * look.size * size}, {x + advance, base + (cap + 0.14f) * look.size * size}};
      const Box under{{x, base - 0.15f * size}, {x + advance, base - 0.08f * size}};
      pens[size_t(i)] = {x, base};
      if (typesetter.text[size_t(i)] != U'\n') result.characters[size_t(i)] = box;
      if (look.link >= 0 && i < end) Extend(result.links[size_t(look.link)].boxes, box, link == look.link);
      if (look.underline && i < end) {
        if (underlined) result.underlines.back().first = result.underlines.back().first.Around(under);
        else result.underlines.push_back({under, look.colour});
      }
      link = look.link;
      underlined = look.underline;
      x += advance;
    }
  }
  static void Extend(std::vector<Box>& boxes, const Box& box, bool last) {
    if (last) boxes.back() = boxes.back().Around(box);
    else boxes.push_back(box);
  }

  void AddGlyphs() {
    for (auto& shaped : typesetter.shapedGlyphs) {
      const Look& look = typesetter.LookOf(shaped.character);
      const Vector2 at = pens[size_t(shaped.character)] + shaped.offset * size;
      const Box ink{at + shaped.ink.min * size, at + shaped.ink.max * size};
      result.ink = result.glyphs.empty() ? ink : result.ink.Around(ink);
      result.glyphs.push_back({shaped.font, shaped.index, at, shaped.size * size, look.colour, look.sprite, shaped.character});
    }
  }

  const TextStyle& style;
  const Vector2 room;
  const Typesetter typesetter;
  const float cap;
  std::vector<Line> lines;
  float size = 0, width = 0, height = 0;  // width, height: relative to the size
  std::vector<Vector2> pens;
  RichText result;
};

}  // namespace

RichText RichText::Lay(const std::string& source, const TextStyle& style, Vector2 room) {
  return Composer(source, style, room).Compose();
}

}  // namespace engine
