#pragma once
#include "engine/core/EnumNames.h"
#include "engine/core/Maths.h"
#include "engine/text/Fonts.h"

namespace engine {

ENUM(eLetters, AsWritten, Upper, Lower);

// The typography of a text. Lengths are in units of the interface.
struct TextStyle {
  eFont font = eFont::Body;
  float size = 32;
  float minSize = 0;         // above 0: the size is reduced down to this until the text fits
  float lineHeight = 1.25f;  // share of the size
  float spacing = 0;         // additional space between characters, share of the size
  bool bold = false;
  eLetters letters = eLetters::AsWritten;
  bool wraps = true;    // long lines continue on the next line
  bool tags = true;     // evaluates <b>, <color=#FFCC00> and others; see TagReader.h
  Vector2 align{0, 1};  // place of the text in the available space: {0, 0} is the bottom left, {1, 1} the top right
  bool operator==(const TextStyle&) const = default;
};

}  // namespace engine
