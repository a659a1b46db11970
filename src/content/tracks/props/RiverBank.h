#pragma once
#include <array>
#include <cstdint>
#include "content/tracks/props/CommonProps.h"

namespace content {

// Murals and storm drains on the river's banks. side: -1 left, 1 right
class RiverBank : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void AddMural(float side, float z);   // z: where the mural begins
  void AddBendMurals();                 // adds a mural along the outside of each bend of a sweep
  void AddOutlet(float side, float z);  // adds the mouth of a storm drain

 private:
  // Patterns use all colours in turn. Words use the first for the background, the second for letters, the fourth for shadows.
  using MuralColors = std::array<uint32_t, 4>;
  using WaveColors = std::array<uint32_t, 6>;  // colours of the waves in a bend's mural, from the lowest to the highest
  enum class Motif { Word, Rays, Waves, Peaks, SlantingLines, Count };
  void AddBendMural(const Bend& bend, const WaveColors& paints);
  void AddWordMural(float side, float z, const MuralColors& paints);
  void AddPatternMural(float side, float z, const MuralColors& paints, Motif motif, float phase);  // phase: shifts the pattern, m
  // Returns the height of the border between two stripes of a pattern, in m up the slope. It may be outside of the mural.
  // border: its number, from below; x: m from the mural's left end; middle: x of the mural's middle; phase: as above
  static float BorderHeight(Motif motif, int border, float x, float middle, float phase);
  struct StripeEnds {  // heights of a stripe's corners, in m up the slope
    float bottomLeft, topLeft, topRight, bottomRight;
  };
  // left, right: m to the right of z, as seen from the road
  void PaintStripe(float side, float z, float left, float right, const StripeEnds& ends, const Brush& brush);
  // corners: m to the right of z, and up the slope; offset: m above the bank
  void PaintBank(float side, float z, const std::array<Vector2, 4>& corners, const Brush& brush, float offset);
};

}  // namespace content
