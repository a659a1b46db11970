#pragma once
#include <string_view>
#include <vector>
#include "engine/interface/Drawing.h"

namespace content {

// Capitals, digits and full stops, drawn with a constant stroke. Small letters become capitals, all other characters a blank. A
// letter is up to 10 units wide and 14 high.
struct Lettering {
  static constexpr float letterHeight = 14;

  // ---- style
  float size = 1;          // factor on all measures of the letters, also on thickness and space
  float thickness = 2.6f;  // of the strokes
  float lean = 0;          // slant: how far the top of a letter is shifted to the right, for each unit of height
  float space = 5;         // between letters
  float blur = 0;          // in units of the drawing, independent of `size`

  // ---- measures of a word in units of the drawing, including the strokes' thickness and the slant
  float Width(std::string_view word) const;
  float Height() const { return (letterHeight + thickness) * size; }

  void Write(engine::Drawing& d, std::string_view word, engine::Vector2 topLeft, const engine::Paint& paint) const;
  // Returns the strokes of a word, for callers that move them before they draw them.
  std::vector<engine::Path> Paths(std::string_view word, engine::Vector2 topLeft) const;
  // Returns the points of each stroke of a letter, for callers that draw it in another way. The origin is the letter's top left,
  // and y points down. The style has no effect; a blank has no strokes.
  static std::vector<std::vector<engine::Vector2>> Strokes(char letter);
};

}  // namespace content
