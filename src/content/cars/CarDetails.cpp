#include "content/cars/CarDetails.h"
#include <algorithm>

namespace content {

Tool FaceDetails::MakePressTool(Finish finish, float depth, Finish wallFinish) const {
  constexpr float frontReach = .62f, rearReach = .45f;  // only metal within this distance in m from the end of the car is pressed
  Tool tool;
  if (face == Face::Front) {
    tool.axis = {0, 0, 1};
    tool.minPosition = shell.nose - frontReach;
  } else {
    tool.axis = {0, 0, -1};
    tool.minPosition = -(shell.tail + rearReach);  // along the axis, so it grows towards the rear
  }
  tool.finish = finish;
  tool.wallFinish = wallFinish;
  tool.depth = depth;
  return tool;
}

// Returns the x of a point near the edge of the face. The flank leans inwards, so the point has to move with it.
float FaceDetails::FollowFlank(Vector2 point, float widthFraction) const {
  // On the nose, the face ends at the bumper's seam. The point keeps its fraction of the width there.
  if (face == Face::Front) return std::min(point.x, shell.FlankXAtSeam(point.y) * widthFraction);
  // The tail is narrower at some heights. The point moves inwards in proportion.
  const size_t firstTailColumn = shell.outline.size() - CarShell::cornerColumns;
  const float narrowing = shell.FlankPoint(firstTailColumn, point.y).x / shell.outline[firstTailColumn].x;
  return point.x * std::min(narrowing, 1.f);
}

void FaceDetails::Press(const std::vector<Vector2>& polygon, Finish finish, float depth, Finish wallFinish) {
  constexpr float edge = .9f;  // fraction of the half width beyond which points follow the flank
  Tool tool = MakePressTool(finish, depth, wallFinish);
  tool.minCosine = .12f;  // lower than a tool's usual limit, so that it also presses the rounded corner towards the flank
  for (Vector2 corner : polygon) {
    const Vector2 point = PointOnFace(corner.x, corner.y);
    const float x = corner.x > edge ? FollowFlank(point, corner.x) : point.x;
    tool.outline.push_back({x, point.y});
  }
  sheet.Apply(tool);
}

void FaceDetails::PressRound(Vector2 center, float radius, Finish finish, float depth, Finish wallFinish) {
  constexpr int sides = 14;
  Tool tool = MakePressTool(finish, depth, wallFinish);
  tool.outline = Circle(PointOnFace(center.x, center.y), radius, sides);
  sheet.Apply(tool);
}

void FaceDetails::AssignPart(CarPart part, const std::vector<Vector2>& sideView) {
  Tool tool;
  tool.outline = sideView;
  tool.part = part;
  tool.minCosine = Tool::anyDirection;
  tool.layers = everyLayer;
  sheet.Apply(tool);
}

}  // namespace content
