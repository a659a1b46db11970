#include "engine/text/LineBreaker.h"
#include <algorithm>
#include <span>

namespace engine {

float TextLines::Width() const {
  float widest = 0;
  for (const TextLine& line : lines) widest = std::max(widest, line.width);
  return widest;
}

float TextLines::Height() const {
  float sum = 0;
  for (const TextLine& line : lines) sum += line.baselineDistance;
  return sum;
}

namespace {

// Returns the greatest size of the characters in a line, relative to the font size; 1 for an empty line.
float MaxCharacterSize(std::span<const Typesetter::Character> line) {
  float maxSize = 0;
  for (const auto& character : line) maxSize = std::max(maxSize, character.format->size);
  return maxSize ? maxSize : 1;
}

// Returns the distance from the previous baseline; for the first line, from the top of its capitals.
float BaselineDistance(const Typesetter& text, size_t begin, size_t end) {
  const std::span line(text.characters.begin() + long(begin), text.characters.begin() + long(end));
  if (begin == 0) return text.capHeight * MaxCharacterSize(line);

  const Typesetter::Character& previous = text.characters[begin - 1];
  const bool isAfterBreak = previous.code == U'\n';  // the format of the line break may define the distance
  if (isAfterBreak && previous.format->lineHeight) return *previous.format->lineHeight;

  float distance = 0;
  for (const auto& character : line)
    distance = std::max(distance, character.format->lineHeight.value_or(text.style.lineHeight * character.format->size));
  return distance ? distance : text.style.lineHeight;
}

bool IsKatakana(char32_t c) { return (c >= U'ァ' && c <= U'ヺ') || c == U'ー'; }
bool IsHiragana(char32_t c) { return c >= U'ぁ' && c <= U'ゖ'; }

// Returns true if a Japanese phrase ends between two characters. Japanese has no blanks, but most phrases end with a particle or an
// ending in hiragana, and begin with another script.
bool EndsPhrase(char32_t c, char32_t next) {
  constexpr std::u32string_view always = U"を、。!?・ \u200B";
  constexpr std::u32string_view beforeOtherScripts = U"のでにはがとてもへやるうくつぶむたいなだらばずど";
  const auto contains = [&](std::u32string_view characters) { return characters.find(c) != characters.npos; };
  return contains(always) || (contains(beforeOtherScripts) && !IsHiragana(next));
}

// Goes through a text and ends a line when the next character doesn't fit any more.
class LineBreaker {
 public:
  LineBreaker(const Typesetter& text, float maxWidth, size_t phraseLines, size_t begin = 0)
      : text(text), maxWidth(maxWidth), phraseLines(phraseLines), line{.begin = begin} {}

  TextLines Break() {
    while (line.next < text.characters.size()) {
      const Typesetter::Character& next = text.characters[line.next];
      if (next.code == U'\n') EndLine({line.next + 1, line.visibleWidth});
      else if (Fits(next)) Add(next);
      else EndFullLine();
    }
    EndLine({line.next, line.visibleWidth});  // the last line, which is empty after a line break at the end of the text
    return std::move(result);
  }

 private:
  struct Place {  // where a line may end
    size_t end;   // index of the next line's first character
    float width;  // width of the line if it ends there, without trailing blanks
  };

  // The line that is being filled.
  struct CurrentLine {
    size_t begin = 0;
    size_t next = begin;     // index of the character after those that the line has so far
    float width = 0;         // width of the line so far
    float visibleWidth = 0;  // the same without trailing blanks
    // The latest places where the line may be broken; the start of the line if there is none.
    Place lastBreak{begin, 0};
    Place lastBreakInWord{begin, 0};  // within a katakana word
    Place lastPhraseEnd{begin, 0};    // after a Japanese phrase
  };

  bool Fits(const Typesetter::Character& next) const {
    constexpr float tolerance = .001f;
    const float newWidth = next.IsBlank() ? line.visibleWidth : line.width + next.advance;
    const bool isFirst = line.next == line.begin;  // each line has at least one character
    return isFirst || maxWidth <= 0 || newWidth <= maxWidth + tolerance;
  }

  void Add(const Typesetter::Character& next) {
    line.width += next.advance;
    if (!next.IsBlank()) line.visibleWidth = line.width;
    ++line.next;
    if (!next.canBreakAfter) return;
    const bool isInKatakanaWord = IsKatakana(next.code) && IsKatakana(text.characters[line.next].code);
    Place& lastPlace = isInKatakanaWord ? line.lastBreakInWord : line.lastBreak;
    lastPlace = {line.next, line.visibleWidth};
    if (EndsPhrase(next.code, text.characters[line.next].code)) line.lastPhraseEnd = lastPlace;
  }

  // Returns true if the line is at least half full with its whole phrases, and the rest fits into the remaining lines.
  bool CanEndWithPhrase() const {
    if (!phraseLines || line.lastPhraseEnd.width < maxWidth / 2) return false;
    const TextLines rest = LineBreaker(text, maxWidth, 0, line.lastPhraseEnd.end).Break();
    return result.lines.size() + 1 + rest.lines.size() <= phraseLines;
  }

  // A katakana word is only split if the line would otherwise be less than half full. Other words are split if they fill the line.
  void EndFullLine() {
    if (CanEndWithPhrase()) return EndLine(line.lastPhraseEnd);
    ++result.splits;
    const bool canSplitKatakana = line.lastBreakInWord.end > line.lastBreak.end;
    const bool isLessThanHalfFull = line.lastBreak.width < maxWidth / 2;
    if (canSplitKatakana && isLessThanHalfFull) {
      ++result.splits;
      return EndLine(line.lastBreakInWord);
    }
    if (line.lastBreak.end > line.begin) return EndLine(line.lastBreak);
    result.keepsWords = false;
    EndLine({line.next, line.visibleWidth});
  }

  void EndLine(Place at) {
    result.lines.push_back(
        {.begin = line.begin, .end = at.end, .width = at.width, .baselineDistance = BaselineDistance(text, line.begin, at.end)});
    line = {.begin = at.end};
  }

  const Typesetter& text;
  const float maxWidth;
  const size_t phraseLines;
  CurrentLine line;
  TextLines result;
};

}  // namespace

TextLines BreakLines(const Typesetter& text, float maxWidth, size_t phraseLines) {
  return LineBreaker(text, maxWidth, phraseLines).Break();
}

}  // namespace engine
