#pragma once
#include "content/cars/SheetMetal.h"

namespace content {

// Decals lie on a car as a sheet does that is cut and folded over it. A corner's place on it: x from the nose to the tail, from 0 to 1
// with some room at both ends; y from the car's middle to its right, 0.15 at the shoulder. From there the flank goes on, down to 0.275
// at the sill. Every car has its features in the same places; on a usual one a unit is about 6.2 m, both ways.
// Two sheets are cut from this, see paint.frag; the rows of decals tell which one, and what piece of it their picture covers.
class DecalPlaces {
 public:
  static constexpr float shoulderAt = .15f, sillAt = .275f, noseAt = .125f, unit = 6.2f;  // unit: m
  explicit DecalPlaces(const std::vector<Triangle>& car);
  Vector2 Of(const Triangle& face, Vector3 corner) const;

 private:
  float front = -1e9f, back = 1e9f, half = .1f;  // m
  float sill = 1e9f, shoulder = -1e9f;           // heights of the flank
  float frontEdge = 0, backEdge = 0;             // heights at which the upright faces of nose and tail begin
};

}  // namespace content
