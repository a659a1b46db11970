#include "engine/text/RichText.h"
#include <algorithm>
#include "engine/text/Typesetter.h"

namespace engine {

std::string RichText::language = "en";

namespace {

using Line = Typesetter::Line;

// Returns how far to move a line to the right, so that its visible edge is aligned: glyphs have blank space at their sides, which
// is visible in large texts. A share of the font size.
float EdgeShift(const Typesetter& typesetter, const Line& line, float align) {
  const int first = line.begin;
  int last = line.end - 1;
  while (last > first && typesetter.IsBlank(last)) --last;
  if (last < first) return 0;
  return typesetter.rightBearings[size_t(last)] * align - typesetter.leftBearings[size_t(first)] * (1 - align);
}

// Returns the greatest size in a line, relative to the font size; 1 for an empty line.
float MaxCharacterSize(const Typesetter& typesetter, const Line& line) {
  float maxSize = 0;
  for (int i = line.begin; i < line.end; ++i) maxSize = std::max(maxSize, typesetter.FormatOf(i).size);
  return maxSize ? maxSize : 1;
}

// Distance of the line from the previous baseline, relative to the font size. The line break between them may define it.
float LineDistance(const Typesetter& typesetter, const Line& line) {
  const int previous = line.begin - 1;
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
        capHeight(Fonts::Latin(style.font, style.bold).capHeight) {}

  RichText Compose() {
    if (typesetter.text.empty()) return {};
    size = style.size;
    result.fits = BreakFor(size);
    if (!result.fits && style.minSize > 0 && style.minSize < size) Shrink();
    if (style.wraps && HasShortLastLine()) Balance();
    result.fontSize = size;
    result.lineCount = int(lines.size());
    result.size = Vector2(width, height) * size;
    PositionLines();
    AddGlyphs();
    return std::move(result);
  }

 private:
  void PositionLines() {
    penPositions.resize(typesetter.text.size());
    result.characters.resize(typesetter.text.size());
    for (auto& name : typesetter.parsed.links) result.links.push_back({name, {}});
    const float unusedHeight = availableSize.y > 0 ? availableSize.y - result.size.y : 0;
    // Vertical position of the current line; begins at the upper edge of the text.
    float baseline = -unusedHeight * (1 - style.align.y);
    for (auto& line : lines) {
      const bool isFirst = &line == &lines[0];
      baseline -= (isFirst ? capHeight * MaxCharacterSize(typesetter, line) : LineDistance(typesetter, line)) * size;
      PositionLine(line, baseline);
    }
  }

  // Breaks the text into lines for this size: sets `lines`, `width` and `height`. Returns true if they fit.
  bool BreakFor(float fontSize) {
    const Typesetter::Lines broken = typesetter.BreakLines(style.wraps ? availableSize.x / fontSize : 0);
    lines = broken.lines;
    width = WidestLine();
    height = HeightOfLines();
    constexpr float tolerance = .01f;
    const bool fitsWidth = availableSize.x <= 0 || width * fontSize <= availableSize.x + tolerance;
    const bool fitsHeight = availableSize.y <= 0 || height * fontSize <= availableSize.y + tolerance;
    return broken.keepsWords && fitsWidth && fitsHeight;
  }

  float HeightOfLines() const {
    float sum = capHeight * MaxCharacterSize(typesetter, lines[0]);
    for (size_t i = 1; i < lines.size(); ++i) sum += LineDistance(typesetter, lines[i]);
    return sum;
  }

  float WidestLine() const {
    float widest = 0;
    for (auto& line : lines) widest = std::max(widest, line.width);
    return widest;
  }

  // Finds the largest size that fits, by bisection, or the minimum if none does.
  void Shrink() {
    float low = style.minSize;
    float high = size;
    for (int step = 0; step < 7; ++step) {
      const float middle = (low + high) / 2;
      if (BreakFor(middle)) low = middle;
      else high = middle;
    }
    size = low;
    result.fits = BreakFor(size);
  }

  // True if the last line is much shorter than the others, as with a single word. Texts with line breaks keep their lines.
  bool HasShortLastLine() const {
    constexpr size_t maxLines = 5;  // in longer texts, a short last line looks normal
    const bool hasParagraphs = typesetter.text.find(U'\n') != typesetter.text.npos;
    if (lines.size() < 2 || lines.size() > maxLines || hasParagraphs) return false;
    float minRatio = .3f;  // shortest last line that looks good, relative to the longest line
    // Japanese has no blanks, so the last line may contain half a word. It has to be longer than in other languages.
    if (lines.size() == 2) minRatio = typesetter.language == "ja" ? .6f : .4f;
    return lines.back().width < minRatio * width;
  }

  // Balances the widths of the lines without adding lines. Keeps the previous line breaks if the new ones would split a word.
  void Balance() {
    float low = width / 2, high = width;
    for (int i = 0; i < 8; ++i) {
      const float middle = (low + high) / 2;
      const Typesetter::Lines broken = typesetter.BreakLines(middle);
      if (broken.lines.size() == lines.size() && broken.keepsWords) high = middle;
      else low = middle;
    }
    const auto isAtBlank = [this](const Line& line) { return typesetter.text[size_t(line.end - 1)] <= U' '; };
    std::vector<Line> balanced = typesetter.BreakLines(high).lines;
    // The number of lines can grow even for the old width, since the width decides whether long katakana words are split.
    if (balanced.size() != lines.size()) return;
    for (size_t i = 0; i + 1 < lines.size(); ++i)
      if (!isAtBlank(balanced[i]) && isAtBlank(lines[i])) return;
    lines = std::move(balanced);
    width = WidestLine();
    height = HeightOfLines();  // may change if characters have different sizes
  }

  void PositionLine(const Line& line, float baseline) {
    const float availableWidth = availableSize.x > 0 ? availableSize.x : result.size.x;
    float x = (availableWidth - line.width * size) * style.align.x + EdgeShift(typesetter, line, style.align.x) * size;
    int visibleEnd = line.end;
    while (visibleEnd > line.begin && typesetter.IsBlank(visibleEnd - 1)) --visibleEnd;
    const CharacterFormat* previous = nullptr;
    for (int i = line.begin; i < line.end; ++i) {
      const CharacterFormat& format = typesetter.FormatOf(i);
      const Vector2 pen(x, baseline + format.verticalOffset * size);
      const float end = x + typesetter.advances[size_t(i)] * size;
      const Box box = CharacterBox(pen, end, format.size);
      penPositions[size_t(i)] = pen;
      if (typesetter.text[size_t(i)] != U'\n') result.characters[size_t(i)] = box;
      const bool isVisible = i < visibleEnd;
      if (format.link && isVisible) AddLinkBox(*format.link, box, /*continues=*/previous && previous->link == format.link);
      if (format.underline && isVisible) AddUnderline(pen, end, format.color, /*continues=*/previous && previous->underline);
      previous = &format;
      x = end;
    }
  }

  // The box for touches and selections: from the descenders to a little above the capitals.
  Box CharacterBox(Vector2 pen, float end, float characterSize) const {
    constexpr float descent = .24f, margin = .14f;  // shares of the character's size
    return {{pen.x, pen.y - descent * characterSize * size}, {end, pen.y + (capHeight + margin) * characterSize * size}};
  }

  // continues: the previous character belongs to the same link or underline, so its box is extended
  void AddLinkBox(int link, const Box& box, bool continues) {
    std::vector<Box>& boxes = result.links[size_t(link)].boxes;
    if (continues) boxes.back() = boxes.back().Union(box);
    else boxes.push_back(box);
  }

  void AddUnderline(Vector2 pen, float end, std::optional<Color> color, bool continues) {
    constexpr float top = .08f, bottom = .15f;  // distances from the baseline, shares of the font size
    const Box line{{pen.x, pen.y - bottom * size}, {end, pen.y - top * size}};
    if (continues) result.underlines.back().box = result.underlines.back().box.Union(line);
    else result.underlines.push_back({line, color});
  }

  void AddGlyphs() {
    for (auto& shaped : typesetter.shapedGlyphs) {
      const CharacterFormat& format = typesetter.FormatOf(shaped.character);
      const Vector2 position = penPositions[size_t(shaped.character)] + shaped.offset * size;
      const Box ink{position + shaped.ink.min * size, position + shaped.ink.max * size};
      result.ink = result.glyphs.empty() ? ink : result.ink.Union(ink);
      result.glyphs.push_back({.font = shaped.font,
          .index = shaped.index,
          .position = position,
          .size = shaped.size * size,
          .color = format.color,
          .sprite = format.sprite,
          .character = shaped.character});
    }
  }

  const TextStyle& style;
  const Vector2 availableSize;
  const Typesetter typesetter;
  const float capHeight;
  std::vector<Line> lines;
  float size = 0;    // font size
  float width = 0;   // width of the text, relative to the font size
  float height = 0;  // height of the text, relative to the font size
  std::vector<Vector2> penPositions;
  RichText result;
};

}  // namespace

RichText RichText::Layout(const std::string& source, const TextStyle& style, Vector2 availableSize) {
  return Composer(source, style, availableSize).Compose();
}

}  // namespace engine
