#pragma once
#include <vector>

namespace content {

// The way of a long bend to drift through: its heading swings to one side and to the other, each time at an even radius that is
// eased in and out. It begins and ends straight ahead.
class Sweep {
 public:
  Sweep(const std::vector<float>& headings, float radius);  // degrees from straight ahead, in turn; m

  struct Point {
    float x, z, heading;  // m; radians
    float curve;          // radians a metre, to the right
  };
  Point At(float along) const;  // m; it goes on straight beyond both ends
  float Length() const { return float(points.size() - 1); }

 private:
  std::vector<Point> points;  // every metre
};

}  // namespace content
