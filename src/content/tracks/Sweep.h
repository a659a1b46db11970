#pragma once
#include <vector>

namespace content {

// The course of a long bend for drifts: it turns to one side and to the other, each time at a constant radius that is eased in and
// out. It begins and ends straight ahead. Two turns to the same side form one bend that gets tighter or wider.
class Sweep {
 public:
  struct Turn {
    float heading;  // direction of the road at the turn's end, in degrees; positive to the right
    float radius;   // m
  };
  explicit Sweep(const std::vector<Turn>& turns);  // the last turn must end with a heading of 0

  struct Point {
    float x, z, heading;  // x and z in m; heading in radians, positive to the right
    float curvature;      // radians a meter, to the right
  };
  Point At(float distance) const;  // m; the course continues straight beyond both ends
  bool BeginsToTheRight() const;
  float Length() const { return float(points.size() - 1); }

 private:
  std::vector<Point> points;  // every meter
};

}  // namespace content
