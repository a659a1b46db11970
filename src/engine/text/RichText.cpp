#include "engine/text/RichText.h"
#include <algorithm>
#include "engine/text/FittedLines.h"

namespace engine {

std::string RichText::language = "en";

namespace {

// Places the characters of a text line by line, then their glyphs.
class Composer {
 public:
  Composer(const Typesetter& text, Vector2 availableSize)
      : text(text), availableSize(availableSize), fitted(FitLines(text, availableSize)), fontSize(fitted.fontSize) {}

  RichText Compose() {
    result.size = Vector2(fitted.Width(), fitted.Height()) * fontSize;
    result.fontSize = fontSize;
    result.lineCount = int(fitted.lines.size());
    result.fits = fitted.fits;
    PlaceLines();
    AddGlyphs();
    return std::move(result);
  }

 private:
  // ---- characters

  void PlaceLines() {
    penPositions.resize(text.characters.size());
    result.characters.resize(text.characters.size());
    for (const std::string& id : text.parsed.links) result.links.push_back({.id = id});

    const float unusedHeight = availableSize.y > 0 ? availableSize.y - result.size.y : 0;
    float y = -unusedHeight * (1 - text.style.align.y);  // top of the text, then the baseline of the current line
    for (const TextLine& line : fitted.lines) {
      y -= line.baselineDistance * fontSize;
      PlaceLine(line, y);
    }
  }

  void PlaceLine(const TextLine& line, float baseline) {
    const size_t visibleEnd = VisibleEnd(line);
    float x = LeftEnd(line, visibleEnd);
    for (size_t i = line.begin; i < line.end; ++i) {
      const Typesetter::Character& character = text.characters[i];
      const Vector2 pen(x, baseline + character.format->verticalOffset * fontSize);
      x += character.advance * fontSize;
      penPositions[i] = pen;
      if (character.code != U'\n') result.characters[i] = CharacterBox(pen, x, character.format->size);
      if (i >= visibleEnd) continue;
      const CharacterFormat* previous = i > line.begin ? text.characters[i - 1].format : nullptr;
      if (character.format->link) AddToLink(i, previous);
      if (character.format->underline) AddUnderline(i, x, previous);
    }
  }

  // Returns the end of the line without trailing blanks.
  size_t VisibleEnd(const TextLine& line) const {
    size_t end = line.end;
    while (end > line.begin && text.characters[end - 1].IsBlank()) --end;
    return end;
  }

  // Returns where the line begins, according to the alignment. It refers to the visible edges of the glyphs: the blank space at
  // their sides would be noticeable in large texts.
  float LeftEnd(const TextLine& line, size_t visibleEnd) const {
    const float align = text.style.align.x;
    const float availableWidth = availableSize.x > 0 ? availableSize.x : result.size.x;
    const float left = (availableWidth - line.width * fontSize) * align;
    if (visibleEnd == line.begin) return left;
    const float leftBearing = text.characters[line.begin].leftBearing;
    const float rightBearing = text.characters[visibleEnd - 1].rightBearing;
    return left + (rightBearing * align - leftBearing * (1 - align)) * fontSize;
  }

  // Returns the area for touches and selections: from the descenders to a little above the capitals.
  Box CharacterBox(Vector2 pen, float right, float characterSize) const {
    constexpr float descent = .24f, margin = .14f;  // shares of the character's size
    return {
        {pen.x, pen.y - descent * characterSize * fontSize}, {right, pen.y + (text.capHeight + margin) * characterSize * fontSize}};
  }

  // ---- links and underlines. previous: format of the previous character in the line; null for the first one

  void AddToLink(size_t index, const CharacterFormat* previous) {
    const std::optional<int>& link = text.characters[index].format->link;
    std::vector<Box>& boxes = result.links[size_t(*link)].boxes;
    const bool continues = previous && previous->link == link;
    if (continues) boxes.back() = boxes.back().Union(result.characters[index]);
    else boxes.push_back(result.characters[index]);
  }

  void AddUnderline(size_t index, float right, const CharacterFormat* previous) {
    constexpr float top = .08f, bottom = .15f;  // distances below the baseline, shares of the font size
    const Vector2 pen = penPositions[index];
    const Box box{{pen.x, pen.y - bottom * fontSize}, {right, pen.y - top * fontSize}};
    const bool continues = previous && previous->underline;
    if (continues) result.underlines.back().box = result.underlines.back().box.Union(box);
    else result.underlines.push_back({.box = box, .color = text.characters[index].format->color});
  }

  // ---- glyphs

  void AddGlyphs() {
    for (const Typesetter::Glyph& glyph : text.glyphs) {
      const CharacterFormat& format = *text.characters[glyph.character].format;
      const Vector2 position = penPositions[glyph.character] + glyph.offset * fontSize;
      const Box ink{position + glyph.ink.min * fontSize, position + glyph.ink.max * fontSize};
      result.ink = result.glyphs.empty() ? ink : result.ink.Union(ink);
      result.glyphs.push_back({.font = glyph.font,
          .index = glyph.index,
          .position = position,
          .size = glyph.size * fontSize,
          .color = format.color,
          .sprite = format.sprite,
          .character = int(glyph.character)});
    }
  }

  const Typesetter& text;
  const Vector2 availableSize;
  const FittedLines fitted;
  const float fontSize;
  std::vector<Vector2> penPositions;  // of the characters
  RichText result;
};

}  // namespace

RichText RichText::Layout(const std::string& source, const TextStyle& style, Vector2 availableSize) {
  const Typesetter text(source, style);
  if (text.characters.empty()) return {};
  return Composer(text, availableSize).Compose();
}

}  // namespace engine
