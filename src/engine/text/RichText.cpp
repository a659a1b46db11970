#include "engine/text/RichText.h"
#include <hb.h>
#include <linebreak.h>
#include <algorithm>
#include <cstdlib>
#include "engine/core/Text.h"
#include "engine/interface/Colours.h"

namespace engine {

std::string RichText::language = "en";

static constexpr char32_t placeForSprite = 0xFFFC;

namespace {

// What the tags around a character say. Sizes and offsets are shares of the text's size.
struct Look {
  float size = 1, rise = 0, lineHeight = 0;
  bool bold = false, underline = false, unbroken = false;
  eLetters letters = eLetters::AsWritten;
  std::optional<Colour> colour;
  int link = -1;
  std::string sprite;
};

struct Marked {
  std::u32string text;
  std::vector<int> looks;  // for each character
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
      if (marked.all.back().letters == eLetters::Upper) part = ToUpper(part);
      if (marked.all.back().letters == eLetters::Lower) part = ToLower(part);
      for (std::string_view rest = part; !rest.empty();) Add(TakeCharacter(rest));
      i = next;
    }
  }
  Marked marked;

 private:
  void Add(char32_t c) {
    if (c == U'ß' && marked.all.back().letters == eLetters::Upper) {
      Add(U'S');
      c = U'S';
    }
    marked.text.push_back(c);
    marked.looks.push_back(int(marked.all.size()) - 1);
  }
  bool Tag(const std::string& tag) {
    static const std::string_view known[] = {
        "b", "u", "color", "size", "sub", "sup", "link", "uppercase", "lowercase", "line-height", "voffset", "nobr"};
    bool closes = tag.starts_with('/');
    std::string name = tag.substr(closes, tag.find_first_of("= ", closes) - closes), value;
    if (size_t is = tag.find_first_of("= "); is != tag.npos) value = tag.substr(is + 1);  // <color #FFFFFF> will do too
    std::erase(value, '"');
    if (name == "br") {
      Add(U'\n');
      return true;
    }
    if (name == "sprite") {
      open.push_back({name, value});
      Restyle();
      Add(placeForSprite);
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
        marked.links.push_back(value);
        value = std::to_string(marked.links.size() - 1);
      }
      open.push_back({name, value});
    }
    Restyle();
    return true;
  }
  float Share(const std::string& value, float of) const {  // "120%", "0.5em" or units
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
    marked.all.push_back(look);
  }
  const TextStyle& style;
  std::vector<std::pair<std::string, std::string>> open;
};

struct Piece {
  const Font* font;  // ink: around the pen
  uint32_t index;
  Vector2 offset;
  float size;
  int character;
  Box ink;
};
struct Line {
  int begin, end;
  float width;
};

