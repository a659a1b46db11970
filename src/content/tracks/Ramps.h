#pragma once
#include <vector>

// Measures of ramps, for the road and for what stands on it. Lengths are in m; d is the distance to the right of the road's middle.
namespace content {

// The cross-section of a narrow ramp. Its sides are steep, since flat ones would throw cars off the road.
struct RampProfile {
  float center = 0;  // d of its middle
  float topHalfWidth = 3;
  float baseHalfWidth = 4;
  float HeightAt(float d) const;  // as a fraction of the ramp's full height
};

// Ramps of Shape::Jump
inline constexpr float jumpRampLength = 44;
inline constexpr float jumpRampEnd = 104;  // z of the upper end

// Position of the posts at the end of such a ramp. They carry bowls for fires, which RoadsideFires.cpp lights.
inline constexpr float rampPostZ = jumpRampEnd - 2;
std::vector<float> RampPosts(const RampProfile& profile, bool isNarrow);  // returns the d of each post

}  // namespace content
