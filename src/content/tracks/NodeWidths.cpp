// Measures how much room cars have beside the driving line.
#define GLM_ENABLE_EXPERIMENTAL  // required by glm/gtx/intersect.hpp
#include <glm/gtx/intersect.hpp>
#include "content/tracks/PieceTemplateParts.h"
#include "game/race/track/AISteeringNode.h"

namespace content {

// All distances are in m. These functions return `maxDistance` if nothing is nearer.

static float DistanceToWall(const Mesh& walls, Vector3 from, Vector3 direction, float maxDistance) {
  float nearest = maxDistance;
  for (size_t i = 0; i + 2 < walls.triangles.size(); i += 3) {
    const auto corner = [&](size_t k) { return walls.vertices[walls.triangles[i + k]].position; };
    float distance = 0;
    glm::vec2 barycentric;
    const bool isHit = glm::intersectRayTriangle(from, direction, corner(0), corner(1), corner(2), barycentric, distance);
    if (isHit && distance > 0) nearest = std::min(nearest, distance);
  }
  return nearest;
}

static float DistanceToBox(const SolidBox& box, Vector3 from, Vector3 direction, float maxDistance) {
  const Quaternion toBox = Inverse(Euler(0, box.yaw * Rad2Deg, 0));
  const Vector3 localFrom = toBox * (from - box.center);
  const Vector3 localDirection = toBox * direction;
  const Vector3 halfSize = box.size / 2.f;
  // The ray is inside the box where it is between both faces of each axis. If it runs parallel to two faces, its distances to them
  // are infinite, which gives the right result, too.
  float entry = 0, exit = maxDistance;
  for (int axis = 0; axis < 3; ++axis) {
    const float toLowerFace = (-halfSize[axis] - localFrom[axis]) / localDirection[axis];
    const float toUpperFace = (halfSize[axis] - localFrom[axis]) / localDirection[axis];
    entry = std::max(entry, std::min(toLowerFace, toUpperFace));
    exit = std::min(exit, std::max(toLowerFace, toUpperFace));
  }
  return entry < exit ? entry : maxDistance;
}

static float DistanceToObstacle(const Piece& piece, Vector3 from, Vector3 direction, float maxDistance) {
  float nearest = DistanceToWall(*piece.walls, from, direction, maxDistance);
  for (const SolidBox& box : piece.boxes) nearest = DistanceToBox(box, from, direction, nearest);
  return nearest;
}

namespace {
struct SideRoom {
  float distance;  // to an obstacle, or slightly beyond the edge line
  float verge;     // the part of `distance` that lies beyond the edge line
};
}  // namespace

static SideRoom RoomBeside(const Piece& piece, const TrackNode& node, float side) {
  constexpr float maxVerge = 6;
  const Vector3 direction = Normalized(Cross(Vector3Up, node.forward)) * side;
  const Vector3 edgeLine = piece.PositionAt(node.distance, side * node.width / 2);
  const float toEdgeLine = std::max(Dot(edgeLine - node.position, direction), 0.f);
  const float distance = DistanceToObstacle(piece, node.position + Vector3Up, direction, toEdgeLine + maxVerge);
  return {distance, std::max(distance - toEdgeLine, 0.f)};
}

NodeWidth WidthAt(const Piece& piece, const TrackNode& node) {
  const SideRoom onLeft = RoomBeside(piece, node, -1), onRight = RoomBeside(piece, node, 1);
  NodeWidth width;
  // NodeWidth names the sides as seen from ahead, so its left is the driver's right.
  width.left = onRight.distance;
  width.leftVerge = onRight.verge;
  width.leftDirection = Vector3Right;
  width.right = onLeft.distance;
  width.rightVerge = onLeft.verge;
  width.rightDirection = -Vector3Right;
  return width;
}

}  // namespace content
