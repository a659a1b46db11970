#pragma once
#include <vector>
#include "engine/text/Typesetter.h"

namespace engine {

// A line of a text. Lengths are relative to the font size.
struct TextLine {
  size_t begin;            // index of the first character
  size_t end;              // one past the last character
  float width;             // without trailing blanks
  float baselineDistance;  // from the previous line's baseline; for the first line, from the top of its capitals
};

struct TextLines {
  std::vector<TextLine> lines;
  bool keepsWords = true;  // false if a word was split, since it is longer than a line
  int splits = 0;          // full lines that end within a Japanese phrase; those that split a katakana word count twice
  float Width() const;     // width of the widest line
  float Height() const;    // from the top of the first line's capitals to the last baseline
};

// maxWidth: relative to the font size; 0: unlimited
// phraseLines: lines of Japanese texts end with a phrase, as long as the text takes no more lines than this; 0: they are filled
TextLines BreakLines(const Typesetter& text, float maxWidth, size_t phraseLines = 0);

}  // namespace engine
