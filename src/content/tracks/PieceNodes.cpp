#define GLM_ENABLE_EXPERIMENTAL  // required by glm/gtx/intersect.hpp
#include "content/tracks/PieceNodes.h"
#include <glm/gtx/intersect.hpp>
#include "content/tracks/Scheme.h"
#include "game/race/cameras/CameraHeightNode.h"
#include "game/race/track/AISteeringNode.h"
#include "game/race/traffic/TrafficNode.h"

using KovraEngine::TrafficNode;

namespace content {

// ---- the driving line

// Returns a node by its index, as TrackNode refers to others.
static const TrackNode& NodeAt(const std::vector<TrackNode>& line, int index) { return line[size_t(index)]; }

// Returns the length of the line in m from one node to another, or to the end of the piece.
static float LengthOf(const std::vector<TrackNode>& line, int from, int to) {
  float sum = 0;
  int node = from;
  while (node != to && node >= 0) {
    const int next = NodeAt(line, node).next;
    if (next >= 0) sum += Distance(NodeAt(line, node).position, NodeAt(line, next).position);
    node = next;
  }
  return sum;
}

// Returns true if the branch that leaves at a node is shorter than the main road.
static bool IsShortcut(const std::vector<TrackNode>& line, int fork) {
  constexpr float minGain = 2;  // m
  const int branch = NodeAt(line, fork).alternative;
  int end = branch;  // where the branch returns to the main road
  while (end >= 0 && NodeAt(line, end).isOnBranch) end = NodeAt(line, end).next;
  if (end < 0) return false;
  const float toBranch = Distance(NodeAt(line, fork).position, NodeAt(line, branch).position);
  return toBranch + LengthOf(line, branch, end) + minGain < LengthOf(line, fork, end);
}

// Returns true if the road is open and straight for the next hundred metres, where rivals should use their boost.
static bool IsStraightFrom(const Piece& piece, size_t node) {
  constexpr size_t lookAhead = 5;  // nodes
  // The road is straight if the cosine of the angle between the directions of two nodes is at least this.
  constexpr float minCosine = .995f;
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
  const Vector3 origin = toBox * (from - box.center), localDirection = toBox * direction, halfSize = box.size / 2.f;
  // The ray is inside the box where it is between both faces of each axis. If it runs parallel to two faces, its distances to them
  // are infinite, which gives the right result, too.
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

// Returns how far cars can get to each side of a node, which isn't always in the road's middle: to a wall, or slightly beyond the
// edge lines.
static NodeWidth WidthAt(const Piece& piece, const TrackNode& node) {
  constexpr float maxVerge = 6;  // m
  const Vector3 driversRight = Normalized(Cross(Vector3Up, node.forward));
  struct Room {
    float distance;  // m to the obstacle
    float verge;     // the part of that distance that lies beyond the edge line, in m
  };
  const auto roomAt = [&](float side) {
    const Vector3 direction = driversRight * side;
    const Vector3 edgeLine = piece.PositionAt(node.distance, side * node.width / 2);
    const float toEdge = std::max(Dot(edgeLine - node.position, direction), 0.f);
    const float distance = ClearDistance(piece, node.position + Vector3Up, direction, toEdge + maxVerge);
    return Room{distance, std::max(distance - toEdge, 0.f)};
  };
  const Room onRight = roomAt(1), onLeft = roomAt(-1);
  // NodeWidth names the sides as seen from ahead, so its `left` is the driver's right. That is the x axis of the node's object,
  // which faces along the road.
  NodeWidth width(/*left=*/onRight.distance, /*right=*/onLeft.distance, /*raycast=*/false, /*leftDirection=*/Vector3Right,
      /*rightDirection=*/-Vector3Right);
  width.leftVerge = onRight.verge;
  width.rightVerge = onLeft.verge;
  return width;
}

// Returns true if a node is in a tunnel or another closed area. A transition has one tunnel, which begins and ends within the
// piece.
static bool IsUnderRoof(const Piece& piece, Area next, const TrackNode& node) {
  const bool isTransition = next != piece.area;
  if (!isTransition || piece.tunnels.empty()) return node.inTunnel;
  const SolidBox& tunnel = piece.tunnels.front();
  const float fromMiddle = node.distance - tunnel.center.z;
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
    const bool hasLittleRoom = trackNode.inTunnel || trackNode.isOnBranch || piece.shape == Shape::Narrow;
    if (hasLittleRoom) {  // rivals weave less, and keep away from the walls
      node.swerveRadius = 5;
      node.wallAvoidanceMagnitude = 1.4f;
    }
    if (trackNode.next >= 0) node.nextNode = nodes[size_t(trackNode.next)];
    if (trackNode.alternative < 0) continue;
    node.altNextNode = nodes[size_t(trackNode.alternative)];
    node.altNextNode->isAShortcut = IsShortcut(piece.drivingLine, int(i));
  }
}

// Limits the camera's height below roofs and bridges. While the car is on the road, the limit is low and the camera sinks
// gradually. While the car is in the air, only the roofs of tunnels limit the camera, at a greater height.
void AddLowRoofs(SceneObject& root, const Piece& piece) {
  constexpr float onRoad = 2.6f, inFlight = 5.2f, nearBridge = 10;  // m
  const auto isBelowBridge = [&](const TrackNode& node) {
    return std::ranges::any_of(
        piece.bridges, [&](const Piece::Bridge& bridge) { return std::abs(bridge.z - node.distance) <= nearBridge; });
  };
  const auto addLimits = [&](std::vector<TrackNode> nodes, float height) {
    for (TrackNode& node : nodes) node.position.y += height;
    const std::vector<Ref<CameraHeightNode>> limits = AddNodes<CameraHeightNode>(root, "low roof", nodes);
    for (const Ref<CameraHeightNode>& limit : limits) limit->radius = 24;
    return limits;
  };

  std::vector<TrackNode> covered, inTunnels;
  for (const TrackNode& node : piece.drivingLine) {
    if (node.isOnBranch) continue;
    if (node.inTunnel) inTunnels.push_back(node);
    if (node.inTunnel || isBelowBridge(node)) covered.push_back(node);
  }
  // Behind a car on the road, a camera above the limit sinks gradually, by up to 1 m.
  for (const Ref<CameraHeightNode>& limit : addLimits(covered, onRoad)) {
    limit->ignoreIfCarAboveNode = true;
    limit->useHardLimiterAtTransformY = false;
    limit->yValueShift = -1;
  }
  // Behind a flying car, the camera is lowered to the limit at once.
  for (const Ref<CameraHeightNode>& limit : addLimits(inTunnels, inFlight)) {
    limit->ignoreIfCarAboveNode = false;
    limit->useHardLimiterAtTransformY = true;
    limit->yValueShift = 0;
  }
}

float TimeOfSlowCar(const Piece& piece) {
  constexpr float speed = 82;           // m/s that the slowest car reaches when driven well
  constexpr float timePerRadian = .4f;  // additional s for each radian of bends
  float time = 0;
  Vector3 position(0), direction = Vector3Forward;
  const auto driveTo = [&](const Vector3& next) {
    const Vector3 toNext(next.x - position.x, 0, next.z - position.z);
    const float turn = Angle(direction, toNext) * Deg2Rad;
    time += Distance(position, next) / speed + turn * timePerRadian;
    position = next;
    direction = toNext;
  };
  const std::vector<TrackNode>& line = piece.drivingLine;
  for (int node = 0; node >= 0; node = NodeAt(line, node).next) driveTo(NodeAt(line, node).position);
  driveTo(piece.exit);  // the last node is 10 m before it
  return time;
}

// ---- the traffic

static LaneNodes AddLanes(SceneObject& parent, const Piece& piece, const std::vector<TrackNode>& trackNodes, bool oncoming) {
  constexpr int hardTier = 3;  // minimum difficulty at which chicanes and narrow roads have no traffic
  const bool isHard = piece.shape == Shape::Chicane || piece.shape == Shape::Narrow;
  LaneNodes nodes = AddNodes<TrafficNode>(parent, "node", trackNodes);
  for (size_t i = 0; i < nodes.size(); ++i) {
    nodes[i]->IsOncoming = oncoming;
    nodes[i]->lanes = trackNodes[i].lanes;
    nodes[i]->width = trackNodes[i].laneWidth;
    if (isHard) nodes[i]->preventSpawnOnDifficultyTier = hardTier;
    nodes[i]->FixTransform();
    nodes[i]->autoLinkNodes();  // links it to its neighbours among the parent's children
  }
  return nodes;
}

LaneNodes AddTraffic(SceneObject& root, const Piece& piece) {
  AddLanes(*SceneObject::Create("oncoming traffic", &root), piece, piece.oncoming, /*oncoming=*/true);
  return AddLanes(*SceneObject::Create("traffic", &root), piece, piece.traffic, /*oncoming=*/false);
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