// Shapes once at size 1; every size after that is a multiplication.
class Setter {
 public:
  Setter(const std::string& source, const TextStyle& style)
      : style(style), marked(TagReader(source, style).marked), text(marked.text), language(LanguageOf(text)) {
    advances.assign(text.size(), 0);
    before.assign(text.size(), 0);
    after = before;
    const Font* font = nullptr;
    for (int begin = 0, i = 0; i <= int(text.size()); ++i) {
      const Font* next = i < int(text.size()) ? FontFor(i, font) : nullptr;
      if (i > begin && (next != font || marked.looks[size_t(i)] != marked.looks[size_t(begin)])) {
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
  const Look& LookOf(int i) const { return marked.all[size_t(marked.looks[size_t(i)])]; }

  std::vector<Line> Break(float room, bool& whole) const {  // room: 0 for no limit; whole: no word was torn
    std::vector<Line> lines;
    int count = int(text.size()), begin = 0, allowed = -1, inWord = -1;  // the last: within a Japanese word of foreign origin
    float width = 0, atAllowed = 0, atInWord = 0, solid = 0;             // solid: without the blanks at the end
    whole = true;
    auto end = [&](int at, float w) {
      lines.push_back({begin, at, w});
      begin = at;
      width = solid = atAllowed = 0;
      allowed = inWord = -1;
    };
    for (int i = 0; i < count; ++i) {
      if (text[size_t(i)] == U'\n') {
        end(i + 1, solid);
        continue;
      }
      width += advances[size_t(i)];
      if (text[size_t(i)] != U' ') solid = width;
      if (room > 0 && solid > room + 0.001f && i > begin) {
        if (inWord > allowed && atAllowed < room / 2) {  // else the line would be too short
          allowed = inWord;
          atAllowed = atInWord;
        }
        if (allowed > begin) {
          i = allowed - 1;
          end(allowed, atAllowed);
          continue;
        }
        whole = false;
        end(i, solid - advances[size_t(i)]);
        --i;
        continue;
      }
      if (!breaks[size_t(i)]) continue;
      const bool isInWord = IsKatakana(text[size_t(i)]) && IsKatakana(text[size_t(i) + 1]);
      (isInWord ? inWord : allowed) = i + 1;
      (isInWord ? atInWord : atAllowed) = solid;
    }
    if (begin < count || lines.empty() || text.back() == U'\n') end(count, solid);
    return lines;
  }

  const TextStyle& style;
  Marked marked;
  const std::u32string& text;
  const std::string language;
  std::vector<Piece> pieces;
  std::vector<float> advances, before, after;  // of each character; the last two: blank at its sides

 private:
  static bool IsKatakana(char32_t c) { return (c > 0x30A0 && c < 0x30FB) || c == U'ー'; }
  // A Japanese or Korean text among others is set by its own rules.
  static std::string LanguageOf(const std::u32string& text) {
    for (char32_t c : text) {
      if (c >= 0x3041 && c < 0x3100) return "ja";
      if (c >= 0xAC00 && c < 0xD7A4) return "ko";
    }
    return RichText::language;
  }
  const Font* FontFor(int i, const Font* before) const {
    char32_t c = text[size_t(i)];
    bool neutral = c == U' ' || c == U'\n' || c == placeForSprite || c == 0x200B;
    return neutral && before ? before : &Fonts::For(style.font, LookOf(i).bold, c);
  }
  void Shape(const Font& font, int begin, int end) {
    const Look& look = LookOf(begin);
    const float scale = look.size * font.fit / font.unitsPerEm;
    if (!look.sprite.empty()) {
      pieces.push_back({nullptr, 0, {0.05f, 0}, look.size, begin, {{0, -.1f * look.size}, {look.size, .85f * look.size}}});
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
      // figures stand in columns
      if (c < U'0' || c > U'9') after[size_t(character)] = float(places[i].x_advance - shape.x_bearing - shape.width) * scale;
      const Box ink{Vector2(shape.x_bearing, shape.y_bearing + shape.height) * scale,
          Vector2(shape.x_bearing + shape.width, shape.y_bearing) * scale};
      const Vector2 offset(advance + float(places[i].x_offset) * scale, float(places[i].y_offset) * scale);
      pieces.push_back({&font, infos[i].codepoint, offset, look.size * font.fit, character, ink});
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
      breaks[i] = marks[i] == LINEBREAK_ALLOWBREAK && !(hangul(text[i]) && hangul(text[i + 1])) &&  // Korean breaks at blanks
          !belongsToLast(text[i + 1]) &&  // a particle, or a small kana: older releases of the library begin lines with it
          !(LookOf(int(i)).unbroken && LookOf(int(i) + 1).unbroken);
  }
  std::vector<bool> breaks;  // after this character
};

// Large letters have wide blank sides. What the eye takes for the edge is the ink, so the line moves by this.
float Overhang(const Setter& setter, const Line& line, float align) {
  int first = line.begin, last = line.end - 1;
  while (last > first && (setter.text[size_t(last)] == U' ' || setter.text[size_t(last)] == U'\n')) --last;
  return last < first ? 0 : setter.after[size_t(last)] * align - setter.before[size_t(first)] * (1 - align);
}

float Tallest(const Setter& setter, const Line& line) {
  float tallest = 0;
  for (int i = line.begin; i < line.end; ++i) tallest = std::max(tallest, setter.LookOf(i).size);
  return tallest ? tallest : 1;
}

float Step(const Setter& setter, const Line& line) {  // from the baseline above, share of the size
  const int above = line.begin - 1;                   // the break between them may tell it
  if (above >= 0 && setter.text[size_t(above)] == U'\n' && setter.LookOf(above).lineHeight) return setter.LookOf(above).lineHeight;
  float step = 0;
  for (int i = line.begin; i < line.end; ++i) {
    const Look& look = setter.LookOf(i);
    step = std::max(step, look.lineHeight ? look.lineHeight : setter.style.lineHeight * look.size);
  }
  return step ? step : setter.style.lineHeight;
}

// From shaped characters to places: finds size and lines, then sets line after line.
class Composer {
 public:
  Composer(const std::string& source, const TextStyle& style, Vector2 room)
      : style(style), room(room), setter(source, style), cap(Fonts::First(style.font, style.bold).capHeight) {}

  RichText Compose() {
    if (setter.text.empty()) return {};
    result.fits = Fits(size = style.size);
    if (!result.fits && style.smallest > 0 && style.smallest < size) Shrink();
    if (style.wraps && HasLonelyEnd()) Balance();
    result.fontSize = size;
    result.lines = int(lines.size());
    result.size = Vector2(width, height) * size;

    pens.resize(setter.text.size());
    result.characters.resize(setter.text.size());
    for (auto& name : setter.marked.links) result.links.push_back({name, {}});
    float baseline = room.y > 0 ? -(room.y - result.size.y) * (1 - style.align.y) : 0;
    for (auto& line : lines) {
      baseline -= (&line == &lines[0] ? cap * Tallest(setter, line) : Step(setter, line)) * size;
      SetLine(line, baseline);
    }
    TakeGlyphs();
    return std::move(result);
  }

 private:
  bool Fits(float at) {  // breaks the lines for this size
    bool whole;
    lines = setter.Break(style.wraps ? room.x / at : 0, whole);
    height = cap * Tallest(setter, lines[0]);
    width = 0;
    for (size_t i = 1; i < lines.size(); ++i) height += Step(setter, lines[i]);
    for (auto& line : lines) width = std::max(width, line.width);
    return whole && (room.x <= 0 || width * at <= room.x + 0.01f) && (room.y <= 0 || height * at <= room.y + 0.01f);
  }

  void Shrink() {
    float low = style.smallest, high = size;
    for (int i = 0; i < 7; ++i) (Fits((low + high) / 2) ? low : high) = (low + high) / 2;
    result.fits = Fits(size = low);
  }

  // A lonely word in the last line. Japanese has no blanks: what is left may be half a word.
  bool HasLonelyEnd() const {
    constexpr size_t most = 5;  // lines; in longer texts nobody minds
    const float least = lines.size() > 2 ? .3f : setter.language == "ja" ? .6f : .4f;
    return lines.size() > 1 && lines.size() <= most && lines.back().width < least * width &&
        (lines.size() == 2 || setter.text.find(U'\n') == setter.text.npos);
  }
  // As narrow as so many lines allow. A break at a blank becomes none inside a word.
  void Balance() {
    bool whole;
    float low = width / 2, high = width;
    for (int i = 0; i < 8; ++i) {
      float middle = (low + high) / 2;
      (setter.Break(middle, whole).size() == lines.size() && whole ? high : low) = middle;
    }
    const auto isAtBlank = [this](const Line& line) { return setter.text[size_t(line.end - 1)] <= U' '; };
    std::vector<Line> even = setter.Break(high, whole);
    for (size_t i = 0; i + 1 < lines.size(); ++i)
      if (!isAtBlank(even[i]) && isAtBlank(lines[i])) return;
    lines = std::move(even);
  }

  void SetLine(const Line& line, float baseline) {
    float x =
        ((room.x > 0 ? room.x : result.size.x) - line.width * size) * style.align.x + Overhang(setter, line, style.align.x) * size;
    int end = line.end, link = -1;  // end: before the blanks
    while (end > line.begin && (setter.text[size_t(end - 1)] == U' ' || setter.text[size_t(end - 1)] == U'\n')) --end;
    bool underlined = false;
    for (int i = line.begin; i < line.end; ++i) {
      const Look& look = setter.LookOf(i);
      const float advance = setter.advances[size_t(i)] * size, base = baseline + look.rise * size;
      const Box box{{x, base - 0.24f * look.size * size}, {x + advance, base + (cap + 0.14f) * look.size * size}};
      const Box under{{x, base - 0.15f * size}, {x + advance, base - 0.08f * size}};
      pens[size_t(i)] = {x, base};
      if (setter.text[size_t(i)] != U'\n') result.characters[size_t(i)] = box;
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

  void TakeGlyphs() {
    for (auto& piece : setter.pieces) {
      const Look& look = setter.LookOf(piece.character);
      const Vector2 at = pens[size_t(piece.character)] + piece.offset * size;
      const Box ink{at + piece.ink.min * size, at + piece.ink.max * size};
      result.ink = result.glyphs.empty() ? ink : result.ink.Around(ink);
      result.glyphs.push_back({piece.font, piece.index, at, piece.size * size, look.colour, look.sprite, piece.character});
    }
  }

  const TextStyle& style;
  const Vector2 room;
  const Setter setter;
  const float cap;
  std::vector<Line> lines;
  float size = 0, width = 0, height = 0;  // the last two as shares of the size
  std::vector<Vector2> pens;
  RichText result;
};

}  // namespace

RichText RichText::Lay(const std::string& source, const TextStyle& style, Vector2 room) {
  return Composer(source, style, room).Compose();
}

}  // namespace engine
