#pragma once
#include <string_view>
#include <vector>
#include "engine/interface/Drawing.h"

namespace content {

// Capitals, digits and full stops, drawn with a constant stroke. Small letters become capitals, all other characters a blank. A
// letter is up to 10 units wide and 14 high.
struct Lettering {
  static constexpr float letterHeight = 14;
  float size = 1;                            // factor on all measures of the letters, also on thickness and space
  float thickness = 2.6f;                    // thickness of the letters' strokes
  float lean = 0;                            // slant: how far the top of a letter is shifted to the right, for each unit of height
  float space = 5;                           // between letters
  float blur = 0;                            // in units of the drawing, independent of `size`
  float Width(std::string_view word) const;  // including the strokes' thickness and the slant
  float Height() const { return (letterHeight + thickness) * size; }
  // Returns the points of each stroke for size 1, from the letter's top left down.
  static std::vector<std::vector<engine::Vector2>> Strokes(char letter);
  // Returns the strokes as paths, for callers that move them before they are drawn.
  std::vector<engine::Path> Paths(std::string_view word, engine::Vector2 topLeft) const;
  void Write(engine::Drawing& d, std::string_view word, engine::Vector2 topLeft, const engine::Paint& paint) const;
};

}  // namespace content
