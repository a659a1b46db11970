#pragma once
#include <vector>
#include "content/cars/SheetMetal.h"

namespace content {

// Maps a car's corners to the car sheet, which is folded over the car. x runs along the car, from 0 ahead of the nose to 1 behind
// the tail; y from the car's middle to its right. Features have the same coordinates on every car; on a usual one a unit is about
// 6.2 m in both directions.
//
// Decals lie on two other sheets, which paint.frag cuts from this one. There, u runs across the car and v along it. One sheet
// covers the car from sill to sill, over the roof; on the other one, both flanks show the same. The decals' data rows name the
// sheet (uvMap), and the piece of it that their picture covers (uv).
class DecalMapping {
 public:
  static constexpr float noseAt = .125f;                     // x; the tail is as far from the other end
  static constexpr float shoulderAt = .15f, sillAt = .275f;  // y
  static constexpr float flankAt = shoulderAt + .005f;       // y where flanks begin; the gap tells paint.frag where the deck ends
  static constexpr float unit = 6.2f;                        // m

  explicit DecalMapping(const std::vector<Triangle>& car);
  Vector2 UvOf(const Triangle& face, Vector3 corner) const;

 private:
  float front = -1e9f;                  // m
  float back = 1e9f;                    // m
  float halfWidth = .1f;                // m
  float sill = 1e9f, shoulder = -1e9f;  // heights of the flank
  float frontEdge = 0, backEdge = 0;    // heights at which the upright faces of nose and tail begin
};

}  // namespace content
