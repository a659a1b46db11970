#pragma once
#include <array>
#include <cstdint>
#include "content/tracks/props/CommonProps.h"

namespace content {

// Murals and storm drains on the river's banks. Both are painted: drawn right above the bank's surface. Lengths are in m. A place
// on a bank is given by x, to the right as seen from the road, and y, up the slope from its foot.
class RiverBank : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void AddMural(float side, float z);   // z: where the mural begins
  void AddBendMurals();                 // adds a mural along the outside of each bend of a sweep
  void AddOutlet(float side, float z);  // adds the mouth of a storm drain. z: its middle

 private:
  using Corners = std::array<Vector2, 4>;  // clockwise as seen from the road
  // z: where x is 0; layer: height above the bank
  void Paint(float side, float z, const Corners& corners, const Brush& brush, float layer);

  // Murals, in RiverMurals.cpp
  using MuralColors = std::array<uint32_t, 4>;  // patterns use all four colours in turn; words don't use the third
  using WaveColors = std::array<uint32_t, 6>;   // of the waves in a bend, from the lowest to the highest
  enum class Motif { Word, Rays, Waves, Peaks, SlantingLines, Count };
  struct Pattern {
    Motif motif;
    float phase;  // shifts the pattern to the side
  };
  // A part of a coloured stripe, which may be higher at one end than at the other.
  struct Stripe {
    float left, right;
    float bottomLeft, topLeft, topRight, bottomRight;
  };
  void AddWordMural(float side, float z, const MuralColors& colors);
  void AddPatternMural(float side, float z, const MuralColors& colors, const Pattern& pattern);
  void AddBendMural(const Bend& bend, const WaveColors& colors);
  void PaintStripe(float side, float z, const Stripe& stripe, uint32_t color);
  static float BorderHeight(const Pattern& pattern, int border, float x, float middle);
};

}  // namespace content
