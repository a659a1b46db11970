#pragma once
#include <array>
#include <cstdint>
#include "content/tracks/props/CommonProps.h"

namespace content {

// Murals and storm drains on the river's banks. side: -1 left, 1 right
class RiverBank : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void AddMural(float side, float z);
  void AddBendMurals();                 // adds a mural to a long bend, as long as the bend
  void AddOutlet(float side, float z);  // adds the mouth of a storm drain

 private:
  using MuralColors = std::array<uint32_t, 4>;
  enum class Motif { Word, Rays, Waves, Peaks, SlantingLines };
  using WaveColors = std::array<uint32_t, 6>;
  void AddBendMural(const Course::Bend& bend, const WaveColors& paints);
  void AddWordMural(float side, float z, const MuralColors& paints);
  void AddPatternMural(float side, float z, const MuralColors& paints, Motif motif, float phase);
  struct StripeEnds {  // heights of its corners, m up the slope
    float bottomLeft, topLeft, topRight, bottomRight;
  };
  void PaintStripe(float side, float z, float left, float right, const StripeEnds& ends, const Brush& brush);
  void PaintBank(float side, float z, const std::array<Vector2, 4>& corners, const Brush& brush, float offset);
};

}  // namespace content
