#pragma once
#include <vector>
#include "content/cars/SheetMetal.h"

namespace content {

// Maps a car's corners to a flat sheet that is folded over the car, on which decals lie. x runs from the nose to the tail, from 0
// to 1 with some margin at both ends; y from the car's middle to its right: 0.15 at the shoulder, 0.275 at the sill. Features have
// the same coordinates on every car; on a usual one a unit is about 6.2 m in both directions.
// Two sheets are cut from this one, see paint.frag; the decals' data rows name the sheet, and the piece of it that their picture
// covers.
class DecalMapping {
 public:
  static constexpr float shoulderAt = .15f, sillAt = .275f, noseAt = .125f;
  static constexpr float unit = 6.2f;  // m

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
