#include "content/cars/CarDetails.h"
#include <algorithm>

namespace content {

Tool FaceDetails::PressTool(Finish finish, float depth, Finish wallFinish) const {
  constexpr float frontReach = .62f, rearReach = .45f;  // metal is pressed only within this distance in m from the end of the car
  Tool tool;
  if (face == Face::Rear) {
    tool.axis = {0, 0, -1};
    tool.minPosition = -(shell.tail + rearReach);
  } else {
    tool.axis = {0, 0, 1};
    tool.minPosition = shell.nose - frontReach;
  }
  tool.finish = finish;
  tool.wallFinish = wallFinish;
  tool.depth = depth;
  return tool;
}

// Returns the x of a point near the face's edge, so that shapes which reach the edge follow the slope of the flank.
float FaceDetails::FollowFlank(Vector2 point, float widthFraction) const {
  // The front ends at the bumper's seam, and shapes keep their fraction of the width there.
  if (face == Face::Front) return std::min(point.x, shell.FlankXAtSeam(point.y) * widthFraction);
  // The tail is narrower at its shoulder, and shapes shrink with it.
  const size_t corner = shell.outline.size() - CarShell::cornerColumns;  // the column where the flank ends and the tail begins
  const float narrowing = shell.FlankPoint(corner, point.y).x / shell.outline[corner].x;
  return point.x * std::min(narrowing, 1.f);
}

void FaceDetails::Press(const std::vector<Vector2>& polygon, Finish finish, float depth, Finish wallFinish) {
  // Fraction of the half width from which shapes follow the flank; further inwards, they don't come near it
  constexpr float edge = .9f;
  Tool tool = PressTool(finish, depth, wallFinish);
  tool.minCosine = .12f;  // includes the metal that turns towards the flank
  for (Vector2 fraction : polygon) {
    Vector2 point = PointOnFace(fraction.x, fraction.y);
    if (fraction.x > edge) point.x = FollowFlank(point, fraction.x);
    tool.outline.push_back(point);
  }
  sheet.Apply(tool);
}

void FaceDetails::PressRound(Vector2 centre, float radius, Finish finish, float depth, Finish wallFinish) {
  constexpr int sides = 14;
  Tool tool = PressTool(finish, depth, wallFinish);
  tool.outline = Circle(PointOnFace(centre.x, centre.y), radius, sides);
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
