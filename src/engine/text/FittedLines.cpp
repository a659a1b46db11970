#include "engine/text/FittedLines.h"
#include <climits>

namespace engine {

static FittedLines LinesFor(const Typesetter& text, float fontSize, Vector2 availableSize) {
  constexpr float tolerance = .01f;
  const float maxWidth = text.style.wraps ? availableSize.x / fontSize : 0;
  FittedLines result{BreakLines(text, maxWidth)};
  const bool fitsWidth = availableSize.x <= 0 || result.Width() * fontSize <= availableSize.x + tolerance;
  const bool fitsHeight = availableSize.y <= 0 || result.Height() * fontSize <= availableSize.y + tolerance;
  result.fontSize = fontSize;
  result.fits = result.keepsWords && fitsWidth && fitsHeight;
  return result;
}

// Finds the largest font size that fits, by bisection; the style's minimum if none does.
static float LargestFittingSize(const Typesetter& text, Vector2 availableSize) {
  float low = text.style.minSize;
  float high = text.style.size;
  for (int step = 0; step < 7; ++step) {
    const float middle = (low + high) / 2;
    if (LinesFor(text, middle, availableSize).fits) low = middle;
    else high = middle;
  }
  return low;
}

// ---- the last line

// Returns true if the last line is much shorter than the others, as with a single word. Texts with line breaks keep their lines.
static bool HasShortLastLine(const Typesetter& text, const TextLines& current) {
  constexpr size_t maxLines = 5;  // in longer texts, a short last line looks normal
  const size_t count = current.lines.size();
  const bool hasParagraphs = text.parsed.text.find(U'\n') != std::u32string::npos;
  if (count < 2 || count > maxLines || hasParagraphs) return false;

  float minRatio = .3f;  // shortest last line that looks good, relative to the longest line
  // Japanese has no blanks, so the last line may contain half a word. It has to be longer than in other languages.
  if (count == 2) minRatio = text.language == "ja" ? .6f : .4f;
  return current.lines.back().width < minRatio * current.Width();
}

// Finds the smallest width at which the text has the same number of lines, by bisection.
static float SmallestWidth(const Typesetter& text, const TextLines& current) {
  float low = current.Width() / 2;
  float high = current.Width();
  for (int step = 0; step < 8; ++step) {
    const float middle = (low + high) / 2;
    const TextLines narrower = BreakLines(text, middle);
    if (narrower.lines.size() == current.lines.size() && narrower.keepsWords) high = middle;
    else low = middle;
  }
  return high;
}

// Balances the widths of the lines without adding lines. Keeps the previous line breaks if the new ones would split a word.
static void Balance(const Typesetter& text, TextLines& current) {
  const std::vector<TextLine> balanced = BreakLines(text, SmallestWidth(text, current)).lines;
  // The number of lines can grow even for the old width, since the width decides whether long katakana words are split.
  if (balanced.size() != current.lines.size()) return;

  const auto endsAtBlank = [&](const TextLine& line) { return text.characters[line.end - 1].IsBlank(); };
  for (size_t i = 0; i + 1 < balanced.size(); ++i)
    if (endsAtBlank(current.lines[i]) && !endsAtBlank(balanced[i])) return;
  current.lines = balanced;
}

// ---- Japanese phrases

// Ends as many lines as possible with a phrase, without adding lines. Changes their widths as little as possible.
static void KeepPhrases(const Typesetter& text, float maxWidth, TextLines& current) {
  constexpr int steps = 8;
  const float minWidth = current.Width();
  const size_t count = current.lines.size();
  int fewestSplits = INT_MAX;
  for (int step = 0; step <= steps && fewestSplits > 0; ++step) {
    const float width = minWidth + (maxWidth - minWidth) * float(step) / steps;
    const TextLines candidate = BreakLines(text, width, count);
    if (candidate.lines.size() != count || candidate.splits >= fewestSplits) continue;
    fewestSplits = candidate.splits;
    current.lines = candidate.lines;
  }
}

FittedLines FitLines(const Typesetter& text, Vector2 availableSize) {
  const TextStyle& style = text.style;
  FittedLines result = LinesFor(text, style.size, availableSize);
  const bool canShrink = style.minSize > 0 && style.minSize < style.size;
  if (!result.fits && canShrink) result = LinesFor(text, LargestFittingSize(text, availableSize), availableSize);
  if (style.wraps && HasShortLastLine(text, result)) Balance(text, result);
  const bool canSplitPhrases = style.wraps && availableSize.x > 0 && result.lines.size() > 1;
  if (canSplitPhrases && text.language == "ja") KeepPhrases(text, availableSize.x / result.fontSize, result);
  return result;
}

}  // namespace engine
