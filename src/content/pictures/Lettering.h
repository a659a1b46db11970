#pragma once
#include <string_view>
#include <vector>
#include "engine/interface/Drawing.h"

namespace content {

// Plain capitals, digits and full stops, all of one stroke: a letter is up to 10 wide and 14 high, times size. Other signs
// are left out.
struct Lettering {
  float size = 1, thickness = 2.6f, lean = 0, space = 5;  // lean: to the right, for each unit of height
  float blur = 0;
  float Width(std::string_view word) const;
  static std::vector<std::vector<engine::Vector2>> Strokes(char letter);             // in those units, down from its top left
  std::vector<engine::Path> Paths(std::string_view word, engine::Vector2 at) const;  // of its strokes, to be drawn otherwise
  void Write(engine::Drawing& d, std::string_view word, engine::Vector2 at, const engine::Paint& paint) const;  // at: its top left
};

}  // namespace content
