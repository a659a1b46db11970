#pragma once
#include <vector>
#include "content/cars/SheetMetal.h"

namespace content {

// Finds the place of a car's vertices on the "car sheet": the car's skin as if unfolded to a flat sheet, seen from above. x runs
// along the car, from 0 ahead of the nose to 1 behind the tail. y is 0 in the car's middle, positive on its right and negative on
// its left. Features have the same coordinates on every car; on a car of usual size, 1 is about 6.2 m in both directions.
//
// From this place, paint.frag calculates the position in a decal's picture (see DecalPainting). Its formulas contain the constants
// below as numbers, so both files have to change together.
class DecalMapping {
 public:
  static constexpr float noseAt = .125f;                     // x; the tail is as far from the other end
  static constexpr float shoulderAt = .15f, sillAt = .275f;  // y where the deck and the flanks end
  static constexpr float deckGap = .005f;                    // between deck and flank; paint.frag tells them apart by its middle
  static constexpr float flankStart = shoulderAt + deckGap;  // y
  static constexpr float unit = 6.2f;                        // m

  explicit DecalMapping(const std::vector<Triangle>& car);
  Vector2 PlaceOnSheet(const Triangle& face, Vector3 corner) const;  // for Vertex::uv

 private:
  float AcrossSheet(const Triangle& face, Vector3 corner) const;
  float UnfoldedBy(const Triangle& face, Vector3 corner) const;

  float HalfLength() const { return (front - back) / 2; }
  float MiddleZ() const { return (front + back) / 2; }

  // Measured by the constructor:
  float front = -1e9f, back = 1e9f;     // z of the car's ends
  float halfWidth = .1f;                // m
  float sill = 1e9f, shoulder = -1e9f;  // heights of the flank
  float noseTop = 0, tailTop = 0;       // heights of the upright faces of nose and tail
};

}  // namespace content
