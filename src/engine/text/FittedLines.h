#pragma once
#include "engine/text/LineBreaker.h"

namespace engine {

// The lines of a text in a certain font size.
struct FittedLines : TextLines {
  float fontSize = 0;
  bool fits = false;  // true if the text fits into the available space without splitting a word
};

// Chooses the font size and the lines for a text: shrinks it if the style allows that, and avoids a short last line.
// availableSize: in units of the interface; 0 for an unlimited width or height
FittedLines FitLines(const Typesetter& text, Vector2 availableSize);

}  // namespace engine
