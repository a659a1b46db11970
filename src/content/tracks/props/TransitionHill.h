#pragma once
#include "content/tracks/Course.h"

namespace content {

// The hill over the tunnel between two areas. The land of one area turns into that of the other, and rises between.
class TransitionHill {
 public:
  explicit TransitionHill(const Course& course) : course(course) {}
  void AddTo(MeshBuilder& builder) const;

 private:
  // One end of the hill. If one of the areas is closed, the hill only has the half over the open area, since its back is never
  // visible: it ends at its top.
  struct End {
    const AreaStyle& style;  // style of the area whose land the hill continues
    float z;
    bool isAtTop;
  };
  End EndAt(const AreaStyle& own, const AreaStyle& other, float portalZ) const;
  void AddEndWalls(MeshBuilder& builder, int column) const;

  // The hill's surface is a grid of points: columns from left to right, sections along the road.
  static constexpr int columns = 22, sections = 12;
  static float DistanceOf(int column);  // m to the right of the road's middle
  Vector3 PointAt(int column, int section) const;
  float RiseAt(float fraction) const;
  float LandHeight(const End& hillEnd, float x) const;

  static constexpr float behindWall = .6f;  // m, from the portals to both ends
  const Course& course;
  const End begin = EndAt(course.style, course.nextStyle, course.coverFrom + behindWall);
  const End end = EndAt(course.nextStyle, course.style, course.coverTo - behindWall);
};

}  // namespace content
