#include "content/tracks/PieceNodes.h"
#include "content/tracks/Scheme.h"
#define GLM_ENABLE_EXPERIMENTAL  // for intersections
#include <glm/gtx/intersect.hpp>
#include "game/race/cameras/CameraHeightNode.h"
#include "game/race/track/AISteeringNode.h"
#include "game/race/traffic/TrafficNode.h"

using KovraEngine::TrafficNode;

namespace content {

// ---- the driving line

static float LengthOf(const std::vector<TrackNode>& line, int from, int to) {
  float sum = 0;
  int node = from;
  while (node != to && node >= 0) {
    const int next = line[size_t(node)].next;
    if (next >= 0) sum += Distance(line[size_t(node)].position, line[size_t(next)].position);
    node = next;
  }
  return sum;
}

// Returns true if the branch that leaves at a node is shorter than the main road.
static bool IsShortcut(const std::vector<TrackNode>& line, int fork) {
  constexpr float minGain = 2;  // m
  const int branch = line[size_t(fork)].alternative;
  int end = branch;  // where the branch returns to the main road
  while (end >= 0 && line[size_t(end)].isOnBranch) end = line[size_t(end)].next;
  if (end < 0) return false;
  const float toBranch = Distance(line[size_t(fork)].position, line[size_t(branch)].position);
  return toBranch + LengthOf(line, branch, end) + minGain < LengthOf(line, fork, end);
}

// Returns true if the road is open and straight for the next hundred metres, where rivals should use their boost.
static bool IsStraightFrom(const Piece& piece, size_t node) {
  constexpr size_t lookAhead = 5;     // nodes
  constexpr float minCosine = .995f;  // of the angle between the directions of two nodes
  const std::vector<TrackNode>& line = piece.drivingLine;
  if (IsRamp(piece.shape) || piece.shape == Shape::Chicane) return false;
  if (node + lookAhead >= line.size()) return false;
  for (size_t i = node; i <= node + lookAhead; ++i)
    if (line[i].isOnBranch || Dot(line[i].forward, line[node].forward) < minCosine) return false;
  return true;
}

// Returns the distance in m along a ray to a box, or `maxDistance` if the ray doesn't meet it before.
static float DistanceToBox(const SolidBox& box, Vector3 from, Vector3 direction, float maxDistance) {
  const Quaternion toBox = Inverse(Euler(0, box.yaw * Rad2Deg, 0));
  const Vector3 origin = toBox * (from - box.centre), localDirection = toBox * direction, halfSize = box.size / 2.f;
  // The ray is inside the box where it is between both faces of each axis.
  float entry = 0, exit = maxDistance;
  for (int axis = 0; axis < 3; ++axis) {
    const float toLowerFace = (-halfSize[axis] - origin[axis]) / localDirection[axis];
    const float toUpperFace = (halfSize[axis] - origin[axis]) / localDirection[axis];
    entry = std::max(entry, std::min(toLowerFace, toUpperFace));
    exit = std::min(exit, std::max(toLowerFace, toUpperFace));
  }
  return entry < exit ? entry : maxDistance;
}

// Returns the distance in m to the next wall or solid box, up to a maximum.
static float ClearDistance(const Piece& piece, Vector3 from, Vector3 direction, float maxDistance) {
  float distance = 0;
  glm::vec2 barycentric;
  const Mesh& walls = *piece.walls;
  for (size_t i = 0; i + 2 < walls.triangles.size(); i += 3) {
    const auto corner = [&](size_t k) { return walls.vertices[walls.triangles[i + k]].position; };
    const bool isHit = glm::intersectRayTriangle(from, direction, corner(0), corner(1), corner(2), barycentric, distance);
    if (isHit && distance > 0) maxDistance = std::min(maxDistance, distance);
  }
  for (const SolidBox& box : piece.boxes) maxDistance = DistanceToBox(box, from, direction, maxDistance);
  return maxDistance;
}

// Returns how far cars can get to each side of a node, which may be off the road's middle: to a wall, or slightly beyond the edge
// lines.
static NodeWidth WidthAt(const Piece& piece, const TrackNode& node) {
  constexpr float maxVerge = 6;  // m
  const Vector3 driversRight = Normalized(Cross(Vector3Up, node.forward));
  struct Room {
    float distance, verge;  // m to the obstacle, and what part of it lies beyond the edge line
  };
  const auto roomAt = [&](float side) {
    const Vector3 direction = driversRight * side, edgeLine = piece.PositionAt(node.distance, side * node.width / 2);
    const float toEdge = std::max(Dot(edgeLine - node.position, direction), 0.f);
    const float distance = ClearDistance(piece, node.position + Vector3Up, direction, toEdge + maxVerge);
    return Room{distance, std::max(distance - toEdge, 0.f)};
  };
  // In NodeWidth, the driver's right is called left, so the directions are passed along with the widths.
  const Room left = roomAt(1), right = roomAt(-1);
  NodeWidth width(left.distance, right.distance, false, driversRight, -driversRight);
  width.leftVerge = left.verge;
  width.rightVerge = right.verge;
  return width;
}

// In a transition, the tunnel begins or ends within the piece.
static bool IsUnderRoof(const Piece& piece, Area next, const TrackNode& node) {
  if (next == piece.area || piece.tunnels.empty()) return node.inTunnel;
  const SolidBox& tunnel = piece.tunnels.front();
  const float fromMiddle = node.distance - tunnel.centre.z;
  return std::abs(fromMiddle) < tunnel.size.z / 2 || !HasSky(fromMiddle < 0 ? piece.area : next);
}

void AddDrivingLine(SceneObject& root, const Piece& piece, Area next) {
  const auto nodes = AddNodes<AISteeringNode>(*SceneObject::Create("AI nodes", &root), "node", piece.drivingLine);
  for (size_t i = 0; i < nodes.size(); ++i) {
    const TrackNode& trackNode = piece.drivingLine[i];
    AISteeringNode& node = *nodes[i];
    node.width = WidthAt(piece, trackNode);
    node.isInTunnel = IsUnderRoof(piece, next, trackNode);
    node.isAltPath = trackNode.isOnBranch;
    node.recommendAIBoost = IsStraightFrom(piece, i);
    if (trackNode.inTunnel || trackNode.isOnBranch || piece.shape == Shape::Narrow) {  // little room: less weaving, more care
      node.swerveRadius = 5;
      node.wallAvoidanceMagnitude = 1.4f;
    }
    if (trackNode.next >= 0) node.nextNode = nodes[size_t(trackNode.next)];
    if (trackNode.alternative < 0) continue;
    node.altNextNode = nodes[size_t(trackNode.alternative)];
    node.altNextNode->isAShortcut = IsShortcut(piece.drivingLine, int(i));
  }
}

// Keeps the camera low below roofs. Behind a car on the road the limit is lower and comes gradually, as the car may fly off or
// land; a car in the air is followed as high as the roof allows.
void AddLowRoofs(SceneObject& root, const Piece& piece) {
  constexpr float onRoad = 2.6f, inFlight = 5.2f, radius = 24, yShift = -1;  // m
  const auto isLow = [&](const TrackNode& node) {
    return !node.isOnBranch && (node.inTunnel || std::ranges::any_of(piece.bridges, [&](const Piece::Bridge& bridge) {
      return std::abs(bridge.z - node.distance) <= 10;
    }));
  };
  std::vector<TrackNode> covered;
  std::ranges::copy_if(piece.drivingLine, std::back_inserter(covered), isLow);
  const auto addLimits = [&](float height) {
    std::vector<TrackNode> nodes = covered;
    for (TrackNode& node : nodes) node.position.y += height;
    auto limits = AddNodes<CameraHeightNode>(root, "low roof", nodes);
    for (auto& limit : limits) limit->radius = radius;
    return limits;
  };
  for (auto& limit : addLimits(onRoad)) {
    limit->ignoreIfCarAboveNode = true;
    limit->useHardLimiterAtTransformY = false;
    limit->yValueShift = yShift;
  }
  std::erase_if(covered, [](const TrackNode& node) { return !node.inTunnel; });
  for (auto& limit : addLimits(inFlight)) {
    limit->ignoreIfCarAboveNode = false;
    limit->useHardLimiterAtTransformY = true;
    limit->yValueShift = 0;
  }
}

float TimeOfSlowCar(const Piece& piece) {
  // The slowest car reaches this speed, in m/s, when driven well. timePerRadian: additional s for each radian of bends
  constexpr float speed = 82, timePerRadian = .4f;
  float time = 0;
  Vector3 position(0), direction = Vector3Forward;
  const auto driveTo = [&](const Vector3& next) {
    const Vector3 toNext(next.x - position.x, 0, next.z - position.z);
    const float turn = Angle(direction, toNext) * Deg2Rad;
    time += Distance(position, next) / speed + turn * timePerRadian;
    position = next;
    direction = toNext;
  };
  for (int node = 0; node >= 0; node = piece.drivingLine[size_t(node)].next) driveTo(piece.drivingLine[size_t(node)].position);
  driveTo(piece.exit);
  return time;
}

// ---- the traffic

LaneNodes AddTraffic(SceneObject& root, const Piece& piece) {
  LaneNodes nodes;
  for (bool oncoming : {true, false}) {
    const std::vector<TrackNode>& trackNodes = oncoming ? piece.oncoming : piece.traffic;
    nodes = AddNodes<TrafficNode>(*SceneObject::Create(oncoming ? "oncoming traffic" : "traffic", &root), "node", trackNodes);
    for (size_t i = 0; i < nodes.size(); ++i) {
      nodes[i]->IsOncoming = oncoming;
      nodes[i]->lanes = trackNodes[i].lanes;
      nodes[i]->width = trackNodes[i].width / float(trackNodes[i].lanes);
      // These pieces are hard enough without traffic.
      if (piece.shape == Shape::Chicane || piece.shape == Shape::Narrow) nodes[i]->preventSpawnOnDifficultyTier = 3;
      nodes[i]->FixTransform();
      nodes[i]->autoLinkNodes();
    }
  }
  return nodes;
}

float TrafficDensity(Shape shape) {
  switch (shape) {
    case Shape::Straight:
    case Shape::Fork: return 1.3f;
    case Shape::Narrow:
    case Shape::Chicane:
    case Shape::Jump:
    case Shape::Leap: return .6f;
    default: return 1;
  }
}

}  // namespace content
