#pragma once
#include "content/tracks/props/CommonProps.h"

namespace content {

// A cable car that follows the road over the valley on its right. Lengths are in m: x to the right, y up, z along the road.
class CableCar : public CommonProps {
 public:
  explicit CableCar(const Site& site);
  void Add();
  float MastZ(int mast) const { return (float(mast) + .5f) * span; }  // in the middle of its span

 private:
  // The rope hangs lowest between two masts. Pieces of road meet at such a place.
  Vector3 MastTop(int mast) const;
  Vector3 LowestPointBefore(int mast) const;
  Vector3 RopeAt(float position) const;  // position: number of spans from the piece's beginning; the first mast is at .5

  void AddRope(int mast);  // from the lowest point before this mast to the lowest point after it
  void AddCabin();         // hangs from the origin
  void AddMast();          // its top is the origin

  const int masts;
  const float span;  // distance between two masts
};

}  // namespace content
