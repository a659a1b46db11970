#pragma once
#include <array>
#include <cstdint>
#include "content/tracks/props/CommonProps.h"

namespace content {

// What is painted onto the river's banks. side: -1 left, 1 right
class RiverBank : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void AddMural(int side, float z);
  void AddBendMurals();               // in long bends: one mural, as long as the bend
  void AddOutlet(int side, float z);  // of a storm drain

 private:
  using MuralColors = std::array<uint32_t, 4>;
  enum class Motif { Word, Rays, Waves, Peaks, SlantingLines };
  void AddWordMural(int side, float z, const MuralColors& paints);
  void AddPatternMural(int side, float z, const MuralColors& paints, Motif motif, float phase);
  void PaintBank(int side, float z, const std::array<Vector2, 4>& corners, const Brush& brush, float offset);
};

}  // namespace content
