#pragma once
#include <vector>

namespace content {

// The course of a long bend for drifts: it turns to one side and to the other, each time at a constant radius that is eased in and
// out. It begins and ends straight ahead. Two turns to the same side form one bend that gets tighter or wider.
class Sweep {
 public:
  struct Turn {
    float endDegrees;  // direction of the road at the turn's end; positive to the right
    float radius;      // m
  };
  explicit Sweep(const std::vector<Turn>& turns);  // the last turn must end at 0 degrees

  struct Point {
    float x, z;       // m
    float heading;    // radians, positive to the right
    float curvature;  // radians a meter, positive to the right
  };
  Point At(float distance) const;  // distance: m along the road; the course continues straight beyond both ends
  bool BeginsToTheRight() const;
  float Length() const { return float(points.size() - 1); }  // m

 private:
  std::vector<Point> points;  // one for each meter
};

}  // namespace content
